/*
 * Times the waits of the user between `beginMeasurement` and `endMeasurement`. The measurement of
 * a screen or a query begins in a state initializer, so it stays the same object over later
 * drawings, and an effect ends it. That of a condition lives in a ref, since it can begin again.
 * Ending counts only once, so effects may run again without a second report. Hooks that return
 * their measurement let the caller use it as the parent of others.
 */
import { useEffect, useRef, useState } from 'react';
import { useAnyNavigation } from '../../base/navigation';
import { useLatest } from '../../base/timing';
import { type Doc, type Following, type Live, useSubscription, type Variables } from '../client';
import { useStopWatchEffect } from '../timing';
import { beginMeasurement, endMeasurement, type Measurement } from './measurement';
import { MetricName } from './names';

type Params = Record<string, unknown>;

/** The navigation parameter that carries a measurement to the screen that is opened. */
export const loadStartedMeasurementKey = 'loadStartedMeasurement';

/** Begins with the caller's first drawing. */
export const useBeginMeasurement = (...of: Parameters<typeof beginMeasurement>): Measurement =>
  useState(() => beginMeasurement(...of))[0];

/**
 * The clock starts with this call, so call it on the tap and not while drawing.
 */
export const getLoadStartedMeasurementNavParam = (
  name: MetricName,
  parent?: Measurement,
  params?: Params,
) => ({
  [loadStartedMeasurementKey]: beginMeasurement(name, parent, params),
});

/** Measures the time until this screen is shown, from the tap that has opened it, or from now. */
export function useLoadStartedMeasurement(name: MetricName, params?: Params): Measurement {
  const { getParam } = useAnyNavigation();
  // A measurement that came with the navigation wins, and `name` is then unused.
  const [measurement] = useState(
    () => (getParam(loadStartedMeasurementKey) as Measurement | undefined) ?? beginMeasurement(name),
  );
  const latest = useLatest(params);
  // Reading `params` through the ref keeps a new object at each drawing from running this effect
  // again.
  useEffect(() => endMeasurement(measurement, latest.current), [measurement, latest]);
  return measurement;
}

/** Measures how long it takes until there is data. */
function useResultLoadedMeasurement<D>(
  doc: Doc<D, never>,
  { loading, data }: Live<D>,
  parent?: Measurement,
  params?: (data: D) => Params,
): Measurement {
  const [measurement] = useState(() => {
    // The query goes by its first root field, or by "unknown" if it has none.
    const [queryName = 'unknown'] = doc.shape.root.fields.keys();
    return beginMeasurement(MetricName.VelloraSubscriptionLoaded, parent, { queryName });
  });
  const latest = useLatest(params);
  useEffect(() => {
    // Data can be there while loading goes on, and that doesn't end the wait. Null counts as data.
    if (!loading && data !== undefined) endMeasurement(measurement, latest.current?.(data));
  }, [loading, data, measurement, latest]);
  return measurement;
}

export function useSubscriptionWithMeasurement<D, V extends Variables>(
  options: { parentMeasurement?: Measurement; params?: (data: D) => Params } | undefined,
  doc: Doc<D, V>,
  ...following: Following<V>
): { result: Live<D>; checkpoint: Measurement } {
  const result = useSubscription(doc, ...following);
  const checkpoint = useResultLoadedMeasurement(
    doc as Doc<D, never>,
    result,
    options?.parentMeasurement,
    options?.params,
  );
  return { result, checkpoint };
}

/** Measures each wait until the condition is true. */
export function useBooleanToggleMeasurement(
  condition: boolean,
  name: MetricName,
  parent?: Measurement,
  enabled = true,
): void {
  const running = useRef<Measurement>(undefined);
  useStopWatchEffect(
    condition,
    () => {
      // Clearing the ref lets the next start put in a fresh measurement, and a stop without a
      // start does nothing.
      if (running.current) endMeasurement(running.current);
      running.current = undefined;
    },
    {
      enabled,
      onStart: () => {
        running.current = beginMeasurement(name, parent);
      },
    },
  );
}
