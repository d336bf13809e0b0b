/**
 * The confirmed graph of one account in its database file. All edges and recently read nodes are also held in memory.
 */
import { StorageError } from '../../../core/errors';
import { safeParse } from '../../../core/json';
import type { SqlDatabase, SqlStatement, SqlValue } from '../../../host/types';
import { ACCOUNT_LAYOUT, layOut, SHOWN } from './layout';
import type { Space } from './nodes';
import { type Column, type PackedRows, RowPacks, type TakePacked } from './packs';
import type { Cell } from './rows';
import type { CachedValue, Core, Edges, Layer, View } from './view';
import { NO_EDGES } from './view';

const CORES_IN_MEMORY = 6000;
const SEARCHED_AT_ONCE = 1000;

export class Disk implements View {
  readonly db: SqlDatabase;
  readonly packs: RowPacks;
  /** Called when a node's JSON can't be read. Damage that SQLite finds is reported by the database itself. */
  onDamage: () => void = () => {};
  private readonly space: Space;
  private own: (Edges | undefined)[] = [];
  /** Rows whose edges haven't been put into `own` yet, except where they have changed. */
  private packed: PackedRows[] = [];
  private isStored: boolean[] = [];
  /** Slots whose type and id are on disk, with or without a node. */
  private isKnown: boolean[] = [];
  /** By slot and lane, the slots that own an edge to it. Built on first use, so that the start doesn't wait for it. */
  private pointed: Map<number, Map<number, Set<number>>> | null = null;
  private cores = new Map<number, Core>();
  private oldCores = new Map<number, Core>();
  private lanesOnDisk = 0;
  private changeCount = 0;
  private readonly lastChanges = new Map<string, number>();
  private readonly statements = new Map<string, SqlStatement>();

  constructor(db: SqlDatabase, space: Space) {
    this.db = db;
    this.space = space;
    layOut(db, ACCOUNT_LAYOUT);
    this.packs = new RowPacks(db);
  }

  run(sql: string, ...params: SqlValue[]): void {
    this.prepared(sql).run(params);
  }
  rows(sql: string, ...params: SqlValue[]): SqlValue[][] {
    return this.prepared(sql).all(params);
  }
  private prepared(sql: string): SqlStatement {
    let statement = this.statements.get(sql);
    if (!statement) this.statements.set(sql, (statement = this.db.prepare(sql)));
    return statement;
  }
  getMeta(key: string): string | null {
    return (this.rows('select value from meta where key = ?', key)[0]?.[0] as string | undefined) ?? null;
  }
  setMeta(key: string, value: string): void {
    this.run('insert or replace into meta values(?, ?)', key, value);
  }

  /** Reads the index cells of all nodes. */
  load(onPacked: TakePacked, onRow: (slot: number, type: string, id: string, cells: Cell[]) => void): void {
    for (const [, dir, port, peer] of this.rows('select i, dir, port, peer from lane order by i'))
      this.space.lanes.lane(dir as 'inputs' | 'outputs', port as string | null, peer as string | null);
    this.lanesOnDisk = this.space.lanes.all.length;
    const { slots } = this.space;
    const size = (this.rows('select coalesce(max(slot) + 1, 0) from cols')[0] as [number])[0];
    slots.reserve(size);
    this.own = Array<undefined>(size).fill(undefined);
    this.isKnown = Array<boolean>(size).fill(false);
    this.isStored = Array<boolean>(size).fill(false);
    this.packs.read(
      (rows, fresh) => {
        this.packed.push(rows);
        slots.restorePacked(rows);
        rows.mark(this.isKnown, true);
        rows.mark(this.isStored, rows.areNodes);
        if (rows.areNodes) onPacked(rows, fresh);
      },
      (slot, type, id, edges, cells) => {
        slots.restore(slot, type, id);
        this.isKnown[slot] = true;
        this.own[slot] = edges;
        this.isStored[slot] = cells !== null;
        if (cells) onRow(slot, type, id, cells as Cell[]);
      },
    );
  }
  /** Unpacks the edges of some rows that haven't been asked for yet. Returns whether there were any. */
  unpackSome(): boolean {
    const rows = this.packed.at(-1);
    if (!rows) return false;
    // Keep them in `packed` until this has worked.
    this.unpack(rows);
    this.packed.pop();
    return true;
  }
  private unpack(rows: PackedRows): void {
    for (const [at, edges] of rows.edges.entries()) this.own[rows.slotAt(at)] ??= edges;
  }

