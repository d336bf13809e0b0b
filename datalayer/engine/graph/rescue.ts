/** Copies data that exists on this device alone out of a database file that can't be used any more. */
import { StorageError } from '../../../core/errors';
import { safeParse } from '../../../core/json';
import type { SqlDatabase, SqlRow } from '../../../host/types';
import { type OwnRows, readMeta, type SqlLayout } from './layout';

/**
 * How much could be read. "later" means that a newer version of the app wrote the file, and will be able to read it.
 */
export type Rescue = 'whole' | 'partial' | 'later';

/**
 * Copies the rows in one transaction and only once: a second copy would bring back changes that have been sent since.
 */
export function rescueOwnRows(
  /** Null if it can't even be opened. */
  from: SqlDatabase | null,
  name: string,
  to: SqlDatabase,
  layout: SqlLayout,
): { rescue: Rescue; isNews: boolean } {
  const key = `rescued ${name}`;
  const known = readMeta(to, key) as Rescue | null;
  if (known === 'whole' || known === 'partial') return { rescue: known, isNews: false };
  const old = new OldFile(from);
  const isNewer = Number(old.attempt((db) => readMeta(db, 'layout'))) > layout.version;
  const found = isNewer ? [] : layout.own.map((own) => ({ own, rows: old.read(own) }));
  const rescue = isNewer ? 'later' : old.isWhole ? 'whole' : 'partial';
  to.transaction(() => {
    for (const { own, rows } of found) insertOwnRows(to, own, rows);
    if (found.some(({ rows }) => rows.length) && layout.afterRescue) to.exec(layout.afterRescue);
    to.prepare('insert or replace into meta values(?, ?)').run([key, rescue]);
  });
  return { rescue, isNews: rescue !== known };
}

/** Whether an old file still holds data that only a newer version of the app can copy. */
export const isRescueOpen = (db: SqlDatabase): boolean =>
  db.prepare("select 1 from meta where key like 'rescued %' and value = 'later'").first() !== undefined;

const listOf = (columns: readonly string[]) => columns.join(', ');
const marksFor = (columns: readonly unknown[]) => columns.map(() => '?').join(', ');

class OldFile {
  /** Everything that was asked for could be read. */
  isWhole = true;
  private readonly db: SqlDatabase | null;

  constructor(db: SqlDatabase | null) {
    this.db = db;
  }
  attempt<T>(read: (db: SqlDatabase) => T): T | undefined {
    try {
      if (this.db) return read(this.db);
      this.isWhole = false;
      return undefined;
    } catch (error) {
      // The file isn't damaged, so a later try may succeed.
      if (error instanceof StorageError && error.reason !== 'damaged') throw error;
      this.isWhole = false;
      return undefined;
    }
  }

  read(own: OwnRows): SqlRow[] {
    const { table, key, within, isQueue } = own;
    const where = within === undefined ? '' : `where ${key[0]} = '${within}'`;
    const order = isQueue ? ['rowid'] : key;
    const select = (direction: 'asc' | 'desc') =>
      `select ${listOf(columnsOf(own))} from ${table} ${where}
       order by ${listOf(order.map((column) => `${column} ${direction}`))}`;
    const rows =
      this.attempt((db) => db.prepare(select('asc')).all()) ??
      this.readSingly(select, `select count(*) from ${table} ${where}`);
    const readable = rows.filter((row) => isJson(row[key.length] as string));
    if (readable.length < rows.length) this.isWhole = false;
    return isQueue ? readable.sort((a, b) => Number(a.at(-1)) - Number(b.at(-1))) : readable;
  }

  /** Reads rows one by one, by offset: a search by key would run into the damaged ones. */
  private readSingly(select: (direction: 'asc' | 'desc') => string, countAll: string): SqlRow[] {
    const count = this.attempt((db) => db.prepare(countAll).first()![0] as number);
    const rows = new Map<string, SqlRow>();
    const add = (row: SqlRow | undefined) => row && rows.set(JSON.stringify(row), row);
    const readerFrom = (db: SqlDatabase, direction: 'asc' | 'desc') => {
      const statement = db.prepare(`${select(direction)} limit 1 offset ?`);
      return (place: number) => statement.first([place]);
    };
    this.attempt((db) => {
      const read = readerFrom(db, 'asc');
      for (let place = 0; place < (count ?? 0); place++) add(this.attempt(() => read(place)));
    });
    // If the rows can't even be counted, read from each end up to the damaged part.
    if (count === undefined)
      for (const direction of ['asc', 'desc'] as const)
        this.attempt((db) => {
          const read = readerFrom(db, direction);
          for (let place = 0; add(read(place)); ) place++;
        });
    return [...rows.values()];
  }
}

function isJson(text: string): boolean {
  return text === 'null' || safeParse(text) !== null;
}
const columnsOf = ({ key, isQueue }: Pick<OwnRows, 'key' | 'isQueue'>) => [
  ...key,
  'json',
  ...(isQueue ? ['ord'] : []),
];

/** Rows that are already there are newer and stay. Queued rows from the old file are older, so they go to the front. */
function insertOwnRows(db: SqlDatabase, own: OwnRows, rows: readonly SqlRow[]): void {
  const { table, isQueue } = own;
  const columns = columnsOf(own);
  const insert = db.prepare(
    `insert or ignore into ${table}(${listOf(columns)}) values(${marksFor(columns)})`,
  );
  const start = isQueue ? Number(db.prepare(`select coalesce(min(ord), 1) from ${table}`).first()![0]) : 0;
  for (const [i, row] of rows.entries())
    insert.run(isQueue ? [...row.slice(0, -1), start - rows.length + i] : row);
}
