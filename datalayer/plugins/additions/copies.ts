import { MILLIS_IN_THIRTY_DAYS } from '../../../core/time';
import type { Files } from '../../../host/types';
import { LAST_CHANCE_MS, type OldCopies } from './records';

/**
 * The copy may belong to an addition of another account on this device, whose records can't be read now. So wait this long.
 */
const LONGEST_WAIT_MS = MILLIS_IN_THIRTY_DAYS;

/**
 * Files that the user picks, photographs or pastes are copied into these folders. This deletes old copies that no record
 * names any more. Returns those that look too old but aren't deleted yet; pass them to the next call.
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
      // An empty folder has no time, and counts as old.
      const isOld = (await timeOf(path).catch(() => 0)) < Date.now() - LONGEST_WAIT_MS;
      if (!isOld || wanted.includes(path)) continue;
      const since = known[path] ?? Date.now();
      if (Date.now() - since > LAST_CHANCE_MS) await files.unlink(path).catch(() => {});
      else old[path] = since;
    }
  return old;
}
