/**
 * The database files of the device, or of one account. A file that can't be used any more stays where it is. A new one
 * with the next number replaces it, and takes over the data that exists on this device alone.
 */
import { StorageError, toError } from '../../core/errors';
import { createLogger } from '../../core/logger';
import { sleep } from '../../core/promises';
import type { SqlDatabase, SqlProvider } from '../../host/types';
import { layOut, NewerLayoutError, type SqlLayout } from '../engine/graph/layout';
import { type Rescue, rescueOwnRows } from '../engine/graph/rescue';

const logger = createLogger('vellora:files');
const MOST_TRIES = 3;
const RETRY_MS = 200;

export interface OpenedStore<S> {
  store: S;
  /** How much could be copied from a file that was replaced since the last start. */
  rescued: Rescue | null;
  /** The disk failed before everything was copied. Opening the files again may help. */
  isUnfinished: boolean;
}

export class StoreFiles {
  private readonly sql: SqlProvider;
  private readonly base: string;
  private readonly layout: SqlLayout;

  /** With the base "device", the files are "device.db", "device.2.db" and so on. */
  constructor(sql: SqlProvider, base: string, layout: SqlLayout) {
    this.sql = sql;
    this.base = base;
    this.layout = layout;
  }

  private nameOf(number: number): string {
    return number === 1 ? `${this.base}.db` : `${this.base}.${number}.db`;
  }
  /** From the oldest to the newest, which is in use. */
  private async numbers(): Promise<number[]> {
    const start = `${this.base}.`;
    const names = (await this.sql.list()).filter((name) => name.startsWith(start));
    return names.map((name) => Number.parseInt(name.slice(start.length), 10) || 1).sort((a, b) => a - b);
  }
  async exist(): Promise<boolean> {
    return (await this.numbers()).length > 0;
  }
  /** Deletes all files without reading them. */
  async remove(): Promise<void> {
    for (const number of await this.numbers()) await this.sql.remove(this.nameOf(number));
  }

  /** If `make` throws, the file counts as unreadable. */
  async open<S>(make: (db: SqlDatabase) => S): Promise<OpenedStore<S>> {
    const newest = (await this.numbers()).at(-1) ?? 1;
    for (let tries = 1; ; tries++)
      try {
        return await this.openFile(newest, make);
      } catch (error) {
        if (!(error instanceof StorageError || error instanceof NewerLayoutError)) throw error;
        if (error instanceof StorageError && error.reason !== 'damaged' && tries < MOST_TRIES) {
          await sleep(RETRY_MS);
          continue;
        }
        logger.error(`${this.nameOf(newest)} can't be used and is put aside`, error);
        return this.replace(make);
      }
  }

  /** Replaces the current file, which must be closed already, by a new one. */
  async replace<S>(make: (db: SqlDatabase) => S): Promise<OpenedStore<S>> {
    const next = ((await this.numbers()).at(-1) ?? 0) + 1;
    try {
      return await this.openFile(next, make);
    } catch (error) {
      // Otherwise the next start would take this file for the current one, although the old one may be readable by
      // then.
      await this.sql.remove(this.nameOf(next)).catch(() => {});
      throw error;
    }
  }

  private async openFile<S>(number: number, make: (db: SqlDatabase) => S): Promise<OpenedStore<S>> {
    const db = await this.sql.open(this.nameOf(number));
    try {
      layOut(db, this.layout);
      const takenOver = await this.takeOver(db, number);
      return { store: make(db), ...takenOver };
    } catch (error) {
      db.close();
      if (error instanceof StorageError || error instanceof NewerLayoutError) throw error;
      throw new StorageError('damaged', toError(error).message);
    }
  }

  /** Copies what exists only in older files. If the app ends meanwhile, the next start goes on. */
  private async takeOver(
    db: SqlDatabase,
    number: number,
  ): Promise<Pick<OpenedStore<unknown>, 'rescued' | 'isUnfinished'>> {
    let rescued: Rescue | null = null;
    let isUnfinished = false;
    for (const earlier of (await this.numbers()).filter((each) => each < number)) {
      const name = this.nameOf(earlier);
      const old = await this.sql.open(name).catch((error) => {
        if (error instanceof StorageError && error.reason === 'damaged') return null;
        throw error;
      });
      try {
        const { rescue, isNews } = rescueOwnRows(old, name, db, this.layout);
        old?.close();
        if (isNews) rescued = rescue;
        // Keep a file that couldn't be read completely: a later version may be able to.
        if (rescue === 'whole') await this.sql.remove(name);
      } catch (error) {
        old?.close();
        // For example because the disk is full.
        logger.error(`What ${name} alone has waits there for another try`, toError(error));
        isUnfinished = true;
      }
    }
    return { rescued, isUnfinished };
  }
}

/** Wraps a database so that `onDamage` is called when its file can't be read. */
export function reportDamage(db: SqlDatabase, onDamage: () => void): SqlDatabase {
  const watch =
    <Args extends unknown[], Result>(work: (...args: Args) => Result) =>
    (...args: Args): Result => {
      try {
        return work(...args);
      } catch (error) {
        if (error instanceof StorageError && error.reason === 'damaged') onDamage();
        throw error;
      }
    };
  return {
    ...db,
    exec: watch(db.exec),
    prepare: watch((sql: string) => {
      const statement = db.prepare(sql);
      const { run, all, first } = statement;
      return { ...statement, run: watch(run), all: watch(all), first: watch(first) };
    }),
  };
}
