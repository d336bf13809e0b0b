/**
 * The changes that aren't in the index yet, in the order in which they happened. An entry stays until the index has
 * been saved with it, so it is read again if the app ends before that.
 *
 * head <= consumerAcknowledgedOffset <= consumerLocalOffset <= tail
 */
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import type { KeyValueStorage, KeyValueTransaction } from '../../contracts/graph';
import { convertGuidFromService, convertGuidToService } from '../../convert/registry';
import { type SearchStorageEventType, SearchTypeConversions } from '../conversions';
import type { QDDocumentType } from '../engine/fields';
import type { SearchStorageChangeEvent } from './events';

const logger = createLogger('search');
const TABLE = 'OfflineSearchEventJournal';
const VERSION = 2;
const {
  NODE_TYPE_TO_DOCUMENT_TYPE,
  DOCUMENT_TYPE_TO_NODE_TYPE,
  STORAGE_CHANGE_TYPE_TO_SEARCH_STORAGE_EVENT_TYPE,
  SEARCH_STORAGE_EVENT_TYPE_TO_STORAGE_CHANGE_TYPE,
} = SearchTypeConversions;

/**
 * The guid in the service's form is what the journal stores and what the index below uses as its
 * key.
 */
const guidOf = ({ nodeRef }: SearchStorageChangeEvent): string =>
  convertGuidToService(nodeRef.id, nodeRef.type);
/**
 * Undefined for a type of change that has no counterpart in the journal. Creating and replacing a
 * node have the same kind, so one can stand for the other.
 */
const kindOf = ({ eventType }: SearchStorageChangeEvent): SearchStorageEventType | undefined =>
  STORAGE_CHANGE_TYPE_TO_SEARCH_STORAGE_EVENT_TYPE.get(eventType);

/** The changes that wait to be read. None needs to wait twice. */
export class SearchEventJournalIndex {
  /**
   * `add` puts in a new set with one kind, so a node has at most one kind waiting here, even if
   * the journal holds several entries for it.
   */
  private readonly guidToStorageChangeTypes = new Map<string, Set<SearchStorageEventType>>();

  has(event: SearchStorageChangeEvent): boolean {
    const kind = kindOf(event);
    return kind !== undefined && (this.guidToStorageChangeTypes.get(guidOf(event))?.has(kind) ?? false);
  }
  /** The last change of a node counts: a waiting one of the other kind is outdated, and may come again. */
  add(event: SearchStorageChangeEvent): void {
    const kind = kindOf(event);
    // Replacing the set, instead of adding to it, keeps a change that was taken back. For Replace,
    // Delete, Replace on one note, the deletion ousts the first kind, so the last Replace isn't
    // taken for a duplicate and gets its own entry.
    if (kind !== undefined) this.guidToStorageChangeTypes.set(guidOf(event), new Set([kind]));
  }
  remove(event: SearchStorageChangeEvent): void {
    const guid = guidOf(event);
    const kinds = this.guidToStorageChangeTypes.get(guid);
    // Removes the kind of the entry just read and no other. If Replace and then Delete are in the
    // journal, the set holds the deletion; reading the older Replace leaves it there.
    kinds?.delete(kindOf(event)!);
    if (kinds?.size === 0) this.guidToStorageChangeTypes.delete(guid);
  }
  clean(): void {
    this.guidToStorageChangeTypes.clear();
  }
}

export class SearchEventJournal {
  private readonly storage: () => KeyValueStorage;
  private readonly index = new SearchEventJournalIndex();
  /**
   * The offset that the next entry gets. Offsets keep growing until `clean`; they aren't used
   * again after `truncate`.
   */
  private tail = 0;
  /**
   * The offset of the oldest entry still on disk. After four entries are written and read and one
   * is acknowledged, head is 0, the acknowledged offset 1, and the local offset and tail are both
   * 4.
   */
  private head = 0;
  private consumerAcknowledgedOffset = 0;
  /**
   * Where getBatch goes on reading. It is kept in memory alone, so a new start falls back to the
   * acknowledged offset.
   */
  private consumerLocalOffset = 0;
  private batchSize = 1000;
  private truncateBatchSize = 1000;
  private maxJournalSize = 128_000;
  private userID: number | null = null;

