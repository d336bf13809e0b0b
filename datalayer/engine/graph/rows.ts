/**
 * The index values of all nodes of one type, and the sorted lists (`Order`) that queries have asked for. An order is
 * built on first use and kept current from then on, so pages, positions and counts need no search.
 */
import type { IndexResolver, IndexValue, NodeIndexConfig, SortKey } from '../../contracts/graph';
import { dependencyKey } from './dependencies';
import type { PackedRows } from './packs';

/** One value, or a list of them for a node that is found under several. */
export type Cell = IndexValue | readonly IndexValue[];
export interface Row {
  readonly slot: number;
  readonly id: string;
  readonly cells: readonly Cell[];
}
/** A row as it was packed with others. Its cells are put together when they are first asked for. */
class PackedRow implements Row {
  readonly slot: number;
  private readonly at: number;
  private readonly together: PackedRows;
  private own: readonly Cell[] | undefined;
  constructor(slot: number, at: number, together: PackedRows) {
    this.slot = slot;
    this.at = at;
    this.together = together;
  }
  get id(): string {
    return this.together.idAt(this.at);
  }
  get cells(): readonly Cell[] {
    this.own ??= Array.from({ length: this.together.cellCount }, (_, i) => this.together.cell(i, this.at));
    return this.own;
  }
  cell(index: number): Cell {
    return this.own ? this.own[index]! : this.together.cell(index, this.at);
  }
}
const cellAt = (row: Row, index: number): Cell | undefined =>
  row instanceof PackedRow ? row.cell(index) : row.cells[index];

export interface Field {
  readonly name: string;
  readonly index: number;
  readonly resolver: IndexResolver;
}
export type Compare = (a: Row, b: Row) => number;

const first = (cell: Cell | undefined): IndexValue =>
  typeof cell === 'object' && cell !== null ? (cell[0] ?? null) : (cell ?? null);
const all = (cell: Cell | undefined): readonly IndexValue[] =>
  typeof cell === 'object' && cell !== null ? (cell as readonly IndexValue[]) : [cell ?? null];
export const sameCell = (a: Cell | undefined, b: Cell | undefined): boolean => {
  if (a === b) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null || !a || !b) return false;
  return a.length === b.length && a.every((value, i) => value === b[i]);
};
const valueKey = (value: IndexValue): string => `${typeof value}:${value}`;

/** Creating a collator takes milliseconds, so all types share one per locale. */
const collators = new Map<string | undefined, Intl.Collator>();
function collatorFor(locale: string | undefined): Intl.Collator {
  let collator = collators.get(locale);
  if (!collator) collators.set(locale, (collator = newCollator(locale)));
  return collator;
}
/** Accounts name their language in ways that platforms refuse, such as pt_PT. None of them may keep an account from opening. */
function newCollator(locale: string | undefined): Intl.Collator {
  const options = { numeric: true };
  try {
    return new Intl.Collator(locale?.replaceAll('_', '-'), options);
  } catch {
    return new Intl.Collator(undefined, options);
  }
}

class Order {
  readonly match: readonly Field[];
  readonly compare: Compare;
  private readonly groups = new Map<string, Row[]>();
  /** Groups that aren't sorted yet, because they haven't been read. */
  private readonly loose = new Set<string>();

