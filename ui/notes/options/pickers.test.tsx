/*
 * Draws the option pickers in a browser and compares what the user sees, what `userPrefs` stores
 * and which telemetry events are recorded. `beforeEach` replaces `userPrefs` and `events`, and the
 * helpers read them only when called, so tests share no state. `checked` turns the drawn rows into
 * one string, which lets a single comparison cover both the chosen rows and the mark beside the
 * first.
 */
import type { ReactElement } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { applyTelemetryDestination } from '../../../core/telemetry';
import { UserPreferences, UserPreferencesContext, useOrderPreference } from '../../data';
import { show } from '../../kit/testScreen';
import { NoteListPreviewOptionPicker } from './NoteListPreviewOptionPicker';
import { NoteListReminderOptionPicker } from './NoteListReminderOptionPicker';
import { NoteListSortOptionPicker } from './NoteListSortOptionPicker';
import { SortOptionPicker } from './SortOptionPicker';
import { getSortObject, type SortedScreen } from './sortObject';

let userPrefs: UserPreferences;
let events: string[];
// Vitest runs a function returned from here as clean-up after the test, so the result of
// `applyTelemetryDestination` is passed on.
beforeEach(() => {
  userPrefs = new UserPreferences();
  events = [];
  return applyTelemetryDestination({
    recordEvent: ({ category, action, label }) => events.push(`${category} ${action} ${label}`),
  });
});
const showPicker = (picker: ReactElement) =>
  show(<UserPreferencesContext.Provider value={{ userPrefs }}>{picker}</UserPreferencesContext.Provider>);

/**
 * Icons are recognised by their SVG path data. If an icon is redrawn, its path has to change here
 * too, or `checked` finds no mark and its text ends in a space.
 */
const marks = { 'M20 6 9 17l-5-5': 'check', 'M12 19V5': 'up', 'M12 5v14': 'down' };
/** The checked rows, the first with its mark. */
function checked(): string {
  // With nothing checked, both the row and the mark are missing and the result is an empty string.
  const rows = page.getByRole('radio', { checked: true }).elements();
  const drawn = rows[0]?.innerHTML ?? '';
  const mark = Object.entries(marks).find(([path]) => drawn.includes(path))?.[1];
  return [...rows.map((row) => row.textContent), mark].join(' ');
}
const press = (name: string) => page.getByRole('radio', { name, exact: true }).click();

const sortPicker = (type: 0 | 1 | 2) => (
  <NoteListSortOptionPicker userPrefs={userPrefs} sortOptionType={type} />
);
// The pickers are wrapped in functions because this table is built when the module loads, before
// `beforeEach` has made `userPrefs`. Each step holds the row to press, the text that `checked`
// then gives, and the stored option and direction.
test.each<[name: string, picker: () => ReactElement, first: string, steps: [string, string, ...unknown[]][]]>(
  [
    [
      'notes',
      () => sortPicker(0),
      'Date updated down',
      [
        ['Title', 'Title up', 2, true],
        ['Title', 'Title down', 2, false],
        ['Date created', 'Date created down', 1, false],
      ],
    ],
    [
      'the trash',
      () => sortPicker(1),
      'Date deleted down',
      [['Date deleted', 'Date deleted up', undefined, true]],
    ],
    [
      'search results',
      () => sortPicker(2),
      'Relevance check',
      [
        ['Relevance', 'Relevance check', undefined, undefined],
        ['Title', 'Title up', 2, true],
      ],
    ],
    [
      'reminders',
      () => <SortOptionPicker screenName="reminderList" />,
      'Reminder date up',
      [
        ['Reminder date', 'Reminder date down', 2, 'DESC'],
        ['Title', 'Title up', 1, 'ASC'],
        ['Title', 'Title down', 1, 'DESC'],
        ['Title', 'Title up', 1, 'ASC'],
        ['Date updated', 'Date updated down', 3, 'DESC'],
      ],
    ],
  ],
)(
  '%s are sorted by what is pressed, and the other way round by a second press',
  async (name, picker, first, steps) => {
    // The option key comes first and the direction key second, matching the last two values of a
    // step. Pressing "Title" twice among the notes must store 2 and true, then 2 and false.
    const keys = {
      notes: ['notelist.SortOption', 'notelist.IsSortOrderAscending'],
      'the trash': ['trashnotelist.SortOption', 'trashnotelist.SortOrder'],
      'search results': ['searchresults.SortOption', 'searchresults.SortOrder'],
      reminders: ['reminderslist.SortOption', 'reminderlist.SortOrder'],
    }[name]!;
    await showPicker(picker());
    expect(checked()).toBe(first);
    for (const [row, shown, ...stored] of steps) {
      await press(row);
      await expect.poll(checked).toBe(shown);
      // An undefined value means that nothing was stored under that key. In the trash, pressing
      // the row that is already checked stores only the direction, so the option stays undefined.
      expect(keys.map((key) => userPrefs.valueFor(key))).toEqual(stored);
    }
    // Checked after the last step, so it covers every press: only the trash case expects an event.
    expect(events).toEqual(name === 'the trash' ? ['trash sort-by-deleteddate trash>header'] : []);
  },
);

