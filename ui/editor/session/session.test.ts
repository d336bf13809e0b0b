/*
 * Drives a real EditorSession and NoteEditorManager against a scripted page and an in-memory data
 * layer whose writes can be refused. `open` wires them together and returns switches that a test
 * flips between calls, so the disk can fill up and get room again within one session. Writes that
 * succeed end up in `disk` in order, each with a flag that shows whether the pasted words still
 * have a record of their own. The tests compare that list with what the listeners were told, to
 * show that text, title, additions and tasks each settle at the right moment.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { StorageError } from '../../../core/errors';
import { md5 } from '../../../core/md5';
import { applyBlockChanges, type BlockChanges } from '../../../qdml';
import { setHost } from '../../base/host';
import { testHost } from '../../base/testHost';
import { testDataLayer } from '../../data/testDataLayer';
import type { EditorPage } from '../page/EditorPage';
import { NoteEditorManager } from './NoteEditorManager';
import { EditorSession } from './session';

const before = '<qd-note><div>a</div></qd-note>';
const textOf = (...lines: string[]) =>
  `<qd-note>${lines.map((line) => `<div>${line}</div>`).join('')}</qd-note>`;

/** A session whose page says what the test tells, and a disk that can be full. */
function open(noteID: string | null = 'n') {
  setHost(testHost().host);
  /** What came to the disk, and whether the record of the pasted words was still there after it. */
  const disk: [what: string, hasRecord: boolean][] = [];
  const journal: BlockChanges[] = [];
  const told: string[] = [];
  // The handlers read these at each call, so a change takes effect with the next request. The
  // journal starts out full, so a test that needs it must make room first.
  const state = {
    isJournalFull: true,
    isTitleRefused: false,
    areTasksRefused: false,
    text: before,
    revision: 1,
    // Runs after the snapshot's text and revision were read, so whatever it writes is newer than
    // the text being saved.
    onSnapshot() {},
  };
  let written = '';
  const dataLayer = testDataLayer(
    {
      // Throws before anything is noted, so a refused record leaves no trace in `journal` or
      // `disk`.
      noteKeepDraft({ changes, title }) {
        if (state.isJournalFull) throw new StorageError('full', 'database or disk is full');
        if (changes) journal.push(changes as BlockChanges);
        written = `journal:${changes ? ' text' : ''}${title ? ' title' : ''}`;
        return { isKept: true };
      },
      noteCreate() {
        throw new StorageError('full', 'database or disk is full');
      },
      noteDropDraft: () => ({ success: true }),
      noteSaveDraft: () => ({ success: true }),
      noteSetContent({ noteContent }) {
        written = String(noteContent);
        return { result: md5(written) };
      },
      noteSetLabel({ label }) {
        if (state.isTitleRefused) throw new StorageError('full', 'database or disk is full');
        written = String(label);
        return { success: true };
      },
      inNoteTaskApplyChanges() {
        if (state.areTasksRefused) throw new StorageError('full', 'database or disk is full');
        return { success: true };
      },
    },
    new Map([['words', { note: 'n', markup: '<div>Red</div>' }]]),
  );
  // Looks for the additions only at the answer, when a write may have removed the record, and then
  // clears `written` so that requests that store nothing add no entry.
  dataLayer.onAnswer = () => {
    if (written) disk.push([written, dataLayer.additions.has('words')]);
    written = '';
  };
  const page = {
    async ask() {
      const { text: qdml, revision } = state;
      state.onSnapshot();
      return { qdml, revision, resources: [] };
    },
    // It answers once it has reported.
    bring: async () => {},
  } as unknown as EditorPage;
  const session = new EditorSession(
    {
      id: 's',
      ...(noteID && { noteID }),
      text: before,
      label: 'Plan',
      untitledNoteLabel: '',
      isContactNote: false,
      taskGroups: [],
    },
    page,
    new NoteEditorManager(1),
    {
      onCreated() {},
      onFailure: () => told.push('failed'),
      onSaved: () => told.push('saved'),
      onMovedOn() {},
    },
  );
  /** The page has written these lines below the first one. */
  const write = (lines: readonly string[], additions: string[] = []) => {
    const id = ++state.revision;
    const end = before.length - '</qd-note>'.length;
    state.text = textOf('a', ...lines);
    // Ranges of the old text around the ids of new blocks. For the lines b and c, `end` is 21 of
    // 31 characters, which gives [[0, 21], 2, 3, [21, 31]]. Only the last line is sent as a block,
    // so earlier lines must have come with earlier calls.
    const order = [[0, end], ...lines.map((_, i) => i + 2), [end, before.length]] as BlockChanges['order'];
    const block = { id: lines.length + 1, position: lines.length, text: `<div>${lines.at(-1)}</div>` };
    const changes = { base: 1, baseLength: before.length, revision: id, blocks: [block], removed: [], order };
    session.blocksChanged(changes as BlockChanges);
    // Follows in the same tick, before the record is written down, so both are joined in one
    // record.
    if (additions.length) session.additionsTaken(additions);
  };
  return { session, state, disk, journal, told, write, dataLayer };
}

