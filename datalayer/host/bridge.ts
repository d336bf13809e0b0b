/** The worker's side of the message bridge, through which all windows talk to the engine. */
import { NotFoundError, serializeError } from '../../core/errors';
import { safeParse, safeStringify } from '../../core/json';
import { createLogger, type LogLevel, setLogLevel } from '../../core/logger';
import {
  flushEvents,
  type RecordedEvent,
  recordEvent,
  recordMetric,
  setDimension,
} from '../../core/telemetry';
import {
  EventTraceControllerBase,
  type TraceConfig,
  type TraceEvent,
  type TraceRecorder,
} from '../../core/trace';
import type { Files } from '../../host/types';
import type { Answer, Envelope, GetData, VelloraEvent } from '../../protocol/bridge';
import { IPCMessageID } from '../../protocol/bridge';
import type { Update } from '../../protocol/updates';

const logger = createLogger('vellora:bridge');

export interface UploadFileParams {
  path: string;
  mime: string;
  filename: string;
  parentID: string;
  parentType: string;
  blobRef?: string;
  applicationData?: string;
}

/** The functions to which the bridge passes requests. */
export interface Engine {
  getData(
    query: string,
    vars: Record<string, unknown> | undefined,
    options?: {
      watcherGuid: string;
      priority?: string;
      debugTrace?: unknown;
      onUpdate(update: Update): void;
    },
  ): Promise<Answer>;
  setSubscriptionActive(watcherGuid: string, active: boolean): Promise<void>;
  pauseSubscriptions(isPaused: boolean): Promise<void>;
  unSubscribe(watcherGuid: string): Promise<void>;
  clearGraph(clearAuth: boolean): Promise<void>;
  startUpload(params: UploadFileParams): Promise<{ context: string }>;
  uploadChunk(chunk: string, context: string): Promise<void>;
  finishUpload(context: string): Promise<{ uploadedNodeID: string }>;
  cancelUpload(context: string): Promise<void>;
  uploadFile(params: UploadFileParams): Promise<{ uploadedNodeID: string }>;
}

/** All fields that requests may have. Each action uses its own. */
interface RequestData {
  watcherGuid?: string;
  active: boolean;
  isPaused: boolean;
  clearAuth: boolean;
  params: UploadFileParams;
  chunk: string;
  context: string;
  events: readonly TraceEvent[];
  logLevel: LogLevel;
}

/** Records the events and metrics that the page sends along with its trace. */
function handToTelemetry({ context, name, args }: TraceEvent): void {
  if (!args) return;
  if (context === 'metric') recordMetric(args);
  else if (context === 'dimension') setDimension(name, args.value);
  else if (context === 'flush') void flushEvents();
  else if (typeof args.category === 'string' && typeof args.action === 'string')
    recordEvent(args as RecordedEvent);
}

/**
 * Returned by `act` when the window must get no reply at all. `undefined` can't serve for this,
 * because it still produces a reply, just one without a `result`. A symbol can't be confused with
 * anything the engine returns.
 */
const NO_RESPONSE = Symbol('no response');

/** One trace file for the worker and all windows. */
export class TraceController extends EventTraceControllerBase {
  private readonly files: Files;
  /**
   * The file being written, or null while no stream is open. It links the three stream methods
   * below: opening sets it, writing needs it and closing clears it.
   */
  private path: string | null = null;
  constructor(files: Files) {
    super();
    this.files = files;
  }
  protected async openWriteStream(filename: string): Promise<void> {
    // A bare name such as `trace.json` goes into the documents directory, while a name containing
    // a slash is taken as the path itself.
    this.path = filename.includes('/') ? filename : `${this.files.documentsDir}/${filename}`;
    logger.info(`Starting trace logging into ${this.path}`);
    // Writing an empty text first gives the later appends an empty file to start from, so that a
    // new trace under the same name doesn't continue the old one.
    await this.files.write(this.path, '');
  }
  protected async writeData(text: string): Promise<void> {
    // Text that comes while no file is open is dropped silently.
    if (this.path) await this.files.append(this.path, text);
  }
  protected async closeWriteStream(): Promise<void> {
    this.path = null;
  }
}

/**
 * Stands for one window within the shared trace: the controller's start and stop calls become
 * messages to that window. Failures to post are logged and not thrown, so one unreachable window
 * can't break off the start or stop for the others.
 */
class RendererTraceRecorder implements TraceRecorder {
  readonly senderID: string;
  private readonly post: (message: Envelope['message']) => void;
  constructor(senderID: string, post: (message: Envelope['message']) => void) {
    this.senderID = senderID;
    this.post = post;
  }
  startTracing(_config: TraceConfig, pid: number, start: number): void {
    try {
      // The window receives the process id and start time it was assigned, but not the trace
      // configuration.
      this.post({ action: IPCMessageID.START_TRACING, data: { pid, start } });
    } catch (error) {
      logger.error('Error in startTracing ', error);
    }
  }
  stopTracing(): void {
    try {
      this.post({ action: IPCMessageID.STOP_TRACING });
    } catch (error) {
      logger.error('Error in stopTracing ', error);
    }
  }
}

