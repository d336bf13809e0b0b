import { createContext, useContext } from 'react';

/**
 * Each screen's parameters, by its route's name. A feature adds its own in its `feature.ts`:
 * `declare module '../base/navigation' { interface Routes { TagList: { sharedOnly?: boolean } } }`
 */
// biome-ignore lint/suspicious/noEmptyInterface: features add to it
export interface Routes {}

export type RouteParams = Record<string, unknown>;
/** Parameters that any screen may have, since the bar above it reads them. */
interface BarParams {
  isBackButtonVisible?: boolean;
  /** The large title has scrolled away. */
  showTopTitle?: boolean;
  /** A search in the screen's own list replaces the bar. */
  isSearchBarFocus?: boolean;
  loadStartedMeasurement?: unknown;
}
export type RouteName = keyof Routes;
export type ParamsOf<N extends RouteName> = Routes[N] & BarParams;
/** The parameters may be left out when the screen needs none. */
export type ParamsGiven<N extends RouteName> =
  Partial<ParamsOf<N>> extends ParamsOf<N> ? [params?: ParamsOf<N>] : [params: ParamsOf<N>];
export type OpenRoute = <N extends RouteName>(routeName: N, ...params: ParamsGiven<N>) => void;

interface Steps {
  readonly state: {
    readonly routeName: string;
    readonly params?: RouteParams;
    /** Only for navigators: the index of the active route. */
    readonly index?: number;
  };
  push: OpenRoute;
  navigate: OpenRoute;
  pop(): void;
  popToTop(): void;
  /** Closes the whole modal stack that the screen is in. */
  dismiss(): void;
  getParent(): Navigation | undefined;
}
/**
 * The navigation functions that screens and the kit's headers use. Each screen gets its own, and a new one whenever its
 * parameters change.
 */
export interface Navigation extends Steps {
  getParam<T>(name: string, fallback: T): T;
  getParam<T>(name: string): T | undefined;
  /** Draws the screen again. So at the start, set parameters later if they can wait. */
  setParams(params: RouteParams): void;
}
interface KnownParams<P> {
  getParam<K extends keyof P>(name: K): P[K];
  getParam<K extends keyof P>(name: K, fallback: NonNullable<P[K]>): NonNullable<P[K]>;
  setParams(params: Partial<P>): void;
}
/** The navigation of one screen, which knows its parameters. */
export type NavigationOf<N extends keyof Routes> = Steps & KnownParams<ParamsOf<N>>;
/** The navigation of whichever screen a component is in; it knows what any of them may be given. */
export type AnyNavigation = Steps & KnownParams<BarParams>;

const nowhere: Navigation = {
  state: { routeName: '' },
  getParam: <T>(_: string, fallback?: T) => fallback as T,
  setParams() {},
  push() {},
  navigate() {},
  pop() {},
  popToTop() {},
  dismiss() {},
  getParent: () => undefined,
};
export const NavigationContext = createContext<Navigation>(nowhere);
/**
 * With the name of the calling screen's route it knows that screen's parameters; whether it is that screen isn't checked.
 * Without a name it doesn't compile: components that stand in any screen take `useAnyNavigation`.
 */
export function useNavigation<N extends keyof Routes = never>(
  ..._: [N] extends [never] ? [routeName: never] : []
): NavigationOf<N> {
  return useContext(NavigationContext) as NavigationOf<N>;
}
export const useAnyNavigation = (): AnyNavigation => useContext(NavigationContext);

export const showTopTitle = (navigation: AnyNavigation) => navigation.getParam('showTopTitle', false);
