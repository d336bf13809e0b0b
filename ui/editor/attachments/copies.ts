/** Picked and pasted files are copied into the app's cache, for a picker's own last no longer than the app. */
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
