import { type ReactNode, useCallback, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { AppRegistry, Keyboard } from 'react-native';
import { logger } from '../../../core/logger';
import { useNoWayBack } from '../../base/back';
import { onDeviceScreen } from '../../base/deviceScreen';
import {
  GlobalPreferencesContext,
  getCurrentUserQuery,
  getUsersQuery,
  setCurrentUserMutation,
} from '../../data';
import { dropAlerts, host, TraitCollectionProvider } from '../../kit';
import { useInAppRemoteNotificationsOnAuthorized } from '../../services/messages/RemoteNotificationsProvider';
import { endBrowserSignIn } from '../attempt';
import { signOut } from '../signOut';
import { AttemptLimit } from './AttemptLimit';
import { LockWindow } from './LockWindow';
import {
  ALL_TRIES,
  PasscodeAction,
  PasscodeContext,
  type PasscodeContextValue,
  PasscodeLoginState,
} from './PasscodeContext';
import { PasscodeLock } from './PasscodeLock';
import { PasscodeScreen, type PasscodeScreenProps } from './PasscodeScreen';

/** The device may show the lock by itself, before there is an app. */
const PasscodeNativeScreen = (props: PasscodeScreenProps) => (
  <TraitCollectionProvider>
    <PasscodeScreen {...props} />
  </TraitCollectionProvider>
);
AppRegistry.registerComponent('PasscodeNativeScreen', () => PasscodeNativeScreen);

/** Signs out all accounts, since the next user to sign in could open the others. Throws unless all are signed out. */
async function signOutAllAccounts(): Promise<void> {
  if (!(await getCurrentUserQuery.execute())) {
    const [account] = await getUsersQuery.execute();
    if (!account) return;
    // After a sign-out of one account the others may still be there, with none of them in use.
    await setCurrentUserMutation.execute({ userID: account.userID });
  }
  await signOut({ all: true, isSilent: true, reason: 'too many wrong passcodes' });
  if ((await getUsersQuery.execute()).length > 0) throw new Error('An account is still signed in');
}

/** Keeps the whole app, signed in or not, behind the passcode that the person has chosen for this device. */
export function PasscodeContextProvider({ children }: { children: ReactNode }) {
  const { globalPrefs } = useContext(GlobalPreferencesContext);
  const [lock] = useState(() => new PasscodeLock(globalPrefs));
  const state = lock.state.use();
  useEffect(() => {
    void lock.start();
    return onDeviceScreen(() => lock.excuse(true));
  }, [lock]);
  useEffect(() => {
    return host().appState.onChange((status) => {
      if (status === 'background') Keyboard.dismiss();
      lock.follow(status);
    });
  }, [lock]);

  useInAppRemoteNotificationsOnAuthorized({
    isAuthorized: () => state?.isAuthorized === true,
    isPasscodeOn: state?.isOn === true,
    hasValidatedViaPinlock: state?.app.hasValidatedViaPinlock === true,
    unlockWithBiometrics: state?.withBiometrics === true,
  });

  const [isSigningOut, setIsSigningOut] = useState(false);
  const signOut = useCallback(async () => {
    setIsSigningOut(true);
    try {
      await signOutAllAccounts();
      await lock.change({ isOn: false, withBiometrics: false, tries: ALL_TRIES });
      dropAlerts();
      lock.open();
    } catch (error) {
      // The lock stays, and the person can try again.
      logger.error('Failed to sign out after too many wrong passcodes', error);
    }
    setIsSigningOut(false);
  }, [lock]);

  const { comparePasscode, storePasscode } = useContext(PasscodeContext);
  const actions = useMemo(
    () => ({
      comparePasscode,
      async storePasscode(passcode: string) {
        await storePasscode(passcode);
        await lock.change({ length: passcode.length });
      },
      togglePasscode: (isOn: boolean, withBiometrics = false) =>
        lock.change({ isOn, withBiometrics: isOn && withBiometrics }),
      setRemainingTries: (tries: number) => lock.change({ tries }),
      resetRemainingTries: () => lock.change({ tries: ALL_TRIES }),
      setInterval: (interval: number) => lock.change({ interval }),
      setLoginState(wanted: PasscodeLoginState) {
        if (wanted === PasscodeLoginState.HidePasscode) lock.open();
        else if (wanted === PasscodeLoginState.ArmPasscode) lock.arm();
        else lock.close();
      },
      whenAttemptLimitReached: () => lock.exhaust(),
      setCountdownActive: (isActive: boolean) => lock.excuse(isActive),
    }),
    [lock, comparePasscode, storePasscode],
  );
  const value = useMemo<PasscodeContextValue | null>(
    () =>
      state && {
        ...actions,
        isPassCodeOn: state.isOn,
        isAuthorized: state.isAuthorized,
        remainingTries: state.tries,
        unlockWithBiometrics: state.withBiometrics,
        interval: state.interval,
        passcodeLength: state.length,
      },
    [actions, state],
  );

  // Before the lock was passed for the first time, there is nothing behind it.
  const wasOpen = useRef(false);
  if (state?.isAuthorized) wasOpen.current = true;
  if (!value) return null;
  return (
    <PasscodeContext.Provider value={value}>
      {wasOpen.current && children}
      {!value.isAuthorized && (
        <LockWindow>
          <Lock />
          {state?.isExhausted ? (
            <AttemptLimit isBusy={isSigningOut} onConfirm={signOut} />
          ) : (
            <PasscodeScreen useBiometrics={value.unlockWithBiometrics} initialAction={PasscodeAction.LogIn} />
          )}
        </LockWindow>
      )}
    </PasscodeContext.Provider>
  );
}

/** Back steps, Escape and the service's pages in another tab don't reach anything behind the lock. */
function Lock(): null {
  useNoWayBack();
  useEffect(() => host().splash.hide(), []);
  useEffect(() => {
    void endBrowserSignIn();
    // Without a network, the service doesn't hear of it.
    return host().network.onChange((isReachable) => {
      if (isReachable !== false) void endBrowserSignIn();
    });
  }, []);
  return null;
}
