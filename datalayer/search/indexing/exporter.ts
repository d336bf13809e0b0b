/** Everything that indexing keeps on disk. Also decides whether all has to be indexed again. */
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import type { KeyValueStorage, KeyValueTransaction, NodeRecord } from '../../contracts/graph';
import type { QDSearchEngineNative } from '../engine/qdSearchEngine';
import { type ReindexationIds, SearchEventBootstrapper, SearchEventExporter } from './bootstrapper';
import type { SearchStorageChangeEvent } from './events';
import { SearchIndexExporter } from './indexExporter';
import { SearchEventJournal } from './journal';
import { ContainerNames } from './names';

const logger = createLogger('search');

/**
 * These strings are stored on disk and compared after a restart, so they must not change. The
 * state goes from `REQUIRED` through `IN_PROGRESS` to `FINISHED`, and back to `REQUIRED` when the
 * stored data is discarded.
 */
export const ReindexationState = {
  REQUIRED: 'Required',
  IN_PROGRESS: 'In_Progress',
  FINISHED: 'Finished',
} as const;
export type ReindexationState = (typeof ReindexationState)[keyof typeof ReindexationState];

const metaTablePrefix = 'OfflineSearch';
/** The most entries in one transaction. With more of them, a list would have to wait. */
const TRANSACTION_ENTRY_LIMIT = 250;

/**
 * Joins the saved index, the journal of changes, the bootstrapper and the names of containers, so
 * that changes to several of them share one transaction. Set the user first, since the table names
 * depend on it.
 */
export class SearchExporter {
  readonly names: ContainerNames;
  /**
   * Asked for anew at each use instead of being kept.
   */
  private readonly storage: () => KeyValueStorage;
  private readonly searchIndexExporter: SearchIndexExporter;
  private readonly searchEventJournal: SearchEventJournal;
  private readonly searchEventBootstrapper: SearchEventBootstrapper;
  private readonly searchEventExporter = new SearchEventExporter();
  /**
   * A copy of the state on disk. It says `REQUIRED` until `getReindexationState` has read the real
   * one.
   */
  private reindexationState: ReindexationState = ReindexationState.REQUIRED;
  private userID: number | null = null;

  constructor(engine: QDSearchEngineNative, storage: () => KeyValueStorage) {
    this.storage = storage;
    this.names = new ContainerNames();
    this.searchIndexExporter = new SearchIndexExporter(engine, storage);
    this.searchEventJournal = new SearchEventJournal(storage);
    this.searchEventBootstrapper = new SearchEventBootstrapper(storage);
    // Both limits keep a long run of indexing from holding the storage in one big transaction.
    this.searchEventBootstrapper.setBatchSize(TRANSACTION_ENTRY_LIMIT);
    this.searchEventJournal.setTruncateBatchSize(TRANSACTION_ENTRY_LIMIT);
  }

  getMetaTableName(): string {
    return `${metaTablePrefix}:${this.userID}:metainfo`;
  }
  getReindexationStateKey = () => 'reindexation_state';
  /**
   * Each part builds its own table names, so a new part that stores data per user has to be told
   * here as well. Otherwise it would go on using the tables of the previous user.
   */
  setUserID(userID: number | null): void {
    this.userID = userID;
    this.names.setUserID(userID);
    this.searchIndexExporter.setUserID(userID);
    this.searchEventJournal.setUserID(userID);
    this.searchEventBootstrapper.setUserID(userID);
    this.searchEventExporter.setUserID(userID);
  }

