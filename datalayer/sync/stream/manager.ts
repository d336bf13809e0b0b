/**
 * Listens to the service's stream of changes, and keeps them until synchronization has time to apply them. A stream
 * that fails is opened again, soon at first and then after longer and longer pauses.
 */
import { AuthError, InternalError, ServiceError, toError } from '../../../core/errors';
import { isRecord } from '../../../core/immutable';
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import { cancellableSleep } from '../../../core/promises';
import { steadyNow } from '../../../core/time';
import { AsyncTracePool, type Trace, traceAsync, traceTestCounts } from '../../../core/trace';
import type { EventSourceClient } from '../../../host/types';
import { VELLORA_VERSION } from '../../contracts/constants';
import type { GraphTransaction } from '../../contracts/graph';
import { nodeTypeArrayToEntityFilterParam } from '../../model/vantle';
import type { SyncEventManager, SyncMessage, SyncParams, VantleGraphAccess } from '../types';
import { type ConnectionInfo, delayAfterFailures, readConnection, writeConnection } from './connection';
import { processVantleDoc } from './documents';
import { getVantleEntityFilter } from './model';
import { applyEntries, type DocQueueEntry, entriesOf, type StreamEvent } from './queue';
import type { DataHelpers, EventManagerDI } from './types';

/**
 * Events from the stream become entries in `docQueue`, and `flush` hands them to `applyEntries`,
 * which calls back to run `processVantleDoc` on each document. `init` has to come first, since it
 * sets the storage, tokens and filters. `createSync` is the one place that opens a stream; a
 * changed token, an error, the end of a catch-up or a cleared graph closes the current one and
 * leads back there. The connection record decides how long to wait and from what time to ask. Undo
 * steps keep the manager's memory in line with the transactions.
 */
const logger = createLogger('vellora:stream');
const NAME = 'VantleEventManager';
const traces = new AsyncTracePool(NAME);
/**
 * Each connection repeats the last minute of the one before: the service's clocks may differ a little, and the last
 * documents may have got lost.
 */
const OVERLAP_MS = 60_000;

interface StreamFailure {
  status?: number;
  message?: string;
}
/** Finds the address of a service for an account's host. */
interface HostResolver {
  getServiceHost(trc: Trace, host: string, service: 'Sync'): Promise<string>;
}
export interface AvailabilityWatcher {
  startPolling(trc: Trace): void;
  isServiceAvailable(): boolean;
  destructor(): void;
}
type Toggle = (trc: Trace, isDisabled: boolean) => Promise<void>;

/**
 * An open stream, an attempt to open one (`isOpening`) and a pause (`backoffSleep`) each hold back
 * a further connection, so that two streams are not listened to at once.
 */
export class VantleEventManager implements SyncEventManager {
  readonly di: EventManagerDI;
  private readonly hostResolver: HostResolver;
  private isDestroyed = false;
  private eventSrc: EventSourceClient | null = null;
  private isOpening = false;
  /** Counts the calls of `destroySync`, so that a connection that is just being opened is dropped, too. */
  private round = 0;
  private dataHelpers: DataHelpers | null = null;
  private storage: VantleGraphAccess | null = null;
  private clientID = '';
  private monolithHost = '';
  private monolithToken = '';
  private jwt = '';
  /**
   * The copy in memory of the stored record, null until it is first needed. `init` and
   * `destructor` drop it.
   */
  private connectionInfo: ConnectionInfo | null = null;
  /**
   * Lives in memory only. Entries lost with it can be asked for again, as progress is stored
   * together with the documents that were applied.
   */
  private docQueue: DocQueueEntry[] = [];
  private messageQueue: SyncMessage[] = [];
  private messageConsumer: ((message: SyncMessage) => void) | null = null;
  /**
   * Keyed by kind first, then by node id.
   */
  private readonly processingEntities = new Map<string, Map<string, unknown>>();
  private backoffSleep: { promise: Promise<void>; cancel(): void } | null = null;
  /**
   * Node types added since the last connection, which are first asked for by themselves. Null if
   * there are none or once they have come.
   */
  private catchupFilter: string[] | null = null;
  private nodeFilter: string[] = [];
  private availability: AvailabilityWatcher | null = null;
  /**
   * Whether streaming is switched on, not whether a stream is open.
   */
  private vantleRunning = false;
  private toggleEventSync: Toggle | null = null;
  private enabledBeforeOverride = true;
  private readonly expungeSet = new Set<string>();
  /** By instance, the time of the newest document that was applied. Older ones that arrive after it are left out. */
  private readonly applied = new Map<string, number>();
  /** Counts how often the graph was emptied, so that documents taken from the queue before that are dropped. */
  private clearings = 0;
  /** Steps that restore `expungeSet` and `applied` if the documents behind them don't get to the disk. */
  private undo: (() => void)[] = [];

