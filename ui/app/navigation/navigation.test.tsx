/*
 * Drives a `Navigator` step by step and checks in a real browser what the stacks draw, where the
 * focus and the keys go, and what the tree keeps. Most tests set a host, make a route table,
 * create the navigator from the names of that table and draw both; steps then go through `open` or
 * `back`, and the checks wait for the page to follow. One test works on the tree alone and draws
 * nothing. Stores, logs and the simulated fault live at module level, so a test can change them
 * while a screen is covered, but their contents also carry over from one test to the next.
 */
import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { Text, TextInput, View } from 'react-native';
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { InFrontContext } from '../../base/back';
import { createStore } from '../../base/store';
import { testHost } from '../../base/testHost';
import { focusedPath } from '../../base/tree';
import {
  BackButton,
  CtaButton,
  DoneButton,
  KitModal,
  type Navigation,
  setHost,
  ThemeProvider,
  TraitCollectionContext,
  useBackHandler,
  useGoesOn,
  useLatest,
  useTraitCollection,
  VirtualList,
} from '../../kit';
import { wait } from '../../kit/testScreen';
import { useBar } from '../shell/useBar';
import { Navigator, useNavigationState } from './controller';
import { NavigationRoot, NavigatorLevel } from './library';
import { namesOf, type RouteTable, type Screen } from './routes';

/**
 * Names of the screens of `routes` in the order in which their `getScreen` was called. The first
 * test compares the whole list, so a test that draws `routes` ahead of it would make it fail.
 */
const mounts: string[] = [];
/**
 * Prints the parameters as JSON and uses the route's name as the test ID, so a test finds a screen
 * by its name and reads from its text what reached it.
 */
const Shown = ({ navigation: { state } }: { navigation: Navigation }) => (
  <Text testID={state.routeName}>{`${state.routeName} ${JSON.stringify(state.params ?? {})}`}</Text>
);
/**
 * Reads the title through `getParam`, which looks in the tree at the moment of the call, and shows
 * 'none' until the route has such a parameter.
 */
const Titled: Screen = ({ navigation }: { navigation: Navigation }) => {
  useBar({ title: <Text testID="title">{navigation.getParam('title', 'none')}</Text> });
  return <Shown navigation={navigation} />;
};
/**
 * The name is logged when the screen is asked for, not when it is drawn, so drawing it again adds
 * nothing to `mounts`.
 */
const asked =
  (name: string, screen: Screen = Shown) =>
  () => {
    mounts.push(name);
    return screen;
  };
/**
 * Covers three depths: Detail lies in List, List and Editor lie in Home, and Sheet lies beside
 * Home. Editor comes through a promise while the others are returned at once, so both ways of
 * loading are tried.
 */
const routes: RouteTable = {
  Home: {
    navigator: {
      routes: {
        List: { navigator: { kind: 'single', routes: { Detail: { getScreen: asked('Detail', Titled) } } } },
        Editor: { getScreen: async () => asked('Editor')(), params: { fixed: 1 } },
      },
    },
  },
  Sheet: { getScreen: asked('Sheet'), transition: 'transparent' },
};
/** These tests have routes of their own. */
const open = (navigator: Navigator, how: 'push' | 'navigate', ...route: [name: string, params?: object]) =>
  (navigator.root[how] as (...route: unknown[]) => void)(...route);
/**
 * The navigator must come from the names of the same table, because the level draws the
 * navigator's tree with these routes.
 */
const showRoutes = (navigator: Navigator, routes: RouteTable) =>
  render(
    <ThemeProvider themeName="Light">
      <NavigationRoot navigator={navigator}>
        <NavigatorLevel config={{ routes }} />
      </NavigationRoot>
    </ThemeProvider>,
  );
/**
 * The names are joined inside the selector on purpose. `useSyncExternalStore` compares results by
 * identity, and a fresh array on each read would make it draw without end, while equal strings
 * count as unchanged.
 */
const Where = () => (
  <Text testID="where">
    {useNavigationState((tree) =>
      focusedPath(tree)
        .map((route) => route.name)
        .join('/'),
    )}
  </Text>
);

