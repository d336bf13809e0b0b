/** Files that somebody picks or pastes are copied into the app's cache, for a picker's own last no longer than the app. */
import { ServiceError } from '../../../core/errors';
import { host } from '../../base/host';
import { resourceSizeLimitQuery } from '../../data/documents';

/** Asks for the size before it copies: the device may have no room for what is refused anyway. */
export async function copyPicked(address: string): Promise<string> {
  const { resourceCache } = host();
  const { size } = await resourceCache.getBlob(address);
  // The data layer asks again, so a limit that isn't known here yet does no harm.
  const limit = await resourceSizeLimitQuery.execute().catch(() => null);
  if (limit && size > limit) throw new ServiceError('LIMIT_REACHED', 'resourceSizeMax');
  return resourceCache.moveFileToDirectory(address);
}

/** Clears the copies that runs before this one have left: what was refused, or given up. `wanted` names the others. */
export async function clearCopies(runStart: number, wanted: string): Promise<void> {
  const { files } = host();
  const timeOf = async (path: string): Promise<number> => {
    const [inside] = await files.list(path).catch(() => []);
    return (await files.getFile(inside ? `${path}/${inside}` : path)).lastModified;
  };
  for (const folder of ['picked', 'pictures', 'pasted'].map((name) => `${files.cacheDir}/${name}`))
    for (const name of await files.list(folder).catch(() => [])) {
      const path = `${folder}/${name}`;
      // An empty folder has no time.
      const isOld = (await timeOf(path).catch(() => 0)) < runStart;
      if (isOld && !wanted.includes(path)) await files.unlink(path);
    }
}
