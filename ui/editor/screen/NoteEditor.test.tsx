/*
 * Runs the note editor in a real browser against a data layer made of stubs, types and taps as a
 * user would, and then compares the screen and the stored text. `edit` opens a note and takes
 * stubs that replace single answers of the data layer, while `showNewNote` renders the editor for
 * a note that doesn't exist yet. A change from elsewhere is played by altering `note` and calling
 * `dataLayer.push()`. The app talks to the page in the iframe through a `MessagePort`, so tests
 * spy on `postMessage` to count, alter or delay what the page is told. Letters cross that port
 * before they are saved, which is why stored text is polled.
 */
import type { ComponentProps } from 'react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NotFoundError, PermissionError } from '../../../core/errors';
import { md5 } from '../../../core/md5';
import { onEscape } from '../../base/back';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { ThemeProvider, TraitCollectionProvider } from '../../kit';
import { fakeNavigation } from '../../kit/testNavigation';
import { show, wait } from '../../kit/testScreen';
import { noteEditorDataQuery } from '../documents';
import { FormattingPanelModal } from '../panels/FormattingPanelModal';
import { NoteEditorManagerProvider } from '../session/NoteEditorManagerProvider';
import type { Editor } from './Editor';
import { EditorUpdates } from './EditorUpdates';
import type { LinkEditorParams } from './links/links';
import { NoteEditor } from './NoteEditor';
import { isEmpty } from './opening';
import { deafen, edit, tidyUp } from './testEditor';

afterEach(tidyUp);

/**
 * Sets up no data layer of its own, so call `destroyWatcherCache` and `testDataLayer` first. The
 * props are spread last and can therefore replace the empty `newNote`.
 */
const showNewNote = (props: Partial<ComponentProps<typeof NoteEditor>>) =>
  show(
    <TraitCollectionProvider>
      <NoteEditorManagerProvider>
        <NoteEditor newNote={{}} {...props} />
      </NoteEditorManagerProvider>
    </TraitCollectionProvider>,
  );

/**
 * The menu isn't drawn here: `navigate` records the sheet that the editor wants to open, and
 * `find` runs the entry for searching as if the sheet had been closed by a press on it.
 */
async function editToFind() {
  const sheets: { sections: { data: { key: string; onDismissAfterPress(): void }[] }[] }[] = [];
  const navigate = (...[, sheet]: unknown[]) => void sheets.push(sheet as (typeof sheets)[0]);
  const editor = await edit({}, 1, { ...fakeNavigation(), navigate });
  await editor.isReady();
  const find = async () => {
    await editor.getByRole('button', { name: 'Note menu options' }).click();
    // The recorded sheets aren't cleared, so `find` works once per editor. A second call would
    // wait for a count of 1 while there are 2.
    await expect.poll(() => sheets.length).toBe(1);
    sheets[0]!.sections[0]!.data.find(({ key }) => key === 'findAndReplace')!.onDismissAfterPress();
  };
  return { ...editor, find };
}

test('who searches has the room of the bar for writing, and gets it back with what was replaced', async () => {
  const { getByRole, note, find } = await editToFind();
  await userEvent.keyboard('plum and pear');
  const bold = getByRole('button', { name: 'Bold' });
  await expect.element(bold).toBeVisible();
  await find();
  await getByRole('textbox', { name: 'Find in note' }).fill('p');
  // One “p” in “plum” and one in “pear” make two matches. Replacing both with “b” gives “blum and
  // bear”.
  await expect.element(getByRole('status')).toHaveTextContent('of 2');
  expect(bold.query()).toBeNull();
  await getByRole('button', { name: 'Replace' }).click();
  await getByRole('textbox', { name: 'Replace with' }).fill('b');
  await getByRole('button', { name: 'Replace All' }).click();
  await getByRole('button', { name: 'Cancel' }).click();
  await expect.element(bold).toBeVisible();
  await expect.poll(() => note.content).toBe('<qd-note><div>blum and bear</div></qd-note>');
});

test('Enter goes from match to match, and Tab leads from the wanted word to the one in its place', async () => {
  const { getByRole, note, find } = await editToFind();
  await userEvent.keyboard('plum, pear and plum');
  await find();
  const field = getByRole('textbox', { name: 'Find in note' });
  await expect.element(field).toHaveFocus();
  // Measured while the field is still empty, to show below that the counter takes no room from the
  // field when it appears.
  const { width } = field.element().getBoundingClientRect();
  const count = () => getByRole('status').query()?.textContent;
  await userEvent.keyboard('plum');
  await expect.poll(count).toBe('1 of 2');
  expect(field.element().getBoundingClientRect().width).toBe(width);
  await userEvent.keyboard('{Enter}');
  await expect.poll(count).toBe('2 of 2');
  // The second “plum” is the current match by now. Enter in the field for the new word replaces
  // just that one, so one match of one is left and the text ends in “fig”.
  await userEvent.keyboard('{Tab}fig{Enter}');
  await expect.poll(count).toBe('1 of 1');
  await getByRole('button', { name: 'Cancel' }).click();
  await expect.poll(() => note.content).toBe('<qd-note><div>plum, pear and fig</div></qd-note>');
});

