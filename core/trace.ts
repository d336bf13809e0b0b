/**
 * The first argument of all asynchronous operations of the data layer, which pass it on unchanged. Trace events are
 * recorded for the unit of work that it names, and tests count with it.
 */
import { createLogger } from './logger';

export interface TestEventTracker {
  counts: Record<string, number>;
}
export interface Trace {
  readonly name: string;
  readonly id: number;
  readonly testEventTracker?: TestEventTracker;
}
export interface TraceEvent {
  /** The number of the thread that the event comes from. 1 is the one that writes the file. */
  pid?: number;
  phase: 'B' | 'E';
  name: string;
  id: number;
  context: string;
  time: number;
  args?: Record<string, unknown>;
  error?: string;
}
export interface TraceConfig {
  filename: string;
}
export interface TraceRecorder {
  startTracing(config: TraceConfig, pid: number, start: number): void;
  stopTracing(): void;
}

const logger = createLogger('trace');
let lastID = 0;
let sink: ((event: TraceEvent) => void) | null = null;
/** Sets where this thread's own events go while a trace is running. Null if none is. */
export const setTraceSink = (next: ((event: TraceEvent) => void) | null): void => {
  sink = next;
};

export const createTraceContext = (name: string, testEventTracker?: TestEventTracker): Trace =>
  testEventTracker ? { name, id: ++lastID, testEventTracker } : { name, id: ++lastID };

export class AsyncTracePool {
  private readonly name: string;
  constructor(name: string) {
    this.name = name;
  }
  alloc(testEventTracker?: TestEventTracker): Trace {
    return createTraceContext(this.name, testEventTracker);
  }
  /** Does nothing, since contexts are small. Call it at the end of an operation all the same. */
  release(_trc: Trace): void {}
  async runTraced<T>(tracker: TestEventTracker | undefined, work: (trc: Trace) => Promise<T>): Promise<T> {
    const trc = this.alloc(tracker);
    try {
      return await work(trc);
    } finally {
      this.release(trc);
    }
  }
}
export const runTraced = <T>(
  tracker: TestEventTracker | undefined,
  work: (trc: Trace) => Promise<T>,
): Promise<T> => work(createTraceContext('runTraced', tracker));

export function traceEventStart(trc: Trace, name: string, args?: Record<string, unknown>): void {
  sink?.({ phase: 'B', name, id: trc.id, context: trc.name, time: Date.now(), ...(args && { args }) });
}
export function traceEventEnd(trc: Trace, name: string, error?: string): void {
  sink?.({ phase: 'E', name, id: trc.id, context: trc.name, time: Date.now(), ...(error && { error }) });
}
export async function traceEventEndWhenSettled<T>(trc: Trace, name: string, pending: Promise<T>): Promise<T> {
  try {
    const value = await pending;
    traceEventEnd(trc, name);
    return value;
  } catch (error) {
    traceEventEnd(trc, name, error instanceof Error ? error.message : String(error));
    throw error;
  }
}
/** Wraps an operation whose first argument is the trace context, so that each call is a named step. */
export const traceAsync =
  <A extends unknown[], R>(name: string, work: (trc: Trace, ...args: A) => Promise<R>) =>
  (trc: Trace, ...args: A): Promise<R> => {
    if (!sink) return work(trc, ...args);
    traceEventStart(trc, name);
    return traceEventEndWhenSettled(trc, name, work(trc, ...args));
  };
export function traceTestCounts(trc: Trace, counters: Record<string, number>): void {
  const counts = trc.testEventTracker?.counts;
  if (counts) for (const name in counters) counts[name] = (counts[name] ?? 0) + counters[name]!;
}

/** Collects the events of this thread and of all registered recorders in one file, with one JSON object per line. */
export abstract class EventTraceControllerBase {
  private readonly recorders = new Set<TraceRecorder>();
  private current: { config: TraceConfig; start: number } | null = null;
  private pending: Promise<void> = Promise.resolve();
  private unwritten = '';
  private lastPid = 1;

  protected abstract openWriteStream(filename: string): Promise<void>;
  protected abstract writeData(text: string): Promise<void>;
  protected abstract closeWriteStream(): Promise<void>;

  registerRecorder(recorder: TraceRecorder): void {
    this.recorders.add(recorder);
    if (this.current) recorder.startTracing(this.current.config, ++this.lastPid, this.current.start);
  }
  unregisterRecorder(recorder: TraceRecorder): void {
    this.recorders.delete(recorder);
  }
  async startTracing(config: TraceConfig): Promise<void> {
    if (this.current) await this.stopTracing();
    await this.openWriteStream(config.filename);
    this.current = { config, start: Date.now() };
    setTraceSink((event) => this.recordTraceEvents([{ pid: 1, ...event }]));
    for (const recorder of this.recorders) recorder.startTracing(config, ++this.lastPid, this.current.start);
  }
  recordTraceEvents(events: readonly TraceEvent[]): void {
    if (!this.current || events.length === 0) return;
    const isAwaited = this.unwritten !== '';
    this.unwritten += events.map((event) => `${JSON.stringify(event)}\n`).join('');
    // Everything that comes during a write is written together afterwards, since each write copies the file.
    if (isAwaited) return;
    this.pending = this.pending
      .then(() => {
        const text = this.unwritten;
        this.unwritten = '';
        return this.writeData(text);
      })
      .catch((error) => logger.error('Trace write failure', error));
  }
  async stopTracing(): Promise<{ filename: string } | null> {
    const stopped = this.current;
    if (!stopped) return null;
    this.current = null;
    setTraceSink(null);
    for (const recorder of this.recorders) recorder.stopTracing();
    await this.pending;
    await this.closeWriteStream().catch((error) => logger.error('Trace write failure', error));
    return { filename: stopped.config.filename };
  }
}
