/** Copies picked and pasted files into the app's cache, since those of a picker only last as long as the app. */
import { ServiceError } from '../../../core/errors';
import { host } from '../../base/host';
import { resourceSizeLimitQuery } from '../../data/documents';

/** Checks the size first, so that large files don't fill the disk only to be refused. */
export async function copyPicked(address: string): Promise<string> {
  const { resourceCache } = host();
  const { size } = await resourceCache.getBlob(address);
  // The data layer checks the size again, so it doesn't matter if the limit isn't known here.
  const limit = await resourceSizeLimitQuery.execute().catch(() => null);
  if (limit && size > limit) throw new ServiceError('LIMIT_REACHED', 'resourceSizeMax');
  return resourceCache.moveFileToDirectory(address);
}
