/**
 * Keeps the device's index up to date with the graph, in short runs that leave room for others. Changes wait in a journal on
 * disk, and leave it once the index is saved with them. What is missing or damaged at a start is indexed again.
 */
import { createLogger } from '../../../core/logger';
import { cancellableSleep, Turns } from '../../../core/promises';
import { createTraceContext, type Trace } from '../../../core/trace';
import { SEARCH_ENGINE_LOST } from '../../../host/types';
import { VelloraEvent } from '../../../protocol/bridge';
import { CoreEntityTypes } from '../../contracts/constants';
import type { GraphReader, KeyValueStorage, NodeRecord, NodeRef } from '../../contracts/graph';
import { nextTurn } from '../../sync/activity';
import { interruptible } from '../../sync/state';
import type { QDSearchEngineNative } from '../engine/qdSearchEngine';
import type { SearchStorageChangeEvent } from './events';
import { ReindexationState, SearchExporter } from './exporter';
import { SearchExtractor } from './extractor';
import { SearchLoader } from './loader';
import { namedTypes, notesAround } from './names';
import { SearchTransformer } from './transformer';

const logger = createLogger('search');
const { Attachment, Message, Note } = CoreEntityTypes;

interface IndexingParams {
  personalUserID: number;
  /** Await it between two documents. */
  readonly yieldCheck: Promise<void>;
}
interface EventSink {
  emitEvent(event: VelloraEvent): void;
}
interface SearchProcessorDeps {
  /** The owner of the graph. */
  userID: number;
  graph: GraphReader;
  /** Brings the changes that `processEvents` hasn't got yet. */
  tellChanges(): Promise<void>;
  storage: () => KeyValueStorage;
  engine: QDSearchEngineNative;
  /** The folder in which the index of a user is saved. */
  folderOf(userID: number): string;
  maxFlushInterval?: number;
}

/** People may search at once for what they have just written, so don't wait for the next run in the background. */
const SHORT_RUN_DELAY_MS = 250;
const SHORT_RUN_MS = 50;
/** How long the first search after a start lets changes be indexed that the saved index lacks. */
const CATCH_UP_MS = 3000;
/** How long searches wait for the index in all. */
const SEARCH_PATIENCE_MS = 10_000;
/** After this many failures a document is left out, so that it doesn't hold up the others. */
const MOST_ATTEMPTS = 3;

export class SearchProcessor {
  private readonly ownUserID: number;
  private readonly graph: GraphReader;
  private readonly engine: QDSearchEngineNative;
  private readonly folderOf: SearchProcessorDeps['folderOf'];
  private readonly tellChanges: SearchProcessorDeps['tellChanges'];
  private readonly supportedStreamingEventTypes: readonly string[] = [
    Attachment,
    Message,
    Note,
    'Task',
    'NoteContentInfo',
  ];
  private readonly supportedReindexationTypes: readonly string[];
  private readonly maxProcessingTime = 200;
  private readonly maxFlushInterval: number;
  private readonly maxTailOffset = 5;

  private readonly extractor: SearchExtractor;
  private readonly transformer = new SearchTransformer();
  private readonly loader: SearchLoader;
  private readonly exporter: SearchExporter;

  /** What people have just written, the latest last. It is indexed before everything else that waits. */
  private readonly urgent: NodeRef[] = [];
  /** Nodes that were indexed before their turn and haven't changed since. Their entries in the journal are skipped. */
  private readonly indexedEarly = new Set<string>();
  /** Whether the index has changed since open searches were told. */
  private isUntold = false;
  private batch: SearchStorageChangeEvent[] = [];
  private batchEventCount = 0;
  private processedEvents = 0;
  private requiresInitialization = true;
  /** Whether the changes that the saved index lacks have been given time to be indexed. */
  private isCaughtUp = false;
  /** The preparation that all searches wait for. Null while there is none. */
  private preparing: Promise<void> | null = null;
  /** Whether a search had to do without the whole index, and wants to hear when it is there. */
  private isAwaited = false;
  private isSignedOut = false;
  private requiresFlush = false;
  private latestFlush = Date.now();
  private reindexationState: ReindexationState | null = null;
  private userID: number | null = null;
  /** Resolves when the user's journal has been loaded. Null if it has to be loaded again. */
  private journal: Promise<void> | null = null;
  /**
   * Whether the next preparation indexes everything anyway, so that changes needn't be recorded until then. Null if
   * that isn't known yet.
   */
  private isBlank: boolean | null = null;
  private logoutRequested = false;
  private readonly attempts = new Map<string, number>();

