/*
 * Mounts the note list, its bar and the tags of a row in a browser page, and checks what a user
 * can see, reach or press there. Tests that need notes first install answers with `testDataLayer`,
 * then mount the component with preferences in context, then wait on locators until the screen has
 * caught up. Two helpers carry the larger set-ups: one shows three fixed notes that differ in
 * known ways, the other 2600 notes served in delayed pages. The layout numbers 0, 1 and 2 are
 * values of the preview type preference, and 2 is the one with cards.
 */
import { View } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { applyTelemetryDestination } from '../../core/telemetry';
import { SplitViewBarContext } from '../app/split/SplitViewBar';
import { notesQuery } from '../data/documents';
import { NoteListQuery } from '../data/NoteListQuery';
import { UserPreferenceKeys, UserPreferences, UserPreferencesContext } from '../data/preferences';
import { testDataLayer } from '../data/testDataLayer';
import { FontScaleProvider } from '../kit';
import { drag, show, wait } from '../kit/testScreen';
import { useNoteListQuerySorts } from './listQuery';
import { NoteList } from './NoteList';
import { NoteListBar } from './NoteListBar';
import { TagsOnNoteRow } from './TagsOnNoteRow';
import { type AppLaunch, AppLaunchContext } from './uiReadyMetric';
import { usePaginatedNoteListSubscription } from './usePaginatedNoteListSubscription';

/**
 * The index is the note's id, so '0' is the long title, '1' is Recipes and '2' is Rome. Tests rely
 * on these ids when they check what was opened or removed.
 */
const titles = [
  'Shopping for the weekend and everything else that the house needs before winter',
  'Recipes',
  'Rome',
];
/**
 * A data URI, so the thumbnail needs no network.
 */
const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><rect width="9" height="9" fill="tan"/><circle cx="5" cy="4" r="3" fill="teal"/></svg>')}`;
/**
 * Months count from 0, so this is May 3, 2025 in local time, the date that the tests look for as
 * text.
 */
const updated = new Date(2025, 4, 3).getTime();
const tags = ['travel', 'Budget', 'ideas', 'family', 'summer'].map((label) => ({ label }));
/**
 * What the list itself knows of a note: id, label and date. Everything else on a row comes from
 * the answer to `Note`.
 */
const data = titles.map((label, i) => ({ id: `${i}`, label, updated }));
/**
 * The least that a `Note` answer holds here. Tests spread it and then override single fields, so a
 * change to a value here reaches most of the tests below.
 */
const plainNote = {
  snippet:
    'Bread, butter, four lemons, and whatever is fresh at the market; ask Sam about the big pan first.',
  thumbnailUrl: null,
  created: updated,
  updated,
  deleted: null,
  inTrash: false,
  shareCount: 0,
  shortcut: null,
  Attributes: { Reminder: null, Share: null },
  tags: [],
  CommandPolicy: { canEditLabel: true, canExpunge: false },
};

// The heading is absent at first, because the bar passes on an empty title until `showTopTitle` is
// set. A locator searches anew each time it is used, so the same `name` serves both screens.
test('the name of the list stays in sight, and the way back', async () => {
  const query = NoteListQuery.notesInNotebookQuery('n');
  const screen = await show(<NoteListBar />, {
    params: { query, notebookLabel: 'Ideas', isBackButtonVisible: true },
  });
  const name = page.getByRole('heading', { name: 'Ideas' });
  expect(name.query()).toBeNull();
  await page.getByRole('button', { name: 'Return to previous screen' }).click();
  expect(screen.log).toEqual(['pop']);
  await show(<NoteListBar />, { params: { query, notebookLabel: 'Ideas', showTopTitle: true } });
  await expect.element(name).toBeVisible();
});

/**
 * A `masterViewWidth` above 0 also mounts the list as the side of a split view; with 0 the list
 * takes its width from the window.
 */
async function showList(
  preferences: Record<string, unknown> = {},
  launch: AppLaunch | null = null,
  masterViewWidth = 0,
) {
  const removed: unknown[] = [];
  const bridge = testDataLayer({
    // Each id has its own mix: '0' has no tags, '1' has a reminder, shares and a label that can't
    // be edited, and '2' has a picture and a shortcut. The swipe test depends on `canEditLabel`
    // being false for '1' alone.
    Note: ({ id }) => ({
      ...plainNote,
      label: titles[Number(id)],
      thumbnailUrl: id === '2' ? picture : null,
      shareCount: id === '1' ? 3 : 0,
      shortcut: id === '2' ? { id: 's' } : null,
      Attributes: {
        Reminder: id === '1' ? { reminderTime: Date.now(), reminderOrder: 1, reminderDoneTime: null } : null,
        Share: null,
      },
      tags: id === '0' ? [] : tags,
      CommandPolicy: { canEditLabel: id !== '1', canExpunge: false },
    }),
    // Keeps the ids in the order they were deleted, so a test can see which note went.
    noteDelete: ({ noteID }) => {
      removed.push(noteID);
      return { success: true };
    },
  });
  const userPrefs = new UserPreferences();
  // `setValue` takes the value first and the key second, the reverse of the entry.
  for (const [key, value] of Object.entries(preferences)) userPrefs.setValue(value, key);
  const open = vi.fn();
  await show(
    <UserPreferencesContext.Provider value={{ userPrefs }}>
      <AppLaunchContext.Provider value={launch}>
        <SplitViewBarContext.Provider value={{ masterViewWidth } as never}>
          <NoteList
            noteSubscription={{ loading: false, data }}
            onOpen={open}
            isSplitMounted={masterViewWidth > 0}
          />
        </SplitViewBarContext.Provider>
      </AppLaunchContext.Provider>
    </UserPreferencesContext.Provider>,
  );
  return { bridge, removed, open };
}

