/**
 * Where SQLite's library keeps the files of the pool that `sqlite.ts` opens. Not taken from there, so that this can run before
 * the library has come.
 */
const FOLDERS = ['.quilldex', '.opaque'];

/** The store's files by their names. Empty if the store is still to be made. */
export type OpenFiles = ReadonlyMap<string, Promise<FileSystemSyncAccessHandle>>;

/**
 * Begins to open the files while the library is still loading. Only the worker to which the store belongs may call this.
 */
export async function openStoreFiles(): Promise<OpenFiles> {
  const files = new Map<string, Promise<FileSystemSyncAccessHandle>>();
  // The library may start meanwhile with one that waits for these files.
  const { createSyncAccessHandle } = FileSystemFileHandle.prototype;
  let folder = await navigator.storage.getDirectory();
  try {
    for (const name of FOLDERS) folder = await folder.getDirectoryHandle(name);
  } catch (error) {
    if ((error as Error).name === 'NotFoundError') return files;
    throw error;
  }
  const found: FileSystemFileHandle[] = [];
  for await (const file of folder.values()) if (file instanceof FileSystemFileHandle) found.push(file);
  // Only now: if the list broke off, files that are open already would be lost to the library.
  for (const file of found) {
    const access = createSyncAccessHandle.call(file);
    // The library asks for it later, and hears of a failure then.
    access.catch(() => {});
    files.set(file.name, access);
  }
  return files;
}
