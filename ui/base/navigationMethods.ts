import { useCallback, useContext, useMemo } from 'react';
import {
  type Navigation,
  NavigationContext,
  type ParamsGiven,
  type ParamsOf,
  type RouteName,
} from './navigation';
import { useLatest } from './timing';
import { findRoute } from './tree';

type NavigationMethods = Omit<Navigation, 'state'>;

/**
 * The screen's navigation for callbacks and effects: it stays the same while the screen's parameters change, and reads
 * those of the moment. A step during a transition is safe: it changes where the app is, and the stacks follow.
 */
export function useEffectSafeNavMethods(): NavigationMethods {
  const latest = useLatest(useContext(NavigationContext));
  return useMemo(
    (): NavigationMethods => ({
      getParam: <T>(name: string, fallback?: T) => latest.current.getParam(name, fallback) as T,
      setParams: (params) => latest.current.setParams(params),
      push: (route, ...params) => latest.current.push(route, ...params),
      navigate: (route, ...params) => latest.current.navigate(route, ...params),
      pop: () => latest.current.pop(),
      popToTop: () => latest.current.popToTop(),
      dismiss: () => latest.current.dismiss(),
      getParent: () => latest.current.getParent(),
    }),
    [latest],
  );
}

export const useTransitionSafePush = (): NavigationMethods['push'] => useEffectSafeNavMethods().push;
export function useTransitionSafeNavigate() {
  const { navigate } = useEffectSafeNavMethods();
  return useCallback(
    <N extends RouteName>({ routeName, params }: { routeName: N; params?: ParamsOf<N> }) =>
      navigate(routeName, ...([params] as ParamsGiven<N>)),
    [navigate],
  );
}

export { findRoute as findNavigationRoute };

const STACK = 'Stack:';
/** A stack's id is made of its name. */
export const getStackName = (stackId: string): string =>
  stackId.startsWith(STACK) ? stackId.slice(STACK.length) : stackId;
