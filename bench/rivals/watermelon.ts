/*
 * Keeps the notes in a WatermelonDB table on the LokiJS adapter and hands out the raw records
 * behind its models as rows. The queries for the newest and for titles are built once and used
 * both for fetching a page and for observing a list. Changes go through database.write, and the
 * download then asks Loki itself to save, because a finished batch alone doesn't mean that the
 * notes are on disk.
 */
import { Database, Model, Q } from '@nozbe/watermelondb';
import LokiJSAdapter from '@nozbe/watermelondb/adapters/lokijs';
import { appSchema, tableSchema } from '@nozbe/watermelondb/Schema';
import { type Contender, PAGE, type Row } from '../contender';

class Note extends Model {
  static override table = 'notes';
}
const schema = appSchema({
  version: 1,
  tables: [
    tableSchema({
      name: 'notes',
      columns: [
        { name: 'label', type: 'string' },
        { name: 'created', type: 'number' },
        { name: 'updated', type: 'number' },
        { name: 'notebook', type: 'string', isIndexed: true },
        { name: 'in_trash', type: 'boolean', isIndexed: true },
        { name: 'tags', type: 'string' },
        { name: 'snippet', type: 'string' },
      ],
    }),
  ],
});
/**
 * Describes just the path into the adapter that download needs for saving.
 */
interface Driver {
  _driver: { loki: { saveDatabase(done: (error?: Error) => void): void } };
}

/** As its guide sets it up for browsers: on the page's thread, in memory, saved to IndexedDB by parts. */
export function watermelon(): Contender {
  const adapter = new LokiJSAdapter({
    schema,
    useWebWorker: false,
    useIncrementalIndexedDB: true,
    dbName: 'notes',
  });
  const database = new Database({ adapter, modelClasses: [Note] });
  const notes = database.get<Note>('notes');
  // No copy is made: the row is the model's own raw record, so a row kept by a caller shows later
  // changes too.
  const row = (note: Note): Row => note._raw as unknown as Row;
  const newest = (start: number) =>
    notes.query(Q.where('in_trash', false), Q.sortBy('updated', Q.desc), Q.skip(start), Q.take(PAGE));
  const titles = (notebook: string, start: number) =>
    notes.query(
      Q.where('notebook', notebook),
      Q.where('in_trash', false),
      Q.sortBy('label', Q.asc),
      Q.skip(start),
      Q.take(PAGE),
    );
  return {
    async open() {
      // A small query makes open wait until the database has given its first answer.
      await notes.query(Q.take(1)).fetch();
    },
    async download(data) {
      for (let i = 0; i < data.notes.length; i += 1000) {
        // The raw form takes the note's own id, so retitle can find it later. The tags become JSON
        // text because their column holds a string.
        const made = data.notes
          .slice(i, i + 1000)
          .map((note) =>
            notes.prepareCreateFromDirtyRaw({ ...note, in_trash: false, tags: JSON.stringify(note.tags) }),
          );
        await database.write(() => database.batch(made));
      }
      const { loki } = (adapter as unknown as Driver)._driver;
      await new Promise<void>((done, fail) => loki.saveDatabase((e) => (e ? fail(e) : done())));
    },
    byUpdated: async (start) => (await newest(start).fetch()).map(row),
    byLabel: async (notebook, start) => (await titles(notebook, start).fetch()).map(row),
    async follow(notebook, onChange) {
      const created = notes.query(Q.where('in_trash', false), Q.sortBy('created', Q.desc), Q.take(PAGE));
      // Observing a query alone reports which notes match, not edits within them. Naming the label
      // column also brings a report when a note that stays in the list gets a new title.
      const stops = [newest(0), titles(notebook, 0), created].map((query, list) =>
        query.observeWithColumns(['label']).subscribe((found) => onChange(list, found.map(row))),
      );
      return () => {
        for (const stop of stops) stop.unsubscribe();
      };
    },
    async retitle(id, label) {
      const note = await notes.find(id);
      await database.write(() =>
        note.update(() => {
          // The model declares no fields, so the columns are set by name. This is allowed only
          // inside update, which in turn has to run inside a write.
          note._setRaw('label', label);
          note._setRaw('updated', Date.now());
        }),
      );
    },
  };
}
