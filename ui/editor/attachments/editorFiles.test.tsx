/*
 * Tests how files travel between a note, the clipboard, the device and other apps. `open` builds a
 * reduced editor whose page writes each call it gets into `said`, while the test device's
 * `exchange` shows what was put on the pasteboard, cached, shared or opened. Uploads end up in the
 * shared `uploads` list, which is emptied before each test. The tests call the editor's functions,
 * press the buttons of the dialogs that appear, and compare these records.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { PageFunctionName } from '../../../pages/editor/protocol';
import { connector } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import type { EditorNote } from '../documents';
import { editorCopy, editorCut, editorPaste } from '../screen/clipboard/clipboard';
import type { Editor } from '../screen/Editor';
import { descriptorsOf } from '../screen/opening';
import { NoteEditorManager } from '../session/NoteEditorManager';
import { performAfterDownload, shareAttachment } from './fileActions';
import { NoteEditorResourceManager } from './NoteEditorResourceManager';
import { presentResource } from './present';

/**
 * The note has this picture from the start, but the device doesn't: its address is only in the
 * cache after a download.
 */
const cat = { url: 'qd-cache://cat', hash: 'cat', mime: 'image/png', filename: 'cat.png' };

/**
 * Moves `url` and `hash` into `data`, where a note's attachments have them.
 */
const asAttachment = ({ url, hash, ...about }: typeof cat) => ({
  ...about,
  applicationDataKeys: [],
  data: { url, hash },
});

/** An editor whose page keeps what it was told. */
async function open() {
  const screen = await show(null);
  const { host } = screen.device;
  const said: [string, ...unknown[]][] = [];
  const say = (fn: PageFunctionName, ...args: unknown[]) => {
    said.push([fn, ...args]);
    return true;
  };
  const manager = new NoteEditorResourceManager({ noteID: 'n', listenToCache: true });
  // Asked and sent calls go into the same list, so a test can check their order.
  const ask = async (...call: Parameters<typeof say>) => say(...call);
  // Has only what the functions tested here touch, hence the cast. When one of them starts to use
  // another member of the editor, it must be added here.
  const editor = {
    page: { ask, askUntilGone: ask, send: say, isClosed: false },
    session: {
      noteID: 'n',
      make: async () => 'n',
      // Leaves out the note's id, so a call that goes through the session looks the same in `said`
      // as one made on the page.
      give: (_id: string, ...call: Parameters<typeof say>) => ask(...call),
    },
    manager: new NoteEditorManager(1),
    state: { noteID: 'n', note: { label: 'Plan', content: {}, attachments: [asAttachment(cat)] } },
    files: { manager, refused: new Map(), beginUpload: () => () => {}, block() {}, previewDirectory: 'p' },
  } as unknown as Editor;
  const copies: [string, string][] = [];
  // Only notes the two paths and copies nothing.
  host.files.copy = async (from, to) => void copies.push([from, to]);
  return { ...screen, editor, said, copies, host };
}

const uploads: unknown[] = [];
beforeEach(() => {
  uploads.length = 0;
  testDataLayer({
    Attachment: ({ id }) => ({
      applicationDataKeys: [],
      filename: id,
      mime: '',
      data: { hash: id, size: 1 },
    }),
  });
  // The uploaded file's name becomes its id, and the `Attachment` answer above uses that id as
  // name and hash. So a file uploaded as `Attachment.bin` comes back with the hash
  // `Attachment.bin`, which the paste test relies on.
  vi.spyOn(connector, 'uploadFile').mockImplementation(async ({ filename, mime, path }) => {
    uploads.push([filename, mime, path]);
    return { uploadedNodeID: String(filename) };
  });
});

test.each([
  ['copied', editorCopy],
  ['cut', editorCut],
] as const)('what isn’t on the device can’t be %s, but downloaded first', async (_, take) => {
  const { editor, said, device, getByRole } = await open();
  const content = { plain: 'a', resources: [cat], bookmark: 'b' };
  // The first attempt must leave the pasteboard empty and offer the download. The same call
  // succeeds once the file is in the cache.
  await take(editor, content);
  expect(device.exchange.pasteboard).toEqual({});
  await getByRole('button', { name: 'Download' }).click();
  await expect.poll(() => device.exchange.cached.has(cat.url)).toBe(true);
  await take(editor, content);
  expect(device.exchange.pasteboard).toMatchObject({ plain: 'a', resources: [cat] });
  // Two attempts to cut lead to a single `deleteCopied`. Had the first one sent it too, the text
  // would be gone without being on the pasteboard.
  expect(said).toEqual(take === editorCut ? [['deleteCopied', 'b']] : []);
});

test('a recording that still runs stays where it is', async () => {
  // Has neither an address nor a hash yet, only the reference of its place in the text.
  const recording = { reference: 'r', state: 'capturing' } as const;
  const { editor, said, device, getByRole, getByText } = await open();
  await editorCut(editor, { resources: [recording], bookmark: 'b' });
  await expect.element(getByText(/still recording/)).toBeVisible();
  await getByRole('button', { name: 'OK' }).click();
  // Neither the pasteboard nor the page was touched, so the recording keeps its place.
  expect([device.exchange.pasteboard, said.length]).toEqual([{}, 0]);
});

