/** Names of folders, and at last of a file. All of them exist. */
type Place = readonly string[];
export type FileChange = [place: Place, data: string | Uint8Array, isAppended: boolean];

/**
 * For Safari before version 26, which can't write to a file by a stream: only workers can write there. As with a stream, what
 * is written anew has either its old or its new contents, whenever the app ends.
 */
export async function writeByHandle(...[place, data, isAppended]: FileChange): Promise<void> {
  let folder = await navigator.storage.getDirectory();
  for (const name of place.slice(0, -1)) folder = await folder.getDirectoryHandle(name);
  const name = place.at(-1)!;
  const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : data;
  // The page and the workers may write the same file, and only one of them can open it.
  await navigator.locks.request(`file ${place.join('/')}`, async () => {
    const file = await folder.getFileHandle(isAppended ? name : `${name}.crswap`, { create: true });
    const access = await file.createSyncAccessHandle();
    const start = isAppended ? access.getSize() : 0;
    try {
      access.truncate(start);
      if (access.write(bytes, { at: start }) !== bytes.length) throw new Error('Not all could be written');
      access.flush();
    } catch (error) {
      access.truncate(start);
      // What is open only fails if there is no room.
      throw new DOMException((error as Error).message, 'QuotaExceededError');
    } finally {
      access.close();
    }
    type Movable = { move(folder: FileSystemDirectoryHandle, name: string): Promise<void> };
    if (!isAppended) await (file as unknown as Movable).move(folder, name);
  });
}
