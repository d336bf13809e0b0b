import { useContext, useEffect, useState } from 'react';
import { useExpiryAlert } from '../account/expiry';
import { SignIn } from '../account/SignIn';
import {
  AuthStateEnum,
  authStateQuery,
  destroyWatcherCache,
  GlobalPreferenceKeys,
  GlobalPreferencesContext,
  useSubscription,
} from '../data';
import { host } from '../kit';
import { LoggedIn } from './LoggedIn';
import { ThemedSplashScreen } from './shell/Splash';

interface Props {
  debug: boolean;
  addingNewAccount: boolean;
  onError(error: Error): void;
  /** One more account is signed in; it is the active one by then. */
  onLoginSuccessful?(): void;
}
/** The signed-in app, or the way into it; with `addingNewAccount` the way into one more account. */
export function AuthenticationManager({ addingNewAccount, onLoginSuccessful }: Props) {
  return addingNewAccount ? <SignIn onLoginSuccessful={onLoginSuccessful} /> : <SignedInOrOut />;
}

function SignedInOrOut() {
  const { data: authState, loading } = useSubscription(authStateQuery);
  // Tells whether this run began signed in; a sign-in later on doesn't change it.
  const [initialAuthState, setInitialAuthState] = useState<AuthStateEnum>();
  if (!loading && !initialAuthState) setInitialAuthState(authState ?? AuthStateEnum.NoAuth);
  const isSignedIn = authState === AuthStateEnum.Authorized;
  useExpiryAlert(authState);
  const { globalPrefs } = useContext(GlobalPreferencesContext);
  const isSignedOut = !loading && !isSignedIn;
  useEffect(() => {
    if (!isSignedOut) return;
    host().splash.hide();
    // Whoever signs in next begins at the beginning, with data of their own.
    destroyWatcherCache();
    const { StateRestoration } = GlobalPreferenceKeys;
    if (globalPrefs.valueFor(StateRestoration)) globalPrefs.setValue(null, StateRestoration);
  }, [isSignedOut, globalPrefs]);
  if (loading) return <ThemedSplashScreen />;
  return isSignedIn ? <LoggedIn initialAuthState={initialAuthState} /> : <SignIn />;
}
