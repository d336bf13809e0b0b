/*
 * Moves the accounts and the passcode of an earlier app into this one. Once the sign-in state is
 * known, the hook starts a run that asks the host whether anything is to be moved, fetches the
 * records, signs the accounts in one after another and then sets up the lock. The host hears of
 * success only if no sign-in threw and the lock could be set up. A flag of the module limits this
 * to one run for each start, while the component's own state tells whether it is under way.
 */
import { useContext, useEffect, useState } from 'react';
import { sleep } from '../../../core/promises';
import type { LegacyAccountRecord, LegacyPinlockRecord } from '../../../host/types';
import {
  AdaptiveDownsyncTypeEnum,
  AuthStateEnum,
  getBuildType,
  OfflineNotebooksSetting,
  preferencesOf,
  recordClientEvent,
  SyncProgressTypeEnum,
  syncProgressQuery,
  UserPreferenceKeys,
} from '../../data';
import { host, isAndroid, useLatest } from '../../kit';
import { loginAuthMutation } from '../documents';
import { PasscodeContext, type PasscodeContextValue, PasscodeLoginState } from '../lock/PasscodeContext';
import { logger } from '../logger';
import { OfflineNotebookPreference } from '../offline/settings';

const BETWEEN_ACCOUNTS_MS = 100;
const PROGRESS_PAUSE_MS = 300;
const MOST_PAUSES = 10;

/** Waits until the previous account is downloaded, but only for a few seconds. */
async function waitForPreviousAccount(): Promise<void> {
  await sleep(BETWEEN_ACCOUNTS_MS);
  // Ten pauses of 300 ms make about 3 seconds, plus the time of the queries. After that the next
  // sign-in goes ahead even if the download is still running.
  for (let pause = 0; pause < MOST_PAUSES; pause++) {
    const { syncProgressType, adaptiveDownsyncType, backgroundProgressPercent } =
      await syncProgressQuery.execute();
    // All three conditions must hold to keep waiting. A first download at 40 percent with no
    // adaptive type waits, while the same one at 100 percent ends the wait at once.
    const isUnderWay =
      syncProgressType === SyncProgressTypeEnum.InitialDownsync &&
      adaptiveDownsyncType === AdaptiveDownsyncTypeEnum.None &&
      backgroundProgressPercent !== 100;
    if (!isUnderWay) return;
    await sleep(PROGRESS_PAUSE_MS);
  }
}

async function takeOfflineChoices({ userID, offlinePrefs }: LegacyAccountRecord): Promise<void> {
  if (!offlinePrefs) return;
  // The preferences are filed under the user ID from the old record, not under anything in the
  // login's answer.
  const preferences = preferencesOf(String(userID));
  await preferences.loadPreferencesFromPersistanceStorage(Object.values(UserPreferenceKeys));
  const { OfflineNotebooks, SelectedOfflineNotebooks } = UserPreferenceKeys;
  const { NoDownload, DownloadAll, DownloadSelected } = OfflineNotebooksSetting;
  const settings = { none: NoDownload, all: DownloadAll, selected: DownloadSelected };
  const { offlineNotebooksSetting: kind, selectedNotebooks } = offlinePrefs;
  // A kind that isn't listed leaves the preferences untouched; without this check, undefined would
  // be stored as the setting.
  if (!(kind in settings)) return;
  preferences.setValue(settings[kind], OfflineNotebooks);
  if (kind !== 'selected' || !selectedNotebooks) return;
  // The list of IDs becomes a map: ['a', 'b'] turns into { a: Download, b: Download }.
  const chosen = selectedNotebooks.map((id) => [id, OfflineNotebookPreference.Download]);
  preferences.setValue(Object.fromEntries(chosen), SelectedOfflineNotebooks);
}

