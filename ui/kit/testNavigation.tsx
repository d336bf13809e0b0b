/*
 * Stands in for real navigation in tests: requests are written to a log as text, and no screen
 * changes. `fakeNavigation` works without React, while `FakeScreen` wraps it in a provider and
 * renders again when parameters change.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { type Navigation, NavigationContext, type RouteParams } from '../base/navigation';

/** A screen's navigation whose parameters live; `log` keeps what it was asked to do. */
export function fakeNavigation(params: RouteParams = {}, log: string[] = []): Navigation {
  // Copied, because `setParams` writes into this object and the caller's own must stay as it was.
  const state = { routeName: 'Screen', params: { ...params } as RouteParams };
  const note = (what: string) => () => void log.push(what);
  return {
    state,
    getParam: ((name: string, fallback?: unknown) =>
      state.params[name] ?? fallback) as Navigation['getParam'],
    // Changes the object in place, so `getParam` on the same navigation sees the new value at
    // once.
    setParams: (next) => {
      Object.assign(state.params, next);
      log.push(JSON.stringify(next));
    },
    push: (route, ..._) => void log.push(`push ${route}`),
    navigate: (route, ..._) => void log.push(`navigate ${route}`),
    pop: note('pop'),
    popToTop: note('popToTop'),
    dismiss: note('dismiss'),
    getParent: () => undefined,
  };
}

interface Props {
  params?: RouteParams;
  log?: string[];
  children: ReactNode;
}
/** Shows its content as a screen that was opened with these parameters. */
export function FakeScreen({ params = {}, log, children }: Props) {
  const [shown, setShown] = useState(params);
  const navigation = useMemo(() => {
    const screen = fakeNavigation(shown, log);
    return {
      ...screen,
      // The first call logs and updates the current object; the second makes React build a new
      // navigation, so that consumers of the context render again.
      setParams: (next: RouteParams) => {
        screen.setParams(next);
        setShown((old) => ({ ...old, ...next }));
      },
    };
  }, [shown, log]);
  return <NavigationContext.Provider value={navigation}>{children}</NavigationContext.Provider>;
}
