/**
 * Cameras store upright pictures lying on their side, with a value that says how to turn them. From 5 on, width and height
 * are swapped.
 */
function isOnItsSide(exif: DataView): boolean {
  const isLittleEndian = exif.getUint16(0) === 0x4949;
  const fields = exif.getUint32(4, isLittleEndian);
  for (let i = 0; i < exif.getUint16(fields, isLittleEndian); i++) {
    const field = fields + 2 + 12 * i;
    if (exif.getUint16(field, isLittleEndian) !== 0x0112) continue;
    const way = exif.getUint16(field + 8, isLittleEndian);
    return way >= 5 && way <= 8;
  }
  return false;
}

/** A GIF may claim to be smaller than its first frame, of which Chromium shows all. */
function sizeOfGif(data: Uint8Array): Size {
  const word = (at: number) => (data[at] ?? 0) + 256 * (data[at + 1] ?? 0);
  const colours = data[10]!;
  let at = 13 + (colours & 0x80 ? 6 << (colours & 7) : 0);
  // Comments and the like come first, each in parts of up to 255 bytes.
  while (data[at] === 0x21) {
    at += 2;
    while (data[at]) at += 1 + data[at]!;
    at++;
  }
  return {
    width: Math.max(word(6), word(at + 1) + word(at + 5)),
    height: Math.max(word(8), word(at + 3) + word(at + 7)),
  };
}

interface Size {
  width: number;
  height: number;
}

/**
 * Whether a phone may have too little memory for such a picture, which takes four bytes for each of its pixels. A file of a
 * few bytes can claim any size.
 */
export const isTooLarge = ({ width, height }: Size): boolean => width * height > 120_000_000;

/** "Exif" */
const EXIF = 0x45786966;
/** Reads the width and height that a PNG, GIF, JPEG or WebP file is shown with. Null for anything else. */
export function imageSize(data: Uint8Array): Size | null {
  const view = new DataView(data.buffer, data.byteOffset, data.byteLength);
  const text = (at: number, length: number) => String.fromCharCode(...data.subarray(at, at + length));
  if (data.length < 30) return null;
  if (text(1, 3) === 'PNG' && text(12, 4) === 'IHDR')
    return { width: view.getUint32(16), height: view.getUint32(20) };
  if (text(0, 3) === 'GIF') return sizeOfGif(data);
  if (text(0, 4) === 'RIFF' && text(8, 4) === 'WEBP')
    switch (text(12, 4)) {
      case 'VP8X':
        return {
          width: 1 + (view.getUint32(24, true) & 0xffffff),
          height: 1 + (view.getUint32(26, true) >>> 8),
        };
      case 'VP8L': {
        const bits = view.getUint32(21, true);
        return { width: 1 + (bits & 0x3fff), height: 1 + ((bits >>> 14) & 0x3fff) };
      }
      default:
        return { width: view.getUint16(26, true) & 0x3fff, height: view.getUint16(28, true) & 0x3fff };
    }
  if (view.getUint16(0) !== 0xffd8) return null;
  let isTurned: boolean | undefined;
  for (let at = 2; at + 9 < data.length; at += 2 + view.getUint16(at + 2)) {
    const marker = view.getUint16(at);
    // Only the first part of that name counts. Reading millions of them would take long.
    if (isTurned === undefined && marker === 0xffe1 && view.getUint32(at + 4) === EXIF) {
      isTurned = false;
      try {
        isTurned = isOnItsSide(
          new DataView(data.buffer, data.byteOffset + at + 10, view.getUint16(at + 2) - 8),
        );
      } catch {
        // The file is cut off.
      }
    }
    // The start of a frame. C4, C8 and CC are tables.
    if (marker >= 0xffc0 && marker <= 0xffcf && ![0xffc4, 0xffc8, 0xffcc].includes(marker)) {
      const [height, width] = [view.getUint16(at + 5), view.getUint16(at + 7)];
      return isTurned ? { width: height, height: width } : { width, height };
    }
    // Browsers skip what has no length here, and would find another size behind it.
    if (marker < 0xffc0 || (marker & 0xfff8) === 0xffd0 || marker === 0xffff) return null;
  }
  return null;
}
