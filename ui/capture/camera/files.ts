import { createLogger } from '../../../core/logger';
import type { CapturedPage } from '../../app/shell/pageCamera';
import { host } from '../../kit';

const logger = createLogger('camera');

/** What a changed picture is written as: not everything that can be shown can be written. */
export const writtenMime = (mime: string) => (mime === 'image/png' ? mime : 'image/jpeg');

/** All pictures of a page: the one that counts, the camera's own, and what was made of it meanwhile. */
export const filesOf = ({ url, originalUrl, files = [] }: CapturedPage): string[] => [
  ...new Set([url, originalUrl, ...files]),
];

/** These files have no other owner. */
export async function deleteFiles(urls: readonly string[]): Promise<void> {
  const { files } = host();
  // The page's own picture may be the same file as an earlier one that has gone already.
  for (const url of urls)
    await files
      .unlink(url)
      .catch((error) => logger.warn('No image was deleted, image source:', url, '->', error));
}
export const forget = (pages: readonly CapturedPage[]): Promise<void> => deleteFiles(pages.flatMap(filesOf));
