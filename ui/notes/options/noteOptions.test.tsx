/*
 * Runs the options of a single note through the real hook and a drawn action sheet. Opener calls
 * useShowOptionsForNote for the note 'a', and Screen catches the sheet that the hook navigates to
 * and draws it. The data layer answers from source and keeps each successful change in sent, while
 * log collects what happens to the navigation and the editor. A test opens the sheet with
 * openOptions, presses a row by its name and compares these with what it expects.
 */
import { useContext, useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AppNavigationContext } from '../../app/shell/AppNavigation';
import type { NotePermissions } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { ActionSheet, type ActionSheetSection, CtaButton, NavigationContext } from '../../kit';
import { fakeNavigation } from '../../kit/testNavigation';
import { show } from '../../kit/testScreen';
import { internalLinkTo } from './noteLink';
import { type OptionsOfOneShowing, OriginOverflowType, useShowOptionsForNote } from './useShowOptionsForNote';

/**
 * The cast allows for permissions that aren't listed. canRestoreFromTrash is one of them, and the
 * tests of the trash rely on its being absent.
 */
const all = {
  canShare: true,
  canTag: true,
  canMove: true,
  canDuplicate: true,
  canMoveToTrash: true,
  canExpunge: true,
} as NotePermissions;

let sent: Record<string, unknown>[];
let source: { label: string; parent: { id: string; type: string } };
let fails: boolean;
beforeEach(() => {
  sent = [];
  fails = false;
  source = { label: 'Plan <b>B</b>', parent: { id: 'Work', type: 'Notebook' } };
  // Builds a resolver that gives the fixed answer. It throws before it records, so a failed change
  // leaves nothing in sent.
  const keep = (name: string, answer: object) => (variables: object) => {
    if (fails) throw new Error('No');
    sent.push({ [name]: variables });
    return answer;
  };
  testDataLayer({
    ShortcutList: () => ({ count: 0, list: [] }),
    // Spreads source at the time of the query, so a test can still change it. The empty list of
    // attachments leaves nothing to fetch before a copy.
    Note: () => ({ ...source, attachments: [] }),
    shortcutCreate: keep('shortcut', { result: 'x' }),
    noteCopy: keep('copy', { result: 'copy of a' }),
    noteSetReminder: keep('remind', { result: 'x' }),
    noteDelete: keep('trash', { success: true }),
    noteRestore: keep('restore', { success: true }),
    noteExpunge: keep('expunge', { success: true }),
  });
});

/**
 * What a test can vary; what it leaves out gets the defaults of Opener and Screen.
 */
interface Case {
  inTrash?: boolean;
  rights?: NotePermissions;
  origin?: OriginOverflowType;
  reminderTime?: number;
  showing?: OptionsOfOneShowing;
  isBesideList?: boolean;
}
/**
 * Stands for a caller of the hook. Without a reminderTime the note is passed as one that has no
 * reminder.
 */
function Opener({ inTrash = false, rights = all, origin = 0, reminderTime, showing }: Case) {
  const { showOptionsForNoteWithID } = useShowOptionsForNote(
    'a',
    source.label,
    reminderTime === undefined ? null : { reminderTime, reminderOrder: 1 },
    inTrash,
    rights,
    origin,
  );
  return <CtaButton text="Options" onPress={() => showOptionsForNoteWithID(showing)} />;
}
/** A screen whose one button opens the options, and the sheet that the app shows for it. */
function Screen({ log, isBesideList = false, ...of }: Case & { log: string[] }) {
  // The rest of the app's context is kept, and only the two functions that concern the editor are
  // replaced.
  const app = useContext(AppNavigationContext);
  // The pane is empty as soon as its note is gone.
  const isNoteEditorShowingInDetail = () => isBesideList && log.length === 0;
  // Logs its arguments as one JSON array, so an entry that starts with a bracket comes from here.
  const showNoteEditor = async (...opened: unknown[]) => void log.push(JSON.stringify(opened));
  const [sections, open] = useState<ActionSheetSection[]>();
  // The first argument is skipped and the sections of the second go into the state, which makes
  // the sheet appear. That sheet gets a pop of its own that only clears this state, so a 'pop' in
  // log means the screen below and not the sheet.
  const navigate = (...[, sheet]: unknown[]) => open((sheet as { sections: ActionSheetSection[] }).sections);
  return (
    <>
      <NavigationContext.Provider value={{ ...fakeNavigation({}, log), navigate }}>
        <AppNavigationContext.Provider value={{ ...app, isNoteEditorShowingInDetail, showNoteEditor }}>
          <Opener {...of} />
        </AppNavigationContext.Provider>
      </NavigationContext.Provider>
      {sections && (
        <ActionSheet navigation={{ ...fakeNavigation({ sections }), pop: () => open(undefined) }} />
      )}
    </>
  );
}
async function openOptions(of: Case = {}) {
  // Screen writes into this same array, so a test can go on reading it after the sheet has opened.
  const log: string[] = [];
  await show(<Screen {...of} log={log} />);
  await page.getByRole('button', { name: 'Options' }).click();
  await expect.element(page.getByTestId('action-sheet')).toBeVisible();
  return log;
}
/**
 * The rows as the user reads them, from top to bottom, with those that are off in brackets.
 */
