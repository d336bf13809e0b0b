/** Words as a search compares them: without accents, capitals and punctuation, a blank on either side of each. */
export const foldWords = (text: string): string =>
  ` ${text
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replaceAll('ß', 'ss')
    .replaceAll('ı', 'i')
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()} `;

/** Scripts that put no blanks between words. */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

/** Whether folded text holds the words one after the other; with an asterisk at the end the last may go on. */
export function holdsWords(folded: string, words: string, isOpen = false): boolean {
  const wanted = foldWords(words).trim();
  if (!wanted) return true;
  if (UNSPACED.test(wanted)) return folded.includes(wanted);
  return folded.includes(isOpen || words.endsWith('*') ? ` ${wanted}` : ` ${wanted} `);
}
