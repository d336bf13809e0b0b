/** What the shell takes from the UI's data access until that is merged; then this file goes. */
import {
  type ComponentType,
  createContext,
  createElement,
  type ReactNode,
  useContext,
  useEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import { recordEvent, recordMetric } from '../../core/telemetry';
import { gql } from '../data/client';
import { host } from '../kit';

/**
 * `mainRoutes.tsx` reads `home` once, when it loads, so changing it later wouldn't switch the
 * routes. With `false`, `Home` comes last and the app starts at `NoteList`.
 */
export const featuresEnabled = {
  tasks: false,
  home: false,
  backgroundSync: false,
  creationButtonCustomization: false,
};

export interface ClientEvent {
  category: string;
  action: string;
  label?: string;
  /**
   * Lets an event carry further fields. They are `unknown`, so a reader has to check their type.
   */
  [field: string]: unknown;
}
export const recordClientEvent = (event: ClientEvent) => recordEvent(event);

export const MetricName = {
  AppLaunchTimeUIThread: 'AppLaunchTimeUIThread',
  AppLaunchTimeVellora: 'AppLaunchTimeVellora',
  AppLaunchTimePostVellora: 'AppLaunchTimePostVellora',
  AppLaunchTimeRoot: 'AppLaunchTimeRoot',
  AppCrashCount: 'AppCrashCount',
  CadenzoLoaded: 'CadenzoLoaded',
  CadenzoTimeout: 'CadenzoTimeout',
  SyncEnded: 'SyncEnded',
  NoteListLoadStart: 'NoteListLoadStart',
  NoteEditorLoadStart: 'NoteEditorLoadStart',
  NoteEditorGetContainer: 'NoteEditorGetContainer',
  NoteEditorGetTags: 'NoteEditorGetTags',
} as const;
export const MetricLevel = { Debug: 0, Prod: 1 } as const;
export interface Measurement {
  name: string;
  start: number;
  params?: Record<string, unknown>;
}
/**
 * Records nothing by itself. Use it when the start was taken earlier; `beginMeasurement` takes the
 * present time instead.
 */
export const createMeasurement = (
  name: string,
  start: number,
  _parent?: Measurement,
  params?: Record<string, unknown>,
  _level?: number,
): Measurement => ({ name, start, params });
export const beginMeasurement = (
  name: string,
  parent?: Measurement,
  params?: Record<string, unknown>,
  level?: number,
) => createMeasurement(name, Date.now(), parent, params, level);
/**
 * A start of 1000 and an end of 1250 give a duration of 250 milliseconds. `date` is the time of
 * this call even if `end` is passed. The parameters are spread last: those given here win over
 * those from the start, and one called `duration` would replace the computed value.
 */
export const endMeasurement = (of: Measurement, params?: Record<string, unknown>, end = Date.now()) =>
  recordMetric({ name: of.name, date: Date.now(), duration: end - of.start, ...of.params, ...params });
export const recordClientMetric = recordMetric;

// -------------------------------------------------------------------------------------------- note lists

export const NoteListQueryType = { AllNotes: 1, Notebook: 2, Tag: 3, Space: 4, Trash: 5, Stack: 6 } as const;
export type NoteListQueryType = (typeof NoteListQueryType)[keyof typeof NoteListQueryType];
export class NoteListQuery {
  readonly type: NoteListQueryType;
  readonly filter?: { containerId?: string | null };
  constructor(type: NoteListQueryType, filter?: { containerId?: string | null }) {
    this.type = type;
    if (filter) this.filter = filter;
  }
  /**
   * Needs both an id and a type that has containers. Type 4 with the id 's1' gives `{ type:
   * 'Workspace', id: 's1' }`; all notes and the trash give null even with an id. The names are
   * those that the queries below use.
   */
  get container(): { type: string; id: string } | null {
    const id = this.filter?.containerId;
    const type = { 1: '', 2: 'Notebook', 3: 'Tag', 4: 'Workspace', 5: '', 6: 'Stack' }[this.type];
    return id && type ? { type, id } : null;
  }
  get containerId(): string | null {
    return this.container?.id ?? null;
  }
  /**
   * Narrower than `container`: a query for a tag or a stack has a container, but gives null here.
   */
  get containerForNewNotes() {
    return this.type === 2 || this.type === 4 ? this.container : null;
  }
  get containerIdForNewNotes(): string | null {
    return this.containerForNewNotes?.id ?? null;
  }
  /**
   * The arrow reads `allNotes` when called, by which time the constant below the class exists.
   * Each call returns the same object, whereas `notesInNotebookQuery` makes a new one.
   */
  static allNotesQuery = () => allNotes;
  static notesInNotebookQuery = (containerId: string) => new NoteListQuery(2, { containerId });
}
const allNotes = new NoteListQuery(1);

// -------------------------------------------------------------------------------------------- preferences

export const GlobalPreferenceKeys = {
  StateRestoration: 'StateRestoration',
  ThemeName: 'theme',
  PasscodeEnabled: 'passcode.enabled',
  TracingEnabled: 'tracing.enabled',
  LaunchCount: 'LaunchCount',
  CadenzoOverrides: 'CadenzoOverrides',
} as const;
/**
 * Keeps all values of one id in memory, so that reads are synchronous, and stores them as one JSON
 * text. `load` has to finish before the values are used or set, since it replaces everything in
 * memory; the providers hold back their children until then.
 */
export class UserPreferences {
  private storage: Record<string, unknown> = {};
  private readonly listeners = new Set<() => void>();
  private readonly key: string;
  constructor(id: string) {
    this.key = `Preferences::${id}`;
  }
  /**
   * A missing entry counts as an empty object. Listeners aren't told; `useLoaded` draws again once
   * the promise resolves.
   */
  async load(): Promise<void> {
    this.storage = JSON.parse((await host().keyValue.getItem(this.key)) ?? '{}') as Record<string, unknown>;
  }
  /**
   * Memory changes first, so listeners already read the new value, while the write goes on
   * unawaited. JSON drops `undefined`, so a key set to that is absent after the next load.
   */
  setValue(value: unknown, key: string): void {
    this.storage = { ...this.storage, [key]: value };
    void host().keyValue.setItem(this.key, JSON.stringify(this.storage));
    // Goes over a copy, so a listener that is added or removed during the round doesn't alter it.
    for (const listener of [...this.listeners]) listener();
  }
  valueFor = (key: string): unknown => this.storage[key];
  booleanFor = (key: string): boolean => Boolean(this.storage[key]);
  /**
   * The fallback counts only for an absent key. A stored `null` gives false, even with the
   * fallback `true`.
   */
  safeBooleanFor = (key: string, fallback: boolean): boolean =>
    key in this.storage ? Boolean(this.storage[key]) : fallback;
  /**
   * An arrow, because it is passed on without its object. It stays the same function for a store,
   * so `useSyncExternalStore` doesn't subscribe anew at each draw.
   */
  readonly follow = (listener: () => void) => {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  };
}
/**
 * Outside a provider, code gets this store, which nobody has loaded: reads give the fallbacks
 * until something is set.
 */
export const GlobalPreferencesContext = createContext({ globalPrefs: new UserPreferences(':GLOBAL') });
export const UserPreferencesContext = createContext({ userPrefs: new UserPreferences('') });

interface ProviderProps {
  children: ReactNode;
  LoadingScreen?: ComponentType;
}
/**
 * Remembers which store was loaded instead of a mere flag. When the user changes, the new store
 * differs from the remembered one, so the same draw already returns false.
 */
function useLoaded(store: UserPreferences): boolean {
  const [loaded, setLoaded] = useState<UserPreferences>();
  // `void` keeps the promise from being returned, as React would take it for a cleanup function.
  useEffect(() => void store.load().then(() => setLoaded(store)), [store]);
  return loaded === store;
}
export function GlobalPreferencesProvider({ children, LoadingScreen }: ProviderProps) {
  const value = useMemo(() => ({ globalPrefs: new UserPreferences(':GLOBAL') }), []);
  if (!useLoaded(value.globalPrefs)) return LoadingScreen ? createElement(LoadingScreen) : null;
  return createElement(GlobalPreferencesContext.Provider, { value }, children);
}
/**
 * Another `userID` makes a new store. Until it has loaded, the loading screen or nothing replaces
 * the children, so these lose their local state.
 */
export function UserPreferencesProvider({
  children,
  userID,
  LoadingScreen,
}: ProviderProps & { userID: string }) {
  const value = useMemo(() => ({ userPrefs: new UserPreferences(userID) }), [userID]);
  if (!useLoaded(value.userPrefs)) return LoadingScreen ? createElement(LoadingScreen) : null;
  return createElement(UserPreferencesContext.Provider, { value }, children);
}

/**
 * Works in three steps: the store, then key and fallback, then a hook. The last function calls
 * hooks, so the rules of hooks apply to it.
 */
const accessor =
  (store: () => UserPreferences) =>
  <T>(key: string, fallback: T) =>
  (): [T, (value: T) => void] => {
    const prefs = store();
    // Values are compared by identity. Setting another key doesn't redraw this user, and an array
    // changed in place wouldn't either, so pass a new one.
    const value = useSyncExternalStore(prefs.follow, () => prefs.valueFor(key)) as T | null | undefined;
    // A stored `null` also yields the fallback, but 0 and false are kept.
    return [value ?? fallback, (next) => prefs.setValue(next, key)];
  };
export const createGlobalStorage = accessor(() => useContext(GlobalPreferencesContext).globalPrefs);
export const createUserStorage = accessor(() => useContext(UserPreferencesContext).userPrefs);
export const useCreationButtonSelectionPreference = createUserStorage<number | null>(
  'CreationButtonSelection',
  null,
);
/**
 * The fallback array is created once, so its identity is stable between draws.
 */
export const useCreateButtonSelectedActions = createUserStorage<number[]>(
  'CreationButtonSelectedButtons',
  [],
);
export const useCadenzoOverrides = createGlobalStorage<string[]>('CadenzoOverrides', []);

// -------------------------------------------------------------------------------------------- documents

const byId = <T>(type: string, fields: string) =>
  gql<T, { id: string }>(`query ($id: String!) { ${type}(id: $id) { ${fields} } }`);
export const getCurrentUserQuery = gql<string>('query CurrentUserIDQuery { currentUserID }');
/**
 * The type is written by hand beside the document, so a change to the fields needs both.
 */
export const syncProgressQuery = gql<{
  progressPercent?: number | null;
  backgroundProgressPercent?: number | null;
  adaptiveDownsyncType?: string | null;
  syncProgressType?: string | null;
}>(
  'query syncProgressQuery { SyncState { progressPercent backgroundProgressPercent adaptiveDownsyncType syncProgressType } }',
);
export const cadenzoPropsQuery = gql<string>('{ me { cadenzoProps { jsonValue } } }');
export const defaultNotebookIDQuery = gql<string>('{ me { defaultNotebook { ... on Notebook { id } } } }');
export const notebookPermissionsQuery = byId<{ canCreateNote: boolean }>(
  'Notebook',
  'CommandPolicy { canCreateNote canShare }',
);
export const spacePermissionsQuery = byId<{ canCreateNote: boolean }>(
  'Workspace',
  'CommandPolicy { canCreateNote canShare }',
);
/**
 * Becomes `query ($id: String!) { Notebook(id: $id) { label } }`.
 */
export const notebookLabelQuery = byId<string>('Notebook', 'label');
export const spaceLabelQuery = byId<string>('Workspace', 'label');
export const tagLabelQuery = byId<string>('Tag', 'label');
export const savedSearchQueryQuery = byId<string>('SavedSearch', 'query');
export const notebookStackQuery = byId<string | null>('Notebook', 'stack { ... on Stack { id } }');
/**
 * Its variable is called `notebook`, not `id` as in the queries made by `byId`.
 */
export const notebookAcceptInviteMutation = gql<{ success: boolean; result: string }, { notebook: string }>(
  'mutation ($notebook: String!) { notebookAcceptInvite(notebook: $notebook) { success result } }',
);

// -------------------------------------------------------------------------------------------- texts of the data layer

export const AuthStateEnum = { Authorized: 'Authorized' } as const;
/**
 * `syncProgressQuery` types its fields as plain strings or null, so allow for values that aren't
 * listed.
 */
export const SyncProgressTypeEnum = {
  None: 'NONE',
  InitialDownsync: 'INITIAL_DOWNSYNC',
  Reindexing: 'REINDEXING',
  DbMigration: 'DB_MIGRATION',
} as const;
export const AdaptiveDownsyncTypeEnum = {
  None: 'NONE',
  FullDownsyncSmallAccount: 'FULL_DOWNSYNC_SMALL_ACCOUNT',
  FullDownsyncLargeAccount: 'FULL_DOWNSYNC_LARGE_ACCOUNT',
  LimitedDownsync: 'LIMITED_DOWNSYNC',
} as const;
