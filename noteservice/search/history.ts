/** Recent searches, which are suggested when the user searches again. */
import { foldWords, holdsWords } from '../../protocol/search';
import type { Service } from '../service';

const TABLE = 'searched';
const MOST_KEPT = 50;

/** The latest first. */
const searchesOf = ({ journal }: Service, user: number): readonly string[] =>
  journal.table<string[]>(TABLE).get(String(user)) ?? [];

export function rememberSearch(service: Service, user: number, words: string): void {
  const known = searchesOf(service, user);
  // An open list of results repeats its search whenever something changes.
  if (!words || known[0] === words) return;
  const folded = foldWords(words);
  const next = [words, ...known.filter((one) => foldWords(one) !== folded)].slice(0, MOST_KEPT);
  service.journal.commit(() => service.journal.set(TABLE, String(user), next));
}

/** Searches that have a word beginning with each typed one, but not the typed text itself. */
export function latestSearches(service: Service, user: number, typed: readonly string[]): string[] {
  const written = foldWords(typed.join(' '));
  return searchesOf(service, user).filter((one) => {
    const folded = foldWords(one);
    return folded !== written && typed.every((word) => holdsWords(folded, word, true));
  });
}
