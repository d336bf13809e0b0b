import { uuid } from '../../core/ids';
import { cachePath } from '../browser/resourceCache';
import type { CopyResult, EditorHelper, Files, PasteboardContent, PasteboardResource } from '../types';

/** Systems change the ends of lines on the way. */
const normalized = (text: string): string => text.replace(/\r\n?/g, '\n').trim();
const read = async (item: ClipboardItem | undefined, type: string): Promise<string> =>
  item ? (await item.getType(type)).text() : '';

/**
 * Attachments travel with a copied text inside the app only: they are remembered here, and count for as long as the
 * system still has that text.
 */
export function pasteboard(files: Files): Pick<EditorHelper, 'copyToPasteboard' | 'pasteboardContent'> {
  let own: { content: CopyResult; text: string } | null = null;
  /** Somebody may have copied something else since. */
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
  /** An image that another app has copied becomes a file like any other. */
  const images = async (items: readonly ClipboardItem[]): Promise<PasteboardContent> => {
    const resources: PasteboardResource[] = [];
    const paths: string[] = [];
    for (const item of items) {
      const mime = item.types.find((type) => type.startsWith('image/'));
      if (!mime) continue;
      const path = `${files.cacheDir}/pasted/${uuid()}`;
      await files.write(path, new Uint8Array(await (await item.getType(mime)).arrayBuffer()));
      resources.push({ mime });
      paths.push(path);
    }
    return resources.length > 0 ? { resources, paths } : {};
  };

  return {
    async copyToPasteboard(content) {
      const names = content.resources?.map(({ filename = '' }) => filename).join('\n');
      // The system keeps no empty text, and other apps can do nothing with attachments but name them.
      const text = content.plain || names || ' ';
      const formats = { 'text/plain': text, ...(content.html && { 'text/html': content.html }) };
      const blobs = Object.entries(formats).map(([type, data]) => [type, new Blob([data], { type })]);
      await navigator.clipboard.write([new ClipboardItem(Object.fromEntries(blobs) as Record<string, Blob>)]);
      own = { content, text: normalized(text) };
      hasLeft = false;
    },
    async pasteboardContent() {
      let items: readonly ClipboardItem[];
      try {
        items = await navigator.clipboard.read();
      } catch (error) {
        if (own && !hasLeft) return ownContent(own.content);
        throw error;
      }
      const plain = await read(
        items.find(({ types }) => types.includes('text/plain')),
        'text/plain',
      );
      if (own && normalized(plain) === own.text) return ownContent(own.content);
      // Beside an image the markup only says where it once was.
      if (!plain.trim()) {
        const found = await images(items);
        if (found.resources) return found;
      }
      const html = await read(
        items.find(({ types }) => types.includes('text/html')),
        'text/html',
      );
      return { ...(plain && { plain }), ...(html && { html }) };
    },
  };
}