  constructor(storage: () => KeyValueStorage) {
    this.storage = storage;
  }

  setUserID(userID: number | null): void {
    this.userID = userID;
  }
  setBatchSize(size: number): void {
    this.batchSize = size;
  }
  setTruncateBatchSize(size: number): void {
    this.truncateBatchSize = size;
  }
  setMaxJournalSize(size: number): void {
    this.maxJournalSize = size;
  }
  getTail(): number {
    return this.tail;
  }
  getHead(): number {
    return this.head;
  }
  getConsumerAcknowledgedOffset(): number {
    return this.consumerAcknowledgedOffset;
  }
  getConsumerLocalOffset(): number {
    return this.consumerLocalOffset;
  }
  getEventJournalTableName(): string {
    return `${TABLE}:${this.userID}:journal`;
  }
  getMetaTableName(): string {
    return `${TABLE}:${this.userID}:metainfo`;
  }
  getMetaTableTailKey = () => 'tail';
  getMetaTableHeadKey = () => 'head';
  getMetaTableVersionKey = () => 'version';
  getMetaTableConsumerAcknowledgedOffsetKey = () => 'consumer_ack_offset';

  private transact<T>(trc: Trace, body: (tx: KeyValueTransaction) => Promise<T>): Promise<T> {
    return this.storage().transact(trc, `GraphDB.${TABLE}`, body);
  }

  /** Starts again with the entries that were read but not acknowledged. */
  async init(trc: Trace): Promise<void> {
    await this.load(trc, false);
  }
  /** Call it after a failed transaction, since memory may be ahead of the disk. */
  async reload(trc: Trace): Promise<void> {
    await this.load(trc, true);
  }
  /**
   * Takes the stored offsets, with 0 for those that are missing, and rebuilds the index from the
   * entries.
   */
  private async load(trc: Trace, keepsPlace: boolean): Promise<void> {
    await this.transact(trc, async (tx) => {
      const read = async (key: string) =>
        (await tx.getValue<number>(trc, null, this.getMetaTableName(), key)) ?? 0;
      this.tail = await read(this.getMetaTableTailKey());
      this.head = await read(this.getMetaTableHeadKey());
      this.consumerAcknowledgedOffset = await read(this.getMetaTableConsumerAcknowledgedOffsetKey());
      // Keeps the reading position within what the disk has. With an acknowledged offset of 2, a
      // local one of 8 and a stored tail of 5, it becomes 5.
      this.consumerLocalOffset = keepsPlace
        ? Math.max(this.consumerAcknowledgedOffset, Math.min(this.consumerLocalOffset, this.tail))
        : this.consumerAcknowledgedOffset;
      await this.buildIndex(trc, tx);
    });
  }
  private async buildIndex(trc: Trace, tx: KeyValueTransaction): Promise<void> {
    // Covers just the entries from the local offset on. Those already read don't count as waiting,
    // so a new change to such a node is written again.
    this.index.clean();
    const keys: string[] = [];
    for (let at = this.consumerLocalOffset; at < this.tail; at++) keys.push(String(at));
    const values = await tx.batchGetValues<string>(trc, null, this.getEventJournalTableName(), keys);
    // Goes through the keys and not the values, because a later entry must replace an earlier one
    // of the same node.
    for (const key of keys) {
      const text = values.get(key);
      if (text) this.index.add(this.deserializeSearchStorageChangeEvent(text));
    }
  }

