/** Everything that people have done in a storm, and what must be left of it in the end. */
import { md5 } from '../../../core/md5';

export const wordsOf = (text: string): string[] => text.match(/word\d+x/g) ?? [];

interface Change {
  by: unknown;
  value: string;
  /** Somebody who saw this value has replaced it. */
  isOver: boolean;
}

export class Deeds {
  /** Words that were written into texts. */
  readonly written = new Set<string>();
  readonly deleted = new Set<string>();
  /** The hashes of texts that somebody has thrown away. Some of these texts become known later. */
  private readonly thrownAway = new Set<string>();
  /** Notes that came out of the trash again. */
  readonly restored = new Set<string>();
  /** Each text by its hash: a device that shows a hash shows that text. */
  readonly texts = new Map<string, string>();
  /** Notes, notebooks, tags and boards that somebody has made, and those that somebody has deleted for good. */
  readonly made = new Map<string, string>();
  readonly gone = new Set<string>();
  /** All notes that a task has been in: it is deleted with the one that it is in. */
  private readonly places = new Map<string, Set<string>>();
  private readonly changes = new Map<string, Change[]>();

  write(text: string, words = wordsOf(text)): void {
    this.texts.set(md5(text), text);
    for (const word of words) this.written.add(word);
  }
  /** Somebody throws away a text that they see. */
  throwAway(hash: string): void {
    this.thrownAway.add(hash);
  }
  /** The words that somebody has deleted, alone or with a whole text. */
  allDeleted(): ReadonlySet<string> {
    const texts = [...this.thrownAway].map((hash) => this.texts.get(hash) ?? '');
    return new Set([...this.deleted, ...texts.flatMap(wordsOf)]);
  }

  keepIn(id: string, note: string): void {
    const known = this.places.get(id);
    if (known) known.add(note);
    else this.places.set(id, new Set([note]));
  }

  /** Tasks of a note that another one has replaced are there as copies. */
  forgetTasksWithout(hasNote: (id: string) => boolean): void {
    for (const notes of this.places.values())
      for (const note of notes) if (!hasNote(note)) this.gone.add(note);
  }

  /** Somebody gives a field a new value, in place of the one that is shown. */
  change(id: string, field: string, by: unknown, value: string, shown: string): void {
    const key = `${id} ${field}`;
    let changes = this.changes.get(key);
    if (!changes) this.changes.set(key, (changes = [{ by: null, value: shown, isOver: false }]));
    const same = changes.filter((change) => change.value === shown);
    // If several changes have the same value, nobody knows which one was seen.
    for (const change of changes)
      if (change.by === by || (same.length === 1 && same[0] === change)) change.isOver = true;
    changes.push({ by, value, isOver: false });
  }
  /**
   * Finds what is lost. Two people may change something at the same time, and either value may stay, but never one that
   * somebody has seen and replaced. `currentValue` returns what the service has, or undefined if the thing is gone.
   * `isTold` says whether a device shows that something about it was refused.
   */
  missing(
    currentValue: (id: string, field: string) => string | undefined,
    isTold: (id: string) => boolean,
    /** A title that was refused goes where the text has gone. */
    titles: ReadonlySet<string>,
  ): string[] {
    const found: string[] = [];
    const isThere = (id: string) => currentValue(id, 'existence') !== undefined;
    for (const [id, kind] of this.made)
      if (
        ![id, ...(this.places.get(id) ?? [])].some((one) => this.gone.has(one) || isTold(one)) &&
        !isThere(id)
      )
        found.push(`The ${kind} ${id} is lost`);
    for (const [key, changes] of this.changes) {
      const [id = '', ...rest] = key.split(' ');
      const field = rest.join(' ');
      const value = currentValue(id, field);
      if (value === undefined || isTold(id)) continue;
      const possible = changes.filter(({ isOver }) => !isOver).map((change) => change.value);
      if (field === 'title' && possible.some((one) => titles.has(one))) continue;
      // What was below something that is gone has moved elsewhere.
      if (!possible.includes(value) && !possible.some((one) => this.gone.has(one)))
        found.push(`The ${field} of ${id} is ${value} instead of ${possible.join(' or ')}`);
    }
    return found;
  }
}