test('an open note follows the size of texts that the user wants', async () => {
  const { device, isReady } = await edit();
  await isReady();
  // Keep the real method before spying. The mock has to pass messages on, and calling it through
  // the prototype would lead back into the mock.
  const { postMessage } = MessagePort.prototype;
  const sizes: unknown[] = [];
  // This must be a `function`, not an arrow, because `this` is the port on which the message was
  // sent.
  vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
    if (message?.fn === 'setFontScale') sizes.push(...message.args);
    postMessage.call(this, message);
  });
  // `innerWidth` is read when the test ends, not here. By then the window is one pixel wider, so
  // taking one off gives the old width: 390 becomes 391 and then 390 again.
  onTestFinished(() => page.viewport(innerWidth - 1, innerHeight));
  device.state.fontScale = 2;
  // The system's setting is read again when the window changes.
  await page.viewport(innerWidth + 1, innerHeight);
  await expect.poll(() => sizes).toEqual([2]);
});

test('the key for printing prints the note, from within its text and from beside it', async () => {
  const { isReady, getByRole } = await edit();
  await isReady();
  const { postMessage } = MessagePort.prototype;
  let printed = 0;
  vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
    // The message is counted instead of passed on, so the page isn't asked to print. Everything
    // else must still get through, or the editor would stop working.
    if (message?.fn === 'print') printed++;
    else postMessage.call(this, message);
  });
  await userEvent.keyboard('{Control>}p{/Control}');
  await expect.poll(() => printed).toBe(1);
  await getByRole('button', { name: 'Done' }).click();
  await expect.element(getByRole('button', { name: 'Edit' })).toBeVisible();
  await userEvent.keyboard('{Control>}p{/Control}');
  await expect.poll(() => printed).toBe(2);
  // With the focus on nothing, the key goes to the app's own document. The two presses before had
  // the focus in the text and then in the note that is being read.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Control>}p{/Control}');
  await expect.poll(() => printed).toBe(3);
});

