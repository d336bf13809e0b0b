/**
 * Tells listeners which nodes have changed, one batch at a time, and keeps entries on disk for nodes that they haven't
 * heard of yet. An entry is written in the commit that changes its nodes, so a listener that keeps its own data, such
 * as a search index, misses nothing even if the app is killed. It may hear of a node twice.
 *
 * Listeners wait for `leisure`, so that the caller has its answer and lists show the change first.
 */

import { createLogger } from '../../../core/logger';
import { Turns } from '../../../core/promises';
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
  /** The journal entries of these changes. */
  ids: number[];
  /** Changes that the service hasn't confirmed and that have no entry yet. */
  unconfirmed: StorageChange[];
}

const AMONG = 'id in (select value from json_each(?))';

export class ChangeJournal {
  private readonly handlers = new Set<StorageChangeHandler>();
  private readonly disk: JournalStore;
  private readonly leisure: () => Promise<void>;
  private readonly turns = new Turns();
  private gathered: Batch | null = null;
  private nextID: number;
  /** Entries left over from the last run of the app. */
  private leftovers: number[];
  private tellLeftoversNow = () => {};
  /** Entries that all listeners have heard of; the next write deletes them. */
  private told: number[] = [];
  /**
   * The entries for unconfirmed changes, and their nodes. After a restart such a change may be gone without any event,
   * so the entries stay until everything is confirmed, and the next start tells of these nodes again.
   */
  private unconfirmed = { ids: [] as number[], nodes: new Set<string>() };
  /** Nodes of unconfirmed changes whose entry couldn't be written yet. */
  private readonly owed = new Map<string, NodeRef>();
  private hasFailed = false;
  private isClosed = false;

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

  /** Call it inside the database transaction that changes the nodes. Returns the entry's id, for `tell`. */
  write(nodes: Iterable<NodeRef>): number | null {
    if (!this.isHeard) return null;
    const keys = [...nodes].map(({ type, id }) => [type, id]);
    this.removeTold();
    if (keys.length === 0) return null;
    const id = this.nextID++;
    this.disk.run('insert into changed values(?, ?)', id, JSON.stringify(keys));
    return id;
  }
  /**
   * Writes an entry for the nodes of unconfirmed changes. Call it before such a change is taken back: those of the last
   * run may have cancelled each other out, and then no entry of this run names their nodes.
   */
  writeUnconfirmed(changed: readonly NodeRef[]): void {
    const { ids, nodes } = this.unconfirmed;
    for (const node of changed) {
      const key = `${node.type}/${node.id}`;
      if (!nodes.has(key)) this.owed.set(key, node);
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
  /**
   * Call it once no unconfirmed change is left: their entries can go as soon as listeners have heard of the outcome.
   */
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

  /** `id` is what `write` returned for the commit. Leave it out for changes that the service hasn't confirmed. */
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
  /** Tells listeners what has been gathered, without waiting for `leisure`. */
  tellNow(): void {
    const batch = this.gathered;
    if (!batch) return;
    this.gathered = null;
    this.afterwards(() => {
      this.writeUnconfirmed(
        batch.unconfirmed.map(({ path: [table, id] }) => ({ type: table.slice('Nodes_'.length), id })),
      );
      return this.handOut(batch.changes, batch.ids);
    });
  }
  /**
   * Tells listeners about the nodes left over from the last run. Call it after a start, once listeners are registered
   * and the pending changes have been applied again.
   */
  tellLeftovers(read: (node: NodeRef) => StorageChange): void {
    this.tellLeftoversNow = () => {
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
    };
    void this.leisure().then(() => this.tellLeftoversNow());
  }
  /** Tells listeners everything that they haven't heard, without waiting for `leisure`. Resolves when they are done. */
  async tellAll(): Promise<void> {
    this.tellLeftoversNow();
    this.tellNow();
    await this.turns.ended;
  }

  private afterwards(work: () => Promise<void>): void {
    this.turns.take(work).catch((error) => logger.error('Changes could not be told', error));
  }
  /** A listener that fails doesn't stop the others. It hears of these nodes again after the next start. */
  private async handOut(changes: readonly StorageChange[], ids: readonly number[]): Promise<void> {
    let isHeardByAll = true;
    for (const handler of this.handlers)
      await handler.handleChangeEvents(changes).catch((error) => {
        isHeardByAll = false;
        // Signing out cuts a listener short, which is no fault.
        if (!this.isClosed) logger.error('A change handler failed', error);
      });
    if (isHeardByAll) this.told.push(...ids);
    else this.hasFailed = true;
  }
  private removeTold(): void {
    if (this.told.length === 0) return;
    this.disk.run(`delete from changed where ${AMONG}`, JSON.stringify(this.told));
    this.told = [];
  }
  /** Listeners hear of changes that are still gathered after the next start. */
  close(): void {
    try {
      this.removeTold();
    } catch (error) {
      // A full disk must not stop the account from closing.
      logger.warn('Some changes will be told once more', error);
    }
    this.gathered = null;
    this.leftovers = [];
    this.isClosed = true;
  }
}
