import { createContext } from 'react';
import { checkSecret, storeSecret } from './secrets';

/** What the lock screen is shown for. */
export const ChangePasscodeType = { Enter: 0, TurnOn: 1, Change: 2, LogIn: 3 } as const;
export type ChangePasscodeType = (typeof ChangePasscodeType)[keyof typeof ChangePasscodeType];

/** The step that the lock screen is at. */
export const PasscodeAction = {
  Enter: 0,
  EnterOld: 1,
  EnterNew: 2,
  Reenter: 3,
  ReenterNew: 4,
  ShowMismatch: 5,
  ShowCountdownMismatch: 6,
  LogIn: 7,
} as const;
export type PasscodeAction = (typeof PasscodeAction)[keyof typeof PasscodeAction];

export const PasscodeLoginState = { HidePasscode: 0, ArmPasscode: 1, ShowPasscodeImmediately: 2 } as const;
export type PasscodeLoginState = (typeof PasscodeLoginState)[keyof typeof PasscodeLoginState];

/** Which lock the person has chosen, as messages from the service are told. */
export const PasscodeSettingState = { PinCode: 0, FaceId: 1, Disabled: 2 } as const;

export const ALL_TRIES = 5;
/** The name of the passcode in the secret store. It isn't stored anywhere else. */
const SERVICE = 'passcode';

/** If the function waits for the device's storage, it returns a promise, so that the next step can rely on it. */
type Settled = void | Promise<void>;
export interface PasscodeContextValue {
  isPassCodeOn: boolean;
  /** The person may see the app: the lock is off or has been passed. */
  isAuthorized: boolean;
  remainingTries: number;
  unlockWithBiometrics: boolean;
  /** Minutes that the app may stay in the background before the lock is due again. */
  interval: number;
  /** How many digits the passcode has. */
  passcodeLength: number;
  togglePasscode(isOn: boolean, withBiometrics?: boolean): Settled;
  setRemainingTries(count: number): Settled;
  resetRemainingTries(): Settled;
  setInterval(minutes: number): Settled;
  comparePasscode(passcode: string): Promise<boolean>;
  storePasscode(passcode: string): Promise<void>;
  setLoginState(state: PasscodeLoginState): void;
  whenAttemptLimitReached(): void;
  /**
   * Called before a screen of the device is opened, such as its photo picker. Coming back from there doesn't lock the app.
   */
  setCountdownActive(isActive: boolean): void;
}

/** Without a provider the lock is off; the secret store is reached all the same. */
export const PasscodeContext = createContext<PasscodeContextValue>({
  isPassCodeOn: false,
  isAuthorized: true,
  remainingTries: ALL_TRIES,
  unlockWithBiometrics: false,
  interval: 0,
  passcodeLength: 4,
  togglePasscode() {},
  setRemainingTries() {},
  resetRemainingTries() {},
  setInterval() {},
  comparePasscode: (passcode) => checkSecret(SERVICE, passcode),
  storePasscode: (passcode) => storeSecret(passcode, SERVICE),
  setLoginState() {},
  whenAttemptLimitReached() {},
  setCountdownActive() {},
});