test('after a key on “Done”, the next one is for the way back, but after a tap for the text', async () => {
  const { isReady, getByRole } = await edit();
  const done = getByRole('button', { name: 'Done' });
  const begin = getByRole('button', { name: 'Edit' });
  await isReady();
  await done.click();
  await expect.element(begin).toBeVisible();
  // While something inside a page has the focus, the outer document names the iframe as its active
  // element. So this shows that the tap has left the focus with the text.
  expect(document.activeElement?.tagName).toBe('IFRAME');
  await begin.click();
  await expect.element(done).toBeVisible();
  // Focusing the button first makes Enter a key press on it, unlike the click above. The button
  // disappears with the writing, so the focus has to go on to a control that is still there.
  (done.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(getByRole('button', { name: 'Return to previous screen' })).toHaveFocus();
});

test('a tap on “Done” gives the focus to nothing if nothing had it', async () => {
  destroyWatcherCache();
  testDataLayer({ defaultNotebook: () => null });
  const { getByRole } = await showNewNote({ hideKeyboardOnOpen: true, onClose() {} });
  await getByRole('button', { name: 'Done' }).click();
  await expect.element(getByRole('button', { name: 'Return to previous screen' })).toBeVisible();
  // The focus would move a moment after the tap, if at all. Without this pause the check below
  // could pass too early.
  await wait(50);
  // The browser reports the body as active when no element has the focus.
  expect(document.activeElement).toBe(document.body);
});

test('templates are offered until the text has its first letter, whatever the title', async () => {
  const { isReady, getByRole } = await edit();
  await isReady();
  // The arrow leads from the empty text up into the title, and Enter leads back. So “Trip” stands
  // in the title while the text still has no letter.
  await userEvent.keyboard('{ArrowUp}Trip{Enter}');
  const templates = getByRole('button', { name: 'View templates' });
  await expect.element(templates).toBeVisible();
  await userEvent.keyboard('x');
  await expect.poll(() => templates.query()).toBeNull();
});

test('an empty note becomes no template, though a list offers it', async () => {
  const made: unknown[] = [];
  // `push` returns the new length, which serves as the id of the template. The list would show a
  // template that was made in spite of the message.
  const templateCreate = () => ({ result: String(made.push('a template')) });
  const { getByText } = await edit({ templateCreate }, 1, fakeNavigation({ thenDo: 'saveAsTemplate' }));
  await expect.element(getByText('Couldn’t save the template')).toBeVisible();
  expect(made).toEqual([]);
});

test('bars and panels change the text, and the writing goes on where it was', async () => {
  const links: LinkEditorParams[] = [];
  // The screen for links isn't opened. Its parameters are kept so that the test can call
  // `applyLink` itself, as that screen would.
  const navigate = (...[, params]: unknown[]) => void links.push(params as LinkEditorParams);
  const { isReady, getByRole, note } = await edit({}, 1, { ...fakeNavigation(), navigate });
  await isReady();
  await userEvent.keyboard('milk');
  await getByRole('button', { name: 'Lists' }).click();
  await getByRole('radio', { name: 'Numbered list' }).click();
  await expect.element(getByRole('button', { name: 'Bold' })).toBeVisible();
  await getByRole('button', { name: 'Bold' }).click();
  await expect.element(getByRole('button', { name: 'Bold', pressed: true })).toBeVisible();
  await userEvent.keyboard(' now');
  // Bold was switched on after “milk” without a selection, so it applies to the letters typed from
  // then on.
  await expect.poll(() => note.content).toContain('<ol><li><div>milk<b> now</b></div></li></ol>');

  await getByRole('button', { name: 'Formatting' }).click();
  await getByRole('button', { name: 'Text style' }).click();
  await getByRole('radio', { name: 'Small header' }).click();
  await getByRole('button', { name: 'Back' }).click();
  await expect.element(getByRole('button', { name: 'Text style Small header' })).toBeVisible();
  await getByRole('button', { name: 'Close' }).click();

  await getByRole('button', { name: 'Link' }).click();
  await expect.poll(() => links).toHaveLength(1);
  links[0]!.applyLink('hats', 'hats.example');
  await expect.poll(() => note.content).toContain('<a href="https://hats.example"><b>hats</b></a>');
  await expect.element(getByRole('tab', { name: 'Link', selected: true })).toBeVisible();

  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Table' }).click();
  await getByRole('button', { name: 'Delete from table' }).click();
  await getByRole('button', { name: 'Delete rows' }).click();
  // `match` gives null as long as no table is stored, which fails this check and makes the poll
  // try again. It passes once the deletion has left three cells.
  await expect.poll(() => note.content.match(/<td/g)).toHaveLength(3);
  await userEvent.keyboard('x');
  await expect.poll(() => note.content).toContain('x');

  // With the phone on its side, the keyboard leaves no room for tabs.
  onTestFinished(() => page.viewport(390, 844));
  // So low a window stands for a phone on its side with the keyboard open. The tools for the table
  // must stay within reach although the tabs go.
  await page.viewport(844, 200);
  await expect.poll(() => getByRole('tab').query()).toBeNull();
  await expect.element(getByRole('button', { name: 'Delete from table' })).toBeVisible();
});

// The panel is opened at the narrow width and closed at the wide one. The state that hides the
// bars behind a panel must not outlive the change of the layout.
test('a panel that was opened on a folded phone leaves the bars to the unfolded one', async () => {
  onTestFinished(() => page.viewport(390, 844));
  const { isReady, getByRole } = await edit();
  await isReady();
  await getByRole('button', { name: 'Insert' }).click();
  const close = getByRole('button', { name: 'Close' });
  await expect.element(close).toBeVisible();
  await page.viewport(900, 844);
  // This clicks through the DOM and so doesn't depend on where the wider layout has put the
  // button.
  (close.element() as HTMLElement).click();
  await expect.element(getByRole('button', { name: 'Bold' })).toBeVisible();
});

test('Ctrl+K makes a link of the selected words', async () => {
  const links: unknown[] = [];
  const navigate = (...[, params]: unknown[]) => void links.push(params);
  const { isReady } = await edit({}, 1, { ...fakeNavigation(), navigate });
  await isReady();
  // Shift with Home selects from the end of “tea” back to the start of the line, so the link
  // begins with that word as its title.
  await userEvent.keyboard('tea{Shift>}{Home}{/Shift}{Control>}k{/Control}');
  await expect.poll(() => links).toMatchObject([{ title: 'tea' }]);
});

test('the bars and panels can be used with the keyboard alone', async () => {
  const { isReady, getByRole, note } = await edit();
  await isReady();
  // Each string is sent and awaited by itself, so the editor can react to one before the next
  // arrives.
  const press = async (...keys: string[]) => {
    for (const key of keys) await userEvent.keyboard(key);
  };
  // Alt+F10 leads from the text to the first button of the bar. Wait for the focus there, or the
  // arrows that follow would still move the caret in the text.
  const toBars = async () => {
    await press('{Alt>}{F10}{/Alt}');
    await expect.element(getByRole('button', { name: 'Insert' })).toHaveFocus();
  };
  // Three steps to the left with Shift select “tea”. The selection has to survive the way to the
  // bar and back, since “jam” is meant to replace it in bold.
  await press('milk and tea', '{Shift>}{ArrowLeft}{ArrowLeft}{ArrowLeft}{/Shift}');
  await toBars();
  await press('{ArrowRight}{ArrowRight}{ArrowRight}');
  await expect.element(getByRole('button', { name: 'Bold' })).toHaveFocus();
  // On, and back to the same words.
  await press('{Enter}');
  // The keys before this one were meant for the bar. Wait until the text can take letters again,
  // or “jam” would be typed into nothing.
  await isReady();
  await press('jam');
  await expect.poll(() => note.content).toContain('<div>milk and <b>jam</b></div>');

  await toBars();
  await press('{ArrowRight}', '{Enter}');
  await expect.element(getByRole('button', { name: /^Text style/ })).toHaveFocus();
  await press('{Enter}');
  await expect.element(getByRole('radio', { name: 'Normal text' })).toHaveFocus();
  // Between two kinds of text stand the options of the upper one.
  await press('{ArrowUp}{ArrowUp}', '{Enter}', '{Escape}');
  await isReady();
  // The caret must still be right behind “jam”, inside the bold text, though the whole line has
  // become a header meanwhile.
  await press('!');
  await expect.poll(() => note.content).toContain('<h3>milk and <b>jam!</b></h3>');
  await expect.element(getByRole('button', { name: 'Bold' })).toBeVisible();

  await toBars();
  // Escape leaves the bar without pressing anything, so the text gets just the question mark.
  await press('{Escape}');
  await isReady();
  await press('?');
  await expect.poll(() => note.content).toContain('jam!?');
});

test('Escape closes what lies over the note before it ends the writing', async () => {
  const { isReady, getByRole } = await edit();
  await isReady();
  // Stands for something that lies over the note. While it is registered it takes Escape; after
  // `end()` the same key reaches the editor.
  const close = vi.fn(() => true);
  const end = onEscape(close);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => close).toHaveBeenCalledOnce();
  end();
  // The button is still there, so the first Escape has closed the upper thing without ending the
  // writing too.
  await expect.element(getByRole('button', { name: 'Done' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => getByRole('button', { name: 'Done' }).query()).toBeNull();
});

test('on a tablet, one press opens a panel again that the keyboard’s movement has closed', async () => {
  await page.viewport(1024, 768);
  onTestFinished(() => page.viewport(390, 844));
  const { isReady, device, getByRole } = await edit();
  // The app has it beside all screens.
  await render(
    <ThemeProvider themeName="Light">
      <TraitCollectionProvider>
        <FormattingPanelModal />
      </TraitCollectionProvider>
    </ThemeProvider>,
  );
  await isReady();
  const panel = page.getByRole('dialog');
  // The panel has to close when the keyboard comes as well as when it goes. The second round also
  // shows that the editor knows the panel is closed: if it still thought it open, one press
  // wouldn't bring it back.
  for (const event of ['imeOpen', 'imeClosed']) {
    await getByRole('button', { name: 'Formatting' }).click();
    await expect.element(panel).toBeVisible();
    device.host.events.emit(event);
    await expect.element(panel).not.toBeInTheDocument();
  }
});

test('a note that is deleted for good while it is open can only be read', async () => {
  const { isReady, note, dataLayer, getByText, getByRole } = await edit();
  await isReady();
  // The flag alone changes nothing on the screen. `push` makes the data layer report the note
  // again, and the editor learns of the loss from that.
  note.isDeleted = true;
  await dataLayer.push();
  await expect.element(getByText('This note no longer exists')).toBeVisible();
  await expect.poll(() => getByRole('button', { name: 'Done' }).query()).toBeNull();
  expect(getByRole('button', { name: 'Edit' }).query()).toBeNull();
});

// The letters are part of the expected text at the end: without any it is “b”, and with “a” typed
// before the note went to the trash it is “ab”. So nothing written before is lost in either case.
test.each([
  ['was saved', ''],
  ['can’t bring it back', 'a'],
])('a note in the trash says why it can only be read if what was being written %s', async (_, letters) => {
  const { isReady, note, dataLayer, getByText, getByRole } = await edit();
  await isReady();
  if (letters) await userEvent.keyboard(letters);
  note.inTrash = true;
  await dataLayer.push();
  await expect.element(getByText('This note is in the trash')).toBeVisible();
  expect(getByRole('button', { name: 'Done' }).query()).toBeNull();
  // Once it is back, the writing goes on.
  note.inTrash = false;
  await dataLayer.push();
  await expect.element(getByRole('button', { name: 'Bold' })).toBeVisible();
  await userEvent.keyboard('b');
  await expect.poll(() => note.content).toBe(`<qd-note><div>${letters}b</div></qd-note>`);
});

test('who is writing goes on when another device moves the note to the trash, since the words bring it back', async () => {
  const { isReady, note, dataLayer } = await edit({
    // The note leaves the trash only if the request says that it is made for the sake of written
    // words. A plain request to restore would leave it there and fail the last check.
    noteRestore({ isForWords }) {
      note.inTrash = !isForWords;
      return { success: true };
    },
  });
  await isReady();
  await userEvent.keyboard('a');
  // Wait until the letter is kept as a draft, so that the note goes to the trash while there are
  // words to save.
  await expect.poll(() => dataLayer.asked).toContain('noteKeepDraft');
  note.inTrash = true;
  await dataLayer.push();
  // Gives the editor time to ask for the note back. The second `push` then reports what has become
  // of it.
  await wait(100);
  await dataLayer.push();
  await userEvent.keyboard('b');
  await expect.poll(() => note.content).toContain('ab');
  expect(note.inTrash).toBe(false);
});

test('who is writing goes on when the note has left their business, and then has the new one open', async () => {
  const setParams = vi.fn();
  // Neither saving nor restoring is allowed any more, so the words can only go on in the note at
  // its new place.
  const refuse = () => {
    throw new PermissionError('cannot edit note content');
  };
  // `note` gets its value further down, from `edit`. That works because this answer is asked for
  // later, once the note is in the trash.
  const movedNote = () => {
    note.inTrash = false;
    return 'new';
  };
  const answers = { movedNote, noteSetContent: refuse, noteRestore: refuse };
  const { isReady, note, dataLayer, getByRole } = await edit(answers, 1, { ...fakeNavigation(), setParams });
  await isReady();
  await userEvent.keyboard('a');
  await expect.poll(() => dataLayer.asked).toContain('noteKeepDraft');
  note.inTrash = true;
  await dataLayer.push();
  await expect.poll(() => dataLayer.asked).toContain('movedNote');
  await userEvent.keyboard('b');
  await expect.poll(() => note.content).toContain('ab');
  // Switching to the new id in the middle of the writing would disturb it. The id changes after
  // “Done”, and by then the text must hold all three letters.
  expect(setParams).not.toHaveBeenCalled();
  await userEvent.keyboard('c');
  await getByRole('button', { name: 'Done' }).click();
  await expect.poll(() => setParams.mock.calls).toEqual([[{ noteID: 'new' }]]);
  expect(note.content).toContain('abc');
});

test.each([
  ['home from the business', 'inTrash'],
  ['into the business', 'isDeleted'],
] as const)('an open note is shown at its new place when another device takes it %s', async (_, change) => {
  const setParams = vi.fn();
  // At first nobody knows where the note has gone. The editor must not settle for that answer, but
  // ask again at the next `push`.
  let moved: string | null = null;
  const navigation = { ...fakeNavigation(), setParams };
  const { isReady, note, dataLayer } = await edit({ movedNote: () => moved }, 1, navigation);
  await isReady();
  note[change] = true;
  await dataLayer.push();
  // Be sure that the question was asked while the answer was still null. Otherwise the test would
  // cover just the easy order.
  await expect.poll(() => dataLayer.asked).toContain('movedNote');
  // The new note may arrive later.
  moved = 'new';
  await dataLayer.push();
  await expect.poll(() => setParams.mock.calls).toEqual([[{ noteID: 'new' }]]);
});

/**
 * Picks the texts out of the messages to the page: the first argument of each `setContent`, and
 * nothing for other messages.
 */
const textsOf = (said: { fn: string; args: unknown[] }[]) =>
  said.flatMap(({ fn, args }) => (fn === 'setContent' ? [args[0]] : []));

// In both cases the data layer reports a text that differs from the page's. The first is outdated,
// and reading the note again shows that the page is already right. The second is current, but the
// service has refused the page's text, which would vanish from view if it were replaced.
test.each([
  ['was told late', '<qd-note><div>ne</div></qd-note>', false],
  ['is back since the service refused the new one', undefined, true],
])('the page keeps a text when the one before it %s', async (_, late, isRefused) => {
  const refused: unknown[] = [];
  const { isReady, note, old, dataLayer, getByRole } = await edit({ RefusedMutations: () => refused });
  await isReady();
  await userEvent.keyboard('new');
  // When the note is only read, `EditorUpdates` needn't wait for a pause in the typing. So a wrong
  // update would come within the short waits below.
  await getByRole('button', { name: 'Done' }).click();
  await expect.poll(() => note.content).toContain('new');
  await dataLayer.push();
  await wait(100);
  const said = deafen();
  if (late) old.push(late);
  if (isRefused) {
    // Take the hash before the content is put back in the next lines. It has to be that of the
    // refused text, which the page still shows.
    const noteText = { note: 'n', hash: md5(note.content) };
    refused.push({ mutationID: 'm', noteText, errorName: 'Other' });
    note.content = '<qd-note></qd-note>';
  }
  await dataLayer.push();
  await wait(100);
  // The outdated text must have been handed out by now. If it were still waiting here, the test
  // would have proved nothing.
  expect(old).toEqual([]);
  expect(textsOf(said)).toEqual([]);
});

/**
 * The least that the editor needs of a note. The empty `CommandPolicy` leaves it writable, since
 * only an explicit `false` forbids changes, and a null `content` means that the text isn't on the
 * device.
 */
const noteWith = (content: { content: string | null; hash: string }) => ({
  id: 'n',
  label: 'Plan',
  CommandPolicy: {},
  Attributes: { Source: {} },
  tags: [],
  attachments: [],
  content,
});
test.each([
  ['the user asks again', false],
  ['the network is back', true],
])(
  'a note whose text isn’t here says so once the service has been asked, and opens when %s',
  async (...all) => {
    const answers: (() => void)[] = [];
    // This object is handed out with each reading of the note, so setting its `content` later lets
    // the text arrive.
    const content = { content: null as string | null, hash: 'hash' };
    const { device, getByText, getByRole, getByTitle } = await edit({
      Note: () => noteWith(content),
      noteCheckForUpdates: () =>
        new Promise((resolve) => answers.push(() => resolve({ didUpdate: false, isOffline: true }))),
    });
    // The service has been asked but hasn't answered, so it is too early to call the note
    // unavailable.
    await wait(300);
    expect(getByText('Note unavailable').query()).toBeNull();
    answers[0]!();
    await expect.element(getByText('Note unavailable')).toBeVisible();
    if (all[1]) device.setReachable(true);
    else await getByRole('button', { name: 'Refresh' }).click();
    content.content = '<qd-note><div>here</div></qd-note>';
    // Both ways of trying again have to ask the service a second time. The text is in place before
    // that answer is given.
    await expect.poll(() => answers.length).toBe(2);
    answers[1]!();
    await expect.element(getByRole('button', { name: 'Edit' })).toBeVisible();
    expect(getByText('Note unavailable').query()).toBeNull();
    await expect.element(getByTitle('Plan')).toBeVisible();
  },
);

test('a note whose text comes with the service’s answer is never said to be unavailable', async () => {
  const content = { content: null as string | null, hash: 'hash' };
  const { getByText, getByRole } = await edit({
    Note: () => noteWith(content),
    async noteCheckForUpdates() {
      await wait(300);
      content.content = '<qd-note><div>here</div></qd-note>';
      return { didUpdate: true, isOffline: false };
    },
  });
  const said = vi.fn();
  // Looks at each change of the document, since a message that flashes up briefly could slip
  // through between two polls.
  const watcher = new MutationObserver(() => getByText('Note unavailable').query() && said());
  watcher.observe(document.body, { childList: true, subtree: true });
  await expect.element(getByRole('button', { name: 'Edit' })).toBeVisible();
  watcher.disconnect();
  expect(said).not.toHaveBeenCalled();
});

test('what an earlier run has left for a note is in it when it opens', async () => {
  let content = '<qd-note></qd-note>';
  const { isReady, getByRole, note } = await edit({
    Note: () => noteWith({ content, hash: md5(content) }),
    // The text changes when the editor asks for what is left over for this note. A note that was
    // read before that would open without the photo.
    additionsTakeIn({ note: only }) {
      if (only === 'n') content = '<qd-note><div>photo</div></qd-note>';
      return { waiting: 0 };
    },
  });
  // The note isn't empty any more, so it opens for reading and the writing has to be started by
  // hand.
  await getByRole('button', { name: 'Edit' }).click();
  await isReady();
  await userEvent.keyboard('x');
  await expect.poll(() => note.content).toMatch(/xphoto|photox/);
});

test('a note without a title has none while its text is on its way, and its page the name of the lists', async () => {
  const { getByText, getByTitle } = await edit({
    Note: () => ({
      ...noteWith({ content: null, hash: 'hash' }),
      label: 'Untitled',
      isUntitled: true,
      snippet: 'Emperor moth',
      parent: { id: 'b', label: 'Moths' },
    }),
    // An answer that doesn't come keeps the text on its way for the whole test.
    noteCheckForUpdates: () => new Promise(() => {}),
  });
  await expect.element(getByText('Moths')).toBeVisible();
  await expect.element(getByTitle('Emperor moth')).toBeInTheDocument();
  expect(getByText('Untitled').query()).toBeNull();
});

// The note can't be read at all at first, and `ForceDownsync` tells whether the service could be
// reached. That alone decides which reason is shown.
test.each([
  ['can be asked', true, /^You may no longer have permission/],
  ['can’t be reached', false, /Check your internet connection/],
])(
  'a note that is missing while the service %s says why, and opens when it has come',
  async (_, success, reason) => {
    let isHere = false;
    const { getByText, getByRole, dataLayer } = await edit({
      Note() {
        if (isHere) return noteWith({ content: '<qd-note><div>here</div></qd-note>', hash: 'hash' });
        throw new NotFoundError('n', 'Missing');
      },
      noteCheckForUpdates() {
        throw new NotFoundError('n', 'Missing');
      },
      ForceDownsync: () => ({ success }),
    });
    await expect.element(getByText('Note unavailable')).toBeVisible();
    await expect.element(getByText(reason)).toBeVisible();
    // A note counts as deleted for good only if the editor has seen it before. This one hasn't
    // been there yet.
    expect(getByText('This note no longer exists').query()).toBeNull();
    // `followNote` keeps watching the id although the first reading failed. So the next `push`
    // brings the text and opens the note without a press on “Refresh”.
    isHere = true;
    await dataLayer.push();
    await expect.element(getByRole('button', { name: 'Edit' })).toBeVisible();
  },
);

test('a text that the page can’t show isn’t taken for an empty note', async () => {
  const { postMessage } = MessagePort.prototype;
  vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
    // A number in place of the text makes the page fail at its setup. `EditorOpening` then shows
    // the note as unavailable instead of an empty page, into which someone might write.
    if (message?.fn === 'setup') message.args[0].rte.qdml = 0;
    postMessage.call(this, message);
  });
  const { getByText } = await edit();
  await expect.element(getByText('Note unavailable')).toBeVisible();
});

