import type { Files } from '../../../host/types';
import { LAST_CHANCE_MS, type OldCopies } from './records';

/** Long enough for an addition that belongs to another account of this device, whose records can't be read now. */
const LONGEST_WAIT_MS = 30 * 24 * 60 * 60 * 1000;

/**
 * Files that the user picks, takes or pastes are copied into these folders. Clears what no record names any more. Returns
 * what looks too old and still has its last chance, for the next call.
 */
export async function clearCopies(files: Files, wanted: string, known: OldCopies): Promise<OldCopies> {
  const old: Record<string, number> = {};
  const timeOf = async (path: string): Promise<number> => {
    const [inside] = await files.list(path).catch(() => []);
    return (await files.getFile(inside ? `${path}/${inside}` : path)).lastModified;
  };
  for (const folder of ['picked', 'pictures', 'pasted'].map((name) => `${files.cacheDir}/${name}`))
    for (const name of await files.list(folder).catch(() => [])) {
      const path = `${folder}/${name}`;
      // An empty folder has no time.
      const isOld = (await timeOf(path).catch(() => 0)) < Date.now() - LONGEST_WAIT_MS;
      if (!isOld || wanted.includes(path)) continue;
      const since = known[path] ?? Date.now();
      if (Date.now() - since > LAST_CHANCE_MS) await files.unlink(path).catch(() => {});
      else old[path] = since;
    }
  return old;
}
