import type { Files } from '../../../host/types';

/** Long enough for an addition that belongs to another account of this device, whose records can't be read now. */
const LONGEST_WAIT_MS = 30 * 24 * 60 * 60 * 1000;

/** Files that the user picks, takes or pastes are copied into these folders. Clears what no record names any more. */
export async function clearCopies(files: Files, wanted: string): Promise<void> {
  const timeOf = async (path: string): Promise<number> => {
    const [inside] = await files.list(path).catch(() => []);
    return (await files.getFile(inside ? `${path}/${inside}` : path)).lastModified;
  };
  for (const folder of ['picked', 'pictures', 'pasted'].map((name) => `${files.cacheDir}/${name}`))
    for (const name of await files.list(folder).catch(() => [])) {
      const path = `${folder}/${name}`;
      // An empty folder has no time.
      const isOld = (await timeOf(path).catch(() => 0)) < Date.now() - LONGEST_WAIT_MS;
      if (isOld && !wanted.includes(path)) await files.unlink(path).catch(() => {});
    }
}
