/** Sync state, sync contexts and the custom tables: the confirmed values, and a transaction's changes over them. */
import { deleteImmutable, replaceImmutable, updateImmutable, walkObjectPath } from '../../../core/immutable';
import { safeParse } from '../../../core/json';
import type { SyncContextMetadata } from '../../contracts/graph';
import { dependencyKey } from './dependencies';
import type { Disk } from './disk';

export interface SyncView {
  root(name: string): unknown;
  at(path: readonly string[]): unknown;
  context(name: string): SyncContextMetadata | null;
  contexts(): Map<string, SyncContextMetadata>;
  custom(table: string, key: string): unknown;
  customKeys(table: string): string[];
  customRecords(table: string, keys: readonly string[]): Map<string, unknown>;
  hasCustom(table: string): boolean;
}

/**
 * Roots and contexts stay in memory after their first read; custom entries are read from the disk
 * each time. `write` changes only the disk, so `adopt` must bring the cache in line.
 */
export class SyncTables implements SyncView {
  private readonly disk: Disk;
  private readonly roots = new Map<string, unknown>();
  private all: Map<string, SyncContextMetadata> | null = null;

  constructor(disk: Disk) {
    this.disk = disk;
  }
  root(name: string): unknown {
    // `has`, not the value, decides: a root without a row is cached as null and isn't looked up
    // again.
    if (!this.roots.has(name)) {
      const row = this.disk.rows('select json from state where root = ?', name)[0];
      this.roots.set(name, row ? safeParse(row[0] as string) : null);
    }
    return this.roots.get(name);
  }
  at([root = '', ...path]: readonly string[]): unknown {
    return walkObjectPath(this.root(root), path) ?? null;
  }
  /**
   * Hands out the cached map itself, in the order of `ord`. Callers must not change it;
   * `SyncChanges.contexts` copies it first.
   */
  contexts(): Map<string, SyncContextMetadata> {
    this.all ??= new Map(
      this.disk
        .rows('select name, json from context order by ord')
        .map(([name, json]) => [name as string, JSON.parse(json as string) as SyncContextMetadata]),
    );
    return this.all;
  }
  context(name: string): SyncContextMetadata | null {
    return this.contexts().get(name) ?? null;
  }
  custom(table: string, key: string): unknown {
    const row = this.disk.rows('select json from custom where tbl = ? and key = ?', table, key)[0];
    return row ? safeParse(row[0] as string) : null;
  }
  customKeys(table: string): string[] {
    // Reading one text is many times faster than reading as many rows.
    const [row] = this.disk.rows('select json_group_array(key) from custom where tbl = ?', table);
    return JSON.parse(row![0] as string) as string[];
  }
  customRecords(table: string, keys: readonly string[]): Map<string, unknown> {
    // SQLite joins the entries into one JSON object, such as {"a":1,"b":[2]}, so that a single
    // parse reads them all. The keys go in as one JSON array, which keeps the statement the same
    // for any number of them.
    const [row] = this.disk.rows(
      `select '{' || group_concat(json_quote(key) || ':' || json) || '}' from custom
       where tbl = ? and key in (select value from json_each(?))`,
      table,
      JSON.stringify(keys),
    );
    // Without a match, `group_concat` gives null, which makes the whole text null: hence '{}'.
    // Keys without a row are missing from the map, and keys like '2' come first whatever order was
    // asked for.
    return new Map(Object.entries(JSON.parse((row![0] ?? '{}') as string) as Record<string, unknown>));
  }

  hasCustom(table: string): boolean {
    return this.disk.rows('select 1 from custom where tbl = ? limit 1', table).length > 0;
  }

  clearCustom(table: string): void {
    this.disk.run('delete from custom where tbl = ?', table);
  }

  write(changes: SyncChanges): void {
    for (const [name, value] of changes.roots)
      if (value === null) this.disk.run('delete from state where root = ?', name);
      else this.disk.run('insert or replace into state values(?, ?)', name, JSON.stringify(value));
    // A new context goes to the end: with `ord` 1, 2 and 5 it gets 6, and in an empty table 1. One
    // that has a row keeps its `ord` and only gets new JSON.
    for (const [name, metadata] of changes.changedContexts)
      if (metadata)
        this.disk.run(
          `insert into context values(?, (select coalesce(max(ord), 0) + 1 from context), ?)
           on conflict(name) do update set json = excluded.json`,
          name,
          JSON.stringify(metadata),
        );
      else this.disk.run('delete from context where name = ?', name);
    for (const [table, keys] of changes.customs)
      for (const [key, value] of keys)
        if (value === null) this.disk.run('delete from custom where tbl = ? and key = ?', table, key);
        else
          this.disk.run('insert or replace into custom values(?, ?, ?)', table, key, JSON.stringify(value));
  }
  adopt(changes: SyncChanges): void {
    for (const [name, value] of changes.roots) this.roots.set(name, value);
    // Contexts are read again from the disk, which knows their order, so the changes must be
    // written before the next read. Custom entries need nothing here, as they aren't cached.
    if (changes.changedContexts.size) this.all = null;
  }
  forget(): void {
    this.roots.clear();
    this.all = null;
  }
}

