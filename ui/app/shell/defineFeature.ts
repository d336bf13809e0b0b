import type { ComponentType, ReactNode } from 'react';
import type { Routes } from '../../base/navigation';
import type { GetScreen, Transition } from '../navigation/routes';
import type { rootLayers, signedInLayers } from './layers';

/** Keeps a member of `T` only where it can be written down: functions can't. */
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
  /** People go there right away, so its code is fetched as soon as the first screen is there. */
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
  /** By it automated tests find the card. */
  dialogTestID?: string;
}
/**
 * `main` screens stand under the toolbar, `over` covers everything, `card` does too but is a card on wide windows.
 * `settings` is a screen within the card of the settings, which opens with it when it isn’t there yet.
 */
export type RouteDefinition<Params = unknown> = {
  /** Parameters with which tests open the screen, when it can't do without. */
  sample?: Params;
} & (
  | (OneScreen & { level: 'over' | 'card' | 'settings'; dialogTestID?: string })
  | Card
  // Main screens are opened again after a restart, with parameters that were written down.
  | (Params extends Plain<Params> ? (OneScreen & { level: 'main' }) | Pair : never)
);

type Layers<Names extends readonly string[], Props> = {
  readonly [Name in Names[number]]?: ComponentType<Props & { children: ReactNode }>;
};

/**
 * Providers around everything, signed in or not: the default export of a folder's `rootLayers.ts`. The name fixes the place.
 * People wait for what this file imports before they can sign in; everything else belongs in `feature.ts`.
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
