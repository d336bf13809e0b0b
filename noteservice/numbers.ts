/**
 * Numbers that are never given twice. Devices and letters go on naming a record that is lost here, after a line was damaged
 * or the service was put back to a backup, and mustn't mean another one by it.
 */
import { randomBytes, randomInt } from 'node:crypto';
import type { Journal } from './journal';

const MOST_IN_32_BITS = 2 ** 31 - 1;

export class Numbers {
  /** Names this run of the service: another one that went on from the same backup has another name. */
  readonly run = `run ${randomBytes(6).toString('hex')}`;
  private readonly journal: Journal;
  private last: number;
  /** For each short series, where this run goes on. */
  private readonly floors = new Map<string, number>();

  constructor(journal: Journal) {
    this.journal = journal;
    this.last = ((journal.table<number>('clock').get('last') ?? 0) + 1) * 1000;
    // The run before may have ended within this millisecond, and a backup doesn't know how far it came.
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 2);
  }
  /** Goes with the time in microseconds, so that no run ever reaches the numbers of a later one. */
  next(): number {
    this.last = Math.max(this.last + 1, Date.now() * 1000);
    return this.last;
  }
  /** The key of a new record whose number must fit into 32 bits. Nothing may depend on their order. */
  forShortKey(table: string, first: number): number {
    const records = this.journal.table(table);
    if (this.journal.isNew) return first + records.size;
    for (;;) {
      const number = randomInt(first, MOST_IN_32_BITS);
      if (!records.has(String(number))) return number;
    }
  }
  /**
   * The next number of a series that rises within 32 bits, and whose newest one is stored. There is no room to keep the runs
   * of the service apart for certain, so whoever relies on the order must know them by their names.
   */
  after(series: string, newest: number): number {
    let floor = this.floors.get(series);
    if (floor === undefined) {
      floor = this.journal.isNew ? 0 : newest + randomInt(10_000, 30_000);
      this.floors.set(series, floor);
    }
    return Math.max(floor, newest) + 1;
  }
}