test('a note whose text takes long is said to be on its way, and opens at the next try', async () => {
  let isSilent = true;
  // Questions asked while `isSilent` is true stay open for good, even after it changes. So the
  // note can open only through the new attempt that “Refresh” starts.
  const whenHeard = (answer: object) => (isSilent ? new Promise(() => {}) : answer);
  const { getByText, getByRole } = await edit({
    Note: () => whenHeard(noteWith({ content: '<qd-note><div>here</div></qd-note>', hash: 'hash' })),
    noteCheckForUpdates: () => whenHeard({ didUpdate: true, isOffline: false }),
  });
  await expect.element(getByText('Still loading this note'), { timeout: 10_000 }).toBeVisible();
  isSilent = false;
  await getByRole('button', { name: 'Refresh' }).click();
  await expect.element(getByRole('button', { name: 'Edit' })).toBeVisible();
});

// The page loses its state when it is loaded again, so the editor has to set it up anew, for
// writing or for reading, depending on what the user wants by then.
test.each([
  ['goes on writing', false],
  ['has ended the writing meanwhile finds a note to read', true],
])('whose page is loaded anew and %s', async (_, isEnded) => {
  const { isReady, getByRole, note } = await edit();
  await isReady();
  await userEvent.keyboard('a');
  await expect.poll(() => note.content).toContain('a');
  const done = getByRole('button', { name: 'Done' });
  const frame = document.querySelector('iframe')!;
  // Listen before `srcdoc` is changed, because that change starts the loading.
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  // The script keeps the new page busy for 2.5 seconds, which leaves time to end the writing
  // before the page can be set up.
  const takeLong = '<script>for (const end = Date.now() + 2500; Date.now() < end; );</script>';
  frame.srcdoc = frame.srcdoc.replace('<head>', `<head>${takeLong}`);
  if (isEnded) await done.click();
  await loaded;
  await wait(700);
  expect(done.query() === null).toBe(isEnded);
  if (isEnded) return;
  await userEvent.keyboard('b');
  // Either order is fine, since the caret may stand before or behind the “a” in the new page. What
  // counts is that neither letter is lost.
  await expect.poll(() => note.content).toMatch(/ab|ba/);
});

