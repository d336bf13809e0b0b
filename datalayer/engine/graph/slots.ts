/**
 * Inside the store a node is known by a whole number, its slot, counted up in order of arrival. Numbers keep the edges
 * small and let the store append to its tables.
 */
import type { NodeRef } from '../../contracts/graph';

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

/** With this many nodes, entering those of a type takes longer than some searches. */
const FEW = 1000;
const SEARCH_LIMIT = 100;

export class Slots {
  readonly types: string[] = [];
  readonly ids: string[] = [];
  private readonly byType = new Map<string, Map<string, number>>();
  /**
   * The slots below it came from disk. Those of a type that isn't in `entered` are looked for one by one: the start needs few,
   * and entering tens of thousands in `byType` takes longer.
   */
  private restoredSize = 0;
  private readonly entered = new Set<string>();
  private searches = 0;
  private lastFound = 0;

  get size(): number {
    return this.ids.length;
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
      if (this.types[slot] === type) ids.set(this.ids[slot]!, slot);
    return ids.get(id);
  }
  /** Begins where the last one has ended: nodes that are read together have often come together. */
  private search(type: string, id: string): number | undefined {
    this.searches++;
    for (const start of [this.lastFound, 0])
      for (let at = this.ids.indexOf(id, start); at >= 0; at = this.ids.indexOf(id, at + 1))
        if (this.types[at] === type) {
          this.lastFound = at;
          return at;
        }
    return undefined;
  }
  /** The node's slot. A node that is new here gets the next one. */
  get(type: string, id: string): number {
    let slot = this.find(type, id);
    if (slot === undefined) {
      slot = this.ids.length;
      this.idsOf(type).set(id, slot);
      this.types.push(type);
      this.ids.push(id);
    }
    return slot;
  }
  /** Takes over a slot from disk. */
  restore(slot: number, type: string, id: string): void {
    while (this.ids.length <= slot) {
      this.types.push('');
      this.ids.push('');
    }
    this.types[slot] = type;
    this.ids[slot] = id;
    this.restoredSize = this.ids.length;
  }
  ref(slot: number): NodeRef {
    return { id: this.ids[slot]!, type: this.types[slot]! };
  }
}
