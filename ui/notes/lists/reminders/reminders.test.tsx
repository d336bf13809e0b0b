/*
 * Shows `RemindersTab` in a browser over a made-up `NoteList` answer and checks its counts, its
 * empty texts and the ways to change tabs. `open` mounts the screen, and the `answer` that it
 * returns replaces the list and pushes it to the screen while that is open.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import {
  NoteListPreviewEnabledElements,
  RemindersListSortOption,
  UserPreferenceKeys,
  UserPreferences,
  UserPreferencesContext,
} from '../../../data/preferences';
import { testDataLayer } from '../../../data/testDataLayer';
import { drag, show } from '../../../kit/testScreen';
import { RemindersTab } from './RemindersTab';

const DAY = 86_400_000;
/**
 * `days` counts from now, so a negative number is a reminder that is past, and null is one without
 * a time.
 */
const reminder = (label: string, days: number | null, isDone = false) => ({
  id: label,
  label,
  updated: 1,
  Attributes: {
    Reminder: {
      reminderTime: days === null ? null : Date.now() + days * DAY,
      reminderDoneTime: isDone ? 1 : null,
    },
  },
});

async function open(first: ReturnType<typeof reminder>[], elements?: number) {
  let list = first;
  const { push, asked } = testDataLayer({
    async NoteList() {
      // The delay leaves a gap between asking and answering, in which tabs that depend on the
      // answer could vanish. The test of another order needs that gap.
      await new Promise((done) => setTimeout(done, 30));
      return { list };
    },
    Note: () => null,
  });
  const userPrefs = new UserPreferences();
  if (elements !== undefined) userPrefs.setValue(elements, UserPreferenceKeys.NoteListPreviewEnabledElements);
  await show(
    <UserPreferencesContext.Provider value={{ userPrefs }}>
      <RemindersTab navigation={null as never} />
    </UserPreferencesContext.Provider>,
  );
  return {
    userPrefs,
    asked,
    answer(next: typeof first) {
      list = next;
      return push();
    },
  };
}
const tabs = () =>
  page
    .getByRole('tab')
    .elements()
    .map((tab) => tab.textContent);
const { Default, Reminders } = NoteListPreviewEnabledElements;
/**
 * Without `Done` there are three, of which only `Next` is to come. With it there are four, and two
 * to come, because `Done` is set two days ahead. `Some day` has no time and is never upcoming.
 */
const mixed = [
  reminder('Past', -1),
  reminder('Next', 1),
  reminder('Done', 2, true),
  reminder('Some day', null),
];

test('what is missing is told: coming reminders, then any', async () => {
  const { answer } = await open(mixed);
  await page.getByRole('tab', { name: 'Upcoming (1)' }).click();
  // One reminder is left, so the tabs and the choice of `Upcoming` stay, and that tab's own text
  // shows.
  await answer([reminder('Past', -1)]);
  await expect.element(page.getByText('You don’t have any upcoming reminders')).toBeVisible();
  await answer([]);
  await expect.element(page.getByText('Set a reminder for what matters')).toBeVisible();
  expect(tabs()).toEqual([]);
  await answer(mixed);
  await expect.poll(tabs).toEqual(['All (3)', 'Upcoming (1)']);
});

test.each([
  [Default, ['All (3)', 'Upcoming (1)']],
  [Default | Reminders, ['All (4)', 'Upcoming (2)']],
])('done reminders are there only if the user wants them: %i', async (elements, expected) => {
  await open(mixed, elements);
  await expect.poll(tabs).toEqual(expected);
});

test('the tabs stay while the reminders are put in another order', async () => {
  const { userPrefs, asked } = await open(mixed);
  await page.getByRole('tab', { name: 'Upcoming' }).click();
  let hasGone = false;
  // Looks at every change of the page, since tabs that were gone for a moment only could slip
  // between two polls.
  const watch = new MutationObserver(() => {
    hasGone ||= tabs().length === 0;
  });
  watch.observe(document.body, { childList: true, subtree: true });
  const before = asked.length;
  userPrefs.setValue(RemindersListSortOption.Title, UserPreferenceKeys.RemindersListSortOption);
  await expect.poll(() => asked.length).toBeGreaterThan(before);
  // Longer than the 30 ms that an answer takes, so the newly sorted list has come before the watch
  // ends.
  await new Promise((done) => setTimeout(done, 100));
  watch.disconnect();
  expect(hasGone).toBe(false);
});

test('a tab is chosen by a press or by a swipe beside the rows', async () => {
  await open(mixed);
  const past = page.getByRole('button', { name: 'Past' });
  await expect.element(past).toBeVisible();
  await page.getByRole('tab', { name: 'Upcoming' }).click();
  // The row is still mounted, but in a hidden list, where a search by role doesn't find it.
  await expect.poll(() => past.query()).toBeNull();
  await expect.element(page.getByRole('button', { name: 'Next' })).toBeVisible();
  // The heading is outside the rows, so the drag reaches the screen's own swipe. It goes right to
  // 120, well over the 60 needed, and so leads back from `Upcoming` to `All`.
  const title = page.getByRole('heading', { name: 'Reminders' }).element();
  const toTheRight = [
    [5, 0],
    [30, 0],
    [70, 0],
    [120, 0],
  ] as const;
  await drag(title, toTheRight);
  await expect.element(past).toBeVisible();
});
