/** Suggests a correction for a mistyped word: the most similar one in the notes. */
import { foldWords, writeToken } from '../../protocol/search';
import type { Desk } from '../desk';
import { documentOf } from './documents';
import { notesOf } from './places';

/** In characters. The service answers nobody else meanwhile. */
const MOST_READ = 2 * 1024 * 1024;
/** The number of notes that contain each word. Texts for which there is no room any more are left out. */
function vocabularyOf(desks: readonly Desk[]): Map<string, number> {
  const counts = new Map<string, number>();
  let room = MOST_READ;
  for (const { desk, note } of notesOf(desks, ({ deleted }) => deleted === null)) {
    const { text } = documentOf(desk.library, note);
    if (text.length > room) continue;
    room -= text.length;
    for (const word of new Set(text.trim().split(' '))) counts.set(word, (counts.get(word) ?? 0) + 1);
  }
  return counts;
}

/**
 * The Damerau-Levenshtein distance: counts missing, additional, wrong and swapped letters, up to `most`. Any larger number is
 * returned as `most + 1`.
 */
function mistakesBetween(a: string, b: string, most: number): number {
  if (Math.abs(a.length - b.length) > most) return most + 1;
  // One row for each letter of `a`. More than `most` letters of `b` before or behind it, there are too many mistakes anyway.
  const width = 2 * most + 1;
  let beforeLast: number[] = [];
  let last = Array.from({ length: width }, (_, k) => (k < most ? most + 1 : k - most));
  for (let i = 1; i <= a.length; i++) {
    const row: number[] = [];
    for (let k = 0; k < width; k++) {
      const j = i + k - most;
      const isSame = a[i - 1] === b[j - 1];
      row[k] = Math.min((last[k + 1] ?? most) + 1, (row[k - 1] ?? most) + 1, last[k]! + (isSame ? 0 : 1));
      if (i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1])
        row[k] = Math.min(row[k]!, beforeLast[k]! + 1);
    }
    if (Math.min(...row) > most) return most + 1;
    beforeLast = last;
    last = row;
  }
  return last[b.length - a.length + most]!;
}

/** Each is compared with all words of all notes, letter by letter. */
const MOST_CORRECTED = 5;
const LONGEST_CORRECTED = 50;
/** Replaces unknown words. Null if nothing could be replaced. */
export function correctionOf(desks: readonly Desk[], words: readonly string[]): string | null {
  const vocabulary = vocabularyOf(desks);
  const known = [...vocabulary.keys()];
  let isCorrected = false;
  let unknown = 0;
  const corrected = words.map((written) => {
    const word = foldWords(written).trim();
    if (word.includes(' ')) return writeToken({ prefix: '', value: written });
    if (known.some((one) => one.startsWith(word))) return written;
    if (word.length > LONGEST_CORRECTED || ++unknown > MOST_CORRECTED) return written;
    // In a short word, a single letter is already a lot.
    const most = word.length < 4 ? 0 : word.length < 8 ? 1 : 2;
    let best: string | undefined;
    let fewest = most + 1;
    for (const [one, count] of vocabulary) {
      const mistakes = mistakesBetween(word, one, most);
      if (mistakes < fewest || (best && mistakes === fewest && count > vocabulary.get(best)!)) {
        best = one;
        fewest = mistakes;
      }
    }
    isCorrected ||= best !== undefined;
    return best ?? written;
  });
  return isCorrected ? corrected.join(' ') : null;
}
