import { useContext, useEffect } from 'react';
import { InFrontContext, useIsStepMeant } from '../../base/back';
import { useLatch } from '../../base/useLatch';
import { useLatest } from '../../kit';

interface Moment {
  /** In milliseconds from the beginning. */
  at: number;
  run(): void;
  /** A touch that skips the wait for this step also runs the next one. */
  goesOn?: boolean;
}

/**
 * Runs steps one after the other, each at its time. A touch, Enter or Space skips the current wait and runs the next step at
 * once. The time starts when the screen becomes visible.
 */
export function useMoments(moments: readonly Moment[], isRunning = true): void {
  const latest = useLatest(moments);
  const isSeen = useLatch(useContext(InFrontContext));
  const isStepMeant = useIsStepMeant();
  useEffect(() => {
    if (!isRunning || !isSeen) return;
    let next = 0;
    let timer: ReturnType<typeof setTimeout>;
    const wait = () => {
      const moment = latest.current[next];
      if (moment) timer = setTimeout(step, moment.at - (latest.current[next - 1]?.at ?? 0));
    };
    const run = () => {
      const moment = latest.current[next++];
      moment?.run();
      return moment;
    };
    const step = () => {
      run();
      wait();
    };
    const hurry = () => {
      if (!isStepMeant()) return;
      clearTimeout(timer);
      while (run()?.goesOn);
      wait();
    };
    const hurryByKey = ({ key, repeat }: KeyboardEvent) => {
      if (!repeat && (key === 'Enter' || key === ' ')) hurry();
    };
    wait();
    addEventListener('pointerdown', hurry, true);
    addEventListener('keydown', hurryByKey, true);
    return () => {
      clearTimeout(timer);
      removeEventListener('pointerdown', hurry, true);
      removeEventListener('keydown', hurryByKey, true);
    };
  }, [isRunning, isSeen, isStepMeant, latest]);
}
