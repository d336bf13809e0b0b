/**
 * The rows of the table `cols` a second time, a thousand together and column by column: a start reads them much faster
 * this way. `cols` remains what counts: triggers note in `unpacked` which packed rows have changed since.
 */
import { safeParse } from '../../../core/json';
import type { SqlDatabase, SqlValue } from '../../../host/types';
import { CLEAR_PACKS, PACK_TABLES } from './layout';
import type { Cell } from './rows';
import { type Edges, NO_EDGES } from './view';

/** A row of the table `cols`. `cells` is null if edges point at the slot but it has no node. */
export type Column = [slot: number, type: string, id: string, edges: Edges, cells: readonly Cell[] | null];
export type TakeColumn = (...column: Column) => void;

/** The slots above `from`, up to and with `last`. */
type Range = [from: number, last: number];

const PACK_SIZE = 1000;
const READ_AT_ONCE = 10_000;
const ALL = 'cols';
const FRESH = 'unpacked join cols using(slot)';

/** The value that all rows have, or one for each row. */
type PackedColumn = { readonly all: Cell } | readonly Cell[];
/** Rows of one type with equally many cells, column by column. Null stands for a column that is among the `Rest`. */
interface Group {
  readonly type: string;
  readonly slots: readonly number[];
  readonly ids: readonly string[];
  readonly cells: readonly (PackedColumn | null)[] | null;
}
/** What the first lists don't need of a group: the edges of each row, and texts by cell. */
interface Rest {
  readonly edges: readonly Edges[];
  readonly texts: Readonly<Record<number, PackedColumn>>;
}

/** Rows that were packed together, without those that have changed since. */
export class PackedRows {
  readonly type: string;
  readonly slots: readonly number[];
  readonly ids: readonly string[];
  /** Whether these are nodes, and not only slots that edges point at. */
  readonly areNodes: boolean;
  private readonly columns: (PackedColumn | null)[];
  private readonly rest: () => Rest;

  constructor({ type, slots, ids, cells }: Group, rest: () => Rest) {
    this.type = type;
    this.slots = slots;
    this.ids = ids;
    this.areNodes = cells !== null;
    this.columns = cells ? [...cells] : [];
    this.rest = rest;
  }
  get edges(): readonly Edges[] {
    return this.rest().edges;
  }
  get cellCount(): number {
    return this.columns.length;
  }
  cell(index: number, at: number): Cell {
    const column = (this.columns[index] ??= this.rest().texts[index]!);
    return 'all' in column ? column.all : column[at]!;
  }
  /** Makes this cell undefined in all rows. */
  leaveOut(index: number): void {
    this.columns[index] = { all: undefined as unknown as Cell };
  }
}
/** Takes rows that were packed together. Those whose slots are in `fresh` have changed since, and come again. */
export type TakePacked = (rows: PackedRows, fresh: ReadonlySet<number>) => void;

function packed(columns: readonly Column[]): { groups: Group[]; rests: Rest[] } {
  const byKind = new Map<string, Column[]>();
  for (const column of columns) {
    const key = `${column[1]} ${column[4]?.length}`;
    const group = byKind.get(key);
    if (group) group.push(column);
    else byKind.set(key, [column]);
  }
  const groups: Group[] = [];
  const rests: Rest[] = [];
  for (const rows of byKind.values()) {
    const [, type, , , first] = rows[0]!;
    const texts: Record<number, PackedColumn> = {};
    const cells = first?.map((value, at) => {
      const values = rows.map((row) => row[4]![at]!);
      if (values.every((other) => other === value)) return { all: value };
      if (!values.some((other) => typeof other === 'string')) return values;
      texts[at] = values;
      return null;
    });
    groups.push({
      type,
      slots: rows.map(([slot]) => slot),
      ids: rows.map(([, , id]) => id),
      cells: cells ?? null,
    });
    rests.push({ edges: rows.map(([, , , edges]) => edges), texts });
  }
  return { groups, rests };
}

export class RowPacks {
  private readonly db: SqlDatabase;
  private isUnreadable = false;
  /** Reads the rests of packs that nobody has needed yet. */
  private waiting: (() => unknown)[] = [];

  constructor(db: SqlDatabase) {
    this.db = db;
  }

  /** Hands over all rows that are on disk, together or one by one. */
  read(takePacked: TakePacked, take: TakeColumn): void {
    const hasPacks = this.rows("select 1 from sqlite_schema where name = 'pack'").length > 0;
    if (!hasPacks) return this.readSingly(ALL, -1, Number.MAX_SAFE_INTEGER, take);
    const fresh = new Set(this.rows('select slot from unpacked').map(([slot]) => slot as number));
    let reached = -1;
    // One after the other: their texts together would take as much memory as the rows.
    const pack = this.db.prepare('select last, data from pack where last > ? order by last limit 1');
    try {
      for (;;) {
        const row = pack.first([reached]);
        if (!row) break;
        const groups = safeParse<Group[]>(row[1] as string);
        this.isUnreadable = !groups;
        // The rows themselves are still there.
        if (!groups) break;
        const last = row[0] as number;
        let read: readonly Rest[] | undefined;
        const rests = () => (read ??= this.rests(last, groups));
        this.waiting.push(rests);
        for (const [i, group] of groups.entries())
          takePacked(new PackedRows(group, () => rests()[i]!), fresh);
        reached = last;
      }
    } finally {
      pack.finalize();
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
    const text = this.rows('select data from pack_rest where last = ?', last)[0]?.[0] as string | undefined;
    const rests = safeParse<Rest[]>(text);
    if (rests?.length === groups.length) return rests;
    // The rows themselves are still there.
    this.isUnreadable = true;
    return groups.map(({ slots, cells }) => {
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
  /** Reads what is left of the packs. Call it before they change. */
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
      const { groups, rests } = packed(columns);
      this.rows('insert or replace into pack values(?, ?)', last, JSON.stringify(groups));
      this.rows('insert or replace into pack_rest values(?, ?)', last, JSON.stringify(rests));
      this.rows('delete from unpacked where slot > ? and slot <= ?', from, last);
      return true;
    });
    this.isUnreadable = false;
    return hasPacked;
  }
  /** The next range of `size` slots, if there is one: nearly every slot has a row. */
  private unpacked(size: number): Range | undefined {
    const [from, to] = this.rows(
      'select coalesce((select max(last) from pack), -1), (select max(slot) from cols)',
    )[0] as [number, number | null];
    return to !== null && to - from >= size ? [from, from + size] : undefined;
  }
  /** The range of a pack in which a tenth of the rows are out of date. */
  private outdated(size: number): Range | undefined {
    let from = -1;
    for (const [last] of this.rows('select last from pack order by last')) {
      const [count] = this.rows(
        'select count(*) from unpacked where slot > ? and slot <= ?',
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
