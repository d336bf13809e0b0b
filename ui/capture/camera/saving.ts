import { createLogger } from '../../../core/logger';
import type { CapturedPage } from '../../app/shell/pageCamera';
import { host } from '../../kit';
import { filesOf, writtenMime } from './files';

const logger = createLogger('camera');

/** A large picture needs 50 MB of memory while it is written. */
const AT_ONCE = 2;
const QUALITY = 0.8;

/** The page as it is shown. If necessary, this writes a new picture. */
export async function turned(page: CapturedPage): Promise<CapturedPage> {
  const { url, mime, width, height, rotation } = page;
  if (!rotation || !width || !height) return page;
  try {
    const written = await host().imageEditor.change(url, {
      rotation: rotation as 90 | 180 | 270,
      mime: writtenMime(mime),
      quality: QUALITY,
    });
    const { path, ...size } = written;
    // The new picture is turned already. Otherwise it would be turned again if it comes back after the app has ended.
    return { ...page, ...size, rotation: 0, url: path, mime: writtenMime(mime), files: filesOf(page) };
  } catch (error) {
    logger.warn('Cannot rotate image:', error);
    return page;
  }
}

interface Finished {
  /** In their order, turned as they were shown. */
  pages: CapturedPage[];
  /** The pictures from which they were made. Delete them once the new pages are recorded on the disk. */
  leftovers: string[];
}
/** The pages as a note gets them. */
export async function finish(pages: readonly CapturedPage[]): Promise<Finished> {
  const done = [...pages];
  const waiting = [...pages.entries()];
  const work = async () => {
    for (let next = waiting.shift(); next; next = waiting.shift()) done[next[0]] = await turned(next[1]);
  };
  await Promise.all(Array.from({ length: AT_ONCE }, work));
  return {
    pages: done.map(({ files: _, ...page }) => ({ ...page, originalUrl: page.url })),
    leftovers: done.flatMap((page) => filesOf(page).filter((file) => file !== page.url)),
  };
}
