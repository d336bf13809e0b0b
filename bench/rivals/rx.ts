import { createRxDatabase, type RxCollection } from 'rxdb';
import { getRxStorageDexie } from 'rxdb/plugins/storage-dexie';
import { type Contender, type Note, PAGE, type Row } from '../contender';

type Doc = Note & { inTrash: boolean };
const time = { type: 'number', minimum: 0, maximum: 1e14, multipleOf: 1 } as const;
const schema = {
  version: 0,
  primaryKey: 'id',
  type: 'object',
  properties: {
    id: { type: 'string', maxLength: 40 },
    label: { type: 'string', maxLength: 255 },
    created: time,
    updated: time,
    notebook: { type: 'string', maxLength: 40 },
    inTrash: { type: 'boolean' },
    tags: { type: 'array', items: { type: 'string' } },
    snippet: { type: 'string' },
  },
  required: ['id', 'label', 'created', 'updated', 'notebook', 'inTrash', 'tags', 'snippet'],
  indexes: [
    ['inTrash', 'updated'],
    ['inTrash', 'created'],
    ['inTrash', 'notebook', 'label'],
  ],
} as const;

/** With its free storage for browsers, in one tab, and an index for each list. */
export function rx(): Contender {
  let notes: RxCollection<Doc>;
  const newest = (start: number) =>
    notes.find({ selector: { inTrash: false }, sort: [{ updated: 'desc' }], skip: start, limit: PAGE });
  const titles = (notebook: string, start: number) =>
    notes.find({
      selector: { inTrash: false, notebook },
      sort: [{ label: 'asc' }],
      skip: start,
      limit: PAGE,
    });
  return {
    async open() {
      const database = await createRxDatabase({
        name: 'notes',
        storage: getRxStorageDexie(),
        multiInstance: false,
      });
      ({ notes } = (await database.addCollections({ notes: { schema } })) as unknown as {
        notes: RxCollection<Doc>;
      });
    },
    async download(data) {
      for (let i = 0; i < data.notes.length; i += 1000) {
        const docs = data.notes.slice(i, i + 1000).map((note) => ({ ...note, inTrash: false }));
        const { error } = await notes.bulkInsert(docs);
        if (error.length) throw new Error(`${error.length} notes were refused`);
      }
    },
    byUpdated: async (start) => (await newest(start).exec()) as Row[],
    byLabel: async (notebook, start) => (await titles(notebook, start).exec()) as Row[],
    async follow(notebook, onChange) {
      const created = notes.find({ selector: { inTrash: false }, sort: [{ created: 'desc' }], limit: PAGE });
      const stops = [newest(0), titles(notebook, 0), created].map((query, list) =>
        query.$.subscribe((found) => onChange(list, found as Row[])),
      );
      return () => {
        for (const stop of stops) stop.unsubscribe();
      };
    },
    async retitle(id, label) {
      const note = await notes.findOne(id).exec();
      if (!note) throw new Error(`No note ${id}`);
      await note.incrementalPatch({ label, updated: Date.now() });
    },
  };
}
