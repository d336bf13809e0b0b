/*
 * Mounts parts of the app's shell in a real browser, over a host and a data layer that the tests
 * control, and checks what a user would see, press or focus. Tests that render first call
 * `device()`, since the components read the host it installs. The sync tests keep the state in a
 * plain object that the resolver copies: they change the object, then call `layer.push()` to
 * deliver it. The drawer tests share one `Navigator` with the tree, so its `drawer` value can be
 * both set and read from outside. A few tests call plain functions and render nothing.
 */
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { applyTelemetryDestination } from '../../core/telemetry';
import { testHost } from '../base/testHost';
import { menuActions } from '../create/SplitNoteMenu';
import { destroyWatcherCache, GlobalPreferencesProvider } from '../data';
import { testDataLayer } from '../data/testDataLayer';
import { CtaButton, setHost, ThemeProvider } from '../kit';
import { drag, wait } from '../kit/testScreen';
import { CadenzoProvider, mergeProps, translateCadenzoPartial } from './Cadenzo';
import { Drawer } from './Drawer';
import { LoadingScreen, LoadingScreenUI } from './LoadingScreen';
import { Navigator } from './navigation/controller';
import { NavigationRoot } from './navigation/library';
import { SyncProgressProvider, SyncStateProvider } from './SyncProgress';
import { SplashScreen } from './shell/Splash';

// Otherwise a sync state watched in one test could still be there when the next one mounts its
// providers.
beforeEach(destroyWatcherCache);

/**
 * Installs a host whose key-value store is a new, empty map, so preferences written by one test
 * don't reach the next. The result also carries `goBack`, with which a test plays the device's
 * step back.
 */
const device = () => {
  const steered = testHost();
  const stored = new Map<string, string>();
  Object.assign(steered.host, {
    keepScreenOn() {},
    splash: { hide() {} },
    keyValue: {
      getItem: async (key: string) => stored.get(key) ?? null,
      setItem: async (key: string, text: string) => void stored.set(key, text),
    },
  });
  setHost(steered.host);
  return steered;
};

test('the logo stays where it is when the progress appears below it', async () => {
  device();
  const topOf = async (screen: ReactNode) => {
    const { container, unmount } = await render(
      <ThemeProvider themeName="Light">
        <View style={{ height: 700 }}>{screen}</View>
      </ThemeProvider>,
    );
    // Has to be read before unmounting: a detached element measures 0, and the comparison would
    // then hold for any two screens.
    const { top } = container.querySelector('svg')!.getBoundingClientRect();
    await unmount();
    return top;
  };
  const progress = <LoadingScreenUI percentage={20} syncProgressType="INITIAL_DOWNSYNC" />;
  expect(await topOf(progress)).toBe(await topOf(<SplashScreen />));
});

test('the app opens at exactly 100 percent, without the experiments if they don’t come', async () => {
  device();
  // The label rounds 99.6 to 100 while the app must stay closed, so the test fails if the opening
  // is decided by the rounded number.
  const sync = { progressPercent: 99.6, backgroundProgressPercent: 0, syncProgressType: 'INITIAL_DOWNSYNC' };
  const layer = testDataLayer({
    SyncState: () => ({ ...sync, adaptiveDownsyncType: 'LIMITED_DOWNSYNC' }),
    // Makes the query for the user fail, so the screen has to open without an answer to it.
    me: () => {
      throw new Error('not now');
    },
  });
  const screen = await render(
    <ThemeProvider themeName="Light">
      <GlobalPreferencesProvider>
        <SyncProgressProvider>
          <SyncStateProvider>
            <CadenzoProvider>
              <LoadingScreen userID="1">
                <Text>Inside</Text>
              </LoadingScreen>
            </CadenzoProvider>
          </SyncStateProvider>
        </SyncProgressProvider>
      </GlobalPreferencesProvider>
    </ThemeProvider>,
  );
  await expect.element(screen.getByText('100%')).toBeVisible();
  // A negative check passes at once, so an app that opens too early needs this time to show
  // itself.
  await wait(300);
  await expect.element(screen.getByText('Inside')).not.toBeInTheDocument();
  sync.progressPercent = 100;
  await layer.push();
  await expect.element(screen.getByText('Inside')).toBeVisible();
});

