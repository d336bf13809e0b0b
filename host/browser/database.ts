/** Promises for the browser's own database. */

export const ask = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Resolves when the value is on disk. Without room on the disk, a request succeeds but its transaction fails. */
export const written = ({ transaction }: IDBRequest): Promise<void> =>
  new Promise((resolve, reject) => {
    transaction!.oncomplete = () => resolve();
    transaction!.onabort = () => reject(transaction!.error);
  });

async function openDatabase(name: string, tables: readonly string[]): Promise<IDBDatabase> {
  const request = indexedDB.open(name, 1);
  request.onupgradeneeded = () => {
    for (const table of tables) request.result.createObjectStore(table);
  };
  return ask(request);
}

/**
 * Returns the tables of a database. It is opened when one is first needed, and again if that has failed or the connection
 * has ended.
 */
export function tablesOf(name: string, tables: readonly string[]) {
  let database: Promise<IDBDatabase> | undefined;
  const open = async (table: string, mode: IDBTransactionMode): Promise<IDBObjectStore> => {
    database ??= openDatabase(name, tables);
    return (await database).transaction(table, mode).objectStore(table);
  };
  return (table: string, mode: IDBTransactionMode): Promise<IDBObjectStore> =>
    open(table, mode).catch(() => {
      database = undefined;
      return open(table, mode);
    });
}