  constructor(di: EventManagerDI, hostResolver: HostResolver) {
    // `listen` relies on this check when it calls `newEventSource` without testing for it.
    if (!di.newEventSource) {
      logger.error('Unable to run Vantle without creating EventSources');
      throw new Error('Missing EventSource creator');
    }
    if (di.vantleEntityFilter === '*')
      logger.warn(
        'vantleEntityFilter is set to download everything. This should only be used in development!',
      );
    this.di = di;
    this.hostResolver = hostResolver;
  }

  /** Runs work that an event has started and that no caller waits for. */
  private detached(work: (trc: Trace) => Promise<unknown>, onFailure: (error: Error) => void): void {
    // A failure that arrives after the destructor is dropped, as the work then ran on state that
    // had been taken away.
    void traces.runTraced(this.di.getTestEventTracker?.(), work).catch((error) => {
      if (!this.isDestroyed) onFailure(toError(error));
    });
  }

  // ------------------------------------------------------------------------------------------ starting, ending

  readonly init = traceAsync(
    NAME,
    async (
      trc: Trace,
      monolithHost: string,
      monolithToken: string,
      jwt: string,
      storage: VantleGraphAccess,
      clientID: string,
      dataHelpersInput: DataHelpers,
      usedPrebuilt: boolean,
      toggleEventSync: Toggle,
      availability: AvailabilityWatcher,
    ): Promise<void> => {
      this.isDestroyed = false;
      this.dataHelpers = createDataHelpers(monolithHost, dataHelpersInput);
      Object.assign(this, { monolithHost, monolithToken, jwt, storage, clientID });
      this.toggleEventSync = toggleEventSync;
      this.availability = availability;
      availability.startPolling(trc);
      // A record left from an earlier `init` would hide the one in the storage given now.
      this.connectionInfo = null;
      // The downloaded database contains the connection of another device.
      if (usedPrebuilt) await this.updateConnectionInformation(trc, { connectionID: this.newConnectionID() });
      const { lastFilter } = await this.getConnectionInformation(trc);
      this.nodeFilter = getVantleEntityFilter(this.di.getNodeTypeDefs(), this.di.vantleEntityFilter);
      // A stored filter of ['a'] and a present one of ['a', 'b'] give ['b']. An empty stored
      // filter means that there is nothing to catch up with, so the normal connection asks for all
      // types.
      const added = lastFilter.length ? this.nodeFilter.filter((type) => !lastFilter.includes(type)) : [];
      this.catchupFilter = added.length ? added : null;
      // The stream isn't switched on then, but the fields are set, so `onSyncStateChange` can
      // start it later.
      if (!this.isAvailable()) return;
      this.vantleRunning = true;
      await this.createSync(trc);
    },
  );
  async destructor(_trc: Trace): Promise<void> {
    // Set first, because a pause that is cancelled below may still lead to `createSync`, which
    // stops at this flag.
    this.isDestroyed = true;
    this.destroySync();
    this.backoffSleep?.cancel();
    this.backoffSleep = null;
    this.dataHelpers = null;
    this.connectionInfo = null;
    this.messageQueue = [];
    this.messageConsumer = null;
    this.docQueue = [];
    this.expungeSet.clear();
    this.applied.clear();
    this.clearProcessingEntities();
    this.availability?.destructor();
    this.availability = null;
    this.storage = null;
    this.jwt = this.clientID = this.monolithHost = this.monolithToken = '';
    this.toggleEventSync = null;
  }
  /** Call it after the graph was emptied: everything has to come again. */
  async onDBClear(trc: Trace): Promise<void> {
    traceTestCounts(trc, { 'VantleEventManager.clearConnInfo': 1 });
    // Raised before the first `await`, so that a flush under way notices it and doesn't put its
    // entries back into the queue.
    this.clearings++;
    this.clearProcessingEntities();
    this.applied.clear();
    this.expungeSet.clear();
    await this.updateConnectionInformation(trc, {
      connectionID: this.newConnectionID(),
      lastConnection: 0,
      backoff: 0,
      attempts: 0,
      lastAttempt: 0,
    });
    // Emptied after the `await`, because the old stream could still add documents during it. There
    // is no further `await` before that stream is closed.
    this.docQueue = [];
    this.destroySync();
    // The field stays set for now, so the call below may return without connecting. The
    // continuation in `connectAfter` then clears it and connects.
    this.backoffSleep?.cancel();
    // Nothing else would open it again.
    await this.createSync(trc);
  }

