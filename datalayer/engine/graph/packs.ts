/**
 * The rows of the table `cols` a second time, a thousand together and column by column: a start reads them much faster
 * this way. `cols` remains what counts: triggers note in `unpacked2` which packed rows have changed since.
 */
import { safeParse } from '../../../core/json';
import type { SqlDatabase, SqlValue } from '../../../host/types';
import { CLEAR_PACKS, PACK_TABLES } from './layout';
import type { Cell } from './rows';
import { type Edges, NO_EDGES } from './view';

/** A row of the table `cols`. `cells` is null if edges point at the slot but it has no node. */
export type Column = [slot: number, type: string, id: string, edges: Edges, cells: readonly Cell[] | null];
type TakeColumn = (...column: Column) => void;

/** The slots above `from`, up to and with `last`. */
type Range = [from: number, last: number];

const PACK_SIZE = 1000;
const READ_AT_ONCE = 10_000;
const PAGES_AT_ONCE = 8;
const ALL = 'cols';
const FRESH = 'unpacked2 join cols using(slot)';

/** One value for all rows, a list with one for each row, or the offset in the bytes where the numbers of all rows begin. */
type PackedColumn = { readonly all: Cell } | readonly Cell[] | { readonly numbersAt: number };
/** Ids of the same length, written one after the other. `from` is the offset in the bytes where they begin. */
interface JoinedIds {
  readonly from: number;
  readonly length: number;
}
/** Rows of one type with the same number of cells, column by column. A null column is in `Rest`. */
interface Group {
  readonly type: string;
  readonly size: number;
  /** Only the first slot, if the others follow it without a gap. */
  readonly slots: number | readonly number[];
  readonly ids: readonly string[] | JoinedIds;
  readonly cells: readonly (PackedColumn | null)[] | null;
}
/** Numbers and ids are stored as bytes, which needn't be parsed or copied. */
interface Pack {
  readonly groups: readonly Group[];
  readonly byteCount: number;
}
/** The part of a group that the first lists don't need: the edges of each row, and the texts by cell. */
interface Rest {
  readonly edges: readonly Edges[];
  readonly texts: Readonly<Record<number, readonly Cell[]>>;
}

const decoder = new TextDecoder();

/** A value that all rows have in common. */
class Common {
  readonly value: Cell;
  constructor(value: Cell) {
    this.value = value;
  }
}

/** Rows that were packed together, with their values at that time. Some may have changed since. */
export class PackedRows {
  readonly type: string;
  readonly size: number;
  /** Whether these are nodes, and not only slots that edges point at. */
  readonly areNodes: boolean;
  private readonly slots: Group['slots'];
  private readonly ids: Group['ids'];
  private joinedIds: string | undefined;
  private readonly columns: (Common | ArrayLike<Cell> | null)[];
  private readonly bytes: Uint8Array;
  private readonly rest: () => Rest;

  constructor({ type, size, slots, ids, cells }: Group, bytes: Uint8Array, rest: () => Rest) {
    this.type = type;
    this.size = size;
    this.slots = slots;
    this.ids = ids;
    this.areNodes = cells !== null;
    this.bytes = bytes;
    this.rest = rest;
    this.columns = (cells ?? []).map((column) => {
      if (column && 'all' in column) return new Common(column.all);
      if (column && 'numbersAt' in column)
        return new Float64Array(bytes.buffer, bytes.byteOffset + column.numbersAt, size);
      return column;
    });
  }
  get first(): number {
    return this.slotAt(0);
  }
  get last(): number {
    return this.slotAt(this.size - 1);
  }
  slotAt(at: number): number {
    return typeof this.slots === 'number' ? this.slots + at : this.slots[at]!;
  }
  private joined({ from, length }: JoinedIds): string {
    this.joinedIds ??= decoder.decode(this.bytes.subarray(from, from + length * this.size));
    return this.joinedIds;
  }
  idAt(at: number): string {
    const { ids } = this;
    return 'from' in ids ? this.joined(ids).slice(at * ids.length, (at + 1) * ids.length) : ids[at]!;
  }
  idOf(slot: number): string {
    return this.idAt(typeof this.slots === 'number' ? slot - this.slots : this.slots.indexOf(slot));
  }
  /** The slot of the row with this id. */
  find(id: string): number | undefined {
    const { ids } = this;
    let at: number;
    if (!('from' in ids)) at = ids.indexOf(id);
    else {
      if (id.length !== ids.length) return undefined;
      const joined = this.joined(ids);
      at = joined.indexOf(id);
      // A match that begins within another id doesn't count.
      while (at % ids.length > 0) at = joined.indexOf(id, at + 1);
      if (at > 0) at /= ids.length;
    }
    return at < 0 ? undefined : this.slotAt(at);
  }
  /** Sets the value in a list by slots for all rows. */
  mark<T>(list: T[], value: T): void {
    const { first, last, slots } = this;
    if (typeof slots === 'number') list.fill(value, first, last + 1);
    else for (const slot of slots) list[slot] = value;
  }
  get edges(): readonly Edges[] {
    return this.rest().edges;
  }
  get cellCount(): number {
    return this.columns.length;
  }
  cell(index: number, at: number): Cell {
    const column = (this.columns[index] ??= this.rest().texts[index]!);
    return column instanceof Common ? column.value : column[at]!;
  }
  /** Makes this cell undefined in all rows. */
  leaveOut(index: number): void {
    this.columns[index] = new Common(undefined as unknown as Cell);
  }
}
/** Takes over rows that were packed together. The slots in `fresh` have changed since, and are passed separately. */
export type TakePacked = (rows: PackedRows, fresh: ReadonlySet<number>) => void;