  async export(trc: Trace, events: readonly SearchStorageChangeEvent[]): Promise<boolean> {
    if (events.length === 0) {
      logger.debug('SearchExporter: no input events');
      return true;
    }
    try {
      return await this.transact(trc, (tx) => this.exportInTransaction(trc, events, tx));
    } catch (error) {
      // exportInTransaction moves the tail and fills the index while the transaction is still
      // open, so both must be read again if it fails.
      await this.reload(trc);
      throw error;
    }
  }
  /** Returns false if there was no room for all events. If its transaction fails, the caller must call `reload`. */
  async exportInTransaction(
    trc: Trace,
    events: readonly SearchStorageChangeEvent[],
    tx: KeyValueTransaction,
  ): Promise<boolean> {
    // Counts acknowledged entries, too, until `truncate` removes them. With a maximum of 5, head 0
    // and tail 4, one event fits and a second is dropped.
    const room = Math.max(0, this.maxJournalSize - (this.tail - this.head));
    // Cut before duplicates are sorted out, so a duplicate also uses up room.
    const taken = events.slice(0, room);
    let discarded = events.length - taken.length;
    if (discarded > 0)
      logger.error(
        `SearchEventJournal: ${discarded} events discarded; reason: cannot exceed max journal size!`,
      );
    for (const event of taken) {
      const { id } = event.nodeRef;
      const text = this.serializeSearchStorageChangeEvent(event);
      if (!text) {
        logger.error(`SearchEventJournal: event with id ${id} discarded; reason: unable to serialize event!`);
        discarded++;
      } else if (this.index.has(event)) {
        logger.trace(`SearchEventJournal: event with id ${id} discarded: reason: it's already in the index`);
        discarded++;
      } else {
        logger.trace(`SearchEventJournal: event with id ${id} added to journal and index`);
        this.index.add(event);
        await tx.setValue(trc, this.getEventJournalTableName(), String(this.tail), text);
        this.tail++;
      }
    }
    logger.trace(`SearchEventJournal: total discarded events: ${discarded};`);
    // Written in the same transaction as the entries, since after a restart those at or beyond the
    // stored tail wouldn't be read.
    await tx.setValue(trc, this.getMetaTableName(), this.getMetaTableTailKey(), this.tail);
    // Duplicates and events that can't be serialized don't make the result false; only a lack of
    // room does.
    return taken.length === events.length;
  }

  /**
   * Reads up to batchSize entries and moves the local offset past them. They stay on disk until
   * they are acknowledged and truncated.
   */
  async getBatch(trc: Trace): Promise<SearchStorageChangeEvent[]> {
    if (this.consumerLocalOffset === this.tail) return [];
    const keys: string[] = [];
    const end = Math.min(this.consumerLocalOffset + this.batchSize, this.tail);
    for (let at = this.consumerLocalOffset; at < end; at++) keys.push(String(at));
    const events = await this.transact(trc, (tx) => this.getEvents(trc, tx, keys));
    // Counts keys and not events, so an offset without an entry is passed, too, and isn't read
    // again.
    this.consumerLocalOffset += keys.length;
    return events;
  }
  private async getEvents(
    trc: Trace,
    tx: KeyValueTransaction,
    keys: readonly string[],
  ): Promise<SearchStorageChangeEvent[]> {
    const values = await tx.batchGetValues<string>(trc, null, this.getEventJournalTableName(), keys);
    return keys.flatMap((key) => {
      const text = values.get(key);
      if (!text) return [];
      const event = this.deserializeSearchStorageChangeEvent(text);
      // From here on a new change to the node needs an entry of its own, since this one may be
      // processed with the older state.
      this.index.remove(event);
      return event;
    });
  }

  /**
   * Moves the acknowledged offset on by `count`, which isn't checked: it mustn't go beyond what
   * getBatch has read. Call it after the index has been saved.
   */
  async acknowledge(trc: Trace, count: number): Promise<void> {
    const offset = this.consumerAcknowledgedOffset + count;
    await this.transact(trc, (tx) =>
      tx.setValue(trc, this.getMetaTableName(), this.getMetaTableConsumerAcknowledgedOffsetKey(), offset),
    );
    // Set once the disk has it, so that `truncate` doesn't remove entries whose acknowledgement
    // failed to be stored.
    this.consumerAcknowledgedOffset = offset;
  }
  /**
   * Removes acknowledged entries, one batch per call. With head 0, 2500 acknowledged and a batch
   * of 1000, three calls move the head to 1000, 2000 and 2500.
   */
  async truncate(trc: Trace): Promise<void> {
    if (this.head === this.consumerAcknowledgedOffset) return;
    const end = Math.min(this.head + this.truncateBatchSize, this.consumerAcknowledgedOffset);
    await this.transact(trc, async (tx) => {
      for (let at = this.head; at < end; at++)
        await tx.removeValue(trc, this.getEventJournalTableName(), String(at));
      // Stored together with the removals, so the head on disk doesn't point at entries that are
      // gone.
      await tx.setValue(trc, this.getMetaTableName(), this.getMetaTableHeadKey(), end);
    });
    this.head = end;
  }