export class MessageBridge {
  /**
   * A function and not an engine, because the bridge asks for the engine again with each request
   * and each round of unsubscribing. Don't keep its result between messages.
   */
  private readonly engine: () => Engine;
  private readonly post: (text: string) => void;
  private readonly trace: TraceController;
  private readonly tellActivity: ((text: string) => void) | undefined;
  /**
   * The windows that have said HELLO, each with the guids of the live queries it has asked for. An
   * entry here is what permits a window's requests, and its set tells what to end when the window
   * leaves or reloads.
   */
  private readonly renderers = new Map<string, { watchers: Set<string> }>();
  /**
   * Kept apart from `renderers` because a repeated HELLO replaces the entry there, while the
   * recorder stays registered as it is.
   */
  private readonly recorders = new Map<string, RendererTraceRecorder>();

  /** `tellActivity` is called for every message, but never with its contents. */
  constructor(
    engine: () => Engine,
    post: (text: string) => void,
    trace: TraceController,
    tellActivity?: (text: string) => void,
  ) {
    this.engine = engine;
    this.post = post;
    this.trace = trace;
    this.tellActivity = tellActivity;
  }

  /**
   * Throws if the message can't be serialized or the host refuses it, so callers decide what a
   * failure means. Serializing comes first, so activity is not reported for a message that can't
   * be written. A message without an id, such as a live update, is reported as `to w1:
   * WATCHER_UPDATE ` with nothing after the action.
   */
  private send(sender: string, message: Envelope['message']): void {
    const text = safeStringify({ sender, message });
    if (text === undefined) throw new Error(`A message can't be written: ${message.action}`);
    this.tellActivity?.(`to ${sender}: ${message.action} ${message.id ?? ''}`);
    this.post(text);
  }

  handleWatcherUpdate(sender: string, watcherGuid: string, newData: Update): void {
    // This runs as the engine's update callback, so a failed post is logged here and not thrown
    // back into the engine.
    try {
      this.send(sender, { action: IPCMessageID.WATCHER_UPDATE, data: { watcherGuid, newData } });
    } catch (error) {
      logger.error('Error in handleWatcherUpdate ', error);
    }
  }
  broadcastVelloraEvent(velloraEvent: VelloraEvent, velloraEventData?: unknown): void {
    for (const sender of this.renderers.keys())
      try {
        this.send(sender, { action: IPCMessageID.VELLORA_EVENT, data: { velloraEvent, velloraEventData } });
      } catch (error) {
        logger.error('Error in broadcastVelloraEvent ', error);
      }
  }

  /**
   * Text that can't be parsed, or has no message, is logged and gets no answer, as there is no
   * dependable sender or id to answer to. HELLO and GOODBYE are handled before `act`, because
   * `act` refuses windows that aren't registered. For other actions, whatever `act` throws becomes
   * the reply's `error`.
   */
  async receive(text: string): Promise<void> {
    const envelope = safeParse<Envelope>(text);
    if (!envelope?.message) {
      logger.error('An unreadable message arrived');
      return;
    }
    const { sender, message } = envelope;
    this.tellActivity?.(`from ${sender}: ${message.action} ${message.id ?? ''}`);
    if (message.action === IPCMessageID.HELLO) return this.hello(sender, text);
    if (message.action === IPCMessageID.GOODBYE) return this.goodbye(sender);
    const reply: Envelope['message'] = {
      action: message.action,
      ...(message.id !== undefined && { id: message.id }),
    };
    try {
      const result = await this.act(sender, message);
      if (result === NO_RESPONSE) return;
      if (result !== undefined) reply.result = result;
    } catch (error) {
      reply.error = serializeError(error);
    }
    try {
      this.send(sender, reply);
    } catch (error) {
      // The usual reason to get here is a result that can't be serialized. It is replaced by the
      // error, so the window still hears about its request. If this second attempt fails too, the
      // promise of `receive` rejects.
      this.send(sender, { ...reply, result: undefined, error: serializeError(error) });
    }
  }

