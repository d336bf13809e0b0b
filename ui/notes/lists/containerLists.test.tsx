/*
 * Mounts the whole `NoteListScreen` in a browser over made-up answers and checks what it shows for
 * notebooks, stacks, tags, the trash, reminders and imports. `account` sets up those answers and
 * the preferences, and its `open` shows the screen with a query. A test that needs a change edits
 * `state` and then calls `push`, after which the open screen is expected to follow. `asked` keeps
 * the variables of the queries for a place, for tests of what was requested and not of what was
 * drawn.
 */
import { type ReactNode, useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { NotificationsContext, PendingClipsContext } from '../../app/shell/later';
import { NoteListQuery } from '../../data';
import {
  NoteListSortOption,
  UserPreferenceKeys,
  UserPreferences,
  UserPreferencesContext,
} from '../../data/preferences';
import { testDataLayer } from '../../data/testDataLayer';
import { TraitCollectionContext } from '../../kit';
import { show } from '../../kit/testScreen';
import { NoteListScreen } from './NoteListScreen';

/**
 * Months count from 0, so this is May 3, the date that `rows` cuts from the text of a row.
 */
const updated = new Date(2025, 4, 3).getTime();
const Attributes = { Reminder: { reminderTime: null, reminderDoneTime: null } };
/**
 * The label is the id too, so labels must differ within a list.
 */
const noteOf = (label: string) => ({ id: label, label, created: updated, updated, Attributes });
/**
 * No items before or after and no page keys: the list is complete, and there is nothing further to
 * load.
 */
const onePage = (...labels: string[]) => ({
  list: labels.map(noteOf),
  numPriorItems: 0,
  numRemainingItems: 0,
  prevPageKey: null,
  nextPageKey: null,
});
/** Files that were shared into the app are on their way. */
function Importing({ children }: { children: ReactNode }) {
  // Kept in state and not as a constant, so that pressing the hide button really changes what the
  // context provides.
  const [isPendingClipsBannerDismissed, setPendingClipsBannerDismissed] = useState(false);
  return (
    <PendingClipsContext.Provider
      value={{
        pendingClips: [{}, { label: 'b' }],
        isPendingClipsBannerDismissed,
        setPendingClipsBannerDismissed,
      }}
    >
      {children}
    </PendingClipsContext.Provider>
  );
}
const phone = { isHorizontalSizeCompact: true, isVerticalSizeCompact: false, isExternalKeyboard: false };
type Variables = Record<string, unknown>;

/** An account with a note of its own in every place. */
function account(preferences: Record<string, unknown> = {}) {
  // Holds the latest variables for each kind of place under the name of the filter's field, such
  // as `asked.tags`.
  const asked: Record<string, Variables> = {};
  // The handlers below read this each time they are called, so a change made by a test shows in
  // the next answer.
  const state = { reminders: ['Dentist'], isGone: false };
  const bridge = testDataLayer({
    NoteList(vars) {
      // As text, the nested filters can be recognised by a fragment, wherever in the structure it
      // stands.
      const filters = JSON.stringify(vars.filters ?? '');
      if (filters.includes('"inTrash","match":{"boolean":true}'))
        return onePage('Old draft', 'Bills', 'Älpler recipe');
      // For notebook `n` the text has `"parent","match":{"string":"n"`, so `place[1]` is `parent`,
      // `place[2]` is `n`, and the answer is a single note called `In n`. That label proves that
      // the right id was asked for.
      const place = /"(parent|containerStack|tags)","match":{"string":"(.*?)"/.exec(filters);
      if (place) {
        asked[place[1]!] = vars;
        return onePage(`In ${place[2]}`);
      }
      // Reminders of a notebook are asked for by `notebookId` and not by a filter. Here one is
      // open and one is done, which only the preview options tell apart.
      if (vars.notebookId === 'done')
        return {
          list: [
            noteOf('Dentist'),
            { ...noteOf('Taxes'), Attributes: { Reminder: { reminderTime: null, reminderDoneTime: 1 } } },
          ],
        };
      // Counted from the moment of the answer, so the reminder is still a day ahead whenever the
      // test runs.
      if (vars.notebookId === 'coming') {
        const Reminder = { reminderTime: Date.now() + 86_400_000, reminderDoneTime: null };
        return { list: [{ ...noteOf('Dentist'), Attributes: { Reminder } }] };
      }
      // Queries for reminders, and those without any filters, get the reminders; what is left is
      // the list of all notes, which gets `Anything`. The places have been answered above, so they
      // don't come this far.
      return filters.includes('hasReminder') || !vars.filters
        ? onePage(...state.reminders)
        : onePage('Anything');
    },
    // The ids match those of the trash list above. `Älpler recipe` is left out, so it has to be
    // found by its stored label, while the other two have no title of their own and go by a
    // snippet or a file.
    NotesInTrash: () => ({
      list: [
        {
          ...{ id: 'Bills', label: 'Bills', isUntitled: true, snippet: '' },
          attachments: [{ mime: 'application/pdf', filename: 'Bills.pdf', applicationDataKeys: [] }],
        },
        { id: 'Old draft', label: 'Old draft', isUntitled: true, snippet: 'Call the roofer · Tuesday' },
      ],
    }),
    NotesWithReminders: () => ({ count: state.reminders.length }),
    // A null answer plays the part of a place that has been deleted.
    Notebook: () =>
      state.isGone ? null : { label: 'Notebook name', markedForOffline: false, shortcut: null, children: [] },
    Stack: () => (state.isGone ? null : { label: 'Stack name', shortcut: null }),
    Tag: () => (state.isGone ? null : { label: 'Tag name' }),
    Note: () => null,
  });
  const userPrefs = new UserPreferences();
  for (const [key, value] of Object.entries(preferences)) userPrefs.setValue(value, key);
  // Without a query the parameter is left out altogether, and the screen opens on all notes.
  const open = (query?: NoteListQuery, traitCollection = phone, params = {}) =>
    show(
      <UserPreferencesContext.Provider value={{ userPrefs }}>
        <TraitCollectionContext value={{ traitCollection }}>
          <NotificationsContext.Provider value={{ dueRemindersCount: 4, unReadThreadCount: 0 }}>
            <Importing>
              <NoteListScreen onOpen={() => {}} />
            </Importing>
          </NotificationsContext.Provider>
        </TraitCollectionContext>
      </UserPreferencesContext.Provider>,
      { params: { ...params, ...(query && { query }) } },
    );
  return { ...bridge, asked, state, open };
}
/**
 * Cuts each row's text from the date or the first digit on, so that the label is left: `DentistMay
 * 3` becomes `Dentist`. Labels in these tests therefore can't have digits in them.
 */
const rows = () =>
  page
    .getByRole('listitem')
    .elements()
    .map((row) => row.textContent?.replace(/(May 3|\d).*/, ''));

const { notesInNotebookQuery, notesInStackQuery, notesInTagQuery, notesInTrashQuery } = NoteListQuery;
// The trash is expected in the order of the answer, which isn't alphabetical: nothing sorts it by
// name until words are typed.
test.each([
  ['Notes', undefined, ['Anything']],
  ['Notebook name', notesInNotebookQuery('n'), ['In n']],
  ['Stack name', notesInStackQuery('Stack:s'), ['In Stack:s']],
  ['Tag name', notesInTagQuery('t'), ['In t']],
  ['Trash', notesInTrashQuery(), ['Old draft', 'Bills', 'Älpler recipe']],
])('%s: a place shows its own name and notes', async (name, query, notes) => {
  await account().open(query);
  await expect.element(page.getByRole('heading', { name })).toBeVisible();
  await expect.poll(rows).toEqual(notes);
});

test.each([notesInNotebookQuery('old'), notesInStackQuery('Stack:old'), notesInTagQuery('old')])(
  'an open list says so when its place is deleted: $type',
  async (query) => {
    // The name and the rows must be on screen before the place goes, or the test would only show
    // that a missing place can't be opened.
    const { open, state, push } = account();
    await open(query);
    await expect.element(page.getByRole('heading', { name: / name/ })).toBeVisible();
    await expect.poll(rows).not.toEqual([]);
    state.isGone = true;
    await push();
    await expect.element(page.getByText('This list can’t be shown')).toBeVisible();
    expect(rows()).toEqual([]);
  },
);

test.each([notesInNotebookQuery('left'), notesInStackQuery('Stack:left'), notesInTagQuery('left')])(
  'a list that one would come back to is left when its place is deleted: $type',
  async (query) => {
    const { open, state, push } = account();
    // The back button is what sets this apart from the test above: with somewhere to return to,
    // the screen is expected to pop itself and not to explain.
    const { log } = await open(query, phone, { isBackButtonVisible: true });
    await expect.element(page.getByRole('heading', { name: / name/ })).toBeVisible();
    state.isGone = true;
    await push();
    await expect.poll(() => log).toContain('pop');
    // Until it has gone, words would only flash.
    expect(page.getByText(/can’t be shown|begins with notes/).query()).toBeNull();
  },
);

const { Title, DateCreated, DateUpdated } = NoteListSortOption;
// Each case gives the place, the field to look up in `asked`, the two preferences and the sorts
// that they should lead to. `isAscending` false becomes `DESC`, but the title that settles ties
// under `DateUpdated` stays `ASC`.
test.each([
  [notesInNotebookQuery('n'), 'parent', Title, false, [{ field: 'label', order: 'DESC' }]],
  [notesInStackQuery('Stack:s'), 'containerStack', DateCreated, true, [{ field: 'created', order: 'ASC' }]],
  // What changed at the same moment comes by title.
  [
    notesInTagQuery('t'),
    'tags',
    DateUpdated,
    false,
    [
      { field: 'updated', order: 'DESC' },
      { field: 'label', order: 'ASC' },
    ],
  ],
])('$type is sorted as all notes are', async (query, place, option, isAscending, sorts) => {
  const { asked, open } = account({
    [UserPreferenceKeys.NoteListSortOption]: option,
    [UserPreferenceKeys.NoteListIsSortOrderAscending]: isAscending,
  });
  await open(query);
  // The variables are checked and not the rows, because each place answers with one note, which
  // would look the same in any order.
  await expect.poll(() => asked[place]).toMatchObject({ sorts });
});

// Goes from a letter that all three names have to words that none has, and then cancels. `Älpler
// recipe` comes before `Bills`, so the umlaut must sort with A, and `alpler` must match it.
test('the trash is searched by title, whatever its accents', async () => {
  await account().open(notesInTrashQuery());
  await page.getByRole('searchbox').click();
  const field = page.getByRole('textbox');
  await field.fill('l');
  await expect.poll(rows).toEqual(['Älpler recipe', 'Bills', 'Old draft']);
  await field.fill('alpler');
  await expect.poll(rows).toEqual(['Älpler recipe']);
  await field.fill('nowhere');
  // A search without matches shows the same words as a trash without notes, though three notes are
  // still there.
  await expect.element(page.getByText('Your trash is empty')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.poll(() => rows().length).toBe(3);
});

// `roofer` is only in a snippet and `.pdf` only in a file's name, so the stored titles can't
// match. The polls also cover the wait for `NotesInTrash`, which is asked for only once there are
// words.
test('a note without a title is found in the trash by the words or the file that its row shows', async () => {
  await account().open(notesInTrashQuery());
  await page.getByRole('searchbox').click();
  await page.getByRole('textbox').fill('roofer');
  await expect.poll(rows).toEqual(['Old draft']);
  await page.getByRole('textbox').fill('.pdf');
  await expect.poll(rows).toEqual(['Bills']);
});

test('reminders have a tab while there are any, and the notes come back after the last one', async () => {
  const { open, state, push } = account();
  // There the bar has the list's title, and must not lie over the tabs.
  await open(undefined, { ...phone, isVerticalSizeCompact: true });
  const tab = page.getByRole('tab', { name: 'Reminders' });
  // The 4 is `dueRemindersCount` from the notifications context and not the length of the list,
  // which has one reminder.
  await expect.element(tab).toHaveTextContent('4');
  await tab.click({ timeout: 5000 });
  await expect.poll(rows).toEqual(['Dentist']);
  // With no reminders left, the count becomes 0 and `useReminderTabs` goes back to the notes by
  // itself, though the other tab was chosen.
  state.reminders = [];
  await push();
  await expect.poll(rows).toEqual(['Anything']);
  expect(page.getByRole('tab').elements()).toEqual([]);
});

// The notebook has a reminder a day ahead, but with the options at 0 no reminder may show. The tab
// depends on what the notebook has and not on what passes the options, so it stays and opens on
// the empty text.
test('a notebook’s tab of reminders stays while its options hide all that it has', async () => {
  await account({ [UserPreferenceKeys.NoteListReminderTabOptions]: 0 }).open(notesInNotebookQuery('coming'));
  await page.getByRole('tab', { name: 'Reminders' }).click({ timeout: 5000 });
  await expect.element(page.getByText('Set a reminder for what matters')).toBeVisible();
});

// 15 is 7 with the bit 8 added, and that bit alone brings in `Taxes`, whose `reminderDoneTime` is
// set.
test.each([
  [7, ['Dentist']],
  [15, ['Dentist', 'Taxes']],
])('completed reminders are shown only if the user wants them: %i', async (elements, expected) => {
  const { open } = account({ [UserPreferenceKeys.NoteListPreviewEnabledElements]: elements });
  await open(notesInNotebookQuery('done'), { ...phone, isVerticalSizeCompact: true });
  await page.getByRole('tab', { name: 'Reminders' }).click({ timeout: 5000 });
  await expect.poll(rows).toEqual(expected);
});

test('what is being imported is told until somebody hides it', async () => {
  await account().open();
  // The first of the two pending clips has no label, so it is told as “Untitled”, and both are
  // counted as remaining.
  const title = page.getByText('Importing “Untitled”');
  await expect.element(title).toBeVisible();
  await expect.element(page.getByText('2 clips remaining.')).toBeVisible();
  await page.getByRole('button', { name: 'Hide this message' }).click();
  await expect.poll(() => title.query()).toBeNull();
});
