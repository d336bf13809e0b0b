/** Passes changes of the graph on to the index and to the screens. */
import { createLogger } from '../../../core/logger';
import { firstStashEntry } from '../../../core/stash';
import { createTraceContext } from '../../../core/trace';
import { VelloraEvent } from '../../../protocol/bridge';
import { AuthState } from '../../contracts/auth';
import { CoreEntityTypes } from '../../contracts/constants';
import {
  type NodeRecord,
  type StorageChange,
  type StorageChangeHandler,
  StorageChangePath,
  StorageChangeType,
} from '../../contracts/graph';
import { tableForNodeType } from '../../engine/graph/store';
import type { SearchStorageChangeEvent } from './events';
import { namedTypes } from './names';
import type { SearchProcessor } from './processor';

const logger = createLogger('search');
const { Attachment, Message, Note, Notebook, Stack, Tag, Workspace } = CoreEntityTypes;
const { Create, Replace, Delete } = StorageChangeType;
const Task = 'Task';
/** Changes with the tasks of its note, also when one of them is deleted or moves away. */
const NoteContentInfo = 'NoteContentInfo';
const { TableName, Key } = StorageChangePath;

/**
 * Maps each table back to its node type, because a change names only its table. If two types
 * shared a table, the later one in the list would win.
 */
const tablesOf = (types: readonly string[]): ReadonlyMap<string, string> =>
  new Map(types.map((type) => [tableForNodeType(type), type]));

/**
 * Turns graph changes into index events. A change is filtered by its table, a change to something
 * inside a note becomes a change of that note, and what remains goes to the processor in one call
 * per list.
 */
export class SearchStorageChangeReceiver implements StorageChangeHandler {
  private readonly searchProcessor: SearchProcessor;
  private readonly nodeTables: ReadonlyMap<string, string>;
  private readonly namedTables = tablesOf(namedTypes);
  private readonly supportedStorageChangeTypes = new Set<StorageChangeType>([Create, Replace]);
  private readonly trc = createTraceContext('SearchStorageChangeReceiver');

  constructor(searchProcessor: SearchProcessor) {
    this.searchProcessor = searchProcessor;
    this.nodeTables = tablesOf(searchProcessor.getSupportedStreamingEventTypes());
  }

  /**
   * Deletions of messages and notes pass, so the processor hears of them. Deleted attachments are
   * dropped, and tasks and `NoteContentInfo` count only when created or replaced.
   */
  isSupportedNodeEvent({ path, type }: StorageChange): boolean {
    const nodeType = this.nodeTables.get(path[TableName]);
    if (!nodeType || (nodeType === Attachment && type === Delete)) return false;
    return (nodeType !== Task && nodeType !== NoteContentInfo) || this.supportedStorageChangeTypes.has(type);
  }
  private isChangeOf({ path, type }: StorageChange, nodeType: string): boolean {
    return path[TableName] === tableForNodeType(nodeType) && this.supportedStorageChangeTypes.has(type);
  }
  isAttachmentEvent(change: StorageChange): boolean {
    return this.isChangeOf(change, Attachment);
  }
  isTaskEvent(change: StorageChange): boolean {
    if (!this.isChangeOf(change, Task) && !this.isChangeOf(change, NoteContentInfo)) return false;
    logger.trace(`SearchStorageChangeReceiver: taskEvent ${change.type}`);
    return true;
  }
  transformAttachmentEvent(change: StorageChange): SearchStorageChangeEvent | null {
    return this.noteEvent(change, 'attachment');
  }
  transformTaskEvent(change: StorageChange): SearchStorageChangeEvent | null {
    return this.noteEvent(change, 'task');
  }
  /** Things that belong to a note are indexed with the note. */
  private noteEvent({ path, value }: StorageChange, kind: string): SearchStorageChangeEvent | null {
    // Without a value or a parent there is no note to name, and a parent of another type doesn't
    // count either. Null then makes `handleChangeEvents` fall back to the node's own event.
    const parent = firstStashEntry((value as NodeRecord | null)?.inputs.parent);
    if (parent?.srcType !== Note) return null;
    logger.trace(
      `SearchStorageChangeReceiver: transformed ${kind}: ${path[Key]} event to note event: ${parent.srcID}`,
    );
    // Always a Replace of the note, even if the task or attachment is new. Three attachments added
    // to note n1 thus give three events with one key, of which the processor keeps the last if
    // they share a batch.
    return {
      nodeRef: { id: parent.srcID, type: Note },
      localTimestamp: Date.now(),
      eventType: Replace,
    };
  }
  /**
   * Leave out `value` to match whatever was written. Otherwise it is compared by identity, which
   * suits plain values such as an `AuthState`. A deletion of the key doesn't match.
   */
  isSupportedStorageChangeValueEvent(
    { type, path, value: changed }: StorageChange,
    table: string,
    key: string,
    value?: unknown,
  ): boolean {
    if (path[TableName] !== table || path[Key] !== key || !this.supportedStorageChangeTypes.has(type))
      return false;
    if (value !== undefined && changed !== value) return false;
    logger.debug(
      `SearchStorageChangeReceiver: event: ${type};${value === undefined ? ' value: no value' : ''}`,
    );
    return true;
  }

