/** The data layer as screens use it. */
import { deserializeError, isDiskError, isLimitReached, MultiError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { logger, rateLimitErrorLog } from '../../../core/logger';
import { Priority } from '../../../core/priority';
import type { RecordedEvent, TelemetryDestination } from '../../../core/telemetry';
import { getSessionBlock } from '../../../core/time';
import { createTraceContext, traceEventEnd, traceEventStart } from '../../../core/trace';
import { type Answer, IPCMessageID } from '../../../protocol/bridge';
import { Listener, type Update } from '../../../protocol/updates';
import { type Shape, shapeOf, unwrap } from './document';
import type { VelloraWorkerIPC } from './ipc';
import type { AnswerOf, Mistake, VariablesOf } from './types';

export type Variables = Record<string, unknown>;

export interface Doc<D = unknown, V extends Variables = Variables> {
  readonly text: string;
  readonly shape: Shape;
  /** Brings what was selected into the form that callers expect, where a selection can't say it. */
  readonly read?: (selected: never) => D;
  execute<Vars extends V>(...vars: Given<V, Vars & NoOthers<Vars, V>>): Promise<D>;
}
/** What the document answers. */
export type Answered<D> = D extends { execute(...vars: never): Promise<infer Answer> } ? Answer : never;
/** Variables may be left out together when each of them may. */
export type Given<V, Vars = V> = Record<never, never> extends V ? [vars?: Vars] : [vars: Vars];
/** A variable that the document doesn't have would be dropped in silence. */
type NoOthers<Vars, V> = {
  [Name in Exclude<keyof Vars, keyof V>]: { mistake: 'This document has no such variable.' };
};
/** The state of a subscription. `data` is undefined before the first answer, and if the node doesn't exist. */
export interface Live<D> {
  data?: NonNullable<D>;
  loading: boolean;
  isStale?: boolean;
  error?: MultiError;
  errors?: readonly Error[];
}
/** Whether the followed node doesn't exist, or not any more. If reading it has failed, that isn't known. */
export const isGone = ({ data, loading, error }: Live<unknown>): boolean =>
  data === undefined && !loading && !error;

const documents = new Map<string, Doc<never, never>>();

/**
 * A document from its text, which says what it takes and answers. Callers get what lies below all levels that select a
 * single field.
 */
export function gql<const Text extends string>(
  text: Text & Mistake<Text>,
): Doc<AnswerOf<Text>, VariablesOf<Text>>;
/** With a function that brings the answer into another form. */
export function gql<const Text extends string, D>(
  text: Text & Mistake<Text>,
  read: (selected: AnswerOf<Text>) => D,
): Doc<D, VariablesOf<Text>>;
export function gql(text: string, read?: (selected: never) => unknown): Doc<never, never> {
  return documentOf(text, read);
}
/** For documents that are only put together at run time, or that contain fields that the data layer doesn't have yet. */
export function gqlFromParts<D, V extends Variables = Record<never, never>>(text: string): Doc<D, V> {
  return documentOf(text) as never;
}

/** What it selects is looked at on its first use. */
function documentOf(text: string, read?: (selected: never) => unknown): Doc<never, never> {
  const known = documents.get(text);
  if (known && known.read === read) return known;
  let shape: Shape | undefined;
  const doc: Doc<unknown, Variables> = {
    text,
    ...(read && { read }),
    get shape() {
      return (shape ??= shapeOf(text));
    },
    execute: (vars) => execute(doc, vars),
  };
  documents.set(text, doc as never);
  return doc as never;
}

/** What the caller of a document gets of an answer; null when there is nothing. */
function selected<D>(doc: Pick<Doc<D, never>, 'shape' | 'read'>, data: unknown): D | null {
  const value = unwrap(doc.shape.root, data);
  return value !== null && doc.read ? doc.read(value as never) : (value as D | null);
}

let channel: VelloraWorkerIPC | undefined;
const ready: (() => void)[] = [];
const connected = (): Promise<VelloraWorkerIPC> =>
  channel ? Promise.resolve(channel) : new Promise((resolve) => ready.push(() => resolve(channel!)));

const errorsOf = (answer: Answer): Error[] => (answer.errors ?? []).map(deserializeError);

type FullListener = (error: Error, document: string) => void;
const fullListeners = new Set<FullListener>();
/** Calls `listener` for each change that has failed because the disk or the account is full, whoever has requested it. */
export function followFull(listener: FullListener): () => void {
  fullListeners.add(listener);
  return () => void fullListeners.delete(listener);
}

async function execute<D>(doc: Doc<D>, vars?: Variables): Promise<D> {
  const ipc = await connected();
  const answer = await ipc.request<Answer>(IPCMessageID.GET_DATA, { query: doc.text, vars: vars ?? {} });
  const errors = errorsOf(answer);
  if (errors.length) {
    const error = new MultiError(errors);
    if (doc.shape.operation === 'mutation' && (isDiskError(error) || isLimitReached(error)))
      for (const listener of fullListeners) listener(error, doc.text);
    throw error;
  }
  return selected(doc, answer.data) as D;
}

// ---------------------------------------------------------------------------------------------- subscriptions

/** Reuses the parts of `old` that haven't changed, so that rows with the same note aren't drawn again. */
export function reuse(old: unknown, next: unknown): unknown {
  if (old === next || typeof old !== 'object' || typeof next !== 'object' || !old || !next) return next;
  if (Array.isArray(next)) {
    if (!Array.isArray(old)) return next;
    const byId = new Map<unknown, unknown>();
    for (const item of old) {
      const id = (item as { id?: unknown } | null)?.id;
      if (id !== undefined) byId.set(id, item);
    }
    const kept = next.map((item, i) => {
      const id = (item as { id?: unknown } | null)?.id;
      return reuse(id === undefined ? old[i] : byId.get(id), item);
    });
    return kept.length === old.length && kept.every((item, i) => item === old[i]) ? old : kept;
  }
  const before = old as Variables;
  const after = next as Variables;
  const keys = Object.keys(after);
  const merged: Variables = {};
  let isSame = keys.length === Object.keys(before).length;
  for (const key of keys) {
    merged[key] = reuse(before[key], after[key]);
    if (merged[key] !== before[key] || !Object.hasOwn(before, key)) isSame = false;
  }
  return isSame ? old : merged;
}

const LINGER_MS = 1000;
const LOADING: Live<never> = { loading: true };

/** A single subscription in the data layer for everybody who follows the same document with the same variables. */
class Shared {
  state: Live<unknown> = LOADING;
  readonly listeners = new Set<() => void>();
  readonly doc: Doc;
  readonly vars: Variables;
  readonly priority: Priority;
  private readonly onEnd: () => void;
  private guid = '';
  private readonly heard = new Listener();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(doc: Doc, vars: Variables, priority: Priority, onEnd: () => void) {
    this.doc = doc;
    this.vars = vars;
    this.priority = priority;
    this.onEnd = onEnd;
  }
  follow(listener: () => void): () => void {
    clearTimeout(this.timer);
    this.listeners.add(listener);
    // If a screen opens and closes in the same turn, no message is sent.
    if (!this.guid) queueMicrotask(() => this.start());
    return () => {
      this.listeners.delete(listener);
      if (this.listeners.size === 0) this.timer = setTimeout(() => this.end(), this.guid ? LINGER_MS : 0);
    };
  }
  private start(): void {
    if (this.guid || this.listeners.size === 0) return;
    const guid = uuid();
    this.guid = guid;
    void connected().then(async (ipc) => {
      if (this.guid !== guid) return;
      // Updates may arrive before the first answer, on which they are based.
      let early: Update[] | null = [];
      ipc.watch(guid, (update) => {
        if (early) early.push(update);
        else this.update(update);
      });
      try {
        const data = { query: this.doc.text, vars: this.vars, priority: this.priority, watcherGuid: guid };
        const answer = await ipc.request<Answer>(IPCMessageID.GET_DATA, data);
        if (this.guid !== guid) return;
        this.heard.start(answer);
        this.take(answer);
      } catch (error) {
        this.set({ loading: false, error: new MultiError([error as Error]), errors: [error as Error] });
      }
      const waiting = early;
      early = null;
      for (const update of waiting) if (this.guid === guid) this.update(update);
    });
  }
  private update(update: Update): void {
    const answer = this.heard.next(update);
    if (answer) return this.take(answer);
    // The last data stays until a complete answer arrives.
    this.leave();
    this.start();
  }
  private take(answer: Answer): void {
    const data = (selected(this.doc, answer.data) ?? undefined) as object | undefined;
    // It isn't an error to follow something that doesn't exist.
    const errors = errorsOf(answer).filter(
      (error) => !(data === undefined && error.name === 'NotFoundError'),
    );
    const kept = data && (reuse(this.state.data, data) as object);
    if (!this.state.loading && errors.length === 0 && !this.state.error && kept === this.state.data) {
      if (answer.isStale === this.state.isStale) return;
    }
    this.set({
      loading: false,
      isStale: answer.isStale,
      ...(kept !== undefined && { data: kept }),
      ...(errors.length > 0 && { error: new MultiError(errors), errors }),
    });
  }
  private set(state: Live<unknown>): void {
    this.state = state;
    for (const listener of [...this.listeners]) listener();
  }
  end(): void {
    clearTimeout(this.timer);
    this.state = LOADING;
    this.onEnd();
    this.leave();
  }
  private leave(): void {
    const { guid } = this;
    this.guid = '';
    if (!guid || !channel) return;
    channel.unwatch(guid);
    void channel.request(IPCMessageID.UNSUBSCRIBE, { watcherGuid: guid }).catch(() => {});
  }
}

const shared = new Map<string, Shared>();
export function subscription(doc: Doc<never, never>, vars: Variables, priority: Priority): Shared {
  const key = `${priority}\n${doc.text}\n${JSON.stringify(vars)}`;
  let found = shared.get(key);
  if (!found) {
    found = new Shared(doc as unknown as Doc, vars, priority, () => shared.delete(key));
    shared.set(key, found);
  }
  return found;
}

/** A document that is followed, with its variables. */
export type Followed = [text: string, vars: Variables, priority: Priority];
/**
 * The documents that are followed now, in the order in which they were first requested. Only those that can be requested
 * again by their text.
 */
export const followed = (): Followed[] =>
  [...shared.values()].flatMap(({ doc, vars, priority, listeners }) =>
    listeners.size && !doc.read ? [[doc.text, vars, priority]] : [],
  );

/** The next user must not get any data of the previous one. */
export function destroyWatcherCache(): void {
  for (const one of [...shared.values()]) if (one.listeners.size === 0) one.end();
}

/** Follows whole results, the present one first, until the returned function is called. */
export const observeV2 =
  <D, V extends Variables>(doc: Doc<D, V>, vars?: V, priority: Priority = Priority.HIGH) =>
  (listener: (result: Live<D>) => void): (() => void) => {
    const one = subscription(doc as never, vars ?? {}, priority);
    const tell = () => {
      try {
        listener(one.state as Live<D>);
      } catch (error) {
        // Others follow the same document, and still have to get the data.
        logger.error('A listener failed on what it follows', error);
      }
    };
    const stop = one.follow(tell);
    tell();
    return stop;
  };
/** Calls back with each new value of the data, and with null if there is none. */
export const observe =
  <D, V extends Variables>(doc: Doc<D, V>, vars?: V, priority?: Priority) =>
  (listener: (data: D) => void, onError?: (error: MultiError) => void): (() => void) => {
    let last: unknown;
    return observeV2(
      doc,
      vars,
      priority,
    )(({ loading, error, data = null }) => {
      if (error) onError?.(error);
      if (loading || data === last || (error && data === null)) return;
      last = data;
      listener(data as D);
    });
  };

// ---------------------------------------------------------------------------------------------- the rest

/** Of a new attachment it also says where its file lies on the device. */
interface UploadAnswer {
  uploadedNodeID: string;
  uploadedHash?: string;
  uploadedURL?: string;
  uploadedSize?: number;
}
export const connector = {
  init(ipc: VelloraWorkerIPC): void {
    channel = ipc;
    for (const go of ready.splice(0)) go();
  },
  uploadFile: async (params: Variables): Promise<UploadAnswer> =>
    (await connected()).request(IPCMessageID.UPLOAD_FILE, { params }),
  pauseSubscriptions: async (): Promise<void> =>
    (await connected()).request(IPCMessageID.PAUSE_SUBSCRIPTIONS, { isPaused: true }),
  resumeSubscriptions: async (): Promise<void> =>
    (await connected()).request(IPCMessageID.PAUSE_SUBSCRIPTIONS, { isPaused: false }),
  startTracing: async (config: { filename: string }): Promise<void> =>
    (await connected()).request(IPCMessageID.REQUEST_START_TRACING, config),
  stopTracing: async (): Promise<unknown> => (await connected()).request(IPCMessageID.REQUEST_STOP_TRACING),
};

function report(name: string, context: string, args: Record<string, unknown>): void {
  const events = [{ phase: 'E', name, id: 0, context, time: Date.now(), args }];
  channel?.send({ action: IPCMessageID.RECORD_TRACE_EVENTS, data: { events } });
}
/** Events and metrics of the page travel to the data layer, which knows where they go. */
export const eventsOverIPCDestination: TelemetryDestination = {
  recordEvent: (event: RecordedEvent) => report(event.action, event.category, event),
  recordMetric: (metric) => report(String(metric.name), 'metric', metric),
  setDimension: (name, value) => report(name, 'dimension', { value }),
  flush: async () => report('flush', 'flush', {}),
};

const userEvents = createTraceContext('UI.User');
/** A moment in the trace that means something to the user. */
export function markUserEvent(text: string): void {
  traceEventStart(userEvents, text);
  traceEventEnd(userEvents, text);
}

const RecordSession = gql('mutation RecordSession { recordSession { latestSessionBlock } }');
const sessionFailure = rateLimitErrorLog(15, 'Unable to record session');
let lastRecordedBlock = 0;
/** Each period in which the app is used counts as one session. */
export async function recordSession(): Promise<void> {
  if (getSessionBlock(Date.now()) <= lastRecordedBlock) return;
  try {
    lastRecordedBlock = Number(await RecordSession.execute());
  } catch (error) {
    sessionFailure(error);
  }
}
