/*
 * Checks the side navigation in a browser: when its list is created, what a press does and in
 * which order, how an introduction dims the rest, and how a long name fits in large type. The
 * drawer is stood in for by an Animated.Value, which the tests set by hand to open it, and by a
 * View 312 wide. Presses are followed through fake navigation actions that write to one shared
 * array, so their order shows.
 */
import { Animated, View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Navigator } from '../../app/navigation/controller';
import { NavigationRoot } from '../../app/navigation/library';
import { AppNavigationContext } from '../../app/shell/AppNavigation';
import { UserPreferenceKeys, UserPreferences, UserPreferencesContext } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { FontScaleProvider, NotebookIcon } from '../../kit';
import { show } from '../../kit/testScreen';
import { initialState, PersonalizationOnboardingContext } from '../../onboarding/firstRun/personalization';
import { CollectionList } from './CollectionList';
import { CollectionListHeader } from './CollectionListHeader';

test('the drawer’s list comes with its first opening, and a press closes the drawer before it leads on', async () => {
  // asked gathers the names of the queries made, which lets the test prove that one was not made
  // yet.
  const { asked } = testDataLayer({
    me: () => ({ serviceLevel: 1, name: 'Robin', email: 'robin@a.example', created: 0 }),
    ShortcutList: () => ({ count: 0, list: [] }),
    AllTagsWithHierarchy: () => [],
    StackedNotebookList: () => ({
      list: [
        { id: 'Stack:Home', type: 'Stack', notebooksCount: 1 },
        { id: 'garden', type: 'Notebook' },
      ],
    }),
    Stack: () => ({ label: 'Home' }),
    Notebook: () => ({ label: 'Garden', isPartialNotebook: false, childrenCount: 3 }),
  });
  const done: unknown[] = [];
  const actions = {
    closeDrawer: () => done.push('close'),
    showNotebook: (id: string) => done.push(id),
    showNoteList: () => done.push('notes'),
  };
  const progress = new Animated.Value(0);
  // Kept in a variable so that the test can read afterwards what the press on Notes has stored.
  const userPrefs = new UserPreferences();
  await show(
    <UserPreferencesContext value={{ userPrefs }}>
      <AppNavigationContext value={actions as never}>
        <NavigationRoot navigator={new Navigator({ Home: null })}>
          <View style={{ width: 312, height: 800 }}>
            <CollectionList drawerOpenProgress={progress} />
          </View>
        </NavigationRoot>
      </AppNavigationContext>
    </UserPreferencesContext>,
  );
  // Checked straight after showing, because the list is also created by a timer after 2200 ms,
  // opened or not.
  expect(asked).not.toContain('StackedNotebookList');
  // Any value above zero counts as open, so the list comes while the drawer is still on its way.
  progress.setValue(0.1);
  await expect.element(page.getByRole('link', { name: 'Notebooks' })).toBeVisible();
  // Garden lies in the stack Home, which starts closed although the section around it is open.
  expect(page.getByText('Garden').query()).toBeNull();
  await page.getByRole('button', { name: 'Expand, Home' }).click();
  await expect.element(page.getByText('(3)')).toBeVisible();
  await page.getByRole('button', { name: 'Garden' }).click();
  // Closing must come first, so that going back from the notebook leads to the previous screen and
  // not to an open drawer.
  expect(done).toEqual(['close', 'garden']);
  await page.getByRole('link', { name: 'Notes' }).click();
  // Stored by the press on Notes, whether or not a badge was visible.
  expect(userPrefs.valueFor(UserPreferenceKeys.RemindersNewBadgeClicked)).toBe(true);
});

test('an introduction leaves bright only the section that it points at', async () => {
  testDataLayer({
    me: () => ({ serviceLevel: 1, name: 'Robin', email: 'robin@a.example', created: 0 }),
    ShortcutList: () => ({ count: 0, list: [] }),
    AllTagsWithHierarchy: () => [],
    StackedNotebookList: () => ({ list: [] }),
  });
  const progress = new Animated.Value(0);
  await show(
    <PersonalizationOnboardingContext
      value={{
        ...initialState,
        windowOverlay: 'notebooks',
        currentGoal: 'none',
        updateGoal() {},
        dispatch() {},
      }}
    >
      <NavigationRoot navigator={new Navigator({ Home: null })}>
        <View style={{ width: 312, height: 800 }}>
          <CollectionList drawerOpenProgress={progress} />
        </View>
      </NavigationRoot>
    </PersonalizationOnboardingContext>,
  );
  progress.setValue(1);
  const header = page.getByRole('link', { name: 'Notebooks' });
  await expect.element(header).toBeVisible();
  const dimmed = page.getByTestId('window-overlay');
  // Polled, since the dimmed parts depend on the header's place, which is known only after layout.
  await expect.poll(() => dimmed.elements().length).toBe(2);
  // The first in the document is the part above the section, the second the part below. The header
  // must lie wholly between them, in a bright band 59 high.
  const [above, below] = dimmed.elements().map((element) => element.getBoundingClientRect());
  const { top, bottom } = header.element().getBoundingClientRect();
  expect(above!.bottom).toBeLessThanOrEqual(top);
  expect(below!.top).toBeGreaterThanOrEqual(bottom);
  expect(below!.top - above!.bottom).toBe(59);
});

test('with large type, a section’s name is no wider than its room, and stays in one piece', async () => {
  // Nothing is drawn at first: this gives access to the device, whose font scale has to be set
  // before the header is drawn.
  const { device, redraw } = await show(null);
  device.state.fontScale = 2;
  await redraw(
    <FontScaleProvider>
      <View style={{ width: 312, height: 100 }}>
        <CollectionListHeader title="Anteckningsböcker" Icon={NotebookIcon} onPress={() => {}} expandable />
      </View>
    </FontScaleProvider>,
  );
  const name = page.getByText('Anteckningsböcker').first().element();
  // The height divided by that of one line gives the number of lines; a name broken in two would
  // give about 2. Rounding takes away fractions of a pixel.
  const lines = () => name.clientHeight / Number.parseFloat(getComputedStyle(name).lineHeight);
  await expect.poll(() => [name.scrollWidth <= name.clientWidth, Math.round(lines())]).toEqual([true, 1]);
});
