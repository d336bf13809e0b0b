import { useEffect, useRef, useState } from 'react';
import { Observable } from 'rxjs';
import { isEqual } from '../../core/immutable';
import type { Priority } from '../../core/priority';
import { type PullToRefresh, usePullToRefresh } from '../base/pullToRefresh';
import { useLatest } from '../base/timing';
import {
  type Doc,
  type Following,
  type Live,
  observe,
  observeV2,
  useSubscription,
  type Variables,
} from './client';

/** Calls back with complete results, including the states "loading" and "stale". */
export const toVelloraObservableV2 = <D, V extends Variables>(
  doc: Doc<D, V>,
  vars?: V,
  priority?: Priority,
): Observable<Live<D>> =>
  new Observable((subscriber) => observeV2(doc, vars, priority)((result) => subscriber.next(result)));

/** Calls back with the data whenever it changes. An error ends this. */
export const toVelloraObservable = <D, V extends Variables>(
  doc: Doc<D, V>,
  vars?: V,
  priority?: Priority,
): Observable<D> =>
  new Observable((subscriber) =>
    observe(
      doc,
      vars,
      priority,
    )(
      (data) => subscriber.next(data),
      (error) => subscriber.error(error),
    ),
  );

/** The latest value. When another observable is passed, the old value stays until the new one has a value. */
export function useObservable<T>(
  observable: Observable<T>,
  initial: T,
  onError?: (error: unknown) => void,
): { value: T; loading: boolean } {
  const [state, setState] = useState({ value: initial, loading: true });
  const latest = useLatest(onError);
  useEffect(() => {
    const subscription = observable.subscribe({
      next: (value) => setState({ value, loading: false }),
      error: (error) => latest.current?.(error),
    });
    return () => subscription.unsubscribe();
  }, [observable, latest]);
  return state;
}

/** Whether the document or its variables have changed since the last drawing. */
function useQueryOrVarsChanged(doc: Doc<never, never>, vars: Variables = {}): boolean {
  const last = useRef({ doc, vars });
  const hasChanged = last.current.doc !== doc || !isEqual(last.current.vars, vars);
  last.current = { doc, vars };
  return hasChanged;
}

/** Keeps the last data while the same query is loading again, but never that of another query. */
export function useCachingSubscription<D, V extends Variables>(
  doc: Doc<D, V>,
  ...following: Following<V>
): Live<D> {
  const [vars] = following as unknown as Following<Variables>;
  const result = useSubscription(doc, ...following);
  const kept = useRef<Live<D>>(undefined);
  if (useQueryOrVarsChanged(doc as never, vars)) kept.current = undefined;
  if (result.data !== undefined) kept.current = result;
  return kept.current ?? result;
}

/** What a list needs to be pulled; made anew only when a part of it changes. */
export function usePullToRefreshControl({ progressViewOffset }: { progressViewOffset?: number } = {}) {
  const refresh = usePullToRefresh();
  const last = useRef<PullToRefresh & { progressViewOffset?: number }>(undefined);
  const next = { ...refresh, ...(progressViewOffset !== undefined && { progressViewOffset }) };
  if (!isEqual(last.current, next)) last.current = next;
  return last.current!;
}