  /** Moves the database's log into its file. Otherwise the next start would have to read the whole log. */
  shortenLog(): void {
    this.rows('pragma wal_checkpoint(truncate)');
  }

  core(slot: number): Core | null {
    if (!this.isStored[slot]) return null;
    let core = this.cores.get(slot);
    if (core) return core;
    core = this.oldCores.get(slot);
    if (core) {
      this.remember(slot, core);
      return core;
    }
    const json = this.rows('select json from node where slot = ?', slot)[0]?.[0];
    if (typeof json !== 'string') return null;
    const fields = safeParse<Omit<Core, 'id' | 'type'>>(json);
    if (!fields) {
      this.onDamage();
      throw new StorageError('damaged', `Node ${slot} can't be read`);
    }
    core = { ...this.space.slots.ref(slot), ...fields };
    this.remember(slot, core);
    return core;
  }
  /**
   * Finds the nodes of a sync context that are newer than `version` without reading each, which takes ten times as long.
   * Some may be of another context. Damaged ones come too, so that whoever reads them next tells of it.
   */
  *laterThan(syncContext: string, version: number): Generator<number[]> {
    const sql = `select slot from node where slot >= ? and slot < ? and
      case when not instr(json, ?) then 0 when json_valid(json) then json_extract(json, '$.version') > ? else 1 end`;
    const name = JSON.stringify(syncContext);
    for (let from = 0; from < this.space.slots.size; from += SEARCHED_AT_ONCE)
      yield this.rows(sql, from, from + SEARCHED_AT_ONCE, name, version).map(([slot]) => slot as number);
  }
  /** Names the last change to any node of the type. */
  lastChange(type: string): number {
    return this.lastChanges.get(type) ?? 0;
  }
  exists(slot: number): boolean {
    return this.isStored[slot] === true;
  }
  edges(slot: number): Edges {
    if (!this.own[slot] && this.packed.length) {
      const holdsIt = ({ first, last }: PackedRows) => first <= slot && slot <= last;
      for (const rows of this.packed.filter(holdsIt)) this.unpack(rows);
      this.packed = this.packed.filter((rows) => !holdsIt(rows));
    }
    return this.own[slot] ?? NO_EDGES;
  }
  owners(slot: number, lane: number): Iterable<number> {
    return this.pointers.get(slot)?.get(lane) ?? [];
  }
  hasOwner(slot: number, lane: number, owner: number): boolean {
    return this.pointers.get(slot)?.get(lane)?.has(owner) ?? false;
  }
  ownerCount(slot: number, lane: number): number {
    return this.pointers.get(slot)?.get(lane)?.size ?? 0;
  }
  lanesTo(slot: number): Iterable<number> {
    return this.pointers.get(slot)?.keys() ?? [];
  }
  cached(slot: number, path: string): CachedValue | null {
    const row = this.rows('select value, deps, time from cached where slot = ? and path = ?', slot, path)[0];
    if (!row) return null;
    return {
      value: safeParse(row[0] as string),
      deps: safeParse(row[1] as string) ?? {},
      time: row[2] as number,
    };
  }

