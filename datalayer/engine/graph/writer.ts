/** The rules for changing the graph, the same for confirmed and for optimistic changes. */
import { deepUpdateImmutable } from '../../../core/immutable';
import type { EdgeEntry, EdgePattern, NodeChange, NodeRecord, NodeRef } from '../../contracts/graph';
import type { Model } from './model';
import type { Space } from './nodes';
import type { Lane } from './slots';
import type { Core, Edges, Layer } from './view';

/**
 * The edges in `inputs` and `outputs` are left out, since the layer keeps them apart from the
 * core. `syncContexts` comes from the caller, because a node that is being created may name none
 * and then gets one from its owner.
 */
export const coreOf = (node: NodeRecord, syncContexts: readonly string[]): Core => ({
  id: node.id,
  type: node.type,
  version: node.version,
  label: node.label,
  localChangeTimestamp: node.localChangeTimestamp,
  owner: node.owner,
  syncContexts,
  NodeFields: node.NodeFields,
});

/**
 * Edges are stored with one of their two nodes, the owner that `Model.owner` picks, as a flat
 * array of pairs: lane index, then the slot of the peer. So [3, 7, 5, 9] is an edge to slot 7 on
 * lane 3 and one to slot 9 on lane 5, and loops over edges step by 2.
 */
export class GraphWriter {
  readonly layer: Layer;
  private readonly space: Space;
  private readonly model: Model;
  /** Nodes that have lost an edge, and may have to be removed by their type's `autoDelete` rule. */
  private readonly emptied = new Set<number>();
  /**
   * Edges from `addEdge` whose ends haven't been checked yet; `dropHanging` empties the list.
   */
  private readonly added: [owner: number, lane: Lane, peer: number][] = [];

  constructor(space: Space, model: Model, layer: Layer) {
    this.space = space;
    this.model = model;
    this.layer = layer;
  }

  slot(ref: NodeRef): number {
    return this.space.slots.get(ref.type, ref.id);
  }

  /**
   * Returns false and writes nothing, cached fields included, if the layer has no such node.
   */
  update(slot: number, change: NodeChange, time: number): boolean {
    const core = this.layer.core(slot);
    if (!core) return false;
    const { NodeFields, CacheFields, ...plain } = change;
    // An entry that is present but undefined must not wipe the stored value, so those are filtered
    // out. `NodeFields` is merged in depth instead of being replaced.
    const next: Core = {
      ...core,
      ...(Object.fromEntries(
        Object.entries(plain).filter(([, value]) => value !== undefined),
      ) as Partial<Core>),
      NodeFields: NodeFields ? deepUpdateImmutable(core.NodeFields, NodeFields) : core.NodeFields,
    };
    this.layer.setCore(slot, next);
    // This has to follow `setCore`: without explicit `deps`, `setCached` reads the fields a value
    // depends on from the core, and must find the new ones.
    for (const path in CacheFields) this.setCached(slot, path, CacheFields[path], null, time);
    return true;
  }

  /**
   * Does nothing for a missing node, which is what happens when `applyOps` stamps the nodes of a
   * deletion it has just carried out.
   */
  stamp(slot: number, localChangeTimestamp: number): void {
    const core = this.layer.core(slot);
    if (core) this.layer.setCore(slot, { ...core, localChangeTimestamp });
  }

  /** Without `deps`, the value depends on the fields that its type names, with their present values. */
  setCached(
    slot: number,
    path: string,
    value: unknown,
    deps: Record<string, unknown> | null,
    time: number,
  ): void {
    const core = this.layer.core(slot);
    const wanted = deps ?? {};
    // Dependencies given by the caller are stored as they are. If the node is missing, the list
    // stays empty.
    if (!deps && core)
      for (const field of this.model.types[core.type]?.cache?.[path]?.dependentFields ?? [])
        wanted[field] = fieldAt(core, field);
    this.layer.setCached(slot, path, { value, deps: wanted, time });
  }

