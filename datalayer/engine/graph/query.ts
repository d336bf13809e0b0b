/** Filters, sorting and paging of list queries. */
import { InvalidParameterError, MissingParameterError } from '../../../core/errors';
import { isRecord } from '../../../core/immutable';
import type { IndexValue, NodeIndexConfig, SortKey } from '../../contracts/graph';
import { type Compare, type Field, place, type Row, type TypeRows } from './rows';

/**
 * One condition on one field. `passesFilter` looks at `equals` first, then `prefix`, then the
 * bounds, so the first one that is set decides alone.
 */
export interface Filter {
  field: string;
  equals?: IndexValue;
  prefix?: string;
  min?: number;
  max?: number;
}
/**
 * `select` ignores `isReversed`: rows stay in the order of `sorts`, and the direction is passed to
 * `pageOf`.
 */
export interface Selection {
  filters: readonly Filter[];
  sorts: readonly SortKey[];
  isReversed?: boolean;
}
/**
 * Without `pageSize` the page runs to the end of the list. `startKey` names the first row of the
 * page itself, not the one before it.
 */
export interface PageInfo {
  pageSize?: number | null;
  startKey?: string | null;
}
/**
 * `numPriorItems`, the length of `rows` and `numRemainingItems` add up to `count`. A page key is
 * null if nothing lies in that direction.
 */
export interface Page {
  rows: readonly Row[];
  count: number;
  numPriorItems: number;
  numRemainingItems: number;
  nextPageKey: string | null;
  prevPageKey: string | null;
}

/** Nodes and references are indexed by their id, plain values as they are. */
const plain = (value: unknown): IndexValue =>
  isRecord(value) ? (value.id as string) : (value as IndexValue);

/**
 * Starts with the fixed filters and sorting of the query, then lets each declared parameter add a
 * filter or replace the sorting. Arguments that the query doesn't declare are ignored, except
 * `reverseOrder`.
 */
export function namedSelection(
  config: NodeIndexConfig,
  name: string,
  args: Readonly<Record<string, unknown>>,
): Selection {
  const query = config.queries?.[name];
  if (!query) throw new InvalidParameterError(`Unknown query ${name}`);
  const filters: Filter[] = (query.filter ?? []).map(({ field, value }) => ({ field, equals: value }));
  let sorts = query.sort ?? [];
  for (const [param, rule] of Object.entries(query.params ?? {})) {
    const given = args[param];
    if ('sort' in rule) {
      const sort = rule.sort[(given as string | null | undefined) ?? rule.defaultValue];
      if (!sort) throw new InvalidParameterError(`${name} can't be ordered by ${String(given)}`);
      // Replaces the fixed sorting instead of extending it.
      sorts = sort;
    } else if ('range' in rule) {
      // A value that isn't a record counts as missing here. A record without bounds still adds a
      // filter, which then lets only numeric values pass.
      if (isRecord(given)) filters.push({ field: rule.range.field, ...rangeOf(given) });
      else if (!rule.optional) throw new MissingParameterError(`${name} needs ${param}`);
    } else if (given !== undefined && given !== null)
      filters.push({ field: rule.match.field, equals: plain(given) });
    else if (rule.defaultValue !== undefined)
      filters.push({ field: rule.match.field, equals: rule.defaultValue });
    else if (!rule.optional) throw new MissingParameterError(`${name} needs ${param}`);
  }
  return { filters, sorts, isReversed: args.reverseOrder === true };
}

/**
 * Accepts a bare number or a record such as `{ int: 5 }`; null means that there is no bound.
 */
const bound = (value: unknown): number | undefined =>
  isRecord(value) ? (value.int as number | undefined) : ((value as number | null) ?? undefined);
function rangeOf(given: Record<string, unknown>): { min?: number; max?: number } {
  const min = bound(given.min);
  const max = bound(given.max);
  return { ...(min !== undefined && { min }), ...(max !== undefined && { max }) };
}

/** Reads a filter as documents pass it to list queries. */
export function listFilter(given: Record<string, unknown>): Filter {
  const field = given.field as string;
  if (isRecord(given.match)) {
    const value = Object.values(given.match).find((v) => v !== undefined && v !== null);
    // If `match` holds no value, this asks for null: `equals: null` is a condition of its own,
    // while undefined means none.
    return { field, equals: (isRecord(value) ? value.id : (value ?? null)) as IndexValue };
  }
  if (typeof given.prefix === 'string') return { field, prefix: given.prefix };
  return { field, ...rangeOf(given) };
}

const passes = (rows: TypeRows, row: Row, filter: Filter): boolean =>
  passesFilter(rows.values(row, filter.field), filter);
/**
 * A row can have several values for a field, and one that fits is enough. A row without values
 * fails whatever the filter is. Both bounds are inclusive, and prefixes ignore case.
 */
export const passesFilter = (values: readonly IndexValue[], filter: Filter): boolean =>
  values.some((value) => {
    if (filter.equals !== undefined) return value === filter.equals;
    if (filter.prefix !== undefined)
      return typeof value === 'string' && value.toLowerCase().startsWith(filter.prefix.toLowerCase());
    if (typeof value !== 'number') return false;
    return (
      (filter.min === undefined || value >= filter.min) && (filter.max === undefined || value <= filter.max)
    );
  });

