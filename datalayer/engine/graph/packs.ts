/**
 * The rows of the table `cols` a second time, a thousand together and column by column: a start reads them much faster
 * this way. `cols` remains what counts: triggers note in `unpacked` which packed rows have changed since.
 */
import { safeParse } from '../../../core/json';
import type { SqlDatabase, SqlValue } from '../../../host/types';
import { PACK_TABLES } from './layout';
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

/** Rows of one type with equally many cells, column by column. */
export interface PackedRows {
  readonly type: string;
  readonly slots: readonly number[];
  readonly ids: readonly string[];
  /** The edges of each row as JSON: few are needed at the start. */
  readonly edges: string;
  /** By cell: the value that all rows have, or one for each row. */
  readonly cells: readonly ({ readonly all: Cell } | readonly Cell[])[] | null;
}
/** Takes rows that were packed together, without those whose slots are in `fresh`. */
export type TakePacked = (rows: PackedRows, fresh: ReadonlySet<number>) => void;

function packedRows(columns: readonly Column[]): PackedRows[] {
  const groups = new Map<string, Column[]>();
  for (const column of columns) {
    const key = `${column[1]} ${column[4]?.length}`;
    const group = groups.get(key);
    if (group) group.push(column);
    else groups.set(key, [column]);
  }
  return [...groups.values()].map((rows) => {
    const [, type, , , first] = rows[0]!;
    const cells = first?.map((value, at) => {
      const values = rows.map((row) => row[4]![at]!);
      return values.every((other) => other === value) ? { all: value } : values;
    });
    return {
      type,
      slots: rows.map(([slot]) => slot),
      ids: rows.map(([, , id]) => id),
      edges: JSON.stringify(rows.map(([, , , edges]) => edges)),
      cells: cells ?? null,
    };
  });
}

export class RowPacks {
  private readonly db: SqlDatabase;
  private isUnreadable = false;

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
        const groups = safeParse<PackedRows[]>(row[1] as string);
        this.isUnreadable = !groups;
        // The rows themselves are still there.
        if (!groups) break;
        for (const group of groups) takePacked(group, fresh);
        reached = row[0] as number;
      }
    } finally {
      pack.finalize();
    }
    if (fresh.size) this.readSingly(FRESH, -1, reached, take);
    this.readRest(reached, take);
  }
  /** The rows behind the last pack. As a rule they are few, and then a plain statement is read sooner than it takes to prepare the faster one. */
  private readRest(reached: number, take: TakeColumn): void {
    const rows = this.rows('select v from cols where slot > ? order by slot limit ?', reached, PACK_SIZE);
    const columns = JSON.parse(`[${rows.join()}]`) as Column[];
    for (const column of columns) take(...column);
    if (columns.length === PACK_SIZE) this.readSingly(ALL, columns.at(-1)![0], Number.MAX_SAFE_INTEGER, take);
  }
  private readSingly(source: string, after: number, upTo: number, take: TakeColumn): void {
    for (let from = after; ; ) {
      const columns = this.columns(source, from, upTo, READ_AT_ONCE);
      for (const column of columns) take(...column);
      if (columns.length < READ_AT_ONCE) break;
      from = columns.at(-1)![0];
    }
  }

  /** The edges of each of these rows. */
  edgesOf({ slots, edges }: PackedRows): Edges[] {
    const all = safeParse<Edges[]>(edges);
    if (all?.length === slots.length) return all;
    this.isUnreadable = true;
    const own = new Map<number, Edges>();
    this.readSingly(ALL, slots[0]! - 1, slots.at(-1)!, (slot, _type, _id, found) => own.set(slot, found));
    return slots.map((slot) => own.get(slot) ?? NO_EDGES);
  }

  /**
   * Packs some rows that aren't packed yet, or packs a range again in which many rows have changed. Returns whether there was
   * anything to do.
   */
  pack(size = PACK_SIZE): boolean {
    const hasPacked = this.db.transaction(() => {
      this.db.exec(PACK_TABLES);
      if (this.isUnreadable) this.db.exec('delete from pack; delete from unpacked');
      const range = this.outdated(size) ?? this.unpacked(size);
      if (!range) return false;
      const columns = this.columns(ALL, ...range, READ_AT_ONCE);
      const [from, last] = range;
      this.rows('insert or replace into pack values(?, ?)', last, JSON.stringify(packedRows(columns)));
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