// The reminder of Recipes is set to the present moment, which is why its accessible name must hold
// "Today" after the title.
test.each([0, 1, 2])(
  'a note is heard with its reminder, and a press opens it, in layout %i',
  async (type) => {
    const { open } = await showList({ [UserPreferenceKeys.NoteListPreviewType]: type });
    await expect.element(page.getByRole('button', { name: /Recipes.*Today/ })).toBeVisible();
    await page.getByRole('button', { name: 'Rome' }).click();
    // Compares the whole call log, so a second call or an extra argument would fail as well.
    expect(open.mock.calls).toEqual([['2']]);
  },
);

test.each([0, 1, 2])('a found note has no title until it is known, in layout %i', async (type) => {
  // Does nothing until `Note` is asked for; then it becomes the function that settles that
  // request. The test thus decides when the note becomes known.
  let answer = (_: unknown) => {};
  testDataLayer({
    Note: () =>
      new Promise((done) => {
        answer = done;
      }),
  });
  const userPrefs = new UserPreferences();
  userPrefs.setValue(type, UserPreferenceKeys.NoteListPreviewType);
  await show(
    <UserPreferencesContext.Provider value={{ userPrefs }}>
      <NoteList
        noteSubscription={{ loading: false, data: [{ id: `found ${type}`, label: '', updated }] }}
        onOpen={() => {}}
      />
    </UserPreferencesContext.Provider>,
  );
  // The date comes from the list's own item, so the row is already drawn while the note's answer
  // is still held back. Only after this does the absence of "Untitled" mean something.
  await expect.element(page.getByText('May 3', { exact: false })).toBeVisible();
  expect(page.getByText('Untitled').query()).toBeNull();
  // The label is empty before and after. What changes is that the emptiness is now known, and so
  // "Untitled" may appear.
  answer({ ...plainNote, label: '' });
  await expect.element(page.getByText('Untitled')).toBeVisible();
});

// An exact text match needs an element whose whole text is "Rom" or "butt". It is found only if
// the matching part of "Rome" in the title, or of "butter" in the snippet, stands in an element of
// its own.
test.each([0, 1, 2])('what was searched for is marked, in layout %i', async (type) => {
  testDataLayer({ Note: () => ({ ...plainNote, label: 'Rome in May' }) });
  const userPrefs = new UserPreferences();
  userPrefs.setValue(type, UserPreferenceKeys.NoteListPreviewType);
  await show(
    <UserPreferencesContext.Provider value={{ userPrefs }}>
      <NoteList
        noteSubscription={{ loading: false, data: [{ id: `marked ${type}`, label: '', updated }] }}
        searchHighlightTerms={['rom*', 'butt*', 'a']}
        onOpen={() => {}}
      />
    </UserPreferencesContext.Provider>,
  );
  for (const found of ['Rom', 'butt'])
    await expect.element(page.getByText(found, { exact: true })).toBeVisible();
});