// Follows one tree from its start through a change of parameters, two pushes and the steps back.
test('steps on the tree open, change and close what is drawn', async () => {
  setHost(testHost().host);
  const navigator = new Navigator(namesOf(routes));
  const { getByTestId } = await render(
    <ThemeProvider themeName="Light">
      <NavigationRoot navigator={navigator}>
        <Where />
        <NavigatorLevel config={{ routes }} />
      </NavigationRoot>
    </ThemeProvider>,
  );
  await expect.element(getByTestId('where')).toHaveTextContent('Home/List/Detail');
  await expect.element(getByTestId('title')).toHaveTextContent('none');
  // Detail is already in front, so this changes its parameters and adds no step. The last `back`
  // below relies on that: after two steps back there is nothing left.
  open(navigator, 'navigate', 'Detail', { title: 'Ideas' });
  await expect.element(getByTestId('title')).toHaveTextContent('Ideas');

  open(navigator, 'push', 'Editor', { note: 7 });
  // `fixed` comes from the route's config and `note` from the call. `at` spreads the config first,
  // which gives this order of keys and lets the caller's value win.
  await expect.element(getByTestId('Editor')).toHaveTextContent('Editor {"fixed":1,"note":7}');
  open(navigator, 'push', 'Sheet');
  await expect.element(getByTestId('where')).toHaveTextContent('Sheet');
  // The editor shows wherever the sheet draws nothing.
  const under = getByTestId('Editor').element();
  await expect.element(getByTestId('Sheet')).toBeVisible();
  // Climbs from the sheet to the first element that also contains the editor. Each element on the
  // way lies over the editor, so a single one with a background would hide it.
  for (let part = getByTestId('Sheet').element(); !part.contains(under); part = part.parentElement!)
    expect(getComputedStyle(part).backgroundColor).toBe('rgba(0, 0, 0, 0)');
  // Both steps run without a wait between them. This works because each one puts its result into
  // the tree before it returns: the first removes Sheet, the second Editor.
  expect([navigator.back(), navigator.back()]).toEqual([true, true]);
  await expect.element(getByTestId('where')).toHaveTextContent('Home/List/Detail');
  await expect.element(getByTestId('Editor')).not.toBeInTheDocument();
  expect(navigator.back()).toBe(false);
  // Each screen was asked for once, in the order of opening, although the editor was drawn under
  // the sheet and uncovered again.
  expect(mounts).toEqual(['Detail', 'Editor', 'Sheet']);
});

/**
 * Sets its own title as it appears. A new `navigation` is made when the parameters change, so an
 * effect that depended on it would run again after its own change; the ref from `useLatest` avoids
 * that.
 */
const Named: Screen = ({ navigation }: { navigation: Navigation }) => {
  const latest = useLatest(navigation);
  useEffect(() => latest.current.setParams({ title: 'Ideas' }), [latest]);
  return <Titled navigation={navigation} />;
};
// Pushing Card opens two routes at once, the card and Inner within it. The title is set by the
// inner one while its level has only just appeared, and must still reach the bar.
test('a bar shows what its screen tells it right at its beginning', async () => {
  setHost(testHost().host);
  const card = { navigator: { routes: { Inner: { getScreen: () => Named } } } };
  const table: RouteTable = { List: { getScreen: () => Shown }, Card: card };
  const navigator = new Navigator(namesOf(table));
  const { getByTestId } = await showRoutes(navigator, table);
  await expect.element(getByTestId('List')).toBeVisible();
  open(navigator, 'push', 'Card');
  await expect.element(getByTestId('title')).toHaveTextContent('Ideas');
});

/**
 * `onPress` closes over `count`, so the bar has to take the new button after each drawing. With
 * the first button kept, a second press would set 1 again and the title would stay at 'Count 1'.
 */
const Counting: Screen = () => {
  const [count, setCount] = useState(0);
  useBar({
    title: `Count ${count}`,
    leading: 'cancel',
    buttons: <DoneButton disabled={count > 1} onPress={() => setCount(count + 1)} />,
  });
  return <Text testID="content">{count}</Text>;
};
/**
 * With null the screen has no bar, which the test sees as a frame without a heading.
 */
