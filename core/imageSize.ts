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

/** "Exif" */
const EXIF = 0x45786966;
/** Reads the width and height that a PNG, GIF, JPEG or WebP file is shown with. Null for anything else. */
export function imageSize(data: Uint8Array): { width: number; height: number } | null {
  const view = new DataView(data.buffer, data.byteOffset, data.byteLength);
  const text = (at: number, length: number) => String.fromCharCode(...data.subarray(at, at + length));
  if (data.length < 30) return null;
  if (text(1, 3) === 'PNG') return { width: view.getUint32(16), height: view.getUint32(20) };
  if (text(0, 3) === 'GIF') return { width: view.getUint16(6, true), height: view.getUint16(8, true) };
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
    if (marker < 0xff00) return null;
  }
  return null;
}
