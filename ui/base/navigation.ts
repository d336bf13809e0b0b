import { createContext, useContext } from 'react';

export type RouteParams = Record<string, unknown>;

/**
 * What screens and the kit's headers use of the navigators. The app's navigation module gives one to every screen and
 * makes a new one whenever the screen's parameters change.
 */
export interface Navigation {
  readonly state: {
    readonly routeName: string;
    readonly params?: RouteParams;
    /** Of a navigator: which of its routes is active. */
    readonly index?: number;
  };
  getParam<T>(name: string, fallback: T): T;
  getParam<T>(name: string): T | undefined;
  setParams(params: RouteParams): void;
  push(routeName: string, params?: RouteParams): void;
  navigate(routeName: string, params?: RouteParams): void;
  pop(): void;
  popToTop(): void;
  /** Closes the whole modal stack that the screen is in. */
  dismiss(): void;
  getParent(): Navigation | undefined;
}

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
export const useNavigation = () => useContext(NavigationContext);

export const showTopTitle = (navigation: Navigation) => navigation.getParam('showTopTitle', false);
