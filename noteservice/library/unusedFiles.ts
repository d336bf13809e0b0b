/** Removes files from the disk once no record names them any more. */
import { existsSync } from 'node:fs';
import { MILLIS_IN_ONE_DAY as DAY } from '../../core/time';
import type { FileStore } from '../files';
import type { Journal } from '../journal';

/** Tables whose records name a file by its digest. */
const HOLDERS = /^(resource|files|templateFiles):/;
const PAUSE_MS = 1000;
/** Somebody may put the records back to a backup that still names the file. */
const LEFT_AFTER_MS = 30 * DAY;

export class UnusedFiles {
  private readonly journal: Journal;
  private readonly files: FileStore;
  /** Digests of files that have lost a record. */
  private released: Set<string> | null = null;

  constructor(journal: Journal, files: FileStore) {
    this.journal = journal;
    this.files = files;
    journal.follow((changes) => {
      for (const [table, key, value] of changes) {
        if (value !== null || !HOLDERS.test(table)) continue;
        const hash = journal.former<{ hash?: string }>(table, key)?.hash;
        if (hash) journal.afterCommit(() => this.release([hash]));
      }
    });
    this.release(files.olderThan(Date.now() - LEFT_AFTER_MS));
  }
  private release(hashes: Iterable<string>): void {
    if (!this.released) {
      this.released = new Set();
      // Many notes go at once when somebody empties the trash.
      setTimeout(() => this.removeReleased(), PAUSE_MS).unref();
    }
    for (const hash of hashes) this.released.add(hash);
  }
  private removeReleased(): void {
    const { released } = this;
    this.released = null;
    try {
      this.remove(released!);
    } catch (error) {
      console.error('Files that nobody needs stay on the disk', error);
    }
  }
  /** Removes the files that no record names. */
  private remove(hashes: Set<string>): void {
    // Damaged records may name any of them, and may still be mended.
    if (!hashes.size || existsSync(this.journal.damagedLog)) return;
    const look = (value: unknown): void => {
      if (typeof value === 'string') hashes.delete(value);
      else if (typeof value === 'object' && value !== null) for (const one of Object.values(value)) look(one);
    };
    for (const records of this.journal.all()) for (const record of records) look(record);
    for (const hash of hashes) this.files.remove(hash);
  }
}