test('a first download tells of its beginning, its second phase and its end', async () => {
  device();
  const told: unknown[] = [];
  // The returned function takes the destination away again, even when an expectation fails before
  // the end.
  onTestFinished(applyTelemetryDestination({ recordEvent: ({ action }) => void told.push(action) }));
  const sync = { progressPercent: 0, backgroundProgressPercent: 0, syncProgressType: 'INITIAL_DOWNSYNC' };
  const layer = testDataLayer({ SyncState: () => ({ ...sync, adaptiveDownsyncType: 'LIMITED_DOWNSYNC' }) });
  await render(<SyncProgressProvider>{null}</SyncProgressProvider>);
  // The start has to be told before the state changes below, or the first push could overtake it.
  await expect.poll(() => told).toEqual(['start-sync']);
  // The main progress is complete from the first round on and only the background one moves: 0,
  // 50, 100. Three pushes may add just two events, so one of them has to pass without a report.
  for (const backgroundProgressPercent of [0, 50, 100]) {
    Object.assign(sync, { progressPercent: 100, backgroundProgressPercent, syncProgressType: 'NONE' });
    await layer.push();
    await wait(50);
  }
  expect(told).toEqual(['start-sync', 'start-sync-phase-two', 'end-sync']);
});

// Each row holds a name, the service's reply as text, the branches switched on by hand, and the
// expected `show_new_default_button`. In the last row both branches set the same property, and the
// one further back in the list decides.
test.each<[string, string | undefined, string[], unknown]>([
  ['a broken reply leaves the defaults', 'not json', [], false],
  [
    'the service decides',
    '{"props":{"halcyon_props":{"create_button_default_v10_6":{"show_new_default_button":true}}}}',
    [],
    true,
  ],
  [
    'a branch switched on by hand wins',
    '{"props":{"halcyon_props":{}}}',
    ['creation_button_customization_default'],
    true,
  ],
  [
    'the later branch wins',
    '{}',
    ['creation_button_customization_default', 'creation_button_customization_control'],
    false,
  ],
])('experiment properties: %s', (_, reply, overrides, expected) => {
  const group = mergeProps(reply, overrides)?.create_button_default_v10_6 as Record<string, unknown>;
  expect(group.show_new_default_button).toBe(expected);
  // The second row's reply names only `show_new_default_button`, so this shows that a reply is
  // laid over the defaults and doesn't replace the whole group.
  expect(group.show_create_button_settings).toBeDefined();
});
test('an experiment’s own text counts unless it says to ignore it', () => {
  // `c` has no entry at all and gives the same empty text as the ignored `b`, so a caller needs
  // just one check before using its own wording.
  const text = translateCadenzoPartial({ a: { l10n_value: 'Own' }, b: { l10n_value: '_IGNORE_' } });
  expect([text('a'), text('b'), text('c')]).toEqual(['Own', '', '']);
});

test('the menu offers the user’s own choice, an empty one the usual, and only what the device can do', () => {
  const all = () => true;
  expect(menuActions([], all)).toEqual([9, 4, 7, 6, 3, 10, 0]);
  // The 11 is dropped although the check allows everything, and the rest keep the user's order.
  expect(menuActions([11, 2, 0], all)).toEqual([2, 0]);
  // Without a check for the device's abilities, these three must still be offered.
  expect(menuActions([])).toEqual(expect.arrayContaining([3, 10, 0]));
});