/**
 * In all three maps, null marks a deletion, and a missing entry means untouched, so the base
 * answers unless `clear` was called. `write` relies on the same rule to choose between deleting
 * and storing.
 */
export class SyncChanges implements SyncView {
  private readonly base: SyncView;
  readonly roots = new Map<string, unknown>();
  readonly changedContexts = new Map<string, SyncContextMetadata | null>();
  readonly customs = new Map<string, Map<string, unknown>>();
  private isCleared = false;

  constructor(base: SyncView) {
    this.base = base;
  }
  root(name: string): unknown {
    return this.roots.has(name) ? this.roots.get(name) : this.isCleared ? null : this.base.root(name);
  }
  at([root = '', ...path]: readonly string[]): unknown {
    if (!this.roots.has(root) && !this.isCleared) return this.base.at([root, ...path]);
    return walkObjectPath(this.root(root), path) ?? null;
  }
  context(name: string): SyncContextMetadata | null {
    const own = this.changedContexts.get(name);
    return own === undefined ? (this.isCleared ? null : this.base.context(name)) : own;
  }
  contexts(): Map<string, SyncContextMetadata> {
    // A copy, since the base may hand out its cache. A changed context keeps its place in the map
    // and a new one goes last, as `write` does with `ord`.
    const all = new Map(this.isCleared ? [] : this.base.contexts());
    for (const [name, metadata] of this.changedContexts)
      if (metadata) all.set(name, metadata);
      else all.delete(name);
    return all;
  }
  custom(table: string, key: string): unknown {
    const own = this.customs.get(table);
    return own?.has(key) ? own.get(key) : this.isCleared ? null : this.base.custom(table, key);
  }
  customKeys(table: string): string[] {
    const keys = new Set(this.isCleared ? [] : this.base.customKeys(table));
    for (const [key, value] of this.customs.get(table) ?? [])
      if (value === null) keys.delete(key);
      else keys.add(key);
    return [...keys];
  }
  customRecords(table: string, keys: readonly string[]): Map<string, unknown> {
    const own = this.customs.get(table);
    // Keys with a change of their own aren't asked of the base. For keys a, b and c, with a set to
    // 1 and b deleted, only c is; a is then added and b stays out.
    const rest = own ? keys.filter((key) => !own.has(key)) : keys;
    const records = this.isCleared ? new Map<string, unknown>() : this.base.customRecords(table, rest);
    for (const key of own ? keys : []) {
      const value = own!.get(key);
      // Adds to the map that the base returned, so `customRecords` must return a new one each
      // time.
      if (value !== undefined && value !== null) records.set(key, value);
    }
    return records;
  }
  hasCustom(table: string): boolean {
    // With changes, the keys must be counted, as the changes may delete the last stored one.
    return this.customs.has(table) || this.isCleared
      ? this.customKeys(table).length > 0
      : this.base.hasCustom(table);
  }

  get isEmpty(): boolean {
    return this.roots.size + this.changedContexts.size + this.customs.size === 0;
  }
  /** From now on reads behave as if nothing had ever been stored. */
  clear(): void {
    this.roots.clear();
    this.changedContexts.clear();
    this.customs.clear();
    this.isCleared = true;
  }

  replace([root, ...path]: readonly string[], value: unknown): void {
    // The helper must not change the root in place, because `root` may return the object that
    // `SyncTables` has cached. The whole root is recorded even for one field, and `write` stores
    // it whole.
    if (root !== undefined) this.roots.set(root, replaceImmutable(this.root(root), path, value ?? null));
  }
  update([root, ...path]: readonly string[], fields: Record<string, unknown>): void {
    if (root !== undefined) this.roots.set(root, updateImmutable(this.root(root), path, fields));
  }
  delete([root, ...path]: readonly string[]): void {
    if (root === undefined) return;
    this.roots.set(root, path.length ? deleteImmutable(this.root(root), path) : null);
  }
  setCustom(table: string, key: string, value: unknown): void {
    let keys = this.customs.get(table);
    if (!keys) this.customs.set(table, (keys = new Map()));
    keys.set(key, value);
  }

  /** The dependency keys of everything that these changes touch. */
  dependencies(): string[] {
    // The list can repeat `syncContexts`, once for each changed context. A changed custom entry
    // comes with the key of its table, for those who depend on the table as a whole.
    const keys: string[] = [];
    for (const root of this.roots.keys()) keys.push(dependencyKey.syncState(root));
    for (const name of this.changedContexts.keys())
      keys.push(dependencyKey.syncContext(name), dependencyKey.syncContexts);
    for (const [table, entries] of this.customs) {
      keys.push(dependencyKey.customTable(table));
      for (const key of entries.keys()) keys.push(dependencyKey.custom(table, key));
    }
    return keys;
  }
}