// The long title, the picture, the task counts and the full reminder date compete for room in one
// row whose height is fixed.
test.each([0, 1, 2])('a reminder keeps its one line with large type, in layout %i', async (type) => {
  const reminderTime = new Date(2031, 11, 24, 12, 30).getTime();
  testDataLayer({
    Note: () => ({
      ...plainNote,
      label: titles[0],
      thumbnailUrl: picture,
      Attributes: { Reminder: { reminderTime, reminderOrder: 1, reminderDoneTime: null }, Share: null },
      tasksCompleted: { count: 2 },
      tasksTotal: { count: 15 },
    }),
  });
  const userPrefs = new UserPreferences();
  userPrefs.setValue(type, UserPreferenceKeys.NoteListPreviewType);
  // The device comes from `show`, so an empty screen goes first. The font scale is then set before
  // the list is drawn for the first time.
  const { device, redraw } = await show(null);
  device.state.fontScale = 2;
  await redraw(
    <FontScaleProvider>
      <UserPreferencesContext.Provider value={{ userPrefs }}>
        <NoteList
          noteSubscription={{ loading: false, data: [{ id: `large ${type}`, label: '', updated }] }}
          onOpen={() => {}}
        />
      </UserPreferencesContext.Provider>
    </FontScaleProvider>,
  );
  const date = page.getByText('Dec 24, 2031, 12:30 PM');
  await expect.element(date).toBeVisible();
  const { clientHeight, clientWidth, scrollWidth } = date.element();
  // A height of 36 is one line at this scale; a wrapped date would be taller. A `scrollWidth`
  // equal to `clientWidth` means that no part of the date is cut off at the side.
  expect([clientHeight, scrollWidth]).toEqual([36, clientWidth]);
  // The date of the note must end above the lower edge of its row, or the larger type would have
  // pushed it out.
  const { bottom } = page.getByText('May 3, 2025').element().getBoundingClientRect();
  expect(bottom).toBeLessThan(page.getByRole('button').first().element().getBoundingClientRect().bottom);
});

test.each(['ltr', 'rtl'] as const)(
  'an Arabic title begins at the right where the app runs %s',
  async (dir) => {
    document.dir = dir;
    // The direction belongs to the whole document, so it is put back even when the test fails;
    // otherwise later tests would run in it.
    onTestFinished(() => {
      document.dir = '';
    });
    testDataLayer({ Note: () => ({ ...plainNote, label: 'فكرة' }) });
    await show(
      <View dir={dir} style={{ flex: 1 }}>
        <NoteList
          noteSubscription={{ loading: false, data: [{ id: `Arabic ${dir}`, label: '', updated }] }}
          onOpen={() => {}}
        />
      </View>,
    );
    const title = page.getByText('فكرة');
    await expect.element(title).toBeVisible();
    const row = page.getByRole('button').first().element().getBoundingClientRect();
    // Measures the gap between the right edges of row and title. In the left-to-right run this
    // tells the title's own direction from that of the app.
    expect(row.right - title.element().getBoundingClientRect().right).toBeLessThan(20);
  },
);

// The window is 1100 wide but the list has just 346, which leaves room for one column. The second
// card then lies under the first, and their left edges agree; columns reckoned from the window
// could put them side by side.
test('beside a note there are only as many cards in a row as the list has room for', async () => {
  await page.viewport(1100, 800);
  await showList({ [UserPreferenceKeys.NoteListPreviewType]: 2 }, null, 346);
  const [first, second] = ['Shopping', 'Recipes'].map((name) => page.getByRole('button', { name }));
  await expect.element(second!).toBeVisible();
  // Without an argument it measures the first card.
  const left = (card = first!) => card.element().getBoundingClientRect().left;
  expect(left(second)).toBe(left());
  // The size of the viewport outlasts the test, so the ones that follow get 390 by 844 here.
  await page.viewport(390, 844);
});

test.each([
  ['row', 0],
  ['card', 2],
])("a swipe on a %s uncovers the way to the trash, unless the note is not the user's", async (_, type) => {
  const { removed } = await showList({ [UserPreferenceKeys.NoteListPreviewType]: type });
  const trash = page.getByRole('button', { name: 'Move to trash' });
  // The finger moves left in growing steps and is reported twice at -90, so it is at rest when the
  // drag ends.
  const swipe = async (title: string) => {
    const row = page.getByRole('button', { name: title });
    await expect.element(row).toBeVisible();
    await drag(
      row.element(),
      [
        [-4, 0],
        [-12, 0],
        [-30, 0],
        [-60, 0],
        [-90, 0],
        [-90, 0],
      ],
      40,
    );
  };
  // Recipes goes first, while no row is open yet: a trash button found now could only belong to
  // the note that must not have one.
  await swipe('Recipes');
  expect(trash.query()).toBeNull();
  await swipe('Rome');
  await trash.click();
  // Deleting is asynchronous, so the log is polled and not read once.
  await expect.poll(() => removed).toEqual(['2']);
  await expect.element(page.getByText('Deleted “Rome”')).toBeVisible();
});

test('the first list to read ends the launch, once', async () => {
  const metrics: unknown[] = [];
  const stop = applyTelemetryDestination({ recordMetric: ({ name }) => void metrics.push(name) });
  // One object serves both lists below, which makes them part of the same launch, begun 900 ms
  // ago.
  const launch = { nativeAppStartTime: Date.now() - 900, userID: '7', wasSignedIn: true };
  await showList({}, launch);
  await expect.poll(() => metrics).toContain('AppLaunchTimeUIReady');
  await showList({}, launch);
  // Waits until the second list has its rows, so that a second metric would have had its chance
  // before they are counted.
  await expect.element(page.getByText('Rome').first()).toBeVisible();
  expect(metrics.filter((name) => name === 'AppLaunchTimeUIReady')).toHaveLength(1);
  stop();
});

