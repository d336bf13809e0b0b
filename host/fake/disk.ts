/** Databases in memory on a disk that tests fill, disturb and damage. */
import { StorageError } from '../../core/errors';
import type { SqlDatabase, SqlProvider } from '../types';
import { memorySql } from '../worker/sqlite';

export interface FakeDisk extends SqlProvider {
  /** On a full disk, existing data can be read and changed, but nothing can be added. */
  setFull(isFull: boolean): void;
  /** Called at each write, which fails if this returns true. */
  isFailing: () => boolean;
  /** Damages these tables in the file, as a defective disk would. It is noticed when the file is opened next. */
  damage(name: string, tables: readonly string[]): Promise<void>;
}

const ROOM = 1_000_000;

export function fakeDisk(): FakeDisk {
  const sql = memorySql();
  const opened = new Map<string, SqlDatabase>();
  let isFull = false;
  const limit = (db: SqlDatabase) => {
    const pages = isFull ? (db.prepare('pragma page_count').first()![0] as number) : ROOM;
    db.exec(`pragma max_page_count=${Math.max(1, pages)}`);
  };
  const disk: FakeDisk = {
    ...sql,
    isFailing: () => false,
    async open(name) {
      const db = await sql.open(name);
      opened.set(name, db);
      if (isFull) limit(db);
      let isInTransaction = false;
      const write = () => {
        if (!isInTransaction && disk.isFailing()) throw new StorageError('failing', 'disk I/O error');
      };
      return {
        ...db,
        prepare(text) {
          const statement = db.prepare(text);
          return {
            ...statement,
            run(params) {
              write();
              statement.run(params);
            },
          };
        },
        transaction: (work) =>
          db.transaction(() => {
            isInTransaction = true;
            try {
              return work();
            } finally {
              isInTransaction = false;
              // If the commit fails, everything is rolled back.
              write();
            }
          }),
      };
    },
    async remove(name) {
      opened.delete(name);
      await sql.remove(name);
    },
    async import(name, bytes) {
      opened.delete(name);
      await sql.import(name, bytes);
    },
    setFull(value) {
      isFull = value;
      for (const db of opened.values()) limit(db);
    },
    async damage(name, tables) {
      const db = await sql.open(name);
      const size = db.prepare('pragma page_size').first()![0] as number;
      const bytes = db.export();
      for (const table of tables)
        for (const [page] of db.prepare('select pageno from dbstat where name = ?').all([table]))
          bytes.fill(0xab, (Number(page) - 1) * size, Number(page) * size);
      await disk.import(name, bytes);
    },
  };
  return disk;
}
