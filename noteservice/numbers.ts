/**
 * Numbers that are never given twice. Devices and letters go on naming a record that is lost here, after a line was damaged
 * or the service was put back to a backup, and mustn't mean another one by it.
 */
import type { Journal } from './journal';

/** More than a series may have gone on after the state that a start finds. */
const START_DISTANCE = 10_000;
const TABLE = 'numbers';

export class Numbers {
  /** Counts the starts of the service. */
  readonly run: number;
  private readonly journal: Journal;
  /** Since the last change. */
  private readonly seconds: number;
  /** For each series, what is above all that may have been lost. */
  private readonly floors = new Map<string, number>();
  private readonly given = new Map<string, number>();

  constructor(journal: Journal) {
    this.journal = journal;
    const { last = Date.now(), starts = 0 } = Object.fromEntries(journal.table<number>('clock'));
    this.run = starts + 1;
    this.seconds = Math.max(0, Math.floor((Date.now() - last) / 1000));
  }
  /**
   * A backup may be from a run that had given no number of the series yet, and then went on from the same one. So each run
   * goes further than those before it, and each return to the same backup further than the last.
   */
  private distance(series: string): number {
    const last = this.journal.table<number>(TABLE).get(series) ?? this.run - 1;
    return START_DISTANCE * Math.max(1, this.run - last) + this.seconds;
  }
  private markUsed(series: string): void {
    if (this.journal.table(TABLE).get(series) !== this.run) this.journal.set(TABLE, series, this.run);
  }

  /** The next number of a series whose newest one is stored. `newest` is 0 if there is none yet. */
  after(series: string, newest: number): number {
    let floor = this.floors.get(series);
    if (floor === undefined) this.floors.set(series, (floor = newest && newest + this.distance(series)));
    this.markUsed(series);
    return Math.max(floor, newest) + 1;
  }
  /** The key of a new record in a table whose keys are numbers. */
  forRecord(table: string, first = 1): number {
    let newest = this.given.get(table);
    if (newest === undefined) {
      newest = first - 1;
      for (const key of this.journal.table(table).keys()) newest = Math.max(newest, Number(key));
      if (!this.journal.isNew) newest += this.distance(table);
    }
    this.markUsed(table);
    this.given.set(table, ++newest);
    return newest;
  }
}