  isAvailable(): boolean {
    const { isVantleEnabled, vantleEntityFilter } = this.di;
    // Without a watcher, before `init` or after the destructor, the service counts as unavailable.
    return (
      isVantleEnabled && (this.availability?.isServiceAvailable() ?? false) && vantleEntityFilter.length > 0
    );
  }
  isEnabled(): boolean {
    return this.vantleRunning;
  }
  getClientID(): string {
    return this.clientID;
  }
  getStorage(): VantleGraphAccess {
    return this.storageOr('Missing storage, VantleEventManager is not initialized');
  }
  getUserID(): number {
    return this.storageOr('Missing storage, cannot get userID').getUserID();
  }
  private storageOr(message: string): VantleGraphAccess {
    if (!this.storage) throw new Error(message);
    return this.storage;
  }

  // ------------------------------------------------------------------------------------------ the connection record

  private newConnectionID(): string {
    return this.di.uuid(NAME);
  }
  readonly getConnectionInformation = traceAsync(NAME, async (trc: Trace): Promise<ConnectionInfo> => {
    if (this.connectionInfo) return this.connectionInfo;
    const storage = this.storageOr('Missing storage, cannot get vantle connection info');
    const read = await readConnection(trc, storage, () => this.newConnectionID());
    // Two first calls may read at the same time. Whichever finishes first sets the record and the
    // other takes it over, so both get the same new connection id.
    return (this.connectionInfo ??= read);
  });
  async refreshConnectionInfo(trc: Trace): Promise<void> {
    const storage = this.storageOr('Unable to read from storage');
    // Without a stored record the one in memory stays, since reading would make up a new
    // connection id.
    if (await storage.getSyncState(trc, null, [NAME]))
      this.connectionInfo = await readConnection(trc, storage, () => this.newConnectionID());
  }
  readonly updateConnectionInformation = traceAsync(
    NAME,
    async (
      trc: Trace,
      changes: Partial<ConnectionInfo>,
      tx: GraphTransaction | null = null,
    ): Promise<ConnectionInfo> => {
      // No `await` if the record is there: a connection that begins in this moment must see the change.
      const old = this.connectionInfo ?? (await this.getConnectionInformation(trc));
      if (changes.connectionID !== undefined && changes.connectionID !== old.connectionID)
        traceTestCounts(trc, { 'VantleEventManager.setConnectionID': 1 });
      const info = { ...old, ...changes };
      this.connectionInfo = info;
      // With a given `tx` the record is written along with the caller's changes. An own
      // transaction stores what the record is when it runs, not `info`, so that an older update
      // whose turn comes late doesn't overwrite a newer one.
      if (tx) await writeConnection(trc, tx, info);
      else
        await this.storageOr('Missing storage, cannot update vantle connection info').transact(
          trc,
          'UpdateConnectionInformation',
          (own) => writeConnection(trc, own, this.connectionInfo ?? info),
        );
      return info;
    },
  );
  async updateLastConnection(trc: Trace, time: number, tx: GraphTransaction | null = null): Promise<void> {
    // Moves forward only, and does nothing before the record has been loaded.
    if (this.connectionInfo && time > this.connectionInfo.lastConnection)
      await this.updateConnectionInformation(trc, { lastConnection: time }, tx);
  }