  /** Changes with each sign-out, to stop what is still running for the last user. */
  private generation = 0;
  private readonly turns = new Turns();
  private soon: ReturnType<typeof setTimeout> | undefined;
  private events: EventSink | null = null;

  constructor({
    userID,
    graph,
    tellChanges,
    storage,
    engine,
    folderOf,
    maxFlushInterval = 120_000,
  }: SearchProcessorDeps) {
    this.ownUserID = userID;
    this.maxFlushInterval = maxFlushInterval;
    this.graph = graph;
    this.engine = engine;
    this.folderOf = folderOf;
    this.tellChanges = tellChanges;
    this.supportedReindexationTypes = engine.getEngineType() === 'shared' ? [Note] : [Message, Note];
    this.extractor = new SearchExtractor(graph);
    this.loader = new SearchLoader(engine);
    this.exporter = new SearchExporter(engine, storage);
  }

  getSupportedStreamingEventTypes(): readonly string[] {
    return this.supportedStreamingEventTypes;
  }
  isInitialIndexationFinished(): boolean {
    const waiting = this.exporter.getTail() - this.exporter.getConsumerLocalOffset();
    return this.reindexationState === ReindexationState.FINISHED && waiting < this.maxTailOffset;
  }
  hasMoreNotesToProcess(): boolean {
    return this.batch.length > 0;
  }

  /** Call it when another account becomes the current one, or none. */
  stop(): void {
    this.generation++;
    this.cancelSoon();
    this.events = null;
    // An index that is being loaded would stay in memory.
    void this.turns.take(() => this.engine.destructor());
  }

  private setUserID(userID: number | null): void {
    if (userID === this.userID) return;
    this.userID = userID;
    this.journal = null;
    this.exporter.setUserID(userID);
  }
  private openJournal(trc: Trace): Promise<void> {
    this.journal ??= this.exporter.init(trc).catch((error) => {
      this.journal = null;
      throw error;
    });
    return this.journal;
  }

  // -------------------------------------------------------------------------------------------- the start

  private async init(trc: Trace): Promise<void> {
    this.isBlank = false;
    this.resetCounters();
    // Entries that were read but not saved with the index are read again.
    this.journal = null;
    await this.openJournal(trc);
    let state = await this.exporter.getReindexationState(trc);
    if (state !== ReindexationState.REQUIRED && !(await this.exporter.import(trc))) {
      await this.exporter.requireReindexation(trc);
      state = ReindexationState.REQUIRED;
    }
    if (state === ReindexationState.REQUIRED) {
      await this.engine.clear();
      const containers: NodeRecord[] = [];
      for (const type of namedTypes)
        containers.push(...(await this.graph.getGraphNodesByType(trc, null, type)));
      await this.exporter.noteNames(trc, containers);
    }
    if (state !== ReindexationState.FINISHED) {
      logger.debug('SearchProcessor: setup reindexation');
      const ids = await this.extractor.getIds(trc, this.supportedReindexationTypes);
      state = await this.exporter.setupReindexation(trc, ids);
    }
    this.reindexationState = state;
  }
  private resetCounters(): void {
    this.batch = [];
    this.batchEventCount = 0;
    this.processedEvents = 0;
    this.requiresFlush = false;
    this.indexedEarly.clear();
    this.isUntold = false;
  }

