/** How the database files of the device and of its accounts are laid out. */
import type { SqlDatabase } from '../../../host/types';

/** Custom table of what the real-time stream has shown while commands of this device were on their way. */
export const SHOWN = 'ShownDependencies';

/** Sync state that is set while unsent changes and texts wait for the data that they belong to. */
export const OUTLIVED = 'changesOutliveData';

export interface SqlLayout {
  /** Raise it when a program that doesn't know the change would spoil the file. */
  readonly version: number;
  readonly tables: string;
  /** What nobody else has. */
  readonly own: readonly OwnRows[];
  /** Runs in a new file once it has such rows from an old one. */
  readonly afterRescue?: string;
}
/** Rows of a key and a JSON text. */
export interface OwnRows {
  table: string;
  key: readonly string[];
  /** Only those of this table among the several that share one. */
  within?: string;
  /** They are a queue, with their places in the column `ord`. */
  isQueue?: boolean;
}

const META = 'create table if not exists meta(key text primary key, value text);';
const KEY_VALUES =
  'create table if not exists kv(tbl text, key text, json text, primary key(tbl, key)) without rowid;';
const ownKeyValues: OwnRows = { table: 'kv', key: ['tbl', 'key'] };

export const DEVICE_LAYOUT: SqlLayout = { version: 1, tables: META + KEY_VALUES, own: [ownKeyValues] };
export const ACCOUNT_LAYOUT: SqlLayout = {
  version: 1,
  tables: `${META}${KEY_VALUES}
    create table if not exists lane(i integer primary key, dir text, port text, peer text);
    create table if not exists node(slot integer primary key, json text);
    create table if not exists cols(slot integer primary key, v text);
    create table if not exists cached(slot int, path text, value text, deps text, time int, primary key(slot, path));
    create table if not exists state(root text primary key, json text);
    create table if not exists context(name text primary key, ord integer, json text);
    create table if not exists custom(tbl text, key text, json text, primary key(tbl, key)) without rowid;
    create table if not exists pending(id text primary key, ord integer, json text);
    create table if not exists changed(id integer primary key, nodes text);`,
  own: [
    { table: 'pending', key: ['id'], isQueue: true },
    ownKeyValues,
    { table: 'custom', key: ['tbl', 'key'], within: SHOWN },
  ],
  afterRescue: `insert or replace into state values('${OUTLIVED}', 'true')`,
};

/** A later version of the program has written the file. */
export class NewerLayoutError extends Error {
  constructor(version: number) {
    super(`The file has layout ${version}, which this version doesn't know`);
    this.name = 'NewerLayoutError';
  }
}

export function readMeta(db: SqlDatabase, key: string): string | null {
  const hasTable = db.prepare("select 1 from sqlite_schema where name = 'meta'").first();
  const row = hasTable && db.prepare('select value from meta where key = ?').first([key]);
  return (row?.[0] as string | undefined) ?? null;
}

/** Makes what is missing; a file of a newer layout stays as it is. */
export function layOut(db: SqlDatabase, { version, tables }: SqlLayout): void {
  const stored = readMeta(db, 'layout');
  if (Number(stored) > version) throw new NewerLayoutError(Number(stored));
  db.exec(tables);
  if (stored === null) db.prepare("insert into meta values('layout', ?)").run([String(version)]);
}