test.each([
  ['at once', 0],
  // Longer than any other answer may take.
  ['after 4 s', 4000],
])(
  'a text from elsewhere comes into the page %s while nobody types, and the writing goes on from there',
  async (_, ms) => {
    // Collects the hash of the text on which each kept draft builds.
    const bases: unknown[] = [];
    const { isReady, note, dataLayer } = await edit({
      noteKeepDraft({ baseHash }) {
        bases.push(baseHash);
        return { isKept: true };
      },
    });
    await isReady();
    await userEvent.keyboard('mine');
    await expect.poll(() => note.content).toContain('mine');
    const said: { fn: string; args: unknown[] }[] = [];
    const { postMessage } = MessagePort.prototype;
    vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
      const send = () => postMessage.call(this, message);
      if (message?.fn) said.push(message);
      // Holds back this one message to play a page that is slow to take the text. The app has to
      // wait for it rather than give up and go on from the old text.
      if (message?.fn === 'setContent' && ms) setTimeout(send, ms);
      else send();
    });
    const theirs = '<qd-note><div>theirs</div><div>mine</div></qd-note>';
    note.content = theirs;
    await dataLayer.push();
    await wait(100);
    // The user has typed a moment ago, so the text isn't sent yet. `compare` looks again after a
    // pause and sends it then.
    expect(textsOf(said)).toEqual([]);
    await expect.poll(() => textsOf(said), { timeout: 5000 }).toEqual([note.content]);
    await wait(ms + 100);
    await userEvent.keyboard('!');
    await expect.poll(() => note.content).toContain('<div>theirs</div><div>mine!</div>');
    // The new letter must build on the text from elsewhere. With the old hash, it would look like
    // a change to a version that is no longer current.
    expect(bases.at(-1)).toBe(md5(theirs));
  },
);

