/*
 * Chooses what to show from the stored sign-in state: the migration of old accounts, the signed-in
 * app, the sign-in form, or the splash while this is undecided. Signing out goes through a cleanup
 * first, and the form appears only once that has finished. The signed-in code is fetched
 * separately: the form asks for it early, Suspense covers the wait, and a failed fetch leads to a
 * view with a retry. Refs and effects in SignedInOrOut keep track of the changes between the two
 * states.
 */
import { Suspense, useContext, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { logger } from '../../core/logger';
import { useExpiryAlert } from '../account/expiry';
import { useAppLaunchEventReporter, useInitialDownSyncEventReporter } from '../account/launchReports';
import { useLegacyAccounts } from '../account/legacy/legacyAccounts';
import { MigrationScreen } from '../account/legacy/MigrationScreen';
import { runLogoutCleanup } from '../account/logoutCallbacks';
import { SignIn, type SignInProps } from '../account/SignIn';
import { useUnauthenticatedAppRouter } from '../account/signedOutLinks';
import { Boundary } from '../base/Boundary';
import { useLoaded } from '../base/loading';
import { SignedOutNotice } from '../capture/shareIn/SignedOutNotice';
import {
  AuthStateEnum,
  authStateQuery,
  GlobalPreferenceKeys,
  GlobalPreferencesContext,
  useSubscription,
} from '../data';
import { I18NTable, translate } from '../i18n';
import { BasicButton, EmptyStateContent, host, SyncProgressContext, space, useTheme } from '../kit';
import { ThemedSplashScreen } from './shell/Splash';
import { fetchSignedInApp, getLoggedIn, NotFetchedError, rememberSignedIn } from './signedInApp';

/** The signed-in app, or the way into it; with `addingNewAccount` the way into one more account. */
export const AuthenticationManager = (props: SignInProps) =>
  props.addingNewAccount ? <SignIn {...props} /> : <SignedInOrOut {...props} />;

function SignedInOrOut(props: SignInProps) {
  const { data: authState, loading } = useSubscription(authStateQuery);
  // Tells whether this run began signed in; a sign-in later on doesn't change it.
  const [initialAuthState, setInitialAuthState] = useState<AuthStateEnum>();
  // Setting state while rendering makes React render again at once, before the children see an
  // undefined value. A missing state counts as NoAuth.
  if (!loading && !initialAuthState) setInitialAuthState(authState ?? AuthStateEnum.NoAuth);
  const isSignedIn = authState === AuthStateEnum.Authorized;
  useExpiryAlert(authState);
  const { syncPercent, backgroundSyncPercent } = useContext(SyncProgressContext);
  useAppLaunchEventReporter(authState, backgroundSyncPercent);
  useInitialDownSyncEventReporter(authState, syncPercent);
  // Passes undefined until the state is known, so that loading isn't taken for being signed out.
  const isUpgrading = useLegacyAccounts(loading ? undefined : (authState ?? AuthStateEnum.NoAuth));
  // Tells a sign-out during this run from a start without an account. It is a ref because a change
  // of it needs no new render.
  const wasSignedIn = useRef(false);
  useEffect(() => {
    if (!isSignedIn) return;
    wasSignedIn.current = true;
    // Fetched only after sign-in. A failure costs nothing but the log entry, so it ends as a
    // warning.
    import('../services/diagnostics/environmentInfo').then(
      (file) => file.logStartupInfo(),
      (error) => logger.warn('Nobody describes the environment', error),
    );
  }, [isSignedIn]);
  const { globalPrefs } = useContext(GlobalPreferencesContext);
  const isSignedOut = !loading && !isSignedIn;
  useEffect(() => {
    // While loading, isSignedIn is false even for a signed-in user, and storing that would be
    // wrong.
    if (!loading) rememberSignedIn(isSignedIn);
  }, [loading, isSignedIn]);
  const [isCleanedUp, setIsCleanedUp] = useState(false);
  useEffect(() => {
    if (!isSignedOut) return;
    // The next user starts on the first screen, with their own data.
    const { StateRestoration } = GlobalPreferenceKeys;
    if (globalPrefs.valueFor(StateRestoration)) globalPrefs.setValue(null, StateRestoration);
    // After a start without an account there is nothing to clean, so the promise is already
    // resolved and the form follows almost at once. After a real sign-out the form waits for
    // runLogoutCleanup.
    const cleaning = wasSignedIn.current ? runLogoutCleanup() : Promise.resolve();
    wasSignedIn.current = false;
    // If someone signs in before the cleanup ends, its late result must not count. The function
    // returned below also resets isCleanedUp, so the next sign-out waits for its own cleanup.
    let isCurrent = true;
    void cleaning.then(() => isCurrent && setIsCleanedUp(true));
    return () => {
      isCurrent = false;
      setIsCleanedUp(false);
    };
  }, [isSignedOut, globalPrefs]);
  // Goes before the other cases, since an upgrade takes precedence whatever the sign-in state is.
  if (isUpgrading) return <MigrationScreen />;
  if (isSignedIn)
    return (
      <Boundary name="LoggedIn" fallback={(_, error) => whenNotFetched(error)}>
        <Suspense fallback={<ThemedSplashScreen />}>
          <SignedIn initialAuthState={initialAuthState} />
        </Suspense>
      </Boundary>
    );
  // The splash covers both loading and cleaning up, so no form is offered while the last user's
  // data is still being removed.
  return isSignedOut && isCleanedUp ? <SignedOut {...props} /> : <ThemedSplashScreen />;
}

/**
 * A component of its own, because Suspense and Boundary act only on what happens below them, not
 * in the component that renders them.
 */
function SignedIn({ initialAuthState }: { initialAuthState: AuthStateEnum | undefined }) {
  const LoggedIn = useLoaded(getLoggedIn);
  return <LoggedIn initialAuthState={initialAuthState} />;
}

/**
 * Only a failed fetch can be helped by trying again. Throwing any other error out of the fallback
 * passes it to the next boundary further out.
 */
function whenNotFetched(error: unknown) {
  if (error instanceof NotFetchedError) return <NotFetched />;
  throw error;
}
/** Reloads the page, which also gets the newest build. Since that needs the network, first check whether there is one. */
const tryAgain = () =>
  host()
    .hasNewerBuild()
    .then(host().restart, () => {});

/** Shown if the code that follows a first sign-in couldn't be fetched. */
function NotFetched() {
  const { bgPrimaryColor } = useTheme();
  return (
    <View role="alert" style={{ flex: 1, justifyContent: 'center', backgroundColor: bgPrimaryColor }}>
      <EmptyStateContent
        mainText={translate(I18NTable.Login, 'noConnection')}
        secondaryText={translate(I18NTable.Errors, 'webviewLoadFailedSubtitle')}
        buttonView={
          <View style={{ marginTop: space.lg }}>
            <BasicButton onPress={tryAgain}>{translate(I18NTable.LoadingScreen, 'tryAgain')}</BasicButton>
          </View>
        }
      />
    </View>
  );
}

/** Lets the form appear before other code is fetched. */
const MOMENT_MS = 500;
function SignedOut(props: SignInProps) {
  useUnauthenticatedAppRouter();
  useEffect(() => {
    host().splash.hide();
    // Fetch the code of the next screens while the user is typing.
    const timer = setTimeout(fetchSignedInApp, MOMENT_MS);
    // Whoever leaves the form within 500 ms doesn't start the fetch from here.
    return () => clearTimeout(timer);
  }, []);
  return (
    <>
      <SignIn {...props} />
      <SignedOutNotice />
    </>
  );
}
