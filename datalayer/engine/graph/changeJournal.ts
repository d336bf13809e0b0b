/**
 * Tells listeners what has changed, one batch after the other, and keeps on disk which nodes they have still to hear of. The
 * note is written in the commit that changes the nodes, so that a listener with records of its own, such as a search index,
 * misses nothing, whatever ends in between. It may hear of a node twice.
 */
import { createLogger } from '../../../core/logger';
import type { SqlValue } from '../../../host/types';
import type { NodeRef, StorageChange, StorageChangeHandler } from '../../contracts/graph';

const logger = createLogger('graph');

interface JournalStore {
  run(sql: string, ...params: SqlValue[]): void;
  rows(sql: string, ...params: SqlValue[]): SqlValue[][];
}

export class ChangeJournal {
  private readonly handlers = new Set<StorageChangeHandler>();
  private readonly disk: JournalStore;
  private queue: Promise<unknown> = Promise.resolve();
  private nextID: number;
  /** What the last run has left. */
  private leftovers: number[];
  /** Told to everybody, and to be removed with the next write. */
  private told: number[] = [];
  /** What the listeners have heard of unconfirmed changes: those may be gone after a new start without another word. */
  private unconfirmed = { ids: [] as number[], nodes: new Set<string>() };
  /** Those of them that a failing disk didn't take. */
  private owed: { key: string; ref: NodeRef }[] = [];
  private hasFailed = false;

  constructor(disk: JournalStore) {
    this.disk = disk;
    this.leftovers = disk.rows('select id from changed order by id').map(([id]) => id as number);
    this.nextID = (this.leftovers.at(-1) ?? 0) + 1;
  }

  add(handler: StorageChangeHandler): () => void {
    this.handlers.add(handler);
    return () => this.handlers.delete(handler);
  }
  get isHeard(): boolean {
    return this.handlers.size > 0;
  }

  /** Inside the database transaction that changes the nodes; answers what to name when they are told. */
  write(nodes: Iterable<NodeRef>): number | null {
    if (!this.isHeard) return null;
    const keys = [...nodes].map(({ type, id }) => [type, id]);
    this.removeTold();
    if (keys.length === 0) return null;
    const id = this.nextID++;
    this.disk.run('insert into changed values(?, ?)', id, JSON.stringify(keys));
    return id;
  }
  /** Before changes are told that only the device knows of. */
  writeUnconfirmed(changes: readonly StorageChange[]): void {
    const { ids, nodes } = this.unconfirmed;
    const news = changes.flatMap(({ path: [table, id] }) => {
      const key = `${table}/${id}`;
      return nodes.has(key) ? [] : [{ key, ref: { type: table.slice('Nodes_'.length), id } }];
    });
    const fresh = [...this.owed, ...news];
    let id: number | null;
    try {
      id = fresh.length ? this.write(fresh.map(({ ref }) => ref)) : null;
    } catch (error) {
      // The change itself is on the disk already, and stands.
      logger.warn('Unconfirmed changes are noted with the next one', error);
      this.owed = fresh;
      return;
    }
    this.owed = [];
    if (id === null) return;
    ids.push(id);
    for (const { key } of fresh) nodes.add(key);
  }
  /** Every change is confirmed, and the listeners are about to hear of it. */
  onAllConfirmed(): void {
    const { ids } = this.unconfirmed;
    if (ids.length === 0) return;
    this.unconfirmed = { ids: [], nodes: new Set() };
    this.afterwards(async () => {
      if (!this.hasFailed) this.told.push(...ids);
    });
  }

  tell(changes: readonly StorageChange[], id: number | null = null): void {
    if (changes.length > 0 && this.isHeard)
      this.afterwards(() => this.handOut(changes, id === null ? [] : [id]));
    else if (id !== null) this.told.push(id);
  }
  /** Once the listeners are there after a start, and the unconfirmed changes are back. */
  tellLeftovers(read: (node: NodeRef) => StorageChange): void {
    const ids = this.leftovers;
    if (ids.length === 0 || !this.isHeard) return;
    this.leftovers = [];
    this.afterwards(() => {
      const nodes = new Map<string, NodeRef>();
      for (const id of ids) {
        const [[text] = []] = this.disk.rows('select nodes from changed where id = ?', id);
        for (const [type, nodeID] of JSON.parse(String(text ?? '[]')) as [string, string][])
          nodes.set(`${type}/${nodeID}`, { type, id: nodeID });
      }
      return this.handOut([...nodes.values()].map(read), ids);
    });
  }

  private afterwards(work: () => Promise<void>): void {
    this.queue = this.queue.then(work).catch((error) => logger.error('Changes could not be told', error));
  }
  /** A failing listener disturbs nobody, and hears of the nodes again after the next start. */
  private async handOut(changes: readonly StorageChange[], ids: readonly number[]): Promise<void> {
    let isHeardByAll = true;
    for (const handler of this.handlers)
      await handler.handleChangeEvents(changes).catch((error) => {
        isHeardByAll = false;
        logger.error('A change handler failed', error);
      });
    if (isHeardByAll) this.told.push(...ids);
    else this.hasFailed = true;
  }
  private removeTold(): void {
    for (const id of this.told) this.disk.run('delete from changed where id = ?', id);
    this.told = [];
  }
  close(): void {
    this.removeTold();
  }
}
