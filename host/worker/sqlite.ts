import init, {
  type BindingSpec,
  type Database,
  type SAHPoolUtil,
  type Sqlite3Static,
} from '@sqlite.org/sqlite-wasm';
import { StorageError, type StorageFailure } from '../../core/errors';
import { privateFolder } from '../browser/files';
import type { SqlDatabase, SqlProvider, SqlRow, SqlValue } from '../types';
import type { OpenFiles } from './storeFiles';

// The library's other file system needs response headers that this app doesn't have. The warning about that isn't useful.
Object.assign(globalThis, { sqlite3ApiConfig: { warn() {} } });
let library: Promise<Sqlite3Static> | undefined;
/** Pass `program` if SQLite is being compiled already. Otherwise the library fetches and compiles it. */
export const loadSqlite = (program?: Promise<WebAssembly.Module>): Promise<Sqlite3Static> => {
  library ??= initialize(program);
  return library;
};
async function initialize(program?: Promise<WebAssembly.Module>): Promise<Sqlite3Static> {
  const compiled = await program?.catch(() => undefined);
  if (!compiled) return init();
  const options = {
    instantiateWasm: (imports: WebAssembly.Imports, receive: (instance: WebAssembly.Instance) => unknown) =>
      receive(new WebAssembly.Instance(compiled, imports)),
  };
  return init(options as Parameters<typeof init>[0]);
}

/** Result codes that are about the disk and not about the statement. In extended codes, they are the last byte. */
const STORAGE_FAILURES: Readonly<Record<number, StorageFailure>> = {
  5: 'failing', // busy
  7: 'failing', // out of memory
  8: 'failing', // read-only
  10: 'failing', // input or output, the origin's quota among them
  11: 'damaged',
  13: 'full',
  14: 'failing', // can't be opened
  26: 'damaged', // not a database
};
function withStorageErrors<T>(work: () => T): T {
  try {
    return work();
  } catch (error) {
    const { resultCode, message } = error as { resultCode?: number; message: string };
    const reason = resultCode === undefined ? undefined : STORAGE_FAILURES[resultCode & 0xff];
    throw reason ? new StorageError(reason, message) : error;
  }
}

const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

function wrap(sqlite3: Sqlite3Static, db: Database): SqlDatabase {
  const open = new Set<{ finalize(): unknown }>();
  return {
    exec: (sql) => withStorageErrors(() => void db.exec(sql)),
    prepare(sql) {
      const statement = withStorageErrors(() => db.prepare(sql));
      open.add(statement);
      const columns = statement.columnCount;
      const { capi, wasm } = sqlite3;
      // The library would copy long values more than once.
      const value = (i: number): SqlValue => {
        const { pointer } = statement;
        const type = capi.sqlite3_column_type(pointer!, i);
        if (type !== capi.SQLITE_BLOB && type !== capi.SQLITE_TEXT) return statement.get(i) as SqlValue;
        const at = capi.sqlite3_column_blob(pointer!, i);
        const end = at + capi.sqlite3_column_bytes(pointer!, i);
        return type === capi.SQLITE_BLOB
          ? wasm.heap8u().slice(at, end)
          : decoder.decode(wasm.heap8u().subarray(at, end));
      };
      const row = (): SqlRow => Array.from({ length: columns }, (_, i) => value(i));
      const execute = <T>(params: readonly SqlValue[] | undefined, read: () => T): T =>
        withStorageErrors(() => {
          if (params?.length) statement.bind(params as BindingSpec);
          try {
            return read();
          } finally {
            sqlite3.capi.sqlite3_reset(statement.pointer!);
          }
        });
      return {
        run: (params) => execute(params, () => void statement.step()),
        all: (params) =>
          execute(params, () => {
            const rows: SqlRow[] = [];
            while (statement.step()) rows.push(row());
            return rows;
          }),
        first: (params) => execute(params, () => (statement.step() ? row() : undefined)),
        finalize() {
          open.delete(statement);
          statement.finalize();
        },
      };
    },
    transaction(work) {
      return withStorageErrors(() => {
        db.exec('begin immediate');
        try {
          const result = work();
          db.exec('commit');
          return result;
        } catch (error) {
          try {
            db.exec('rollback');
          } catch {
            // If there was no room on the disk, the database has already rolled back.
          }
          throw error;
        }
      });
    },
    export: () => sqlite3.capi.sqlite3_js_db_export(db),
    close() {
      // The library doesn't close statements, and so keeps the connection, its memory and its file.
      for (const statement of open) statement.finalize();
      open.clear();
      db.close();
    },
  };
}

/** A database in memory, from a copy when one is given: for tests, and for browsers without private files. */
export async function openMemory(copy?: Uint8Array): Promise<SqlDatabase> {
  const sqlite3 = await loadSqlite();
  const db = new sqlite3.oo1.DB(':memory:');
  if (copy) {
    const at = sqlite3.wasm.allocFromTypedArray(copy);
    const flags = sqlite3.capi.SQLITE_DESERIALIZE_FREEONCLOSE | sqlite3.capi.SQLITE_DESERIALIZE_RESIZEABLE;
    const code = sqlite3.capi.sqlite3_deserialize(db.pointer!, 'main', at, copy.length, copy.length, flags);
    if (code) throw new Error(`The copy of the database can't be read (${code})`);
  }
  return wrap(sqlite3, db);
}