test('a text from elsewhere comes into the page later if a change of tasks was just being saved when it was due', async () => {
  const note = noteWith({ content: 'theirs', hash: 'theirs' });
  vi.spyOn(noteEditorDataQuery, 'execute').mockResolvedValue(note as never);
  const session = { hash: 'mine', isQuiet: true, hasUnsettledChanges: false, replaced() {} };
  // The first check finds `1 > 0`, so a change is unsettled just when the text is due, and the
  // update is put off. The change settles after 50 ms. The next check finds `0 > 0`, and the text
  // goes to the page.
  let saves = 1;
  const manager = {
    getNoteQueueLength: () => 0,
    async isRefused() {
      session.hasUnsettledChanges = saves-- > 0;
      setTimeout(() => Object.assign(session, { hasUnsettledChanges: false }), 50);
      return false;
    },
    async setLastNoteHash() {},
  };
  const askUntilGone = vi.fn(async () => true);
  const state = { phase: 'writing', note, noteID: 'n' };
  // The focused title makes the title count as known. So no `setTitle` is sent, for which this
  // small page has no method.
  const editor = { state, session, manager, page: { askUntilGone }, isInFront: true, isTitleFocused: true };
  new EditorUpdates(editor as unknown as Editor).compare();
  await expect.poll(() => askUntilGone.mock.calls.length).toBe(1);
});

