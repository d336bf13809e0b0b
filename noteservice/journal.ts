/**
 * Keeps records in memory and every change of them in a file that only grows, a line with a checksum for each commit. A
 * process that is killed leaves a broken last line at worst, and nobody was told that it was done.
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
  /** What a record was before its first change, null for none. */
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
    // Those of an older version were open to everybody on the machine.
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
    // What follows was never acknowledged.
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
  /** In memory at once, in the file with the commit around it; null removes the record. */
  set(table: string, key: string, value: unknown): void {
    if (!this.pending) throw new Error('A change outside a commit');
    const name = `${table}\n${key}`;
    const { before, changes } = this.pending;
    if (!before.has(name)) before.set(name, [table, key, this.tables.get(table)?.get(key) ?? null]);
    this.put(table, key, value);
    changes.push([table, key, value]);
  }
  /** Whether the commit that is open has changed anything yet. */
  get hasChanges(): boolean {
    return Boolean(this.pending?.changes.length);
  }
  /** Everything that the work changes, or nothing. The work is synchronous, so nobody sees a half of it. */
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
  /** Told at the end of each commit what it changes; what it changes itself belongs to the same commit. */
  follow(follower: (changes: readonly Change[]) => void): void {
    this.followers.push(follower);
  }
  /** For whoever may hear of a change only once it is kept. */
  afterCommit(tell: () => void): void {
    this.pending?.after.push(tell);
  }
  /** For what is derived from the records and kept beside them. */
  onUndo(undo: () => void): void {
    this.pending?.undo.push(undo);
  }

  private append(text: string): void {
    const line = Buffer.from(`${checksum(text)} ${text}\n`);
    try {
      for (let at = 0; at < line.length; ) at += writeSync(this.file, line, at);
      this.size += line.length;
    } catch (error) {
      // Half a line on a full disk would hide every later one from the next start.
      ftruncateSync(this.file, this.size);
      throw error;
    }
  }

  /** Writes all records anew and starts an empty log; either file alone is enough at any moment. */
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
