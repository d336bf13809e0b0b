/** Everything that the people of a storm have done, and what must be left of it when all is calm. */
import { md5 } from '../../../core/md5';

export const wordsOf = (text: string): string[] => text.match(/word\d+x/g) ?? [];

interface Change {
  by: unknown;
  value: string;
  /** Somebody has put another value in its place who had it on the screen. */
  isOver: boolean;
}

export class Deeds {
  /** Words that stand in texts. */
  readonly written = new Set<string>();
  readonly deleted = new Set<string>();
  /** Notes that came out of the trash again. */
  readonly restored = new Set<string>();
  /** What each text says, by its hash: a device that shows a hash shows that text. */
  readonly texts = new Map<string, string>();
  /** Notes, notebooks, tags and boards that somebody has made, and those that somebody has deleted for good. */
  readonly made = new Map<string, string>();
  readonly gone = new Set<string>();
  /** All notes that a task has been in: it goes with the one that it is in. */
  private readonly places = new Map<string, Set<string>>();
  private readonly changes = new Map<string, Change[]>();

  write(text: string, words = wordsOf(text)): void {
    this.texts.set(md5(text), text);
    for (const word of words) this.written.add(word);
  }
  /** What is on the screen of whoever throws it away. */
  throwAway(hash: string): void {
    for (const word of wordsOf(this.texts.get(hash) ?? '')) this.deleted.add(word);
  }

  keepIn(id: string, note: string): void {
    const known = this.places.get(id);
    if (known) known.add(note);
    else this.places.set(id, new Set([note]));
  }

  /** Somebody gives a thing's field a new value in the place of the one that is shown. */
  change(id: string, field: string, by: unknown, value: string, shown: string): void {
    const key = `${id} ${field}`;
    let changes = this.changes.get(key);
    if (!changes) this.changes.set(key, (changes = [{ by: null, value: shown, isOver: false }]));
    const same = changes.filter((change) => change.value === shown);
    // Of several that look the same nobody knows which one was seen.
    for (const change of changes)
      if (change.by === by || (same.length === 1 && same[0] === change)) change.isOver = true;
    changes.push({ by, value, isOver: false });
  }
  /**
   * Two may change one thing at a time, and either value may stay; but never one that somebody has seen and replaced.
   * `currentValue` answers what the service has, undefined for what isn't there any more; `isTold` whether a device says that
   * something about it was refused.
   */
  missing(
    currentValue: (id: string, field: string) => string | undefined,
    isTold: (id: string) => boolean,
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
      // What lay below something that is gone lies elsewhere.
      if (!possible.includes(value) && !possible.some((one) => this.gone.has(one)))
        found.push(`The ${field} of ${id} is ${value} instead of ${possible.join(' or ')}`);
    }
    return found;
  }
}
