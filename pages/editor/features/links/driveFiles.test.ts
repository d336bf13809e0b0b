/*
 * Checks that the addresses of files, documents and folders give their id, while published forms,
 * the drive's start page and other hosts that merely contain such an address give none.
 */
import { expect, test } from 'vitest';
import { driveIDOf } from './driveFiles';

test.each([
  ['https://drive.google.com/file/d/a-1/view?usp=sharing', 'a-1'],
  ['https://docs.google.com/document/u/0/d/a_1/edit#heading=h.1', 'a_1'],
  ['https://drive.google.com/drive/u/1/folders/a1', 'a1'],
  ['https://drive.google.com/open?authuser=0&id=a1', 'a1'],
  ['https://docs.google.com/forms/d/e/a1/viewform', undefined],
  ['https://drive.google.com/drive/my-drive', undefined],
  ['https://example.com/drive.google.com/file/d/a1', undefined],
])('%s leads to the file %s', (address, id) => {
  expect(driveIDOf(address)).toBe(id);
});
