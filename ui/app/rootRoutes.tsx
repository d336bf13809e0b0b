/** The tables of all routes: what the features bring. */
import { loadAhead } from '../base/loading';
import { focusedPath, type Level } from '../base/tree';
import { featuresEnabled } from '../data';
import { isTesting } from '../kit';
import { CollectionList } from '../notes/sidenav/CollectionList';
import { Drawer } from './Drawer';
import { features } from './features';
import { MainStackNavigatorWithToolbar } from './MainStack';
import { createModalStackNavigator } from './ModalStack';
import type { Navigator } from './navigation/controller';
import type { GetScreen, NavigatorConfig, RouteConfig, RouteTable } from './navigation/routes';
import type { RouteDefinition } from './shell/defineFeature';

const built: Record<string, RouteDefinition> = Object.assign({}, ...features.map(({ routes }) => routes));

function configOf(name: string, definition: RouteDefinition): RouteConfig {
  const { path, params } = definition;
  const looks = { ...(path && { path }), ...(params && { params }) };
  if ('pair' in definition) {
    const routes = Object.entries(definition.pair).map(([inner, { path, ...panes }]) => [
      inner,
      { panes, ...(path && { path }) },
    ]);
    return { ...looks, navigator: { kind: 'single', routes: Object.fromEntries(routes) } };
  }
  if (definition.level !== 'card') return { ...looks, getScreen: definition.getScreen };
  const { dialogTestID } = definition;
  const screens: [string, GetScreen][] =
    'screens' in definition ? Object.entries(definition.screens) : [[`${name}Screen`, definition.getScreen]];
  if (name === 'Settings') screens.push(...screensOfSettings());
  const routes = screens.map(([inner, getScreen], i): [string, RouteConfig] => [
    inner,
    { getScreen, ...(i === 0 && dialogTestID && { dialogTestID }) },
  ]);
  return { ...looks, ...createModalStackNavigator(Object.fromEntries(routes)) };
}

/** Where the app starts comes first. */
const start = featuresEnabled.home ? 'Home' : 'NoteList';
const definitions = Object.entries({ [start]: built[start]!, ...built });
/** Each folder adds those of its own. */
const screensOfSettings = () =>
  definitions.flatMap(([name, definition]): [string, GetScreen][] =>
    definition.level === 'settings' ? [[name, definition.getScreen]] : [],
  );
const tableOf = (isMain: boolean): RouteTable =>
  Object.fromEntries(
    definitions
      .filter(([, { level }]) => level !== 'settings' && (level === 'main') === isMain)
      .map(([name, definition]) => [name, configOf(name, definition)]),
  );
const mainStackNavigatorRoutes = tableOf(true);

const drawer: RouteConfig = {
  navigator: {
    kind: 'single',
    View: ({ children }) => <Drawer Content={CollectionList}>{children}</Drawer>,
    routes: {
      MainStackNavigatorWithToolbar: {
        navigator: { routes: mainStackNavigatorRoutes, View: MainStackNavigatorWithToolbar },
      },
    },
  },
};
/** First the main screens, then everything that covers them. Screens open these by name, from anywhere. */
export const rootStackNavigatorRoutes: RouteTable = { DrawerNavigator: drawer, ...tableOf(false) };

const screensOf = ({ getScreen, panes, navigator }: RouteConfig): GetScreen[] =>
  navigator
    ? Object.values(navigator.routes).flatMap(screensOf)
    : panes
      ? [panes.master, panes.detail]
      : [getScreen!];
/** The code of the screen in front is needed as soon as the account is there. */
export function loadFirstScreen(tree: Level): void {
  let route: RouteConfig | undefined;
  for (const { name } of focusedPath(tree))
    route = (route?.navigator?.routes ?? rootStackNavigatorRoutes)[name];
  loadAhead(screensOf(route!)[0]!);
}
/** Fetches the code of the screens that people open first, so that it is there when they do. */
export function loadWarmScreens(): void {
  for (const [name, { isWarm }] of definitions)
    if (isWarm)
      for (const getScreen of screensOf(mainStackNavigatorRoutes[name] ?? rootStackNavigatorRoutes[name]!))
        loadAhead(getScreen);
}

/** Lets tests of the whole app open every screen that there is. */
export function openRoutesFromOutside(navigator: Navigator): void {
  if (!isTesting()) return;
  const push = navigator.root.push as (name: string, params: unknown) => void;
  const routes = Object.fromEntries(
    Object.entries(built).map(([name, { sample }]) => [name, (params = sample) => push(name, params)]),
  );
  Object.assign(globalThis, { quilldexRoutes: { routes, close: () => navigator.back() } });
}

export const rootStackNavigatorConfig: Pick<NavigatorConfig, 'transitionOf'> = {
  // A card on a wide window brings its own motion, and the main screens stay in view around it.
  transitionOf: (name, isCompact) =>
    !isCompact && rootStackNavigatorRoutes[name]?.navigator && name !== 'DrawerNavigator'
      ? 'transparent'
      : (built[name]?.transition ?? 'modal'),
};
