/*
 * Checks which options each kind of list offers, and what happens when the rows that delete, leave
 * or empty something are pressed. A fake data layer answers from variables that beforeEach resets,
 * and it records successful changes in sent, so a test alters notebook, serviceLevel or trashed
 * before it acts. The table of menus compares createNoteListOptions with a short written form. The
 * later tests draw a single row through showRow or call the stack functions directly, answer the
 * alert and look at the toast, the log and sent.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { NoteListQuery, UserServiceLevel } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { ActionSheet, type ActionSheetOption, TrashIcon } from '../../kit';
import { fakeNavigation } from '../../kit/testNavigation';
import { show } from '../../kit/testScreen';
import { createNoteListOptions } from './createNoteListOptions';
import { drawnRow } from './drawnRow';
import { EmptyTrashActionSheetRow } from './EmptyTrashActionSheetRow';
import { NotebookDeleteActionSheetRow, NotebookLeaveActionSheetRow } from './NotebookRemovalRows';
import { askToRemoveStack, removeNotebookFromStack } from './stackRemoval';

/**
 * Everything is allowed here; a case spreads this and switches off what it is about.
 */
const rights = { canCreateNote: true, canRename: true, canShare: true, canDelete: true, canLeave: true };
/**
 * The notebook that each test starts with: made by the user 'me', held by one person and in no
 * stack. The spaces around the label show up in the question about deleting but not in the toast,
 * which reads “Harbour”.
 */
const own = {
  label: ' Harbour ',
  inWorkspace: false,
  creator: { id: 'me' } as { id: string } | null,
  shareCount: 1,
  stack: null as { id: string } | null,
  CommandPolicy: rights,
};
let notebook: typeof own;
let serviceLevel: string;
let trashed: { id: string; label: string }[];
let sent: unknown[];
let fails: boolean;
let leftOut: number;
beforeEach(() => {
  // A shallow copy, so a test can replace fields without touching own. CommandPolicy is still the
  // shared rights object, so cases replace it whole and don't change it in place.
  notebook = { ...own };
  serviceLevel = UserServiceLevel.Basic;
  trashed = [{ id: 'a', label: 'A' }];
  sent = [];
  fails = false;
  leftOut = 0;
  // Builds the resolver of one change. It throws before it records, so sent holds only what
  // succeeded, each as the name followed by the values of the variables, such as
  // ['notebookDelete', 'n'].
  const change = (name: string) => (variables: object) => {
    if (fails) throw new Error('No');
    sent.push([name, ...Object.values(variables)]);
    return { success: true, leftOut };
  };
  const names = ['notebookDelete', 'notebookLeave', 'notesExpunge', 'stackRemoveNotebook', 'stackDelete'];
  testDataLayer({
    // The resolvers are functions, so they read the variables at the time of a query and see what
    // a test has changed since.
    Notebook: () => notebook,
    me: () => ({ serviceLevel, profile: { id: 'me' } }),
    NotesInTrash: () => ({ count: trashed.length, list: trashed }),
    ForceDownsync: () => ({ success: true }),
    ...Object.fromEntries(names.map((name) => [name, change(name)])),
  });
});

const { notesInNotebookQuery, notesInStackQuery, notesInTagQuery } = NoteListQuery;
const inNotebook = notesInNotebookQuery('n');
const inTrash = NoteListQuery.notesInTrashQuery();
/**
 * What the notebook menus below have in common between sorting and MoveToStack.
 */
const usual = 'MakeAvailableOffline AddRemoveNotebookToShortcuts';
/** Options that are off stand in brackets; a divider is a line. */
test.each<
  [name: string, query: NoteListQuery, expected: string, prepare?: () => void, inReminders?: boolean]
