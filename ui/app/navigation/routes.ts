import type { ComponentType, ReactNode } from 'react';
import type { Names } from '../../base/tree';
import type { Navigation, RouteParams } from '../../kit';

/** A screen takes its navigation, and tells its bar by `useBar` what is in it. */
// biome-ignore lint/suspicious/noExplicitAny: a screen may take what its route's table gives it
export type Screen = ComponentType<any>;

/** How a route appears: as usual at its level, from below, transparently over the screen below, or without an animation. */
export type Transition = 'default' | 'modal' | 'transparent' | 'none';

/** Asked for a screen on its first display. */
export type GetScreen = () => Screen | Promise<Screen>;
export interface RouteConfig {
  getScreen?: GetScreen;
  /** Two screens with one set of parameters: a list, and beside it what is chosen. */
  panes?: { master: GetScreen; detail: GetScreen };
  /** The route holds a level of its own. */
  navigator?: NavigatorConfig;
  /** The address under which the route is known. */
  path?: string;
  /** Parameters that the route always has. */
  params?: RouteParams;
  transition?: Transition;
  /** Only for the first route of a modal stack: the id by which automated tests find the card. */
  dialogTestID?: string;
}
export type RouteTable = Readonly<Record<string, RouteConfig>>;
export interface NavigatorConfig {
  /** The first route is where it starts. */
  routes: RouteTable;
  /** Drawn around the level's screens. */
  View?: ComponentType<{ navigation: Navigation; config: NavigatorConfig; children: ReactNode }>;
  /** `single` shows the focused screen alone and moves nothing. */
  kind?: 'stack' | 'single';
  transitionOf?(routeName: string, isCompact: boolean): Transition;
}

export const namesOf = (routes: RouteTable): Names =>
  Object.fromEntries(
    Object.entries(routes).map(([name, { navigator }]) => [
      name,
      navigator ? namesOf(navigator.routes) : null,
    ]),
  );