const Bare: Screen = () => {
  useBar(null);
  return <Text testID="content">Bare</Text>;
};
test('a bar is there with its screen from the first moment on, and follows what the screen says', async () => {
  setHost(testHost().host);
  const table: RouteTable = {
    List: { getScreen: () => Shown },
    Counting: { getScreen: () => Counting },
    Bare: { getScreen: () => Bare },
  };
  const navigator = new Navigator(namesOf(table));
  const { getByRole, getByTestId } = await showRoutes(navigator, table);
  await expect.element(getByTestId('List')).toBeVisible();
  /** What the opened screen and its bar say whenever the browser could paint. */
  const seen = new Set<string>();
  // The browser calls this after a batch of changes and before it paints, so a moment in which the
  // bar and the content disagree is caught even if it lasts a single frame.
  const observer = new MutationObserver(() => {
    const content = document.querySelector('[data-testid=content]');
    // Looks for the heading within the frame of this screen, the closest group. A search of the
    // whole page could find the heading of the list that is still drawn below.
    const bar = content?.closest('[role=group]')?.querySelector('h1, h2, [role=heading]');
    if (content) seen.add(`${bar?.textContent ?? 'No bar'}: ${content.textContent}`);
  });
  // `characterData` is needed because React changes the text of an existing node in place when the
  // count goes up.
  observer.observe(document.body, { subtree: true, childList: true, characterData: true });
  onTestFinished(() => observer.disconnect());

  open(navigator, 'push', 'Counting');
  await expect.element(getByRole('heading', { name: 'Count 0' })).toBeVisible();
  const done = getByRole('button', { name: 'Done' });
  const press = (button: typeof done) => (button.element() as HTMLElement).click();
  press(done);
  await expect.element(getByRole('heading', { name: 'Count 1' })).toBeVisible();
  await wait(400);
  press(done);
  await expect.element(getByRole('heading', { name: 'Count 2' })).toBeVisible();
  await expect.element(done).toBeDisabled();
  press(getByRole('button', { name: 'Close current screen' }));
  // Counting has to be gone before Bare opens. Both use the test ID 'content', and the observer
  // takes the first match in the page.
  await expect.element(getByTestId('content')).not.toBeInTheDocument();
  open(navigator, 'push', 'Bare');
  await expect.element(getByTestId('content')).toBeVisible();
  // A set keeps the order of insertion, so this is the full sequence of states. A bar that came
  // late would add an entry such as 'No bar: 0', and one that lagged would add 'Count 0: 1'.
  expect([...seen]).toEqual(['Count 0: 0', 'Count 1: 1', 'Count 2: 2', 'No bar: Bare']);
});

/**
 * Hands the bar a back button of its own, whereas Titled leaves that to the bar. The two must end
 * up in the same place.
 */
const LeavingItsOwnWay: Screen = ({ navigation }: { navigation: Navigation }) => {
  useBar({ leading: <BackButton onPress={() => navigation.pop()} /> });
  return <Shown navigation={navigation} />;
};
test('the way back stands in the same place on each screen', async () => {
  setHost(testHost().host);
  const table: RouteTable = {
    List: { getScreen: () => Shown },
    Titled: { getScreen: () => Titled },
    Leaving: { getScreen: () => LeavingItsOwnWay },
  };
  const navigator = new Navigator(namesOf(table));
  const { getByRole, getByTestId } = await showRoutes(navigator, table);
  const places: number[] = [];
  for (const name of ['Titled', 'Leaving']) {
    open(navigator, 'push', name);
    await expect.element(getByTestId(name)).toBeVisible();
    // The screen slides in from the right, so its button's left edge is measured after time for it
    // to come to rest.
    await wait(400);
    places.push(
      getByRole('button', { name: 'Return to previous screen' }).element().getBoundingClientRect().left,
    );
    navigator.back();
    // The next round looks for a button with the same name, so this screen must have left the page
    // first.
    await expect.element(getByTestId(name)).not.toBeInTheDocument();
  }
  expect(places[1]).toBe(places[0]);
});

const saved: string[] = [];
const Writing: Screen = () => {
  useBackHandler(true, () => saved.push('saved'));
  return <Text>Writing</Text>;
};
// The first step back happens with Search on top and must go to the navigator, leaving `saved`
// empty. The second finds Note uncovered, and its handler takes it.
test('a step back is never taken by a screen that another one covers', async () => {
  const { host, goBack } = testHost();
  setHost(host);
  const table: RouteTable = { Note: { getScreen: () => Writing }, Search: { getScreen: () => Shown } };
  const navigator = new Navigator(namesOf(table));
  // Joins the navigator to the host's steps back. Without it nothing would close Search.
  host.back.addHandler(() => navigator.back());
  const { getByTestId, getByText } = await showRoutes(navigator, table);
  await expect.element(getByText('Writing')).toBeVisible();
  open(navigator, 'push', 'Search');
  await expect.element(getByTestId('Search')).toBeVisible();
  goBack();
  await expect.element(getByTestId('Search')).not.toBeInTheDocument();
  expect(saved).toEqual([]);
  goBack();
  expect(saved).toEqual(['saved']);
});

