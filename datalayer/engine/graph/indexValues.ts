/** Works out the values by which lists are sorted and filtered. Some of a node's values come from other nodes or edges. */
import type { IndexResolver, IndexValue, NodeRecord, NodeRef } from '../../contracts/graph';
import { nodeRecord, type Space } from './nodes';
import type { Cell, Row, TypeRows } from './rows';
import type { Lane } from './slots';
import type { Edges, View } from './view';

export interface GraphTypes {
  space: Space;
  types: ReadonlyMap<string, TypeRows>;
  rowsOf(type: string): TypeRows;
  /** Whether the rows of other nodes hold their values in this view. */
  isCurrent(view: View): boolean;
}

/**
 * Cells stand in the order of the type's `fields`, and `index` is a position in that order. A
 * value that is left out therefore becomes null instead of being dropped.
 */
export class IndexValues {
  private readonly graph: GraphTypes;

  constructor(graph: GraphTypes) {
    this.graph = graph;
  }

  /** Edge counts and values from other nodes aren't kept on disk: they change without the node itself. */
  fillDerived(view: View, slot: number, cells: Cell[], derived: TypeRows['fields']): void {
    // Built at most once per call, and not at all if edge counts and `via` cover the fields.
    let node: NodeRecord | undefined;
    for (const { index, resolver } of derived)
      if (resolver.edgeCount) cells[index] = this.edgeCount(view, slot, resolver.edgeCount);
      else if (resolver.via) cells[index] = this.valueVia(view, slot, resolver.via);
      else {
        // `BLANK` is spread last, so its values win. A resolver that runs here can use edges and
        // lookups, but finds no fields, label or timestamp of the node.
        node ??= nodeRecord(this.graph.space, view, slot, { ...this.graph.space.slots.ref(slot), ...BLANK });
        cells[index] = cell(resolver.resolver(node, this.lookups(view)));
      }
  }
  /**
   * Looks at the edges that the node itself owns, a flat list of lane index and peer slot in
   * turns. With edges [3, 10, 5, 11, 3, 12] and lane 3 matching, the result is the id of slot 10,
   * or with `isMany` the ids of slots 10 and 12. Without a match it is null, or an empty list with
   * `isMany`.
   */
  endsOf(view: View, slot: number, { direction, port, isMany }: NonNullable<IndexResolver['ends']>): Cell {
    const { lanes, slots } = this.graph.space;
    const edges = view.edges(slot);
    const found: IndexValue[] = [];
    for (let i = 0; i < edges.length; i += 2) {
      const lane = lanes.all[edges[i]!]!;
      if (lane.port !== port || lane.dir !== direction) continue;
      const end = slots.idOf(edges[i + 1]!);
      if (!isMany) return end;
      found.push(end);
    }
    return isMany ? cell(found) : null;
  }
  /** Leaves out the values that a start can work out from edges and other nodes. */
  cellsForDisk(row: Row): readonly Cell[] {
    // A copy, because the row in memory must keep the values that are blanked here.
    const cells = [...row.cells];
    for (const { index, resolver } of this.graph.rowsOf(this.graph.space.slots.types[row.slot]!).fields)
      if (resolver.ends || resolver.edgeCount || resolver.usesLookups) cells[index] = null;
    return cells;
  }
  /**
   * Counts edges that other nodes own and that end here. Several lanes can lead to one port, so
   * their counts are added: lanes with 3 and 2 owners give 5.
   */
  private edgeCount(view: View, slot: number, at: { direction: 'inputs' | 'outputs'; port: string }): number {
    let count = 0;
    for (const lane of this.graph.space.lanes.endingAt(at.direction, at.port))
      count += view.ownerCount(slot, lane.index);
    return count;
  }
  private valueVia(
    view: View,
    slot: number,
    { direction, port, own, from, lookup }: NonNullable<IndexResolver['via']>,
  ): IndexValue {
    const edges = view.edges(slot);
    for (let i = 0; i < edges.length; i += 2) {
      const lane = this.graph.space.lanes.all[edges[i]!]!;
      if (lane.port !== port || lane.dir !== direction) continue;
      const peer = edges[i + 1]!;
      const type = this.graph.space.slots.types[peer];
      // The first edge at the port decides, and later ones aren't looked at. A peer of type `own`
      // gives its id, one of type `from` gives the value named `lookup` in its row, and another
      // type gives null.
      if (type === own) return this.graph.space.slots.idOf(peer);
      return type === from ? this.lookup(view, type, peer, lookup) : null;
    }
    return null;
  }
  private lookup(view: View, type: string, slot: number, name: string): IndexValue {
    const rows = this.graph.rowsOf(type);
    const isCurrent = this.graph.isCurrent(view);
    // Where the kept rows don't fit the view, the peer's whole row is worked out anew. That runs
    // the peer's own lookups too, so lookups must not lead back to the node they started from.
    const row = isCurrent ? rows.peek(slot) : this.rowIn(view, slot);
    return row ? rows.value(row, name) : null;
  }
  private lookups(view: View) {
    return {
      lookup: ({ type, id }: NodeRef, name: string): IndexValue => {
        const slot = this.graph.space.slots.find(type, id);
        return slot === undefined ? null : this.lookup(view, type, slot, name);
      },
    };
  }
  /** The index values of a node in `view`. With `isForDisk`, without those that `fillDerived` works out. */
  rowIn(view: View, slot: number, isForDisk = false, only?: ReadonlySet<string>): Row | null {
    const core = view.core(slot);
    const rows = core && this.graph.types.get(core.type);
    // Null both for a slot without a node in this view and for a type that has no rows.
    if (!rows) return null;
    const node = nodeRecord(this.graph.space, view, slot, core);
    const lookups = this.lookups(view);
    const cells = rows.fields.map(({ resolver, name }) =>
      (isForDisk && (resolver.edgeCount || resolver.usesLookups)) || (only && !only.has(name))
        ? null
        : resolver.edgeCount
          ? this.edgeCount(view, slot, resolver.edgeCount)
          : resolver.via
            ? this.valueVia(view, slot, resolver.via)
            : resolver.ends
              ? this.endsOf(view, slot, resolver.ends)
              : cell(resolver.resolver(node, lookups)),
    );
    return { slot, id: core.id, cells };
  }