test('the drawer follows the finger from the edge, and a step back closes it', async () => {
  const { goBack } = device();
  const navigator = new Navigator({ Home: null });
  const { getByTestId } = await render(
    <ThemeProvider themeName="Light">
      <NavigationRoot navigator={navigator}>
        <View style={{ width: 390, height: 800 }} testID="app">
          <Drawer Content={() => <Text>Menu</Text>}>
            <Text testID="middle" style={{ marginLeft: 150 }}>
              Main
            </Text>
          </Drawer>
        </View>
      </NavigationRoot>
    </ThemeProvider>,
  );
  const main = getByTestId('app').element().firstElementChild!;
  // The finger gets to 50 of 390 and rests there for the last three points, so it has neither the
  // distance nor the speed to open the drawer.
  await drag(
    main,
    [20, 30, 40, 50, 50, 50].map((x) => [x, 0] as const),
    60,
  );
  await wait(250);
  expect(navigator.drawer.get()).toBe(false);
  // From the middle of the screen a swipe is meant for what lies there.
  await drag(getByTestId('middle').element(), [
    [20, 0],
    [120, 0],
    [230, 0],
  ]);
  expect(navigator.drawer.get()).toBe(false);
  // Starts at the edge again but ends at 250, past the middle of the 390, so the drawer stays
  // open.
  await drag(main, [
    [10, 0],
    [20, 0],
    [120, 0],
    [250, 0],
  ]);
  expect(navigator.drawer.get()).toBe(true);
  // `true` means that the step back was used up here. The drawer's value changes within the call,
  // so the next line needn't wait.
  expect(goBack()).toBe(true);
  expect(navigator.drawer.get()).toBe(false);
});

test('a second tap on the menu’s button doesn’t press what has slid under the finger', async () => {
  device();
  const navigator = new Navigator({ Home: null });
  const pressed: string[] = [];
  const { getByText } = await render(
    <ThemeProvider themeName="Light">
      <NavigationRoot navigator={navigator}>
        <Drawer Content={() => <CtaButton text="Trash" onPress={() => pressed.push('Trash')} />}>
          <CtaButton text="Menu" onPress={() => navigator.drawer.set(true)} />
        </Drawer>
      </NavigationRoot>
    </ThemeProvider>,
  );
  // A `detail` of 1 marks a click of a pointer; one made by key has 0.
  const at = { clientX: 60, clientY: 20, detail: 1, bubbles: true };
  const begun = performance.now();
  const tap = (element: Element, after: number) => {
    const event = new MouseEvent('click', at);
    // `timeStamp` can't be set through the constructor, so an own property hides the inherited
    // one. The test can thus place taps in time without waiting.
    Object.defineProperty(event, 'timeStamp', { value: begun + after });
    element.dispatchEvent(event);
  };
  tap(getByText('Menu').element(), 0);
  await expect.element(getByText('Trash')).toBeVisible();
  const trash = getByText('Trash').element();
  // 450 ms after the first tap the press is dropped and the drawer stays open; at 1000 ms the same
  // button works.
  tap(trash, 450);
  expect([navigator.drawer.get(), pressed]).toEqual([true, []]);
  tap(trash, 1000);
  expect(pressed).toEqual(['Trash']);
});

test('by key, the drawer is all there is while it is open, and gives the focus back', async () => {
  device();
  const navigator = new Navigator({ Home: null });
  const { getByText } = await render(
    <ThemeProvider themeName="Light">
      <NavigationRoot navigator={navigator}>
        <Drawer Content={() => <CtaButton text="Trash" />}>
          <CtaButton text="Menu" onPress={() => navigator.drawer.set(true)} />
        </Drawer>
      </NavigationRoot>
    </ThemeProvider>,
  );
  const focused = () => document.activeElement?.textContent;
  getByText('Menu').element().closest('button')!.focus();
  await userEvent.keyboard('{Enter}');
  // An empty text means that the focus has left the Menu button for an element without text.
  await expect.poll(focused).toBe('');
  // Two steps are enough to go past the drawer's single button, and even then the one beneath
  // mustn't be reached.
  for (let i = 0; i < 2; i++) {
    await userEvent.keyboard('{Tab}');
    expect(focused()).not.toBe('Menu');
  }
  await userEvent.keyboard('{Escape}');
  expect(navigator.drawer.get()).toBe(false);
  // The drawer's value changes at once, but the focus comes back later, so it is polled.
  await expect.poll(focused).toBe('Menu');
});
