/*
 * Carries an event from the screen that opens another to the one that is opened.
 * `useSetEventParam` gives setters that put it into a parameter; `useSubscriptionWithTracking`
 * takes it from there once the data has loaded, records it with the load time and clears the
 * parameter.
 */
import { useMemo } from 'react';
import type { RouteParams } from '../../base/navigation';
import { useEffectSafeNavMethods } from '../../base/navigationMethods';
import { type Doc, type Given, type Live, useSubscription, type Variables } from '../client';
import { useStopWatchEffect } from '../timing';
import { type ClientEvent, recordClientEvent } from './clientEvents';

/** Follows a document, and records the event that the opener has given this screen with the time its data took. */
export function useSubscriptionWithTracking<D, V extends Variables>(
  parameterName: string,
  doc: Doc<D, V>,
  vars?: V,
  extra: Record<string, unknown> = {},
): Live<D> {
  const result = useSubscription(doc, ...([vars] as unknown as Given<V>));
  const { getParam, setParams } = useEffectSafeNavMethods();
  useStopWatchEffect(!result.loading, (loadTime) => {
    const event = getParam<ClientEvent>(parameterName);
    if (!event) return;
    // Later spreads win: `extra` overrides the event's own fields, and `loadTime` overrides both.
    recordClientEvent({ ...event, ...extra, loadTime });
    // Clearing the parameter keeps a later run from recording the same event again.
    setParams({ [parameterName]: undefined });
  });
  return result;
}

type EventParams = Record<string, (value: unknown) => void>;
/** Setters of the screen's parameters by name: `setNoteViewEvent` sets `noteViewEvent`. */
export function useSetEventParam(): EventParams {
  const { setParams } = useEffectSafeNavMethods();
  return useMemo(
    () =>
      new Proxy({} as EventParams, {
        get(_, member) {
          // `setNoteViewEvent` splits into 'N' and 'oteViewEvent'. A bare `set` has no letter
          // left, so it throws like any name without the prefix.
          const [, first, rest] = /^set(.)(.*)$/.exec(String(member)) ?? [];
          if (!first) throw new Error(`Invalid function name ${String(member)}. Must start with 'set'`);
          const name = first.toLowerCase() + rest;
          return (value: unknown) => setParams({ [name]: value } as RouteParams);
        },
      }),
    [setParams],
  );
}