  // ------------------------------------------------------------------------------------------ connecting

  /** Opens the stream, unless there is one or a pause has to pass first. */
  readonly createSync = traceAsync(NAME, async (trc: Trace): Promise<void> => {
    if (this.isOpening) return;
    this.isOpening = true;
    try {
      // Each turn starts from the present state, since that may have changed during an `await`. If
      // `round` differs, the next turn reads the record again. Otherwise `listen` sets `eventSrc`,
      // or `connectAfter` sets `backoffSleep`, and either one ends the loop.
      while (!this.isDestroyed && this.vantleRunning && !this.eventSrc && !this.backoffSleep) {
        const { round } = this;
        const info = await this.getConnectionInformation(trc);
        // With a backoff of 12,000 and the steady clock at 9,000, the pause is 3,000. A backoff of
        // 0 means no pause.
        const wait = info.backoff - steadyNow();
        if (wait > 0) this.connectAfter(wait);
        else if (this.jwt) {
          const host = await this.hostResolver.getServiceHost(trc, this.monolithHost, 'Sync');
          // Meanwhile the tokens or the filter may have changed, or the stream may have been switched off.
          if (round === this.round) this.listen(host + this.pathFor(info));
        } else {
          // Trying again would be of no use without a token. The next attempt comes with
          // `updateToken`.
          const error = new AuthError('JWT_AUTH_EXPIRED', this.monolithToken);
          this.onSyncMessage({ type: 'Error', message: 'Not Authorized', error });
          return;
        }
      }
    } finally {
      // There is no `await` between the loop's last check and this line, so calls that returned early above have missed
      // nothing.
      this.isOpening = false;
    }
  });
  private connectAfter(wait: number): void {
    const sleep = cancellableSleep(wait);
    this.backoffSleep = sleep;
    const connect = async () => {
      // `clearBackoff` may have removed this pause already and a new one may have begun, which
      // must stay in place.
      if (this.backoffSleep === sleep) this.backoffSleep = null;
      await traces.runTraced(this.di.getTestEventTracker?.(), (trc) => this.createSync(trc));
    };
    // A sleep that rejects leads to `connect` as well, or the stream would stay closed. The same
    // handler gives a first `connect` that failed a second try.
    sleep.promise
      .then(connect)
      .catch((error) => {
        logger.error('Error with cancelable sleep', error);
        return connect();
      })
      .catch((error) => logger.error('Error with createSync', error));
  }
  private pathFor({ lastConnection, connectionID }: ConnectionInfo): string {
    const { catchupFilter } = this;
    // A `lastConnection` of 1,000,000 asks from 940,000, and one of 30,000 is held at 0. A
    // catch-up asks from 0, because earlier streams didn't include its types.
    const after = catchupFilter ? 0 : Math.max(0, lastConnection - OVERLAP_MS);
    // A catch-up goes under an id of its own, not under the stored one.
    const id = catchupFilter ? this.newConnectionID() : connectionID;
    const filter = nodeTypeArrayToEntityFilterParam(this, catchupFilter ?? this.nodeFilter);
    const { mockExpiration } = this.di;
    const expiration = mockExpiration === undefined ? '' : `&expiration=${Date.now() + mockExpiration}`;
    return `/v1/connect?lastConnection=${after}&connectionId=${id}&encode=false${filter}${expiration}`;
  }
  private listen(url: string): void {
    // Travels with the 'complete' event to `markAllSynced`, which so gets the time when this
    // stream was begun, not when it was through.
    const openedAt = steadyNow();
    const source = this.di.newEventSource!(url, {
      'x-mono-authn-token': `auth=${this.monolithToken}`,
      Authorization: `Bearer ${this.jwt}`,
      'x-vellora-version': VELLORA_VERSION,
      'x-feature-version': this.di.featureVersion,
    });
    if (!source) throw new Error('EventSource failed to connect');
    // Set before the handlers are attached, as they ignore events whose source is not the current
    // one.
    this.eventSrc = source;
    const on = (type: string, handle: (event: StreamEvent) => void) =>
      source.on(type, (data, lastEventId) => {
        // Leave out what a closed stream still delivers: it comes again with the next one.
        if (this.eventSrc === source) handle({ type, data, lastEventId });
      });
    on('connection', ({ data, lastEventId }) => this.onConnected(data, lastEventId));
    on('sync', (event) => {
      logger.debug('Sync event', event.lastEventId);
      this.enqueueEvent(event);
    });
    on('event', (event) => {
      logger.debug('Event event', event.lastEventId);
      this.enqueueEvent(event);
    });
    on('ping', () => logger.debug('Ping from service'));
    on('news', ({ data }) => this.di.onNews(data));
    on('run', ({ data }) => this.di.onServiceRun(data));
    on('exception', ({ data }) => this.onException(data));
    on('complete', (event) => this.onComplete(event, openedAt));
    source.onError((failure) => {
      if (this.eventSrc === source) this.handleErrorEvent(failure);
    });
  }
  /**
   * Documents already in the queue stay there to be applied, and a running pause goes on.
   */
  destroySync(): void {
    this.round++;
    this.eventSrc?.close();
    this.eventSrc = null;
  }
  async disconnect(_trc: Trace): Promise<void> {
    this.destroySync();
  }

