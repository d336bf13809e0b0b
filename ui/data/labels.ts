import { directionOf } from '../../core/direction';
import { withPlainLetters } from '../../core/words';
import { QDRS_NOTE_TITLE_LEN_MAX } from '../../protocol/service/limits';
import { getLocale } from '../i18n';

let collator = { locale: '', compare: (_a: string, _b: string): number => 0 };
/** The order of labels in lists. */
export function standardCompare(a: string, b: string): number {
  const locale = getLocale();
  if (collator.locale !== locale)
    collator = { locale, compare: new Intl.Collator(locale, { numeric: true }).compare };
  return collator.compare(a, b);
}
export const byLabel = (a: { label: string }, b: { label: string }): number =>
  standardCompare(a.label, b.label);

export const withoutAccents = (text: string): string => text.normalize('NFD').replace(/\p{M}/gu, '');
const plain = (text: string) => withPlainLetters(text.normalize('NFKD').replace(/\p{M}/gu, '').toLowerCase());
let typed = { query: '', plain: '' };
/** Whether a label holds what was typed; case, accents and forms of letters don't matter, as in a search. */
export function includeCompare(text: string, query: string): boolean {
  // Thousands of labels are compared with the same words.
  if (typed.query !== query) typed = { query, plain: plain(query.trim()) };
  return plain(text).includes(typed.plain);
}

export const isRTLText = (text: string): boolean => directionOf(text) === 'rtl';

/** A valid title for a note, made from any text. */
export function sanitizeNoteLabel(text: string, fallback: string): string {
  const cut = text.slice(0, QDRS_NOTE_TITLE_LEN_MAX).replace(/[\uD800-\uDBFF]$/, '');
  const line = cut.replace(/\r\n|[\r\n]/g, ' ').replace(/[\p{Cc}\u2028\u2029]/gu, '');
  return line.trim() || fallback;
}
