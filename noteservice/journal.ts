/**
 * Keeps records in memory, and writes every change to a file that only grows. Each commit is a line with a checksum. If
 * the process is killed, at worst the last line is incomplete, and nobody was told that it was saved.
 */
import {
  chmodSync,
  closeSync,
  existsSync,
  fsyncSync,
  ftruncateSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  truncateSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { join } from 'node:path';
import { crc32 } from 'node:zlib';

export type Change = [table: string, key: string, value: unknown];
interface Pending {
  changes: Change[];
  /** The records before their first change. Null if there was none. */
  before: Map<string, Change>;
  undo: (() => void)[];
  after: (() => void)[];
}
const COMPACT_AT_BYTES = 64 * 1024 * 1024;
const checksum = (text: string): string => crc32(text).toString(16);

function* linesOf(path: string): Generator<[line: string, end: number]> {
  const text = readFileSync(path);
  for (let at = 0; ; ) {
    const end = text.indexOf(10, at);
    if (end < 0) return;
    yield [text.toString('utf8', at, end), end + 1];
    at = end + 1;
  }
}

export class Journal {
  private readonly tables = new Map<string, Map<string, unknown>>();
  private readonly log: string;
  private readonly base: string;
  private file: number;
  private size = 0;
  private pending: Pending | null = null;
  private readonly followers: ((changes: readonly Change[]) => void)[] = [];

  constructor(folder: string) {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    this.log = join(folder, 'changes.log');
    this.base = join(folder, 'records.json');
    // Older versions left the folder readable for everybody on the machine.
    if (existsSync(this.log)) chmodSync(folder, 0o700);
    if (existsSync(this.base))
      for (const [line] of linesOf(this.base)) this.put(...(JSON.parse(line) as Change));
    if (existsSync(this.log)) this.replay();
    this.file = openSync(this.log, 'a', 0o600);
    if (this.size > COMPACT_AT_BYTES) this.compact();
  }

  private replay(): void {
    for (const [line, end] of linesOf(this.log)) {
      const cut = line.indexOf(' ');
      const text = line.slice(cut + 1);
      if (cut < 0 || checksum(text) !== line.slice(0, cut)) break;
      for (const change of JSON.parse(text) as Change[]) this.put(...change);
      this.size = end;
    }
    // Remove what follows: it was never acknowledged.
    truncateSync(this.log, this.size);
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
  /** Stores everything that `work` changes, or nothing. `work` is synchronous, so nobody sees a half of it. */
  commit<T>(work: () => T): T {
    if (this.pending) return work();
    const pending: Pending = { changes: [], before: new Map(), undo: [], after: [] };
    this.pending = pending;
    let result: T;
    try {
      result = work();
      const changes = [...pending.changes];
      if (changes.length) for (const follow of this.followers) follow(changes);
      if (pending.changes.length) this.append(JSON.stringify(pending.changes));
    } catch (error) {
      for (const undo of pending.undo.reverse()) undo();
      for (const change of pending.before.values()) this.put(...change);
      throw error;
    } finally {
      this.pending = null;
    }
    for (const tell of pending.after)
      try {
        tell();
      } catch (error) {
        console.error('A change is kept, but not everybody has heard of it', error);
      }
    return result;
  }
  /** Calls `follower` at the end of each commit. Its own changes belong to the same commit. */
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

  private append(text: string): void {
    const line = Buffer.from(`${checksum(text)} ${text}\n`);
    try {
      for (let at = 0; at < line.length; ) at += writeSync(this.file, line, at);
      this.size += line.length;
    } catch (error) {
      // Remove the incomplete line: at the next start it would hide all later ones.
      ftruncateSync(this.file, this.size);
      throw error;
    }
  }

  /** Writes all records to a new file and starts an empty log. At any moment one of the two files is complete. */
  compact(): void {
    const next = `${this.base}.new`;
    const file = openSync(next, 'w', 0o600);
    let text = '';
    for (const [table, records] of this.tables)
      for (const [key, value] of records) {
        text += `${JSON.stringify([table, key, value])}\n`;
        if (text.length < 1 << 20) continue;
        writeFileSync(file, text);
        text = '';
      }
    writeFileSync(file, text);
    fsyncSync(file);
    closeSync(file);
    renameSync(next, this.base);
    ftruncateSync(this.file, 0);
    this.size = 0;
  }
  close(): void {
    closeSync(this.file);
  }
}