  readonly clearBackoff = traceAsync(NAME, async (trc: Trace): Promise<void> => {
    const { availability, backoffSleep: sleep } = this;
    if (availability && !availability.isServiceAvailable()) availability.startPolling(trc);
    // A connection that is being tried now may have begun without a network, and fail because of that. That must not cause a
    // long pause either.
    if (!sleep && !(this.eventSrc && this.connectionInfo?.attempts)) return;
    // Not awaited yet: the record in memory changes first, and connecting need not wait for the
    // disk.
    const saved = this.updateConnectionInformation(trc, { backoff: 0, attempts: 0 });
    // Without a pause only the counters are reset, and the stream that is being tried goes on.
    if (!sleep) return void (await saved);
    // Cleared before `cancel`, so that this pause doesn't hold back `createSync` below.
    this.backoffSleep = null;
    sleep.cancel();
    await this.createSync(trc);
    await saved;
  });
  get isBackingOff(): boolean {
    return this.backoffSleep !== null;
  }

  async updateToken(trc: Trace, jwt: string, monolithToken: string): Promise<void> {
    logger.info('Update Vantle engine auth data.');
    if (jwt !== this.jwt || monolithToken !== this.monolithToken) {
      // Closed first, because `createSync` would leave a stream with the old tokens in place.
      this.destroySync();
      this.jwt = jwt;
      this.monolithToken = monolithToken;
      await this.clearBackoff(trc);
    }
    // Needed if no pause was running, as `clearBackoff` doesn't connect then. With unchanged
    // tokens it merely makes sure that there is a stream.
    if (!this.eventSrc) await this.createSync(trc);
  }
  readonly onSyncStateChange = traceAsync(NAME, async (trc: Trace, isDisabled: boolean): Promise<void> => {
    if (this.vantleRunning === !isDisabled) return;
    this.vantleRunning = !isDisabled;
    // A pause may still be running. When it ends, `createSync` finds `vantleRunning` false and
    // opens nothing.
    if (isDisabled) this.destroySync();
    else await this.createSync(trc);
  });
  /** For tests, as if the service had switched the stream off for everybody. */
  async overrideKillSwitch(trc: Trace, isDisabled: boolean): Promise<boolean> {
    if (!this.toggleEventSync) throw new Error('VantleEventManager not initialized');
    if (isDisabled) this.enabledBeforeOverride = this.isEnabled();
    // Lifting the override brings back the former state: if the stream was off before, `false ||
    // !false` keeps it off.
    await this.toggleEventSync(trc, isDisabled || !this.enabledBeforeOverride);
    return true;
  }

