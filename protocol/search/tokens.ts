/**
 * A search is one line of text: plain words, and tokens of the form `tag:"to do"` that narrow it. App and service take it
 * apart in the same way.
 */
import { isSearchPrefix, SearchPrefix } from './prefixes';
import { TSearchResultType } from './resultTypes';

export interface SearchToken {
  /** Empty for a plain word. */
  prefix: string;
  value: string;
}

export const sanitizeQuotes = (text: string): string => text.replace(/[“”]/g, '"');

/** Blanks separate tokens, but not within quotes. A backslash before a quote makes it an ordinary letter. */
export function tokensOf(text: string): SearchToken[] {
  const parts = [''];
  for (const [piece] of text.matchAll(/\\["“”]|[\s\S]/gu)) {
    if (/^["“”]$/.test(piece)) parts.push('');
    else parts[parts.length - 1] += /^\\["“”]$/.test(piece) ? '"' : piece;
  }
  const tokens = [''];
  for (const [i, part] of parts.entries()) {
    const isQuoted = i % 2 === 1 && /\s/.test(part);
    const [first = '', ...rest] = isQuoted ? [part.replace(/\s/g, ' ')] : part.split(/\s/);
    tokens[tokens.length - 1] += first;
    // As arguments, the words of a long text would be too many.
    for (const word of rest) tokens.push(word);
  }
  return tokens.map((token) => {
    const [, prefix = '', value = token] = /^([^:]+):([\s\S]*)$/.exec(token) ?? [];
    return { prefix, value };
  });
}
export function writeToken({ prefix, value }: SearchToken, isAlwaysQuoted = false): string {
  const text = isAlwaysQuoted || /[\s"]/.test(value) ? `"${value.replaceAll('"', '\\"')}"` : value;
  return prefix ? `${prefix}:${text}` : text;
}

/** The same search, in which each plain word may be the beginning of one; phrases and what is left out stay as they are. */
export const withOpenWords = (text: string): string =>
  tokensOf(text.trim())
    .map((token) => {
      const { prefix, value } = token;
      const isWord = value !== '' && !/\s|\*$/.test(value) && !(prefix || value).startsWith('-');
      return writeToken(isWord && !isSearchPrefix(prefix) ? { prefix, value: `${value}*` } : token);
    })
    .join(' ');

/** Whether the text begins with "any:" and something to find: then one match is enough, and not all are needed. */
export function hasValidAny(text: string): boolean {
  const [first, ...rest] = tokensOf(text.trim());
  return first?.prefix === 'any' && first.value === '' && rest.some(({ prefix, value }) => prefix || value);
}

const prefixes: { readonly [K in TSearchResultType]?: string } = {
  [TSearchResultType.NOTEBOOK]: SearchPrefix.NOTEBOOK_GUID,
  [TSearchResultType.TAG]: SearchPrefix.TAG_GUID,
  [TSearchResultType.WORKSPACE]: SearchPrefix.SPACE_GUID,
  [TSearchResultType.AUTHOR]: SearchPrefix.CREATOR,
  [TSearchResultType.STACK]: SearchPrefix.STACK,
  [TSearchResultType.CONTAINS]: SearchPrefix.CONTAINS,
};
/** The token that finds what is in or of the object; a stack goes by its name. Empty where there is none. */
export function searchFilterFor(type: TSearchResultType, guid: string): string {
  const prefix = prefixes[type];
  return prefix ? writeToken({ prefix, value: guid }) : '';
}