const rows = () =>
  page
    .getByTestId('action-sheet')
    .getByRole('button')
    .elements()
    .map((row) =>
      row.matches(':disabled, [aria-disabled=true]') ? `(${row.textContent})` : row.textContent,
    );
const press = (name: string) => page.getByTestId('action-sheet').getByRole('button', { name }).click();
const toast = () => page.getByTestId('toast').query()?.textContent;

test('rows that may not be done are off', async () => {
  await openOptions({ rights: { ...all, canMove: false, canMoveToTrash: false } });
  expect(rows()).toEqual([
    'Share note',
    'Add tag',
    'Add a reminder',
    'Add to shortcuts',
    '(Move note)',
    'Duplicate note',
    'Copy internal link',
    'Note info',
    '(Move to trash)',
  ]);
  await press('Share note');
});

test('an option does what its caller wants instead, and then what he wants after it', async () => {
  const done: string[] = [];
  // Find and replace has both an override and an addition, which shows their order. Print has only
  // an override, which must not run when the other row is pressed.
  await openOptions({
    showing: {
      onPressOverride: { findAndReplace: () => done.push('find'), printNote: () => done.push('print') },
      onDismissAfterPressAdditional: { findAndReplace: () => done.push('then') },
      buttonsProps: { isDuplicateNoteButtonDisabled: true },
    },
  });
  // The last two rows are missing from the menu in the test before, which passes no overrides.
  expect(rows()).toEqual(expect.arrayContaining(['(Duplicate note)', 'Find and replace', 'Print']));
  await press('Find and replace');
  await expect.poll(() => done).toEqual(['find', 'then']);
});

test.each([
  ['Find and replace', 'findAndReplace'],
  ['Print', 'print'],
  ['Save as template', 'saveAsTemplate'],
])('“%s” in a list opens the note, whose editor does it', async (name, thenDo) => {
  // From a list the option isn't carried out on the spot: the editor is opened with the note's id
  // and the name of what it is to do then.
  const log = await openOptions({ origin: OriginOverflowType.NoteList });
  await press(name);
  await expect.poll(() => log).toEqual([JSON.stringify(['a', { thenDo }])]);
});

test.each([
  ['Plan <b>B</b>', 'Plan <b>B</b> - Copy'],
  ['x'.repeat(255), `${'x'.repeat(248)} - Copy`],
  [`${'x'.repeat(247)}🚂 to Rome`, `${'x'.repeat(247)} - Copy`],
])(
  'a copy stands beside the note, keeps the time of its reminder and takes its place in the editor',
  async (label, title) => {
    // The first title fits and stays whole. The second is cut from 255 to 248 characters, because
    // “ - Copy” needs seven. In the third the emoji takes two units from position 247 on, so the
    // cut at 248 would keep half of it; that half is dropped and 247 remain.
    source.label = label;
    const log = await openOptions({ reminderTime: 5000 });
    await press('Duplicate note');
    // The message names the original with its full title, even where the copy's title was cut.
    await expect.poll(toast).toBe(`Created a copy of “${label}”`);
    expect(sent).toEqual([
      { copy: { note: 'a', container: 'Work', label: title } },
      { remind: { note: 'copy of a', reminderTime: 5000 } },
    ]);
    // An object and not an array, so this was logged by the fake navigation and not by
    // showNoteEditor.
    await expect.poll(() => log).toEqual(['{"noteID":"copy of a"}']);
  },
);

