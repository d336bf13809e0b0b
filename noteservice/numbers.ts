/**
 * Numbers that are never given twice. Devices and letters go on naming a record that is lost here, after a line was damaged
 * or the service was put back to a backup, and mustn't mean another one by it.
 */
import type { Journal } from './journal';

/** Above whatever may have been given and lost before a start. */
const START_DISTANCE = 10_000;

export class Numbers {
  private readonly journal: Journal;
  private readonly distance: number;
  /** For each series, what was above all lost numbers when it was first used after the start. */
  private readonly floors = new Map<string, number>();
  private readonly given = new Map<string, number>();

  constructor(journal: Journal) {
    this.journal = journal;
    // Who returns to the same backup a second time has given numbers after the first time, too.
    const seconds = Math.floor((Date.now() - (journal.lastChange ?? Date.now())) / 1000);
    this.distance = START_DISTANCE + Math.max(0, seconds);
  }

  /** The next number of a series whose newest one is stored. `newest` is 0 if there is none yet. */
  after(series: string, newest: number): number {
    let floor = this.floors.get(series);
    if (floor === undefined) this.floors.set(series, (floor = newest && newest + this.distance));
    return Math.max(floor, newest) + 1;
  }
  /** The key of a new record in a table whose keys are numbers. */
  forRecord(table: string, first = 1): number {
    let newest = this.given.get(table);
    if (newest === undefined) {
      newest = first - 1;
      for (const key of this.journal.table(table).keys()) newest = Math.max(newest, Number(key));
      if (!this.journal.isNew) newest += this.distance;
    }
    this.given.set(table, ++newest);
    return newest;
  }
}
