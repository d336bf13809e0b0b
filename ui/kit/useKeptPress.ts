import { useCallback, useEffect, useRef, useState } from 'react';
import { useIsStepMeant } from '../base/back';
import { isTapAgain } from '../base/taps';
import { useLatest } from '../base/timing';
import { isAlertOpen } from './overlays/alert';

/** After one of these, the kept press is dropped: the person has gone on to something else. */
const nextActs = ['click', 'input'] as const;

/**
 * For controls that can be pressed while the app is still loading or working. Such a press is kept, and `act` runs as soon
 * as `isReady`: `const [save, isSaveDue] = useKeptPress(names !== undefined, () => ...)`. Things may have changed by then,
 * so `act` has to check whether it may still run.
 *
 * The press is dropped if the person does something else meanwhile or no longer sees the control, and by `forget` when the
 * reason for it has gone. Pressing the same control again doesn't drop it: people do that when nothing seems to happen.
 * Don't use it for anything that can't be undone.
 */
export function useKeptPress<A extends unknown[]>(
  isReady: boolean,
  act: (...args: A) => void,
): [press: (...args: A) => void, isDue: boolean, forget: () => void] {
  const [kept, setKept] = useState<A>();
  const latest = useLatest(act);
  const isSeen = useIsStepMeant();
  const forget = useCallback(() => setKept(undefined), []);
  useEffect(() => {
    if (!kept) return;
    if (isReady) {
      forget();
      if (isSeen() && !isAlertOpen()) latest.current(...kept);
      return;
    }
    const follow = ({ type }: Event) => {
      if (type !== 'click' || !isTapAgain()) forget();
    };
    for (const next of nextActs) addEventListener(next, follow, true);
    return () => {
      for (const next of nextActs) removeEventListener(next, follow, true);
    };
  }, [kept, isReady, isSeen, latest, forget]);
  /** A button loses the focus while it is disabled. Afterwards it gets it back, as after any press. */
  const pressed = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!kept) return;
    return () => {
      // Bars are drawn a moment later.
      setTimeout(() => {
        const { activeElement, body } = document;
        if (activeElement === body && isSeen()) pressed.current?.focus();
      });
    };
  }, [kept, isSeen]);
  const press = (...args: A) => {
    if (isReady) return act(...args);
    const { activeElement } = document;
    pressed.current = activeElement instanceof HTMLButtonElement ? activeElement : null;
    setKept(args);
  };
  return [press, kept !== undefined, forget];
}
