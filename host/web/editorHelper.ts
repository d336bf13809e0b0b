import { type EditorHelper, type Files, INK_MARKER } from '../types';
import { openFile, saveFile } from './localFiles';
import { pasteboard } from './pasteboard';

/**
 * Types that browsers show without running any scripts. The file comes from strangers, but its address belongs to this app.
 */
const SHOWN =
  /^(?:image\/(?:png|jpe?g|gif|webp|avif|bmp)|(?:audio|video)\/[\w.-]+|application\/pdf|text\/plain)$/;
const MARKER_WITHIN = 4096;
const TIME_TO_OPEN_MS = 60_000;

export const editorHelper = (files: Files): EditorHelper => ({
  temporaryDirectory: `${files.cacheDir}/editor`,
  async isInkResource(path) {
    try {
      const file = await openFile(files, path);
      const ends = new Blob([file.slice(0, MARKER_WITHIN), file.slice(-MARKER_WITHIN)]);
      return (await ends.text()).includes(INK_MARKER);
    } catch {
      // A file that can't be read isn't a drawing. Uploading it reports the failure.
      return false;
    }
  },
  ...pasteboard(files),
  async actionViewIntent(path, mime) {
    const file = new Blob([await openFile(files, path)], { type: mime });
    const name = path.split('/').at(-1)!;
    if (!SHOWN.test(mime)) return saveFile(file, name);
    const address = URL.createObjectURL(file);
    setTimeout(() => URL.revokeObjectURL(address), TIME_TO_OPEN_MS);
    if (!window.open(address, '_blank')) saveFile(file, name);
  },
});
