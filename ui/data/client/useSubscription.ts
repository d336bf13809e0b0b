import { useCallback, useMemo, useSyncExternalStore } from 'react';
import { Priority } from '../../../core/priority';
import { type Doc, type Live, subscription, type Variables } from './client';

const SKIPPED: Live<never> = { loading: false };

/** Follows a document for as long as the caller is shown. */
export function useSubscription<D, V extends Variables>(
  doc: Doc<D, V>,
  vars?: V,
  priority: Priority = Priority.HIGH,
  skip = false,
): Live<D> {
  const key = JSON.stringify(vars ?? {});
  const one = useMemo(
    () => (skip ? null : subscription(doc as never, JSON.parse(key) as Variables, priority)),
    [doc, key, priority, skip],
  );
  const follow = useCallback((listener: () => void) => one?.follow(listener) ?? (() => {}), [one]);
  return useSyncExternalStore(follow, () => (one?.state ?? SKIPPED) as Live<D>);
}
