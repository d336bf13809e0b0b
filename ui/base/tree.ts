/**
 * The place of the user in the app, as a value: levels of routes, of which each may contain another level. Each step is a
 * function from one tree to the next, so no step depends on the screens that are drawn.
 */
import { uuid } from '../../core/ids';
import type { RouteParams } from './navigation';

export interface Route {
  readonly key: string;
  readonly name: string;
  readonly params?: RouteParams;
  readonly state?: Level;
}
export interface Level {
  readonly index?: number;
  readonly routes: readonly Route[];
}

/**
 * The routes that a level may contain. A route with names of its own contains a level, which begins with the first of them.
 */
export interface Names {
  readonly [name: string]: Names | null;
}

/** The way from the tree's root to a route: the index at each level. */
export type Path = readonly number[];

export const indexOf = (level: Level): number => level.index ?? level.routes.length - 1;
export const focusedRoute = (level: Level): Route => level.routes[indexOf(level)]!;

export function pathTo(level: Level, key: string): Path | null {
  for (const [i, route] of level.routes.entries()) {
    if (route.key === key) return [i];
    const below = route.state && pathTo(route.state, key);
    if (below) return [i, ...below];
  }
  return null;
}
export function routeAt(tree: Level, path: Path): Route | undefined {
  let level: Level | undefined = tree;
  let route: Route | undefined;
  for (const i of path) {
    route = level?.routes[i];
    level = route?.state;
  }
  return route;
}
/** The first route so named at or below the given one, nearest to it first. */
export function findRoute(route: Route | undefined, ...names: string[]): Route | undefined {
  if (!route || names.includes(route.name)) return route;
  for (const below of route.state?.routes ?? []) {
    const found = findRoute(below, ...names);
    if (found) return found;
  }
  return undefined;
}
/** Every route, each before those that it holds. */
export const allRoutes = ({ routes }: Level): Route[] =>
  routes.flatMap((route) => [route, ...(route.state ? allRoutes(route.state) : [])]);
/** Every route that is shown, from the outermost in. */
export function focusedPath(tree: Level): Route[] {
  const shown: Route[] = [];
  for (let level: Level | undefined = tree; level; level = shown.at(-1)?.state)
    shown.push(focusedRoute(level));
  return shown;
}

const holds = (names: Names, name: string): boolean =>
  Object.hasOwn(names, name) || Object.values(names).some((below) => below !== null && holds(below, name));
/** The name at this level that leads to `name`: the same one, or that of the route that contains it. */
const towards = (names: Names, name: string): string | undefined =>
  Object.hasOwn(names, name)
    ? name
    : Object.keys(names).find((key) => names[key] != null && holds(names[key], name));

/** Creates a route with everything in it. The wanted route and those that contain it get the same parameters. */
export function makeRoute(names: Names, name: string, params?: RouteParams): Route {
  const own = towards(names, name);
  if (own === undefined) throw new Error(`There is no route ${name}`);
  const below = names[own];
  return {
    key: `${own}-${uuid()}`,
    name: own,
    ...(params && { params }),
    ...(below && {
      state: { routes: [makeRoute(below, own === name ? Object.keys(below)[0]! : name, params)] },
    }),
  };
}

const withRoutes = (level: Level, routes: readonly Route[]): Level => ({
  ...level,
  routes,
  index: routes.length - 1,
});
function changeLevel(level: Level, path: Path, change: (level: Level) => Level): Level {
  const [at, ...rest] = path;
  if (at === undefined) return change(level);
  const route = level.routes[at]!;
  const state = route.state && changeLevel(route.state, rest, change);
  return state === route.state
    ? level
    : { ...level, routes: level.routes.map((old, i) => (i === at ? { ...old, state } : old)) };
}

/**
 * `push` always adds a route. `navigate` goes back to the lowest route of that name and adds the parameters, or pushes if
 * there is none. If another route contains the name, that is opened with it.
 */
function open(
  level: Level,
  names: Names,
  name: string,
  params: RouteParams | undefined,
  isPush: boolean,
): Level {
  const own = towards(names, name)!;
  const below = names[own];
  const at = level.routes.findIndex((route) => route.name === own);
  if (own !== name && below) {
    // If it is already on top, the user is there. A lower one doesn't count.
    const held = focusedRoute(level).name === own ? indexOf(level) : at;
    const route = level.routes[held];
    if (!route?.state) return withRoutes(level, [...level.routes, makeRoute(names, name, params)]);
    return withRoutes(level, [
      ...level.routes.slice(0, held),
      { ...route, state: open(route.state, below, name, params, isPush) },
    ]);
  }
  if (isPush || at < 0) return withRoutes(level, [...level.routes, makeRoute(names, name, params)]);
  const route = level.routes[at]!;
  return withRoutes(level, [
    ...level.routes.slice(0, at),
    params ? { ...route, params: { ...route.params, ...params } } : route,
  ]);
}

