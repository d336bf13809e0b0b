import { beginMeasurement, endMeasurement, type Measurement, type MetricName } from '../../data/measurements';

/** Tells how long the work takes, whatever comes of it. */
export async function measured<T>(
  name: MetricName,
  parent: Measurement | undefined,
  work: Promise<T>,
): Promise<T> {
  const measurement = beginMeasurement(name, parent);
  try {
    return await work;
  } finally {
    endMeasurement(measurement);
  }
}