  private hello(sender: string, text: string): void {
    const known = this.renderers.get(sender);
    if (known) {
      logger.warn('Duplicate HELLO message from renderer window ', sender);
      // The window has reloaded, so nothing else would ever stop its subscriptions.
      void this.unsubscribeAll(sender, known.watchers);
    }
    // The reloaded window gets a new set, and the old one has already been copied by
    // `unsubscribeAll`. Watchers asked for from now on are therefore not ended by the cleanup that
    // may still be running.
    this.renderers.set(sender, { watchers: new Set() });
    // Registering again after a reload would make the window receive each start and stop twice.
    if (!this.recorders.has(sender)) {
      const recorder = new RendererTraceRecorder(sender, (message) => this.send(sender, message));
      this.recorders.set(sender, recorder);
      this.trace.registerRecorder(recorder);
    }
    logger.debug('HELLO from renderer: ', sender);
    // The greeting goes back exactly as it came, past `send`, so it isn't reported as outgoing
    // activity.
    this.post(text);
  }
  /**
   * Ends what `hello` set up and sends no reply. The recorder is removed before the window is
   * looked up, so it goes even if there is no entry in `renderers`.
   */
  private async goodbye(sender: string): Promise<void> {
    logger.debug('GOODBYE from renderer: ', sender);
    const recorder = this.recorders.get(sender);
    if (recorder) this.trace.unregisterRecorder(recorder);
    this.recorders.delete(sender);
    const renderer = this.renderers.get(sender);
    if (!renderer) {
      logger.error("Renderer window doesn't exist ", sender);
      return;
    }
    try {
      await this.unsubscribeAll(sender, renderer.watchers);
    } catch (error) {
      logger.error('Error trying to unsubscribe vellora watchers ', sender, error);
    }
    this.renderers.delete(sender);
  }
  private async unsubscribeAll(sender: string, watchers: ReadonlySet<string>): Promise<void> {
    // All unsubscriptions run side by side, and `allSettled` waits for each one, so a watcher the
    // engine rejects doesn't leave the others running. Rejections are logged below and not passed
    // on.
    const ends = await Promise.allSettled([...watchers].map((guid) => this.engine().unSubscribe(guid)));
    for (const end of ends)
      if (end.status === 'rejected')
        logger.error('Error trying to unsubscribe vellora watchers ', sender, end.reason);
  }

  /**
   * Its return value becomes the reply's `result`, and a thrown error becomes its `error`. The
   * window is checked before the engine is asked for, so a request from an unknown window never
   * reaches it.
   */
  private async act(sender: string, { action, data }: Envelope['message']): Promise<unknown> {
    const renderer = this.renderers.get(sender);
    if (!renderer) throw new NotFoundError(String(sender), 'Renderer not found');
    const engine = this.engine();
    // A cast without validation: a field is there only if the window sent it. The empty object
    // lets actions without data read their fields as `undefined`.
    const given = (data ?? {}) as RequestData;
    switch (action) {
      case IPCMessageID.GET_DATA: {
        const { query, vars, priority, debugTrace, watcherGuid } = data as GetData;
        // Without a guid this is a single read: nothing is remembered and no updates follow.
        if (!watcherGuid) return engine.getData(query, vars);
        // Noted before the engine is called, so the watcher is ended with its window even if the
        // first answer is still pending or has failed.
        renderer.watchers.add(watcherGuid);
        return engine.getData(query, vars, {
          watcherGuid,
          ...(priority !== undefined && { priority }),
          ...(debugTrace !== undefined && { debugTrace }),
          // The callback keeps the sender and guid of this request, which is how later updates
          // find the window that asked.
          onUpdate: (update) => this.handleWatcherUpdate(sender, watcherGuid, update),
        });
      }
      case IPCMessageID.SET_SUB_ACTIVE:
        if (!given.watcherGuid) throw new Error('No watcherGuid to set active');
        return engine.setSubscriptionActive(given.watcherGuid, given.active);
      case IPCMessageID.PAUSE_SUBSCRIPTIONS:
        return engine.pauseSubscriptions(given.isPaused);
      case IPCMessageID.UNSUBSCRIBE:
        if (!given.watcherGuid) throw new Error('No watcherGuid to unsubscribe to');
        return engine.unSubscribe(given.watcherGuid);
      case IPCMessageID.CLEAR_GRAPH:
        return engine.clearGraph(given.clearAuth);
      case IPCMessageID.START_UPLOAD:
        return engine.startUpload(given.params);
      case IPCMessageID.UPLOAD_CHUNK:
        return engine.uploadChunk(given.chunk, given.context);
      case IPCMessageID.FINISH_UPLOAD:
        return engine.finishUpload(given.context);
      case IPCMessageID.CANCEL_UPLOAD:
        return engine.cancelUpload(given.context);
      case IPCMessageID.UPLOAD_FILE:
        return engine.uploadFile(given.params);
      case IPCMessageID.RECORD_TRACE_EVENTS:
        // As this action gets no reply, an error could not be reported to the window, so it is
        // logged here.
        try {
          this.trace.recordTraceEvents(given.events);
          for (const event of given.events) handToTelemetry(event);
        } catch (error) {
          logger.error('Error calling TraceController.recordTraceEvents', error);
        }
        return NO_RESPONSE;
      case IPCMessageID.REQUEST_START_TRACING:
        return this.trace.startTracing(data as TraceConfig);
      case IPCMessageID.REQUEST_STOP_TRACING:
        return this.trace.stopTracing();
      case IPCMessageID.SET_LOG_LEVEL:
        setLogLevel(given.logLevel);
        return undefined;
      case IPCMessageID.RESUBSCRIBE:
        // Nothing is done, but the window still gets its acknowledgement.
        return undefined;
      default:
        // Also reached by actions meant for the other direction, such as WATCHER_UPDATE, if a
        // window sends one. The window receives this as an error reply.
        throw new Error(`unexpected switch case in MessageBridge.act: ${action}`);
    }
  }
}
