/** Key-value tables in the database of an account or of the device. */
import { safeParse } from '../../../core/json';
import type { Trace } from '../../../core/trace';
import type { SqlDatabase, SqlStatement, SqlValue } from '../../../host/types';
import type { KeyValueStorage, KeyValueTransaction, StorageChange, Watcher } from '../../contracts/graph';
import { type Dependencies, dependencyKey } from './dependencies';
import { TransactionQueue } from './transactionQueue';

/** Text that was typed and isn't saved yet. */
export const DRAFT_TABLE = 'Draft';
/** What is being written outside of notes. */
export const FORM_DRAFT_TABLE = 'FormDrafts';
/** Commands that still have to be sent for changes that the service has already confirmed. */
export const COMMAND_TABLE = 'Commands';
/** Commands that the service has carried out lately. */
export const SENT_COMMAND_TABLE = 'SentCommands';
/** What is on its way into a note. */
export const ADDITION_TABLE = 'Additions';
/** The ids of those that have arrived, with the time. */
export const DONE_ADDITION_TABLE = 'DoneAdditions';

export class KeyValueTables implements KeyValueStorage {
  private readonly db: SqlDatabase;
  private readonly dependencies: Dependencies;
  private readonly tell: (changes: StorageChange[]) => void;
  private readonly statements = new Map<string, SqlStatement>();
  private readonly queue = new TransactionQueue();

  constructor(
    db: SqlDatabase,
    dependencies: Dependencies,
    tell: (changes: StorageChange[]) => void = () => {},
  ) {
    this.db = db;
    this.dependencies = dependencies;
    this.tell = tell;
    db.exec(
      'create table if not exists kv(tbl text, key text, json text, primary key(tbl, key)) without rowid',
    );
  }

  async getValue<T = unknown>(
    _trc: Trace,
    watcher: Watcher | null,
    table: string,
    key: string,
  ): Promise<T | null> {
    watcher?.dependOn(dependencyKey.value(table, key));
    return this.read<T>(table, key);
  }

  /** `first` runs in the same database transaction, before the writes. */
  transact<T>(
    _trc: Trace,
    name: string,
    body: (tx: KeyValueTransaction) => Promise<T>,
    first?: (result: T) => void,
  ): Promise<T> {
    return this.queue.run(name, async (call) => {
      let uses = 0;
      const writes = new Map<string, Map<string, unknown>>();
      const cleared = new Set<string>();
      const at = (table: string) => {
        uses++;
        let keys = writes.get(table);
        if (!keys) writes.set(table, (keys = new Map()));
        return keys;
      };
      const get = <V>(table: string, key: string): V | null => {
        uses++;
        const own = writes.get(table);
        if (own?.has(key)) return (own.get(key) ?? null) as V | null;
        return cleared.has(table) ? null : this.read<V>(table, key);
      };
      const keysOf = (table: string) => {
        const keys = new Set(
          cleared.has(table)
            ? []
            : this.all('select key from kv where tbl = ?', table).map(([k]) => k as string),
        );
        for (const [key, value] of writes.get(table) ?? [])
          if (value === undefined) keys.delete(key);
          else keys.add(key);
        return [...keys];
      };
      const tx: KeyValueTransaction = {
        getValue: async (_t, _w, table, key) => get(table, key),
        batchGetValues: async <V>(_t: Trace, _w: null, table: string, keys: readonly string[]) => {
          uses++;
          const own = writes.get(table);
          const stored = cleared.has(table) ? null : this.readMany<V>(table, keys);
          const found = new Map<string, V>();
          for (const key of keys) {
            const value = own?.has(key) ? (own.get(key) as V | null | undefined) : stored?.get(key);
            if (value !== null && value !== undefined) found.set(key, value);
          }
          return found;
        },
        getKeys: async (_t, _w, table) => keysOf(table),
        setValue: async (_t, table, key, value) => {
          at(table).set(key, value ?? null);
        },
        removeValue: async (_t, table, key) => {
          at(table).set(key, undefined);
        },
        clearTable: async (_t, table) => {
          for (const key of keysOf(table)) at(table).set(key, undefined);
          cleared.add(table);
        },
      };
      const result = await call(
        () => body(tx),
        () => uses,
      );
      if (writes.size === 0 && !first) return result;
      const changes: StorageChange[] = [];
      this.db.transaction(() => {
        first?.(result);
        for (const [table, keys] of writes) {
          const known = this.knownAmong(table, [...keys.keys()]);
          for (const [key, value] of keys) {
            const isKnown = known.has(key);
            if (value === undefined) {
              this.run('delete from kv where tbl = ? and key = ?', table, key);
              if (isKnown) changes.push({ type: 'Delete', path: [table, key], value: null });
            } else {
              this.run('insert or replace into kv values(?, ?, ?)', table, key, JSON.stringify(value));
              changes.push({ type: isKnown ? 'Replace' : 'Create', path: [table, key], value });
            }
          }
        }
      });
      this.announce(changes);
      return result;
    });
  }

