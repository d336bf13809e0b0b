/*
 * Tests the lock at three levels: `PasscodeLock` alone with faked clocks, the whole app behind
 * `PasscodeContextProvider` in a browser, and the biometrics functions by themselves. `lockedApp`
 * builds the app with 2580 as its passcode and hands back the means to press keys and to leave and
 * return. Most screen tests check what can be seen, since content behind the lock stays in the
 * page and is merely hidden.
 */
import { Text } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { StorageError } from '../../../core/errors';
import type { AppStateStatus } from '../../../host/types';
import { testHost } from '../../base/testHost';
import { GlobalPreferenceKeys as Keys, UserPreferences } from '../../data';
import { GlobalPreferencesContext } from '../../data/preferences/providers';
import { testDataLayer } from '../../data/testDataLayer';
import { setHost, showAlert } from '../../kit';
import { show, wait } from '../../kit/testScreen';
import { BioApi, type BiometricError, BiometricOption, localizedBiometricError } from './biometrics';
import { PasscodeAction, PasscodeContext } from './PasscodeContext';
import { PasscodeContextProvider } from './PasscodeContextProvider';
import { PasscodeLock } from './PasscodeLock';
import { PasscodeScreen } from './PasscodeScreen';

// Without this the frozen clocks of one test would still stand in the next.
afterEach(() => vi.restoreAllMocks());

const MINUTE = 60_000;
/**
 * One time away from the app, in minutes.
 */
interface Absence {
  interval: number;
  /** What the clock says, and how long it really was. */
  clock: number;
  /**
   * The same as `clock` when left out.
   */
  really?: number;
  isArmed?: boolean;
  /** So many minutes before the app was left, the device opened a screen of its own. */
  excused?: number;
  /** Since then the app lay in view without the focus. */
  isCovered?: boolean;
}
// Two clocks measure the absence, and reaching the interval on either one locks. With 240 minutes
// allowed, a clock set back shows 1, but the counter shows 600, so it locks. After sleep it is the
// other way round: 60 on the clock and 0 on the counter. A clock that runs backwards locks too,
// even if the counter shows 1 of 5.
test.each<[string, Absence, isLocked: boolean]>([
  ['a moment, at once', { interval: 0, clock: 0 }, true],
  ['less than the interval', { interval: 5, clock: 4 }, false],
  ['exactly the interval', { interval: 5, clock: 5 }, true],
  ['the device slept, and counted nothing', { interval: 5, clock: 60, really: 0 }, true],
  ['the clock was set back', { interval: 5, clock: -60, really: 1 }, true],
  ['the clock was set back to just after the leave', { interval: 240, clock: 1, really: 600 }, true],
  ['the lock was armed', { interval: 60, clock: 1, isArmed: true }, true],
  ['choosing a picture', { interval: 0, clock: 4, excused: 0 }, false],
  ['choosing a picture for too long', { interval: 0, clock: 6, excused: 0 }, true],
  ['choosing a picture for less than the interval', { interval: 60, clock: 6, excused: 0 }, false],
  ['after a picture was chosen in front of the app', { interval: 0, clock: 1, excused: 0.2 }, true],
  ['after long thought about a picture', { interval: 0, clock: 1, excused: 0.2, isCovered: true }, false],
])('away: %s', async (_, { interval, clock, really = clock, isArmed, excused, isCovered }, isLocked) => {
  setHost(testHost().host);
  const lock = new PasscodeLock(new UserPreferences());
  await lock.start();
  await lock.change({ isOn: true, interval });
  // The wall clock can be set by the person; the counter below can't, but may stand still while
  // the device sleeps. Each is steered on its own.
  const date = vi.spyOn(Date, 'now').mockReturnValue(1e12);
  // Starts as far back as the excuse was given: 0.2 minutes is 12,000 ms, so the counter reads
  // 988,000 and moves on to 1,000,000 for the leave.
  const counter = vi.spyOn(performance, 'now').mockReturnValue(1e6 - (excused ?? 0) * MINUTE);
  if (isArmed) lock.arm();
  if (excused !== undefined) lock.excuse(true);
  // Sent while the counter still shows the earlier time, so the app had already lost the focus
  // throughout those 12 seconds.
  if (isCovered) lock.follow('inactive');
  counter.mockReturnValue(1e6);
  if (excused !== undefined) lock.follow('inactive');
  // From here the absence runs; both clocks move before the app comes forward again.
  lock.follow('background');
  date.mockReturnValue(1e12 + clock * MINUTE);
  counter.mockReturnValue(1e6 + really * MINUTE);
  lock.follow('active');
  expect(lock.state.get()).toMatchObject({
    isAuthorized: !isLocked,
    app: { appState: isLocked ? 'logging' : 'foreground', hasValidatedViaPinlock: !isLocked },
  });
  // An excuse holds once.
  lock.follow('background');
  // No time passes in this second absence. An interval of 0 is reached at once and locks, a longer
  // one stays open, and a lock that was closed before is still closed.
  lock.follow('active');
  expect(lock.state.get()!.isAuthorized).toBe(!isLocked && interval > 0);
});

