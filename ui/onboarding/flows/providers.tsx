/** What all screens may ask of the tours. The tours themselves come once the first screen is there. */
import { type ReactNode, useMemo, useState } from 'react';
import { FlowManagerContext, type OverlayScreen, OverlayScreenContext } from '../../app/shell/later';
import { currentFlow, forceCloseFlow, forceFlow, next } from '../../base/onboardingFlow';

/**
 * The functions are module imports that stay the same, so `running` is the sole dependency and
 * consumers get a new value just when the flow changes.
 */
export function FlowManagerProvider({ children }: { children: ReactNode }) {
  const running = currentFlow.use();
  const value = useMemo(() => ({ currentFlow: running, next, forceFlow, forceCloseFlow }), [running]);
  return <FlowManagerContext.Provider value={value}>{children}</FlowManagerContext.Provider>;
}

export function OverlayScreenProvider({ children }: { children: ReactNode }) {
  const [current, setCurrent] = useState<OverlayScreen | null>(null);
  // State and functions share one object, so opening or hiding a screen also gives both functions
  // a new identity. An effect that depends on them runs again after each change.
  const value = useMemo(
    () => ({
      // There is no stack: a second call replaces the screen on show, and hiding leaves none.
      setOverlayScreen: (Component: OverlayScreen['Component'], props: OverlayScreen['props'] = {}) =>
        setCurrent({ Component, props }),
      hideOverlayScreen: () => setCurrent(null),
      isOverlayScreenOpen: current !== null,
      CurrentOverlayScreen: current,
    }),
    [current],
  );
  return <OverlayScreenContext.Provider value={value}>{children}</OverlayScreenContext.Provider>;
}