>([
  ['all notes', NoteListQuery.allNotesQuery(), 'ViewOptions SortBy'],
  ['a full trash', inTrash, 'ViewOptions SortBy EmptyTrash'],
  ['an empty trash', inTrash, 'ViewOptions SortBy', () => (trashed = [])],
  [
    'the trash of a business',
    inTrash,
    'ViewOptions SortBy',
    () => (serviceLevel = UserServiceLevel.Business),
  ],
  ['a tag', notesInTagQuery('t'), 'ViewOptions SortBy AddRemoveTagToShortcuts'],
  [
    'a stack',
    notesInStackQuery('Stack:s'),
    'ViewOptions SortBy AddRemoveStackToShortcuts renameStack removeStack',
  ],
  [
    "the user's own notebook",
    inNotebook,
    `Share ViewOptions SortBy ${usual} MoveToStack | RenameOptions DeleteOptions`,
  ],
  [
    'one in a stack, that may do nothing',
    inNotebook,
    `(Share) ViewOptions SortBy ${usual} MoveToStack RemoveFromStack | (RenameOptions) (DeleteOptions)`,
    () => {
      // The stack brings in RemoveFromStack and moves the divider there. As canLeave stays true,
      // it is being the creator outside a business that leads to DeleteOptions, which is off
      // because canDelete is false.
      notebook.stack = { id: 'Stack:s' };
      notebook.CommandPolicy = { ...rights, canShare: false, canRename: false, canDelete: false };
    },
  ],
  [
    "somebody else's in a space",
    inNotebook,
    `Share ViewOptions SortBy ${usual} (MoveToStack) | RenameOptions LeaveNotebook`,
    () => Object.assign(notebook, { inWorkspace: true, creator: { id: 'other' } }),
  ],
  [
    'one in a business that nobody else has',
    inNotebook,
    `Share ViewOptions SortBy ${usual} MoveToStack | RenameOptions DeleteOptions`,
    () => (serviceLevel = UserServiceLevel.Business),
  ],
  [
    'one in a business that others have, too',
    inNotebook,
    `Share ViewOptions SortBy ${usual} MoveToStack | RenameOptions LeaveNotebook`,
    () => {
      // With two people the creator isn't the last one, which in a business turns DeleteOptions
      // into LeaveNotebook. The case before has a shareCount of 1 and keeps DeleteOptions.
      serviceLevel = UserServiceLevel.Business;
      notebook.shareCount = 2;
    },
  ],
  [
    'reminders',
    inNotebook,
    `Share ViewOptions ReminderSortBy ReminderOptions ${usual} MoveToStack | RenameOptions DeleteOptions`,
    undefined,
    true,
  ],
])('the menu of %s', async (_, query, expected, prepare, inReminders) => {
  // Runs after beforeEach, so its changes hold for this case alone.
  prepare?.();
  const options = await createNoteListOptions(query, !!inReminders);
  // An option that is off and has a divider after it comes out as “(MoveToStack) |”.
  const drawn = options.map(
    ({ key, isDisabled, isDivider }) => (isDisabled ? `(${key})` : key) + (isDivider ? ' |' : ''),
  );
  expect(drawn.join(' ')).toBe(expected);
});

/**
 * Draws a sheet with just this row, presses it and answers the log of the fake navigation, in
 * which 'pop' means that the sheet was closed. A null for isOnline stands for a network state that
 * isn't known.
 */
async function showRow(row: ActionSheetOption, isOnline: boolean | null = true) {
  const log: string[] = [];
  const navigation = fakeNavigation({ sections: [{ key: 'main', data: [row] }] }, log);
  const shown = await show(<ActionSheet navigation={navigation} />);
  // Comes before the click, so that the press already meets this network state.
  shown.device.setReachable(isOnline);
  await page.getByTestId('action-sheet').getByRole('button').click();
  return log;
}
/**
 * The exact match keeps a name such as “Delete” from fitting a longer one.
 */
const answer = (name: string) => page.getByTestId('alert').getByRole('button', { name, exact: true }).click();
const asked = (text: string | RegExp) => expect.element(page.getByTestId('alert')).toHaveTextContent(text);
/**
 * Answers undefined while there is no toast, so it can be polled and can also show that none came.
 */
const toast = () => page.getByTestId('toast').query()?.textContent;
const notebookRow = (Row: typeof NotebookDeleteActionSheetRow, onLeaveScreen = () => {}) =>
  drawnRow('row', Row, { title: 'Row', image: TrashIcon, notebookID: 'n', onLeaveScreen });

