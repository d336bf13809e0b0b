/**
 * Keeps records in memory, and writes every change to an append-only log. Each commit is a line with a checksum. If
 * the process is killed, at worst the last line is incomplete, and was never acknowledged.
 */
import {
  appendFileSync,
  chmodSync,
  closeSync,
  existsSync,
  fstatSync,
  fsyncSync,
  ftruncateSync,
  mkdirSync,
  openSync,
  readSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { crc32 } from 'node:zlib';
import { safeParse } from '../core/json';
import { isDiskFull } from './failures';
import { Numbers } from './numbers';

export type Change = [table: string, key: string, value: unknown];
interface Pending {
  changes: Change[];
  /** The records before their first change. Null if there was none. */
  before: Map<string, Change>;
  undo: (() => void)[];
  after: (() => void)[];
}
const COMPACT_AT_BYTES = 64 * 1024 * 1024;
const PIECE_BYTES = 1 << 20;
/**
 * Tables that change when people sign in or open something that is shared with them. While the disk is full, these changes
 * are only kept in memory, so that everybody can go on reading.
 */
const MAY_WAIT = new Set(['sessions', 'guests', 'grants', 'tickets', 'people', 'searched', 'clock']);
/**
 * Keeps only the last state of a record that a commit has written several times, such as a long note with each of many
 * shares. A record that was removed in between moves to the end, as if it were new.
 */
function withoutRepeats(changes: readonly Change[]): Change[] {
  const latest = new Map<string, Change>();
  const kept: Change[] = [];
  for (const [table, key, value] of changes) {
    const name = `${table}\n${key}`;
    const known = latest.get(name);
    if (known && known[2] !== null && value !== null) known[2] = value;
    else {
      const change: Change = [table, key, value];
      latest.set(name, change);
      kept.push(change);
    }
  }
  return kept;
}
const checksum = (text: string): string => crc32(text).toString(16);

/** Reads a piece at a time, since a file may be longer than any text. What follows the last line end is left out. */
function* linesOf(path: string): Generator<[line: string, end: number]> {
  const file = openSync(path, 'r');
  try {
    const piece = Buffer.alloc(PIECE_BYTES);
    /** The beginning of a line that goes on in the next piece. */
    let rest: Buffer[] = [];
    for (let start = 0; ; ) {
      const length = readSync(file, piece, 0, PIECE_BYTES, start);
      if (!length) return;
      let at = 0;
      for (let end = piece.indexOf(10); end >= 0 && end < length; end = piece.indexOf(10, at)) {
        yield [Buffer.concat([...rest, piece.subarray(at, end)]).toString('utf8'), start + end + 1];
        rest = [];
        at = end + 1;
      }
      rest.push(Buffer.from(piece.subarray(at, length)));
      start += length;
    }
  } finally {
    closeSync(file);
  }
}

export class Journal {
  private readonly tables = new Map<string, Map<string, unknown>>();
  private readonly log: string;
  private readonly base: string;
  private file: number;
  private size = 0;
  /** The size of the log at which it is written anew. */
  private compactAt = COMPACT_AT_BYTES;
  private pending: Pending | null = null;
  private waiting: Buffer[] = [];
  /** Lines that can't be read, until they are kept elsewhere. */
  private damaged: string[] = [];
  /** Where the log ends with a part of a line. */
  private tornAt: number | null = null;
  /** Nothing had been stored before this start. */
  readonly isNew: boolean;
  readonly numbers: Numbers;
  private readonly followers: ((changes: readonly Change[]) => void)[] = [];

  constructor(folder: string) {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    this.log = join(folder, 'changes.log');
    this.base = join(folder, 'records.json');
    // Older versions left the folder readable for all users of the machine. Only its owner can change that.
    if (existsSync(this.log) && statSync(folder).uid === process.getuid?.()) chmodSync(folder, 0o700);
    // The process was ended while it was written.
    rmSync(`${this.base}.new`, { force: true });
    if (existsSync(this.base))
      for (const [line] of linesOf(this.base)) {
        const change = safeParse<Change>(line);
        if (change) this.put(...change);
        else this.damaged.push(line);
      }
    if (existsSync(this.log)) this.replay();
    this.isNew = this.tables.size === 0 && !this.damaged.length;
    this.numbers = new Numbers(this);
    this.file = openSync(this.log, 'a', 0o600);
    if (this.damaged.length || this.size > COMPACT_AT_BYTES) this.compactWhileRunning();
  }

  /** If a defective disk has changed a line, only that line is lost, and nothing behind it. */
  private replay(): void {
    for (const [line, end] of linesOf(this.log)) {
      const cut = line.indexOf(' ');
      const text = line.slice(cut + 1);
      const changes = checksum(text) === line.slice(0, cut) ? safeParse<Change[]>(text) : null;
      if (changes) for (const change of changes) this.put(...change);
      else this.damaged.push(line);
      this.size = end;
    }
    // Remove what follows the last whole line: it was never acknowledged.
    truncateSync(this.log, this.size);
  }
  /** Where damaged lines are kept. */
  get damagedLog(): string {
    return join(dirname(this.log), 'damaged.log');
  }
  private putAside(): void {
    const { damaged, damagedLog } = this;
    if (!damaged.length) return;
    // While the log can't be written anew, each start finds the same lines in it.
    const known = new Set<string>();
    let size = 0;
    if (existsSync(damagedLog))
      for (const [line, end] of linesOf(damagedLog)) {
        known.add(line);
        size = end;
      }
    const found = damaged.filter((line) => !known.has(line));
    const file = openSync(damagedLog, 'a', 0o600);
    try {
      // Remove the beginning of a line for which there was no room.
      ftruncateSync(file, size);
      appendFileSync(file, found.map((line) => `${line}\n`).join(''));
    } catch (error) {
      ftruncateSync(file, size);
      throw error;
    } finally {
      closeSync(file);
    }
    if (found.length)
      console.error(`${found.length} lines of the records are damaged, and are kept in ${damagedLog}`);
    this.damaged = [];
  }

  private put(table: string, key: string, value: unknown): void {
    let records = this.tables.get(table);
    if (!records) this.tables.set(table, (records = new Map()));
    if (value === null) records.delete(key);
    else records.set(key, value);
  }

  table<T>(name: string): ReadonlyMap<string, T> {
    let records = this.tables.get(name);
    if (!records) this.tables.set(name, (records = new Map()));
    return records as ReadonlyMap<string, T>;
  }
  /** The records of all tables. */
  all(): Iterable<Iterable<unknown>> {
    return [...this.tables.values()].map((records) => records.values());
  }
  /** A record as it was before the current commit. */
  former<T>(table: string, key: string): T | null {
    return (this.pending?.before.get(`${table}\n${key}`)?.[2] ?? null) as T | null;
  }
  /** Changes a record in memory at once, and in the file with the current commit. Null removes it. */
  set(table: string, key: string, value: unknown): void {
    if (!this.pending) throw new Error('A change outside a commit');
    const name = `${table}\n${key}`;
    const { before, changes } = this.pending;
    if (!before.has(name)) before.set(name, [table, key, this.tables.get(table)?.get(key) ?? null]);
    this.put(table, key, value);
    changes.push([table, key, value]);
  }
  /** Whether the current commit has changed anything yet. */
  get hasChanges(): boolean {
    return Boolean(this.pending?.changes.length);
  }
  /** Stores everything that `work` changes, or nothing. `work` is synchronous, so no half of it is ever seen. */
  commit<T>(work: () => T): T {
    if (this.pending) return work();
    const pending: Pending = { changes: [], before: new Map(), undo: [], after: [] };
    this.pending = pending;
    let result: T;
    try {
      result = work();
      if (pending.changes.length) for (const follow of this.followers) follow([...pending.changes]);
      if (pending.changes.length) {
        this.set('clock', 'last', Date.now());
        this.append(pending.changes);
      }
    } catch (error) {
      for (const undo of pending.undo.reverse()) undo();
      for (const change of pending.before.values()) this.put(...change);
      throw error;
    } finally {
      this.pending = null;
    }
    if (this.size > this.compactAt) this.compactWhileRunning();
    for (const tell of pending.after)
      try {
        tell();
      } catch (error) {
        console.error('A change is kept, but not everybody has heard of it', error);
      }
    return result;
  }
  /** Calls `follower` at the end of each commit. Its own changes belong to the same commit, and later followers hear of them. */
  follow(follower: (changes: readonly Change[]) => void): void {
    this.followers.push(follower);
  }
  /** Calls `tell` once the change is safely stored. */
  afterCommit(tell: () => void): void {
    this.pending?.after.push(tell);
  }
  /** Registers how to undo changes of data that is derived from the records. */
  onUndo(undo: () => void): void {
    this.pending?.undo.push(undo);
  }

  private append(changes: readonly Change[]): void {
    const text = JSON.stringify(withoutRepeats(changes));
    const line = Buffer.from(`${checksum(text)} ${text}\n`);
    const lines = this.waiting.length ? Buffer.concat([...this.waiting, line]) : line;
    try {
      this.cutTornLine();
      // A second service that was started by mistake may have written, too.
      this.tornAt = fstatSync(this.file).size;
      for (let at = 0; at < lines.length; ) at += writeSync(this.file, lines, at);
      this.tornAt = null;
      this.size += lines.length;
      this.waiting = [];
    } catch (error) {
      try {
        this.cutTornLine();
      } catch {
        // The next line is written only once that has worked.
      }
      if (!isDiskFull(error) || !changes.every(([table]) => MAY_WAIT.has(table))) throw error;
      this.waiting.push(line);
    }
  }
  /** At the next start, an incomplete line would hide the one behind it. */
  private cutTornLine(): void {
    if (this.tornAt !== null) ftruncateSync(this.file, this.tornAt);
    this.tornAt = null;
  }

  private compactWhileRunning(): void {
    try {
      this.compact();
    } catch (error) {
      // The old log is still complete. Go on with it.
      this.compactAt = this.size + COMPACT_AT_BYTES;
      console.error('The records could not be written anew', error);
    }
  }

  /** Writes all records to a new file and starts an empty log. At any moment one of the two files is complete. */
  compact(): void {
    this.putAside();
    const next = `${this.base}.new`;
    let written = 0;
    try {
      const file = openSync(next, 'w', 0o600);
      try {
        written = this.writeAll(file);
      } finally {
        closeSync(file);
      }
      renameSync(next, this.base);
    } catch (error) {
      // On a full disk, half a copy would take up the remaining space.
      rmSync(next, { force: true });
      throw error;
    }
    ftruncateSync(this.file, 0);
    this.size = 0;
    this.tornAt = null;
    this.waiting = [];
    // No request is answered meanwhile. So the more records there are, the less often this is done.
    this.compactAt = Math.max(COMPACT_AT_BYTES, written);
  }
  private writeAll(file: number): number {
    let text = '';
    let written = 0;
    for (const [table, records] of this.tables)
      for (const [key, value] of records) {
        text += `${JSON.stringify([table, key, value])}\n`;
        if (text.length < 1 << 20) continue;
        writeFileSync(file, text);
        written += text.length;
        text = '';
      }
    writeFileSync(file, text);
    fsyncSync(file);
    return written + text.length;
  }
  close(): void {
    closeSync(this.file);
  }
}