// The second lock has to get its state from somewhere other than the preferences, which have been
// overwritten by then.
test('a start always locks, whatever somebody has written into the preferences', async () => {
  setHost(testHost().host);
  const prefs = new UserPreferences();
  const first = new PasscodeLock(prefs);
  await first.start();
  await first.change({ isOn: true, interval: 240, tries: 2 });
  // Each of these three would help somebody in: no passcode, all tries back, and a leave just now,
  // well within the 240 minutes.
  prefs.setValue(false, Keys.PasscodeEnabled);
  prefs.setValue(5, Keys.PasscodeRemainingTries);
  prefs.setValue(Date.now(), Keys.PasscodeCloseTime);
  // A new instance on the same host and preferences stands for a restart of the app.
  const next = new PasscodeLock(prefs);
  await next.start();
  expect(next.state.get()).toMatchObject({ isOn: true, isAuthorized: false, tries: 2 });
  // The number in the preferences is put right as well.
  expect(prefs.valueFor(Keys.PasscodeRemainingTries)).toBe(2);
});

/** The app behind a passcode, on a device that the test steers. */
async function lockedApp({ withBiometrics = false, children = <Text>My diary</Text> } = {}) {
  // Does nothing until the provider subscribes and its listener takes this place.
  let tell = (_: AppStateStatus) => {};
  const globalPrefs = new UserPreferences();
  globalPrefs.setValue(true, Keys.PasscodeEnabled);
  globalPrefs.setValue(withBiometrics, Keys.PasscodeBiometricsEnabled);
  // Drawn empty first, because the host comes with the screen and must be prepared before the
  // provider mounts and reads from it.
  const screen = await show(null);
  const { host } = screen.device;
  Object.assign(host, {
    splash: { hide() {} },
    appState: {
      current: () => 'active',
      onChange: (listener: typeof tell) => {
        tell = listener;
        return () => {};
      },
    },
  });
  // Nobody has laid a finger on it yet.
  host.biometrics.authenticate = async () => 0;
  await host.secretsManager.saveSecret('2580', 'passcode');
  await screen.redraw(
    <GlobalPreferencesContext.Provider value={{ globalPrefs }}>
      <PasscodeContextProvider>{children}</PasscodeContextProvider>
    </GlobalPreferencesContext.Provider>,
  );
  const press = async (digits: string) => {
    // Exact, so that a digit doesn't also match a button that has it somewhere in its name.
    for (const digit of digits) await page.getByRole('button', { name: digit, exact: true }).click();
  };
  const leaveAndReturn = () => {
    tell('background');
    tell('active');
  };
  return { screen, host, press, leaveAndReturn };
}
/**
 * Being in the page isn't enough: an element hidden by its own or an ancestor's style doesn't
 * count. It looks once and doesn't wait, so a change that takes time needs `expect.poll` around
 * it.
 */
