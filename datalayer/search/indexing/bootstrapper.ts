/**
 * Hands out all notes and messages once, to be indexed again. It remembers on disk which are done, in case the app ends
 * in between.
 */
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes } from '../../contracts/constants';
import { type KeyValueStorage, type KeyValueTransaction, StorageChangeType } from '../../contracts/graph';
import { convertGuidFromService, convertGuidToService } from '../../convert/registry';
import { SearchTypeConversions } from '../conversions';
import type { QDDocumentType } from '../engine/fields';
import type { SearchStorageChangeEvent } from './events';

const logger = createLogger('search');
/**
 * Part of a table name on disk. With another name, the progress of an interrupted run would not be
 * found, and everything would be handed out again.
 */
const TABLE = 'OfflineSearchEventEventBootstrap';
/**
 * The table holds document types, while events carry node types, hence both directions.
 */
const { NODE_TYPE_TO_DOCUMENT_TYPE, DOCUMENT_TYPE_TO_NODE_TYPE } = SearchTypeConversions;

export interface ReindexationIds {
  /** By type, in the order of indexing. */
  idsByType: ReadonlyMap<string, readonly string[]>;
  allIds: ReadonlySet<string>;
}

/**
 * Call `setUserID` and then `init` before taking events. After that, each `getEventBatch` is
 * followed by `drop` once its transaction is committed, and `clean` ends the run.
 */
export class SearchEventBootstrapper {
  private readonly storage: () => KeyValueStorage;
  /**
   * What was already done when `init` ran, as type by id. Later batches are not added here, only
   * to the table.
   */
  private readonly searchIndexIds = new Map<string, string>();
  private events: SearchStorageChangeEvent[] = [];
  private batchSize = 1000;
  private bootstrapTableName = TABLE;

  constructor(storage: () => KeyValueStorage) {
    this.storage = storage;
  }
  setUserID(userID: number | null): void {
    this.setBootstrapTableName(userID);
  }
  setBatchSize(size: number): void {
    this.batchSize = size;
  }
  setBootstrapTableName(userID: number | null): void {
    // The user is part of the name, which keeps the progress of several users apart.
    this.bootstrapTableName = `${TABLE}:${userID}`;
  }

  /**
   * Fills the queue with everything that the table doesn't list as done. With notes a, b and c, of
   * which a is in the table, b and c are queued in that order.
   */
  async init(trc: Trace, ids: ReindexationIds): Promise<void> {
    const time = Date.now();
    this.searchIndexIds.clear();
    this.events = [];
    const table = this.bootstrapTableName;
    await this.storage().transact(trc, `GraphDB.${TABLE}`, async (tx) => {
      const keys = await tx.getKeys(trc, null, table);
      const types = await tx.batchGetValues<QDDocumentType>(trc, null, table, keys);
      for (const [guid, documentType] of types) {
        // The table holds ids in the form of the service, so they are converted back before
        // comparing. An entry of an unknown type is ignored, and its id is handed out again.
        const type = DOCUMENT_TYPE_TO_NODE_TYPE.get(documentType);
        if (type) this.searchIndexIds.set(convertGuidFromService(guid, type), type);
      }
    });
    // An id counts as done only under the same type.
    for (const [type, all] of ids.idsByType)
      for (const id of all)
        if (this.searchIndexIds.get(id) !== type) this.events.push(this.generateEvent(id, type, time));
    logger.debug(`SearchEventBootstrapper: bootstrap events ${this.events.length}`);
  }

  /** The events stay here until `drop` says that the transaction has been committed. */
  async getEventBatch(trc: Trace, tx: KeyValueTransaction): Promise<SearchStorageChangeEvent[]> {
    // The batch is copied, not removed. Its ids are marked as done in the caller's transaction, so
    // if that fails, the marks are undone and the next call returns the same events. An empty
    // batch means that nothing is left.
    const batch = this.events.slice(0, this.batchSize);
    for (const { nodeRef } of batch)
      await tx.setValue(
        trc,
        this.bootstrapTableName,
        convertGuidToService(nodeRef.id, nodeRef.type),
        NODE_TYPE_TO_DOCUMENT_TYPE.get(nodeRef.type),
      );
    return batch;
  }
  drop(count: number): void {
    this.events.splice(0, count);
  }
  generateEvent(id: string, type: string, localTimestamp: number): SearchStorageChangeEvent {
    // Without `isUrgent`, these events don't claim to be changes that people have just made.
    return { nodeRef: { id, type }, localTimestamp, eventType: StorageChangeType.Replace };
  }
  async clean(trc: Trace, tx: KeyValueTransaction): Promise<void> {
    this.searchIndexIds.clear();
    this.events = [];
    await tx.clearTable(trc, this.bootstrapTableName);
  }
}

/** The tables of earlier versions, which are only cleared. */
export class SearchEventExporter {
  private readonly entryTypes = [CoreEntityTypes.Note, CoreEntityTypes.Message];
  private userID: number | null = null;

  setUserID(userID: number | null): void {
    this.userID = userID;
  }
  getExternalStorageEventTableName(type: string): string {
    // For user 7, the tables are named like `OfflineSearchEventsVersions:7:metainfo`, with the
    // node type in the last place for the others.
    return `OfflineSearchEventsVersions:${this.userID}:${type}`;
  }
  getExternalStorageEventMetaTableName(): string {
    return this.getExternalStorageEventTableName('metainfo');
  }
  async clean(trc: Trace, tx: KeyValueTransaction): Promise<void> {
    for (const type of this.entryTypes) await tx.clearTable(trc, this.getExternalStorageEventTableName(type));
    await tx.clearTable(trc, this.getExternalStorageEventMetaTableName());
  }
}
