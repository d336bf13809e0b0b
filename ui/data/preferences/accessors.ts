import { useCallback, useContext, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { Priority } from '../../../core/priority';
import { useSubscription } from '../client';
import { newestMessagesQuery, workChatPreferenceQuery } from '../documents/account';
import { featuresEnabled } from '../features';
import { defaultFor, type defaultSettings, GlobalPreferenceKeys, UserPreferenceKeys } from './keys';
import { MaybeBoolean } from './options';
import { GlobalPreferencesContext, UserPreferencesContext } from './providers';
import { GLOBAL_PREFERENCES, preferencesOf, type UserPreferences } from './UserPreferences';

export const useUserPreferences = () => useContext(UserPreferencesContext).userPrefs;
export const useGlobalPreferences = () => useContext(GlobalPreferencesContext).globalPrefs;

type Setter<T> = (value: T) => void;
interface Storage<T> {
  (): readonly [T, Setter<T>];
  /** Returns only the setter, for components that don't display the value. */
  (isSetterOnly: true): Setter<T>;
}

function useStored<T>(store: UserPreferences, key: string, otherwise: T, isSetterOnly = false) {
  const first = useCallback(() => (store.valueFor(key) ?? otherwise) as T, [store, key, otherwise]);
  const [value, show] = useState(first);
  useEffect(() => {
    if (isSetterOnly) return;
    show(first); // The value may have changed since the last drawing, or the store may be another one.
    const subscription = store.subscribe(key, (next) => show(() => next as T));
    return () => subscription.unsubscribe();
  }, [store, key, first, isSetterOnly]);
  const set = useCallback((next: T) => store.setValue(next, key), [store, key]);
  const pair = useMemo(() => [value, set] as const, [value, set]);
  return isSetterOnly ? set : pair;
}
type DefaultSettings = typeof defaultSettings;
interface CreateStorage {
  <Key extends keyof DefaultSettings>(key: Key): Storage<DefaultSettings[Key]>;
  /** For values without an entry in the default settings. */
  <T>(key: string, otherwise: T): Storage<T>;
}
const storage = (useStore: () => UserPreferences) =>
  ((key: string, otherwise: unknown = defaultFor(key)) =>
    (isSetterOnly?: boolean) =>
      useStored(useStore(), key, otherwise, isSetterOnly)) as CreateStorage;
/** An accessor of one setting: its value, the default as long as there is none, and how to change it. */
export const createUserStorage = storage(useUserPreferences);
export const createGlobalStorage = storage(useGlobalPreferences);

const preference =
  (useStore: () => UserPreferences) =>
  <T>(key: string, convert: (value?: unknown) => T, otherwise?: T): T => {
    const store = useStore();
    const follow = useCallback(
      (listener: () => void) => {
        const subscription = store.subscribe(key, listener);
        return () => subscription.unsubscribe();
      },
      [store, key],
    );
    const value = useSyncExternalStore(follow, () => store.valueFor(key));
    return useMemo(() => {
      if (value !== undefined && value !== null) return convert(value);
      if (otherwise !== undefined) return otherwise;
      const first = defaultFor(key);
      // Without an argument, the conversions return an empty value: 0, "", false or {}.
      return first === undefined ? convert() : convert(first);
    }, [key, value, convert, otherwise]);
  };
/** One setting through `Number`, `Boolean`, `String`, `Object` or a conversion like them; the caller follows its changes. */
export const usePreference = preference(useUserPreferences);
export const useGlobalPreference = preference(useGlobalPreferences);

export const useHasSeenOnboardingOnDevice = (): boolean =>
  useGlobalPreference(GlobalPreferenceKeys.OnboardingSeenOnDevice, Boolean);
/**
 * What the user has chosen on this device counts, then what they have chosen on another one. If they haven't, the chat is
 * shown if the service says so, or once it has a message. The latter works without a network.
 */
export function useWorkchatEnabled(): boolean {
  const choice = usePreference(UserPreferenceKeys.WorkChatEnabled, Number);
  const isChosen = choice !== MaybeBoolean.None;
  const { data: account } = useSubscription(workChatPreferenceQuery, undefined, { skip: isChosen });
  const isActive = account?.isActive ?? false;
  const { data: newest } = useSubscription(newestMessagesQuery, undefined, {
    priority: Priority.LOW,
    skip: isChosen || isActive || account?.isChosen === true,
  });
  return isChosen
    ? choice === MaybeBoolean.True
    : isActive || (newest ?? []).some(({ maxMessageID }) => maxMessageID);
}

const G = GlobalPreferenceKeys;
/** The calendar is on if either this build or a setting of the device says so. */
export const useIsCalendarOn = (): boolean =>
  useGlobalPreference(G.DebugCalendarWidgetEnabled, Boolean) || featuresEnabled.calendarWidget;
/** The same before anything is drawn. */
export async function isCalendarOn(): Promise<boolean> {
  if (featuresEnabled.calendarWidget) return true;
  const stored = preferencesOf(GLOBAL_PREFERENCES);
  // If the settings can't be read, nothing is switched on.
  await stored.loadPreferencesFromPersistanceStorage(Object.values(G)).catch(() => {});
  return stored.booleanFor(G.DebugCalendarWidgetEnabled);
}
export const useComingSoonMoreWidgetsShownG = createGlobalStorage(G.ComingSoonMoreWidgetsShown);
export const useCadenzoOverrides = createGlobalStorage(G.CadenzoOverrides);

const U = UserPreferenceKeys;
export const useNoteListPersonalizationChecklistU = createUserStorage(U.NoteListPersonalizationChecklist);
export const useEmailACopyTooltipPreference = createUserStorage(U.EmailACopyShowTooltip);
export const useTrackedExperimentDefaultButton = createUserStorage(U.TrackedExperimentNewDefaultButton);
export const useCreationButtonSelectionPreference = createUserStorage(U.CreationButtonSelection);
export const useCreateButtonSelectedActions = createUserStorage(U.CreationButtonSelectedButtons);
export const useCreationButtonOBEShowSessionU = createUserStorage(U.CreationButtonOBEShowSession);
export const usePromotionOverride = createUserStorage(U.PromotionOverrideMap);
export const useDefaultCreateButtonGesturesUsedU = createUserStorage(U.DefaultCreateButtonGesturesUsed);
/** Whether an earlier start on this device has found that the user needs no first run. */
export const useHasNoFirstRunAheadU = createUserStorage(U.NoFirstRunAhead);
export const useDateEligibleForGesturesOnboardingU = createUserStorage(U.DateEligibleForGesturesOnboarding);
