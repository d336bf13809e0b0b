/** Tracks what each reader has read, and tells it when to read again. */

export const dependencyKey = {
  node: (slot: number) => `n${slot}`,
  port: (slot: number, dir: string, port: string | null) => `p${slot}${dir}${port ?? ''}`,
  cached: (slot: number, path: string) => `c${slot}${path}`,
  /** The rows of a type that have these values in these fields. */
  rows: (type: string, fields: string, values: string) => `r${type}|${fields}|${values}`,
  syncState: (root: string) => `s${root}`,
  syncContext: (context: string) => `x${context}`,
  syncContexts: 'x*',
  custom: (table: string, key: string) => `t${table}|${key}`,
  customTable: (table: string) => `t${table}`,
  ephemeral: (table: string) => `e${table}`,
  value: (table: string, key: string) => `v${table}|${key}`,
  deviceSearch: 'searchDevice',
  serviceSearch: 'searchService',
  refused: 'refused',
  unsent: 'unsent',
} as const;

export interface Dependent {
  /** Called once for each batch of changes that touches something it has read. */
  invalidate(): void;
}

export class Dependencies {
  private readonly readers = new Map<string, Set<Dependent>>();

  add(key: string, reader: Dependent): void {
    const readers = this.readers.get(key);
    if (readers) readers.add(reader);
    else this.readers.set(key, new Set([reader]));
  }
  remove(key: string, reader: Dependent): void {
    const readers = this.readers.get(key);
    if (readers?.delete(reader) && readers.size === 0) this.readers.delete(key);
  }
  has(key: string): boolean {
    return this.readers.has(key);
  }
  /** The keys with these first letters that anybody depends on. */
  keysOf(letters: string): string[] {
    return [...this.readers.keys()].filter((key) => letters.includes(key[0]!));
  }
  get size(): number {
    return this.readers.size;
  }
  fire(keys: Iterable<string>): void {
    const stale = new Set<Dependent>();
    for (const key of keys) for (const reader of this.readers.get(key) ?? []) stale.add(reader);
    for (const reader of stale) reader.invalidate();
  }
}