test('of what is pasted, only what the note doesn’t have is uploaded, and has its place in the text before', async () => {
  const { editor, said, device } = await open();
  // Without name and type, it is uploaded as `Attachment.bin` and `application/octet-stream`.
  // `paths` belongs to `resources` by position, so `other file` is its path. The cat's hash is
  // already in the note, and its path is never uploaded.
  const nameless = { hash: 'other' };
  const files = { resources: [cat, nameless], paths: ['cat file', 'other file'] };
  device.exchange.pasteboard = { plain: 'a', html: '<b>a</b>', ...files };
  await editorPaste(editor);
  expect(uploads).toEqual([['Attachment.bin', 'application/octet-stream', 'other file']]);
  const place = { reference: expect.any(String) };
  // The paste puts a loading place into the text first, and the update then refers to a place by
  // its reference. The hash changes from `other` to `Attachment.bin`, the one that came back after
  // the upload.
  expect(said.slice(-2)).toMatchObject([
    [
      'performPaste',
      [
        { type: 'text/plain', value: 'a' },
        { type: 'text/html', value: '<b>a</b>' },
      ],
      [
        { hash: 'cat', state: 'loaded' },
        { ...place, hash: 'other', state: 'loading' },
      ],
      expect.any(String),
    ],
    ['execCommand', 'resources', [{ ...place, hash: 'Attachment.bin', action: 'update' }]],
  ]);

  // Files alone get their places at the caret.
  device.exchange.pasteboard = files;
  // Forgets the calls of the first paste, so that only the second one is compared below.
  said.length = 0;
  await editorPaste(editor);
  // Keeps the third element of each `execCommand` entry, the list of resources, and drops all
  // other calls. The cat is inserted as it is, while the other file is inserted as loading and
  // updated later.
  const inserted = said.flatMap(([name, , list]) => (name === 'execCommand' ? [list] : []));
  expect(inserted).toMatchObject([
    [{ hash: 'cat', action: 'insert' }],
    [{ filename: 'Attachment.bin', state: 'loading', action: 'insert' }],
    [{ hash: 'Attachment.bin', action: 'update' }],
  ]);

  // Until the service has room for it, it is no attachment, and the note still shows it.
  const content = { content: '<qd-media hash="Attachment.bin"/>', hash: '' };
  const shown = Object.values(descriptorsOf({ attachments: [], content } as unknown as EditorNote));
  expect(shown).toMatchObject([{ hash: 'Attachment.bin', filename: 'Attachment.bin' }]);
});

test('a file that has come long after "Share" was pressed is shared with another press', async () => {
  const { editor, device, getByRole } = await open();
  // While this is set, sharing doesn't go through directly and a "Share" button appears instead.
  // Resetting it before the click plays the part of the new press.
  device.exchange.needsPress = true;
  await performAfterDownload(editor, cat, (manager) => shareAttachment(cat, manager));
  device.exchange.needsPress = false;
  await getByRole('button', { name: 'Share' }).click();
  await expect.poll(() => device.exchange.shared).toMatchObject([{ filename: 'cat.png' }]);
});

test('whoever leaves a note before its file is here isn’t told that it didn’t come', async () => {
  const { editor, device, getByRole } = await open();
  const { files } = editor;
  device.exchange.unavailable.add(cat.url);
  // Deliberately not awaited, so that the note is left while the download is still under way.
  const opened = performAfterDownload(editor, cat, vi.fn());
  files.manager!.removeEmitterListener();
  files.manager = undefined;
  // Waits for the failed download to be dealt with. Checked earlier, the missing dialog would
  // prove nothing.
  await opened;
  expect(getByRole('alertdialog').elements()).toHaveLength(0);
});

test('a file is opened under its own name, which leads nowhere else, once it is here', async () => {
  const { editor, device, copies, getByText } = await open();
  const action = vi.fn();
  device.exchange.unavailable.add(cat.url);
  // The failed download has to show its message and must not run the action.
  await performAfterDownload(editor, cat, action);
  await expect.element(getByText('Download failed')).toBeVisible();
  expect(action).not.toHaveBeenCalled();

  await presentResource(editor, cat);
  // The slashes of the name become underscores, so `../../a.zip` turns into `.._.._a.zip` and
  // stays inside the preview folder.
  await presentResource(editor, { ...cat, mime: 'application/zip', filename: '../../a.zip' });
  // Without a filename, the file is copied as `Attachment.bin`.
  await presentResource(editor, { url: cat.url, mime: 'text/x' });
  const folder = 'cache/editor/preview/p';
  const names = [`${folder}/.._.._a.zip`, `${folder}/Attachment.bin`];
  // Three files were presented but only two copied: the picture appears neither here nor among the
  // opened files. The other two are opened from their copies, which is how they get their own
  // names.
  expect(copies).toEqual(names.map((name) => [`file of ${cat.url}`, name]));
  expect(device.exchange.opened).toEqual(names);
});