  /** Writes a layer's changes inside the caller's database transaction. Call `adopt` after the commit. */
  write(layer: Layer, cellsOf: (slot: number) => readonly Cell[]): void {
    if (!layer.isEmpty) this.packs.readRests();
    const { lanes } = this.space;
    for (const lane of lanes.all.slice(this.lanesOnDisk))
      this.run(
        'insert or replace into lane values(?, ?, ?, ?)',
        lane.index,
        lane.dir,
        lane.port,
        lane.peerPort,
      );
    for (const [slot, core] of layer.cores) {
      if (core) {
        const { id: _, type: __, ...rest } = core;
        this.run('insert or replace into node values(?, ?)', slot, JSON.stringify(rest));
      } else if (this.isStored[slot]) {
        this.run('delete from node where slot = ?', slot);
        this.run('delete from cached where slot = ?', slot);
      }
    }
    const changed = new Set([...layer.cores.keys(), ...layer.ownEdges.keys()]);
    const peers = new Set<number>();
    for (const slot of changed) {
      const edges = layer.edges(slot);
      this.writeColumn(slot, edges, this.willExist(layer, slot) ? cellsOf(slot) : null);
      for (let i = 1; i < edges.length; i += 2) peers.add(edges[i]!);
    }
    for (const slot of peers)
      if (!this.isKnown[slot] && !changed.has(slot)) this.writeColumn(slot, NO_EDGES, null);
    for (const [slot, fields] of layer.cachedFields) {
      if (!this.willExist(layer, slot)) continue;
      for (const [path, value] of fields)
        if (value)
          this.run(
            'insert or replace into cached values(?, ?, ?, ?, ?)',
            slot,
            path,
            JSON.stringify(value.value ?? null),
            JSON.stringify(value.deps),
            value.time,
          );
        else this.run('delete from cached where slot = ? and path = ?', slot, path);
    }
  }
  writeColumn(slot: number, edges: Edges, cells: readonly Cell[] | null): void {
    const { slots } = this.space;
    const value: Column = [slot, slots.types[slot]!, slots.idOf(slot), edges, cells];
    // Many changes of a node don't change its row. Rows that aren't written needn't be packed again.
    this.run(
      `insert into cols values(?, ?)
       on conflict(slot) do update set v = excluded.v where v is not excluded.v`,
      slot,
      JSON.stringify(value),
    );
  }
  /** Updates memory with what `write` has put on disk. */
  adopt(layer: Layer): void {
    this.lanesOnDisk = this.space.lanes.all.length;
    this.changeCount++;
    for (const slot of layer.touched()) this.lastChanges.set(this.space.slots.types[slot]!, this.changeCount);
    for (const [slot, edges] of layer.ownEdges) {
      this.setEdges(slot, edges);
      this.isKnown[slot] = true;
      for (let i = 1; i < edges.length; i += 2) this.isKnown[edges[i]!] = true;
    }
    for (const [slot, core] of layer.cores) {
      this.isKnown[slot] = true;
      this.isStored[slot] = core !== null;
      if (core) this.remember(slot, core);
      else {
        this.cores.delete(slot);
        this.oldCores.delete(slot);
      }
    }
  }
  private willExist(layer: Layer, slot: number): boolean {
    const core = layer.cores.get(slot);
    return core === undefined ? this.isStored[slot] === true : core !== null;
  }

  /** Empties the graph and the sync state. Changes that the service hasn't confirmed stay. */
  clearTables(): void {
    for (const table of ['node', 'cols', 'cached', 'state', 'context']) this.run(`delete from ${table}`);
    this.run('delete from custom where tbl <> ?', SHOWN);
  }
  /** Forgets in memory what `clearTables` removes. Returns a function that restores it if the removal fails. */
  forget(): () => void {
    this.packs.readRests();
    this.changeCount++;
    for (const type of this.lastChanges.keys()) this.lastChanges.set(type, this.changeCount);
    const { own, packed, isStored, isKnown, pointed } = this;
    this.own = [];
    this.packed = [];
    this.isStored = [];
    this.isKnown = [];
    this.pointed = null;
    this.cores.clear();
    this.oldCores.clear();
    return () => Object.assign(this, { own, packed, isStored, isKnown, pointed });
  }

  /**
   * An LRU cache of two generations: a node that is read again moves to the young one. When that is full, the old one is
   * dropped as a whole.
   */
  private remember(slot: number, core: Core): void {
    this.cores.set(slot, core);
    if (this.cores.size < CORES_IN_MEMORY / 2) return;
    this.oldCores = this.cores;
    this.cores = new Map();
  }
  private get pointers(): Map<number, Map<number, Set<number>>> {
    if (!this.pointed) {
      while (this.unpackSome());
      this.pointed = new Map();
      for (const [slot, edges] of this.own.entries()) if (edges) this.point(slot, edges);
    }
    return this.pointed;
  }
  private setEdges(slot: number, edges: Edges): void {
    const { pointers } = this;
    const old = this.own[slot] ?? NO_EDGES;
    for (let i = 0; i < old.length; i += 2)
      pointers
        .get(old[i + 1]!)
        ?.get(old[i]!)
        ?.delete(slot);
    this.own[slot] = edges.length ? edges : NO_EDGES;
    this.point(slot, edges);
  }
  private point(slot: number, edges: Edges): void {
    const { pointers } = this;
    for (let i = 0; i < edges.length; i += 2) {
      let lanes = pointers.get(edges[i + 1]!);
      if (!lanes) pointers.set(edges[i + 1]!, (lanes = new Map()));
      const owners = lanes.get(edges[i]!);
      if (owners) owners.add(slot);
      else lanes.set(edges[i]!, new Set([slot]));
    }
  }
}