test.each([
  ['its text has come', true],
  ['the browser brings taps to its page', false],
])('a tap on a note counts even before %s, the second half of a double click doesn’t', async (_, isEarly) => {
  let bring = (_: object) => {};
  // The function given to a promise runs at once, so `bring` is the real one before the editor
  // opens. Until it is called, the text is held back.
  const draft = new Promise<object>((resolve) => {
    bring = resolve;
  });
  const { container, getByRole, note } = await edit({ noteTakeDraft: () => draft });
  await expect.poll(() => container.querySelector('iframe')).not.toBeNull();
  // `detail` is the browser's count of clicks in a row, so 2 is the second half of a double click.
  // The event goes to the iframe element itself, as if the page inside didn't get taps yet.
  const tap = (detail: number) => {
    const page = container.querySelector('iframe')!;
    const { left, top } = page.getBoundingClientRect();
    const at = { clientX: left + 200, clientY: top + 70 };
    page.dispatchEvent(new MouseEvent('click', { ...at, detail, bubbles: true }));
  };
  // A first tap has to be remembered until the text is there, and then begins the writing. The
  // second half of a double click must be ignored, which the “Edit” button proves below.
  tap(isEarly ? 1 : 2);
  bring({ text: '<qd-note><div>milk</div></qd-note>', label: null });
  if (!isEarly) {
    await expect.element(getByRole('button', { name: 'Edit' })).toBeVisible();
    tap(1);
  }
  await expect.element(getByRole('button', { name: 'Bold' })).toBeVisible();
  await userEvent.keyboard('!');
  await expect.poll(() => note.content).toContain('<div>milk!</div>');
});