  /** If the transaction fails, the journal in memory is restored. */
  private async transact<T>(trc: Trace, body: (tx: KeyValueTransaction) => Promise<T>): Promise<T> {
    try {
      return await this.storage().transact(trc, 'GraphDB.SearchExporter', body);
    } catch (error) {
      // Runs before the error is passed on, so that the caller already finds the journal restored
      // when it handles the failure.
      await this.searchEventJournal.reload(trc);
      throw error;
    }
  }
  /**
   * Leaves out the table with the reindexation state. Callers deal with it themselves: `clean`
   * empties it, and `requireInTransaction` writes `REQUIRED`.
   */
  private async cleanInternal(trc: Trace, tx: KeyValueTransaction): Promise<void> {
    await this.searchIndexExporter.clean(trc, tx);
    await this.searchEventJournal.clean(trc, tx);
    await this.searchEventBootstrapper.clean(trc, tx);
    await this.searchEventExporter.clean(trc, tx);
    await this.names.clean(trc, tx);
  }
  async clean(trc: Trace): Promise<void> {
    await this.transact(trc, async (tx) => {
      await this.cleanInternal(trc, tx);
      await tx.clearTable(trc, this.getMetaTableName());
    });
    // Set only after the commit. On disk the state is now missing, which `getReindexationState`
    // also reads as `REQUIRED`.
    this.reindexationState = ReindexationState.REQUIRED;
  }

  async init(trc: Trace): Promise<void> {
    await this.searchEventJournal.init(trc);
    await this.transact(trc, (tx) => this.names.init(trc, tx));
  }

  /**
   * Has to run before the first `getBatch` unless the state is `FINISHED`, even if an earlier run
   * was interrupted at `IN_PROGRESS`. The queue exists only in memory, and an empty queue would be
   * taken for the end of the work. What was done before the interruption is not queued again.
   */
  async setupReindexation(trc: Trace, ids: ReindexationIds): Promise<ReindexationState> {
    await this.searchEventBootstrapper.init(trc, ids);
    await this.transact(trc, async (tx) => {
      await this.searchIndexExporter.setMetaParameters(trc, tx);
      await this.searchEventJournal.setMetaParameters(trc, tx);
      await this.setReindexationState(trc, tx, ReindexationState.IN_PROGRESS);
    });
    return this.reindexationState;
  }
  /** Returns true if that was the last batch. */
  async exportReindexationBatch(trc: Trace): Promise<boolean> {
    // Once finished, the answer is false and nothing is touched, so true is returned only by the
    // call that ends the run.
    if (this.reindexationState === ReindexationState.FINISHED) return false;
    // Marking notes as done and writing them to the journal share one transaction, so no note is
    // marked without being in the journal. If the journal has no room, the error undoes the marks
    // too. With 600 notes and a limit of 250, the batches hold 250, 250 and 100 events, and a
    // fourth, empty one finishes the run.
    const count = await this.transact(trc, async (tx) => {
      const batch = await this.searchEventBootstrapper.getEventBatch(trc, tx);
      if (batch.length === 0) {
        await this.setReindexationState(trc, tx, ReindexationState.FINISHED);
        await this.searchEventBootstrapper.clean(trc, tx);
        logger.debug('SearchExporter reindexation finished.');
      } else if (!(await this.searchEventJournal.exportInTransaction(trc, batch, tx)))
        throw new Error('There is no room for what has to be indexed again');
      return batch.length;
    });
    // Only now is the batch committed. Dropping it earlier would lose its events if the
    // transaction failed.
    this.searchEventBootstrapper.drop(count);
    return count === 0;
  }
  async getBatch(trc: Trace): Promise<SearchStorageChangeEvent[]> {
    // Each call moves at most one batch into the journal before reading from it, so indexing
    // everything again advances at the pace at which batches are asked for.
    await this.exportReindexationBatch(trc);
    return this.searchEventJournal.getBatch(trc);
  }