const isSeen = (text: string) =>
  page
    .getByText(text)
    .elements()
    .some((element) => element.checkVisibility({ visibilityProperty: true }));

test('nothing is there before the passcode, and behind the lock nothing is seen, reached or opened', async () => {
  const { press, leaveAndReturn, screen } = await lockedApp();
  await expect.element(page.getByText('Enter your passcode')).toBeVisible();
  // Counts elements instead of asking `isSeen`: before the first unlock the content mustn't even
  // be rendered.
  expect(page.getByText('My diary').elements()).toHaveLength(0);
  for (const left of ['4 attempts', '3 attempts', '2 attempts', '1 attempt']) {
    await press('1111');
    await expect.element(page.getByText(`Passcode incorrect. ${left} left.`)).toBeVisible();
  }
  // However long reading takes.
  await wait(1200);
  expect(isSeen('1 attempt left')).toBe(true);
  // The first digit clears the message, and together with 580 below it makes the right passcode,
  // so it wasn't lost in doing so.
  await press('2');
  expect(isSeen('1 attempt left')).toBe(false);
  await press('580');
  await expect.poll(() => isSeen('My diary')).toBe(true);

  leaveAndReturn();
  await expect.element(page.getByText('Enter your passcode')).toBeVisible();
  showAlert('Deleted "Diary"');
  // Waits until the alert is in the page. Otherwise finding it unseen further down would prove
  // nothing.
  await expect.poll(() => page.getByText('Deleted').elements()).toHaveLength(1);
  // Keys that could close the alert, move the focus out of the lock or press something behind it.
  for (const key of ['{Escape}', '{Escape}', '{Tab}', '{Enter}', '{Backspace}'])
    await userEvent.keyboard(key);
  screen.device.goBack();
  expect([isSeen('My diary'), isSeen('Deleted')]).toEqual([false, false]);
  expect(document.activeElement?.closest('[data-lock]')).not.toBeNull();
  // All tries are there again.
  await press('1111');
  // Four left after one wrong entry means that the count began at five again, not at the one try
  // left earlier.
  await expect.element(page.getByText('4 attempts')).toBeVisible();
  await userEvent.keyboard('2580');
  // The alert outlived the keys and the back button, and shows once the lock is gone.
  await expect.poll(() => [isSeen('My diary'), isSeen('Deleted')]).toEqual([true, true]);
});

// `comparePasscode` hangs until the test calls `endCheck`, so what is typed meanwhile is surely
// typed ahead.
test('who changes the passcode can type on while the old one is being checked, unless that went wrong', async () => {
  const stored: string[] = [];
  const tried: string[] = [];
  /** Lets the check that waits come to its end. */
  let endCheck = () => {};
  // Just the members this path uses, hence the cast where it is provided.
  const context = {
    passcodeLength: 4,
    remainingTries: 5,
    async comparePasscode(entry: string) {
      tried.push(entry);
      await new Promise<void>((resolve) => {
        endCheck = resolve;
      });
      // This entry stands for a check that failed, as opposed to a passcode that is wrong.
      if (entry === '0000') throw new Error('The device is busy');
      return entry === '2580';
    },
    setRemainingTries: async () => {},
    resetRemainingTries: async () => {},
    storePasscode: async (entry: string) => void stored.push(entry),
  };
  await show(
    <PasscodeContext value={context as never}>
      <PasscodeScreen initialAction={PasscodeAction.EnterOld} onDone={() => stored.push('done')} />
    </PasscodeContext>,
  );
  // 0000 goes to the check and 1234 is typed ahead. The failure drops the 1234, or it would turn
  // up in `tried`.
  await userEvent.keyboard('00001234');
  endCheck();
  await expect.element(page.getByText('This can’t be done right now')).toBeVisible();
  // 1111 is checked; the 12 after it is dropped, so the next entry starts from nothing.
  await userEvent.keyboard('111112');
  endCheck();
  await expect.element(page.getByText('Passcode incorrect')).toBeVisible();
  // The Backspace after 2580 has nothing to delete and must not touch the entry being checked.
  // Then 1234 is the new passcode, and 1235 less its last digit plus 4 repeats it.
  await userEvent.keyboard('2580{Backspace}12341235{Backspace}4');
  endCheck();
  await expect.poll(() => stored).toEqual(['1234', 'done']);
  // Three checks for three entries of the old passcode; nothing typed ahead was compared with it.
  expect(tried).toEqual(['0000', '1111', '2580']);
});

