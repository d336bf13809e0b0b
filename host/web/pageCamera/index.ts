import type { Files, PageCamera } from '../../types';
import { keepPicture } from '../images';
import { openFile } from '../localFiles';
import { finder } from './finder';

/** Files of the app have no type. Only PNG and JPEG files are used here. */
const mimeOf = ([first]: Uint8Array): string => (first === 0x89 ? 'image/png' : 'image/jpeg');

export const pageCamera = (files: Files): PageCamera => ({
  async convertImage(originalUrl, mode) {
    const original = await openFile(files, originalUrl);
    const { file = original, width, height } = await finder.convert(original, mode);
    return {
      uriProcessed: await keepPicture(files, file),
      processedWidth: width,
      processedHeight: height,
      mime: mimeOf(new Uint8Array(await file.slice(0, 4).arrayBuffer())),
    };
  },
});
