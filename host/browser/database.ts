/** Promises for the browser's own database. */

export const ask = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Resolves when it is written: without room on the disk a request succeeds, and its transaction fails. */
export const written = ({ transaction }: IDBRequest): Promise<void> =>
  new Promise((resolve, reject) => {
    transaction!.oncomplete = () => resolve();
    transaction!.onabort = () => reject(transaction!.error);
  });

/** Opens a database of one version, which has the given tables. */
export function openDatabase(name: string, tables: readonly string[]): Promise<IDBDatabase> {
  const request = indexedDB.open(name, 1);
  request.onupgradeneeded = () => {
    for (const table of tables) request.result.createObjectStore(table);
  };
  return ask(request);
}
