/*
 * Runs the notebook list and its sort picker in a browser against faked query answers and checks
 * what the user sees and what gets stored. The first two tests feed both the list query and the
 * query that each row makes for itself, since a row stays blank until its own answer arrives. The
 * last one needs no data layer, only a preferences object that it can read back.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AppNavigationContext } from '../../../app/shell/AppNavigation';
import { UserPreferenceKeys, UserPreferences, UserPreferencesContext } from '../../../data';
import { destroyWatcherCache } from '../../../data/client';
import { testDataLayer } from '../../../data/testDataLayer';
import { show } from '../../../kit/testScreen';
import { NotebookList } from './NotebookList';
import { NotebookListSortOptionPicker } from './NotebookListSortOptionPicker';

test('a notebook that was searched for opens, and the search is over', async () => {
  // Only "Home" without a stackID becomes a stack; a label doubles as the id, so "Home" can be
  // passed as a stackID.
  const named = (label: string, stackID?: string) => ({
    id: label,
    label,
    type: stackID === undefined && label === 'Home' ? 'Stack' : 'Notebook',
    stackID,
  });
  testDataLayer({
    StackedNotebookList: () => ({ list: [named('Home'), named('Garden', 'Home'), named('Travel')] }),
    Stack: () => ({ label: 'Home' }),
    Notebook: ({ id }) => ({
      label: id,
      childrenCount: 3,
      isPartialNotebook: id === 'Garden',
      markedForOffline: false,
      workspace: null,
      shareCount: 0,
    }),
  });
  // Collects the arguments of each showNotebook call in place of real navigation.
  const opened: unknown[] = [];
  const { log } = await show(
    <AppNavigationContext value={{ showNotebook: (...of: unknown[]) => opened.push(of) } as never}>
      <NotebookList />
    </AppNavigationContext>,
  );
  await expect.element(page.getByRole('button', { name: 'Travel, Notebook contains 3 notes' })).toBeVisible();
  // Garden lies in the folded stack, so it has no row until the search finds it.
  expect(page.getByText('Garden').query()).toBeNull();
  await page.getByRole('searchbox').click();
  // Clicking the bar may put another field in its place, so either role is accepted.
  await page.getByRole('textbox').or(page.getByRole('searchbox')).fill('gar');
  // Somebody shares it, and it is joined by opening it.
  await page.getByRole('button', { name: 'Garden' }).click();
  // The true is isPartialNotebook, which comes from the row's own query and not from the list.
  expect(opened).toEqual([['Garden', true]]);
  expect(log.at(-1)).toBe('{"isSearchBarFocus":false}');
  // Travel doesn't match "gar", so its return shows that the text was cleared too.
  await expect.element(page.getByText('Travel')).toBeVisible();
});

test('a notebook that one other person has is marked as shared', async () => {
  // The test before asked the same list query and got other notebooks.
  destroyWatcherCache();
  // The count includes the owner, so 2 is the lowest that marks a notebook as shared.
  const people: Record<string, number> = { Diary: 0, Maps: 2 };
  testDataLayer({
    StackedNotebookList: () => ({
      list: Object.keys(people).map((label) => ({ id: label, label, type: 'Notebook' })),
    }),
    Notebook: ({ id }) => ({
      label: id,
      childrenCount: 3,
      isPartialNotebook: false,
      markedForOffline: false,
      workspace: null,
      shareCount: people[id as string],
    }),
  });
  await show(<NotebookList />);
  // Both rows share their other pictures, so the difference between the two counts is the people
  // icon alone.
  const pictures = (name: string) =>
    page.getByRole('button', { name }).element().querySelectorAll('svg').length;
  await expect.element(page.getByRole('button', { name: 'Diary' })).toBeVisible();
  await expect.poll(() => pictures('Maps') - pictures('Diary')).toBe(1);
});

test('dates begin with the newest, and a press on the chosen order turns it', async () => {
  const userPrefs = new UserPreferences('sorting');
  // Reads the stored values themselves, not what the picker shows.
  const order = () => [
    userPrefs.numberFor(UserPreferenceKeys.NotebookListSortOption),
    userPrefs.safeBooleanFor(UserPreferenceKeys.NotebookListIsAscendingSortOrder, true),
  ];
  await show(
    <UserPreferencesContext value={{ userPrefs }}>
      <NotebookListSortOptionPicker />
    </UserPreferencesContext>,
  );
  await expect.element(page.getByRole('radio', { name: 'Title' })).toBeChecked();
  const created = page.getByRole('radio', { name: 'Date created' });
  await created.click();
  // A newly chosen order is stored with its own starting direction, here descending.
  expect(order()).toEqual([4, false]);
  await expect.element(created).toBeChecked();
  await created.click();
  // The key is unchanged and only the direction flips, from false to true.
  expect(order()).toEqual([4, true]);
});
