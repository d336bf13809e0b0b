import { useCallback, useMemo, useSyncExternalStore } from 'react';
import { Priority } from '../../../core/priority';
import { type Doc, type Given, type Live, subscription, type Variables } from './client';

const SKIPPED: Live<never> = { loading: false };

/** Components that wait for the next frame. */
const waiting = new Set<() => void>();
/** This many can be drawn in one frame without delaying a scroll. */
const mostInOneFrame = 8;
function tellInNextFrame(): void {
  requestAnimationFrame(() => {
    const told = [...waiting].slice(0, mostInOneFrame);
    for (const tell of told) waiting.delete(tell);
    if (waiting.size > 0) tellInNextFrame();
    for (const tell of told) tell();
  });
}

interface SubscriptionOptions {
  /** HIGH unless said otherwise. */
  priority?: Priority | undefined;
  /** While this is true, nothing is requested: there is no data, and `loading` is false. */
  skip?: boolean;
  /** For the rows of a list: their changes are drawn in small groups, in the next frames. */
  isOneOfMany?: boolean;
}

/** The variables of a document and how to follow it. */
export type Following<V> = [...Given<V>, options?: SubscriptionOptions];

/** Follows a document for as long as the caller is shown. */
export function useSubscription<D, V extends Variables>(doc: Doc<D, V>, ...following: Following<V>): Live<D> {
  const [vars, { priority = Priority.HIGH, skip = false, isOneOfMany = false } = {}] =
    following as unknown as Following<Variables>;
  const key = JSON.stringify(vars ?? {});
  const one = useMemo(
    () => (skip ? null : subscription(doc as never, JSON.parse(key) as Variables, priority)),
    [doc, key, priority, skip],
  );
  const follow = useCallback(
    (listener: () => void) => {
      const wait = () => {
        if (waiting.size === 0) tellInNextFrame();
        waiting.add(listener);
      };
      const stop = one?.follow(isOneOfMany ? wait : listener);
      return () => {
        waiting.delete(listener);
        stop?.();
      };
    },
    [one, isOneOfMany],
  );
  return useSyncExternalStore(follow, () => (one?.state ?? SKIPPED) as Live<D>);
}
