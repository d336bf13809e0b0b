import { beforeEach, expect, test, vi } from 'vitest';
import type { PageFunctionName } from '../../../pages/editor/protocol';
import { addAtEnd } from '../../../qdml';
import { setHost } from '../../base/host';
import { testHost } from '../../base/testHost';
import { connector } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { editorPaste } from '../screen/clipboard/clipboard';
import type { Editor } from '../screen/Editor';
import { NoteEditorManager } from '../session/NoteEditorManager';
import { takeInChosen } from './chosenFiles';
import { NoteEditorResourceManager } from './NoteEditorResourceManager';

/** What is on the disk at one moment. */
interface Disk {
  text: string;
  records: string[];
}
const { host } = testHost();
const { files } = host;
const folder = `${files.documentsDir}/chosen`;
const red = '<div>Red</div>';
let text = '';
let moments: Disk[] = [];

const recordNames = () => files.list(folder).catch(() => []);
async function look() {
  const records: string[] = [];
  for (const name of await recordNames()) records.push(await files.readText(`${folder}/${name}`));
  moments.push({ text, records });
}
async function save(changed: string) {
  text = changed;
  await look();
}
const { write, unlink } = files;
files.write = async (...given) => {
  await write(...given);
  await look();
};
files.unlink = async (path) => {
  await unlink(path);
  await look();
};

beforeEach(() => {
  setHost(host);
  // Its letters alone don't show that the words have arrived.
  text = '<qd-note><div>Reduced</div></qd-note>';
  moments = [];
  testDataLayer({
    RefusedMutations: () => [],
    Note: ({ id }) => ({
      id,
      label: 'Plan',
      CommandPolicy: {},
      Attributes: { Source: {} },
      tags: [],
      attachments: [],
      content: { content: text, hash: 'hash' },
    }),
    Attachment: ({ id }) => ({
      applicationDataKeys: [],
      filename: id,
      mime: '',
      data: { hash: id, size: 1 },
    }),
    noteSetContent: async ({ noteContent }) => {
      await save(String(noteContent));
      return { result: 'hash' };
    },
  });
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'cat' });
});

/** The app was killed at that moment, and starts again. */
async function restart({ text: saved, records }: Disk) {
  for (const name of await recordNames()) await unlink(`${folder}/${name}`);
  text = saved;
  for (const [i, record] of records.entries()) await write(`${folder}/left-${i}`, record);
  await takeInChosen(new NoteEditorManager(1));
}

const editorWith = (page: object) =>
  ({
    page,
    manager: new NoteEditorManager(1),
    session: { make: async () => 'n', save: async () => {} },
    state: { noteID: 'n', note: { label: 'Plan' } },
    files: {
      manager: new NoteEditorResourceManager({ noteID: 'n', listenToCache: false }),
      beginUpload: () => () => {},
    },
  }) as unknown as Editor;

test.each([
  'stays',
  'goes while the pictures are read',
  'goes without taking the words',
  'goes once it has the words',
])('pasted words are in their note once, whenever the app is killed, if the page %s', async (fate) => {
  const page = {
    isClosed: false,
    readNote: async () => ({ qdml: text, taskGroups: [] }),
    async ask(fn: PageFunctionName) {
      if (page.isClosed) throw new Error('gone');
      if (fn === 'resources') return [];
      if (fn !== 'performPaste') return true;
      await look();
      page.isClosed = fate !== 'stays';
      if (fate !== 'goes without taking the words') await save(addAtEnd(text, red));
      return undefined;
    },
    askUntilGone: (fn: PageFunctionName) => page.ask(fn),
    send() {},
  };
  host.editorHelper.pasteboardContent = async () => {
    page.isClosed = fate === 'goes while the pictures are read';
    return { plain: 'Red', html: '<p>Red</p>', resources: [{ hash: 'cat' }], paths: ['cat file'] };
  };
  const editor = editorWith(page);
  await editorPaste(editor, { plain: 'Red', html: '<p>Red <img src="data:image/png;base64,a"></p>' });
  expect(await recordNames()).toEqual([]);

  const timesRed = () => text.split(red).length - 1;
  expect(timesRed()).toBe(1);
  const kills = moments;
  for (const kill of kills) {
    moments = [];
    await restart(kill);
    expect([timesRed(), kill]).toEqual([1, kill]);
    // The next start may be cut short, too.
    for (const again of [...moments]) {
      await restart(again);
      expect([timesRed(), kill, again]).toEqual([1, kill, again]);
    }
  }
});

test('words that are pasted twice are in the note twice if the page goes once it has the first', async () => {
  const page = {
    isClosed: false,
    readNote: async () => ({ qdml: text, taskGroups: [] }),
    async askUntilGone() {
      if (page.isClosed) throw new Error('gone');
      page.isClosed = true;
      await save(addAtEnd(text, red));
    },
  };
  host.editorHelper.pasteboardContent = async () => ({ plain: 'Red' });
  const editor = editorWith(page);
  await Promise.all([editorPaste(editor), editorPaste(editor)]);
  expect(text.split(red)).toHaveLength(3);
});

test('the name that stands for a copied picture on the clipboard doesn’t come into a note that was left', async () => {
  const before = text;
  host.editorHelper.pasteboardContent = async () => ({ plain: '', html: '<qd-media hash="cat"/>' });
  const gone = async () => {
    throw new Error('gone');
  };
  await editorPaste(editorWith({ isClosed: true, askUntilGone: gone }), { plain: 'cat.png' });
  expect([text, await recordNames()]).toEqual([before, []]);
});

test.each([
  ['have arrived', `<qd-note>${red}</qd-note>`],
  ['haven’t', '<qd-note/>'],
])('words that an earlier version kept twice are in their note once if they %s', async (_, saved) => {
  const record = JSON.stringify({ noteID: 'n', files: [], words: 'Red' });
  await restart({ text: saved, records: [record, record] });
  expect(text).toBe(`<qd-note>${red}</qd-note>`);
  expect(await recordNames()).toEqual([]);
});
