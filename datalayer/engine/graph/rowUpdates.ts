/** Keeps the rows of lists current: a changed node, those that count it, and those that look values up in it. */
import type { GraphTypes, IndexValues } from './indexValues';
import { type Cell, type Row, sameCell, type TypeRows } from './rows';
import type { Layer } from './view';

/**
 * Brings the shared rows to the state of a view after nodes or edges changed, and returns the
 * dependency keys of the lists affected. `refresh` works in rounds that write through
 * `TypeRows.change`: first the types that look nothing up, then those that do, and last the
 * unchanged nodes whose looked-up values may be outdated. The order matters because later rounds
 * can use values that earlier ones wrote.
 */
export class RowUpdates {
  private readonly graph: GraphTypes;
  private readonly values: IndexValues;

  constructor(graph: GraphTypes, values: IndexValues) {
    this.graph = graph;
    this.values = values;
  }

  /** For nodes in `counted`, only the edge counts are worked out again. */
  refresh(
    view: Layer,
    changed: ReadonlySet<number>,
    counted: ReadonlySet<number>,
    known: ReadonlyMap<number, Row>,
  ): string[] {
    const byType = new Map<string, { slot: number; row: Row | null }[]>();
    const dependents = new Set<number>();
    const put = (slot: number, row: Row | null) => {
      const type = this.graph.space.slots.types[slot]!;
      const list = byType.get(type);
      if (list) list.push({ slot, row });
      else byType.set(type, [{ slot, row }]);
    };
    for (const slot of changed) {
      const rows = this.graph.types.get(this.graph.space.slots.types[slot]!);
      if (!rows) continue;
      const row = this.freshRow(view, rows, slot, known);
      // Must be read before `apply` replaces it, or the comparison below would find no difference.
      const old = rows.get(slot);
      put(slot, row);
      // A name without a field gives index -1, so both cells are undefined and count as equal. A
      // removed row has no cells, so its loss normally counts as a difference.
      const isLookedUp = rows.config.lookups?.some((name) => {
        const at = rows.field(name)?.index ?? -1;
        return !sameCell(old?.cells[at], row?.cells[at]);
      });
      if (isLookedUp)
        for (const lane of view.lanesTo(slot))
          for (const owner of view.owners(slot, lane)) if (!changed.has(owner)) dependents.add(owner);
    }
    for (const slot of counted) {
      const rows = this.graph.types.get(this.graph.space.slots.types[slot]!);
      const row = changed.has(slot) ? undefined : rows?.get(slot);
      if (!row) continue;
      // A copy is needed because `change` compares old cells with new ones and finds the old row's
      // place in the lists by them.
      const cells = [...row.cells];
      this.values.fillDerived(view, slot, cells, rows!.counts);
      put(slot, { slot, id: row.id, cells });
    }
    const keys: string[] = [];
    const apply = () => {
      for (const [type, changes] of byType) keys.push(...this.graph.rowsOf(type).change(changes));
      byType.clear();
    };
    // Rows that others look values up in must be updated before the rows that use those values.
    // Notes use those of notebooks, and tasks those of notes.
    const users = [...byType].filter(([type]) =>
      this.graph.rowsOf(type).fields.some((f) => f.resolver.usesLookups),
    );
    // This also makes `put` start a new list below, instead of appending to the one that the loop
    // is walking through.
    for (const [type] of users) byType.delete(type);
    apply();
    const isUsed = ([type]: (typeof users)[number]) => Boolean(this.graph.rowsOf(type).config.lookups);
    for (const later of [users.filter(isUsed), users.filter((user) => !isUsed(user))]) {
      for (const [, changes] of later)
        for (const { slot, row } of changes) {
          if (row) this.values.fillLookups(view, slot, row.cells as Cell[]);
          put(slot, row);
        }
      apply();
    }
    for (const slot of dependents) {
      const rows = this.graph.types.get(this.graph.space.slots.types[slot]!);
      // Read after the rounds above, so a row that was just recounted keeps its new counts.
      const row = rows?.get(slot);
      if (!row || !rows?.fields.some((f) => f.resolver.usesLookups)) continue;
      const cells = [...row.cells];
      this.values.fillLookups(view, slot, cells);
      put(slot, { slot, id: row.id, cells });
    }
    apply();
    return keys;
  }
  private freshRow(view: Layer, rows: TypeRows, slot: number, known: ReadonlyMap<number, Row>): Row | null {
    const made = known.get(slot);
    // A row made beforehand serves only if the layer holds neither a core nor edges for this slot.
    // Its counts are still worked out again, since they can change through edges held by other
    // nodes.
    if (!made || view.cores.has(slot) || view.ownEdges.has(slot)) return this.values.rowIn(view, slot);
    if (rows.counts.length) this.values.fillDerived(view, slot, made.cells as Cell[], rows.counts);
    return made;
  }
}
