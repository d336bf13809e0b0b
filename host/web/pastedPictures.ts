import { decodeBase64 } from '../../core/base64';
import { md5 } from '../../core/md5';

/** Smaller pictures are only spacers, or count readers. */
const SMALLEST = 8;

interface PastedPicture {
  file: Blob;
  hash: string;
  width: number;
  height: number;
}

async function read(address: string): Promise<PastedPicture | null> {
  // SVG pictures are mostly icons of buttons.
  const [, type, data] = /^data:(image\/(?!svg)[\w.+-]+);base64,(.+)$/s.exec(address) ?? [];
  if (!type || !data) return null;
  const image = new Image();
  try {
    const bytes = decodeBase64(data.replace(/\s+/g, '')) as Uint8Array<ArrayBuffer>;
    const file = new Blob([bytes], { type });
    image.src = URL.createObjectURL(file);
    await image.decode();
    const { naturalWidth: width, naturalHeight: height } = image;
    return Math.max(width, height) < SMALLEST ? null : { file, hash: md5(bytes), width, height };
  } catch {
    // This browser can't show the picture.
    return null;
  } finally {
    URL.revokeObjectURL(image.src);
  }
}

/** Takes out pictures that are contained in the markup itself. The markup then refers to them by their hashes. */
export async function takeOutPictures(html: string): Promise<{ html: string; pictures: PastedPicture[] }> {
  const pictures: PastedPicture[] = [];
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  // The picture of a check box stands for the check box.
  for (const image of body.querySelectorAll<HTMLImageElement>(
    'img[src^="data:image/"]:not([role="checkbox"])',
  )) {
    const picture = await read(image.src);
    if (!picture) continue;
    const media = document.createElement('qd-media');
    media.setAttribute('hash', picture.hash);
    media.setAttribute('type', picture.file.type);
    // Keep the size, since icons and small portraits are often scaled down.
    for (const name of ['width', 'height']) {
      const length = image.getAttribute(name);
      if (length) media.setAttribute(name, length);
    }
    image.replaceWith(media);
    // Mails repeat their icons, and each becomes only one file.
    if (!pictures.some(({ hash }) => hash === picture.hash)) pictures.push(picture);
  }
  return pictures.length ? { html: body.innerHTML, pictures } : { html, pictures };
}
