/**
 * Keeps records in memory and every change of them in a file that only grows, a line with a checksum for each commit. A
 * process that is killed leaves a broken last line at worst, and nobody was told that it was done.
 */
import {
  appendFileSync,
  closeSync,
  existsSync,
  fsyncSync,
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

type Change = [table: string, key: string, value: unknown];
const COMPACT_AT = 64 * 1024 * 1024;
const checksum = (text: string): string =>
  (typeof crc32 === 'function' ? crc32(text) : sum(text)).toString(16);
function sum(text: string): number {
  let hash = 2166136261;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 16777619) >>> 0;
  return hash;
}

export class Journal {
  private readonly tables = new Map<string, Map<string, unknown>>();
  private readonly log: string;
  private readonly base: string;
  private size = 0;
  private pending: Change[] | null = null;

  constructor(folder: string) {
    mkdirSync(folder, { recursive: true });
    this.log = join(folder, 'changes.log');
    this.base = join(folder, 'records.json');
    if (existsSync(this.base))
      for (const line of readFileSync(this.base, 'utf8').split('\n'))
        if (line) this.put(...(JSON.parse(line) as Change));
    if (existsSync(this.log)) this.replay();
    if (this.size > COMPACT_AT) this.compact();
  }

  private replay(): void {
    const text = readFileSync(this.log);
    let at = 0;
    for (;;) {
      const end = text.indexOf(10, at);
      if (end < 0) break;
      const line = text.toString('utf8', at, end);
      const cut = line.indexOf(' ');
      if (checksum(line.slice(cut + 1)) !== line.slice(0, cut)) break;
      for (const change of JSON.parse(line.slice(cut + 1)) as Change[]) this.put(...change);
      at = end + 1;
    }
    // What follows was never acknowledged.
    if (at < text.length) truncateSync(this.log, at);
    this.size = at;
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
  /** In memory at once, in the file with the commit around it. */
  set(table: string, key: string, value: unknown): void {
    if (!this.pending) throw new Error('A change outside a commit');
    this.put(table, key, value);
    this.pending.push([table, key, value]);
  }
  /** Everything that the work changes, or nothing. The work is synchronous, so nobody sees a half of it. */
  commit<T>(work: () => T): T {
    if (this.pending) return work();
    const changes: Change[] = [];
    this.pending = changes;
    const before = new Map<string, unknown>();
    const set = this.set.bind(this);
    this.set = (table, key, value) => {
      const name = `${table}\n${key}`;
      if (!before.has(name)) before.set(name, this.tables.get(table)?.get(key) ?? null);
      set(table, key, value);
    };
    try {
      const result = work();
      if (changes.length) {
        const text = JSON.stringify(changes);
        const line = `${checksum(text)} ${text}\n`;
        appendFileSync(this.log, line);
        this.size += line.length;
      }
      return result;
    } catch (error) {
      for (const [name, value] of before) {
        const cut = name.indexOf('\n');
        this.put(name.slice(0, cut), name.slice(cut + 1), value);
      }
      throw error;
    } finally {
      this.pending = null;
      this.set = set;
    }
  }

  /** Writes all records anew and starts an empty log; either file alone is enough at any moment. */
  compact(): void {
    const next = `${this.base}.new`;
    const file = openSync(next, 'w');
    for (const [table, records] of this.tables)
      for (const [key, value] of records) writeSync(file, `${JSON.stringify([table, key, value])}\n`);
    fsyncSync(file);
    closeSync(file);
    renameSync(next, this.base);
    writeFileSync(this.log, '');
    this.size = 0;
  }
}