test('a note leaves the editor for the trash, but only when that has worked', async () => {
  fails = true;
  const log = await openOptions();
  await press('Move to trash');
  await expect.element(page.getByTestId('action-sheet')).not.toBeInTheDocument();
  fails = false;
  // After the failure the editor is still open and no toast claims that the note went.
  expect([log, toast()]).toEqual([[], undefined]);
  await page.getByRole('button', { name: 'Options' }).click();
  await press('Move to trash');
  await expect.poll(toast).toBe('Deleted “Plan <b>B</b>”');
  // One 'pop' for two attempts, so only the one that worked closed the editor.
  expect(log).toEqual(['pop']);
});

test('a list stays where it is when one of its notes goes, which has the name that it had there', async () => {
  // An untitled note goes by the start of its snippet, so both toasts below say “Milk” and not
  // “Untitled”.
  Object.assign(source, { label: 'Untitled', isUntitled: true, snippet: 'Milk · Tea' });
  const log = await openOptions({ origin: OriginOverflowType.NoteList });
  await press('Add to shortcuts');
  await expect.poll(toast).toBe('Shortcut created for “Milk”');
  // Forgets the shortcut, so that the next check sees only the move to the trash.
  sent = [];
  await page.getByRole('button', { name: 'Options' }).click();
  await press('Move to trash');
  await expect.poll(() => sent).toEqual([{ trash: { noteID: 'a' } }]);
  await expect.poll(toast).toBe('Deleted “Milk”');
  // With the list as the origin there is no editor to close, so nothing is popped.
  expect(log).toEqual([]);
});

test('what a friend has in the trash stays there', async () => {
  // canRestoreFromTrash is explicitly false here, which turns the first row off; canExpunge does
  // the same for the second.
  await openOptions({ inTrash: true, rights: { ...all, canExpunge: false, canRestoreFromTrash: false } });
  expect(rows()).toEqual(['(Restore note)', '(Delete forever)']);
});

test('what is in the trash can be restored', async () => {
  // canRestoreFromTrash is left undefined, and the row is on all the same, so only an explicit
  // false turns it off.
  await openOptions({ inTrash: true, rights: { ...all, canExpunge: false } });
  expect(rows()).toEqual(['Restore note', '(Delete forever)']);
  await press('Restore note');
  await expect.poll(toast).toBe('Note restored');
  expect(sent).toEqual([{ restore: { note: 'a' } }]);
});

test.each([
  ['closes its editor', false, ['{}', 'pop']],
  ['leaves the trash beside it open', true, ['{}']],
])('what is deleted for ever after a question %s', async (_, isBesideList, expected) => {
  const log = await openOptions({ inTrash: true, isBesideList });
  await press('Delete forever');
  await page.getByTestId('alert').getByRole('button', { name: 'Delete' }).click();
  await expect.poll(() => sent).toEqual([{ expunge: { noteID: 'a' } }]);
  await expect.poll(toast).toContain('Deleted');
  // The entry '{}' is an object without a noteID and comes first in both cases; a 'pop' follows
  // only where no list stands beside the editor. Screen calls the pane filled only while log is
  // empty, so the answer to that question changes once '{}' is written.
  expect(log).toEqual(expected);
});

test('a link names the note and can hold nothing else', () => {
  const note = {
    noteID: 'a',
    label: '<img src=x>',
    remoteHost: 'https://notes.example',
    shard: 's1',
    userNumber: '7',
  };
  const address = 'https://notes.example/shard/s1/nl/7/a/';
  expect(internalLinkTo(note)).toEqual({
    plain: address,
    html: `<a href="${address}">&lt;img src=x&gt;</a>`,
  });
});