  // ------------------------------------------------------------------------------------------ what the stream says

  private onConnected(connectionID: string, eventID: string): void {
    logger.debug('Successful connection!', eventID);
    this.di.onConnected();
    this.detached(
      async (trc) => {
        traceTestCounts(trc, { 'VantleEventManager.connected': 1 });
        // With `attempts` at 0 again, the next failure is followed by a short pause, however many
        // came before.
        await this.updateConnectionInformation(trc, {
          connectionID,
          lastAttempt: 200,
          attempts: 0,
          backoff: 0,
        });
      },
      (error) => logger.error('Unable to update connection information', error),
    );
    this.onSyncMessage({ type: 'Connection', message: 'Connected!' });
  }
  private onException(data: string): void {
    if (!data) {
      logger.warn('Received exception with empty data');
      return;
    }
    const exception = safeParse<{ status?: number; message?: string }>(data);
    if (!isRecord(exception)) {
      logger.warn('Received exception with non-object error');
      return;
    }
    // An empty object gives status 0 and 'Empty Exception', which `handleErrorEvent` reports as an
    // unknown error and doesn't take for a lost connection.
    const failure = { status: exception.status || 0, message: exception.message || 'Empty Exception' };
    if (failure.status === 401 && failure.message === 'Authentication Expired')
      logger.info('Received token expired exception from vantle. Will get new token...');
    // An exception sent over a working stream is treated like a failure of the stream: it is
    // closed, and a pause follows.
    this.handleErrorEvent(failure);
  }
  private onComplete(event: StreamEvent, openedAt: number): void {
    // The end of a catch-up isn't queued, since it speaks for the added types only.
    // `markAllSynced` has to wait for the end of the full stream.
    if (this.catchupFilter) {
      this.clearCatchupFilter();
      logger.debug('Sync updates on catch up completed.');
      return;
    }
    logger.debug('Sync updates completed.');
    // Goes behind the documents in the queue, so it takes effect after them. The message below is
    // sent at once, perhaps before they have been applied.
    this.enqueueEvent(event, openedAt);
    this.onSyncMessage({ type: 'Complete', message: 'Completed' });
  }
  /** Connects again for all node types, from where they had got to. */
  clearCatchupFilter(): void {
    // Reset before the new connection, so that `pathFor` builds the normal request.
    this.catchupFilter = null;
    this.detached(
      async (trc) => {
        this.destroySync();
        await this.createSync(trc);
      },
      (error) => this.onSyncMessage({ type: 'Error', message: 'Unable to clear catchup filter', error }),
    );
  }

  enqueueEvent(event: StreamEvent, openedAt?: number): void {
    if (this.isDestroyed) throw new InternalError('Unable to enqueue vantle event. Doc queue is destroyed.');
    // The mark is put on the entries themselves, because the filter may be gone by the time they
    // are applied.
    const entries = entriesOf(event, {
      ...(this.catchupFilter && { isCatchup: true }),
      ...(openedAt !== undefined && { openedAt }),
    });
    if (entries.length === 0) return;
    this.docQueue.push(...entries);
    this.di.onNews();
  }

