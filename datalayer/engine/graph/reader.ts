/** Reads nodes, edges and lists from any state of the graph. */
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import type {
  CachedField,
  EdgeEntry,
  GraphReader,
  Hit,
  NodeRecord,
  NodeRef,
  QueryEntry,
  Step,
  Watcher,
} from '../../contracts/graph';
import { dependencyKey } from './dependencies';
import type { Model } from './model';
import { edgesAt, nodeRecord, type Space } from './nodes';
import { namedSelection, pageOf, select, selectElsewhere } from './query';
import type { Row, TypeRows } from './rows';
import type { CachedValue, Core, View } from './view';
import { fieldAt } from './writer';

/**
 * Answers graph questions against the state that the `view` callback returns, and tells an
 * optional watcher what each answer rests on. Nodes, edges and cached fields come straight from
 * that state. Lists come from the shared sorted rows and are then corrected for the nodes in
 * `differing`, whose values are read from the view instead. Dependencies are recorded for missing
 * things as well, so an empty answer is watched like any other.
 */
const logger = createLogger('graph');

/** What a `ViewReader` needs from the store besides the state it reads. */
export interface ReaderSource {
  readonly space: Space;
  readonly model: Model;
  rowsOf(type: string): TypeRows;
  /** The nodes that may differ between the state read here and the rows, which show both layers. Null if none can. */
  differing(): ReadonlySet<number> | null;
  /** The index values of a node in `view`; with `only`, just those of the fields named. */
  rowIn(view: View, slot: number, only?: ReadonlySet<string>): Row | null;
  /**
   * Must use the same clock and unit as the `time` of a cached value, since the two are subtracted
   * and compared with `cacheTimeout`.
   */
  now(): number;
}

/**
 * Null means that nothing usable exists: no value and no default, or a stale value that the rule
 * doesn't let out. Without a rule there is no default and no expiry, and a stale value is refused.
 */
function cachedField(
  model: Model,
  core: Core,
  path: string,
  cached: CachedValue | null,
  now: number,
): CachedField | null {
  const rule = model.types[core.type]?.cache?.[path];
  if (!cached)
    return rule?.defaultValue === undefined
      ? null
      : { values: { [path]: rule.defaultValue }, isStale: false };
  // `deps` holds the field values that the cached value belongs to, and one that differs from the
  // node's present value makes it stale. The comparison is by identity, so an equal copy of an
  // object counts as different.
  const isOther = Object.entries(cached.deps).some(([field, value]) => fieldAt(core, field) !== value);
  // The limit itself is still fresh: with a timeout of 1000 and a time of 5000, the value holds at
  // 6000 and has expired at 6001.
  const isExpired = rule?.cacheTimeout !== undefined && now - cached.time > rule.cacheTimeout;
  const isStale = isOther || isExpired;
  if (isStale && !rule?.allowStale && !rule?.allowStaleOnFillFailure) return null;
  return { values: { [path]: cached.value }, isStale };
}

export class ViewReader implements GraphReader {
  private readonly source: ReaderSource;
  /**
   * A function rather than a fixed view, so each read asks for the state anew. A method that needs
   * one consistent state calls it once and keeps the result.
   */
  private readonly view: () => View;

  constructor(source: ReaderSource, view: () => View) {
    this.source = source;
    this.view = view;
  }

