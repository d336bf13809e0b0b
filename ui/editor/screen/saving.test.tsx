/*
 * Drives the note editor in a real browser through the ways a save can go wrong: a full or slow
 * disk, a refusal, a page that doesn't answer, an editor that is taken away. In most tests edit()
 * opens an editor with handlers that answer data layer operations by name. The test then presses
 * keys and looks at what the handlers recorded, at the note or at the screen. Handlers often read
 * variables of their test, so that changing one changes the next answer. Since saves come in their
 * own time, results are polled for, and a fixed wait comes before checking that something did not
 * happen.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { NotFoundError, PermissionError, StorageError } from '../../../core/errors';
import { md5 } from '../../../core/md5';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { TraitCollectionProvider } from '../../kit';
import { fakeNavigation } from '../../kit/testNavigation';
import { show, wait } from '../../kit/testScreen';
import { NoteEditorManagerProvider } from '../session/NoteEditorManagerProvider';
import { Editor } from './Editor';
import { EditorLeaving } from './EditorLeaving';
import { NoteEditor } from './NoteEditor';
import { deafen, edit, tidyUp } from './testEditor';

afterEach(tidyUp);

test('whoever writes on a full device hears of it without losing the keys, and isn’t let go without being asked', async () => {
  // Read at each call, so the test fills and frees the disk between two saves by flipping it.
  let isFull = true;
  // Drafts and saves share this, so both fail and recover together. If drafts still got through,
  // the words would be kept and the device wouldn't be full.
  const refuse = () => {
    if (isFull) throw new StorageError('full', 'database or disk is full');
    return { result: 'hash', isKept: true };
  };
  let saves = 0;
  const { isReady, getByRole, getByText, log } = await edit({
    noteKeepDraft: refuse,
    noteSetContent() {
      const answer = refuse();
      // Reached only if refuse() didn't throw, so this counts the saves that succeeded, not the
      // attempts.
      saves++;
      return answer;
    },
  });
  await isReady();
  await userEvent.keyboard('plum');
  const title = getByText('Couldn’t save this note');
  await expect.element(title).toBeVisible();
  // No key is pressed between here and the next check, so the message has to go away without the
  // writer's help.
  isFull = false;
  await expect.element(title).not.toBeInTheDocument();
  isFull = true;
  await userEvent.keyboard('s');
  await expect.element(title).toBeVisible();
  // While the focus is inside a frame, the outer document reports the frame itself as its active
  // element. A message that took the focus would show up here.
  expect(document.activeElement).toBeInstanceOf(HTMLIFrameElement);
  await expect.element(getByRole('button', { name: 'Bold' })).toBeVisible();
  // Who closes the message has heard of this time, not of the next.
  await getByRole('button', { name: 'Close message' }).click();
  await expect.element(title).not.toBeInTheDocument();
  // Taken before the disk is freed, as a save may succeed right after that. The poll below then
  // proves that this outage is over before the next one begins; otherwise the '!' could still
  // belong to the outage whose message was closed.
  const savesBefore = saves;
  isFull = false;
  await expect.poll(() => saves).toBeGreaterThan(savesBefore);
  isFull = true;
  await userEvent.keyboard('!');
  await expect.element(title).toBeVisible();
  const back = getByRole('button', { name: 'Return to previous screen' });
  await getByRole('button', { name: 'Done' }).click();
  // With words unsaved, going back asks first. Cancel leaves the log empty, so the editor is still
  // open; the second attempt, with room on the disk, closes it.
  await back.click();
  await getByRole('button', { name: 'Cancel' }).click();
  expect(log).toEqual([]);
  isFull = false;
  await back.click();
  await expect.poll(() => log).toEqual(['closed']);
});

test('a save that failed is tried again without a further letter', async () => {
  let failures = 1;
  const saved: unknown[] = [];
  const { isReady } = await edit({
    noteSetContent({ noteContent }) {
      // The first call compares 1 and throws, the second compares 0 and saves. Later calls go
      // below zero and save too.
      if (failures-- > 0) throw new Error('The disk is busy');
      saved.push(noteContent);
      return { result: md5(noteContent as string) };
    },
  });
  await isReady();
  await userEvent.keyboard('a');
  // The one letter was typed before the failure, so its text can only get here by another attempt.
  await expect.poll(() => saved).toEqual(['<qd-note><div>a</div></qd-note>']);
});

test('who may no longer write sees the note as it is, and the data layer keeps the words', async () => {
  const { isReady, note, dataLayer } = await edit({
    noteSetContent() {
      // The handler uses the note that the same edit() call returns, which works because the first
      // save comes after that call has finished. The note changes before the error is thrown, so
      // the push below already delivers it as trashed.
      note.inTrash = true;
      throw new PermissionError('cannot edit note content');
    },
    noteSaveDraft: () => ({ success: true }),
  });
  await isReady();
  // Kept from before the spy is set, so that each message can still be passed on to its port.
  // Without that the page would hear nothing.
  const { postMessage } = MessagePort.prototype;
  const shown: unknown[] = [];
  vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
    if (message?.fn === 'setContent') shown.push(message.args[0]);
    postMessage.call(this, message);
  });
  await userEvent.keyboard('abc');
  // The words have to be handed over before the push, which makes the page show the note without
  // them.
  await expect.poll(() => dataLayer.asked).toContain('noteSaveDraft');
  await dataLayer.push();
  // Exactly one setContent, with the note's own content and not the typed letters.
  await expect.poll(() => shown).toEqual([note.content]);
});

test('what was written into a note that is gone gets one of its own at once, not only when the editor is left', async () => {
  const { isReady, getByText, dataLayer } = await edit({
    noteSetContent() {
      throw new NotFoundError('n', 'Missing note to set content');
    },
  });
  await isReady();
  await userEvent.keyboard('abc');
  // Nothing here closes or removes the editor, so the draft is handed over while it is still open.
  await expect.poll(() => dataLayer.asked).toContain('noteSaveDraft');
  await expect.element(getByText('This note no longer exists')).toBeVisible();
});

test('what the disk is slow to take is there before the save that lets go of it', async () => {
  const steps: string[] = [];
  // A promise runs its executor at once, so the real function is in place before anything can call
  // it.
  let endTyping = () => {};
  const typed = new Promise<void>((done) => {
    endTyping = done;
  });
  const { isReady, getByRole } = await edit({
    async noteKeepDraft() {
      await typed;
      await wait(400);
      // Recorded when the write ends, not when it starts, so a write that finishes too late
      // appears behind 'dropped'.
      steps.push('kept');
      return { isKept: true };
    },
    noteDropDraft() {
      steps.push('dropped');
      return { success: true };
    },
  });
  await isReady();
  // Eight letters come while the first write is held up. The limit at the end, fewer than eight
  // steps with the drop included, therefore fails if each letter gets its own write.
  for (const letter of 'abcdefgh') {
    await userEvent.keyboard(letter);
    await wait(20);
  }
  endTyping();
  await getByRole('button', { name: 'Done' }).click();
  await expect.poll(() => steps).toContain('dropped');
  // Longer than the 400 ms that a write takes, so one still under way would have been recorded by
  // now.
  await wait(500);
  // indexOf finds the first drop, so this demands a single drop at the very end: 'kept', 'dropped'
  // gives 1 and 1, but another 'kept' after it gives 1 and 2.
  expect(steps.indexOf('dropped')).toBe(steps.length - 1);
  // Not a record for each letter.
  expect(steps.length).toBeLessThan(8);
});

test('the last letter is saved when the editor is taken away without a word', async () => {
  const { isReady, redraw, note } = await edit();
  await isReady();
  await userEvent.keyboard('abc');
  // Drawing nothing removes the editor without Done or the back button, so only its own cleanup
  // can save the text.
  await redraw(null);
  await expect.poll(() => note.content).toBe('<qd-note><div>abc</div></qd-note>');
});

test.each([0, 100, 300])(
  'an unsaved text outlasts an editor that goes away %i ms after it came',
  async (ms) => {
    const { redraw, dataLayer } = await edit({
      noteTakeDraft: () => ({ text: '<qd-note><div>unsaved</div></qd-note>', hash: 'hash', label: null }),
    });
    // isReady isn't awaited, so that the editor can go away at different stages of its loading.
    await wait(ms);
    await redraw(null);
    await expect.poll(() => dataLayer.asked).toContain('noteSaveDraft');
  },
);

test('a save that waits for the disk doesn’t follow the last words of an editor that was taken away', async () => {
  const steps: string[] = [];
  // Makes a handler that notes its name before it answers, so steps shows the order in which the
  // two kinds of save were asked for.
  const step = (name: string, result: object) => () => {
    steps.push(name);
    return result;
  };
  let isRead = false;
  let go = () => {};
  const isGone = new Promise<void>((done) => {
    go = done;
  });
  const { isReady, redraw } = await edit({
    async noteKeepDraft() {
      await wait(300);
      // Checked after the 300 ms, so a write that began before the snapshot was asked for is held
      // as well. It stays held until go() is called.
      if (isRead) await isGone;
      return { isKept: true };
    },
    noteSetContent: step('the text of the page', { result: 'hash' }),
    noteSaveDraft: step('the last words', { success: true }),
  });
  await isReady();
  const { postMessage } = MessagePort.prototype;
  vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
    // Once true it stays true, whatever messages follow. The message is still passed on below, so
    // the page can answer.
    isRead ||= message?.fn === 'snapshot';
    postMessage.call(this, message);
  });
  // Types until the editor asks the page for a snapshot, since the moment depends on the speed of
  // the machine.
  while (!isRead) {
    await userEvent.keyboard('a');
    await wait(20);
  }
  // Typed after the snapshot was asked for, so a save of that snapshot may lack this letter and
  // must not come last.
  await userEvent.keyboard('b');
  await redraw(null);
  // The disk is released only after the editor is gone, which gives the waiting save its chance to
  // come too late.
  go();
  await expect.poll(() => steps).toContain('the last words');
  await wait(1000);
  // On a busy machine a letter may have been saved before the others came.
  expect(steps.at(-1)).toBe('the last words');
});

test('a page that hangs doesn’t hold up who wants to leave', async () => {
  const { isReady, log, getByRole } = await edit();
  await isReady();
  await userEvent.keyboard('a');
  deafen();
  await getByRole('button', { name: 'Done' }).click();
  await getByRole('button', { name: 'Return to previous screen' }).click();
  // Leaving may first wait for the page's answer, so this allows more than the second that a poll
  // gets by default.
  await expect.poll(() => log, { timeout: 5000 }).toContain('closed');
});

test.each([
  ['NotFoundError', 'This note no longer exists'],
  ['ServiceError', 'Couldn’t save this note'],
  // It is in a note of their own now, of which the page tells in another way.
  ['PermissionError', 'nothing'],
])('who has written what was refused with a %s is told: %s', async (errorName, told) => {
  // Empty while the editor opens, then replaced, so the refusal arrives as news to an open note.
  let refused: unknown[] = [];
  const { isReady, dataLayer, getByText, getByRole } = await edit({ RefusedMutations: () => refused });
  await isReady();
  refused = [{ mutationID: 'm', noteText: { note: 'n' }, errorName }];
  // As often as the list changes.
  for (let push = 0; push < 2; push++) await dataLayer.push();
  if (told === 'nothing') {
    // Polling for the absence of a dialog would pass at once, before one had time to appear.
    await wait(300);
    return expect(getByRole('alertdialog').query()).toBeNull();
  }
  await expect.element(getByText(told)).toBeVisible();
  const isWritable = errorName === 'ServiceError';
  // The Done button serves as the sign that the note can still be edited: a ServiceError leaves it
  // there, a NotFoundError takes it away.
  await expect.poll(() => getByRole('button', { name: 'Done' }).query() !== null).toBe(isWritable);
});

test('of files that the service has no room for, the person hears once', async () => {
  let refused: unknown[] = [];
  const { isReady, dataLayer, getByText, getByRole } = await edit({ RefusedMutations: () => refused });
  await isReady();
  // The first is sent again with the text that shows it.
  for (const [mutationID, file] of ['a', 'b', 'a'].entries()) {
    // The mutations 0 and 2 both concern file 'a', so three refusals have to end in a message with
    // two names.
    const noteFile = { note: 'n', filename: file, stagedBlobID: file };
    refused = [...refused, { mutationID, noteFile, errorName: 'ServiceError' }];
    await dataLayer.push();
  }
  await expect
    .element(getByText('“\u2068a\u2069”, “\u2068b\u2069” are waiting on this device'))
    .toBeVisible();
  await getByRole('button', { name: 'OK' }).click();
  await expect.poll(() => getByRole('alertdialog').query()).toBeNull();
});

test('what was kept for the note is saved over the text that it was written on, not over news from elsewhere', async () => {
  // Collects the hash that each save claims to be based on.
  const below: unknown[] = [];
  await edit({
    noteTakeDraft: () => ({ text: '<qd-note><div>mine</div></qd-note>', hash: 'earlier', label: null }),
    noteSetContent({ noteContent, prevNoteHash }) {
      below.push(prevNoteHash);
      return { result: md5(noteContent as string) };
    },
  });
  // The save names the hash kept with the draft. With the note's current hash instead, a change
  // from elsewhere would look as if it had been seen, and be overwritten.
  await expect.poll(() => below).toEqual(['earlier']);
});

test('what is typed for a new note is on the disk before its page is there, as it is now, and in the note when that is left', async () => {
  const made: unknown[] = [];
  const content = { content: '', hash: '' };
  // Called before the editor opens, so the page stays silent throughout; what was sent to it can
  // be looked up in the returned list.
  const unheard = deafen();
  const { redraw, dataLayer } = await edit(
    {
      noteCreate({ noteContent }) {
        content.content = noteContent as string;
        // push returns the new length, so the first creation answers 'made 1'.
        return { result: `made ${made.push(noteContent)}` };
      },
      noteSetContent({ noteContent }) {
        content.content = noteContent as string;
        return { result: md5(content.content) };
      },
      Note: () => ({ content }),
    },
    1,
    fakeNavigation(),
    null,
    true,
  );
  const press = (...keys: string[]) => {
    // The events go to the body because the page isn't there to take the focus.
    for (const key of keys) document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  };
  // Shows the maker of an addition if it has one, and otherwise its markup.
  const kept = () => [...dataLayer.additions.values()].map(({ maker, markup }) => maker ?? markup);
  press('o', 'h');
  await expect.poll(kept).toEqual(['<div>oh</div>']);
  press('Backspace', 'Backspace');
  // The next start makes nothing of it.
  await expect.poll(kept).toEqual(['typing']);
  press('a', '<', 'Enter', 'b');
  await expect.poll(kept).toEqual(['<div>a&lt;</div><div>b</div>']);
  // Up to here the words are on the disk alone: no note was created and no text was sent to the
  // page.
  expect([made, unheard.filter(({ fn }) => fn === 'insertFirst')]).toEqual([[], []]);
  await redraw(null);
  await expect.poll(() => content.content).toContain('<qd-note><div>a&lt;</div><div>b</div></qd-note>');
  // One creation, and nothing left among the additions, which could otherwise turn into a second
  // note.
  expect([made.length, kept()]).toEqual([1, []]);
});

test('what was typed into a new note isn’t lost when it is left before its page is there', async () => {
  destroyWatcherCache();
  const made: unknown[] = [];
  const note = { content: '' };
  const change = (result: string, { noteContent }: Record<string, unknown>) => {
    note.content = noteContent as string;
    return { result };
  };
  testDataLayer({
    noteCreate: (variables) => change(`made ${made.push(variables.noteSeed)}`, variables),
    noteSetContent: (variables) => change('saved', variables),
    // The hash is worked out anew at each query, so it fits whatever text was saved last.
    Note: () => ({ content: { ...note, hash: md5(note.content) } }),
  });
  const { redraw } = await show(
    <TraitCollectionProvider>
      <NoteEditorManagerProvider>
        <NoteEditor newNote={{}} />
      </NoteEditorManagerProvider>
    </TraitCollectionProvider>,
  );
  for (const key of ['a', '<', 'Enter', 'b'])
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  // Nothing is awaited between the keys and this, so the page has had hardly any time to load.
  await redraw(null);
  await expect.poll(() => note.content).toContain('<qd-note><div>a&lt;</div><div>b</div></qd-note>');
  expect(made.length).toBe(1);
});

test('what was typed into a new note isn’t lost when it is left while its page is loaded anew', async () => {
  // Taken before the spy replaces it, so that the mock can run the real method first.
  const { begin } = Editor.prototype;
  const connect = vi.spyOn(Editor.prototype, 'connect');
  // Applies to the first call only. Setting srcdoc makes a frame load again even if just a space
  // was added.
  vi.spyOn(Editor.prototype, 'begin').mockImplementationOnce(function (this: Editor, ...given) {
    begin.apply(this, given);
    deafen();
    document.querySelector('iframe')!.srcdoc += ' ';
  });
  const { redraw, note } = await edit({}, 1, fakeNavigation(), null, true);
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  // The second connection belongs to the reloaded page. The short interval lets the test leave
  // right after it, before the page can catch up.
  await expect.poll(() => connect.mock.calls.length, { interval: 5 }).toBe(2);
  await redraw(null);
  await expect.poll(() => note.content).toContain('<div>a</div>');
});

test.each<[becomes: string, uses: object]>([
  ['goes to the trash', {}],
  ['stays once it was shared', { allMemberships: { count: 1 } }],
  ['stays once it was published', { Attributes: { Share: { shareDate: 1 } } }],
  ['stays once it was put into Shortcuts', { shortcut: { id: 's' } }],
  ['stays once it was pinned', { contentHandler: [{ id: 'w' }] }],
  ['stays once it was moved', { parent: { id: 'office' } }],
  ['stays once somebody has a link to it', { isGivenAway: true }],
])(
  'a new note that was emptied again %s',
  async (becomes, { isGivenAway, ...uses }: { isGivenAway?: boolean }) => {
    // The uses are spread last, so each row replaces one default of an otherwise unused note.
    // isGivenAway is taken out beforehand, as it belongs to the editor and not to the note.
    const { asked } = testDataLayer({
      Note: () => ({
        ...{ isUntitled: true, content: { content: '<qd-note></qd-note>' }, tags: [], attachments: [] },
        ...{ allMemberships: { count: 0 }, ownMemberships: { count: 0 }, shortcut: null, contentHandler: [] },
        ...{ parent: { id: 'home' }, Attributes: {}, ...uses },
      }),
    });
    // A plain object with a few members in place of a whole editor. Its firstPlace equals the
    // note's default parent, so only the row with 'office' counts as moved.
    const editor = {
      ...{ isNew: true, hasGoneBack: true, isGivenAway, beginning: {}, leavePage() {} },
      ...{ state: { noteID: 'n', isNoteEmpty: true }, opening: { hasBegun: true, firstPlace: 'home' } },
      audio: { handOver() {} },
    };
    new EditorLeaving(editor as never).end();
    // Gives a deletion time to be asked for, since most rows expect none.
    await wait(50);
    expect(asked.includes('noteDelete')).toBe(becomes === 'goes to the trash');
  },
);
