import { useEffect } from 'react';
import { SignIn } from '../account/SignIn';
import { AuthStateEnum, authStateQuery, useSubscription } from '../data';
import { host } from '../kit';
import { LoggedIn } from './LoggedIn';
import { ThemedSplashScreen } from './Splash';

interface Props {
  debug: boolean;
  addingNewAccount: boolean;
  onError(error: Error): void;
}
/** The signed-in app, or the way into it. The sign-in screens take this place with their own module. */
export function AuthenticationManager(_: Props) {
  const { data: authState, loading } = useSubscription(authStateQuery);
  const isSignedIn = authState === AuthStateEnum.Authorized;
  useEffect(() => {
    if (!loading && !isSignedIn) host().splash.hide();
  }, [loading, isSignedIn]);
  if (loading) return <ThemedSplashScreen />;
  return isSignedIn ? <LoggedIn initialAuthState={authState} /> : <SignIn />;
}
