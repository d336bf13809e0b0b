import { useContext, useEffect, useState } from 'react';
import { useExpiryAlert } from '../account/expiry';
import { useAppLaunchEventReporter, useInitialDownSyncEventReporter } from '../account/launchReports';
import { useLegacyAccounts } from '../account/legacy/legacyAccounts';
import { MigrationScreen } from '../account/legacy/MigrationScreen';
import { notifyLoggedOut } from '../account/logoutCallbacks';
import { SignIn, type SignInProps } from '../account/SignIn';
import {
  AuthStateEnum,
  authStateQuery,
  destroyWatcherCache,
  GlobalPreferenceKeys,
  GlobalPreferencesContext,
  useSubscription,
} from '../data';
import { host, SyncProgressContext } from '../kit';
import { LoggedIn } from './LoggedIn';
import { ThemedSplashScreen } from './shell/Splash';

/** The signed-in app, or the way into it; with `addingNewAccount` the way into one more account. */
export const AuthenticationManager = (props: SignInProps) =>
  props.addingNewAccount ? <SignIn {...props} /> : <SignedInOrOut {...props} />;

function SignedInOrOut(props: SignInProps) {
  const { data: authState, loading } = useSubscription(authStateQuery);
  // Tells whether this run began signed in; a sign-in later on doesn't change it.
  const [initialAuthState, setInitialAuthState] = useState<AuthStateEnum>();
  if (!loading && !initialAuthState) setInitialAuthState(authState ?? AuthStateEnum.NoAuth);
  const isSignedIn = authState === AuthStateEnum.Authorized;
  useExpiryAlert(authState);
  const { backgroundSyncPercent } = useContext(SyncProgressContext);
  useAppLaunchEventReporter(authState, backgroundSyncPercent);
  useInitialDownSyncEventReporter(authState, backgroundSyncPercent);
  const isUpgrading = useLegacyAccounts(loading ? undefined : (authState ?? AuthStateEnum.NoAuth));
  const { globalPrefs } = useContext(GlobalPreferencesContext);
  const isSignedOut = !loading && !isSignedIn;
  useEffect(() => {
    if (!isSignedOut) return;
    host().splash.hide();
    // Whoever signs in next begins at the beginning, with data of their own.
    destroyWatcherCache();
    void notifyLoggedOut();
    const { StateRestoration } = GlobalPreferenceKeys;
    if (globalPrefs.valueFor(StateRestoration)) globalPrefs.setValue(null, StateRestoration);
  }, [isSignedOut, globalPrefs]);
  if (isUpgrading) return <MigrationScreen />;
  if (loading) return <ThemedSplashScreen />;
  return isSignedIn ? <LoggedIn initialAuthState={initialAuthState} /> : <SignIn {...props} />;
}
