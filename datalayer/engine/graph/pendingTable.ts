/** The changes that the service doesn't have yet, in order, as they are on disk. */
import { isRecord } from '../../../core/immutable';
import type { Trace } from '../../../core/trace';
import type { SqlValue } from '../../../host/types';
import type { KeyValueTransaction, PendingMutation } from '../../contracts/graph';
import type { Disk } from './disk';
import type { KeyValueTables } from './keyValue';

/** The ids of a node and of the one that takes its place. */
export interface Redirection {
  replaced: string;
  heir: string;
}
/** Names the heir wherever `value` names the other node. */
export function redirected<T>(value: T, to: Redirection): T {
  if (value === to.replaced) return to.heir as T;
  if (Array.isArray(value)) return value.map((each) => redirected(each, to)) as T;
  if (!isRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, each]) => [key, redirected(each, to)])) as T;
}

export class PendingTable {
  private readonly disk: Disk;
  private readonly keyValues: KeyValueTables;

  constructor(disk: Disk, keyValues: KeyValueTables) {
    this.disk = disk;
    this.keyValues = keyValues;
  }

  load(): PendingMutation[] {
    return this.disk
      .rows('select json from pending order by ord')
      .map(([json]) => JSON.parse(json as string) as PendingMutation);
  }
  /**
   * The mutation is on disk when this returns. It takes the place of the one that it replaces, which is deleted first: a
   * full disk may need its space.
   */
  save(mutation: PendingMutation, replaced?: string): void {
    const { additions, formDraft } = (mutation.params ?? {}) as { additions?: string[]; formDraft?: string };
    this.disk.db.transaction(() => {
      // When it is saved once more, something else may be written there.
      const isNew =
        !replaced && !this.disk.rows('select 1 from pending where id = ?', mutation.mutationID)[0];
      if (isNew && formDraft) this.keyValues.endFormDraft(formDraft);
      const [place] = (replaced && this.disk.rows('select ord from pending where id = ?', replaced)[0]) || [];
      if (replaced) this.disk.run('delete from pending where id = ?', replaced);
      this.write(mutation, place);
      for (const id of additions ?? []) this.keyValues.endAddition(id);
    });
  }
  /** Saves a mutation that comes before another one, and with it what has changed in that. */
  saveBefore(mutation: PendingMutation, next: PendingMutation): void {
    this.disk.db.transaction(() => {
      const [place] = this.disk.rows('select ord from pending where id = ?', next.mutationID)[0] ?? [];
      if (place != null) this.disk.run('update pending set ord = ord + 1 where ord >= ?', place);
      this.write(mutation, place);
      this.write(next);
    });
  }
  private write(mutation: PendingMutation, place: SqlValue = null): void {
    this.disk.packs.readRests();
    this.disk.run(
      `insert into pending values(?, coalesce(?, (select coalesce(max(ord), 0) + 1 from pending)), ?)
       on conflict(id) do update set json = excluded.json`,
      mutation.mutationID,
      place,
      JSON.stringify(mutation),
    );
  }
  /**
   * Moves what a pending mutation held into the key-value tables. If `body` returns true, the mutation is deleted in
   * the same database transaction.
   */
  keepInstead(
    trc: Trace,
    mutationID: string,
    body: (tx: KeyValueTransaction) => Promise<boolean>,
  ): Promise<boolean> {
    return this.keyValues.transact(trc, 'keepInstead', body, (isKept) => {
      if (isKept) this.disk.run('delete from pending where id = ?', mutationID);
    });
  }
  /** Call it within the database transaction that stores the heir. */
  redirect(to: Redirection): void {
    for (const [json] of this.disk.rows('select json from pending where instr(json, ?)', to.replaced)) {
      const mutation = JSON.parse(json as string) as PendingMutation;
      this.write({ ...mutation, params: redirected(mutation.params, to) });
    }
  }
  remove(mutationIDs: readonly string[]): void {
    this.disk.db.transaction(() => {
      for (const id of mutationIDs) this.disk.run('delete from pending where id = ?', id);
    });
  }
}