test('what is typed ahead is no further try', async () => {
  const { host } = await lockedApp({
    children: <PasscodeScreen isEmbedded initialAction={PasscodeAction.EnterOld} onDone={() => {}} />,
  });
  // Opens the app's own lock first; the screen under test lies behind it.
  await userEvent.keyboard('2580');
  await expect.element(page.getByText('Enter your old passcode')).toBeVisible();
  // Uses up four of the five tries. The text stops at "attempt", so it fits "4 attempts" as well
  // as "1 attempt".
  for (let i = 0; i < 4; i++) {
    await userEvent.keyboard('1111');
    await expect.element(page.getByText(`${4 - i} attempt`)).toBeVisible();
  }
  // Slow enough for the right passcode to be typed while the last wrong one is still being
  // checked.
  const check = vi.spyOn(host.secretsManager, 'compareSecret').mockImplementation(async (secret) => {
    await wait(200);
    return secret === '2580';
  });
  await userEvent.keyboard('11112580');
  await expect.element(page.getByText('Maximum')).toBeVisible();
  // Longer than the 200 ms of a check, so a second one would have ended by now and changed the
  // screen.
  await wait(300);
  expect(isSeen('Maximum')).toBe(true);
  expect(check).toHaveBeenCalledOnce();
});

test('who can’t get in because the device is full reads why, and loses no try', async () => {
  const { host, press } = await lockedApp();
  const { set } = host.secureStore;
  // Every write fails from here on, while the passcode can still be compared.
  host.secureStore.set = async () => Promise.reject(new StorageError('full', 'disk is full'));
  // Six rounds are more than the five tries, so if one were lost each time, the maximum would be
  // reached before the end.
  for (let i = 0; i < 6; i++) {
    await press('2580');
    await expect.element(page.getByText('Free up some space')).toBeVisible();
  }
  await press('1');
  expect(isSeen('Free up some space')).toBe(false);
  host.secureStore.set = set;
  // Completes 1111 with the 1 from above. This first truly wrong entry leaves four, so the rounds
  // before cost nothing.
  await press('111');
  await expect.element(page.getByText('4 attempts')).toBeVisible();
  await press('2580');
  await expect.poll(() => isSeen('My diary')).toBe(true);
});

test('after the fifth wrong passcode it opens only once everybody is signed out, and names nothing of theirs', async () => {
  const { press } = await lockedApp();
  showAlert('Deleted "Diary"');
  let isWilling = false;
  let refusals = 0;
  const signedOut: unknown[] = [];
  // One account was signed out before; the other one is still there, though nobody uses it.
  let users = [{ userID: '2' }];
  // Nobody is current, so the sign-out has to pick an account from the list before it can log it
  // out.
  let current: unknown = null;
  testDataLayer({
    currentUserID: () => current,
    userInfoList: () => users,
    SetCurrentUser({ userID }) {
      current = userID;
      return { success: true };
    },
    clientLogout(variables) {
      // Numbered, so that the test can tell that a press on OK really led to an attempt.
      if (!isWilling) throw new Error(`not now, ${++refusals}`);
      signedOut.push([current, variables]);
      users = [];
      return { success: true };
    },
  });
  for (let i = 0; i < 5; i++) {
    await press('0000');
    await expect.element(page.getByText(/Passcode incorrect|Maximum/)).toBeVisible();
  }
  const ok = page.getByRole('button', { name: 'OK' });
  await ok.click();
  await expect.poll(() => refusals).toBe(1);
  // The button stays after a refusal, since it is the way to try again.
  await expect.element(ok).toBeVisible();
  expect(page.getByText('My diary').elements()).toHaveLength(0);
  isWilling = true;
  await ok.click();
  await expect.poll(() => isSeen('My diary')).toBe(true);
  // The alert names something of the account that is gone, so it must not show up after the lock
  // opens.
  expect(isSeen('Deleted')).toBe(false);
  // One logout, made with account 2 as the current one and for all accounts.
  expect(signedOut).toMatchObject([['2', { all: true }]]);
});