  handleErrorEvent({ status, message }: StreamFailure): void {
    this.destroySync();
    const attempts = this.connectionInfo?.attempts ?? 0;
    // With 0 earlier failures the pause is up to 5 s, with 3 it is 35 s plus up to 14 s, and from
    // 4 on it is 60 s plus up to 24 s.
    const backoff = steadyNow() + delayAfterFailures(attempts);
    // Has to come before the `createSync` at the end, which reads the backoff from the record and
    // would otherwise connect at once.
    this.detached(
      (trc) =>
        this.updateConnectionInformation(trc, {
          backoff,
          attempts: attempts + 1,
          lastAttempt: status ?? 0,
        }),
      (error) => logger.error('Unable to update backoff', error),
    );
    if (status === 401 || status === 403) {
      // `updateToken` opens the next connection.
      const error = new AuthError('JWT_AUTH_EXPIRED', this.monolithToken);
      this.onSyncMessage({ type: 'Error', message: 'Not Authorized', error });
      return;
    }
    if (status !== undefined && status >= 500) {
      logger.error(`${status} from Vantle: ${message}`);
      const error = new ServiceError('VantleInternal', String(status), message);
      this.onSyncMessage({ type: 'Error', message: 'Service Error', error });
    } else if (!message || message === 'network error')
      logger.warn('Likely disconnect from vantle. Trying reconnect...');
    else {
      logger.error(`Unhandled error: ${message}`);
      const error = new Error(`${status}: ${message}`);
      this.onSyncMessage({ type: 'Error', message: 'Unknown Error', error });
    }
    // Finds the backoff set above and so normally begins a pause, after which the stream is
    // opened.
    this.detached(
      (trc) => this.createSync(trc),
      (error) => this.onSyncMessage({ type: 'Error', message: 'Unable to re-create sync', error }),
    );
  }

  // ------------------------------------------------------------------------------------------ messages

  onSyncMessage(message: SyncMessage): void {
    if (this.isDestroyed) return;
    // Messages still in the queue are older, even if a consumer is just being served with them, so
    // a new one goes behind them.
    if (this.messageConsumer && this.messageQueue.length === 0) this.messageConsumer(message);
    else this.messageQueue.push(message);
  }
  setMessageConsumer(consumer: (message: SyncMessage) => void): void {
    if (this.messageConsumer) throw new Error('Message consumer already set');
    this.messageConsumer = consumer;
    // The consumer may be removed during its own call. The remaining messages then wait for the
    // next one.
    while (this.messageConsumer === consumer && this.messageQueue.length)
      consumer(this.messageQueue.shift()!);
  }
  clearMessageConsumer(): void {
    this.messageConsumer = null;
  }

  // ------------------------------------------------------------------------------------------ applying

  readonly flush = traceAsync(NAME, async (trc: Trace, params: SyncParams): Promise<void> => {
    if (this.docQueue.length === 0) return;
    await params.yieldCheck;
    // Taken after the `await` and replaced without another one, so no event falls in between.
    // Later events gather in the new array.
    const entries = this.docQueue;
    const { clearings } = this;
    this.docQueue = [];
    let done = 0;
    try {
      await this.process(trc, entries, params, (count) => {
        done = count;
      });
    } finally {
      if (!this.isDestroyed && clearings === this.clearings) {
        // Done after a failure, too. If 10 entries were taken, 6 committed and 2 arrived
        // meanwhile, the queue holds the 4 old ones and then the 2 new ones.
        this.docQueue.unshift(...entries.slice(done));
        // Kept while entries are left, because their converters may need what earlier ones have
        // noted.
        if (this.docQueue.length === 0) this.clearProcessingEntities();
      }
    }
  });
  /** Returns the entries that are left. */
  readonly processVantleData = traceAsync(
    NAME,
    async (
      trc: Trace,
      entries: readonly DocQueueEntry[],
      params: Partial<Pick<SyncParams, 'yieldCheck'>>,
    ): Promise<DocQueueEntry[]> => {
      let done = 0;
      await this.process(trc, entries, params, (count) => {
        done = count;
      });
      // Only the committed entries are cut off. If the processing fails, the caller gets the error
      // and no list.
      return entries.slice(done);
    },
  );

