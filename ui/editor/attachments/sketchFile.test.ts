/*
 * Builds a tiny PNG by hand and checks that a sheet survives being written into it and read back,
 * and that unfit files give null. The checksums come from Node's zlib, so the module's own
 * computation is tested against another one.
 */
import { crc32, deflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import type { Sheet } from '../../../host/types';
import { readSheet, withSheet } from './sketchFile';

/**
 * The length counts the data alone, while the checksum covers type and data.
 */
function chunk(type: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(type), data]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(data.length);
  frame.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)]);
}
const png = Buffer.concat([
  Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
  chunk('IHDR', Buffer.from([0, 0, 0, 1, 0, 0, 0, 1, 8, 0, 0, 0, 0])),
  chunk('IDAT', deflateSync(Buffer.from([0, 255]))),
  chunk('IEND', Buffer.alloc(0)),
]);
const sheet: Sheet = {
  width: 390,
  height: 700,
  marks: [
    {
      points: [
        [1.5, 2, 0.25],
        [3, 4],
      ],
      color: 'rgb(0, 0, 0)',
      width: 2.5,
    },
  ],
};

test('a sketch stays a proper picture, and gives its lines back', () => {
  const file = withSheet(png, sheet);
  expect(readSheet(file)).toEqual(sheet);
  const text = JSON.stringify(sheet);
  const added = chunk('tEXt', Buffer.from(`quilldex.handwriting\0${text}`));
  // The new chunk stands behind byte 33: 8 of signature, and 12 + 13 of IHDR.
  expect(Buffer.from(file)).toEqual(Buffer.concat([png.subarray(0, 33), added, png.subarray(33)]));
});

// The cut at 80 leaves 18 bytes of JSON, which can't be parsed. Infinity is written as null, and
// 1e9 is above the longest side.
test.each<[string, Uint8Array]>([
  ['another picture', png],
  ['no picture', new TextEncoder().encode('quilldex.handwriting')],
  ['one that was cut off', withSheet(png, sheet).subarray(0, 80)],
  [
    'a line without an end',
    withSheet(png, { ...sheet, marks: [{ ...sheet.marks[0]!, points: [[1, Infinity]] }] }),
  ],
  ['paper without an end', withSheet(png, { ...sheet, width: 1e9 })],
])('%s has no lines to be changed', (_, file) => expect(readSheet(file)).toBeNull());
