import { logger } from '../../core/logger';
import type { Level, Names, Route } from '../base/tree';
import { GlobalPreferenceKeys, NoteListQuery, type NoteListQueryType, type UserPreferences } from '../data';
import type { TraitCollection } from '../kit';

const persistVersion = 1;
const isPad = false;
/**
 * Parameters that aren't restored: drawn parts of a screen, and what only matters when it opens. For example, a note isn't
 * created a second time, and a list begins at its top without a search.
 */
const left = new Set([
  'headerLeft',
  'headerRight',
  'addonComponents',
  'loadStartedMeasurement',
  'newNoteParams',
  'noteViewEvent',
  'thenDo',
  'isNoteInEditState',
  'showTopTitle',
  'isSearchBarFocus',
  'isWriting',
]);

const withoutLeft = (key: string, value: unknown) => (left.has(key) ? undefined : value);

interface NavigationStateRecord {
  persistVersion: number;
  isPad: boolean;
  isHorizontalSizeCompact: boolean;
  isVerticalSizeCompact: boolean;
  navState: Level;
}

/** Removes what the library adds to a route. */
const plain = ({ key, name, params, state }: Route): Route => ({
  key,
  name,
  ...(params && { params }),
  ...(state && { state: { routes: state.routes.map(plain) } }),
});

export function persistNavigationState(state: Level, traits: TraitCollection, prefs: UserPreferences): void {
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = traits;
  const record: NavigationStateRecord = {
    persistVersion,
    isPad,
    isHorizontalSizeCompact,
    isVerticalSizeCompact,
    // The parameters of other screens over the main ones contain functions, which can't be stored.
    navState: { routes: state.routes.slice(0, state.routes[1]?.name === 'Settings' ? 2 : 1).map(plain) },
  };
  let text: string | undefined;
  try {
    text = JSON.stringify(record, withoutLeft);
  } catch {
    logger.debug('Unable to persist state restoration');
  }
  // Compare first: each step changes the tree about five times, and each write stores all settings.
  if (text !== prefs.valueFor(GlobalPreferenceKeys.StateRestoration))
    prefs.setValue(text, GlobalPreferenceKeys.StateRestoration);
}

/** Where the user was when the app ended. Only the first call gets it. */
export function loadNavigationState(
  traits: TraitCollection,
  prefs: UserPreferences,
  names: Names,
): Level | null {
  const text = prefs.valueFor(GlobalPreferenceKeys.StateRestoration);
  if (!text) return null;
  let stored: NavigationStateRecord;
  try {
    // Older versions have stored more.
    stored = JSON.parse(text as string, withoutLeft) as NavigationStateRecord;
  } catch {
    return null;
  }
  const expected = {
    persistVersion,
    isPad,
    isHorizontalSizeCompact: traits.isHorizontalSizeCompact,
    isVerticalSizeCompact: traits.isVerticalSizeCompact,
  };
  for (const [name, value] of Object.entries(expected)) {
    const received = stored?.[name as keyof typeof expected];
    if (received === value) continue;
    const what = name === 'persistVersion' ? 'version' : name;
    logger.warn(`State restoration ${what} mismatch, expected:`, value, 'received:', received);
    return null;
  }
  prefs.setValue(undefined, GlobalPreferenceKeys.StateRestoration);
  return reviveLevel(stored.navState, names);
}

/** Leaves out routes that no longer exist. A level without routes begins anew. */
function reviveLevel(level: Level | undefined, names: Names): Level | null {
  const routes = (level?.routes ?? []).flatMap((route): Route[] => {
    const below = names[route.name];
    if (below === undefined || (route.name === 'NoteEditor' && !route.params?.noteID)) return [];
    const state = below && reviveLevel(route.state, below);
    if (below && !state) return [];
    const { key, name, params } = route;
    return [{ key, name, ...(params && { params: reviveParams(params) }), ...(state && { state }) }];
  });
  return routes.length ? { routes } : null;
}
function reviveParams(params: NonNullable<Route['params']>): NonNullable<Route['params']> {
  const query = params.query as { type: NoteListQueryType; filter?: { containerId?: string } } | undefined;
  return query?.type ? { ...params, query: new NoteListQuery(query.type, query.filter) } : params;
}