  /**
   * Tells whether an edge on this lane changes an indexed count of the peer. A lane without a peer
   * port doesn't match, since a missing `edgeCount` gives undefined, not null.
   */
  isCounted(peer: number, { peerPort }: Lane): boolean {
    const rows = this.graph.types.get(this.graph.space.slots.types[peer]!);
    return rows?.fields.some((f) => f.resolver.edgeCount?.port === peerPort) ?? false;
  }

  /**
   * Collects the peers whose counts these edges affect. As a set, it holds a peer once even if
   * several edges lead to it.
   */
  addCounted(edges: Edges, counted: Set<number>): void {
    for (let i = 0; i < edges.length; i += 2)
      if (this.isCounted(edges[i + 1]!, this.graph.space.lanes.all[edges[i]!]!)) counted.add(edges[i + 1]!);
  }
  /**
   * Renews in place the cells that depend on lookups and leaves the others as they are. The node's
   * type must have rows.
   */
  fillLookups(view: View, slot: number, cells: Cell[]): void {
    const fields = this.graph.types
      .get(this.graph.space.slots.types[slot]!)!
      .fields.filter((f) => f.resolver.usesLookups);
    this.fillDerived(view, slot, cells, fields);
  }
}

/**
 * Shared by the records made in `fillDerived`. `nodeRecord` copies `syncContexts` but passes on
 * the same `NodeFields` object, so nobody may write to it.
 */
const BLANK = {
  version: 0,
  label: '',
  localChangeTimestamp: 0,
  owner: 0,
  syncContexts: [] as string[],
  NodeFields: {},
};
/**
 * A single value is stored bare: ['x'] becomes 'x', while an empty list and ['x', 'y'] stay lists.
 */
const cell = (values: readonly IndexValue[]): Cell => (values.length === 1 ? values[0]! : values);
