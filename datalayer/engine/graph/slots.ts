/**
 * Every node has a whole number, its slot, in order of arrival; ids are looked up once at the border. Numbers keep the
 * adjacency small and let the store write at the end of its tables.
 */
import type { NodeRef } from '../../contracts/graph';

export type Direction = 'inputs' | 'outputs';
const opposite = (d: Direction): Direction => (d === 'inputs' ? 'outputs' : 'inputs');

/** One way in which edges run: from the port of the node that owns them to the port at the other end. */
export interface Lane {
  readonly index: number;
  /** Where the edge stands at its owner. */
  readonly dir: Direction;
  readonly port: string | null;
  /** Where it stands at the other end. */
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
  /** The lanes that end at a port which other types keep on a node. */
  endingAt(dir: Direction, port: string | null): readonly Lane[] {
    return this.byPeerPort.get(`${dir} ${port ?? ''}`) ?? [];
  }
}

export class Slots {
  readonly types: string[] = [];
  readonly ids: string[] = [];
  private readonly byType = new Map<string, Map<string, number>>();

  get size(): number {
    return this.ids.length;
  }
  find(type: string, id: string): number | undefined {
    return this.byType.get(type)?.get(id);
  }
  /** The node's slot, a new one for a node never heard of. */
  get(type: string, id: string): number {
    let ids = this.byType.get(type);
    if (!ids) this.byType.set(type, (ids = new Map()));
    let slot = ids.get(id);
    if (slot === undefined) {
      slot = this.ids.length;
      ids.set(id, slot);
      this.types.push(type);
      this.ids.push(id);
    }
    return slot;
  }
  /** Takes over a slot from disk. */
  restore(slot: number, type: string, id: string): void {
    let ids = this.byType.get(type);
    if (!ids) this.byType.set(type, (ids = new Map()));
    ids.set(id, slot);
    while (this.ids.length <= slot) {
      this.types.push('');
      this.ids.push('');
    }
    this.types[slot] = type;
    this.ids[slot] = id;
  }
  ref(slot: number): NodeRef {
    return { id: this.ids[slot]!, type: this.types[slot]! };
  }
}
