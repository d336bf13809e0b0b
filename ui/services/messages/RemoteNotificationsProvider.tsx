/*
 * Ties the device's layer of push and in-app messages to the account, the lock and the routing.
 * Where that layer exists, Messages registers the signed-in address, listens to the layer's events
 * and provides a context through which other code reports what goes on in the app. Elsewhere the
 * children are rendered directly and the context keeps its inert default. A sync, a registration
 * or the app becoming active all lead to the same request for a message, which
 * useInAppNotifications may still hold back, for instance until the lock has reported that its
 * screen is gone.
 */
import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { logger } from '../../../core/logger';
import type { RemoteNotificationEvents } from '../../../host/types';
import { PasscodeSettingState } from '../../account/lock/PasscodeContext';
import {
  AuthStateEnum,
  authStateQuery,
  useAppDidBecomeActive,
  userIDAndEmailQuery,
  useSubscription,
} from '../../data';
import { host, useDebounced, useLatest } from '../../kit';
import { useAuthorizationToken } from './useAuthorizationToken';
import { useInAppNotifications } from './useInAppNotifications';

const REGISTRATION_PAUSE_MS = 1000;
const BURST_MS = 100;
const pauses = { deepLinkBufferTime: 10, moveToForegroundInAppInterval: 60 };

type LockKind = (typeof PasscodeSettingState)[keyof typeof PasscodeSettingState];
/**
 * The default outside Messages. Its calls do nothing, so callers need not ask whether the device
 * has such a layer.
 */
const nobody = {
  didLoadRouting() {},
  setPasscodeSettingState(_kind: LockKind) {},
  setIsPasscodeScreenShowing(_isShown: boolean) {},
  setLastOpenedDeepLinkTime(_time: number) {},
  isDisplayingInApp: () => false,
  setDisplayingInApp(_isShown: boolean) {},
};
/** What messages from the app's maker need to know, so that they appear only when nothing else is going on. */
export const RemoteNotificationsContext = createContext(nobody);

/** Registers this device for the signed-in account only. */
function useRegisterForRemoteNotifications(): void {
  const { data: authState } = useSubscription(authStateQuery);
  const { data: user, error } = useSubscription(userIDAndEmailQuery);
  const email = user?.email || undefined;
  const token = useAuthorizationToken(email);
  const lastEmail = useRef<string>(undefined);
  const register = useDebounced((address: string, authorization: string) => {
    // The account may change during the pause. The ref holds the address of this moment, so a call
    // left over from the previous account is dropped.
    if (lastEmail.current === address)
      host().remoteNotifications?.setupIterablePushForEmail(address, authorization);
  }, REGISTRATION_PAUSE_MS);
  // Runs for the first address after the start too, since the ref begins as undefined: an earlier
  // registration is switched off before the new one follows after the pause. Signing out makes the
  // address undefined, which switches off and registers nothing.
  useEffect(() => {
    if (email === lastEmail.current) return;
    host().remoteNotifications?.disablePushForPreviousUser();
    lastEmail.current = email;
  }, [email]);
  useEffect(() => {
    // A renewed token leads here again for the same address, without switching off in between.
    if (authState === AuthStateEnum.Authorized && email && !error && token) register(email, token);
  }, [authState, email, error, token, register]);
}

type Handlers = { [E in keyof RemoteNotificationEvents]: (payload: RemoteNotificationEvents[E]) => void };
function useRemoteNotificationEmittedEvents(handlers: Handlers): void {
  // The listeners are set once, and reading latest.current when an event arrives gives them the
  // handlers of the last render. The names are taken at that first run, so the set of handlers has
  // to stay the same.
  const latest = useLatest(handlers);
  useEffect(() => {
    const stops = (Object.keys(latest.current) as (keyof Handlers)[]).map((name) =>
      host().remoteNotifications?.on(name, (payload) => latest.current[name](payload as never)),
    );
    return () => {
      for (const stop of stops) stop?.();
    };
  }, [latest]);
}

/** Links in messages can be followed only once the app is ready to open them. */
function useNotifyIsReadyForDeepLinking(): () => void {
  // Kept as state so that repeated calls of didLoadRouting give one notice: setting true again
  // changes nothing.
  const [isReady, setIsReady] = useState(false);
  useEffect(() => {
    if (!isReady || host().os !== 'ios') return;
    const timer = setTimeout(() => host().remoteNotifications?.notifyIsReadyForDeepLinking(), BURST_MS);
    return () => clearTimeout(timer);
  }, [isReady]);
  return useCallback(() => setIsReady(true), []);
}

