import { expect, test, vi } from 'vitest';
import { setHost } from '../../base/host';
import { testHost } from '../../base/testHost';
import { connector, destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { NoteEditorManager } from '../session/NoteEditorManager';
import { takeInUnfinished, tellOfLeftFiles } from './takeInUnfinished';

test('what earlier versions of the app have left comes into its note, or to the screen that made it', async () => {
  const { host, sound } = testHost();
  setHost(host);
  const texts: Record<string, string> = { here: '<qd-note></qd-note>' };
  const { additions } = testDataLayer({
    RefusedMutations: () => [],
    Note({ id }) {
      const content = texts[String(id)];
      return content === undefined
        ? null
        : { id, label: id, parent: null, attachments: [], content: { content, hash: 'hash' } };
    },
    Attachment: ({ id }) => ({ id, mime: 'text/plain', applicationDataKeys: [], data: { hash: id } }),
    noteSetContent({ noteID, noteContent }) {
      texts[String(noteID)] = String(noteContent);
      return { result: 'hash' };
    },
  });
  vi.spyOn(connector, 'uploadFile').mockImplementation(async ({ filename }) => ({
    uploadedNodeID: String(filename),
  }));
  const write = (path: string, record: unknown) =>
    host.files.write(
      `${host.files.documentsDir}/${path}`,
      typeof record === 'string' ? record : JSON.stringify(record),
    );
  const groups = { phone: [], email: [], website: [], address: [], social: [] };
  const contact = { fullName: 'Ann', title: '', organization: '', notes: '', ...groups };
  const plan = { path: 'cache/picked/plan', mime: 'text/plain', filename: 'plan' };
  const sheet = { width: 9, height: 9, marks: [{ points: [[1, 1]], color: 'red', width: 1 }] };
  await write('chosen/1', { noteID: 'here', files: [plan], words: 'Met Ann' });
  await write('chosen/2', { noteID: 'of another account', files: [], words: 'Secret' });
  await write('contacts/1/3', { note: 'here', contact });
  await write('notesOfRecordings/r', 'here');
  await write('drawings/1/new', sheet);
  await host.files.write('cache/photo', 'a picture');
  await write('camera/1', { pictures: [{ url: 'cache/photo', mime: 'image/jpeg' }] });
  sound.unfinished = [{ identifier: 'r', path: 'r', filename: 'sound', mime: 'audio/mp4' }];

  const manager = new NoteEditorManager(1);
  await takeInUnfinished(manager);
  await takeInUnfinished(manager);
  expect(texts.here!.match(/<div>Met Ann|hash="\w+"|>Ann</g)).toEqual([
    '<div>Met Ann',
    'hash="plan"',
    '>Ann<',
    'hash="sound"',
  ]);
  expect(sound.unfinished).toEqual([]);
  expect([...additions.values()].map(({ maker }) => maker)).toEqual(['drawing new', 'camera']);
  expect(await host.files.list('documents')).toEqual(['chosen']);
});

test.each([
  ['content://picked/plan', 0],
  ['cache/picked/plan', 1],
])('the app has ended with %s: another try is offered if that can help', async (path, count) => {
  const { getByRole } = await show(null);
  destroyWatcherCache();
  testDataLayer({
    RefusedMutations: () => [],
    RefusedFiles: () => [{ id: path, note: 'here', files: [{ path, filename: 'plan' }], limit: null }],
  });
  const stop = tellOfLeftFiles(new NoteEditorManager(1));
  const close = getByRole('button', { name: 'OK' });
  await expect.element(close).toBeVisible();
  expect(getByRole('button', { name: 'Try again' }).elements()).toHaveLength(count);
  await close.click();
  stop();
});
