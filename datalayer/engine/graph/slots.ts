/**
 * Inside the store a node is known by a whole number, its slot, counted up in order of arrival. Numbers keep the edges
 * small and let the store append to its tables.
 */
import type { NodeRef } from '../../contracts/graph';
import type { PackedRows } from './packs';

export type Direction = 'inputs' | 'outputs';
const opposite = (d: Direction): Direction => (d === 'inputs' ? 'outputs' : 'inputs');

/** A kind of edge: the port at the node that owns it, and the port at the other end. */
export interface Lane {
  readonly index: number;
  /** The side and port at the owner. */
  readonly dir: Direction;
  readonly port: string | null;
  /** The side and port at the other end. */
  readonly peerDir: Direction;
  readonly peerPort: string | null;
}

export class Lanes {
  readonly all: Lane[] = [];
  private readonly byKey = new Map<string, Lane>();
  private readonly byPeerPort = new Map<string, Lane[]>();

  lane(dir: Direction, port: string | null, peerPort: string | null): Lane {
    const key = `${dir} ${port ?? ''} ${peerPort ?? ''}`;
    let lane = this.byKey.get(key);
    if (!lane) {
      lane = { index: this.all.length, dir, port, peerDir: opposite(dir), peerPort };
      this.all.push(lane);
      this.byKey.set(key, lane);
      const at = `${lane.peerDir} ${peerPort ?? ''}`;
      const there = this.byPeerPort.get(at);
      if (there) there.push(lane);
      else this.byPeerPort.set(at, [lane]);
    }
    return lane;
  }
  /** The lanes whose other end is at this port. */
  endingAt(dir: Direction, port: string | null): readonly Lane[] {
    return this.byPeerPort.get(`${dir} ${port ?? ''}`) ?? [];
  }
}

/** With more nodes than this, adding all of a type to `byType` takes longer than a few searches. */
const FEW = 1000;
const SEARCH_LIMIT = 100;

export class Slots {
  types: string[] = [];
  /**
   * Ids from packed rows are read when they are first needed. Until then, the list has the `PackedRows` that contain them.
   */
  private ids: (string | PackedRows)[] = [];
  private readonly packs = new Map<string, PackedRows[]>();
  private readonly byType = new Map<string, Map<string, number>>();
  /**
   * Slots below this number came from disk. A type that isn't in `entered` is searched for single nodes: a start needs few
   * of them, and adding tens of thousands to `byType` would take longer.
   */
  private restoredSize = 0;
  private readonly entered = new Set<string>();
  private searches = 0;
  private readonly lastFound = new Map<string, number>();

  get size(): number {
    return this.types.length;
  }
  private idsOf(type: string): Map<string, number> {
    let ids = this.byType.get(type);
    if (!ids) this.byType.set(type, (ids = new Map()));
    return ids;
  }
  find(type: string, id: string): number | undefined {
    const ids = this.idsOf(type);
    const known = ids.get(id);
    if (known !== undefined || this.restoredSize === 0 || this.entered.has(type)) return known;
    if (this.restoredSize > FEW && this.searches < SEARCH_LIMIT) {
      const slot = this.search(type, id);
      if (slot !== undefined) ids.set(id, slot);
      return slot;
    }
    this.entered.add(type);
    for (let slot = 0; slot < this.restoredSize; slot++)
      if (this.types[slot] === type) ids.set(this.idOf(slot), slot);
    // This type isn't searched any more.
    this.packs.delete(type);
    return ids.get(id);
  }
  /** Begins with the pack of the last result, since nodes that are read together were often packed together. */
  private search(type: string, id: string): number | undefined {
    this.searches++;
    const packs = this.packs.get(type) ?? [];
    const start = this.lastFound.get(type) ?? 0;
    for (let i = 0; i < packs.length; i++) {
      const at = (start + i) % packs.length;
      const slot = packs[at]!.find(id);
      if (slot === undefined) continue;
      this.lastFound.set(type, at);
      return slot;
    }
    for (let at = this.ids.indexOf(id); at >= 0; at = this.ids.indexOf(id, at + 1))
      if (this.types[at] === type) return at;
    return undefined;
  }
  /** The node's slot. A node that is new here gets the next one. */
  get(type: string, id: string): number {
    let slot = this.find(type, id);
    if (slot === undefined) {
      slot = this.size;
      this.idsOf(type).set(id, slot);
      this.types.push(type);
      this.ids.push(id);
    }
    return slot;
  }
  /** Creates lists of the full size for slots from disk. Growing them bit by bit would cost the start milliseconds. */
  reserve(size: number): void {
    this.types = Array<string>(size).fill('');
    this.ids = Array<string>(size).fill('');
    this.restoredSize = size;
  }
  /** Takes over a slot from disk, for which `reserve` has made room. */
  restore(slot: number, type: string, id: string): void {
    this.types[slot] = type;
    this.ids[slot] = id;
  }
  restorePacked(rows: PackedRows): void {
    rows.mark(this.types, rows.type);
    rows.mark(this.ids, rows);
    const packs = this.packs.get(rows.type);
    if (packs) packs.push(rows);
    else this.packs.set(rows.type, [rows]);
  }
  idOf(slot: number): string {
    const id = this.ids[slot]!;
    return typeof id === 'string' ? id : (this.ids[slot] = id.idOf(slot));
  }
  ref(slot: number): NodeRef {
    return { id: this.idOf(slot), type: this.types[slot]! };
  }
}