// 'Row' lies inside the list and 'New' outside all screens. 'New' comes second, so a 'Row' still
// remembered from the first round would show up as the wrong focus.
test('whoever comes back finds the focus on what opened the other screen, never on what did so before', async () => {
  setHost(testHost().host);
  // Uses `navigator` before its declaration, which is fine because the function first runs when a
  // button is pressed.
  const openNote = () => open(navigator, 'push', 'Note');
  const list = () => <CtaButton text="Row" onPress={openNote} />;
  const table: RouteTable = { List: { getScreen: () => list }, Note: { getScreen: () => Shown } };
  const navigator = new Navigator(namesOf(table));
  const { getByTestId, getByText } = await render(
    <ThemeProvider themeName="Light">
      <NavigationRoot navigator={navigator}>
        <NavigatorLevel config={{ routes: table }} />
        <CtaButton text="New" onPress={openNote} />
      </NavigationRoot>
    </ThemeProvider>,
  );
  const focused = () => document.activeElement?.textContent;
  for (const opener of ['Row', 'New']) {
    const button = getByText(opener).element().closest('button')!;
    button.focus();
    button.click();
    await expect.poll(focused).toContain('Note');
    await expect.element(getByText('Row')).not.toBeVisible();
    // As on a soft keyboard, which needs no ring around what has the focus.
    await userEvent.keyboard('{Enter}');
    navigator.back();
    await expect.element(getByTestId('Note')).not.toBeInTheDocument();
    // The list may take the focus for some frames after it was uncovered.
    await expect.element(getByText('Row')).toBeVisible();
    // Lets a dozen frames pass, so that a focus which moves late is noticed and the check doesn't
    // succeed just because it came early.
    for (let frame = 0; frame < 12; frame++) await new Promise(requestAnimationFrame);
    expect(focused()).toBe(opener);
    // After a key press, browsers usually draw a ring around what a script focuses. The returned
    // focus must not have one.
    expect(document.activeElement!.matches(':focus-visible')).toBe(false);
  }
});

test('keys stay on a screen, and never reach the sheet that it covers', async () => {
  setHost(testHost().host);
  const getScreen = (text: string) => () => () => <CtaButton text={text} onPress={() => {}} />;
  const table: RouteTable = {
    List: { getScreen: getScreen('List') },
    Sheet: { getScreen: getScreen('Sheet'), transition: 'transparent' },
    Screen: { getScreen: getScreen('Screen') },
  };
  const navigator = new Navigator(namesOf(table));
  const { getByText } = await showRoutes(navigator, table);
  // Presses Tab eight times and collects the buttons that were reached. Buttons with a label of
  // their own are skipped, and the result is in the order of the table, not of the key presses.
  const reached = async () => {
    const found = new Set<string | null | undefined>();
    for (let i = 0; i < 8; i++) {
      await userEvent.keyboard('{Tab}');
      found.add(document.activeElement?.closest('button:not([aria-label])')?.textContent);
    }
    return Object.keys(table).filter((name) => found.has(name));
  };
  for (const name of ['Sheet', 'Screen']) {
    open(navigator, 'push', name);
    await expect.element(getByText(name)).toBeVisible();
  }
  // List and Sheet both lie under an opaque screen here, which makes them inert, so neither may be
  // found.
  await expect.poll(reached).toEqual(['Screen']);
  navigator.back();
  await expect.element(getByText('Screen')).not.toBeInTheDocument();
  // Checks for 'Sheet' among others, not for it alone: a transparent screen doesn't make what lies
  // under it inert, so List may be reached as well.
  expect(await reached()).toContain('Sheet');
});

/**
 * Lies outside the component so that the test can remove a row while the list is covered.
 */
const rows = createStore(['First', 'Second', 'Third']);
/**
 * The name of a row is also its key, so 'Third' stays the same row when 'Second' above it is
 * removed.
 */
