/*
 * Holds children back until the stored preferences have been read, then hands the store down
 * through a context. Both providers run `useLoaded`, which starts the read, calls the provider's
 * callback after a successful one, and lets the children appear in either case. The global store
 * comes from the context's default value, while the user's store is looked up by `userID`.
 */
import {
  type ComponentType,
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useMemo,
  useState,
} from 'react';
import { createLogger } from '../../../core/logger';
import { GlobalPreferenceKeys, UserPreferenceKeys } from './keys';
import { GLOBAL_PREFERENCES, preferencesOf, UserPreferences } from './UserPreferences';

const logger = createLogger('preferences');

export const UserPreferencesContext = createContext({ userPrefs: new UserPreferences() });
export const GlobalPreferencesContext = createContext({ globalPrefs: preferencesOf(GLOBAL_PREFERENCES) });

interface ProviderProps {
  children?: ReactNode;
  /** Shown until the preferences are there. */
  LoadingScreen?: ComponentType;
}

/** Reads the store. If that fails, it is logged, and the app goes on with the defaults. */
function useLoaded(
  store: UserPreferences,
  keys: Readonly<Record<string, string>>,
  failure: string,
  onReady: () => (() => void) | undefined,
): boolean {
  // Holds the loaded store itself, not a flag: when the store changes, `ready === store` is false
  // in that same render, so children aren't drawn with a store still being read.
  const [ready, setReady] = useState<UserPreferences>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: everything but the store is fixed for a provider
  useEffect(() => {
    let isLeft = false;
    let leave: (() => void) | undefined;
    void store
      .loadPreferencesFromPersistanceStorage(Object.values(keys))
      .then(
        () => {
          // If the provider has left or changed its store meanwhile, its cleanup has already run,
          // so nothing would undo what the callback does.
          if (!isLeft) leave = onReady();
        },
        // Don't rely on these values: the next try may be able to read the stored ones.
        (error) => logger.error(failure, error),
      )
      .then(() => {
        if (!isLeft) setReady(store);
      });
    return () => {
      isLeft = true;
      leave?.();
    };
  }, [store]);
  return ready === store;
}

export function GlobalPreferencesProvider({ children, LoadingScreen }: ProviderProps) {
  const value = useContext(GlobalPreferencesContext);
  const { globalPrefs } = value;
  const isReady = useLoaded(
    globalPrefs,
    GlobalPreferenceKeys,
    'Cannot load global preferences from local storage:',
    () => {
      const { LaunchCount } = GlobalPreferenceKeys;
      // Runs after a successful read, so a failed one can't replace the stored count with the
      // default plus one.
      globalPrefs.setValue(globalPrefs.numberFor(LaunchCount) + 1, LaunchCount);
      return undefined;
    },
  );
  if (!isReady) return LoadingScreen ? <LoadingScreen /> : null;
  return <GlobalPreferencesContext.Provider value={value}>{children}</GlobalPreferencesContext.Provider>;
}

export function UserPreferencesProvider({
  children,
  userID,
  LoadingScreen,
}: ProviderProps & { userID: string }) {
  const value = useMemo(() => ({ userPrefs: preferencesOf(userID) }), [userID]);
  const { userPrefs } = value;
  const isReady = useLoaded(
    userPrefs,
    UserPreferenceKeys,
    "Cannot load user's preferences from local storage: ",
    () => {
      const { UserPrefsReadyTimestamp } = UserPreferenceKeys;
      userPrefs.setValue(Date.now(), UserPrefsReadyTimestamp);
      // Run on leaving and on a change of store; after a failed read there is no timestamp to take
      // back.
      return () => userPrefs.setValue(null, UserPrefsReadyTimestamp);
    },
  );
  if (!isReady) return LoadingScreen ? <LoadingScreen /> : null;
  return <UserPreferencesContext.Provider value={value}>{children}</UserPreferencesContext.Provider>;
}
