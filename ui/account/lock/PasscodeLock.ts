import { safeParse } from '../../../core/json';
import { logger } from '../../../core/logger';
import type { AppStateStatus } from '../../../host/types';
import { GlobalPreferenceKeys as Keys, type UserPreferences } from '../../data';
import { createStore, host } from '../../kit';
import { afterEvent, type PasscodeAppEventType, type PasscodeAppState } from './appState';
import { ALL_TRIES } from './PasscodeContext';

interface LockSettings {
  isOn: boolean;
  withBiometrics: boolean;
  /** Wrong passcodes that are still allowed. */
  tries: number;
  /** Minutes in the background after which the lock is due again. */
  interval: number;
  /** How many digits the passcode has: an earlier app may have allowed others. */
  length: number;
}
interface LockState extends LockSettings {
  isAuthorized: boolean;
  /** No tries are left: the app stays locked until all accounts are signed out. */
  isExhausted: boolean;
  app: PasscodeAppState;
}

/** Time allowed on a screen of the device, such as its photo picker, before the app locks. */
const LONGEST_ABSENCE_MS = 5 * 60_000;
/** A screen of the device covers the app, or at least takes the focus, within this time. */
const DEVICE_SCREEN_OPENS_MS = 5000;
/** The two clocks of a device drift apart by less than this. */
const CLOCK_TOLERANCE_MS = 2000;
/**
 * The settings of the lock are in the secret store, too. Anybody with the device can edit preferences, which are plain text,
 * but not these.
 */
const SEALED = 'passcode.lock';

/**
 * Decides when the passcode is asked for: at every start of the app, and when it comes back after more than the chosen time.
 * If the clock can't be trusted, it is asked for, too.
 */
export class PasscodeLock {
  /** Null until it is known whether there is a lock. Nothing may be shown before that. */
  readonly state = createStore<LockState | null>(null);
  private readonly prefs: UserPreferences;
  private left: { clock: number; counter: number } | undefined;
  private isArmed = false;
  private excusedSince: number | undefined;

  constructor(prefs: UserPreferences) {
    this.prefs = prefs;
  }

  async start(): Promise<void> {
    const { prefs } = this;
    let sealed: LockSettings | null = null;
    let isReadable = true;
    try {
      sealed = safeParse<LockSettings>(await host().secureStore.get(SEALED));
    } catch (error) {
      logger.error('The settings of the passcode can’t be read', error);
      isReadable = false;
    }
    const settings = sealed ?? {
      isOn: prefs.booleanFor(Keys.PasscodeEnabled),
      withBiometrics: prefs.booleanFor(Keys.PasscodeBiometricsEnabled),
      tries: prefs.numberFor(Keys.PasscodeRemainingTries, ALL_TRIES),
      interval: prefs.numberFor(Keys.PasscodeInterval),
      length: 4,
    };
    if (sealed) this.writePreferences(settings);
    else if (isReadable && settings.isOn) void this.seal(settings).catch(() => {});
    host().lifecycle.setAppSecured(settings.isOn);
    this.state.set({
      ...settings,
      isAuthorized: !settings.isOn,
      isExhausted: settings.isOn && settings.tries <= 0,
      app: afterEvent(
        { appState: 'foreground', hasValidatedViaPinlock: false },
        { type: settings.isOn ? 'foreground_on_authorizing' : 'foreground_off_nonauthorized' },
      ),
    });
  }

  private get now(): LockState {
    const state = this.state.get();
    if (!state) throw new Error('The lock isn’t known yet');
    return state;
  }
  private writePreferences({ isOn, withBiometrics, tries, interval }: LockSettings): void {
    const { prefs } = this;
    prefs.setValue(isOn, Keys.PasscodeEnabled);
    prefs.setValue(withBiometrics, Keys.PasscodeBiometricsEnabled);
    prefs.setValue(tries, Keys.PasscodeRemainingTries);
    prefs.setValue(interval, Keys.PasscodeInterval);
  }
  private seal({ isOn, withBiometrics, tries, interval, length }: LockSettings): Promise<void> {
    return host().secureStore.set(SEALED, JSON.stringify({ isOn, withBiometrics, tries, interval, length }));
  }
  /** Resolves once the change is stored. */
  async change(part: Partial<LockSettings>): Promise<void> {
    const next = { ...this.now, ...part };
    if (next.tries > 0) next.isExhausted = false;
    this.state.set(next);
    this.writePreferences(next);
    if (part.isOn !== undefined) host().lifecycle.setAppSecured(part.isOn);
    await this.seal(next);
  }

  private report(type: PasscodeAppEventType, isAuthorized = this.now.isAuthorized): void {
    this.state.set({ ...this.now, isAuthorized, app: afterEvent(this.now.app, { type }) });
  }
  /** Call it when the lock was passed. */
  open(): void {
    this.report('foreground_on_authorized', true);
    host().lifecycle.dismissObscuredSnapshot();
  }
  close(): void {
    this.isArmed = false;
    this.report('foreground_on_authorizing', false);
    // Draw the lock screen before the cover is removed.
    setTimeout(() => host().lifecycle.dismissObscuredSnapshot(), 1);
  }
  exhaust(): void {
    this.state.set({ ...this.now, isExhausted: true });
    this.close();
  }
  /** Asks for the passcode at the next return, however soon that is. */
  arm(): void {
    this.isArmed = true;
  }
  excuse(isExcused: boolean): void {
    this.excusedSince = isExcused ? performance.now() : undefined;
  }

  follow(status: AppStateStatus): void {
    if (!this.state.get()) return;
    const { isAuthorized, isOn, app } = this.now;
    const isLeaving = status !== 'active' && app.appState !== 'shadowed' && this.left === undefined;
    // The device's screen may be closed long ago without having covered the app. Then the user is leaving for another
    // reason.
    if (isLeaving && performance.now() - (this.excusedSince ?? 0) > DEVICE_SCREEN_OPENS_MS)
      this.excusedSince = undefined;
    if (status === 'background') {
      this.left = { clock: Date.now(), counter: performance.now() };
      this.prefs.setValue(this.left.clock, Keys.PasscodeCloseTime);
      return this.report(isAuthorized ? 'background_off_authorized' : 'background_off_nonauthorized');
    }
    const isDue = isOn && (!isAuthorized || (this.left !== undefined && this.isDue(this.left)));
    const hasReturned = this.left !== undefined;
    this.left = undefined;
    if (hasReturned || status === 'active') this.excusedSince = undefined;
    if (status === 'inactive' && !hasReturned)
      return this.report(isAuthorized ? 'shadowed_on_authorized' : 'shadowed_on_nonauthorized');
    if (isDue) return this.close();
    if (isOn) this.open();
    else this.report('foreground_off_nonauthorized');
  }
  private isDue({ clock, counter }: { clock: number; counter: number }): boolean {
    const byClock = Date.now() - clock;
    const byCounter = performance.now() - counter;
    // The clock was set back to make the absence look short.
    if (byClock < byCounter - CLOCK_TOLERANCE_MS) return true;
    if (this.isArmed) return true;
    const excused = this.excusedSince === undefined ? 0 : LONGEST_ABSENCE_MS;
    return byClock >= Math.max(this.now.interval * 60_000, excused);
  }
}