function packed(columns: readonly Column[]): { pack: Pack; bytes: Uint8Array; rests: Rest[] } {
  const byKind = new Map<string, Column[]>();
  for (const column of columns) {
    const key = `${column[1]} ${column[4]?.length}`;
    const group = byKind.get(key);
    if (group) group.push(column);
    else byKind.set(key, [column]);
  }
  const groups: Group[] = [];
  const rests: Rest[] = [];
  const numbers: number[] = [];
  for (const rows of byKind.values()) {
    const [, type, , , first] = rows[0]!;
    const texts: Record<number, readonly Cell[]> = {};
    const cells = first?.map((value, at): PackedColumn | null => {
      const values = rows.map((row) => row[4]![at]!);
      if (values.every((other) => other === value)) return { all: value };
      if (values.every((other) => typeof other === 'number')) {
        const numbersAt = numbers.length * Float64Array.BYTES_PER_ELEMENT;
        for (const other of values) numbers.push(other as number);
        return { numbersAt };
      }
      if (!values.some((other) => typeof other === 'string')) return values;
      texts[at] = values;
      return null;
    });
    const slots = rows.map(([slot]) => slot);
    groups.push({
      type,
      size: rows.length,
      slots: slots.at(-1)! - slots[0]! < slots.length ? slots[0]! : slots,
      ids: rows.map(([, , id]) => id),
      cells: cells ?? null,
    });
    rests.push({ edges: rows.map(([, , , edges]) => edges), texts });
  }
  let text = '';
  const idsFrom = numbers.length * Float64Array.BYTES_PER_ELEMENT;
  const joined = groups.map((group) => {
    const ids = group.ids as readonly string[];
    const { length } = ids[0]!;
    // All characters must be single bytes.
    if (!length || !ids.every((id) => id.length === length && /^[ -~]*$/.test(id))) return group;
    const from = idsFrom + text.length;
    text += ids.join('');
    return { ...group, ids: { from, length } };
  });
  const bytes = new Uint8Array(idsFrom + text.length);
  bytes.set(new Uint8Array(Float64Array.from(numbers).buffer));
  bytes.set(new TextEncoder().encode(text), idsFrom);
  return { pack: { groups: joined, byteCount: bytes.length }, bytes, rests };
}

export class RowPacks {
  private readonly db: SqlDatabase;
  private isUnreadable = false;
  /** Reads the rests of packs that haven't been needed yet. */
  private waiting: (() => unknown)[] = [];

  constructor(db: SqlDatabase) {
    this.db = db;
  }

  /** Hands over all rows that are on disk, together or one by one. */
  read(takePacked: TakePacked, take: TakeColumn): void {
    const hasPacks = this.rows("select 1 from sqlite_schema where name = 'pack2'").length > 0;
    if (!hasPacks) return this.readSingly(ALL, -1, Number.MAX_SAFE_INTEGER, take);
    const fresh = new Set(this.rows('select slot from unpacked2').map(([slot]) => slot as number));
    let reached = -1;
    const [[cacheSize]] = this.rows('pragma cache_size') as [[number]];
    // Each page is read once, and new memory for each would take longer than reading it.
    this.db.exec(`pragma cache_size=${PAGES_AT_ONCE}`);
    // Read them one by one. All their texts together would take as much memory as the rows.
    const packs = this.db.prepare('select last, data, bytes from pack2 where last > ? order by last limit 1');
    try {
      for (;;) {
        const row = packs.first([reached]);
        if (!row) break;
        const [last, text, bytes] = row as [number, string, Uint8Array | null];
        const pack = safeParse<Pack>(text);
        const isWhole = pack !== null && bytes !== null && pack.byteCount === bytes.length;
        this.isUnreadable = !isWhole;
        // Use the rows themselves instead.
        if (!isWhole) break;
        const { groups } = pack;
        let read: readonly Rest[] | undefined;
        const rests = () => (read ??= this.rests(last, groups));
        this.waiting.push(rests);
        for (const [i, group] of groups.entries())
          takePacked(new PackedRows(group, bytes, () => rests()[i]!), fresh);
        reached = last;
      }
    } finally {
      packs.finalize();
      this.db.exec(`pragma cache_size=${cacheSize}`);
    }
    if (fresh.size) this.readSingly(FRESH, -1, reached, take);
    this.readSingly(ALL, reached, Number.MAX_SAFE_INTEGER, take);
  }
  private readSingly(source: string, after: number, upTo: number, take: TakeColumn): void {
    for (let from = after; ; ) {
      const columns = this.columns(source, from, upTo, READ_AT_ONCE);
      for (const column of columns) take(...column);
      if (columns.length < READ_AT_ONCE) break;
      from = columns.at(-1)![0];
    }
  }

