import { foldWords } from '../../core/words';
import { isSearchPrefix, SearchPrefix } from './prefixes';
import { hasValidAny, type SearchToken, tokensOf } from './tokens';

/** What a search asks of notes: all terms must fit, or any may. */
export interface SearchTerms {
  isAny: boolean;
  terms: readonly SearchTerm[];
}
interface SearchTerm extends SearchToken {
  /** Notes that fit are left out. */
  isExcluded: boolean;
}

function termOf({ prefix, value }: SearchToken): SearchTerm {
  const isExcluded = (prefix || value).startsWith('-');
  const name = isExcluded && prefix ? prefix.slice(1) : prefix;
  const rest = isExcluded && !prefix ? value.slice(1) : value;
  // Any other colon belongs to a word, such as an address.
  return name && !isSearchPrefix(name)
    ? { prefix: '', value: `${name}:${rest}`, isExcluded }
    : { prefix: name, value: rest, isExcluded };
}
/** A filter needs a value, and signs alone are no words. */
const isMeant = ({ prefix, value }: SearchTerm): boolean =>
  value !== '' && ((prefix !== '' && prefix !== SearchPrefix.TITLE) || foldWords(value).trim() !== '');

/** The first ones tell enough of a pasted text, and everybody waits while the service looks for each in each note. */
const MOST_WORDS = 50;
export function termsOf(text: string): SearchTerms {
  const isAny = hasValidAny(text);
  const tokens = tokensOf(text.trim());
  let words = 0;
  const terms = (isAny ? tokens.slice(1) : tokens)
    .map(termOf)
    .filter((term) => isMeant(term) && (term.prefix !== '' || ++words <= MOST_WORDS));
  return { isAny, terms };
}

/** The plain words of a search, as they are to be looked for elsewhere. */
export const plainWordsOf = (text: string): string[] =>
  markedWordsOf(text).map((word) => word.replace(/\*$/, ''));

/** Fewer letters begin nearly every word. */
const LEAST_BEGINNING = 3;
/**
 * What is marked in the notes that a search finds: its plain words, with an asterisk if they may go on, as nearly all may
 * where people search.
 */
export const markedWordsOf = (text: string): string[] =>
  termsOf(text)
    .terms.filter(({ prefix, isExcluded }) => !prefix && !isExcluded)
    .map(({ value }) => {
      const word = value.replace(/[*:;,.!?]+$/, '');
      const isOpen = value.endsWith('*') || (word.length >= LEAST_BEGINNING && !word.includes(' '));
      return isOpen ? `${word}*` : word;
    });
