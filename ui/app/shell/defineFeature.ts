import type { ComponentType, ReactNode } from 'react';
import type { Routes } from '../../base/navigation';
import type { GetScreen, Transition } from '../navigation/routes';
import type { rootLayers, signedInLayers } from './layers';

/** Leaves out functions, which can't be stored. */
type Plain<T> = T extends (...args: never[]) => unknown
  ? never
  : T extends object
    ? { [K in keyof T]: Plain<T[K]> }
    : T;

interface RouteLooks {
  /** The address under which the route is known. */
  path?: string;
  /** Parameters that the route always has. */
  params?: Readonly<Record<string, unknown>>;
  transition?: Transition;
  /** Whether the code is fetched right after the first screen, because people often go there next. */
  isWarm?: boolean;
}
interface OneScreen extends RouteLooks {
  /** Fetches the screen when it is first shown. */
  getScreen: GetScreen;
}
/** A list and, on wide windows beside it, what is chosen there. Both read the parameters of the one inner route. */
interface Pair extends RouteLooks {
  level: 'main';
  pair: { [Inner in keyof Routes]?: { master: GetScreen; detail: GetScreen; path?: string } };
}
/** Several screens in one card, the first of which opens with the route's own name. */
interface Card extends RouteLooks {
  level: 'card';
  screens: { [Inner in keyof Routes]?: GetScreen };
  /** The id by which automated tests find the card. */
  dialogTestID?: string;
}
/**
 * `main` screens are above the toolbar, and `over` screens cover everything. `card` screens do that, too, but are a card on
 * wide windows. `settings` screens are within the card of the settings, which opens with them if necessary.
 */
export type RouteDefinition<Params = unknown> = {
  /** Parameters with which tests open the screen, when it can't do without. */
  sample?: Params;
} & (
  | (OneScreen & { level: 'over' | 'card' | 'settings'; dialogTestID?: string })
  | Card
  // Main screens are restored after a restart, so their parameters must be storable.
  | (Params extends Plain<Params> ? (OneScreen & { level: 'main' }) | Pair : never)
);

type Layers<Names extends readonly string[], Props> = {
  readonly [Name in Names[number]]?: ComponentType<Props & { children: ReactNode }>;
};

/**
 * Providers around the whole app, signed in or not: the default export of a folder's `rootLayers.ts`. The name determines
 * the place. Everything that this file imports delays the sign-in form; the rest belongs in `feature.ts`.
 */
export type RootLayers = Layers<typeof rootLayers, unknown>;

export interface Feature {
  routes?: { readonly [N in keyof Routes]?: RouteDefinition<Routes[N]> };
  /** Providers around the signed-in app's screens. The name fixes the place. */
  layers?: Layers<typeof signedInLayers, { userID: string }>;
}

/**
 * What a folder adds to the app: the default export of its `feature.ts`, which the app finds by itself. The file is loaded
 * with the signed-in app, so it never imports a screen.
 */
export const defineFeature = (feature: Feature): Feature => feature;
