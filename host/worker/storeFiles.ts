/**
 * The folders in which SQLite's library keeps the files that `sqlite.ts` opens. They are repeated here, so that this can run
 * before the library has been loaded.
 */
const FOLDERS = ['.quilldex', '.opaque'];

/** The store's files by their names. Empty if there is no store yet. */
export type OpenFiles = ReadonlyMap<string, Promise<FileSystemSyncAccessHandle>>;

/** Starts opening the files while the library is still being loaded. Call it only if this page has the store. */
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
  // Only open them now: if listing them had failed halfway, the library couldn't open the first ones any more.
  for (const file of found) {
    const access = createSyncAccessHandle.call(file);
    // The library asks for the file later, and gets the failure then.
    access.catch(() => {});
    files.set(file.name, access);
  }
  return files;
}
