import { createLogger } from '../../../core/logger';
import type { CapturedPage } from '../../app/shell/pageCamera';
import { host } from '../../kit';

const logger = createLogger('camera');

/** The type for a changed picture, since some types can be shown but not written. */
export const writtenMime = (mime: string) => (mime === 'image/png' ? mime : 'image/jpeg');

/** All files of a page: its present picture, the camera's own, and those in between. */
export const filesOf = ({ url, originalUrl, files = [] }: CapturedPage): string[] => [
  ...new Set([url, originalUrl, ...files]),
];

/** Nothing else uses these files. */
export async function deleteFiles(urls: readonly string[]): Promise<void> {
  const { files } = host();
  // The page's picture may be the same file as an earlier one, which is deleted already.
  for (const url of urls)
    await files
      .unlink(url)
      .catch((error) => logger.warn('No image was deleted, image source:', url, '->', error));
}
export const forget = (pages: readonly CapturedPage[]): Promise<void> => deleteFiles(pages.flatMap(filesOf));
