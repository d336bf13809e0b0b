/** Finds notes by their contents, and notes that are similar to another. */
import { randomUUID } from 'node:crypto';
import { MILLIS_IN_SEVEN_DAYS } from '../../core/time';
import { foldWords, holdsWords } from '../../protocol/search';
import {
  cut,
  QDRS_PREFERENCE_SHORTCUTS,
  QDRS_RELATED_PLAINTEXT_LEN_MAX,
  type TNoteFilter,
  TNoteSortOrder,
} from '../../protocol/service';
import type { Desk } from '../desk';
import type { NoteRecord } from '../library';
import type { Service } from '../service';
import { documentOf } from './documents';
import { matcherOf } from './match';
import { type Found, notesOf } from './places';

export interface Hit extends Found {
  score: number;
}

const MOST_TIMES = 10;
/** Stops at a limit: the longest note may consist of one repeated word. */
function timesIn(text: string, word: string): number {
  let times = 0;
  for (let at = text.indexOf(word); at >= 0 && times < MOST_TIMES; at = text.indexOf(word, at + word.length))
    times++;
  return times;
}
/** A word in the title counts most, then a whole word. Repetitions count a little more. */
function scoreOf({ desk, note }: Found, words: readonly string[]): number {
  const { title, text } = documentOf(desk.library, note);
  let score = 0;
  for (const word of words) {
    if (holdsWords(title, word)) score += 3;
    const plain = word.replace(/\*$/, '');
    const times = timesIn(text, foldWords(plain).trimEnd());
    if (times && holdsWords(text, plain)) score += 1;
    score += times / MOST_TIMES;
  }
  return Math.round(score * 1000) / 1000;
}

/** Ranks notes for an empty search: first those with a reminder about now, then those among the shortcuts. */
function scorerOfUse(desks: readonly Desk[]): (found: Found) => number {
  const own = desks.find(({ isOwner }) => isOwner)?.library;
  const shortcuts = new Set(own?.preferences()[QDRS_PREFERENCE_SHORTCUTS]);
  return ({ desk, note: { guid, attributes } }) => {
    const { reminderTime, reminderDoneTime } = attributes;
    const isDue =
      reminderTime && !reminderDoneTime && Math.abs(reminderTime - desk.library.now()) < MILLIS_IN_SEVEN_DAYS;
    return (isDue ? 2 : 0) + (shortcuts.has(JSON.stringify(['Note', guid])) ? 1 : 0);
  };
}

const newestFirst = (a: Hit, b: Hit) => b.note.updated - a.note.updated;
/** Devices sort by the same words, without punctuation. */
const titleKey = ({ desk, note }: Hit) => documentOf(desk.library, note).title.trim() || note.title;
/** All in descending order. */
const orders: Readonly<Record<number, (a: Hit, b: Hit) => number>> = {
  [TNoteSortOrder.CREATED]: (a, b) => b.note.created - a.note.created,
  [TNoteSortOrder.RELEVANCE]: (a, b) => b.score - a.score || newestFirst(a, b),
  [TNoteSortOrder.UPDATE_SEQUENCE_NUMBER]: (a, b) => b.note.usn - a.note.usn,
  [TNoteSortOrder.TITLE]: (a, b) => (titleKey(a) < titleKey(b) ? 1 : titleKey(a) > titleKey(b) ? -1 : 0),
};

export function findNotes(
  service: Service,
  desks: readonly Desk[],
  { words, order, ascending, inactive, notebookGuid, tagGuids }: TNoteFilter,
  isWanted: (note: NoteRecord, desk: Desk) => boolean = () => true,
): Hit[] {
  const matchers = new Map(desks.map((desk) => [desk, matcherOf(service, desk, words ?? '')]));
  const found = notesOf(desks, (note, desk) => {
    const { test, isInTrash } = matchers.get(desk)!;
    if ((note.deleted !== null) !== (inactive === true || isInTrash)) return false;
    if (notebookGuid && note.notebookGuid !== notebookGuid) return false;
    if (tagGuids?.some((tag) => !note.tagGuids.includes(tag))) return false;
    return test(note) && isWanted(note, desk);
  });
  const score = words
    ? (found: Found) => scoreOf(found, matchers.get(found.desk)!.words)
    : scorerOfUse(desks);
  const hits = found.map((one): Hit => ({ ...one, score: score(one) }));
  hits.sort(orders[order ?? 0] ?? newestFirst);
  // The best match always comes first, even if ascending order is requested.
  return ascending && order !== TNoteSortOrder.RELEVANCE ? hits.reverse() : hits;
}

const MOST_COMPARED = 2000;
const MOST_WORDS = 25;
/** Finds notes that share rare words with a text, the most similar first. Words count by inverse document frequency. */
export function findRelatedNotes(desks: readonly Desk[], text: string, except?: string | null): Hit[] {
  const notes = notesOf(desks, ({ deleted, guid }) => deleted === null && guid !== except)
    .sort((a, b) => b.note.updated - a.note.updated)
    .slice(0, MOST_COMPARED);
  const texts = notes.map(({ desk, note }) => documentOf(desk.library, note).text);
  const words = [...new Set(foldWords(cut(text, QDRS_RELATED_PLAINTEXT_LEN_MAX)).trim().split(' '))]
    .filter((word) => word.length > 3)
    .slice(0, 500);
  const holdersOf = new Map(words.map((word): [string, number[]] => [word, []]));
  // Each text is read once, and not for each word.
  for (const [i, one] of texts.entries())
    for (const word of new Set(one.split(' '))) holdersOf.get(word)?.push(i);
  const weighted = [...holdersOf.values()]
    .map((holders) => ({ holders, weight: Math.log(notes.length / Math.max(1, holders.length)) }))
    .filter(({ holders, weight }) => holders.length > 0 && weight > 0.5)
    .sort((a, b) => b.weight - a.weight)
    .slice(0, MOST_WORDS);
  const scores = new Map<number, number>();
  for (const { holders, weight } of weighted)
    for (const i of holders) scores.set(i, (scores.get(i) ?? 0) + weight);
  return [...scores]
    .map(([i, score]): Hit => ({ ...notes[i]!, score: Math.round(score * 1000) / 1000 }))
    .sort((a, b) => b.score - a.score);
}

/** Identifies the search for a later log request. */
export const newSearchInfo = (searchStr: string) => ({ searchGuid: randomUUID(), searchStr });
export const contextBytes = ({ searchGuid, searchStr }: ReturnType<typeof newSearchInfo>): Uint8Array =>
  new TextEncoder().encode(JSON.stringify({ 1: { str: searchGuid }, 2: { str: searchStr } }));