const Rows = ({ navigation }: { navigation: Navigation }) => (
  <VirtualList
    data={rows.use()}
    keyOf={String}
    rowHeight={80}
    renderItem={(name) => <CtaButton text={name} onPress={() => navigation.push('Note' as never)} />}
  />
);
test('the focus is on the next row when the one that opened a screen was removed there', async () => {
  setHost(testHost().host);
  const table: RouteTable = { List: { getScreen: () => Rows }, Note: { getScreen: () => Shown } };
  const navigator = new Navigator(namesOf(table));
  const { getByText } = await showRoutes(navigator, table);
  const focused = () => document.activeElement?.textContent;
  await expect.element(getByText('Second')).toBeVisible();
  const button = getByText('Second').element().closest('button')!;
  button.focus();
  button.click();
  await expect.poll(focused).toContain('Note');
  rows.set(['First', 'Third']);
  await expect.element(getByText('Second')).not.toBeInTheDocument();
  navigator.back();
  // 'Third' now stands at index 1, where 'Second' was when it opened the note.
  await expect.poll(focused).toBe('Third');
});

const many = createStore(Array.from({ length: 200 }, (_, i) => `Row ${i}`));
/**
 * At 80 pixels a row, a height of 400 leaves room for no more than five rows. The field has no
 * state in React, so its text survives only if the element itself is kept.
 */
const Long = () => (
  <View style={{ height: 400 }}>
    <input aria-label="Find" />
    <VirtualList
      testID="list"
      data={many.use()}
      keyOf={String}
      rowHeight={80}
      renderItem={(name) => <Text>{name}</Text>}
    />
  </View>
);
// The list may drop its rows and must find its place again, while the form must keep its very
// element, since its text is held nowhere else.
test('a list far below others isn’t drawn, but comes back as it was, and a form stays', async () => {
  setHost(testHost().host);
  const table: RouteTable = {
    Form: { getScreen: () => () => <input aria-label="Message" /> },
    List: { getScreen: () => Long },
    Note: { getScreen: () => Shown },
  };
  const navigator = new Navigator(namesOf(table));
  const { getByTestId, getByLabelText, getByText } = await showRoutes(navigator, table);
  await getByLabelText('Message').fill('Dear Ben');
  open(navigator, 'push', 'List');
  await getByLabelText('Find').fill('tide');
  // 8000 / 80 = 100, so this puts Row 100 at the top.
  getByTestId('list').element().scrollTop = 8000;
  await expect.element(getByText('Row 100')).toBeVisible();
  // Six is the smallest number that counts: `useIsFarBelow` asks for more than five screens above.
  // With five pushes the list would still be drawn.
  for (let i = 0; i < 6; i++) open(navigator, 'push', 'Note');
  await expect.element(getByTestId('list')).not.toBeInTheDocument();
  for (let i = 0; i < 6; i++) navigator.back();
  await expect.element(getByText('Row 100')).toBeVisible();
  await expect.poll(() => getByTestId('list').element().scrollTop).toBe(8000);
  await expect.element(getByLabelText('Find')).toHaveValue('tide');

  // Nor does it stay empty if it was too short for its place when it came back.
  for (let i = 0; i < 6; i++) open(navigator, 'push', 'Note');
  await expect.element(getByTestId('list')).not.toBeInTheDocument();
  // Kept so that the store gets its 200 rows back, which the next test needs too.
  const all = many.get();
  // Two rows take 160 pixels, far too little for the old position of 8000, so the list can't
  // return to where it was.
  many.set(all.slice(0, 2));
  // The steps back bring the list to the front with just two rows. The others follow afterwards,
  // and Row 2 must then appear without a scroll by the user.
  for (let i = 0; i < 6; i++) navigator.back();
  await expect.element(getByText('Row 1', { exact: true })).toBeVisible();
  await wait(100);
  many.set(all);
  await expect.element(getByText('Row 2', { exact: true })).toBeVisible();
  navigator.back();
  // Seven screens lay over the form at times. `ScreenFrame` keeps what it has once drawn mounted,
  // so the typed text is still there.
  await expect.element(getByLabelText('Message')).toHaveValue('Dear Ben');
});

