/*
 * Keeps the notes in an RxDB collection on Dexie storage and answers each list with a find query
 * that one compound index fits. Notes are written with two extra times that count down, so that an
 * ascending sort gives the newest first. The same two queries serve single pages and live lists:
 * exec reads once, and subscribing to $ reports each new result. The collection is set by open, so
 * open has to resolve before any other method is used.
 */
import { createRxDatabase, type RxCollection } from 'rxdb';
import { getRxStorageDexie } from 'rxdb/plugins/storage-dexie';
import { type Contender, type Note, PAGE, type Row } from '../contender';

/**
 * It has to be larger than any time stored, or the countdown would fall below the minimum of 0. A
 * time of 1.7e12 becomes 9.83e13, and a later one becomes smaller.
 */
const MAX_TIME = 1e14;
/**
 * RxDB asks for a minimum, a maximum and a step for numbers in an index, as it asks for maxLength
 * for strings there.
 */
const time = { type: 'number', minimum: 0, maximum: MAX_TIME, multipleOf: 1 } as const;
/** It uses an index only forwards, so the newest come first by a time that counts down. */
const untilMax = (at: number): number => MAX_TIME - at;
type Doc = Note & { inTrash: boolean; updatedDown: number; createdDown: number };
const schema = {
  version: 0,
  primaryKey: 'id',
  type: 'object',
  properties: {
    id: { type: 'string', maxLength: 40 },
    label: { type: 'string', maxLength: 255 },
    created: time,
    updated: time,
    updatedDown: time,
    createdDown: time,
    notebook: { type: 'string', maxLength: 40 },
    inTrash: { type: 'boolean' },
    tags: { type: 'array', items: { type: 'string' } },
    snippet: { type: 'string' },
  },
  required: [
    'id',
    'label',
    'created',
    'updated',
    'updatedDown',
    'createdDown',
    'notebook',
    'inTrash',
    'tags',
    'snippet',
  ],
  indexes: [
    ['inTrash', 'updatedDown'],
    ['inTrash', 'createdDown'],
    ['inTrash', 'notebook', 'label'],
  ],
} as const;

/** With its free storage for browsers, in one tab, and an index for each list. */
export function rx(): Contender {
  let notes: RxCollection<Doc>;
  const newest = (start: number) =>
    notes.find({ selector: { inTrash: false }, sort: [{ updatedDown: 'asc' }], skip: start, limit: PAGE });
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
        const docs = data.notes.slice(i, i + 1000).map((note) => ({
          ...note,
          inTrash: false,
          updatedDown: untilMax(note.updated),
          createdDown: untilMax(note.created),
        }));
        const { error } = await notes.bulkInsert(docs);
        // bulkInsert reports refused documents in its result instead of throwing. An id that is
        // already stored is refused, so a second download into the same database ends here.
        if (error.length) throw new Error(`${error.length} notes were refused`);
      }
    },
    byUpdated: async (start) => (await newest(start).exec()) as Row[],
    byLabel: async (notebook, start) => (await titles(notebook, start).exec()) as Row[],
    async follow(notebook, onChange) {
      const created = notes.find({
        selector: { inTrash: false },
        sort: [{ createdDown: 'asc' }],
        limit: PAGE,
      });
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
      const now = Date.now();
      // Both times have to change together. With updated alone, the note would keep its old place
      // in the newest list, which is sorted by updatedDown.
      await note.incrementalPatch({ label, updated: now, updatedDown: untilMax(now) });
    },
  };
}