  // -------------------------------------------------------------------------------------------- runs

  /** Returns whether more is waiting. */
  async process(
    trc: Trace,
    di: EventSink,
    params: IndexingParams & { readonly signal: AbortSignal },
  ): Promise<boolean> {
    // While accounts change, this may be a call for another one.
    if (params.personalUserID !== this.ownUserID) return false;
    this.events = di;
    this.isSignedOut = false;
    if (!this.requiresInitialization) {
      if (this.isAwaited) di.emitEvent(VelloraEvent.SEARCH_INDEX_UPDATED);
      this.isAwaited = false;
      const isMore = await this.run(trc, params, this.maxProcessingTime);
      // If a search has loaded the index, no short runs may have begun yet.
      if (isMore) this.runSoon();
      return isMore;
    }
    // The engine's program may never arrive, and leaving the account must not wait for that.
    await interruptible(params, this.load(trc));
    this.runSoon();
    return this.hasMoreNotesToProcess();
  }
  private load(trc: Trace): Promise<void> {
    const { generation } = this;
    return this.turns.take(async () => {
      if (!this.requiresInitialization || generation !== this.generation) return;
      this.setUserID(this.ownUserID);
      await this.engine.init(this.folderOf(this.ownUserID));
      // Meanwhile the account may have been left, and its files deleted.
      if (generation !== this.generation) return;
      await this.init(trc);
      this.isCaughtUp = false;
      if (generation === this.generation) this.requiresInitialization = false;
    });
  }

