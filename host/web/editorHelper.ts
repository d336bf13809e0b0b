import { type EditorHelper, type Files, INK_MARKER } from '../types';
import { openFile, saveFile } from './localFiles';
import { pasteboard } from './pasteboard';

/** What a browser shows without running anything of it: the file is from strangers, its address from this app. */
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
      // What can't be read is no drawing; uploading the file reports the failure.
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
