/*
 * Runs `pickDocuments` in a real page and plays the person's part, by putting files into the
 * hidden input and sending its `change` or `cancel` event. The chosen file is then taken into
 * private storage and read back, which shows that its uri leads to the content.
 */
import { expect, test, vi } from 'vitest';
import { privateFiles } from '../browser/files';
import { takeIn } from './localFiles';
import { pickDocuments } from './pickDocuments';

const picker = () => document.querySelector<HTMLInputElement>('input[type=file]')!;

test('chosen files come with what a note needs of them; a user who thinks better of it chooses none', async () => {
  // The browser's own window would wait for a person.
  const opened = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(() => {});
  // The input is in the page as soon as this call returns its promise, so `picker()` finds it
  // without waiting.
  const choosing = pickDocuments();
  // A script can't build a FileList itself, but a DataTransfer provides one that an input accepts.
  const files = new DataTransfer();
  files.items.add(new File(['bread'], 'list.txt', { type: 'text/plain' }));
  files.items.add(new File([''], 'LICENSE'));
  picker().files = files.files;
  picker().dispatchEvent(new Event('change'));
  const [list, licence] = await choosing;
  expect(list).toMatchObject({ name: 'list.txt', type: 'text/plain', size: 5 });
  const disk = privateFiles();
  const path = await takeIn(disk, list!.uri);
  expect(await disk.readText(path)).toBe('bread');
  expect(path).toMatch(/\/list\.txt$/);
  // A name without an ending gives the browser no type, so the general one is expected.
  expect(licence).toMatchObject({ name: 'LICENSE', type: 'application/octet-stream' });

  const leaving = pickDocuments();
  picker().dispatchEvent(new Event('cancel'));
  expect(await leaving).toEqual([]);
  expect(picker()).toBeNull();
  expect(opened).toHaveBeenCalledTimes(2);
  opened.mockRestore();
});
