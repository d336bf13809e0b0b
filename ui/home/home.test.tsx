/*
 * Draws parts of Home in a real browser over a fake data layer and checks what the user sees. Each
 * test first states with testDataLayer what the queries return, then shows a component and waits
 * for texts or roles. Some also replace the clock, the app's state or a feature flag; these are
 * shared, so a test that changes the clock or the flag puts it back when it finishes.
 */
import { useState } from 'react';
import { ScrollView, View } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AppStateStatus } from '../../host/types';
import { Navigator, NavigatorContext } from '../app/navigation/controller';
import { isFirstScreenShown } from '../base/firstScreen';
import { CadenzoContext, CadenzoPropState, featuresEnabled } from '../data';
import { destroyWatcherCache } from '../data/client';
import { testDataLayer } from '../data/testDataLayer';
import { show, wait } from '../kit/testScreen';
import { HorizontalNoteList } from './cards/HorizontalNoteList';
import { CustomizeWidgetRow } from './customize/CustomizeWidgetRow';
import { HomeScrollViewWrapper } from './frame/HomeScrollViewWrapper';
import { lateWidgets } from './frame/lateWidgets';
import { HomeStateProvider } from './HomeContext';
import { HorizontalNotebookList } from './notebooks/HorizontalNotebookList';
import { NotebooksWidget } from './notebooks/NotebooksWidget';

// Watched results are kept outside the components, so they are dropped before each test installs
// its own data.
beforeEach(destroyWatcherCache);

test('Home counts as shown also for people without a note', async () => {
  testDataLayer({});
  const { redraw } = await show(<HorizontalNoteList notes={null} onOpenNote={() => {}} />);
  // With null the notes are still loading; the empty list below means that they are loaded and
  // there are none.
  expect(isFirstScreenShown.get()).toBe(false);
  await redraw(<HorizontalNoteList notes={[]} onOpenNote={() => {}} />);
  await expect.poll(isFirstScreenShown.get).toBe(true);
});

// Once they are loaded, nothing waits any more.
test('widgets are as high while they load as they are then', { retry: 0 }, async () => {
  testDataLayer({
    NotesNotInTrash: () => ({ list: [{ id: 'n' }] }),
    Note: () => ({ label: 'Soup', Attributes: {} }),
  });
  const widgets = ['Notes', 'Pinned'].map((kind, i) => {
    const Kind = lateWidgets[kind]!;
    // Neither record has a contentProvider, so both placeholders take the kind's emptyHeight, or
    // its height if it has none.
    const widgetData = { id: kind, widgetType: kind } as never;
    return <Kind key={kind} title={kind} widgetData={widgetData} widgetIndex={i + 1} hideDivider />;
  });
  const { getByText, getByTestId } = await show(
    <ScrollView>
      {widgets}
      <View testID="end" />
    </ScrollView>,
  );
  // The marker stands after both widgets, so its top moves whenever one of them changes its
  // height.
  const end = () => getByTestId('end').element().getBoundingClientRect().top;
  // Measured before anything is awaited, while the placeholders still stand there.
  const before = end();
  await expect.element(getByText('Soup')).toBeVisible();
  await expect.element(getByText('Select a note to pin')).toBeVisible();
  expect(Math.abs(end() - before)).toBeLessThan(4);
});