  private async process(
    trc: Trace,
    entries: readonly DocQueueEntry[],
    params: Partial<Pick<SyncParams, 'yieldCheck'>>,
    onCommit: (done: number) => void,
  ): Promise<void> {
    const { clearings } = this;
    const isCleared = () => clearings !== this.clearings;
    const { lastConnection } = await this.getConnectionInformation(trc);
    await applyEntries(trc, entries, params, {
      storage: this.getStorage(),
      lastConnection,
      nodeFilter: this.nodeFilter,
      isStopped: () => this.isDestroyed || !this.dataHelpers || isCleared(),
      apply: async ({ doc, openedAt }, tx) => {
        // The document and the opening time are tested separately, as an entry that ends a stream
        // need not hold a document.
        if (doc) await processVantleDoc(trc, doc, this, tx, this.dataHelpers!);
        if (openedAt !== undefined) await this.di.markAllSynced(trc, openedAt, tx);
      },
      saveProgress: async (tx, progress) => {
        // Written in the transaction given, so that the progress is kept or lost together with it.
        // The copy in memory waits for `onCommit`.
        if (this.connectionInfo) await writeConnection(trc, tx, { ...this.connectionInfo, ...progress });
      },
      onUndone: () => {
        // Newest first: if a key went from 5 to 7 to 9, the steps set 7 and then 5. In the other
        // order 7 would remain.
        for (const step of this.undo.reverse()) step();
        this.undo = [];
      },
      onCommit: (done, progress) => {
        // What was committed must stand, so a later failure may undo only what comes after it.
        this.undo = [];
        onCommit(done);
        // Only now that it is on disk. Otherwise the next connection would leave out documents that got lost.
        if (progress && this.connectionInfo && !isCleared())
          this.connectionInfo = { ...this.connectionInfo, ...progress };
      },
    });
  }

  hasBeenExpunged(id: string): boolean {
    return this.expungeSet.has(id);
  }
  addToExpunged(id: string): void {
    // No undo step for an id that is already there, or undoing this document would remove the mark
    // that an earlier one has set.
    if (this.expungeSet.has(id)) return;
    this.expungeSet.add(id);
    this.undo.push(() => this.expungeSet.delete(id));
  }
  /** Call it when the node has been written again. */
  forgetExpunged(id: string): void {
    if (this.expungeSet.delete(id)) this.undo.push(() => this.expungeSet.add(id));
  }
  isOutdated(key: string, updated: number): boolean {
    // An unknown key counts as 0, so its first document passes.
    return updated < (this.applied.get(key) ?? 0);
  }
  noteApplied(key: string, updated: number): void {
    const former = this.applied.get(key) ?? 0;
    // A key that was new goes back to 0, which `isOutdated` treats like a missing one.
    this.undo.push(() => this.applied.set(key, former));
    this.applied.set(key, updated);
  }

  /** What converters remember about a node for later documents of the same flush. */
  addProcessingEntity(id: string, kind: string, value: unknown): void {
    let known = this.processingEntities.get(kind);
    if (!known) this.processingEntities.set(kind, (known = new Map()));
    known.set(id, value);
  }
  getProcessingEntity<T>(id: string, kind: string): T | null {
    return (this.processingEntities.get(kind)?.get(id) as T | undefined) ?? null;
  }
  clearProcessingEntities(): void {
    this.processingEntities.clear();
  }
}

/**
 * The spread comes last, so a `host` within `input` wins over the argument.
 */
const createDataHelpers = (host: string, input: DataHelpers): DataHelpers => ({ host, ...input });
