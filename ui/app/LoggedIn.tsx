/*
 * Waits for the current user's id from the data layer and mounts the signed-in interface for it,
 * keyed by that id, so a different user starts with fresh component state. LoggedIn shows the
 * splash screen until the subscribed id and the settled one agree; a switch between users first
 * clears the stored screen and waits for the logout cleanup. Below it, AppNavigationContainer
 * makes one Navigator from the stored state, ties it to storage, outside routes and the back
 * action, and renders the provider layers around RootStack. The initial auth state travels down
 * through LoggedInContext.
 */
import { memo, type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { logger } from '../../core/logger';
import { flushEvents } from '../../core/telemetry';
import { runLogoutCleanup } from '../account/logoutCallbacks';
import { useIsStepMeant } from '../base/back';
import { debounce } from '../base/timing';
import {
  AuthStateEnum,
  FormDraftsProvider,
  GlobalPreferenceKeys,
  GlobalPreferencesContext,
  getCurrentUserQuery,
  onLastCall,
  UserPreferencesProvider,
  useAppStatus,
  useLogLifecycleEffect,
  useSubscription,
} from '../data';
import {
  DevicePerformanceContext,
  host,
  ModalPresenterProvider,
  ThemedStatusBar,
  useLatest,
  useTraitCollection,
} from '../kit';
import { NotesAhead } from '../notes/NotesAhead';
import { AppLaunchContext } from '../notes/uiReadyMetric';
import { CadenzoBuildInvalidator, CadenzoProvider } from './Cadenzo';
import { features } from './features';
import { LoadingScreen } from './LoadingScreen';
import { Navigator } from './navigation/controller';
import { NavigationRoot } from './navigation/library';
import { namesOf } from './navigation/routes';
import { createProviderStack } from './providerStack';
import { RootStack } from './RootStack';
import { loadFirstScreen, openRoutesFromOutside, rootStackNavigatorRoutes } from './rootRoutes';
import { AppConfigContext } from './shell/AppConfig';
import { AppNavigationProvider } from './shell/AppNavigation';
import { DisableInteractionsProvider } from './shell/InteractionBlocker';
import { LoggedInContext } from './shell/LoggedInContext';
import { signedInLayers } from './shell/layers';
import { MainStackProvider } from './shell/MainStackContext';
import { AppNavigationNewNoteEditorProvider } from './shell/NewNoteNavigation';
import { SearchProvider } from './shell/SearchContext';
import { ThemedSplashScreen } from './shell/Splash';
import { SplitViewBarProvider } from './split/SplitViewBar';
import { loadNavigationState, persistNavigationState } from './stateRestoration';
import { useSyncActivator } from './useSyncActivator';

/** The signed-in app. It is built anew for each user, so nothing of the previous one stays in the UI. */
export const LoggedIn = memo(function LoggedIn({ initialAuthState }: { initialAuthState?: string }) {
  const { data: currentUserID } = useSubscription(getCurrentUserQuery);
  const { globalPrefs } = useContext(GlobalPreferencesContext);
  // Trails currentUserID until show runs. It is not reset when the user signs out, so a later
  // sign-in as somebody else still counts as a switch and runs the cleanup, while the same user
  // coming back skips it.
  const [activeUserID, setActiveUserID] = useState<string>();
  const [value, setValue] = useState<{ initialAuthState?: string; userID: string }>();

  useEffect(() => {
    if (!currentUserID || currentUserID === activeUserID) return;
    // The logout cleanup takes time. If the id changes again or the component unmounts meanwhile,
    // this flag is turned off and the late show does nothing, so an outdated id cannot become
    // active.
    let isLatest = true;
    const show = () => {
      if (!isLatest) return;
      setActiveUserID(currentUserID);
      // The key is left out if there is no auth state. The value is fixed at this point: when
      // initialAuthState changes later for the same user, the effect returns at its first check
      // and the context keeps the old one.
      setValue({ userID: currentUserID, ...(initialAuthState && { initialAuthState }) });
    };
    if (activeUserID) {
      // The next container reads this preference while it mounts, so it has to be empty before
      // show runs. Otherwise the new user would start on a screen of the previous one.
      globalPrefs.setValue(null, GlobalPreferenceKeys.StateRestoration);
      logger.info('The StateRestoration got cleared due to UserID change, ', currentUserID);
      void runLogoutCleanup().then(show);
    } else show();
    return () => {
      isLatest = false;
    };
  }, [currentUserID, activeUserID, globalPrefs, initialAuthState]);

  // Right after a switch, activeUserID still names the previous user. Comparing the two ids here
  // takes the old screens away in that same render, before the effect has even started.
  if (!activeUserID || activeUserID !== currentUserID || !value) return <ThemedSplashScreen />;
  return (
    <LoggedInContext.Provider value={value}>
      <AppNavigationContainer key={activeUserID} userID={shortUserID(activeUserID)} />
    </LoggedInContext.Provider>
  );
});
/** The number at the end of a user's id. */
const shortUserID = (userID: string): string => /\d+(?=\D*$)/.exec(userID)?.[0] ?? userID;

/**
 * The state initializer asks the host once per mount. The context value therefore stays the same
 * object, and its consumers do not render again whenever this provider does.
 */
const DevicePerformanceProvider = ({ children }: { children: ReactNode }) => {
  const [value] = useState(() => ({ isHighPerformingDevice: host().device.isHighPerforming }));
  return <DevicePerformanceContext.Provider value={value}>{children}</DevicePerformanceContext.Provider>;
};
/**
 * Takes the AppNavigationProvider slot in the stack below, so the status bar is mounted inside
 * that provider, next to the screens.
 */
const NavigationWithStatusBar = ({ children }: { children: ReactNode }) => (
  <AppNavigationProvider>
    <ThemedStatusBar />
    {children}
  </AppNavigationProvider>
);

/**
 * Takes the UserPreferencesProvider slot and nests the form drafts inside it, both for the same
 * short id. NotesAhead is a sibling of the drafts, so the screens do not move in the tree whether
 * it is there or not.
 */
function StoredPreferences({ userID, children }: { userID: string; children: ReactNode }) {
  // After a sign-in, the notes are still being downloaded, and each of them would change the answer.
  const hasNotes = useContext(LoggedInContext).initialAuthState === AuthStateEnum.Authorized;
  return (
    <UserPreferencesProvider userID={userID} LoadingScreen={ThemedSplashScreen}>
      {hasNotes && <NotesAhead />}
      <FormDraftsProvider userID={userID}>{children}</FormDraftsProvider>
    </UserPreferencesProvider>
  );
}

/**
 * Built once, outside of any component. A stack made during a render would be a new component type
 * each time, and React would then remount everything under it. The keys name the slots; two of
 * them are filled by the wrappers above instead of the provider of that name.
 */
const SignedInLayers = createProviderStack(
  signedInLayers,
  features.map(({ layers }) => layers),
  {
    DisableInteractionsProvider,
    UserPreferencesProvider: StoredPreferences,
    CadenzoProvider,
    LoadingScreen,
    AppNavigationProvider: NavigationWithStatusBar,
    ModalPresenterProvider,
    CadenzoBuildInvalidator,
    DevicePerformanceProvider,
    SplitViewBarProvider,
    MainStackProvider,
    AppNavigationNewNoteEditorProvider,
    SearchProvider,
  },
);

/** If the app still answers after this time, the next start may open the same screen: a note could freeze it each time. */
const PROVEN_MS = 2000;
/** Restores the screen of the last time, and stores each step. */
function AppNavigationContainer({ userID }: { userID: string }) {
  useLogLifecycleEffect('AppContainer');
  useEventsFlusher();
  useSyncActivator();
  useEffect(() => host().keepData(), []);
  const { globalPrefs } = useContext(GlobalPreferencesContext);
  const traits = useTraitCollection();
  // The saving effect reads the traits through this ref. As a dependency, they would restart the
  // effect on each resize and cancel a save that is still waiting.
  const latestTraits = useLatest(traits);
  // The same list of route names goes to the loader and to the Navigator, so the restored state
  // and the navigator agree on what exists. The first screen is requested here, before anything
  // renders it. Traits count only as they are at mount.
  const [navigator] = useState(() => {
    const names = namesOf(rootStackNavigatorRoutes);
    const made = new Navigator(names, loadNavigationState(traits, globalPrefs, names));
    loadFirstScreen(made.state);
    return made;
  });
  // Steps are saved after a pause, while going to the background and the last call save at once.
  // With steps at 0 and 1500 ms, for example, one save follows at 3500 ms.
  useEffect(() => {
    const persist = () => persistNavigationState(navigator.state, latestTraits.current, globalPrefs);
    const persistLater = debounce(persist, PROVEN_MS);
    const stopFollowing = navigator.subscribe(persistLater);
    const stopWatching = host().appState.onChange((status) => status === 'background' && persist());
    // Another window may go on from here.
    const forget = onLastCall(async () => persist());
    // Cancelling matters at a user switch: a save still waiting would write the old user's screen
    // back after LoggedIn has cleared it. React runs this cleanup before the new effect there.
    return () => {
      stopFollowing();
      stopWatching();
      forget();
      persistLater.cancel();
    };
  }, [navigator, globalPrefs, latestTraits]);
  useEffect(() => openRoutesFromOutside(navigator), [navigator]);
  // Alerts and sheets over the screens have registered later, so they are asked first.
  const isStepMeant = useIsStepMeant();
  // Object.assign copies the properties of navigator.backHandler onto the function made here,
  // which is new for each run of the effect. If the step is not meant, the navigator is not asked
  // and stays where it is.
  useEffect(() => {
    const back = () => isStepMeant() && navigator.back();
    return host().back.addHandler(Object.assign(back, navigator.backHandler));
  }, [navigator, isStepMeant]);
  const { initialAuthState } = useContext(LoggedInContext);
  const { nativeAppStartTime = 0 } = useContext(AppConfigContext);
  // Memoized so that consumers get a new object only when one of the three inputs changes. A
  // missing start time counts as 0.
  const launch = useMemo(
    () => ({ nativeAppStartTime, userID, wasSignedIn: initialAuthState === AuthStateEnum.Authorized }),
    [nativeAppStartTime, userID, initialAuthState],
  );
  return (
    <AppLaunchContext.Provider value={launch}>
      <NavigationRoot navigator={navigator}>
        <SignedInLayers userID={userID}>
          <RootStack />
        </SignedInLayers>
      </NavigationRoot>
    </AppLaunchContext.Provider>
  );
}

/** Sends recorded events to the data layer as soon as the app goes out of sight, since the page may be closed then. */
function useEventsFlusher(): void {
  const status = useAppStatus();
  const last = useRef(status);
  // Flushes only on the change away from active. Going from active to inactive to background
  // flushes once, at the first change, because the ref then already holds inactive. At mount both
  // values are equal, so nothing is sent.
  useEffect(() => {
    if (last.current === 'active' && status !== 'active') void flushEvents();
    last.current = status;
  }, [status]);
}