  /**
   * Neither end needs to exist yet, so a later operation may create it. The check waits for
   * `dropHanging`, after all operations.
   */
  addEdge(edge: EdgeEntry): void {
    const { slots, lanes } = this.space;
    const src = slots.get(edge.srcType, edge.srcID);
    const dst = slots.get(edge.dstType, edge.dstID);
    const { isSource, lane } = this.model.owner(lanes, edge);
    const [owner, peer] = isSource ? [src, dst] : [dst, src];
    this.link(owner, lane, peer);
    this.added.push([owner, lane, peer]);
  }
  /** Removes the edges added here that have no node at one end, because it has been deleted meanwhile. */
  dropHanging(): void {
    for (const [owner, lane, peer] of this.added.splice(0))
      if (!this.layer.core(owner) || !this.layer.core(peer))
        this.unlink(owner, (l, other) => l === lane && other === peer);
  }

  /**
   * With both ids, exactly one edge is meant, and nothing happens if either end is unknown. With
   * one id, all edges at that node's port go; a port left out counts as null.
   */
  removeEdges(pattern: EdgePattern): void {
    const { slots, lanes } = this.space;
    const src = pattern.srcID && pattern.srcType ? slots.find(pattern.srcType, pattern.srcID) : undefined;
    const dst = pattern.dstID && pattern.dstType ? slots.find(pattern.dstType, pattern.dstID) : undefined;
    if (pattern.srcID && pattern.dstID) {
      if (src === undefined || dst === undefined) return;
      const { isSource, lane } = this.model.owner(lanes, pattern as EdgeEntry);
      this.unlink(isSource ? src : dst, (l, peer) => l === lane && peer === (isSource ? dst : src));
    } else if (src !== undefined) this.clearPort(src, 'outputs', pattern.srcPort ?? null);
    else if (dst !== undefined) this.clearPort(dst, 'inputs', pattern.dstPort ?? null);
  }

  /** Replaces the edges at the ports that the node's own type declares; all others stay. */
  setOwnEdges(slot: number, node: NodeRecord): void {
    const kept: number[] = [];
    const old = this.layer.edges(slot);
    for (let i = 0; i < old.length; i += 2) {
      const lane = this.space.lanes.all[old[i]!]!;
      if (!this.model.own(node.type, lane.dir, lane.port)) kept.push(old[i]!, old[i + 1]!);
    }
    const wanted: { lane: Lane; peer: number }[] = [];
    for (const own of this.model.ownPorts(node.type))
      for (const edge of Object.values(node[own.dir][own.port] ?? {})) {
        const isSource = own.dir === 'outputs';
        const peer = isSource
          ? this.space.slots.get(edge.dstType, edge.dstID)
          : this.space.slots.get(edge.srcType, edge.srcID);
        const lane = this.space.lanes.lane(own.dir, own.port, isSource ? edge.dstPort : edge.srcPort);
        wanted.push({ lane, peer });
      }
    // Edges that stay keep their place, so that an unchanged node doesn't count as changed.
    const next = [...kept];
    // Take old edges [3, 7, 5, 9], where lane 5 isn't the type's own, and wanted edges to 7 and 8
    // on lane 3. `next` becomes [5, 9, 3, 7], and only the edge to 8 is left in `wanted`.
    for (let i = 0; i < old.length; i += 2) {
      const at = wanted.findIndex((w) => w.lane.index === old[i] && w.peer === old[i + 1]);
      if (at < 0) continue;
      next.push(old[i]!, old[i + 1]!);
      wanted.splice(at, 1);
    }
    // `next` takes its pairs from `old`, so equal length means that nothing was dropped, and the
    // stored order is left alone even if `next` is ordered differently.
    if (next.length !== old.length) this.replaceEdges(slot, next);
    for (const { lane, peer } of wanted) this.link(slot, lane, peer);
  }

  /** Removes the node, its edges and all nodes that can't exist without it. Returns the slots of all removed nodes. */
  remove(slot: number): number[] {
    const core = this.layer.core(slot);
    if (!core) return [];
    const gone = [slot];
    // The core goes first, so that a recursive call that comes back to this node finds nothing and
    // returns an empty list. Nodes contained in each other would otherwise recurse without end.
    this.layer.setCore(slot, null);
    // The lanes and owners are copied, because `unlink` and the nested `remove` change the edges
    // they reflect while the loops run.
    for (const index of [...this.layer.lanesTo(slot)]) {
      const lane = this.space.lanes.all[index]!;
      for (const owner of [...this.layer.owners(slot, index)]) {
        const own = this.model.own(this.space.slots.types[owner]!, lane.dir, lane.port);
        if (own?.isContained) gone.push(...this.remove(owner));
        else this.unlink(owner, (l, peer) => l.index === index && peer === slot);
      }
    }
    this.replaceEdges(slot, []);
    return gone;
  }