// Tries both sides of the limit of five: below one screen the list stays drawn but hidden, below
// six it is taken out.
test.each([1, 6])(
  'a list below %i screens comes back to the same rows, whatever came above',
  async (count) => {
    setHost(testHost().host);
    const table: RouteTable = { List: { getScreen: () => Long }, Note: { getScreen: () => Shown } };
    const navigator = new Navigator(namesOf(table));
    const { getByTestId, getByText } = await showRoutes(navigator, table);
    await expect.element(getByText('Row 1', { exact: true })).toBeVisible();
    getByTestId('list').element().scrollTop = 8000;
    await expect.element(getByText('Row 100')).toBeVisible();
    for (let i = 0; i < count; i++) open(navigator, 'push', 'Note');
    // Zero covers both cases: a hidden list has no height, and one that was taken out isn't found
    // at all.
    await expect.poll(() => getByTestId('list').query()?.clientHeight || 0).toBe(0);
    // Adds a row above the visible ones while the list is covered. The store isn't reset, so the
    // second run starts with 'New 1' on top; at 8000 it then has Row 99 first and Row 100 just
    // below.
    many.set([`New ${count}`, ...many.get()]);
    // Firefox first reports where the list was when it was covered.
    const changes = new MutationObserver(
      () => void getByTestId('list').query()?.dispatchEvent(new Event('scroll')),
    );
    // Sends the list a scroll event at each change of an attribute in the page, so also while it
    // is being uncovered and may not be back in its place.
    changes.observe(document.body, { attributes: true, subtree: true });
    onTestFinished(() => changes.disconnect());
    for (let i = 0; i < count; i++) navigator.back();
    // One new row of 80 pixels above moves the same rows from 8000 to 8080.
    await expect.poll(() => getByTestId('list').element().scrollTop).toBe(8080);
  },
);

/**
 * 'Leave' removes the whole screen while `isAsking` is still true, so the question isn't closed
 * first but disappears together with its screen.
 */
const Asking = ({ navigation }: { navigation: Navigation }) => {
  const [isAsking, setIsAsking] = useState(false);
  return (
    <>
      <CtaButton text="Ask" onPress={() => setIsAsking(true)} />
      {isAsking && (
        <KitModal>
          <CtaButton text="Leave" onPress={() => navigation.pop()} />
        </KitModal>
      )}
    </>
  );
};
const before: (string | null | undefined)[] = [];
/**
 * Notes which element has the focus at the moment when the text is told to go on. `InFrontContext`
 * is false while Search covers this screen.
 */
const Resuming: Screen = () => {
  const view = useRef<View>(null);
  useGoesOn(view, useContext(InFrontContext), () => before.push(document.activeElement?.textContent));
  return (
    <View ref={view}>
      <input aria-label="Text" />
      <Text>Tide</Text>
    </View>
  );
};
test('a text to which the user returns takes the focus after its screen, which would take it away again', async () => {
  setHost(testHost().host);
  const table: RouteTable = { Note: { getScreen: () => Resuming }, Search: { getScreen: () => Shown } };
  const navigator = new Navigator(namesOf(table));
  const { getByLabelText, getByTestId } = await showRoutes(navigator, table);
  (getByLabelText('Text').element() as HTMLElement).focus();
  open(navigator, 'push', 'Search');
  await expect.element(getByTestId('Search')).toBeVisible();
  navigator.back();
  // The focus must be on something that contains 'Tide' but not 'Search', which rules out the body
  // while both screens are in the page. One entry means that the callback ran once, for the return
  // and not for the first appearance.
  await expect.poll(() => before).toEqual([expect.stringMatching(/^(?!.*Search).*Tide/)]);
});

test('a question that goes with its screen gives the focus to the one that is back', async () => {
  setHost(testHost().host);
  const list = () => <CtaButton text="Row" onPress={() => open(navigator, 'push', 'Note')} />;
  const table: RouteTable = { List: { getScreen: () => list }, Note: { getScreen: () => Asking } };
  const navigator = new Navigator(namesOf(table));
  const { getByText } = await showRoutes(navigator, table);
  // Each button brings up the next: Row opens the note, Ask the question, and Leave removes both.
  for (const name of ['Row', 'Ask', 'Leave']) {
    await expect.element(getByText(name)).toBeVisible();
    const button = getByText(name).element().closest('button')!;
    // A click from a script doesn't move the focus as a user's click can, so it is set by hand.
    button.focus();
    button.click();
  }
  await expect.element(getByText('Leave')).not.toBeInTheDocument();
  await expect.poll(() => document.activeElement?.textContent).toBe('Row');
});