export function memorySql(): SqlProvider {
  const open = new Map<string, SqlDatabase>();
  return {
    async open(name) {
      let db = open.get(name);
      if (!db) open.set(name, (db = await openMemory()));
      return { ...db, close() {} };
    },
    async remove(name) {
      open.get(name)?.close();
      open.delete(name);
    },
    async import(name, bytes) {
      open.set(name, await openMemory(bytes));
    },
    list: async () => [...open.keys()],
    async close() {},
  };
}

/** When a page has just gone, its files can't be opened by the next one for a moment. */
const RELEASE_TIMEOUT_MS = 10_000;
const RETRY_MS = 20;
/** The second name is Safari's. */
const IN_USE: readonly string[] = ['NoModificationAllowedError', 'InvalidStateError'];
const POOL = 'quilldex';
const LIBRARY_FOLDERS: readonly string[] = [`.${POOL}`, '.opaque'];
/**
 * The library creates a file to find out whether the browser closes files synchronously, which all supported browsers do. On
 * a full disk there is no room for it, and the notes couldn't even be read.
 */
const PROBE = '.opfs-sahpool-sync-check';
const probe = { createSyncAccessHandle: async () => ({ close() {} }) } as unknown as FileSystemFileHandle;

/**
 * Opens the files of all databases. If the library fails to open one of them, it deletes them all. So the files are opened
 * here, and the library never sees one that is still in use, nor can it delete any while it starts.
 */
async function openPool(sqlite3: Sqlite3Static, openFiles: Promise<OpenFiles>): Promise<SAHPoolUtil> {
  const file = FileSystemFileHandle.prototype;
  const folder = FileSystemDirectoryHandle.prototype;
  const { createSyncAccessHandle } = file;
  const { getFileHandle, removeEntry } = folder;
  const opened: FileSystemSyncAccessHandle[] = [];
  let hasFailed = false;
  const end = Date.now() + RELEASE_TIMEOUT_MS;
  file.createSyncAccessHandle = async function (this: FileSystemFileHandle) {
    let early = (await openFiles).get(this.name);
    for (;;)
      try {
        const access = await (early ?? createSyncAccessHandle.call(this));
        opened.push(access);
        if (hasFailed) access.close();
        return access;
      } catch (error) {
        early = undefined;
        const isInUse = IN_USE.includes((error as Error).name);
        if (!isInUse || hasFailed || Date.now() > end) throw error;
        await new Promise((done) => setTimeout(done, RETRY_MS));
      }
  };
  folder.getFileHandle = async function (this: FileSystemDirectoryHandle, name, options) {
    return name.startsWith(PROBE) ? probe : getFileHandle.call(this, name, options);
  };
  folder.removeEntry = async function (this: FileSystemDirectoryHandle, name, options) {
    if (name.startsWith(PROBE)) return;
    if (LIBRARY_FOLDERS.includes(name)) throw new Error('The databases stay where they are');
    return removeEntry.call(this, name, options);
  };
  try {
    return await sqlite3.installOpfsSAHPoolVfs({ name: POOL, initialCapacity: 12 });
  } catch (error) {
    hasFailed = true;
    for (const access of opened) access.close();
    for (const early of (await openFiles).values())
      early.then(
        (access) => access.close(),
        () => {},
      );
    // If not even the folder can be opened, that error tells the reason.
    await privateFolder();
    throw error;
  } finally {
    file.createSyncAccessHandle = createSyncAccessHandle;
    folder.getFileHandle = getFileHandle;
    folder.removeEntry = removeEntry;
  }
}

/**
 * Databases in the origin's private files. Only one worker at a time can open them, so the page takes a lock before it
 * starts this one.
 */
let provider: Promise<SqlProvider> | undefined;
/** Pass `openFiles` if the store's files are being opened already. */
export function persistentSql(openFiles?: Promise<OpenFiles>): SqlProvider {
  provider ??= openProvider(openFiles);
  const opened = provider;
  // Returned at once, so that the data layer is put together while the files open.
  return {
    open: async (name) => (await opened).open(name),
    remove: async (name) => (await opened).remove(name),
    import: async (name, bytes) => (await opened).import(name, bytes),
    list: async () => (await opened).list(),
    close: async () => (await opened).close(),
  };
}
async function openProvider(openFiles?: Promise<OpenFiles>): Promise<SqlProvider> {
  const sqlite3 = await loadSqlite();
  const pool = await openPool(sqlite3, openFiles?.catch(() => new Map()) ?? Promise.resolve(new Map()));
  const opened = new Set<SqlDatabase>();
  return {
    async open(name) {
      if (pool.getCapacity() - pool.getFileCount() < 3) await pool.addCapacity(6);
      const db = wrap(sqlite3, new pool.OpfsSAHPoolDb(`/${name}`));
      try {
        // This is the only connection, so the write-ahead log needs no shared memory. It must be set before anything is
        // read.
        db.exec(
          'pragma page_size=16384; pragma locking_mode=exclusive; pragma journal_mode=wal; pragma synchronous=normal',
        );
        // After a crash, the next start has to read the log, so it is kept short.
        db.exec('pragma cache_size=-16000; pragma wal_autocheckpoint=100');
      } catch (error) {
        db.close();
        throw error;
      }
      opened.add(db);
      return db;
    },
    async remove(name) {
      for (const file of [`/${name}`, `/${name}-wal`, `/${name}-journal`]) pool.unlink(file);
    },
    async import(name, bytes) {
      await pool.importDb(`/${name}`, bytes);
    },
    list: async () =>
      pool
        .getFileNames()
        .filter((file) => !/-(wal|journal)$/.test(file))
        .map((file) => file.slice(1)),
    async close() {
      // Otherwise the library refuses to close their files.
      for (const db of opened) db.close();
      pool.pauseVfs();
    },
  };
}
