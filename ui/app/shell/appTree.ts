/** Readings of the app's tree: the drawer's route holds the main stack; what lies above it covers everything. */

import { findRoute, focusedRoute, type Level, type Route } from '../../base/tree';
import type { RouteParams } from '../../kit';

const mainStack = (tree: Level): Level | undefined => tree.routes[0]?.state?.routes[0]?.state;

interface NavigationData {
  /** The focused route of the main stack, even if something covers it. */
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

/** A list and the note beside it are one screen with the same parameters. The inner route has the latest. */
export const paramsOf = (route: Route | undefined): RouteParams => ({
  ...route?.params,
  ...route?.state?.routes[0]?.params,
});

/** The route of the note that is shown, in full or beside its list. Screens that cover the main ones are ignored. */
export function shownNote(tree: Level): Route | undefined {
  const top = getNavigationData(tree).mainStackRoutes.at(-1);
  // If the window has become too narrow for both, only the list is visible.
  const beside = top?.params?.isSplitMounted ? findRoute(top, 'NoteEditorDetail', 'SpaceDetail') : undefined;
  return findRoute(top, 'NoteEditor') ?? beside;
}
export const isNoteInEditMode = (tree: Level): boolean => Boolean(shownNote(tree)?.params?.isNoteInEditState);