  /**
   * Adds a record after all others, inside the caller's database transaction. Pass the result to `announce` after the
   * commit.
   */
  append(table: string, value: unknown): StorageChange {
    const [last] = this.all('select max(key) from kv where tbl = ?', table)[0]!;
    // A key that begins with a minus stands for something that comes before all others.
    const key = String(Math.max(0, Number.parseInt(String(last ?? 0), 10)) + 1).padStart(12, '0');
    this.run('insert into kv values(?, ?, ?)', table, key, JSON.stringify(value));
    return { type: 'Create', path: [table, key], value };
  }
  /** Call it inside the database transaction that saves what the addition has become. */
  endAddition(id: string): void {
    this.run('delete from kv where tbl = ? and key = ?', ADDITION_TABLE, id);
    this.run('insert or replace into kv values(?, ?, ?)', DONE_ADDITION_TABLE, id, String(Date.now()));
  }
  /** Call it inside the database transaction that saves what was written there. */
  endFormDraft(key: string): void {
    this.run('delete from kv where tbl = ? and key = ?', FORM_DRAFT_TABLE, key);
  }
  announce(changes: StorageChange[]): void {
    if (changes.length === 0) return;
    this.dependencies.fire(changes.map(({ path }) => dependencyKey.value(path[0], path[1])));
    this.tell(changes);
  }

  private read<T>(table: string, key: string): T | null {
    const row = this.all('select json from kv where tbl = ? and key = ?', table, key)[0];
    return row ? safeParse<T>(row[0] as string) : null;
  }
  /** Doesn't read the values, which may be long texts. */
  private knownAmong(table: string, keys: readonly string[]): Set<SqlValue> {
    const sql = 'select key from kv where tbl = ? and key in (select value from json_each(?))';
    return new Set(this.all(sql, table, JSON.stringify(keys)).map(([key]) => key!));
  }
  private readMany<T>(table: string, keys: readonly string[]): Map<string, T | null> {
    if (keys.length > 1) {
      // Reading one long text is many times faster than reading as many rows.
      const [row] = this.all(
        `select '{' || group_concat(json_quote(key) || ':' || json) || '}' from kv
         where tbl = ? and key in (select value from json_each(?))`,
        table,
        JSON.stringify(keys),
      );
      const all = safeParse<Record<string, T>>((row![0] ?? '{}') as string);
      if (all) return new Map(Object.entries(all));
    }
    // One by one, so that a damaged value doesn't spoil the others.
    return new Map(keys.map((key) => [key, this.read<T>(table, key)]));
  }
  private statement(sql: string): SqlStatement {
    let statement = this.statements.get(sql);
    if (!statement) this.statements.set(sql, (statement = this.db.prepare(sql)));
    return statement;
  }
  private run(sql: string, ...params: SqlValue[]): void {
    this.statement(sql).run(params);
  }
  private all(sql: string, ...params: SqlValue[]): SqlValue[][] {
    return this.statement(sql).all(params);
  }
}
