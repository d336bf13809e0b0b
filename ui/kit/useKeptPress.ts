import { useCallback, useEffect, useState } from 'react';
import { useIsStepMeant } from '../base/back';
import { isTapAgain } from '../base/taps';
import { useLatest } from '../base/timing';
import { isAlertOpen } from './overlays/alert';

/** Whatever the person does next has another meaning. */
const nextActs = ['click', 'input'] as const;

/**
 * For what can be pressed while the app still prepares, loads or works: such a press isn't lost but kept, and done as soon as
 * `isReady`. `const [save, isSaveDue] = useKeptPress(names !== undefined, () => ...)`. What was pressed must still be allowed
 * then: `act` looks for itself. The press is dropped if the person does something else meanwhile, or no longer sees what they
 * have pressed, and by `forget` where the ground for it has gone. To press again is nothing else: who has no answer yet does
 * that. What can't be taken back is never kept.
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
  const press = (...args: A) => {
    if (isReady) act(...args);
    else setKept(args);
  };
  return [press, kept !== undefined, forget];
}
