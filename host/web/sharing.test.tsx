/*
 * Checks what happens to an exported file when the browser's share sheet refuses. Closing the
 * sheet counts as a decision, so nothing is saved, while a missing press leads to a download under
 * the file's name.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { privateFiles } from '../browser/files';
import { externalIntents } from './sharing';

test.each([
  ['is closed, nothing has failed', 'AbortError', []],
  ['wants another press, the file is saved', 'NotAllowedError', ['Note.qdex']],
])('when the share sheet %s', async (_, name, expected) => {
  const saved: string[] = [];
  // Saving goes through a link with a `download` name, so the names collected here are the files
  // saved.
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (
    this: HTMLAnchorElement,
  ) {
    saved.push(this.download);
  });
  const share = () => Promise.reject(new DOMException('', name));
  Object.defineProperties(navigator, {
    canShare: { value: () => true, configurable: true },
    share: { value: share, configurable: true },
  });
  onTestFinished(() => {
    click.mockRestore();
    // The fakes are own properties of `navigator` that hide the inherited ones. Deleting them
    // brings the browser's functions back.
    for (const own of ['canShare', 'share']) Reflect.deleteProperty(navigator, own);
  });
  const files = privateFiles();
  await files.write('cache/Note.qdex', 'words');
  await externalIntents(files).sendFileByEmail('cache/Note.qdex', 'Export note');
  expect(saved).toEqual(expected);
});