test('a notebook is deleted after a question, and the failure of that isn’t told as a success', async () => {
  const left: string[] = [];
  // Only the change itself fails; the question before it still has to appear.
  fails = true;
  const log = await showRow(notebookRow(NotebookDeleteActionSheetRow, () => left.push('left')));
  await asked(/delete the notebook “ Harbour ”/);
  await answer('Delete');
  await asked(/Couldn’t delete/);
  await answer('OK');
  // The sheet has closed, but the list wasn't left and no toast claims a success.
  expect([log, left, toast()]).toEqual([['pop'], [], undefined]);
});
test('whoever deletes a notebook leaves its notes', async () => {
  const left: string[] = [];
  await showRow(notebookRow(NotebookDeleteActionSheetRow, () => left.push('left')));
  await answer('Delete');
  await expect.poll(toast).toBe('Deleted “Harbour”');
  // The list is left once, and only the id of the notebook was sent.
  expect([sent, left]).toEqual([[['notebookDelete', 'n']], ['left']]);
});
test('a shared notebook is left only with a network', async () => {
  // An unknown network counts as none here, and the refusal comes at once, without a question
  // first.
  await showRow(notebookRow(NotebookLeaveActionSheetRow), null);
  await asked(/Unable to leave a joined notebook while offline/);
  await answer('OK');
  expect(sent).toEqual([]);
});
test('the last who manages a business’s notebook is told why they can’t leave it', async () => {
  const member = (privilege: string, recipientIsMe: boolean) => ({
    id: privilege,
    privilege,
    recipientIsMe,
    hasAccepted: true,
  });
  // The user is the only one with MANAGE, as the other member may just edit.
  const members = { memberships: [member('MANAGE', true), member('EDIT', false)] };
  Object.assign(notebook, members, { CommandPolicy: { ...rights, canLeave: false, canMakeDefault: true } });
  // Written out because notebookRow can't pass isDisabled. The row is off and yet answers a press,
  // since it has a reason to tell.
  const row = { title: 'Row', image: TrashIcon, notebookID: 'n', isDisabled: true, onLeaveScreen: () => {} };
  await showRow(drawnRow('row', NotebookLeaveActionSheetRow, row));
  await asked(/Give someone else permission to manage this notebook first/);
  await answer('OK');
  expect(sent).toEqual([]);
});

const trashRow = drawnRow('trash', EmptyTrashActionSheetRow, { title: 'Empty trash', image: TrashIcon });
test.each([
  [0, 'Trash emptied'],
  [1, 'Only notes of others are left'],
])('the trash is emptied after a question, but for %i notes of others', async (left, told) => {
  // The number comes back in the answer to the change and decides the wording of the toast; both
  // ids are sent in either case.
  leftOut = left;
  trashed.push({ id: 'b', label: 'B' });
  await showRow(trashRow);
  await answer('Empty Trash');
  await expect.poll(toast).toBe(told);
  expect(sent).toEqual([['notesExpunge', ['a', 'b']]]);
});
test('the trash stays as it is while nobody knows of a network', async () => {
  const log = await showRow(trashRow, null);
  // Here the question comes first and the missing network is told only after it is answered,
  // unlike when leaving a notebook.
  await answer('Empty Trash');
  await asked(/Cannot empty trash while offline/);
  await answer('OK');
  await expect.poll(() => log).toEqual(['pop']);
  expect(sent).toEqual([]);
});

test('a stack is named when a notebook leaves it, and when it goes itself', async () => {
  // Both the toast and the later removal work from this id, whose part after the colon is the name
  // that the user reads.
  notebook.stack = { id: 'Stack:Work' };
  // The screen has no content of its own, but the toast and the alert need a page to appear on.
  await show(null);
  await removeNotebookFromStack('n');
  await expect.poll(toast).toBe('Removed from stack “Work”');
  const left: string[] = [];
  askToRemoveStack('Stack:Work', () => left.push('left'));
  await answer('Remove');
  await expect.poll(() => left).toEqual(['left']);
  // Taking the notebook out names the stack as well as the notebook, while removing the stack
  // needs only its own id.
  expect(sent).toEqual([
    ['stackRemoveNotebook', 'Stack:Work', 'n'],
    ['stackDelete', 'Stack:Work'],
  ]);
});
