import { uuid } from '../../core/ids';
import { safeParse } from '../../core/json';
import { createLogger } from '../../core/logger';
import { isImage } from '../../qdml';
import { cachePath } from '../browser/resourceCache';
import type {
  CopyResult,
  EditorHelper,
  Files,
  PasteboardContent,
  PasteboardResource,
  PastedContent,
} from '../types';
import { insideText, outsideText } from './addresses';
import { takeOutPictures } from './pastedPictures';

const logger = createLogger('host.pasteboard');

/** Systems change line breaks in copied texts. */
const normalized = (text: string): string => text.replace(/\r\n?/g, '\n').trim();
async function readSystem(): Promise<PastedContent> {
  const items = await navigator.clipboard.read();
  const read = async (type: string): Promise<string> => {
    const item = items.find(({ types }) => types.includes(type));
    return item ? (await item.getType(type)).text() : '';
  };
  const images = items.flatMap((item) => {
    const type = item.types.find(isImage);
    return type ? item.getType(type) : [];
  });
  return {
    plain: await read('text/plain'),
    html: await read('text/html'),
    files: await Promise.all(images),
  };
}

interface Copied {
  content: CopyResult;
  text: string;
}
/** Saves what was copied among the account's attachments, so that it is deleted with them when the user signs out. */
function copiedFiles(files: Files) {
  const paths = async () => {
    const found: string[] = [];
    for (const user of await files.list('resources').catch(() => [])) {
      const path = `resources/${user}/copied`;
      if (await files.exists(path)) found.push(path);
    }
    return found;
  };
  return {
    async keep(copied: Copied): Promise<void> {
      for (const path of await paths()) await files.unlink(path);
      const url = copied.content.resources?.[0]?.url;
      if (url) await files.write(cachePath(url).replace(/[^/]*$/, 'copied'), JSON.stringify(copied));
    },
    async read(): Promise<Copied | null> {
      const [path] = await paths();
      return path ? safeParse<Copied>(await files.readText(path)) : null;
    },
  };
}

/**
 * Attachments are copied only within the app. They are remembered here, and are used as long as the system's clipboard still
 * has the text that was copied with them.
 */
export function pasteboard(files: Files): Pick<EditorHelper, 'copyToPasteboard' | 'pasteboardContent'> {
  let own: Copied | null = null;
  const left = copiedFiles(files);
  /** Whether the user has left the window, and may have copied something else. */
  let hasLeft = false;
  addEventListener('blur', () => {
    hasLeft ||= !document.hasFocus();
  });

  const ownContent = async ({ resources = [], ...texts }: CopyResult): Promise<PasteboardContent> => {
    const kept: PasteboardResource[] = [];
    const paths: string[] = [];
    for (const resource of resources) {
      const path = cachePath(resource.url ?? '');
      if (!(await files.exists(path))) continue;
      kept.push(resource);
      paths.push(path);
    }
    return { ...texts, ...(kept.length > 0 && { resources: kept, paths }) };
  };
  /** Saves images that another app has copied. */
  const takeIn = async (
    images: readonly { file: Blob; about?: PasteboardResource }[],
  ): Promise<PasteboardContent> => {
    const resources: PasteboardResource[] = [];
    const paths: string[] = [];
    for (const { file, about } of images) {
      const path = `${files.cacheDir}/pasted/${uuid()}`;
      await files.write(path, new Uint8Array(await file.arrayBuffer()));
      const filename = file instanceof File ? file.name : '';
      resources.push({ mime: file.type, ...(filename && { filename }), ...about });
      paths.push(path);
    }
    return images.length ? { resources, paths } : {};
  };
  const isOwn = ({ plain = '', html = '' }: PastedContent): boolean => {
    if (!own || normalized(insideText(plain)) !== own.text) return false;
    // If there is no text to compare, the markup must contain the same attachments.
    return own.text !== '' || !!own.content.resources?.every(({ hash }) => hash && html.includes(hash));
  };

  return {
    async copyToPasteboard(content, isWritten = false) {
      const names = content.resources?.map(({ filename = '' }) => filename).join('\n');
      // The system can't store an empty text, and other apps can use only the names of attachments.
      const text = isWritten ? (content.plain ?? '') : outsideText(content.plain || names || ' ');
      if (!isWritten) {
        const formats = {
          'text/plain': text,
          ...(content.html && { 'text/html': outsideText(content.html) }),
        };
        const blobs = Object.entries(formats).map(([type, data]) => [type, new Blob([data], { type })]);
        await navigator.clipboard.write([
          new ClipboardItem(Object.fromEntries(blobs) as Record<string, Blob>),
        ]);
      }
      own = { content, text: normalized(insideText(text)) };
      hasLeft = false;
      await left.keep(own).catch((error) => logger.warn('Copied files are known to this run alone', error));
    },
    async pasteboardContent(pasted) {
      let found = pasted;
      try {
        found ??= await readSystem();
      } catch (error) {
        if (own && !hasLeft) return ownContent(own.content);
        throw error;
      }
      if (!own) {
        own = await left.read();
        hasLeft = true;
      }
      if (own && isOwn(found)) return ownContent(own.content);
      const { files: images = [] } = found;
      const [plain, html] = [found.plain, found.html].map((text) => text && insideText(text));
      // The markup of a copied image contains nothing but its old address.
      if (!plain?.trim() && images.length > 0) return takeIn(images.map((file) => ({ file })));
      const { pictures, ...markup } = await takeOutPictures(html ?? '');
      const taken = await takeIn(pictures.map(({ file, ...about }) => ({ file, about })));
      return { ...(plain && { plain }), ...(html && markup), ...taken };
    },
  };
}