  constructor(match: readonly Field[], compare: Compare) {
    this.match = match;
    this.compare = compare;
  }
  keysOf(row: Row): string[] {
    return groupKeys(this.match, row);
  }
  group(key: string): readonly Row[] {
    const group = this.groups.get(key);
    if (group && this.loose.delete(key)) group.sort(this.compare);
    return group ?? NONE;
  }
  add(row: Row): void {
    for (const key of this.keysOf(row)) {
      const group = this.groups.get(key);
      if (group && this.loose.has(key)) group.push(row);
      else if (group) group.splice(place(group, row, this.compare), 0, row);
      else this.groups.set(key, [row]);
    }
  }
  remove(row: Row): void {
    for (const key of this.keysOf(row)) {
      const group = this.groups.get(key);
      if (!group) continue;
      const at = this.loose.has(key)
        ? group.findIndex(({ slot }) => slot === row.slot)
        : place(group, row, this.compare);
      if (group[at]?.slot === row.slot) group.splice(at, 1);
      if (group.length === 0) this.drop(key);
    }
  }
  private drop(key: string): void {
    this.groups.delete(key);
    this.loose.delete(key);
  }
  /** Does `remove` and `add` for many rows with one pass over each group, instead of a search and a shift per row. */
  exchange(gone: readonly Row[], come: readonly Row[]): void {
    const removals = new Map<string, Set<number>>();
    const additions = new Map<string, Row[]>();
    for (const row of gone)
      for (const key of this.keysOf(row)) {
        const slots = removals.get(key);
        if (slots) slots.add(row.slot);
        else removals.set(key, new Set([row.slot]));
      }
    for (const row of come)
      for (const key of this.keysOf(row)) {
        const rows = additions.get(key);
        if (rows) rows.push(row);
        else additions.set(key, [row]);
      }
    for (const key of new Set([...removals.keys(), ...additions.keys()])) {
      const old = this.groups.get(key) ?? [];
      const out = removals.get(key);
      const add = additions.get(key) ?? [];
      if (this.loose.has(key)) {
        const rest = out ? old.filter((row) => !out.has(row.slot)) : old;
        for (const row of add) rest.push(row);
        if (rest.length) this.groups.set(key, rest);
        else this.drop(key);
        continue;
      }
      add.sort(this.compare);
      const next: Row[] = [];
      let at = 0;
      for (const row of old) {
        if (out?.has(row.slot)) continue;
        while (at < add.length && this.compare(add[at]!, row) < 0) next.push(add[at++]!);
        next.push(row);
      }
      while (at < add.length) next.push(add[at++]!);
      if (next.length) this.groups.set(key, next);
      else this.drop(key);
    }
  }
  build(rows: Iterable<Row>): void {
    // Most lists match one plain value that many rows share, so its key is built only once.
    const [only] = this.match;
    const known = new Map<Cell | undefined, Row[]>();
    for (const row of rows) {
      const value = this.match.length === 1 ? cellAt(row, only!.index) : undefined;
      const together = known.get(value);
      if (together) {
        together.push(row);
        continue;
      }
      for (const key of this.keysOf(row)) {
        const group = this.groups.get(key) ?? [];
        group.push(row);
        this.groups.set(key, group);
        if (value !== undefined && typeof value !== 'object') known.set(value, group);
      }
    }
    for (const key of this.groups.keys()) this.loose.add(key);
  }
}

/** The index at which the row stands or would be inserted. */
export function place(rows: readonly Row[], row: Row, compare: Compare): number {
  let low = 0;
  let high = rows.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (compare(rows[middle]!, row) < 0) low = middle + 1;
    else high = middle;
  }
  return low;
}

function groupKeys(match: readonly Field[], row: Row): string[] {
  let keys = [''];
  for (const field of match) {
    const values = all(cellAt(row, field.index));
    if (values.length === 1) {
      const part = valueKey(values[0]!);
      keys = keys.map((key) => `${key}|${part}`);
    } else {
      const parts = [...new Set(values.map(valueKey))];
      keys = keys.flatMap((key) => parts.map((part) => `${key}|${part}`));
    }
  }
  return keys;
}

const NONE: readonly Row[] = [];

interface Later {
  readonly fields: readonly Field[];
  readonly fill: (row: Row) => void;
}
function fillIn(row: Row, { fields, fill }: Later): void {
  if (cellAt(row, fields[0]!.index) === undefined) fill(row);
}