  async handleChangeEvents(changes: readonly StorageChange[]): Promise<void> {
    const localTimestamp = Date.now();
    const events: SearchStorageChangeEvent[] = [];
    const containers: NodeRecord[] = [];
    for (const change of changes) {
      // Awaited here, while events are handed over only after the loop. A sign-out is therefore
      // dealt with before the other changes in the list, wherever it stands.
      if (this.isSupportedStorageChangeValueEvent(change, 'Auth', 'AuthState', AuthState.NoAuth))
        await this.searchProcessor.processLogoutEvent(this.trc);
      const [table, id] = change.path;
      // This comes before the filter below, which would skip containers whose type isn't indexed
      // itself. The processor needs the whole record to see whether the name has changed, so
      // changes without a value are left out.
      if (this.namedTables.has(table) && change.value) containers.push(change.value as NodeRecord);
      if (!this.isSupportedNodeEvent(change)) continue;
      const ofNote = this.isAttachmentEvent(change)
        ? this.transformAttachmentEvent(change)
        : this.isTaskEvent(change)
          ? this.transformTaskEvent(change)
          : null;
      // Can't be undefined: `isSupportedNodeEvent` has just found this table in the same map.
      const type = this.nodeTables.get(table)!;
      // `isUrgent` is set for both kinds of event, so an unconfirmed change to a task moves its
      // note to the front as well.
      events.push({
        ...(ofNote ?? { nodeRef: { id, type }, localTimestamp, eventType: change.type }),
        isUrgent: change.isUnconfirmed === true,
      });
    }
    // Tasks without a note have no document.
    const indexed = events.filter(({ nodeRef }) => nodeRef.type !== Task && nodeRef.type !== NoteContentInfo);
    // Containers alone are reason enough for the call, since a new name means that the notes
    // around it are indexed again.
    if (indexed.length + containers.length > 0)
      await this.searchProcessor.processEvents(this.trc, indexed, containers);
  }
}

/** Tells the screens that the service's results may have changed. The service needs a while to index changes. */
export class SearchIndexNotificationChangeReceiver implements StorageChangeHandler {
  private readonly di: { emitEvent(event: VelloraEvent): void };
  private readonly onlineIndexingDelayMilliseconds = 30_000;
  private readonly minIntervalBetweenNotificationsMilliseconds = 2000;
  private waitForMinIntervalBetweenNotifications = false;
  private readonly tables = tablesOf([...[Attachment, Message, Note, Notebook, Tag, Task, Stack, Workspace]]);

  constructor(di: { emitEvent(event: VelloraEvent): void }) {
    this.di = di;
  }
  sendNotificationWithDelay(): void {
    // Typed as unknown because browsers return a number and Node an object. On a number, the
    // optional call below does nothing.
    const timer: unknown = setTimeout(
      () => this.di.emitEvent(VelloraEvent.SEARCH_INDEX_UPDATED),
      this.onlineIndexingDelayMilliseconds,
    );
    // In Node, the timer must not keep the process from ending.
    (timer as { unref?(): void }).unref?.();
  }
  /**
   * The first relevant change starts a notification, and those in the next 2 seconds add none.
   * With changes at 0, 1.5 and 2.5 seconds, screens are told at 30 and 32.5 seconds, so the second
   * change has 28.5 seconds to be indexed.
   */
  async handleChangeEvents(changes: readonly StorageChange[]): Promise<void> {
    if (this.waitForMinIntervalBetweenNotifications) return;
    const isSearched = changes.some(
      ({ type, path }) => type !== StorageChangeType.Undo && this.tables.has(path[TableName]),
    );
    // Leaves before the flag is set, so that irrelevant changes don't use up the interval.
    if (!isSearched) return;
    this.sendNotificationWithDelay();
    this.waitForMinIntervalBetweenNotifications = true;
    setTimeout(() => {
      this.waitForMinIntervalBetweenNotifications = false;
    }, this.minIntervalBetweenNotificationsMilliseconds);
  }
}