test('tags that find no room are counted', async () => {
  await showList();
  // The notes have five tags, so +1 to +4 means that at least one is shown and at least one is
  // not. "+5" would not match.
  const count = page.getByText(/^\+[1-4]$/).first();
  await expect.element(count).toBeVisible();
});

/**
 * A component of its own, because the hooks must run below the preferences provider: the sort
 * order is read there, and a change of it must reach the subscription.
 */
const LongList = () => (
  <NoteList
    noteSubscription={usePaginatedNoteListSubscription(notesQuery, useNoteListQuerySorts(), [])}
    onOpen={() => {}}
  />
);
const count = 2600;
/** Each page takes its time. */
async function showLongList() {
  testDataLayer({
    NoteList: async ({ pageInfo, sorts }) => {
      // The first page has a null `startKey`, which `Number` turns into 0. With a page size of 50
      // and the key '100', the answer holds places 100 to 149, the previous key '50', the next key
      // '150', and 2450 remaining.
      const { pageSize, startKey } = pageInfo as { pageSize: number; startKey: string | null };
      const [{ order }] = sorts as [{ order: string }];
      const start = Number(startKey);
      const end = Math.min(count, start + pageSize);
      // Leaves a span in which the list has to stand without the rows of this page.
      await new Promise((done) => setTimeout(done, 30));
      return {
        list: Array.from({ length: end - start }, (_, i) => {
          // Descending order counts from the far end, so its first row is Note 2599.
          const place = order === 'DESC' ? count - 1 - start - i : start + i;
          return { id: `note ${place}`, label: `Note ${place}`, updated };
        }),
        numPriorItems: start,
        numRemainingItems: count - end,
        prevPageKey: start > 0 ? `${Math.max(0, start - pageSize)}` : null,
        nextPageKey: end < count ? `${end}` : null,
        updateNumber: 0,
      };
    },
    // There are no details, so the labels that the tests look for come from the pages alone.
    Note: () => null,
  });
  const userPrefs = new UserPreferences();
  // Set before the list is mounted, so that Note 0 is the first row.
  userPrefs.setValue(true, UserPreferenceKeys.NoteListIsSortOrderAscending);
  await show(
    <UserPreferencesContext.Provider value={{ userPrefs }}>
      <LongList />
    </UserPreferencesContext.Provider>,
  );
  await expect.element(page.getByText('Note 0', { exact: true })).toBeVisible();
  return { userPrefs, list: page.getByTestId('note-list').element() };
}
test('a jump to the far end of a long list arrives there, however many pages are on the way', async () => {
  const { list } = await showLongList();
  // The browser limits this to the furthest possible offset, so the value that was really reached
  // is read back for comparison. It must still hold once Note 2599 has arrived: pages that load
  // must not move the list.
  list.scrollTop = list.scrollHeight;
  const place = list.scrollTop;
  await expect.element(page.getByText(`Note ${count - 1}`, { exact: true })).toBeVisible();
  expect(list.scrollTop).toBe(place);
});

test('a list in another order begins at its top, and is never empty on the way', async () => {
  const { userPrefs, list } = await showLongList();
  // Far enough down that returning to the top can be told from never having left it.
  list.scrollTop = 40_000;
  await expect.element(page.getByText('Note 250', { exact: true })).toBeVisible();
  const heights: number[] = [];
  // An observer also reports once when it begins to watch, so there is a height to compare even if
  // nothing changes. Both orders have 2600 rows; a list that was emptied on the way would add a
  // second height to the set.
  const watch = new ResizeObserver(() => heights.push(list.scrollHeight));
  for (const child of list.children) watch.observe(child);
  userPrefs.setValue(false, UserPreferenceKeys.NoteListIsSortOrderAscending);
  await expect.element(page.getByText(`Note ${count - 1}`, { exact: true })).toBeVisible();
  watch.disconnect();
  expect(list.scrollTop).toBe(0);
  expect(new Set(heights).size).toBe(1);
});

test('tags have their room also where a list was laid out below another screen', async () => {
  // The same element is used in both drawings at the same place in the tree, so React can keep the
  // mounted row and merely show it.
  const tags = <TagsOnNoteRow tags={[{ label: 'lanterns' }]} place="between two screens" />;
  const { redraw } = await show(<View style={{ display: 'none' }}>{tags}</View>);
  // Gives the row time to be laid out while hidden, when it has no width. A label that kept that
  // measure would be cut off afterwards, and its `scrollWidth` would exceed its `clientWidth`.
  await wait(50);
  await redraw(<View style={{ width: 300 }}>{tags}</View>);
  const label = page.getByText('lanterns');
  await expect.element(label).toBeVisible();
  expect(label.element().scrollWidth).toBe(label.element().clientWidth);
});
