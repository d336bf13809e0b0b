import { INK_MARKER, type Sheet } from '../../../host/types';
import { parseSheet, writeSheet } from './sheet';

/**
 * A sketch is a PNG file with an additional text, which contains its lines, so that it can be edited later. Other programs
 * just show the picture. The text is in a chunk of its own before the picture's data.
 */
const KEYWORD = `${INK_MARKER}\0`;
/** Eight bytes by which a PNG is known, then its first chunk, which tells the size. */
const SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];
const AFTER_HEAD = 33;
/** Around a chunk's data: length and type before it, the checksum behind it. */
const FRAME = 12;

function crc32(bytes: Uint8Array): number {
  let crc = -1;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  }
  return ~crc;
}

export function withSheet(png: Uint8Array, sheet: Sheet): Uint8Array {
  const text = new TextEncoder().encode(`tEXt${KEYWORD}${writeSheet(sheet)}`);
  const file = new Uint8Array(png.length + text.length + 8);
  const view = new DataView(file.buffer);
  file.set(png.subarray(0, AFTER_HEAD));
  view.setUint32(AFTER_HEAD, text.length - 4);
  file.set(text, AFTER_HEAD + 4);
  view.setInt32(AFTER_HEAD + 4 + text.length, crc32(text));
  file.set(png.subarray(AFTER_HEAD), AFTER_HEAD + 8 + text.length);
  return file;
}

/** Null for pictures without lines, such as drawings of other programs. */
export function readSheet(file: Uint8Array): Sheet | null {
  if (!SIGNATURE.every((byte, i) => file[i] === byte)) return null;
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength);
  const textAt = (from: number, to: number) => new TextDecoder().decode(file.subarray(from, to));
  for (let at = SIGNATURE.length; at + FRAME <= file.length; ) {
    const [from, to] = [at + 8, at + 8 + view.getUint32(at)];
    if (textAt(at + 4, from) === 'tEXt' && textAt(from, from + KEYWORD.length) === KEYWORD)
      return parseSheet(textAt(from + KEYWORD.length, to));
    at = to + 4;
  }
  return null;
}