/** The matching rows of both layers together, sorted. A watcher must depend on `dependency`. */
export function select(
  rows: TypeRows,
  selection: Selection,
): { found: readonly Row[]; compare: Compare; dependency: string } {
  const match: { field: Field; value: IndexValue }[] = [];
  const rest: Filter[] = [];
  for (const filter of selection.filters) {
    const field = rows.field(filter.field);
    if (!field) throw new InvalidParameterError(`${rows.type} has no index value ${filter.field}`);
    // The lookup gets one value per field. With two equalities on the same field, the second is
    // tested row by row, so a row must have both values.
    const isTwice = match.some((m) => m.field === field);
    if (filter.equals !== undefined && !isTwice) match.push({ field, value: filter.equals });
    else rest.push(filter);
  }
  const { rows: all, compare, dependency } = rows.select(match, selection.sorts);
  const found = rest.length ? all.filter((row) => rest.every((filter) => passes(rows, row, filter))) : all;
  return { found, compare, dependency };
}

/**
 * Like `select`, for another state of the graph. Few nodes differ in it, so only their rows are worked out anew; the
 * others come from the orders that are kept current.
 */
export function selectElsewhere(
  rows: TypeRows,
  selection: Selection,
  differing: ReadonlySet<number>,
  rowOf: (slot: number, only?: ReadonlySet<string>) => Row | null,
): readonly Row[] {
  // Take slots 3, 5 and 8 as found, with 5 and 9 differing: 3 and 8 are kept, while 5 and 9 are
  // tested with their other values and may join.
  const { found, compare } = select(rows, selection);
  const kept = found.filter((row) => !differing.has(row.slot));
  const own: Row[] = [];
  const asked = new Set(selection.filters.map(({ field }) => field));
  for (const slot of differing) {
    // Most nodes don't pass, so only the filtered fields are worked out at first.
    const probe = rowOf(slot, asked);
    // The probe has just the filtered fields, so a row that passes is worked out again in full for
    // sorting and for the caller.
    if (probe && selection.filters.every((filter) => passes(rows, probe, filter))) own.push(rowOf(slot)!);
  }
  // Leaving rows out doesn't disturb their order, so sorting is needed only if some were added.
  return own.length ? [...kept, ...own].sort(compare) : kept;
}

/**
 * `btoa` rejects characters above 255, so the text is turned into UTF-8 bytes first, and each byte
 * becomes one character.
 */
const base64 = (text: string) => btoa(String.fromCharCode(...new TextEncoder().encode(text)));
const unbase64 = (text: string) =>
  new TextDecoder().decode(Uint8Array.from(atob(text), (c) => c.charCodeAt(0)));

/** Names a place by the row's values instead of its number, so that it stays valid when rows come and go. */
const pageKey = (row: Row): string => base64(JSON.stringify([row.id, row.cells]));
function placeOfKey(found: readonly Row[], compare: Compare, key: string): number {
  let row: Row;
  try {
    const [id, cells] = JSON.parse(unbase64(key)) as [string, Row['cells']];
    // The key's row needn't exist any more. It gets slot -1, which belongs to no real row, and is
    // placed by its values.
    row = { slot: -1, id, cells };
  } catch {
    throw new InvalidParameterError('Unreadable page key');
  }
  return place(found, row, compare);
}

/**
 * `start` and `end` count in the order shown, while `found` stays in its natural order. Reversal
 * is therefore worked out by index, without turning the whole list around.
 */
export function pageOf(
  found: readonly Row[],
  compare: Compare,
  isReversed: boolean,
  page: PageInfo | null | undefined,
): Page {
  const count = found.length;
  const at = (i: number) => found[isReversed ? count - 1 - i : i]!;
  const size = Math.min(count, Math.max(0, page?.pageSize ?? count));
  let start = 0;
  if (page?.startKey) {
    const natural = placeOfKey(found, compare, page.startKey);
    // With 10 rows, natural place 7 is shown at 9 - 7 = 2. A place past the last row is first
    // pulled back to it, and an empty list gives 0.
    start = isReversed ? Math.max(0, count - 1 - Math.min(natural, count - 1)) : natural;
  }
  const end = Math.min(count, start + size);
  let rows: readonly Row[];
  // With 10 rows, `start` 2 and `end` 5, this cuts natural places 5 to 7 and turns them into 7, 6,
  // 5.
  if (isReversed) rows = found.slice(count - end, count - start).reverse();
  else rows = start === 0 && end === count ? found : found.slice(start, end);
  // The next key names the row just after this page. The previous one goes back a page, at least
  // one row even if the size is 0, and stops at the first row: from `start` 2 with size 3 it names
  // row 0, so those pages overlap.
  return {
    rows,
    count,
    numPriorItems: start,
    numRemainingItems: count - end,
    nextPageKey: end < count ? pageKey(at(end)) : null,
    prevPageKey: start > 0 ? pageKey(at(Math.max(0, start - Math.max(1, size)))) : null,
  };
}
