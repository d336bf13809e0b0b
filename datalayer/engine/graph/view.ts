import { isEqual } from '../../../core/immutable';

/** A node without its edges; never changed in place. */
export interface Core {
  readonly id: string;
  readonly type: string;
  readonly version: number;
  readonly label: string;
  readonly localChangeTimestamp: number;
  readonly owner: number;
  readonly syncContexts: readonly string[];
  readonly NodeFields: Readonly<Record<string, unknown>>;
}

/** A cached field's value, and the fields it depends on as they were when it was stored. */
export interface CachedValue {
  readonly value: unknown;
  readonly deps: Readonly<Record<string, unknown>>;
  readonly time: number;
}

/** Edges that a node owns, flat: lane, slot of the other end, lane, slot ... */
export type Edges = readonly number[];
export const NO_EDGES: Edges = [];

/** One state of the graph, which can be read synchronously. */
export interface View {
  core(slot: number): Core | null;
  edges(slot: number): Edges;
  /** The nodes that own an edge of that lane to this one. */
  owners(slot: number, lane: number): Iterable<number>;
  hasOwner(slot: number, lane: number, owner: number): boolean;
  ownerCount(slot: number, lane: number): number;
  /** The lanes of edges that other nodes own to this one. */
  lanesTo(slot: number): Iterable<number>;
  cached(slot: number, path: string): CachedValue | null;
}

/** Changes over another view: the writes of a transaction, or the optimistic layer. */
export class Layer implements View {
  private readonly base: () => View;
  readonly cores = new Map<number, Core | null>();
  readonly ownEdges = new Map<number, Edges>();
  readonly cachedFields = new Map<number, Map<string, CachedValue | null>>();
  /** By slot, lane and owner: true for an edge that was added, false for one that was removed. */
  private readonly pointers = new Map<number, Map<number, Map<number, boolean>>>();

  constructor(base: () => View) {
    this.base = base;
  }

  core(slot: number): Core | null {
    const own = this.cores.get(slot);
    return own === undefined ? this.base().core(slot) : own;
  }
  edges(slot: number): Edges {
    return this.ownEdges.get(slot) ?? this.base().edges(slot);
  }
  *owners(slot: number, lane: number): Iterable<number> {
    const changes = this.pointers.get(slot)?.get(lane);
    for (const owner of this.base().owners(slot, lane)) if (changes?.get(owner) === undefined) yield owner;
    if (changes) for (const [owner, isThere] of changes) if (isThere) yield owner;
  }
  ownerCount(slot: number, lane: number): number {
    const changes = this.pointers.get(slot)?.get(lane);
    if (!changes) return this.base().ownerCount(slot, lane);
    let count = this.base().ownerCount(slot, lane);
    for (const [owner, isThere] of changes)
      if (isThere !== this.base().hasOwner(slot, lane, owner)) count += isThere ? 1 : -1;
    return count;
  }
  hasOwner(slot: number, lane: number, owner: number): boolean {
    return this.pointers.get(slot)?.get(lane)?.get(owner) ?? this.base().hasOwner(slot, lane, owner);
  }
  lanesTo(slot: number): Iterable<number> {
    const changes = this.pointers.get(slot);
    return changes ? new Set([...this.base().lanesTo(slot), ...changes.keys()]) : this.base().lanesTo(slot);
  }
  cached(slot: number, path: string): CachedValue | null {
    const own = this.cachedFields.get(slot)?.get(path);
    return own === undefined ? this.base().cached(slot, path) : own;
  }

  clear(): void {
    this.cores.clear();
    this.ownEdges.clear();
    this.cachedFields.clear();
    this.pointers.clear();
  }
  get isEmpty(): boolean {
    return this.cores.size === 0 && this.ownEdges.size === 0 && this.cachedFields.size === 0;
  }
  touched(): Set<number> {
    return new Set([...this.cores.keys(), ...this.ownEdges.keys(), ...this.cachedFields.keys()]);
  }
  /** The nodes that exist from here on. */
  made(): number[] {
    const base = this.base();
    return [...this.cores].flatMap(([slot, core]) => (core && !base.core(slot) ? slot : []));
  }
  /** `touched`, and the nodes at the other end of edges that were added or removed. */
  reached(): Set<number> {
    return new Set([...this.touched(), ...this.pointers.keys()]);
  }
  /** The nodes that have another version here than below. The others may only have got a text that was downloaded. */
  renewed(): number[] {
    const base = this.base();
    return [...this.cores].flatMap(([slot, core]) =>
      core?.version === base.core(slot)?.version ? [] : slot,
    );
  }
  /** All nodes that may differ from the state below the lowest layer. */
  reachedThroughout(): Set<number> {
    const reached = this.reached();
    for (let at = this.base(); at instanceof Layer; at = at.base())
      for (const slot of at.reached()) reached.add(slot);
    return reached;
  }

  setCore(slot: number, core: Core | null): void {
    this.cores.set(slot, core);
  }
  setEdges(slot: number, next: Edges): void {
    const old = this.edges(slot);
    if (old === next) return;
    for (let i = 0; i < old.length; i += 2) this.point(old[i + 1]!, old[i]!, slot, false);
    for (let i = 0; i < next.length; i += 2) this.point(next[i + 1]!, next[i]!, slot, true);
    this.ownEdges.set(slot, next);
  }
  setCached(slot: number, path: string, value: CachedValue | null): void {
    let fields = this.cachedFields.get(slot);
    if (!fields) this.cachedFields.set(slot, (fields = new Map()));
    fields.set(path, value);
  }
  /** Takes over the changes of a layer on top of this one. */
  merge(upper: Layer): void {
    for (const [slot, edges] of upper.ownEdges) this.setEdges(slot, edges);
    for (const [slot, core] of upper.cores) this.cores.set(slot, core);
    for (const [slot, fields] of upper.cachedFields)
      for (const [path, value] of fields) this.setCached(slot, path, value);
  }

  private point(to: number, lane: number, owner: number, isThere: boolean): void {
    let lanes = this.pointers.get(to);
    if (!lanes) this.pointers.set(to, (lanes = new Map()));
    let owners = lanes.get(lane);
    if (!owners) lanes.set(lane, (owners = new Map()));
    owners.set(owner, isThere);
  }
}

export const sameEdges = (a: Edges, b: Edges): boolean =>
  a === b || (a.length === b.length && a.every((value, i) => value === b[i]));
export const sameCore = (a: Core | null, b: Core | null): boolean => a === b || isEqual(a, b);
