/*
 * Keeps saved searches, preferences and linked notebooks in the owner's tables. Every write runs
 * inside commit and takes a number from next, which also logs the change, so a failure part way
 * leaves table and log to the same undo. Searches also keep the index of names in step, while all
 * preferences share one record and one number.
 */
import { QDRS_MAX_PREFERENCES, type TLinkedNotebook, type TSavedSearch } from '../../protocol/service';
import { conflict, overLimit } from '../failures';
import { Tags } from './tags';

/** What only the owner has: searches, preferences, and links to notebooks of others. */
export class OwnThings extends Tags {
  private putSearch(search: TSavedSearch): TSavedSearch {
    const { seed: _, ...rest } = search;
    const guid = search.guid!;
    // Must come before the put, since the old name is read from the table. A new search has none
    // there, so its name is only added.
    this.rename('search', guid, this.table<TSavedSearch>('search').get(guid)?.name, search.name ?? null);
    const saved = { ...rest, updateSequenceNum: this.next('search', guid) };
    this.put('search', guid, saved);
    return saved;
  }
  createSearch(given: TSavedSearch): TSavedSearch {
    return this.commit(() => {
      const guid = this.newGuid(given.seed, 'SavedSearch', 'search');
      const name = this.checkName('search', 'SavedSearch', given.name);
      this.checkLimit('search', 'SavedSearch', this.limits.userSavedSearchesMax);
      return this.putSearch({ guid, name, query: given.query ?? '' });
    });
  }
  updateSearch(given: TSavedSearch): number {
    return this.commit(() => {
      const old = this.search(given.guid);
      // Passing its own guid lets a search called Trips become trips, although both names have the
      // same lower-case key.
      if (given.name && given.name !== old.name)
        this.checkName('search', 'SavedSearch', given.name, old.guid!);
      return this.putSearch({ ...old, name: given.name ?? old.name, query: given.query ?? old.query })
        .updateSequenceNum!;
    });
  }
  expungeSearch(guid: string): number {
    return this.commit(() => {
      this.rename('search', guid, this.search(guid).name, null);
      this.put('search', guid, null);
      return this.next('search', guid, true);
    });
  }

  private get keptPreferences() {
    return this.table<{ values: Record<string, string[]>; usn: number }>('preferences').get('all');
  }
  preferences(): Record<string, string[]> {
    return this.keptPreferences?.values ?? {};
  }
  preferencesVersion(): number {
    return this.keptPreferences?.usn ?? 0;
  }
  /** With `read`, the version that the caller has read, throws if the preferences have changed since. */
  updatePreferences(values: Record<string, string[]>, read?: number | null): void {
    this.commit(() => {
      if (read != null && read !== this.preferencesVersion()) throw conflict('Preferences.updateSequenceNum');
      const known = this.preferences();
      const all = { ...known, ...values };
      const count = Object.keys(all).length;
      // Merging never drops a key, so the count can't shrink. An account already above the limit
      // may still change its values; only a new key fails.
      if (count > QDRS_MAX_PREFERENCES && count > Object.keys(known).length) throw overLimit('Preferences');
      this.put('preferences', 'all', { values: all, usn: this.next('preferences', 'all') });
    });
  }

  putLinkedNotebook(linked: TLinkedNotebook): TLinkedNotebook {
    return this.commit(() => {
      // Replacing a known link works even when the table is full.
      if (!this.table('linked').has(linked.guid!))
        this.checkLimit('linked', 'LinkedNotebook', this.limits.userLinkedNotebookMax);
      const saved = { ...linked, updateSequenceNum: this.next('linked', linked.guid!) };
      this.put('linked', linked.guid!, saved);
      return saved;
    });
  }
  expungeLinkedNotebook(guid: string): number {
    return this.commit(() => {
      // Called for its throw alone, so that an unknown guid logs no deletion and takes no number.
      this.linkedNotebook(guid);
      this.put('linked', guid, null);
      return this.next('linked', guid, true);
    });
  }
}
