/** Accents and vowel points, which a search overlooks. Signs of scripts that can't do without theirs aren't among them. */
const ACCENTS =
  /[\u0300-\u036f\u0591-\u05bd\u05bf\u05c1\u05c2\u05c4\u05c5\u05c7\u0610-\u061a\u064b-\u065f\u0670\u06d6-\u06ed]/g;
/** Letters that aren't made of a plain one and an accent, but that people type as a plain one. */
const likeness: Readonly<Record<string, string>> = {
  ß: 'ss',
  ı: 'i',
  ς: 'σ',
  æ: 'ae',
  œ: 'oe',
  ø: 'o',
  ł: 'l',
  đ: 'd',
  ð: 'd',
  þ: 'th',
};
const LIKENESS = new RegExp(`[${Object.keys(likeness).join('')}]`, 'g');
/** A text in small letters, with plain ones in place of those above. */
export const withPlainLetters = (text: string): string =>
  // Most texts have none of them, and a search takes half as long as a replacement.
  text.search(LIKENESS) < 0 ? text : text.replace(LIKENESS, (letter) => likeness[letter]!);
/** Characters that only stretch a word, or choose how the one before them looks. */
const SILENT = /\u0640|[\ufe00-\ufe0f]|[\u200b-\u200f]/g;
const BETWEEN = /[^\p{L}\p{N}\p{M}\p{Extended_Pictographic}\p{Regional_Indicator}]+/gu;
/** Scripts without blanks between words, and emoji: each character is a word. */
const ALONE =
  /[\p{scx=Han}\p{scx=Hira}\p{scx=Kana}\p{scx=Thai}\p{scx=Laoo}\p{scx=Khmr}\p{scx=Mymr}\p{Extended_Pictographic}\p{Regional_Indicator}]\p{M}*/gu;

/**
 * No writing needs more accents on one letter. To order or draw endless ones takes the square of their number, also with
 * invisible characters between them. The skin tones of an emoji are drawn in the same way.
 */
const endless = (accents: string) => new RegExp(`([${accents}]{30})[${accents}]+`, 'gu');
const ENDLESS_ACCENTS = endless('\\p{M}\\p{Cf}\\p{Emoji_Modifier}');
export const limitAccents = (text: string): string => text.replace(ENDLESS_ACCENTS, '$1');
/** Folding also makes accents of some Arabic and Japanese letters, and takes out strokes between them. */
const ENDLESS_WHEN_FOLDED = endless('\\p{M}\\p{Cf}\u0640\ufcf2-\ufcf4\ufe71-\ufe7f\uff9e\uff9f');

const isPlain = (text: string): boolean => {
  for (let i = 0; i < text.length; i++) if (text.charCodeAt(i) > 127) return false;
  return true;
};
function fold(text: string, withAccents: boolean): string {
  if (isPlain(text))
    return ` ${text
      .toLowerCase()
      .replace(/[^a-z0-9]+/g, ' ')
      .trim()} `;
  let folded = text.replace(ENDLESS_WHEN_FOLDED, '$1').normalize('NFKD').replace(SILENT, '');
  if (!withAccents) folded = folded.replace(ACCENTS, '');
  folded = folded.toLowerCase().normalize('NFC');
  if (!withAccents) folded = withPlainLetters(folded);
  return ` ${folded.replace(BETWEEN, ' ').replace(ALONE, ' $& ').replace(/ {2,}/g, ' ').trim()} `;
}

/** Words as a search compares them: without accents, capitals and punctuation, a blank on either side of each. */
export const foldWords = (text: string): string => fold(text, false);
/** The same with their accents, for those who type them. */
export const foldAccentedWords = (text: string): string => fold(text, true);

/**
 * Whether folded text contains the words one after the other. With `isOpen` or an asterisk at the end, the last one may be
 * the beginning of a longer word.
 */
export function holdsWords(folded: string, words: string, isOpen = false): boolean {
  const wanted = foldWords(words).trim();
  if (!wanted) return true;
  return folded.includes(isOpen || words.endsWith('*') ? ` ${wanted}` : ` ${wanted} `);
}

/** The words of a text as it is shown. The vowels at the end are two signs when folded. */
const SHOWN = new RegExp(
  `${ALONE.source}[\u0e33\u0eb3]?|(?:(?!${ALONE.source})[\\p{L}\\p{N}\\p{M}\\u200b-\\u200f])+`,
  'gu',
);

/** How many characters of `word` belong to its beginning, which is given in folded form. */
function lengthOf(beginning: string, word: string): number {
  let length = 1;
  const isShort = () => foldWords(word.slice(0, length)).trim().length < beginning.length;
  while (length < word.length && (isShort() || /^\p{M}/u.test(word.slice(length)))) length++;
  return length;
}

/**
 * Where a search has found its words in a text that is shown. Only a word with an asterisk may be the beginning of a longer
 * one.
 */
export function placesOfWords(text: string, words: readonly string[]): { start: number; end: number }[] {
  const folded = foldWords(text);
  const found = words.filter((word) => foldWords(word).trim() && holdsWords(folded, word));
  if (!found.length) return [];
  const shown = [...text.matchAll(SHOWN)].flatMap(({ 0: shownWord, index: start }) =>
    foldWords(shownWord)
      .split(' ')
      .filter(Boolean)
      .map((word) => ({ word, start, end: start + shownWord.length })),
  );
  return found.flatMap((phrase) => {
    const whole = foldWords(phrase);
    const wanted = phrase.endsWith('*') ? whole.trimEnd() : whole;
    const count = whole.split(' ').length - 2;
    return shown.flatMap(({ start }, at) => {
      const here = shown.slice(at, at + count);
      const isFound = ` ${here.map(({ word }) => word).join(' ')} `.startsWith(wanted);
      if (!isFound) return [];
      const last = here.at(-1)!;
      const beginning = wanted.slice(wanted.lastIndexOf(' ') + 1);
      const end = beginning ? last.start + lengthOf(beginning, text.slice(last.start, last.end)) : last.end;
      return [{ start, end }];
    });
  });
}

/** A name as the index keeps it, so that a phrase can tell where it begins and ends. */
export const NAME_START = '^';
export const NAME_END = '$';