export class TypeRows {
  readonly type: string;
  readonly fields: readonly Field[];
  /** The fields that count the edges ending at a port. */
  readonly counts: readonly Field[];
  readonly config: NodeIndexConfig;
  private readonly byName: Map<string, Field>;
  private readonly bySlot = new Map<number, Row>();
  /** Rows from disk that aren't in `bySlot` yet, since the first lists need none by its slot. */
  private loaded: Row[] = [];
  private readonly orders = new Map<string, Order>();
  /** The combinations of fields that queries have matched by. `change` returns dependency keys for each. */
  private readonly watchedMatches = new Map<string, readonly Field[]>();
  private locale: string | undefined;
  /** Values that aren't kept on disk. They are worked out when a row is first read, so that the start doesn't wait for it. */
  private later: Later[] = [];

  constructor(type: string, config: NodeIndexConfig, locale: string | undefined) {
    this.type = type;
    this.config = config;
    this.fields = Object.entries(config.indexResolvers).map(([name, resolver], index) => ({
      name,
      index,
      resolver,
    }));
    this.counts = this.fields.filter(({ resolver }) => resolver.edgeCount);
    this.byName = new Map(this.fields.map((field) => [field.name, field]));
    this.locale = locale;
  }

  private get collator(): Intl.Collator {
    return collatorFor(this.locale);
  }
  setLocale(locale: string | undefined): void {
    if (this.collator.resolvedOptions().locale === collatorFor(locale).resolvedOptions().locale) return;
    this.locale = locale;
    this.orders.clear();
  }
  /** Compares texts as the lists of this type do. */
  compareText = (a: string, b: string): number => this.collator.compare(a, b);
  field(name: string): Field | undefined {
    return this.byName.get(name);
  }
  get(slot: number): Row | undefined {
    return this.complete(this.rows.get(slot));
  }
  /** A row whose cells may be incomplete, for `value`. */
  peek(slot: number): Row | undefined {
    return this.rows.get(slot);
  }
  get size(): number {
    return this.rows.size;
  }
  private get rows(): Map<number, Row> {
    if (this.loaded.length) {
      for (const row of this.loaded) this.bySlot.set(row.slot, row);
      this.loaded = [];
    }
    return this.bySlot;
  }
  allRows(): Iterable<Row> {
    return this.bySlot.size ? this.rows.values() : this.loaded;
  }

  /** Leaves these fields of the rows that are loaded next empty. `fill` works them out when they are needed. */
  fillLater(fields: readonly Field[], fill: (row: Row) => void): void {
    if (fields.length) this.later.push({ fields, fill });
  }
  private leaveOut({ cells }: Row): void {
    for (const { fields } of this.later) (cells as (Cell | undefined)[])[fields[0]!.index] = undefined;
  }
  /** Adds a row from disk, before any order is built. */
  load(row: Row): void {
    this.leaveOut(row);
    this.loaded.push(row);
  }
  /** Replaces a row that was loaded. */
  reload(row: Row): void {
    this.leaveOut(row);
    this.rows.set(row.slot, row);
  }
  loadPacked(packed: PackedRows, fresh: ReadonlySet<number>): void {
    for (const { fields } of this.later) packed.leaveOut(fields[0]!.index);
    for (let at = 0; at < packed.size; at++) {
      const slot = packed.slotAt(at);
      if (!fresh.has(slot)) this.loaded.push(new PackedRow(slot, at, packed));
    }
  }
  private complete<R extends Row | undefined>(row: R): R {
    if (row) for (const later of this.later) fillIn(row, later);
    return row;
  }
  /** Works out these fields in all rows, and stops after each thousand. */
  *completing(wanted: readonly string[]): Generator<void> {
    for (const later of this.later.filter(({ fields }) => fields.some(({ name }) => wanted.includes(name)))) {
      let count = 0;
      for (const row of this.rows.values()) {
        fillIn(row, later);
        if (++count % 1000 === 0) yield;
      }
      this.later = this.later.filter((other) => other !== later);
    }
  }
  completeAll(wanted: readonly string[]): void {
    for (const _ of this.completing(wanted));
  }
  clear(): void {
    this.rows.clear();
    this.orders.clear();
  }