test('an editor that others have covered goes on from what was written there', async () => {
  const { isReady, leaveTop, dataLayer, note, getByTitle } = await edit({}, 2);
  await isReady();
  await wait(500);
  // Two editors show the same note, one above the other, and `last()` is the upper one. The lower
  // one has to learn of the “a” without having the focus.
  await userEvent.click(getByTitle('Plan').last());
  await userEvent.keyboard('a');
  await expect.poll(() => note.content).toContain('a');
  await dataLayer.push();
  await wait(200);
  await leaveTop();
  await userEvent.click(getByTitle('Plan'));
  await userEvent.keyboard('b');
  // The whole text is compared, because a lower editor that went on from its old, empty text would
  // store “b” alone.
  await expect.poll(() => note.content).toBe('<qd-note><div>ab</div></qd-note>');
});

test('whoever ends the writing before the page is there finds a note to read, with every letter', async () => {
  destroyWatcherCache();
  const kept: unknown[] = [];
  testDataLayer({
    defaultNotebook: () => null,
    noteKeepDraft({ changes }) {
      // The disk is busy at first.
      if (kept.push(changes) === 1) throw new Error('The disk is busy');
      return { isKept: true };
    },
  });
  const edits: boolean[] = [];
  const { getByRole } = await showNewNote({ onEditing: (isEditing) => void edits.push(isEditing) });
  // The page isn't loaded yet, so the keys go to the app's document, which has to collect them for
  // the note.
  for (const key of 'Hi') document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  // A direct click comes at once. Waiting for the button in the usual way might give the page time
  // to load.
  (getByRole('button', { name: 'Done' }).element() as HTMLElement).click();
  await expect.poll(() => JSON.stringify(kept.slice(1))).toContain('Hi');
  // Asked only now, when no letter can go astray.
  await getByRole('button', { name: 'Not now' }).click();
  await getByRole('button', { name: 'Edit' }).click();
  await getByRole('button', { name: 'Done' }).click();
  // The editor starts in writing, and each press on “Done” or “Edit” is reported once. The late
  // arrival of the page must not add a change.
  await expect.poll(() => edits).toEqual([true, false, true, false]);
});

// Letters and lines count as content; blanks, breaks and whatever stands in attributes don't. The
// escaped `<` and the plain quotes' contents check that an attribute isn't mistaken for text.
test.each<[what: string, body: string, expected: boolean]>([
  ['a word', '<div> <b>a</b></div>', false],
  ['a line', '<div>a</div><hr/>', false],
  ['only a line', '<hr/>', false],
  ['only blanks', '<div title="a &lt; b"> <br/>\n</div>', true],
  // Looking through it again from each of its letters would take minutes.
  ['only a long attribute', `<div title="${'x'.repeat(1_000_000)}"><br/></div>`, true],
])('whether a note is empty: %s', (_, body, expected) => {
  // The declaration and the outer element surround each sample, as in a stored note, and must not
  // count as content.
  expect(isEmpty(`<?xml version="1.0"?>\n<qd-note>${body}</qd-note>`)).toBe(expected);
});
