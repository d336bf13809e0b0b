/**
 * Tells listeners what has changed, one batch after the other, and keeps on disk which nodes they have still to hear of. The
 * note is written in the commit that changes the nodes, so that a listener with records of its own, such as a search index,
 * misses nothing, whatever ends in between. It may hear of a node twice.
 *
 * Whoever made a change has the answer, and the lists show it, before the listeners begin to work.
 */
import { createLogger } from '../../../core/logger';
import type { SqlDatabase, SqlValue } from '../../../host/types';
import type { NodeRef, StorageChange, StorageChangeHandler } from '../../contracts/graph';

const logger = createLogger('graph');

interface JournalStore {
  readonly db: Pick<SqlDatabase, 'transaction'>;
  run(sql: string, ...params: SqlValue[]): void;
  rows(sql: string, ...params: SqlValue[]): SqlValue[][];
}
interface Batch {
  changes: StorageChange[];
  /** The notes of the commits that they belong to. */
  ids: number[];
  /** Those that only the device knows of, and that no note names yet. */
  unconfirmed: StorageChange[];
}

const AMONG = 'id in (select value from json_each(?))';

export class ChangeJournal {
  private readonly handlers = new Set<StorageChangeHandler>();
  private readonly disk: JournalStore;
  private readonly leisure: () => Promise<void>;
  private queue: Promise<unknown> = Promise.resolve();
  private gathered: Batch | null = null;
  private nextID: number;
  /** What the last run has left. */
  private leftovers: number[];
  /** Told to everybody, and to be removed with the next write. */
  private told: number[] = [];
  /** What the listeners have heard of unconfirmed changes: those may be gone after a new start without another word. */
  private unconfirmed = { ids: [] as number[], nodes: new Set<string>() };
  /** Those of them that a failing disk didn't take. */
  private readonly owed = new Map<string, NodeRef>();
  private hasFailed = false;

  /** `leisure` resolves when nothing more urgent is left to do. */
  constructor(disk: JournalStore, leisure: () => Promise<void> = () => Promise.resolve()) {
    this.disk = disk;
    this.leisure = leisure;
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
  private writeUnconfirmed(changes: readonly StorageChange[]): void {
    const { ids, nodes } = this.unconfirmed;
    for (const { path } of changes) {
      const [table, id] = path;
      const key = `${table}/${id}`;
      if (!nodes.has(key)) this.owed.set(key, { type: table.slice('Nodes_'.length), id });
    }
    if (this.owed.size === 0) return;
    try {
      const id = this.disk.db.transaction(() => this.write(this.owed.values()));
      if (id === null) return;
      ids.push(id);
    } catch (error) {
      // The change itself is already on disk and stays valid.
      logger.warn('Unconfirmed changes are noted with the next one', error);
      return;
    }
    for (const key of this.owed.keys()) nodes.add(key);
    this.owed.clear();
  }
  /** Every change is confirmed, and the listeners are about to hear of it. */
  onAllConfirmed(): void {
    if (this.gathered) this.gathered.unconfirmed = [];
    const { ids } = this.unconfirmed;
    if (ids.length === 0) return;
    this.unconfirmed = { ids: [], nodes: new Set() };
    this.tellNow();
    this.afterwards(async () => {
      if (!this.hasFailed) this.told.push(...ids);
    });
  }

  /** `id` is the note of their commit, or null where it has none; undefined when only the device knows of the changes. */
  tell(changes: readonly StorageChange[], id?: number | null): void {
    if (changes.length === 0 || !this.isHeard) {
      if (typeof id === 'number') this.told.push(id);
      return;
    }
    const batch = this.gathered ?? { changes: [], ids: [], unconfirmed: [] };
    batch.changes = batch.changes.concat(changes);
    if (id === undefined) batch.unconfirmed = batch.unconfirmed.concat(changes);
    else if (id !== null) batch.ids.push(id);
    if (this.gathered) return;
    this.gathered = batch;
    void this.leisure().then(() => {
      if (this.gathered === batch) this.tellNow();
    });
  }
  /** What has been gathered waits no longer. */
  tellNow(): void {
    const batch = this.gathered;
    if (!batch) return;
    this.gathered = null;
    this.afterwards(() => {
      this.writeUnconfirmed(batch.unconfirmed);
      return this.handOut(batch.changes, batch.ids);
    });
  }
  /** Once the listeners are there after a start, and the unconfirmed changes are back. */
  tellLeftovers(read: (node: NodeRef) => StorageChange): void {
    void this.leisure().then(() => {
      const ids = this.leftovers;
      if (ids.length === 0 || !this.isHeard) return;
      this.leftovers = [];
      this.afterwards(() => {
        const nodes = new Map<string, NodeRef>();
        const sql = `select nodes from changed where ${AMONG} order by id`;
        for (const [text] of this.disk.rows(sql, JSON.stringify(ids)))
          for (const [type, id] of JSON.parse(String(text)) as [string, string][])
            nodes.set(`${type}/${id}`, { type, id });
        return this.handOut([...nodes.values()].map(read), ids);
      });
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
    if (this.told.length === 0) return;
    this.disk.run(`delete from changed where ${AMONG}`, JSON.stringify(this.told));
    this.told = [];
  }
  /** What is still gathered is told after the next start. */
  close(): void {
    try {
      this.removeTold();
    } catch (error) {
      // A disk that takes nothing more must not keep the account open.
      logger.warn('Some changes will be told once more', error);
    }
    this.gathered = null;
    this.leftovers = [];
  }
}