/** True when every account could be tried. One that needs more than its token stays signed out. */
async function signInAll(accounts: readonly LegacyAccountRecord[]): Promise<boolean> {
  let isComplete = true;
  // The try is inside the loop, so an account that fails is logged and the next one still gets its
  // turn.
  for (const [index, account] of accounts.entries())
    try {
      // On Android the cookies are cleared before each sign-in, the first included, but there is a
      // wait only from the second on. An error in either step counts as a failure of this account,
      // which is then not tried.
      if (isAndroid()) {
        if (index > 0) await waitForPreviousAccount();
        await host().cookies.clearAll();
      }
      const { serviceHost, token } = account;
      const answer = await loginAuthMutation.execute({ serviceHost: `https://${serviceHost}`, token });
      logger.info('AuthState after trying to migrate login is:', answer?.state);
      // Another state skips the offline choices but isn't a failure: isComplete stays true.
      if (answer?.state === AuthStateEnum.Authorized) await takeOfflineChoices(account);
    } catch (error) {
      logger.error('Could not migrate login:', error);
      isComplete = false;
    }
  return isComplete;
}

async function takePinlock(
  { pinlock, timeoutInterval = 0, remainingTries = 5, unlockWithBiometrics = false }: LegacyPinlockRecord,
  passcode: PasscodeContextValue,
): Promise<void> {
  // The order matters: the lock is turned on only after its passcode, interval and tries are
  // stored, and shown last. If a step throws, the later ones are skipped and migrate logs the
  // error.
  await passcode.storePasscode(pinlock);
  await passcode.setInterval(timeoutInterval);
  await passcode.setRemainingTries(remainingTries);
  await passcode.togglePasscode(true, unlockWithBiometrics);
  passcode.setLoginState(PasscodeLoginState.ShowPasscodeImmediately);
}

async function migrate(
  authState: AuthStateEnum,
  passcode: PasscodeContextValue,
  setUpgrading: (isUpgrading: boolean) => void,
): Promise<void> {
  const { legacyUpgrade } = host();
  let isNeeded: boolean;
  try {
    isNeeded = await legacyUpgrade.isMigrationNeeded();
  } catch (error) {
    return logger.error('Unable to obtain migration is necessary info', error);
  }
  if (!isNeeded || getBuildType() !== 'AppStore') return;
  logger.info('Migration needed, upgrading...');
  // Set only after both checks, so a start with nothing to move never reports that it is
  // upgrading.
  setUpgrading(true);
  try {
    const { status, auth, pinlock } = await legacyUpgrade.migrateAccountsIfNeeded();
    if (status === 'no-upgrade-needed') return;
    // If somebody is signed in already, neither the accounts nor the passcode are taken, and the
    // success call isn't made.
    if (auth && authState !== AuthStateEnum.Authorized) {
      const isComplete = await signInAll(auth);
      // The passcode is taken even when a sign-in failed, so the accounts that did get in are
      // behind it. It comes before the success call, which an error here would prevent.
      if (pinlock?.pinlock) await takePinlock(pinlock, passcode);
      if (isComplete) legacyUpgrade.migrationAuthSuccess();
    }
    if (status === 'upgraded') return logger.info('Successfully migrated old accounts');
    recordClientEvent({
      category: 'account',
      action: 'legacy-migration',
      label: 'legacy-migration-failure',
    });
    logger.warn('Unable to fully migrate old accounts, will re-try next app launch');
  } catch (error) {
    logger.error('Unable to obtain migration info', error);
  }
}

let hasStarted = false;
/** For tests alone: as after a new start. */
export const forgetMigration = (): void => {
  hasStarted = false;
};

/**
 * Signs in, once for each start, everybody who was signed in in an earlier app. It begins as soon as the sign-in state is
 * known, and returns true until it is done.
 */
export function useLegacyAccounts(authState: AuthStateEnum | undefined): boolean {
  const [isUpgrading, setUpgrading] = useState(false);
  const passcode = useLatest(useContext(PasscodeContext));
  useEffect(() => {
    if (!authState || hasStarted) return;
    // Set before any waiting, so a change of authState during the run, or a second component with
    // this hook, can't start another.
    hasStarted = true;
    void migrate(authState, passcode.current, setUpgrading).finally(() => setUpgrading(false));
  }, [authState, passcode]);
  return isUpgrading;
}