  /** Replaces rows and returns the dependency keys of all lists that change with them. */
  change(changes: readonly { slot: number; row: Row | null }[]): string[] {
    const gone: Row[] = [];
    const come: Row[] = [];
    for (const { slot, row } of changes) {
      const old = row ? this.get(slot) : this.rows.get(slot);
      if (old && row && old.cells.every((cell, i) => sameCell(cell, row.cells[i]))) continue;
      if (old) gone.push(old);
      if (row) {
        come.push(row);
        this.rows.set(slot, row);
      } else this.rows.delete(slot);
    }
    if (gone.length === 0 && come.length === 0) return [];
    for (const order of this.orders.values())
      if (gone.length + come.length > 16) order.exchange(gone, come);
      else {
        for (const row of gone) order.remove(row);
        for (const row of come) order.add(row);
      }
    const keys = new Set<string>();
    for (const [fields, match] of this.watchedMatches)
      for (const row of gone.concat(come))
        for (const values of groupKeys(match, row)) keys.add(dependencyKey.rows(this.type, fields, values));
    return [...keys];
  }

  compareBy(sorts: readonly SortKey[]): Compare {
    let collator: Intl.Collator | undefined;
    const steps = sorts.flatMap(({ field, order }) => {
      const found = this.byName.get(field);
      return found
        ? [{ at: found.index, sign: order === 'DESC' ? -1 : 1, isRank: found.resolver.isRank }]
        : [];
    });
    return (a, b) => {
      for (const { at, sign, isRank } of steps) {
        const x = first(cellAt(a, at));
        const y = first(cellAt(b, at));
        if (x === y) continue;
        if (x === null) return -sign;
        if (y === null) return sign;
        const difference =
          typeof x === 'string' && typeof y === 'string'
            ? isRank
              ? x < y
                ? -1
                : 1
              : (collator ??= this.collator).compare(x, y)
            : x < y
              ? -1
              : 1;
        if (difference) return difference * sign;
      }
      return a.id < b.id ? -1 : a.id > b.id ? 1 : 0;
    };
  }

  /** All rows with these values, sorted. The array belongs to the store: don't change it. */
  select(
    match: readonly { field: Field; value: IndexValue }[],
    sorts: readonly SortKey[],
  ): { rows: readonly Row[]; compare: Compare; dependency: string } {
    const sorted = [...match].sort((a, b) => a.field.index - b.field.index);
    const fields = sorted.map(({ field }) => field.name).join(',');
    const values = sorted.map(({ value }) => `|${valueKey(value)}`).join('');
    const key = `${fields}/${sorts.map((s) => `${s.order === 'DESC' ? '-' : ''}${s.field}`).join(',')}`;
    let order = this.orders.get(key);
    if (!order) {
      this.completeAll([...sorted.map(({ field }) => field.name), ...sorts.map(({ field }) => field)]);
      order = new Order(
        sorted.map(({ field }) => field),
        this.compareBy(sorts),
      );
      order.build(this.allRows());
      this.orders.set(key, order);
      this.watchedMatches.set(fields, order.match);
    }
    return {
      rows: order.group(values),
      compare: order.compare,
      dependency: dependencyKey.rows(this.type, fields, values),
    };
  }

  value(row: Row, name: string): IndexValue {
    const field = this.byName.get(name);
    return field ? first(this.cellOf(row, field)) : null;
  }
  values(row: Row, name: string): readonly IndexValue[] {
    const field = this.byName.get(name);
    return field ? all(this.cellOf(row, field)) : [];
  }
  /** What stands in the row already costs no other value. */
  private cellOf(row: Row, field: Field): Cell | undefined {
    for (const later of this.later) if (later.fields.includes(field)) fillIn(row, later);
    return cellAt(row, field.index);
  }
}
