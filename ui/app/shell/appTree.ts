/** Readings of the app's tree: the drawer's route holds the main stack; what lies above it covers everything. */

import { findRoute, focusedRoute, type Level, type Route } from '../../base/tree';
import type { RouteParams } from '../../kit';

const mainStack = (tree: Level): Level | undefined => tree.routes[0]?.state?.routes[0]?.state;

interface NavigationData {
  /** The main stack's focused route, also while something covers it. */
  currentRoute?: Route;
  mainStackRoutes: readonly Route[];
  /** The drawer's route, then what covers the main screens. */
  navigationRoutes: readonly Route[];
  navigationState: Level;
}
export function getNavigationData(tree: Level): NavigationData {
  const main = mainStack(tree);
  return {
    ...(main && { currentRoute: focusedRoute(main) }),
    mainStackRoutes: main?.routes ?? [],
    navigationRoutes: tree.routes,
    navigationState: tree,
  };
}

/** A list beside its note is one screen with one set of parameters, of which the inner route has the latest. */
export const paramsOf = (route: Route | undefined): RouteParams => ({
  ...route?.params,
  ...route?.state?.routes[0]?.params,
});

/** The route of the note that is shown, full screen or beside its list; what covers the main screens doesn't count. */
export function shownNote(tree: Level): Route | undefined {
  const top = getNavigationData(tree).mainStackRoutes.at(-1);
  // A window that has become too narrow for both shows the list alone, and the note only waits.
  const beside = top?.params?.isSplitMounted ? findRoute(top, 'NoteEditorDetail', 'SpaceDetail') : undefined;
  return findRoute(top, 'NoteEditor') ?? beside;
}
export const isNoteInEditMode = (tree: Level): boolean => Boolean(shownNote(tree)?.params?.isNoteInEditState);