  /**
   * Call it before a search, which may come before the first run in the background. Resolves with whether the index can
   * answer, in limited time. Changes that take longer reach open searches later.
   */
  async prepareSearch(trc: Trace): Promise<boolean> {
    if (this.isCaughtUp && !this.requiresInitialization) return true;
    if (this.isSignedOut) return false;
    this.preparing ??= this.prepare(trc);
    await this.preparing;
    this.isAwaited ||= this.requiresInitialization || this.preparing !== null;
    return !this.requiresInitialization;
  }
  /** All searches share one wait, so that typing on doesn't start it again. */
  private prepare(trc: Trace): Promise<void> {
    const patience = cancellableSleep(SEARCH_PATIENCE_MS);
    const caughtUp = this.catchUp(trc)
      .catch((error) => logger.warn('The index may not be up to date for a search', error))
      .finally(() => {
        this.preparing = null;
        patience.cancel();
      });
    return Promise.race([caughtUp, patience.promise]);
  }
  private async catchUp(trc: Trace): Promise<void> {
    const { generation } = this;
    await this.load(trc);
    await this.tellChanges();
    // After a sign-out, nothing may be written.
    if (this.requiresInitialization || generation !== this.generation) return;
    await this.run(trc, this.ownParams, CATCH_UP_MS);
    this.isCaughtUp = generation === this.generation;
  }
  /** Two runs may overlap, so one that waits for the user's queries doesn't hold up the other. */
  private async run(trc: Trace, params: IndexingParams, limit: number): Promise<boolean> {
    const { generation, exporter } = this;
    const isStopped = () => generation !== this.generation;
    await this.turns.take(() => this.getEvents(trc));
    const start = Date.now();
    logger.trace(
      `SearchProcessor: batch size: ${this.batch.length}; head: ${exporter.getHead()}; consumerAcknowledgedOffset: ${exporter.getConsumerAcknowledgedOffset()}; consumerLocalOffset: ${exporter.getConsumerLocalOffset()}; tail: ${exporter.getTail()}`,
    );
    try {
      while (this.urgent.length + this.batch.length > 0 && !this.requiresInitialization) {
        await params.yieldCheck;
        if (isStopped()) return false;
        if (Date.now() - start > limit) break;
        await this.turns.take(() => this.processNext(trc, isStopped));
      }
    } finally {
      // Tell this even if a document has failed or the run was stopped: open searches wait for the documents before
      // that.
      if (!isStopped()) this.tellSearches();
    }
    if (isStopped()) return false;
    await this.turns.take(async () => {
      if (isStopped()) return;
      await this.flush(trc);
      if (!isStopped()) await exporter.truncate(trc);
    });
    return this.hasMoreNotesToProcess();
  }
  private tellSearches(): void {
    if (this.isUntold) this.events?.emitEvent(VelloraEvent.SEARCH_INDEX_UPDATED);
    this.isUntold = false;
  }
  private async processNext(trc: Trace, isStopped: () => boolean): Promise<void> {
    if (isStopped() || this.requiresInitialization) return;
    const nodeRef = this.urgent.pop();
    if (nodeRef) return this.processUrgent(trc, nodeRef, isStopped);
    const [event] = this.batch;
    if (!event) return;
    if (!this.indexedEarly.has(event.nodeRef.id)) await this.index(trc, event, isStopped);
    if (isStopped()) return;
    this.batch.shift();
    this.requiresFlush = true;
    await this.getEvents(trc);
  }
  private async processUrgent(trc: Trace, nodeRef: NodeRef, isStopped: () => boolean): Promise<void> {
    const { id } = nodeRef;
    if (!this.indexedEarly.has(id)) {
      // Note it before the node is read, which may change meanwhile.
      this.indexedEarly.add(id);
      try {
        await this.index(trc, { nodeRef, localTimestamp: Date.now(), eventType: 'Replace' }, isStopped);
      } catch (error) {
        this.indexedEarly.delete(id);
        throw error;
      }
    }
    // The run may go on for long, or wait for the user's queries.
    if (this.urgent.length === 0 && !isStopped()) this.tellSearches();
  }
  /** Later runs try a failed document again. */
  private async index(trc: Trace, event: SearchStorageChangeEvent, isStopped: () => boolean): Promise<void> {
    const { id } = event.nodeRef;
    const attempts = this.attempts.get(id) ?? 0;
    this.attempts.delete(id);
    if (attempts === MOST_ATTEMPTS) {
      logger.error(`SearchProcessor: ${id} can't be indexed and is left out`);
      return;
    }
    try {
      const records = await this.extractor.process(trc, [event]);
      const isChanged = await this.loader.process(await this.transformer.process(records));
      if (isChanged && !isStopped()) this.isUntold = true;
    } catch (error) {
      if (isStopped()) return;
      this.attempts.set(id, attempts + 1);
      // The engine has lost everything that it had in memory.
      if ((error as Error).message === SEARCH_ENGINE_LOST) this.requiresInitialization = true;
      throw error;
    }
  }

  /** Saves the index now and then, and once everything is in it for the first time. */
  private async flush(trc: Trace): Promise<void> {
    const isFirstDone =
      this.reindexationState === ReindexationState.IN_PROGRESS &&
      this.exporter.getState() === ReindexationState.FINISHED &&
      this.batch.length === 0;
    const isDue = Date.now() - this.latestFlush > this.maxFlushInterval;
    if (this.requiresFlush && (isDue || isFirstDone))
      try {
        await this.exporter.exportIndex(trc);
        logger.trace(`SearchProcessor: processed events:  ${this.processedEvents}`);
        await this.exporter.acknowledge(trc, this.processedEvents);
        this.processedEvents = 0;
        this.requiresFlush = false;
        this.latestFlush = Date.now();
      } catch (error) {
        logger.error('SearchExporter: failed to save index.', error);
      }
    if (isFirstDone) this.reindexationState = ReindexationState.FINISHED;
  }

  private async getEvents(trc: Trace): Promise<void> {
    if (this.batch.length > 0) return;
    this.processedEvents += this.batchEventCount;
    this.batchEventCount = 0;
    this.batch = this.deduplicateEvents(await this.exporter.getBatch(trc));
  }
  /** Keeps the last event for each key, in its place. */
  private deduplicateEvents(events: readonly SearchStorageChangeEvent[]): SearchStorageChangeEvent[] {
    this.batchEventCount = events.length;
    const latest = new Map<string, SearchStorageChangeEvent>();
    for (const event of events) {
      const key = `${event.nodeRef.id}:${event.nodeRef.type}:${event.eventType}`;
      latest.delete(key);
      latest.set(key, event);
    }
    logger.debug(`SearchProcessor: deduplicated entries: ${events.length - latest.size}`);
    return [...latest.values()];
  }