test('what comes into a title on a full disk ends with that title alone, and doesn’t come again', async () => {
  const { session, state, write, disk, dataLayer } = open();
  write(['b']);
  const given = session.give('words', 'performPaste', []);
  session.titleChanged('Red');
  session.additionsTaken(['words']);
  state.isTitleRefused = true;
  await session.save();
  // Text, title and addition share one record. As its title is still unsaved, the text must not
  // claim the addition, and the record of the words stays.
  expect(disk).toEqual([[textOf('a', 'b'), true]]);
  state.isTitleRefused = false;
  await session.save();
  await given;
  expect(disk.slice(1)).toEqual([['Red', false]]);
  await session.end(Promise.resolve());
  expect(dataLayer.asked).not.toContain('additionFinish');
});

test('what comes while a text is being saved on a full disk ends with the next one', async () => {
  const { session, state, write, disk } = open();
  write(['b']);
  state.onSnapshot = () => {
    // Replaces itself first, or the second save would write yet another revision.
    state.onSnapshot = () => {};
    write(['b', 'Red'], ['words']);
  };
  await session.save();
  expect(disk).toEqual([[textOf('a', 'b'), true]]);
  await session.save();
  expect(disk.slice(1)).toEqual([[textOf('a', 'b', 'Red'), false]]);
});

test('what the journal had no room for comes into it with the next letter, or when the page goes', async () => {
  const { session, state, write, journal, disk } = open();
  write(['b'], ['words']);
  // Gives both tries of the journal time to fail while the disk is still full.
  await new Promise((done) => setTimeout(done, 50));
  state.isJournalFull = false;
  write(['b', 'c']);
  await expect.poll(() => journal.length).toBeGreaterThan(0);
  // The refused record was joined with the next one, as both have base 1, so replaying the journal
  // gives both lines.
  expect(applyBlockChanges(before, journal)).toBe(textOf('a', 'b', 'c'));
  expect(disk).toEqual([['journal: text', false]]);

  state.isJournalFull = true;
  session.titleChanged('Red');
  await new Promise((done) => setTimeout(done, 50));
  state.isJournalFull = false;
  await session.end(Promise.resolve());
  expect(disk.slice(1)).toEqual([['journal: title', false]]);
});

test('a word is saved once it is whole, but doesn’t wait for a keyboard that never ends it', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { session, state, write, disk } = open();
  state.isJournalFull = false;
  const saved = () => disk.map(([what]) => what).filter((what) => what.startsWith('<qd-note>'));
  const type = (text: string) => {
    write([text]);
    session.contentChanged(state.revision);
  };
  session.composing(true);
  type('に');
  // A composed word adds 4000 ms to the usual 1000, so the save is due at 5000 and hasn't begun
  // yet.
  await vi.advanceTimersByTimeAsync(4900);
  expect(disk).toEqual([['journal: text', true]]);
  type('日本');
  session.composing(false);
  // Advances without awaiting: the timer fires and `save` starts, but it can't get to the page
  // before the next word begins below. It then finds a word being composed and puts itself off.
  vi.advanceTimersByTime(1000);
  // The next one begins just when the text is to be read.
  session.composing(true);
  type('日本ｎ');
  await vi.advanceTimersByTimeAsync(1000);
  expect(saved()).toEqual([]);
  type('日本の');
  session.composing(false);
  await vi.advanceTimersByTimeAsync(1000);
  expect(saved()).toEqual([textOf('a', '日本の')]);

  session.composing(true);
  type('日本のｙ');
  // This timer fires while the word is still being composed, so the save no longer insists on a
  // finished word and takes the text as it is.
  await vi.advanceTimersByTimeAsync(5000);
  expect(saved().slice(1)).toEqual([textOf('a', '日本のｙ')]);
});

test('that tasks have found room on a full disk is told, though no text was saved with them', async () => {
  const { session, state, told } = open();
  state.areTasksRefused = true;
  // `tasks` exists because `open` passes a list of task groups, even though it is empty.
  session.tasks!.changed({ revision: 1, taskGroups: [] });
  // Text and title are unchanged, so `save` returns after the tasks, and what is told must come
  // from their callbacks.
  await session.save();
  expect([told, session.isAtRisk]).toEqual([['failed'], true]);
  state.areTasksRefused = false;
  await session.save();
  // There is nothing left to save, and so nothing to tell.
  await session.save();
  expect([told, session.isAtRisk]).toEqual([['failed', 'saved'], false]);
});

test('a new note for which there was no room is left to the data layer, which has its letters', async () => {
  const { session, state, write, told, dataLayer } = open(null);
  state.isJournalFull = false;
  write(['b']);
  // Creating the note fails here, so `end` asks for the draft to be saved without a note id and
  // then passes the error on, which is reported once.
  await session.end(Promise.resolve());
  expect(dataLayer.asked.at(-1)).toBe('noteSaveDraft');
  expect(told).toEqual(['failed']);
});
