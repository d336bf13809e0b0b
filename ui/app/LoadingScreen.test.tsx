/*
 * Tests the loading screen in a browser, with a test host and a data layer whose answers each test
 * can change. The first two tests mount the whole screen around a small child and check when that
 * child can be reached; the last two render only LoadingScreenUI and check its messages and the
 * offer of other accounts. The answers are shared variables, so after changing one a test calls
 * layer.push before relying on it.
 */
import { useContext } from 'react';
import { View } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useCloseHandler } from '../base/back';
import { isFirstRunAhead, tellFirstRun } from '../base/firstRunAhead';
import { testHost } from '../base/testHost';
import { CadenzoContext, CadenzoPropState, UserPreferences, UserPreferencesContext } from '../data';
import { testDataLayer } from '../data/testDataLayer';
import { CtaButton, SyncProgressContext, setHost, ThemeProvider } from '../kit';
import { wait } from '../kit/testScreen';
import { LoadingScreen, LoadingScreenUI } from './LoadingScreen';

/**
 * Counts the Escape keys and back steps that get through to the child below the cover.
 */
const onClose = vi.fn();
function Inside() {
  useCloseHandler(true, onClose);
  return <CtaButton text="Inside" onPress={() => {}} />;
}
/**
 * Made anew before each test, so that what one test has found out about the first run isn't known
 * to the next. Within a test it outlives a remount.
 */
let userPrefs: UserPreferences;
function App({ syncPercent }: { syncPercent: number }) {
  const cadenzo = { ...useContext(CadenzoContext), cadenzoPropState: CadenzoPropState.ValidFetched };
  const progress = { ...useContext(SyncProgressContext), syncPercent };
  return (
    <ThemeProvider themeName="Light">
      <UserPreferencesContext.Provider value={{ userPrefs }}>
        <CadenzoContext.Provider value={cadenzo}>
          <SyncProgressContext.Provider value={progress}>
            <View style={{ height: 700 }}>
              <LoadingScreen userID="1">
                <Inside />
              </LoadingScreen>
            </View>
          </SyncProgressContext.Provider>
        </CadenzoContext.Provider>
      </UserPreferencesContext.Provider>
    </ThemeProvider>
  );
}

let created = 0;
/**
 * Replaced by the tests: a number is the count that the service reports, and a throw stands for an
 * answer that isn't there yet.
 */
let getCount: () => number;
const bob = {
  userID: '2',
  username: 'bob',
  email: 'bob@example.com',
  fullName: '',
  photoUrl: '',
  businessName: '',
};
/**
 * The entries are functions, read when a query is asked, so they give the current values of
 * created and getCount.
 */
const layer = testDataLayer({
  me: () => ({ created }),
  Promotion: () => ({ shownCount: getCount() }),
  currentUserID: () => '1',
  userInfoList: () => [bob],
});
let phone: ReturnType<typeof testHost>;
beforeEach(async () => {
  phone = testHost();
  setHost(Object.assign(phone.host, { keepScreenOn() {}, splash: { hide() {} } }));
  userPrefs = new UserPreferences();
  getCount = () => 0;
  // Loads the late component beforehand, so that the short waits in the tests don't depend on how
  // long the import takes.
  await import('../onboarding/firstRun/FirstRunLookout');
});

