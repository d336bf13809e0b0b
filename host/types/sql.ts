export type SqlValue = string | number | bigint | null | Uint8Array;

export type SqlRow = SqlValue[];

export interface SqlStatement {
  run(params?: readonly SqlValue[]): void;
  /** Rows as arrays, in the order of the columns. */
  all(params?: readonly SqlValue[]): SqlRow[];
  first(params?: readonly SqlValue[]): SqlRow | undefined;
  finalize(): void;
}

/** All calls are synchronous. The database is on disk in the browser, and in memory in tests. */
export interface SqlDatabase {
  exec(sql: string): void;
  prepare(sql: string): SqlStatement;
  transaction<T>(work: () => T): T;
  /** The whole committed database as a file's bytes. */
  export(): Uint8Array;
  close(): void;
}

export interface SqlProvider {
  open(name: string): Promise<SqlDatabase>;
  remove(name: string): Promise<void>;
  import(name: string, bytes: Uint8Array): Promise<void>;
  list(): Promise<string[]>;
  /** Closes everything, so that another page can open it. */
  close(): Promise<void>;
}
