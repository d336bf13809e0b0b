/** Passes analytics events and error reports to the registered destinations. Recording never fails. */

export interface RecordedEvent {
  category: string;
  action: string;
  label?: string;
  [field: string]: unknown;
}
export interface TelemetryDestination {
  recordEvent?(event: RecordedEvent, extra?: unknown): void;
  recordMetric?(metric: Record<string, unknown>): void;
  setDimension?(name: string, value: unknown): void;
  recordException?(error: { message: string }): void | Promise<void>;
  flush?(): Promise<void>;
}

const destinations = new Set<TelemetryDestination>();
/**
 * The latest value of each dimension, kept for destinations that register later.
 */
const dimensions = new Map<string, unknown>();

/**
 * Calls the destinations in the order of their registration. Each has its own `try`, so one that
 * throws doesn't keep the event from those after it.
 */
function each(work: (destination: TelemetryDestination) => unknown): void {
  for (const destination of destinations)
    try {
      const pending = work(destination);
      // The `catch` below sees only what is thrown at once. A promise that fails later needs its
      // own handler, or it would surface as an unhandled rejection.
      if (pending instanceof Promise) pending.catch(() => {});
    } catch {
      // A broken destination must not disturb the app.
    }
}

export function applyTelemetryDestination(destination: TelemetryDestination): () => void {
  destinations.add(destination);
  // Catches up on dimensions set before this destination came. The returned function removes it
  // again, and calling that twice does no harm.
  for (const [name, value] of dimensions) destination.setDimension?.(name, value);
  return () => destinations.delete(destination);
}
export const recordEvent = (event: RecordedEvent, extra?: unknown): void =>
  each((d) => d.recordEvent?.(event, extra));
export const recordMetric = (metric: Record<string, unknown>): void => each((d) => d.recordMetric?.(metric));
export function setDimension(name: string, value: unknown): void {
  // Stored even when there are no destinations yet, so that registration can replay it.
  dimensions.set(name, value);
  each((d) => d.setDimension?.(name, value));
}
export const setDimensions = (values: Record<string, unknown>): void => {
  for (const name in values) setDimension(name, values[name]);
};
export async function recordException(error: { message: string }): Promise<void> {
  each((d) => d.recordException?.(error));
}
export async function flushEvents(): Promise<void> {
  each((d) => d.flush?.());
}