test('a finger opens the lock as well; where it fails, the keys are there', async () => {
  const answers: (() => Promise<number>)[] = [
    // Lost in the noise of a wet finger, then with a message, then recognised.
    async () => 0,
    async () => Promise.reject(Object.assign(new Error('raw'), { name: '7' })),
    async () => 1,
  ];
  const { host, press, leaveAndReturn } = await lockedApp({ withBiometrics: true });
  // Replaced once the app is up, so the prompt at the start isn't answered from this list.
  host.biometrics.authenticate = async () => answers.shift()!();
  const finger = page.getByRole('button', { name: 'Unlock Quilldex Account' });
  await press('2580');
  await expect.poll(() => isSeen('My diary')).toBe(true);
  leaveAndReturn();
  // Coming back asks without a press and uses up the first answer, the 0, which leaves the lock
  // closed.
  await expect.poll(() => answers.length).toBe(2);
  // The second answer is a rejection with the code "7", whose text is meant to be shown.
  await finger.click();
  await expect.element(page.getByText('Too many attempts.')).toBeVisible();
  expect(isSeen('My diary')).toBe(false);
  await finger.click();
  await expect.poll(() => isSeen('My diary')).toBe(true);
});

// Goes through the functions without a screen, with the host's answers set by hand.
test('biometrics: what is missing, what is answered, and which failures are told', async () => {
  const { host } = testHost();
  setHost(host);
  for (const [message, option] of [
    ['hardware_unavailable', BiometricOption.UNAVAILABLE],
    ['no_hardware', BiometricOption.NO_HARDWARE],
    ['authentication_impossible', BiometricOption.NONE],
    ['anything', BiometricOption.NONE],
  ]) {
    host.biometrics.isSupported = async () => Promise.reject(new Error(message));
    await expect(BioApi.isSupported()).rejects.toBe(option);
  }
  const asked: unknown[] = [];
  // The answers for the three calls below; 2 isn't a pass either, although it is truthy.
  const answers = [1, 0, 2];
  host.biometrics.authenticate = async (...request) => {
    asked.push(request);
    return answers.shift()!;
  };
  // Between them the calls cover an empty cancel text, which gets the usual one, a title equal to
  // the reason, which blanks the reason, and an empty title, which is kept.
  expect(await BioApi.authenticate('Why', { cancelText: '' })).toBe(true);
  expect(await BioApi.authenticate('Why', { title: 'Why', cancelText: 'No' })).toBe(false);
  expect(await BioApi.authenticate('Why', { title: '' })).toBe(false);
  const always = { subtitle: '', deviceCredentialAllowed: false };
  expect(asked).toEqual([
    ['Why', { ...always, title: 'Unlock Quilldex Account', negativeButtonText: 'Cancel' }],
    ['', { ...always, title: 'Why', negativeButtonText: 'No' }],
    ['Why', { ...always, title: '', negativeButtonText: 'Cancel' }],
  ]);
  const told = (name: string) => localizedBiometricError<BiometricError>({ name, message: 'raw' });
  // Both platforms' codes for a permanent lockout give the same text and flag; the name stays as
  // it came.
  expect(told('LAErrorBiometryLockout')).toEqual({ ...told('9'), name: 'LAErrorBiometryLockout' });
  expect([told('9').displayable, told('10').displayable]).toEqual([true, false]);
  // An inherited name must not pass for a known code: the message stays raw and no flag is added.
  expect(told('toString')).toEqual({ name: 'toString', message: 'raw' });
});