/**
 * Draws the order that the preference hook reports as plain text, which gives the test something
 * to compare the arrow with.
 */
const OrderOfList = ({ screen }: { screen: SortedScreen }) =>
  useOrderPreference(getSortObject(screen).orderOption);
// No fixed default is expected for a screen. The test only demands that the arrow agrees with the
// hook, first with nothing stored and again after a press has turned it round.
test.each<SortedScreen>(['spaceList', 'spaceDirectory', 'space', 'reminderList', 'sharedWithMeList'])(
  '%s: the arrow tells how the list is sorted, also before anybody has chosen',
  async (screen) => {
    await showPicker(
      <>
        <OrderOfList screen={screen} />
        <SortOptionPicker screenName={screen} />
      </>,
    );
    // The mark is the last word, so "Reminder date up" gives "up".
    const arrow = () => checked().split(' ').at(-1);
    // "DESC" does not contain "ASC", so a missing match means descending.
    const shown = () => (page.getByText('ASC').query() ? 'up' : 'down');
    const first = shown();
    expect(arrow()).toBe(first);
    await page.getByRole('radio', { checked: true }).click();
    await expect.poll(arrow).not.toBe(first);
    expect(arrow()).toBe(shown());
  },
);

test('spaces have a sort of their own, other screens none', () => {
  const { rowTitles, sortOptions, sortKey } = getSortObject('space');
  expect(sortOptions.map(({ key }) => rowTitles(key))).toEqual(['Title', 'Date updated', 'Date created']);
  // Nothing has been stored yet, so this number is the default option of the preference.
  expect(rowTitles(userPrefs.numberFor(sortKey))).toBe('Date updated');
  // Every plain object inherits `constructor`, so this name shows that only the table's own
  // entries count as screens.
  expect([getSortObject('NoteList'), getSortObject('constructor')]).toEqual([undefined, undefined]);
});

test('rows show what is switched on, in the layout that was chosen', async () => {
  await showPicker(<NoteListPreviewOptionPicker userPrefs={userPrefs} inReminders />);
  const layout = (isPressed: boolean) => page.getByRole('button', { pressed: isPressed });
  await expect.element(layout(true)).toHaveTextContent('Large');
  await press('Show images');
  await press('Show tags');
  await press('Show completed reminders');
  // The elements are added up as bits. They start at 7; switching off images and tags leaves 2 for
  // the body text, and completed reminders add 8, which makes 10.
  expect(userPrefs.valueFor('notelist.preview.EnabledElements')).toBe(2 + 8);
  await expect.poll(checked).toBe('Show body text Show completed reminders check');
  await layout(false).getByText('Card').click();
  await expect.element(layout(true)).toHaveTextContent('Card');
  expect(userPrefs.valueFor('notelist.preview.Type')).toBe(2);
  const label = 'note-list>header-overflow';
  // Of the presses above, only the one on images and the change of layout are recorded; those on
  // tags and completed reminders leave no event.
  expect(events).toEqual([`note-list toggle-thumbprint-off ${label}`, `note-list view-as-card ${label}`]);
});

test('the reminders tab can show coming ones, those that are done, both or none', async () => {
  await showPicker(<NoteListReminderOptionPicker />);
  expect(checked()).toBe('Show upcoming reminders check');
  await press('Show upcoming reminders');
  // Upcoming reminders have a preference of their own, while completed ones are the bit worth 8
  // among the preview elements. That is why the two presses are checked under different keys.
  expect(userPrefs.valueFor('notelist.ReminderOptions')).toBe(0);
  await press('Show completed reminders');
  // All lists of reminders share it.
  expect(userPrefs.valueFor('notelist.preview.EnabledElements')).toBe(7 + 8);
  expect(checked()).toBe('Show completed reminders check');
});