  /** `getNode` without a promise, for resolvers. */
  read<T extends string>(watcher: Watcher | null, ref: NodeRef<T>): NodeRecord<T> | null;
  read(watcher: Watcher | null, ref: NodeRef): NodeRecord | null {
    const { space } = this.source;
    const slot = space.slots.get(ref.type, ref.id);
    // Comes before the null check, so a watcher that found no node depends on it too.
    watcher?.dependOn(dependencyKey.node(slot));
    const view = this.view();
    const core = view.core(slot);
    if (!core) return null;
    const node = nodeRecord(space, view, slot, core);
    return watcher ? watched(node, watcher, slot) : node;
  }
  readEdges(watcher: Watcher | null, ref: NodeRef, dir: 'inputs' | 'outputs', port: string): Hit[] {
    const { space } = this.source;
    const slot = space.slots.get(ref.type, ref.id);
    watcher?.dependOn(dependencyKey.port(slot, dir, port));
    const view = this.view();
    const hits: Hit[] = [];
    // An edge can lead to a peer that has no core in this state. Such an edge is left out, but the
    // watcher then depends on the peer, whose arrival would change the answer although the port
    // stays the same.
    for (const { peer, edge } of edgesAt(space, view, slot, dir, port))
      if (view.core(peer)) hits.push({ ...space.slots.ref(peer), edge });
      else watcher?.dependOn(dependencyKey.node(peer));
    return hits;
  }
  /** Makes the watcher depend on a port without reading it. */
  readEdgesKey(watcher: Watcher | null, ref: NodeRef, dir: 'inputs' | 'outputs', port: string): void {
    watcher?.dependOn(dependencyKey.port(this.source.space.slots.get(ref.type, ref.id), dir, port));
  }
  readCached(watcher: Watcher | null, ref: NodeRef, path: string): CachedField | null {
    const slot = this.source.space.slots.get(ref.type, ref.id);
    watcher?.dependOn(dependencyKey.node(slot));
    watcher?.dependOn(dependencyKey.cached(slot, path));
    const view = this.view();
    const core = view.core(slot);
    return core && cachedField(this.source.model, core, path, view.cached(slot, path), this.source.now());
  }

  async getNode<T extends string>(
    _trc: Trace,
    watcher: Watcher | null,
    ref: NodeRef<T>,
  ): Promise<NodeRecord<T> | null> {
    return this.read(watcher, ref);
  }
  async batchGetNodes<T extends string>(
    _trc: Trace,
    watcher: Watcher | null,
    type: T,
    ids: readonly string[],
  ): Promise<(NodeRecord<T> | null)[]> {
    // The answer lines up with `ids`: a missing node leaves null in its place, and an id given
    // twice is read twice.
    return ids.map((id) => this.read(watcher, { id, type }));
  }
  async getGraphNodesByType<T extends string>(trc: Trace, watcher: Watcher | null, type: T) {
    const refs = await this.getGraphNodeRefsByType(trc, watcher, type);
    // Going through `read` makes the watcher depend on each node besides the list. A node that
    // can't be read is dropped, not returned as null.
    return refs.flatMap(({ id }) => this.read(watcher, { id, type }) ?? []);
  }
  async getGraphNodeRefsByType(_trc: Trace, watcher: Watcher | null, type: string): Promise<NodeRef[]> {
    return this.rows(watcher, type, { filters: [], sorts: [] }).map((row) => ({ id: row.id, type }));
  }
  async getEdge(
    _trc: Trace,
    watcher: Watcher | null,
    { src, dst }: { src: NodeRef; dst: NodeRef },
  ): Promise<EdgeEntry | null> {
    const { space } = this.source;
    const view = this.view();
    const from = space.slots.get(src.type, src.id);
    const to = space.slots.get(dst.type, dst.id);
    // The edge may be listed at either end, so both are tried, the source first.
    for (const [owner, peer] of [
      [from, to],
      [to, from],
    ] as const) {
      const edges = view.edges(owner);
      // The list is flat, with a lane index and then a peer slot: [3, 17, 5, 20] means lane 3 to
      // slot 17 and lane 5 to slot 20.
      for (let i = 0; i < edges.length; i += 2) {
        const lane = space.lanes.all[edges[i]!]!;
        // At the source only an output lane counts, and at the target only an input lane.
        // Otherwise an edge from `dst` to `src` could be taken for the one asked for.
        if (edges[i + 1] !== peer || (lane.dir === 'outputs') !== (owner === from)) continue;
        watcher?.dependOn(dependencyKey.port(owner, lane.dir, lane.port));
        // A lane names its ports from the owner's side, so they swap when the edge is found at the
        // target.
        const isSource = lane.dir === 'outputs';
        return {
          srcID: src.id,
          srcType: src.type,
          srcPort: isSource ? lane.port : lane.peerPort,
          dstID: dst.id,
          dstType: dst.type,
          dstPort: isSource ? lane.peerPort : lane.port,
        };
      }
      // With no match there is no port to name, so the dependency is on the owner as a whole.
      watcher?.dependOn(dependencyKey.node(owner));
    }
    return null;
  }
  async traverseGraph(
    _trc: Trace,
    watcher: Watcher | null,
    start: NodeRef,
    path: readonly Step[],
  ): Promise<Hit[]> {
    let at: NodeRef[] = [start];
    let hits: Hit[] = [];
    // Each step starts from the hits of the one before. A node reached by two routes stays in
    // twice, and an empty path gives no hits, not the start.
    for (const { edge, type } of path) {
      hits = at.flatMap((ref) =>
        this.readEdges(watcher, ref, edge[0], edge[1]).filter((h) => h.type === type),
      );
      at = hits;
    }
    return hits;
  }
  async queryGraph(
    _trc: Trace,
    watcher: Watcher | null,
    type: string,
    query: string,
    args: Record<string, unknown>,
  ): Promise<QueryEntry[]> {
    const rows = this.source.rowsOf(type);
    const selection = namedSelection(rows.config, query, args);
    const found = this.rows(watcher, type, selection);
    const fields = rows.config.queries?.[query]?.includeFields ?? [];
    return pageOf(found, rows.compareBy(selection.sorts), selection.isReversed === true, null).rows.map(
      (row) => {
        const entry: QueryEntry = { id: row.id, type };
        // A field with several values gives its first one, and an unknown field gives null.
        for (const field of fields) if (field !== 'id') entry[field] = rows.value(row, field);
        return entry;
      },
    );
  }
  async getNodeCachedField(
    _trc: Trace,
    watcher: Watcher | null,
    ref: NodeRef,
    path: string,
  ): Promise<CachedField | null> {
    return this.readCached(watcher, ref, path);
  }