function Messages({ children }: { children?: ReactNode }) {
  useRegisterForRemoteNotifications();
  const didLoadRouting = useNotifyIsReadyForDeepLinking();
  const {
    isDisplayingInApp,
    setDisplayingInApp,
    setHasWaitedForPushDeepLink,
    setIsPasscodeScreenShowing: setIsLocked,
    setLastOpenedDeepLinkTime,
    showNextAvailableInAppMessageIfReady,
  } = useInAppNotifications(pauses);
  const [passcodeSettingState, setPasscodeSettingState] = useState<LockKind>(PasscodeSettingState.Disabled);
  const show = () => {
    // A PinCode lock stops the triggers below from asking for a message; FaceId and Disabled let
    // them pass.
    if (passcodeSettingState !== PasscodeSettingState.PinCode) showNextAvailableInAppMessageIfReady();
  };
  useRemoteNotificationEmittedEvents({
    DidRegisterForNotificationsEvent: show,
    DidSyncNewInAppMessagesEvent: show,
    async OpenInitialUrlFromPushEvent({ url }) {
      try {
        if (url) await host().openURL(url);
      } catch (error) {
        logger.error('The link of a notification could not be opened', error);
      } finally {
        // Set whether there was a link, none, or one that failed. Except on Android, where the
        // flag starts as true, messages would otherwise be held back for good. The timeout puts
        // the change behind the work that is already under way.
        setTimeout(() => setHasWaitedForPushDeepLink(true));
      }
    },
    ShowInAppEvent: () => setDisplayingInApp(true),
  });
  useAppDidBecomeActive(show);
  // Of a quick true and false only the last one counts, so a lock that is passed at once is not
  // taken for a screen that shows.
  const setIsPasscodeScreenShowing = useDebounced(setIsLocked, BURST_MS);
  const value = useMemo(
    () => ({
      didLoadRouting,
      setPasscodeSettingState,
      setIsPasscodeScreenShowing,
      setLastOpenedDeepLinkTime,
      isDisplayingInApp,
      setDisplayingInApp,
    }),
    [
      didLoadRouting,
      setIsPasscodeScreenShowing,
      setLastOpenedDeepLinkTime,
      isDisplayingInApp,
      setDisplayingInApp,
    ],
  );
  return <RemoteNotificationsContext.Provider value={value}>{children}</RemoteNotificationsContext.Provider>;
}

/** A device that can't take such messages has nothing to ask for them either. */
export const RemoteNotificationsProvider = ({ children }: { children?: ReactNode }) =>
  host().remoteNotifications ? <Messages>{children}</Messages> : children;

/** Tells the messages whether the app is locked. */
export function useInAppRemoteNotificationsOnAuthorized({
  isAuthorized,
  isPasscodeOn,
  hasValidatedViaPinlock,
  unlockWithBiometrics,
}: {
  isAuthorized(): boolean;
  isPasscodeOn: boolean;
  hasValidatedViaPinlock: boolean;
  unlockWithBiometrics: boolean;
}): void {
  const { setIsPasscodeScreenShowing, setPasscodeSettingState } = useContext(RemoteNotificationsContext);
  // Called while rendering, so that the effect depends on the answer and not on a function that
  // may be new each time.
  const isOpen = isAuthorized();
  useEffect(() => {
    if (isOpen) setIsPasscodeScreenShowing(false);
  }, [isOpen, setIsPasscodeScreenShowing]);
  useEffect(() => {
    const { Disabled, FaceId, PinCode } = PasscodeSettingState;
    // The passcode decides first: with it, biometrics give FaceId and their absence PinCode.
    // Biometrics without a passcode still give Disabled.
    setPasscodeSettingState(isPasscodeOn ? (unlockWithBiometrics ? FaceId : PinCode) : Disabled);
  }, [isPasscodeOn, unlockWithBiometrics, setPasscodeSettingState]);
  // When this and the first effect run after the same render, this one comes later, so its true is
  // the last value to reach the debounced setter.
  useEffect(() => {
    if (isPasscodeOn && !hasValidatedViaPinlock) setIsPasscodeScreenShowing(true);
  }, [isPasscodeOn, hasValidatedViaPinlock, setIsPasscodeScreenShowing]);
}