  /**
   * Empties the journal for the present user as part of the caller's transaction. The stored
   * version goes, too, so isReindexationRequired asks for a new index until setMetaParameters has
   * written it again. Memory is reset straight away, before the transaction ends.
   */
  async clean(trc: Trace, tx: KeyValueTransaction): Promise<void> {
    this.tail = 0;
    this.head = 0;
    this.consumerAcknowledgedOffset = 0;
    this.consumerLocalOffset = 0;
    this.index.clean();
    await tx.clearTable(trc, this.getEventJournalTableName());
    await tx.clearTable(trc, this.getMetaTableName());
  }
  async setMetaParameters(trc: Trace, tx: KeyValueTransaction): Promise<void> {
    await tx.setValue(trc, this.getMetaTableName(), this.getMetaTableVersionKey(), VERSION);
  }
  async isReindexationRequired(trc: Trace, tx: KeyValueTransaction): Promise<boolean> {
    const version = await tx.getValue<number>(
      trc,
      null,
      this.getMetaTableName(),
      this.getMetaTableVersionKey(),
    );
    logger.debug(`SearchEventJournal: database version: ${version}, local version: ${VERSION}`);
    // No version has been stored yet, or `clean` has removed it.
    if (version === null) return true;
    if (version !== VERSION) {
      logger.info('SearchEventJournal: version mismatch.');
      return true;
    }
    const { head, consumerAcknowledgedOffset, tail } = this;
    // Checks the offsets in memory, so `init` must have loaded them before. The local offset is
    // left out, as `load` derives it from the others.
    if (head <= consumerAcknowledgedOffset && consumerAcknowledgedOffset <= tail) return false;
    logger.error(
      `SearchEventJournal: queue invariants are broken: head: ${head}, consumerAck: ${consumerAcknowledgedOffset}; tail: ${tail}`,
    );
    return true;
  }

  serializeSearchStorageChangeEvent(event: SearchStorageChangeEvent): string | null {
    const kind = kindOf(event);
    if (kind === undefined) {
      logger.error(
        `SearchEventJournal: unable to serialize event; reason: vellora storage event format has changed; unrecognized event type: ${event.eventType}`,
      );
      return null;
    }
    const type = NODE_TYPE_TO_DOCUMENT_TYPE.get(event.nodeRef.type);
    // The form is type, kind and guid with colons between them. The timestamp isn't kept. Null
    // tells the caller that the node's type has no document type.
    return type === undefined ? null : `${type}:${kind}:${guidOf(event)}`;
  }
  deserializeSearchStorageChangeEvent(text: string): SearchStorageChangeEvent {
    // The guid comes last and is joined again below, so one that contains colons survives.
    const [type, kind, ...guid] = text.split(':');
    const nodeType = DOCUMENT_TYPE_TO_NODE_TYPE.get(Number(type) as QDDocumentType)!;
    // The timestamp is the time of reading. A creation comes back as a replacement, since both
    // were written as the same kind.
    return {
      nodeRef: { id: convertGuidFromService(guid.join(':'), nodeType), type: nodeType },
      localTimestamp: Date.now(),
      eventType: SEARCH_STORAGE_EVENT_TYPE_TO_STORAGE_CHANGE_TYPE.get(
        Number(kind) as SearchStorageEventType,
      )!,
    };
  }
}