test('the focus goes on to the screen that takes the place of the one that had it', async () => {
  setHost(testHost().host);
  const form = () => <input aria-label="Name" />;
  const table: RouteTable = {
    List: { getScreen: () => Shown },
    Form: { getScreen: () => form },
    Note: { getScreen: () => Shown },
  };
  const navigator = new Navigator(namesOf(table));
  const { getByLabelText } = await showRoutes(navigator, table);
  open(navigator, 'push', 'Form');
  await expect.element(getByLabelText('Name')).toBeVisible();
  (getByLabelText('Name').element() as HTMLElement).focus();
  navigator.back();
  // Follows the step back at once, so the form may still be in the page, with the focus in its
  // field, when the note arrives.
  open(navigator, 'push', 'Note');
  await expect.poll(() => document.activeElement?.textContent).toMatch(/^Note/);
});

test('a kept tree is drawn as it was', async () => {
  setHost(testHost().host);
  const before = new Navigator(namesOf(routes));
  // This navigator is never drawn. It has no `show`, so the step only changes its own tree.
  open(before, 'push', 'Editor', { note: 7 });
  // The detour through JSON shows that the tree is plain data and loses nothing that matters when
  // it is stored as text.
  const kept = JSON.parse(JSON.stringify(before.state));
  const navigator = new Navigator(namesOf(routes), kept);
  const { getByTestId } = await showRoutes(navigator, routes);
  await expect.element(getByTestId('Editor')).toHaveTextContent('"note":7');
  // The kept tree also holds what lies below the editor, so a step back leads to Detail.
  navigator.back();
  await expect.element(getByTestId('Detail')).toBeVisible();
});

test('a screen that is shown again knows what it learnt after it was left', () => {
  const navigator = new Navigator(namesOf(routes));
  const top = () => focusedPath(navigator.state).at(-1)!;
  open(navigator, 'push', 'Editor', { isNew: true });
  // This navigation is tied to the route's key, so it can still be used after the route has left
  // the tree.
  const editor = navigator.at(top());
  // The path changes from Home/Editor to Home/List/Detail. The two part at depth 1, where List was
  // already in the tree, so Editor is remembered together with the key of List.
  editor.pop();
  // The route is gone, so the tree stays as it is and the parameter goes into the remembered copy,
  // which `forward` then opens.
  editor.setParams({ note: 7 });
  expect(navigator.forward()).toBe(true);
  expect(top()).toMatchObject({ name: 'Editor', params: { isNew: true, note: 7 } });
  // Its way back is lost with the browser's own.
  navigator.back();
  // The step back has just remembered the editor again; this empties the list, so `forward` has
  // nothing to open.
  navigator.backHandler.forget?.();
  expect(navigator.forward()).toBe(false);
});

/**
 * Holds on to the navigation of its first drawing. Its steps look the route up by key each time,
 * so it still works after newer ones were made.
 */
const Setting: Screen = ({ navigation }: { navigation: Navigation }) => {
  const start = useRef(navigation).current;
  useEffect(() => start.setParams({ isScrolled: false }), [start]);
  return <Shown navigation={navigation} />;
};
test('what a screen sets as it appears is drawn', async () => {
  setHost(testHost().host);
  const own: RouteTable = { List: { getScreen: () => Setting } };
  // The kept value is the opposite of what the screen sets, so the text shows which of the two was
  // drawn.
  const kept = { routes: [{ key: 'a', name: 'List', params: { isScrolled: true } }] };
  const { getByTestId } = await showRoutes(new Navigator(namesOf(own), kept), own);
  await expect.element(getByTestId('List')).toHaveTextContent('List {"isScrolled":false}');
});

// Two levels change as they appear: the list sets `isScrolled` on Detail, and the split view sets
// `isSplitMounted` on List through `getParent`. If one step overwrote the other, its value would
// be undefined here.
test('what a list and its route set as they appear is kept, also in one that is opened later', async () => {
  setHost(testHost().host);
  const panes = { master: () => Setting, detail: () => Shown };
  const table: RouteTable = { List: { navigator: { kind: 'single', routes: { Detail: { panes } } } } };
  const navigator = new Navigator(namesOf(table));
  await showRoutes(navigator, table);
  const kept = () =>
    navigator.state.routes.map(({ params, state }) => [
      params?.isSplitMounted,
      state?.routes[0]?.params?.isScrolled,
    ]);
  await expect.poll(kept).toEqual([[false, false]]);
  // Adds a second List with a Detail of its own, whose parameters must arrive without disturbing
  // those of the first.
  open(navigator, 'push', 'List');
  await expect.poll(kept).toEqual([
    [false, false],
    [false, false],
  ]);
});

/**
 * Replaces one trait and passes on the rest, so what is drawn inside takes the window to be wide,
 * whatever its real width.
 */
