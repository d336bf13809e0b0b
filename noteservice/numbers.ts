/**
 * Numbers that are never used twice. A record can get lost here, by a damaged line or a return to a backup, while devices
 * and letters still name it. Its number mustn't lead them to another record.
 */
import { randomBytes, randomInt } from 'node:crypto';
import type { Journal } from './journal';

const MOST_IN_32_BITS = 2 ** 31 - 1;

export class Numbers {
  /** Names this run of the service: another one that went on from the same backup has another name. */
  readonly run = `run ${randomBytes(6).toString('hex')}`;
  private readonly journal: Journal;
  private last: number;
  /** The lowest number of each 32-bit series that this run may use. */
  private readonly floors = new Map<string, number>();

  constructor(journal: Journal) {
    this.journal = journal;
    this.last = ((journal.table<number>('clock').get('last') ?? 0) + 1) * 1000;
    // The previous run may have ended within this millisecond, and a backup doesn't know how far it got.
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 2);
  }
  /** Follows the clock in microseconds, so no run ever reaches the numbers of a later one. */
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
   * The next number of an ascending 32-bit series whose newest number is stored. 32 bits are too few to keep the runs of the
   * service apart reliably, so whoever relies on the order must compare the names of the runs, too.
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