test.each([
  ['somebody new sees nothing of the app before the first run', 1, true],
  ['who has had an account for long sees the app at once', 48, false],
])('%s', async (_, hours, isCovered) => {
  onClose.mockClear();
  // An hour has 3,600,000 ms, so the two rows have accounts that are 1 hour and 48 hours old.
  created = Date.now() - hours * 3_600_000;
  // What the last test has followed is still followed for a while.
  await layer.push();
  const screen = await render(<App syncPercent={50} />);
  // Checked at 50 percent, so the decision has to be made while the download is still running.
  await expect.poll(isFirstRunAhead.get).toBe(isCovered);
  await wait(200);
  await screen.rerender(<App syncPercent={100} />);
  const inside = screen.getByRole('button', { name: 'Inside' });
  await expect.element(inside).toBeInTheDocument();
  const isOnTop = () => {
    // Asks the browser for the topmost element at the centre of the button. If the cover lies
    // above, that element isn't part of the button and the result is false.
    const { x, y, width, height } = inside.element().getBoundingClientRect();
    return inside.element().contains(document.elementFromPoint(x + width / 2, y + height / 2));
  };
  /** A finger, the focus, Escape and a step back. */
  const reached = () => {
    const button = inside.element() as HTMLElement;
    button.focus();
    const isFocused = document.activeElement === button;
    // The function is called twice, so the focus is given up again for the second check to start
    // afresh.
    button.blur();
    dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    // True in both cases: when covered, the loading screen takes the step itself, and otherwise
    // the child does.
    expect(phone.goBack()).toBe(true);
    return [isOnTop(), isFocused, onClose.mock.calls.length];
  };
  // The order is on top, focused, calls of onClose. Uncovered, Escape and the back step make one
  // call each, hence 2.
  expect(reached()).toEqual(isCovered ? [false, false, 0] : [true, true, 2]);
  // From here on the cover has to go. For the old account there was none, so the same expectations
  // hold before and after.
  tellFirstRun();
  await expect.poll(isOnTop).toBe(true);
  onClose.mockClear();
  expect(reached()).toEqual([true, true, 2]);
});

test('nothing of the app is seen before it is known whether a first run comes, which one start finds out', async () => {
  created = Date.now() - 3_600_000;
  // Without an answer the cover must stay. The 300 ms below are far less than the 5000 ms after
  // which the screen gives up waiting.
  getCount = () => {
    throw new Error('It hasn’t come yet');
  };
  await layer.push();
  const first = await render(<App syncPercent={100} />);
  await wait(300);
  expect(isFirstRunAhead.get()).toBe(true);
  getCount = () => 1;
  await layer.push();
  await expect.poll(isFirstRunAhead.get).toBe(false);
  await first.unmount();
  await render(<App syncPercent={100} />);
  // Not polled on purpose: the second start must know the answer at once, from the preferences
  // that the first one filled.
  expect(isFirstRunAhead.get()).toBe(false);
});

test('what holds up the first download is said, and without a network other accounts can be opened', async () => {
  const progress = (percentage: number, isStorageFull = false) => (
    <ThemeProvider themeName="Light">
      <LoadingScreenUI {...{ percentage, isStorageFull }} syncProgressType="INITIAL_DOWNSYNC" />
    </ThemeProvider>
  );
  const screen = await render(progress(20));
  await expect.element(screen.getByText('Syncing your notes…')).toBeVisible();
  phone.setReachable(false);
  await expect.element(screen.getByText('You need an internet connection to sync.')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'bob@example.com' })).toBeVisible();
  // The network is still away here, so this also shows that full storage is named before a missing
  // connection.
  await screen.rerender(progress(20, true));
  await expect.element(screen.getByText('Your device is full.')).toBeVisible();
  // Still without a network, but at 100 percent nothing has to be downloaded, so the offline
  // message must be gone.
  await screen.rerender(progress(100));
  await expect.element(screen.getByText('Syncing your notes…')).toBeVisible();
});

test('whoever waits for long, for example because the service fails, can open other accounts', async () => {
  // Only these two are faked, so the ten seconds can be skipped. The next line restores them even
  // if the test fails.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const screen = await render(
    <ThemeProvider themeName="Light">
      <LoadingScreenUI percentage={20} syncProgressType="INITIAL_DOWNSYNC" />
    </ThemeProvider>,
  );
  await expect.element(screen.getByText('Syncing your notes…')).toBeVisible();
  const other = screen.getByRole('button', { name: 'bob@example.com' });
  // A query without waiting, as the button must be absent now and not merely disappear later.
  expect(other.query()).toBeNull();
  // Equals OFFER_OTHERS_AFTER_MS in the screen, after which the offer appears.
  vi.advanceTimersByTime(10_000);
  await expect.element(other).toBeVisible();
});
