/*
 * Checks that pasted words reach their note exactly once, even if the app is killed partway or the
 * page closes. A pretend disk holds the note's text and the records of additions, and saving the
 * text or changing a record stores a snapshot of both. The main test pastes into a page that
 * closes at a chosen point, then replays a restart from each snapshot and counts the words. The
 * others cover two pastes at once and a note that was already left.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { PageFunctionName } from '../../../pages/editor/protocol';
import { type Addition, withAddition } from '../../../protocol/additions';
import { addAtEnd } from '../../../qdml';
import { setHost } from '../../base/host';
import { testHost } from '../../base/testHost';
import { connector, type Variables } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { editorPaste } from '../screen/clipboard/clipboard';
import type { Editor } from '../screen/Editor';
import { NoteEditorManager } from '../session/NoteEditorManager';
import { NoteEditorResourceManager } from './NoteEditorResourceManager';

/** What is on the disk at one moment. */
interface Disk {
  text: string;
  records: [id: string, addition: Addition][];
}
const { host } = testHost();
const red = '<div>Red</div>';
let text = '';
let moments: Disk[] = [];

/** Each change of it is a moment at which the app may be killed. */
class Records extends Map<string, Addition> {
  override set(id: string, addition: Addition) {
    // Change the map first, so that the snapshot shows the disk after the change.
    super.set(id, addition);
    look();
    return this;
  }
  override delete(id: string) {
    const isThere = super.delete(id);
    look();
    return isThere;
  }
}
let records = new Map<string, Addition>();
/**
 * The records are copied into a new array; otherwise later changes would show up in earlier
 * snapshots.
 */
const look = () => moments.push({ text, records: [...records] });

beforeEach(() => {
  setHost(host);
  // Its letters alone don't show that the words have arrived.
  text = '<qd-note><div>Reduced</div></qd-note>';
  moments = [];
  // The data layer below gets this same map, so its changes to the records are noticed.
  records = new Records();
  const answers = {
    RefusedMutations: () => [],
    Note: ({ id }: Variables) => ({
      id,
      label: 'Plan',
      CommandPolicy: {},
      Attributes: { Source: {} },
      tags: [],
      attachments: [],
      content: { content: text, hash: 'hash' },
    }),
    Attachment: ({ id }: Variables) => ({
      applicationDataKeys: [],
      filename: id,
      mime: '',
      data: { hash: id, size: 1 },
    }),
    noteSetContent({ noteContent }: Variables) {
      save(String(noteContent));
      return { result: 'hash' };
    },
  };
  testDataLayer(answers, records);
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'cat' });
});

const save = (changed: string) => {
  text = changed;
  look();
};

/** The app was killed at that moment, and starts again. The data layer brings the rest in at one go. */
const afterRestart = ({ text: saved, records: left }: Disk) =>
  left.reduce((content, [, addition]) => withAddition(content, addition, []), saved);

const editorWith = (page: object) =>
  ({
    page: Object.assign(page, { send() {} }),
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
  // The object stays the same one inside the editor, so closing it here is seen by the code under
  // test.
  const page = {
    isClosed: false,
    readNote: async () => ({ qdml: text, taskGroups: [] }),
    async ask(fn: PageFunctionName) {
      if (page.isClosed) throw new Error('gone');
      if (fn === 'resources') return [];
      if (fn !== 'performPaste') return true;
      look();
      // The page closes during the paste itself. In one case it does so before the text is saved,
      // so the words must come from the record.
      page.isClosed = fate !== 'stays';
      if (fate !== 'goes without taking the words') save(addAtEnd(text, red));
      return undefined;
    },
    askUntilGone: (fn: PageFunctionName) => page.ask(fn),
    send() {},
  };
  host.editorHelper.pasteboardContent = async () => {
    // Closed this early, the page rejects each later request, and performPaste never reaches the
    // text.
    page.isClosed = fate === 'goes while the pictures are read';
    return { plain: 'Red', html: '<p>Red</p>', resources: [{ hash: 'cat' }], paths: ['cat file'] };
  };
  const editor = editorWith(page);
  await editorPaste(editor, { plain: 'Red', html: '<p>Red <img src="data:image/png;base64,a"></p>' });
  expect(records.size).toBe(0);

  // One occurrence splits the text into two parts, hence the subtraction.
  const timesRed = (saved: string) => saved.split(red).length - 1;
  expect(timesRed(text)).toBe(1);
  // Without enough snapshots the loop below would prove little, and with none it would pass unrun.
  expect(moments.length).toBeGreaterThan(2);
  // Once the first record is on the disk.
  for (const kill of moments) expect([timesRed(afterRestart(kill)), kill]).toEqual([1, kill]);
});

test('words that are pasted twice are in the note twice if the page goes once it has the first', async () => {
  const page = {
    isClosed: false,
    readNote: async () => ({ qdml: text, taskGroups: [] }),
    async askUntilGone() {
      if (page.isClosed) throw new Error('gone');
      // The first request closes the page and still saves its words, so the second is rejected and
      // its words must arrive another way.
      page.isClosed = true;
      save(addAtEnd(text, red));
    },
  };
  host.editorHelper.pasteboardContent = async () => ({ plain: 'Red' });
  const editor = editorWith(page);
  await Promise.all([editorPaste(editor), editorPaste(editor)]);
  // Three parts mean two occurrences.
  expect(text.split(red)).toHaveLength(3);
});

test('the name that stands for a copied picture on the clipboard doesn’t come into a note that was left', async () => {
  const before = text;
  host.editorHelper.pasteboardContent = async () => ({ plain: '', html: '<qd-media hash="cat"/>' });
  const gone = async () => {
    throw new Error('gone');
  };
  await editorPaste(editorWith({ isClosed: true, askUntilGone: gone }), { plain: 'cat.png' });
  // Neither the text nor the records may change, since a leftover record could still be added
  // later.
  expect([text, records.size]).toEqual([before, 0]);
});
