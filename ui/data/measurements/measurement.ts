import { recordMetric } from '../../../core/telemetry';
import { getIsProduction } from '../build';
import type { MetricName } from './names';

/** Every build reports `Prod` measurements. The others are only reported in builds for developers. */
export const MetricLevel = { Debug: 0, Prod: 1 } as const;
export type MetricLevel = (typeof MetricLevel)[keyof typeof MetricLevel];

type Params = Record<string, unknown>;

/** A time for which the user waits. It is ended once. */
export interface Measurement {
  readonly name: string;
  readonly startTime: number;
  readonly parent?: Measurement;
  readonly params?: Params;
  readonly level: MetricLevel;
}
interface ClientMetric extends Params {
  name: string;
  date: number;
  /** 0 for an event without a duration. */
  duration: number;
}

const ended = new WeakSet<Measurement>();

/** For something that had begun before it could be measured. */
export const createMeasurement = (
  name: MetricName,
  startTime: number,
  parent?: Measurement,
  params?: Params,
  level: MetricLevel = MetricLevel.Debug,
): Measurement => ({ name, startTime, level, ...(parent && { parent }), ...(params && { params }) });

export const beginMeasurement = (
  name: MetricName,
  parent?: Measurement,
  params?: Params,
  level?: MetricLevel,
): Measurement => createMeasurement(name, Date.now(), parent, params, level);

export function endMeasurement(measurement: Measurement, params?: Params, endTime = Date.now()): void {
  if (ended.has(measurement)) return;
  ended.add(measurement);
  const { name, startTime, parent, level } = measurement;
  if (level < MetricLevel.Prod && getIsProduction()) return;
  recordClientMetric({
    ...measurement.params,
    ...params,
    name,
    date: Date.now(),
    duration: endTime - startTime,
    level,
    ...(parent && { parent: parent.name }),
  });
}

export const recordClientMetric = (metric: ClientMetric): void => recordMetric(metric);