  getState(): ReindexationState {
    return this.reindexationState;
  }
  private async setReindexationState(
    trc: Trace,
    tx: KeyValueTransaction,
    state: ReindexationState,
  ): Promise<void> {
    this.reindexationState = state;
    await tx.setValue(trc, this.getMetaTableName(), this.getReindexationStateKey(), state);
  }
  /** Whether nothing of this user has been indexed yet, or everything is out of date. */
  async isBlank(trc: Trace): Promise<boolean> {
    // Reads the disk without changing the state in memory or discarding anything, unlike
    // `getReindexationState`. A run in progress isn't blank.
    const key = this.getReindexationStateKey();
    const state = await this.storage().getValue(trc, null, this.getMetaTableName(), key);
    return state === null || state === ReindexationState.REQUIRED;
  }
  /**
   * More than a getter: if the journal or the saved index asks for it, or no state is stored, this
   * discards all that indexing has kept and returns `REQUIRED`.
   */
  getReindexationState(trc: Trace): Promise<ReindexationState> {
    return this.transact(trc, async (tx) => {
      const isMismatch =
        (await this.searchEventJournal.isReindexationRequired(trc, tx)) ||
        (await this.searchIndexExporter.isReindexationRequired(trc, tx));
      const table = this.getMetaTableName();
      this.reindexationState =
        (await tx.getValue<ReindexationState>(trc, null, table, this.getReindexationStateKey())) ??
        ReindexationState.REQUIRED;
      logger.debug(`SearchExporter reindexation state: ${this.reindexationState}`);
      // A mismatch outweighs even a stored `FINISHED`. The call below also sets the field that is
      // returned.
      if (isMismatch || this.reindexationState === ReindexationState.REQUIRED)
        await this.requireInTransaction(trc, tx);
      return this.reindexationState;
    });
  }
  private async requireInTransaction(trc: Trace, tx: KeyValueTransaction): Promise<void> {
    // The progress of the bootstrapper has to go along with the index and the journal. Otherwise
    // the notes it lists as done would be skipped next time and be missing from the new index.
    await this.cleanInternal(trc, tx);
    await this.setReindexationState(trc, tx, ReindexationState.REQUIRED);
  }
  /** Call it if the stored data can't be trusted: the next start indexes everything again. */
  async requireReindexation(trc: Trace): Promise<void> {
    await this.transact(trc, (tx) => this.requireInTransaction(trc, tx));
  }

  /** Returns false if the saved index can't be read, or if it is missing although the journal relies on it. */
  async import(trc: Trace): Promise<boolean> {
    const index = await this.transact(trc, (tx) => this.searchIndexExporter.import(trc, tx));
    if (!index) {
      logger.info('SearchExporter: no index to import;');
      // With an offset of 0, no change has been acknowledged yet, so starting with an empty index
      // loses nothing. With an offset of 40, for example, those changes were only in the missing
      // index, and the answer is false. An empty index counts as missing too.
      return this.searchEventJournal.getConsumerAcknowledgedOffset() === 0;
    }
    logger.info(`SearchExporter: import index size: ${index.length};`);
    // Only a failure to load the index becomes false. An error while reading it from the storage
    // is thrown.
    return this.searchIndexExporter.setIndex(index).then(
      () => true,
      () => false,
    );
  }
  /**
   * Returns false if the journal has overflowed. Then some changes are lost, and the next start indexes everything
   * again.
   */
  async exportEvents(trc: Trace, events: readonly SearchStorageChangeEvent[]): Promise<boolean> {
    if (await this.searchEventJournal.export(trc, events)) return true;
    // This also discards the events that the journal had accepted before, since indexing
    // everything again covers them.
    await this.requireReindexation(trc);
    return false;
  }
  async noteNames(trc: Trace, containers: readonly NodeRecord[]): Promise<void> {
    await this.transact(trc, (tx) => this.names.note(trc, tx, containers));
  }
  /**
   * Save the index before acknowledging the changes in it: as soon as the acknowledged offset
   * isn't 0, `import` treats a missing index as a loss.
   */
  exportIndex(trc: Trace): Promise<void> {
    return this.searchIndexExporter.export(trc);
  }
  acknowledge(trc: Trace, count: number): Promise<void> {
    return this.searchEventJournal.acknowledge(trc, count);
  }
  truncate(trc: Trace): Promise<void> {
    return this.searchEventJournal.truncate(trc);
  }
  getHead(): number {
    return this.searchEventJournal.getHead();
  }
  getTail(): number {
    return this.searchEventJournal.getTail();
  }
  /**
   * The offset by which `import` decides whether a missing index matters.
   */
  getConsumerAcknowledgedOffset(): number {
    return this.searchEventJournal.getConsumerAcknowledgedOffset();
  }
  getConsumerLocalOffset(): number {
    return this.searchEventJournal.getConsumerLocalOffset();
  }
}