  private rows(
    watcher: Watcher | null,
    type: string,
    selection: Parameters<typeof select>[1],
  ): readonly Row[] {
    const rows = this.source.rowsOf(type);
    const differing = this.source.differing();
    const { found, dependency } = select(rows, selection);
    watcher?.dependOn(dependency);
    if (!differing?.size) return found;
    if (differing.size > 5000) logger.debug(`A query over ${differing.size} changed nodes`);
    const ofType = new Set([...differing].filter((slot) => this.source.space.slots.types[slot] === type));
    // Differing nodes of other types can't alter this list. Those of this type are read from the
    // view, because their shared rows may show another state.
    return ofType.size === 0
      ? found
      : selectElsewhere(rows, selection, ofType, (slot, only) => this.source.rowIn(this.view(), slot, only));
  }
}

/**
 * Makes the watcher depend only on ports that are really read. Otherwise a watcher of a notebook's name would run again
 * for each note that is added to it.
 */
function watched(node: NodeRecord, watcher: Watcher, slot: number): NodeRecord {
  const ports = (dir: 'inputs' | 'outputs') =>
    new Proxy(node[dir], {
      // Reading a port by name records it even if it has no edges. Symbol keys never name a port,
      // so they pass through unrecorded.
      get(target, port) {
        if (typeof port === 'string') watcher.dependOn(dependencyKey.port(slot, dir, port));
        return Reflect.get(target, port) as unknown;
      },
    });
  let inputs: NodeRecord['inputs'] | undefined;
  let outputs: NodeRecord['outputs'] | undefined;
  // Each proxy is made on first access and then kept. Spreading the record runs these getters but
  // reads no port, so it adds no dependency.
  return Object.defineProperties({ ...plainPart(node) } as NodeRecord, {
    inputs: { enumerable: true, configurable: true, get: () => (inputs ??= ports('inputs')) },
    outputs: { enumerable: true, configurable: true, get: () => (outputs ??= ports('outputs')) },
  });
}
function plainPart(node: NodeRecord): Omit<NodeRecord, 'inputs' | 'outputs'> {
  // Fields are named one by one so that `inputs` and `outputs` stay untouched until somebody asks
  // for them. A new plain field must be added here too, or watched records lack it.
  const { id, type, version, label, localChangeTimestamp, owner, syncContexts, NodeFields } = node;
  return { id, type, version, label, localChangeTimestamp, owner, syncContexts, NodeFields };
}
