/** The order in which a library's objects last changed. Each object is in it once, with its newest number. */
import type { Journal } from '../journal';

/**
 * These words are part of table names and of the keys in gone, so renaming one would cut off the
 * rows already stored.
 */
export type Kind =
  'note' | 'notebook' | 'workspace' | 'tag' | 'search' | 'resource' | 'linked' | 'preferences';
export interface Entry {
  usn: number;
  kind: Kind;
  guid: string;
  isGone: boolean;
}

export class ChangeLog {
  private readonly journal: Journal;
  /** In ascending order. Entries of objects that have changed since are skipped, and removed now and then. */
  private entries: Entry[] = [];
  /**
   * Kind and guid together lead to the object's latest number; an entry with a lower one is
   * outdated.
   */
  private readonly newest = new Map<string, number>();

  constructor(journal: Journal, entries: Entry[]) {
    this.journal = journal;
    this.entries = entries.sort((a, b) => a.usn - b.usn);
    // The sort above works in place, so this runs upwards and the highest number of an object
    // wins.
    for (const { kind, guid, usn } of entries) this.newest.set(kind + guid, usn);
  }

  /**
   * The number must be higher than all before it, since firstAfter relies on the order. Undoing
   * takes the last entry off, so changes have to be undone newest first.
   */
  add(entry: Entry): void {
    const key = entry.kind + entry.guid;
    const before = this.newest.get(key);
    this.entries.push(entry);
    this.newest.set(key, entry.usn);
    this.journal.onUndo(() => {
      this.entries.pop();
      if (before === undefined) this.newest.delete(key);
      else this.newest.set(key, before);
    });
  }
  private readonly isCurrent = ({ kind, guid, usn }: Entry): boolean => this.newest.get(kind + guid) === usn;

  /**
   * Binary search for the first entry above usn: with 3, 5 and 9, asking for 5 gives index 2, and
   * asking for 9 gives 3, the length.
   */
  private firstAfter(usn: number): number {
    let low = 0;
    let high = this.entries.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (this.entries[middle]!.usn <= usn) low = middle + 1;
      else high = middle;
    }
    return low;
  }
  *after(usn: number): Generator<Entry> {
    // With 10 living or removed objects, outdated entries are cleared out once there are more than
    // 1020.
    if (this.entries.length > 2 * this.newest.size + 1000) this.entries = this.entries.filter(this.isCurrent);
    for (let at = this.firstAfter(usn); at < this.entries.length; at++)
      if (this.isCurrent(this.entries[at]!)) yield this.entries[at]!;
  }
  *downFrom(usn: number): Generator<Entry> {
    // Starts at usn itself if it is there, unlike after, which leaves it out.
    for (let at = this.firstAfter(usn) - 1; at >= 0; at--)
      if (this.isCurrent(this.entries[at]!)) yield this.entries[at]!;
  }
}