  private rests(last: number, groups: readonly Group[]): readonly Rest[] {
    const text = this.rows('select data from rest2 where last = ?', last)[0]?.[0] as string | undefined;
    const rests = safeParse<Rest[]>(text);
    if (rests?.length === groups.length) return rests;
    // Use the rows themselves instead.
    this.isUnreadable = true;
    return groups.map(({ slots: first, size, cells }) => {
      const slots = typeof first === 'number' ? Array.from({ length: size }, (_, i) => first + i) : first;
      const own = new Map<number, Column>();
      this.readSingly(ALL, slots[0]! - 1, slots.at(-1)!, (...column) => own.set(column[0], column));
      const textsAt = (at: number) => slots.map((slot) => own.get(slot)?.[4]?.[at] ?? null);
      const texts = (cells ?? []).flatMap((column, at) => (column ? [] : [[at, textsAt(at)] as const]));
      return {
        edges: slots.map((slot) => own.get(slot)?.[3] ?? NO_EDGES),
        texts: Object.fromEntries(texts),
      };
    });
  }
  /**
   * Reads the remaining parts of the packs. Call it before writing to the disk, in the same transaction: once a change is
   * saved, showing it mustn't fail.
   */
  readRests(): void {
    for (const read of this.waiting) read();
    this.waiting = [];
  }

  /**
   * Packs some rows that aren't packed yet, or packs a range again in which many rows have changed. Returns whether there was
   * anything to do.
   */
  pack(size = PACK_SIZE): boolean {
    this.readRests();
    const hasPacked = this.db.transaction(() => {
      this.db.exec(PACK_TABLES);
      if (this.isUnreadable) this.db.exec(CLEAR_PACKS);
      const range = this.outdated(size) ?? this.unpacked(size);
      if (!range) return false;
      const columns = this.columns(ALL, ...range, READ_AT_ONCE);
      const [from, last] = range;
      const { pack, bytes, rests } = packed(columns);
      this.rows('insert or replace into pack2 values(?, ?, ?)', last, JSON.stringify(pack), bytes);
      this.rows('insert or replace into rest2 values(?, ?)', last, JSON.stringify(rests));
      this.rows('delete from unpacked2 where slot > ? and slot <= ?', from, last);
      return true;
    });
    this.isUnreadable = false;
    return hasPacked;
  }
  /** The next range of `size` slots, if there is one: nearly every slot has a row. */
  private unpacked(size: number): Range | undefined {
    const [from, to] = this.rows(
      'select coalesce((select max(last) from pack2), -1), (select max(slot) from cols)',
    )[0] as [number, number | null];
    return to !== null && to - from >= size ? [from, from + size] : undefined;
  }
  /** The range of a pack in which a tenth of the rows are out of date. */
  private outdated(size: number): Range | undefined {
    let from = -1;
    for (const [last] of this.rows('select last from pack2 order by last')) {
      const [count] = this.rows(
        'select count(*) from unpacked2 where slot > ? and slot <= ?',
        from,
        last!,
      )[0]!;
      if ((count as number) * 10 >= size) return [from, last as number];
      from = last as number;
    }
    return undefined;
  }

  /** Reads rows from the table itself, in the order of their slots. */
  private columns(source: string, after: number, upTo: number, limit: number): Column[] {
    // Reading one long text is several times faster than reading as many rows.
    const sql = `select group_concat(v, ',')
      from (select v from ${source} where slot > ? and slot <= ? order by slot limit ?)`;
    const [text] = this.rows(sql, after, upTo, limit)[0]!;
    return text === null ? [] : (JSON.parse(`[${text as string}]`) as Column[]);
  }
  private rows(sql: string, ...params: SqlValue[]): SqlValue[][] {
    const statement = this.db.prepare(sql);
    try {
      return statement.all(params);
    } finally {
      statement.finalize();
    }
  }
}