const Wide = ({ children }: { children: ReactNode }) => {
  const traitCollection = { ...useTraitCollection(), isHorizontalSizeCompact: false };
  return (
    <TraitCollectionContext.Provider value={{ traitCollection }}>{children}</TraitCollectionContext.Provider>
  );
};
test('the list takes no keys from who types beside it when a sheet closes', async () => {
  setHost(testHost().host);
  const panes = { master: () => Shown, detail: () => () => <TextInput testID="field" /> };
  const table: RouteTable = { List: { panes }, Sheet: { getScreen: () => Shown, transition: 'transparent' } };
  const navigator = new Navigator(namesOf(table));
  const { getByTestId } = await render(
    <ThemeProvider themeName="Light">
      <Wide>
        <NavigationRoot navigator={navigator}>
          <NavigatorLevel config={{ routes: table }} />
        </NavigationRoot>
      </Wide>
    </ThemeProvider>,
  );
  await expect.element(getByTestId('field')).toBeVisible();
  open(navigator, 'push', 'Sheet');
  await expect.element(getByTestId('Sheet')).toBeVisible();
  const field = getByTestId('field').element() as HTMLElement;
  // Possible while the sheet is open, since a transparent screen doesn't make what lies under it
  // inert.
  field.focus();
  navigator.back();
  await expect.element(getByTestId('Sheet')).not.toBeInTheDocument();
  // When the sheet closes, the list's frame counts as focused again and may ask for the focus. The
  // wait gives a late request time to show.
  await wait(300);
  expect(document.activeElement).toBe(field);
});

/**
 * Read anew at each fetch and each drawing, so the test can change the kind of failure between two
 * tries.
 */
let fault: 'fetching' | 'drawing' | undefined;
let timesDrawn = 0;
const Broken: Screen = () => {
  timesDrawn++;
  if (fault) throw new Error(`It fails while ${fault}`);
  return <Text>Here at last</Text>;
};
/**
 * `fault` is checked after the wait, so it must keep its value until the fetch has ended. One and
 * the same function serves all tries, because `FailedScreen` forgets a loaded screen by its
 * `getScreen`.
 */
const fetchBroken = async () => {
  await wait(20);
  if (fault === 'fetching') throw new Error('No network');
  return Broken;
};
test('a screen that fails leaves the others as they are, and is fetched and drawn anew when asked', async () => {
  setHost(testHost().host);
  const table: RouteTable = { List: { getScreen: () => Shown }, Broken: { getScreen: fetchBroken } };
  const navigator = new Navigator(namesOf(table));
  const { getByTestId, getByText, getByRole } = await showRoutes(navigator, table);
  // React tells of a failure that was over when it drew once more; that is what is tried here.
  const forgive = (event: ErrorEvent) => {
    if (event.message.includes('React was able to recover')) event.stopImmediatePropagation();
  };
  // Listens in the capture phase, so that it comes before ordinary listeners on the window and can
  // keep the event from them.
  window.addEventListener('error', forgive, true);
  onTestFinished(() => window.removeEventListener('error', forgive, true));
  const failure = getByText('Your notes are safe.');
  const press = (name: string) => (getByRole('button', { name }).element() as HTMLElement).click();
  fault = 'fetching';
  open(navigator, 'push', 'Broken');
  await expect.element(failure).toBeInTheDocument();
  // The failed screen draws a header of its own, so the way back works even though the screen
  // never arrived.
  press('Return to previous screen');
  await expect.element(failure).not.toBeInTheDocument();
  await expect.element(getByTestId('List')).toBeVisible();

  open(navigator, 'push', 'Broken');
  await expect.element(failure).toBeInTheDocument();
  // From here on the fetch succeeds and the drawing throws, so the next try fails at the later
  // stage.
  fault = 'drawing';
  press('Try again');
  // React draws what failed once more before it gives up, and would find it whole by then.
  const hasGivenUp = async () => {
    // Two equal counts 200 ms apart mean that drawing has stopped. More than one drawing is asked
    // for, so that the time before the first attempts doesn't pass for the end.
    const times = timesDrawn;
    await wait(200);
    return times > 1 && times === timesDrawn;
  };
  await expect.poll(hasGivenUp).toBe(true);
  await expect.element(failure).toBeInTheDocument();
  fault = undefined;
  press('Try again');
  await expect.element(getByText('Here at last')).toBeInTheDocument();
});
