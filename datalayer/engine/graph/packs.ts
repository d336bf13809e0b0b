/**
 * The rows of the table `cols` a second time, a thousand together and column by column: a start reads them much faster
 * this way. `cols` remains what counts: triggers note in `fresh` which packed rows have changed since.
 */
import { safeParse } from '../../../core/json';
import type { SqlDatabase, SqlValue } from '../../../host/types';
import { PACK_TABLES } from './layout';
import type { Cell } from './rows';
import type { Edges } from './view';

/** A row of the table `cols`. `cells` is null if edges point at the slot but it has no node. */
export type Column = [slot: number, type: string, id: string, edges: Edges, cells: readonly Cell[] | null];
export type TakeColumn = (...column: Column) => void;

/** The slots above `from`, up to and with `last`. */
type Range = [from: number, last: number];

const PACK_SIZE = 1000;
const READ_AT_ONCE = 10_000;
const ALL = 'cols';
const FRESH = 'fresh join cols using(slot)';

/** Rows of one type with equally many cells. */
interface Group {
  type: string;
  slots: number[];
  ids: string[];
  /** The edges of all rows, and where those of each row end. */
  edges: number[];
  ends: number[];
  /** By cell: the value that all rows have, or one for each row. */
  cells: ({ all: Cell } | Cell[])[] | null;
}

function groupsOf(columns: readonly Column[]): Group[] {
  const groups = new Map<string, Column[]>();
  for (const column of columns) {
    const key = `${column[1]} ${column[4]?.length}`;
    const group = groups.get(key);
    if (group) group.push(column);
    else groups.set(key, [column]);
  }
  return [...groups.values()].map((rows) => {
    const [, type, , , first] = rows[0]!;
    const edges: number[] = [];
    const ends = rows.map((row) => {
      for (const part of row[3]) edges.push(part);
      return edges.length;
    });
    const cells = first?.map((value, at) => {
      const values = rows.map((row) => row[4]![at]!);
      return values.every((other) => other === value) ? { all: value } : values;
    });
    return {
      type,
      slots: rows.map(([slot]) => slot),
      ids: rows.map(([, , id]) => id),
      edges,
      ends,
      cells: cells ?? null,
    };
  });
}

function unpack({ type, slots, ids, edges, ends, cells }: Group, fresh: Set<number>, take: TakeColumn): void {
  // A copy of a row with the values that all have in common; most rows differ in few.
  const shared = cells?.map((column) => (Array.isArray(column) ? null : column.all));
  const differing = (cells ?? []).flatMap((column, at) => (Array.isArray(column) ? [{ at, column }] : []));
  let from = 0;
  for (let row = 0; row < slots.length; row++) {
    const end = ends[row]!;
    const slot = slots[row]!;
    if (!fresh.has(slot)) {
      const values = shared?.slice() ?? null;
      if (values) for (const { at, column } of differing) values[at] = column[row]!;
      take(slot, type, ids[row]!, edges.slice(from, end), values);
    }
    from = end;
  }
}

const decoder = new TextDecoder();

export class RowPacks {
  private readonly db: SqlDatabase;
  private isUnreadable = false;

  constructor(db: SqlDatabase) {
    this.db = db;
  }

  /** Hands over all rows that are on disk. */
  read(take: TakeColumn): void {
    const hasPacks = this.rows("select 1 from sqlite_schema where name = 'packed'").length > 0;
    if (!hasPacks) return this.readSingly(ALL, -1, Number.MAX_SAFE_INTEGER, take);
    const fresh = new Set(this.rows('select slot from fresh').map(([slot]) => slot as number));
    let reached = -1;
    for (const [last, bytes] of this.rows('select last, data from packed order by last')) {
      const groups = safeParse<Group[]>(decoder.decode(bytes as Uint8Array));
      this.isUnreadable = !groups;
      // The rows themselves are still there.
      if (!groups) break;
      for (const group of groups) unpack(group, fresh, take);
      reached = last as number;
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

  /**
   * Packs some rows that aren't packed yet, or packs a range again in which many rows have changed. Returns whether there was
   * anything to do.
   */
  pack(size = PACK_SIZE): boolean {
    const hasPacked = this.db.transaction(() => {
      this.db.exec(PACK_TABLES);
      if (this.isUnreadable) this.db.exec('delete from packed; delete from fresh');
      const range = this.outdated(size) ?? this.unpacked(size);
      if (!range) return false;
      const columns = this.columns(ALL, ...range, READ_AT_ONCE);
      const [from, last] = range;
      const data = new TextEncoder().encode(JSON.stringify(groupsOf(columns)));
      this.rows('insert or replace into packed values(?, ?)', last, data);
      this.rows('delete from fresh where slot > ? and slot <= ?', from, last);
      return true;
    });
    this.isUnreadable = false;
    return hasPacked;
  }
  /** The next range of `size` slots, if there is one: nearly every slot has a row. */
  private unpacked(size: number): Range | undefined {
    const [from, to] = this.rows(
      'select coalesce((select max(last) from packed), -1), (select max(slot) from cols)',
    )[0] as [number, number | null];
    return to !== null && to - from >= size ? [from, from + size] : undefined;
  }
  /** The range of a pack in which a tenth of the rows are out of date. */
  private outdated(size: number): Range | undefined {
    let from = -1;
    for (const [last] of this.rows('select last from packed order by last')) {
      const [count] = this.rows('select count(*) from fresh where slot > ? and slot <= ?', from, last!)[0]!;
      if ((count as number) * 10 >= size) return [from, last as number];
      from = last as number;
    }
    return undefined;
  }

  /** Reads rows from the table itself, in the order of their slots. */
  private columns(source: string, after: number, upTo: number, limit: number): Column[] {
    // Reading one long text is several times faster than reading as many rows, and bytes are faster still.
    const sql = `select cast(group_concat(v, ',') as blob)
      from (select v from ${source} where slot > ? and slot <= ? order by slot limit ?)`;
    const [bytes] = this.rows(sql, after, upTo, limit)[0]!;
    return bytes === null ? [] : (JSON.parse(`[${decoder.decode(bytes as Uint8Array)}]`) as Column[]);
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