  // -------------------------------------------------------------------------------------------- changes

  /** Resolves when the events are on disk. `containers` are nodes around notes that are new or have changed. */
  async processEvents(
    trc: Trace,
    events: readonly SearchStorageChangeEvent[],
    containers: readonly NodeRecord[] = [],
  ): Promise<void> {
    // The node of the user may be missing while the account is downloaded again.
    if (this.userID === null) this.setUserID((await this.extractor.extractUserId(trc)) || this.ownUserID);
    if (this.isBlank === null) {
      const isBlank = await this.exporter.isBlank(trc);
      // The preparation may have started meanwhile, and set it.
      this.isBlank ??= isBlank;
    }
    if (!this.isBlank) await this.record(trc, events, containers);
    for (const { nodeRef, isUrgent } of events) if (isUrgent) this.urgent.push(nodeRef);
    this.runSoon();
  }
  private async record(
    trc: Trace,
    events: readonly SearchStorageChangeEvent[],
    containers: readonly NodeRecord[],
  ): Promise<void> {
    await this.openJournal(trc);
    const renamed = containers.filter((node) => this.exporter.names.isRenamed(node));
    const notes = new Set<string>();
    for (const node of renamed) for (const id of await notesAround(trc, this.graph, node)) notes.add(id);
    const localTimestamp = Date.now();
    const all = [
      ...events,
      ...[...notes].map((id) => ({
        nodeRef: { id, type: Note },
        localTimestamp,
        eventType: 'Replace' as const,
      })),
    ];
    for (const { nodeRef } of all) this.indexedEarly.delete(nodeRef.id);
    if (all.length > 0 && !(await this.exporter.exportEvents(trc, all))) this.requiresInitialization = true;
    for (const { nodeRef, eventType } of events)
      logger.trace(
        `SearchProcessor: live event: ${nodeRef.type}; guid: ${nodeRef.id}; userID: ${this.userID}; event type: ${eventType};`,
      );
    if (renamed.length > 0) await this.exporter.noteNames(trc, renamed);
  }
  /** For runs that the sync queue doesn't drive. */
  private get ownParams(): IndexingParams {
    return {
      personalUserID: this.ownUserID,
      get yieldCheck() {
        return nextTurn();
      },
    };
  }
  private runSoon(): void {
    if (!this.events || this.soon !== undefined) return;
    this.soon = setTimeout(async () => {
      this.soon = undefined;
      if (this.requiresInitialization) return;
      try {
        if (await this.run(createTraceContext('search'), this.ownParams, SHORT_RUN_MS)) this.runSoon();
      } catch (error) {
        logger.warn('Changes wait for the next run', error);
      }
    }, SHORT_RUN_DELAY_MS);
  }
  private cancelSoon(): void {
    clearTimeout(this.soon);
    this.soon = undefined;
  }

  async processLogoutEvent(trc: Trace): Promise<void> {
    if (this.logoutRequested) return;
    this.logoutRequested = true;
    try {
      logger.debug('SearchProcessor: logout: invalidate search index.');
      this.generation++;
      this.isSignedOut = true;
      this.cancelSoon();
      this.resetCounters();
      this.urgent.length = 0;
      this.attempts.clear();
      this.reindexationState = null;
      this.isBlank = null;
      this.requiresInitialization = true;
      await this.turns.take(async () => {
        await this.loader.cleanIndex();
        if (this.userID !== null) await this.exporter.clean(trc);
      });
      this.setUserID(null);
    } finally {
      this.logoutRequested = false;
    }
  }
}