test('who comes back to Home in the morning is greeted anew', async () => {
  // Months count from 0, so this is December 24, nine in the evening. Only Date is faked: real
  // timers must go on, or wait and the polling would hang.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 24, 21) });
  onTestFinished(() => void vi.useRealTimers());
  testDataLayer({ me: () => ({ name: 'Ann Vale' }) });
  // Nothing is drawn at first, because the app's state has to be replaced before the component
  // subscribes to it.
  const { device, redraw, getByText } = await show(null);
  let status: AppStateStatus = 'active';
  const listeners = new Set<() => void>();
  Object.assign(device.host.appState, {
    current: () => status,
    onChange(listener: () => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  });
  await redraw(<HomeScrollViewWrapper enabledWidgets={[]} background={null} isLoading={false} />);
  await expect.element(getByText('Good evening, Ann!').first()).toBeVisible();
  // The night passes while the app is away. Eight in the morning lies in the greeting's 3 to 11.
  for (const next of ['background', 'active'] as const) {
    vi.setSystemTime(new Date(2026, 11, 25, 8));
    status = next;
    for (const listener of listeners) listener();
    // Lets the component take in one change before the next, so that it sees both.
    await wait(50);
  }
  await expect.element(getByText('Good morning, Ann!').first()).toBeVisible();
  await expect.element(getByText(/DECEMBER 25/)).toBeVisible();
});

test('to users with a goal the first steps have one name, on Home and where its widgets are arranged', async () => {
  testDataLayer({});
  const widgetType = 'OnboardingChecklist';
  // Both components stand under the same provider, so they get the same goal and have to arrive at
  // the same name.
  const withGoals = {
    cadenzoPropState: CadenzoPropState.ValidFetched,
    cadenzoProps: { new_user_obe_v10_6: { new_user_flow: 3 } },
    loading: false,
    translateCadenzoPartial: () => () => '',
  };
  const { getByText } = await show(
    <NavigatorContext.Provider value={new Navigator({ Home: null } as never)}>
      <CadenzoContext.Provider value={withGoals}>
        <CustomizeWidgetRow
          widgetType={widgetType}
          isShown
          isNew={false}
          onToggle={() => {}}
          onSelectNote={() => {}}
        />
        <HomeScrollViewWrapper
          enabledWidgets={[{ id: 'a', widgetType } as never]}
          background={null}
          isLoading={false}
        />
      </CadenzoContext.Provider>
    </NavigatorContext.Provider>,
  );
  // An exact match heeds capitals, which tells the row's name from the widget's title on Home.
  await expect.element(getByText('My Activity', { exact: true })).toBeVisible();
  await expect.element(getByText('MY ACTIVITY', { exact: true })).toBeVisible();
});

/**
 * The key changes with isShown, so a toggle removes the row and mounts a new one, as if it moved
 * to another group. The button that had the focus is gone then, and the new row, marked with
 * isNew, has to take the focus.
 */
function WidgetInGroups() {
  const [isShown, setIsShown] = useState(true);
  return (
    <CustomizeWidgetRow
      key={String(isShown)}
      widgetType="Notes"
      isShown={isShown}
      isNew={!isShown}
      onToggle={() => setIsShown(!isShown)}
      onSelectNote={() => {}}
    />
  );
}
test('with the keyboard, a widget can be hidden and shown again at once', async () => {
  testDataLayer({});
  const { getByRole } = await show(<WidgetInGroups />);
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(getByRole('button', { name: 'Show “Notes”' })).toHaveFocus();
});

test('recent notebooks are those in which somebody has written, and new ones', async () => {
  // The notes were updated at 10, 9, 8, 7 and 6. The second has no notebook and must not add one
  // to the list.
  const notes = ['Recipes', null, 'Recipes', 'Garden', 'Old notes'].map((id, i) => ({
    updated: 10 - i,
    parent: id && { id },
  }));
  // New is empty and was created at 8, so it is expected after Recipes, with a note from 10, and
  // before Garden, whose note is from 7. Renamed has a child but none of the listed notes, and
  // comes last.
  const made = ['Renamed', 'New', 'Garden', 'Recipes'].map((id) => ({
    id,
    created: 8,
    childrenCount: id === 'New' ? 0 : 1,
  }));
  // Its only listed note is the oldest, but it was created after all the others, which puts it
  // first.
  made.push({ id: 'Old notes', created: 2000, childrenCount: 1 });
  testDataLayer({
    Notebooks: () => ({ count: 5, list: made }),
    NotesNotInTrash: () => ({ list: notes }),
    // All have the same time of update here, so this field can't bring about the expected order.
    Notebook: ({ id }) => ({ label: id, updated: 0, childrenCount: 1, shortcut: null, shareCount: 0 }),
    NotesInParent: () => ({ list: [] }),
  });
  const { getByText } = await show(
    <NotebooksWidget title="Notebooks" widgetData={{ id: 'w' } as never} widgetIndex={1} hideDivider />,
  );
  // The next line reads the elements without waiting, so the last label has to be there first.
  await expect.element(getByText('Renamed')).toBeVisible();
  const labels = getByText(/^(Renamed|New|Garden|Recipes|Old notes)$/).elements();
  expect(labels.map(({ textContent }) => textContent)).toEqual([
    'Old notes',
    'Recipes',
    'New',
    'Garden',
    'Renamed',
  ]);
});

const none = () => {};
const shown = [{ id: 'Mine' }, { id: 'Ours' }];
test.each([
  ['notes', <HorizontalNoteList key="" notes={shown} onOpenNote={none} />],
  [
    'notebooks',
    <HorizontalNotebookList
      key=""
      notebooks={shown}
      onOpenNotebook={none}
      onCreateNew={none}
      onGoToAll={none}
    />,
  ],
])('of the %s on Home, those are marked as shared that others see besides their owner', async (_, strip) => {
  // The owner is counted too: 1 means that nobody else sees it, 2 that one other person does.
  const node = ({ id }: { id?: unknown }) => ({
    ...{ label: id, shareCount: id === 'Ours' ? 2 : 1 },
    ...{ updated: 1, created: 1, childrenCount: 1, Attributes: {} },
  });
  testDataLayer({ Note: node, Notebook: node, NotesInParent: () => ({ list: [] }) });
  const { getByRole } = await show(strip);
  // Counts the pictures within one button. Those that both entries have cancel out in the
  // difference, and the mark remains.
  const pictures = (name: RegExp) => getByRole('button', { name }).element().querySelectorAll('svg').length;
  await expect.element(getByRole('button', { name: /^Ours/ })).toBeVisible();
  await expect.poll(() => pictures(/^Ours/) - pictures(/^Mine/)).toBe(1);
});

test('a hint waits until the title that it points at is in sight, and doesn’t scroll the page there', async () => {
  // The small window makes the page long enough to scroll the title out of sight.
  await page.viewport(360, 640);
  featuresEnabled.home = true;
  onTestFinished(() => {
    featuresEnabled.home = false;
  });
  testDataLayer({
    // The hint for notes is due once the introduction has been seen and the hint itself hasn't.
    // The next hint waits for this one, so no other can take its place.
    Promotion: ({ id }) => ({ shownCount: id === 'Promotion:HomeIntroduction' ? 1 : 0 }),
  });
  const widget = (id: string, widgetType: string) => ({ id, widgetType }) as never;
  const { getByText } = await show(
    <HomeStateProvider>
      <HomeScrollViewWrapper
        enabledWidgets={[widget('a', 'Notes'), widget('b', 'Notebooks')]}
        background={null}
        isLoading={false}
        onPressIconAndFooter={() => {}}
      />
    </HomeStateProvider>,
  );
  await expect.element(getByText('NOTEBOOKS', { exact: true })).toBeVisible();
  const title = getByText('NOTES', { exact: true });
  // Climbs from the title to the nearest ancestor that scrolls, since the test has to move the
  // page itself.
  let scroller = title.element().parentElement!;
  while (getComputedStyle(scroller).overflowY !== 'auto') scroller = scroller.parentElement!;
  const hint = getByText('Tap here to see all your notes');
  // Not before the widgets are there.
  await expect
    .poll(() => {
      // The browser limits scrollTop to what the content allows, so it is set anew in each round
      // until the page is long enough for 300.
      scroller.scrollTop = 300;
      return scroller.scrollTop;
    })
    .toBe(300);
  // That something doesn't appear can't be polled for, so the hint gets time in which it could
  // have come up.
  await wait(600);
  expect(hint.query()).toBeNull();
  // What lies above may still grow.
  expect(scroller.scrollTop).toBeGreaterThanOrEqual(300);
  // Back at the top the title is in sight again, and now the same hint has to come.
  scroller.scrollTop = 0;
  await expect.element(hint).toBeVisible();
});
