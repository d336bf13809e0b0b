/** How the database files of the device and of its accounts are laid out. */
import { MILLIS_IN_ONE_DAY } from '../../../core/time';
import type { SqlDatabase } from '../../../host/types';

/** Custom table of the versions that the real-time stream has shown while this device has commands pending. */
export const SHOWN = 'ShownDependencies';

/**
 * By their ids, what a service that was put back to a backup has lost the newest state of: notes, notebooks, tags and saved
 * searches. See `convert/returns`.
 */
export const HELD_ALONE = 'HeldAlone';
/** Nobody puts a service back to an older backup. It must remember for longer what it has carried out. */
export const OLDEST_BACKUP_MS = 14 * MILLIS_IN_ONE_DAY;
/** What was deleted for good lately, see `convert/returns/deletions.ts`. */
export const DELETED = 'Deleted';
/** For each note that the user has changed last as a guest: what their own account counted then. */
export const GUEST_CHANGES = 'GuestChanges';

/** Sync state that is set until the data that unsent changes belong to has been downloaded again. */
export const OUTLIVED = 'changesOutliveData';

export interface SqlLayout {
  /** Raise it for changes with which an older version of the app would damage the file. */
  readonly version: number;
  readonly tables: string;
  /** Rows that exist on this device alone. They are copied into the new file when this one is damaged. */
  readonly own: readonly OwnRows[];
  /** SQL that runs in the new file if such rows were copied into it. */
  readonly afterRescue?: string;
}
/** Rows with a key and a JSON text. */
export interface OwnRows {
  table: string;
  key: readonly string[];
  /** Take only the rows with this value in the first key column. */
  within?: string;
  /** The rows form a queue, ordered by the column `ord`. */
  isQueue?: boolean;
}

const META = 'create table if not exists meta(key text primary key, value text);';
const KEY_VALUES =
  'create table if not exists kv(tbl text, key text, json text, primary key(tbl, key)) without rowid;';
const ownKeyValues: OwnRows = { table: 'kv', key: ['tbl', 'key'] };

/**
 * Notes which rows of `cols` are newer than their copies in `pack2`. Triggers do it, so that an older version of the
 * app does it too.
 */
const unpackedAfter = (event: 'insert' | 'update'): string =>
  `create trigger if not exists unpacked2_${event} after ${event} on cols
    when exists(select 1 from pack2 where last >= new.slot)
    and not exists(select 1 from unpacked2 where slot = new.slot)
    begin insert into unpacked2 values(new.slot); end;`;

export const CLEAR_PACKS = 'delete from pack2; delete from rest2; delete from unpacked2;';

/**
 * Made when rows are first to be packed, not at the start, which must not need room on the disk. The names stay, since stored
 * files have them: the 2 stands for the second form. The first one, `pack`, held ids and numbers as text.
 */
export const PACK_TABLES = `
    create table if not exists pack2(last integer primary key, data text, bytes blob);
    create table if not exists rest2(last integer primary key, data text);
    create table if not exists unpacked2(slot integer primary key);
    ${unpackedAfter('insert')}
    ${unpackedAfter('update')}
    create trigger if not exists unpacked2_delete after delete on cols when exists(select 1 from pack2)
      begin ${CLEAR_PACKS} end;`;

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

/** The file was written by a later version of the app. */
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

/** Creates missing tables. Throws `NewerLayoutError` and changes nothing if the file has a newer layout. */
export function layOut(db: SqlDatabase, { version, tables }: SqlLayout): void {
  const stored = readMeta(db, 'layout');
  if (Number(stored) > version) throw new NewerLayoutError(Number(stored));
  db.exec(tables);
  if (stored === null) db.prepare("insert into meta values('layout', ?)").run([String(version)]);
}