  /** The nodes that have lost edges and that their type's `autoDelete` rule now removes. */
  takeOrphans(): number[] {
    // The owners are counted afresh over all lanes that end at the rule's port. With a `value` of
    // 0, lanes with 0 and 1 owners add up to 1, and the node stays.
    const orphans: number[] = [];
    for (const slot of this.emptied) {
      const core = this.layer.core(slot);
      const rule = core && this.model.types[core.type]?.autoDelete;
      if (!rule) continue;
      const [dir, port] = rule.path;
      let count = 0;
      for (const lane of this.space.lanes.endingAt(dir, port))
        count += this.layer.ownerCount(slot, lane.index);
      if (count === rule.value) orphans.push(slot);
    }
    // Removing the orphans may note further nodes here, so `applyOps` calls this until it returns
    // none.
    this.emptied.clear();
    return orphans;
  }

  /**
   * An edge at this port may be stored with either node: first the node's own edges go, then those
   * that other owners have to it.
   */
  private clearPort(slot: number, dir: 'inputs' | 'outputs', port: string | null): void {
    this.unlink(slot, (lane) => lane.dir === dir && lane.port === port);
    for (const lane of this.space.lanes.endingAt(dir, port))
      for (const owner of [...this.layer.owners(slot, lane.index)])
        this.unlink(owner, (l, peer) => l === lane && peer === slot);
  }

  private link(owner: number, lane: Lane, peer: number): void {
    const own = this.model.own(this.space.slots.types[owner]!, lane.dir, lane.port);
    const edges = this.layer.edges(owner);
    for (let i = 0; i < edges.length; i += 2) if (edges[i] === lane.index && edges[i + 1] === peer) return;
    // A port that holds a single edge gives up the old one for the new one.
    const next: number[] = [];
    for (let i = 0; i < edges.length; i += 2) {
      const other = this.space.lanes.all[edges[i]!]!;
      const isSamePort = other.dir === lane.dir && other.port === lane.port;
      if (!isSamePort || !own || own.def.constraint === 'MANY') next.push(edges[i]!, edges[i + 1]!);
    }
    next.push(lane.index, peer);
    // The far port may hold a single edge, too. Then other owners must let go of this peer on
    // every lane that ends there. This owner is skipped, as its whole list is replaced below.
    if (own && own.peerConstraint !== 'MANY')
      for (const there of this.space.lanes.endingAt(lane.peerDir, lane.peerPort))
        for (const rival of [...this.layer.owners(peer, there.index)])
          if (rival !== owner) this.unlink(rival, (l, p) => l === there && p === peer);
    this.replaceEdges(owner, next);
  }

  private unlink(owner: number, isMeant: (lane: Lane, peer: number) => boolean): void {
    const edges = this.layer.edges(owner);
    const next: number[] = [];
    for (let i = 0; i < edges.length; i += 2)
      if (!isMeant(this.space.lanes.all[edges[i]!]!, edges[i + 1]!)) next.push(edges[i]!, edges[i + 1]!);
    if (next.length !== edges.length) this.replaceEdges(owner, next);
  }

  /**
   * All changes to edges pass through here, so that peers with an `autoDelete` rule are noted. A
   * peer that `next` still contains is noted as well, which costs only a recount.
   */
  private replaceEdges(owner: number, next: Edges): void {
    const old = this.layer.edges(owner);
    for (let i = 0; i < old.length; i += 2)
      if (this.model.types[this.space.slots.types[old[i + 1]!]!]?.autoDelete) this.emptied.add(old[i + 1]!);
    this.layer.setEdges(owner, next);
  }
}

/**
 * Follows a dotted path, so `a.b` reads `NodeFields.a.b`. A gap anywhere on the way gives null, as
 * does a stored undefined, while 0 and false are kept.
 */
export function fieldAt(core: Core, path: string): unknown {
  let at: unknown = core.NodeFields;
  for (const key of path.split('.')) at = (at as Record<string, unknown> | null | undefined)?.[key];
  return at ?? null;
}