/** Opens a route as seen from the one at `path`: in the nearest level around it that knows the name. */
export function openFrom(
  tree: Level,
  names: Names,
  path: Path,
  { name, params, isPush }: { name: string; params?: RouteParams | undefined; isPush: boolean },
): Level {
  const levels: Names[] = [names];
  for (let i = 0; i < path.length; i++) {
    const below = levels[i]![routeAt(tree, path.slice(0, i + 1))?.name ?? ''];
    if (!below) break;
    levels.push(below);
  }
  for (let depth = levels.length - 1; depth >= 0; depth--) {
    if (!holds(levels[depth]!, name)) continue;
    return changeLevel(tree, path.slice(0, depth), (level) =>
      open(level, levels[depth]!, name, params, isPush),
    );
  }
  throw new Error(`There is no route ${name}`);
}

/** Puts a new route in the place of one. */
export function replace(tree: Level, names: Names, path: Path, name: string, params?: RouteParams): Level {
  const level = path
    .slice(0, -1)
    .reduce<Names>((known, _, i) => known[routeAt(tree, path.slice(0, i + 1))!.name]!, names);
  return changeLevel(tree, path.slice(0, -1), (old) => ({
    ...old,
    routes: old.routes.map((route, i) => (i === path.at(-1) ? makeRoute(level, name, params) : route)),
  }));
}
/** Removes a route. If it is the first of its level, the route that contains the level is removed, too. */
export function remove(tree: Level, path: Path): Level {
  const at = path.at(-1);
  if (at === undefined) return tree;
  const holder = path.slice(0, -1);
  if (at === 0) return remove(tree, holder);
  return changeLevel(tree, holder, (level) =>
    withRoutes(
      level,
      level.routes.filter((_, i) => i !== at),
    ),
  );
}
/** One step back within the level that the route at `path` contains, or out of it. */
export function popBelow(tree: Level, path: Path): Level {
  const level = path.length ? routeAt(tree, path)?.state : tree;
  return level && level.routes.length > 1
    ? changeLevel(tree, path, (old) => withRoutes(old, old.routes.slice(0, -1)))
    : remove(tree, path);
}
export const popToTop = (tree: Level, path: Path): Level =>
  changeLevel(tree, path.slice(0, -1), (level) =>
    level.routes.length > 1 ? withRoutes(level, level.routes.slice(0, 1)) : level,
  );
/** Whether all of `params` are `known` with the same values. */
const areKnown = (params: RouteParams = {}, known: RouteParams = {}): boolean =>
  Object.entries(params).every(([name, value]) => Object.is(known[name], value));
export const sameParams = (a?: RouteParams, b?: RouteParams): boolean => areKnown(a, b) && areKnown(b, a);
/** Adds parameters to a route. If nothing is new, the tree stays the same and nothing is drawn again. */
export function setParams(tree: Level, path: Path, params: RouteParams): Level {
  const known = routeAt(tree, path)?.params;
  if (known && areKnown(params, known)) return tree;
  return changeLevel(tree, path.slice(0, -1), (level) => ({
    ...level,
    routes: level.routes.map((route, i) =>
      i === path.at(-1) ? { ...route, params: { ...route.params, ...params } } : route,
    ),
  }));
}
/** How many steps back there are until only the app's first screen is left. */
export const stepsBack = ({ routes }: Level): number =>
  routes.reduce((sum, { state }) => sum + (state ? stepsBack(state) : 0), routes.length - 1);
/** Opens a closed route again, over the one that was below it. */
export const reopen = (tree: Level, under: Path, route: Route): Level =>
  changeLevel(tree, under.slice(0, -1), (level) => withRoutes(level, [...level.routes, route]));
/** What the device's back step does: the innermost level that has somewhere to go takes it. */
export function stepBack(tree: Level): Level {
  const path: number[] = [];
  for (let level: Level | undefined = tree; level; level = focusedRoute(level).state)
    path.push(indexOf(level));
  return remove(tree, path);
}
