import { parseCacheUrl } from '../../host/browser/resourceCache';
import { NetworkFailure, type WorkerHost } from '../../host/types';
import { isImage } from '../../qdml';
import type { Assembled } from './assemble';

const picturesQuery = 'query ($id: String!) { Note(id: $id) { attachments { mime data { url } } } }';
interface Pictures {
  Note: { attachments: readonly { mime: string; data: { url: string | null } }[] };
}

/**
 * Fetches a file for the page. The service makes the small pictures that lists show of notes; without a network one is made
 * from the note's own picture, if that is on the device.
 */
export async function fetchFile(
  { resourceCache, files }: Pick<WorkerHost, 'resourceCache' | 'files'>,
  engine: Assembled['engine'],
  cacheUrl: string,
): Promise<void> {
  try {
    await resourceCache.fetchResource(cacheUrl, false);
  } catch (error) {
    const { name: id, url } = parseCacheUrl(cacheUrl);
    if (!(error instanceof NetworkFailure) || !url.includes('/thm/note/')) throw error;
    const { data } = await engine.getData(picturesQuery, { id });
    const pictures = (data as Pictures | null)?.Note.attachments ?? [];
    const picture = pictures.find(({ mime }) => isImage(mime))?.data.url;
    const path = picture && (await resourceCache.persistentPathForURL(picture));
    if (!path || !(await files.exists(path))) throw error;
    await resourceCache.makeThumbnail(path, await resourceCache.persistentPathForURL(cacheUrl));
  }
}
