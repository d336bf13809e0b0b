/*
 * Checks how things reach the app from outside: by a link or hash in its address, by a share form
 * with files, and by files that the system opens with it. What arrives has to wait until somebody
 * takes it. Tests that change the page's address put it back at the end.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { sleep } from '../../core/promises';
import { privateFiles } from '../browser/files';
import { takeShared } from '../serviceWorker/sharedIn';
import { SHARED_IN } from '../types';
import { takeFromHash } from './addresses';
import { launchLink } from './launchLink';
import { openedFiles } from './openedFiles';
import { sharedIn } from './sharedIn';

test('the address that opened the app is out of the address bar, and waits through a reload for who asks first', () => {
  const before = location.href;
  const own = `${location.origin}/service/shard/s1/nl/1/a`;
  history.replaceState(null, '', `?a=1&link=${encodeURIComponent(own)}`);
  launchLink();
  expect(location.search).toBe('?a=1');
  // The link is already out of the address here, as after a reload, so this call must find it
  // where the first one kept it.
  const reloaded = launchLink();
  expect([reloaded.take(), reloaded.take()]).toEqual(['https://www.quilldex.example/shard/s1/nl/1/a', null]);
  history.replaceState(null, '', before);
});

test.each([
  ['#shared=1%202', '1 2'],
  ['#shared=%', null],
  ['#other', null],
])('%s leads to %s', (hash, found) => {
  const before = location.href;
  history.replaceState(null, '', `?a=1${hash}`);
  expect(takeFromHash('#shared=')).toBe(found);
  // The hash goes even if it can't be decoded, as with a lone `%`; one with another beginning is
  // left alone.
  expect(location.href.endsWith('?a=1')).toBe(hash !== '#other');
  history.replaceState(null, '', before);
});

test('what was shared is there until it is removed; what was broken off is not, and goes after a day', async () => {
  const files = privateFiles();
  const { folder, about } = SHARED_IN;
  const now = Date.now();
  // An id begins with the time of its arrival in milliseconds: `5-a` is from 1970 and long out of
  // date, while `half` is brand new.
  const [old, first, second, half] = ['5-a', `${now - 2}-b`, `${now - 1}-c`, `${now}-d`] as const;
  for (const id of [second, first]) {
    const kept = { time: 1, title: id, text: '', url: '', files: [] };
    await files.write(`${folder}/${id}/${about}`, JSON.stringify(kept));
  }
  for (const id of [old, half]) await files.write(`${folder}/${id}/0`, 'half');
  await files.write(`${folder}/${old}/${about}`, '');
  const before = location.href;
  history.replaceState(null, '', `#shared=${half}`);
  const inbox = sharedIn(files);
  expect(location.hash).toBe('');
  history.replaceState(null, '', before);
  expect(await inbox.list()).toEqual([first, second]);
  expect([await files.exists(`${folder}/${old}/0`), await files.exists(`${folder}/${half}/0`)]).toEqual([
    false,
    true,
  ]);
  // The opened id is `half`, taken from the hash above. It has no `about` file, so there is
  // nothing to read.
  expect(await inbox.read(inbox.takeOpened()!)).toBeNull();
  expect(await inbox.read(first)).toMatchObject({ id: first, title: first });
  // Both marks change the same entry at the same time. If each wrote back what it had read at the
  // start, one would lose the other's field.
  await Promise.all([inbox.mark(first, { owner: 1 }), inbox.mark(first, { isShown: true })]);
  expect(await inbox.read(first)).toMatchObject({ title: first, owner: 1, isShown: true });
  await inbox.remove(first);
  expect(await inbox.list()).toEqual([second]);

  const write = vi.fn<typeof files.write>((...given) => sleep(50).then(() => files.write(...given)));
  const slow = sharedIn({ ...files, write });
  // Who types a title, and saves at once.
  const marked = slow.mark(second, { typedTitle: 'Tides' });
  // The removal must come while the mark is being written. Only then could the late write bring
  // the folder back, which is what is tested here.
  await expect.poll(() => write.mock.calls).toHaveLength(1);
  await Promise.all([marked, slow.remove(second)]);
  expect(await files.list(folder)).not.toContain(second);
});

test('shared files leave nothing behind if one of them finds no room on the disk', async () => {
  const { write } = FileSystemWritableFileStream.prototype;
  const full = vi.spyOn(FileSystemWritableFileStream.prototype, 'write');
  full.mockImplementation(async function (this: FileSystemWritableFileStream, data) {
    // `a` goes through to the disk, so there is something to clean up when `b` fails.
    if ((data as File).name !== 'b') return write.call(this, data);
    await this.abort();
    throw new Error('There is no room');
  });
  onTestFinished(() => full.mockRestore());
  const body = new FormData();
  for (const name of ['a', 'b']) body.append('files', new File([name], name));
  const answer = await takeShared(new Request('/share', { method: 'POST', body }));
  const id = answer.headers.get('location')!.split('=')[1];
  expect(await privateFiles().list(SHARED_IN.folder)).not.toContain(id);
});

test('files that opened the app wait until it asks for them', async () => {
  let launch: (opened: object) => Promise<void> = async () => {};
  vi.stubGlobal('launchQueue', { setConsumer: (consumer: typeof launch) => (launch = consumer) });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { onOpen } = openedFiles();
  const handle = (name: string) => ({ getFile: async () => new File(['a'], name) });
  const names: string[][] = [];
  const listen = () => onOpen((files) => void names.push(files.map(({ name }) => name)));
  // A launch without files isn't passed on: no empty list turns up in `names`.
  await launch({ files: [] });
  await launch({ files: [handle('a.qdex'), handle('b.pdf')] });
  const stop = listen();
  await launch({ files: [handle('c.png')] });
  stop();
  // Nobody listens now, so this file waits for the next `listen`, which gets it at once.
  await launch({ files: [handle('d.png')] });
  expect(names).toEqual([['a.qdex', 'b.pdf'], ['c.png']]);
  listen();
  expect(names.at(-1)).toEqual(['d.png']);
});
