/**
 * A search is one line of text: plain words, and tokens of the form `tag:"to do"` that narrow it. Here a stored text
 * becomes what the search screen shows: the words, and each token as a filter with a name that people know.
 */
import { createLogger } from '../../core/logger';
import {
  notebookLabelQuery,
  otherUsersProfileQuery,
  spaceLabelQuery,
  tagLabelQuery,
} from '../data/documents';
import { containsTitle } from './contains';

const logger = createLogger('search');

export type SearchFilterIcon = 'notebook' | 'tag' | 'space' | 'person' | 'attachment' | 'contains';
/** A filter as screens hand it to each other. Two with the same query are one. */
export interface SearchFilter {
  id?: string;
  label: string;
  icon: SearchFilterIcon;
  /** One token of search text. */
  query: string;
  profileID?: string;
}

interface Token {
  prefix: string;
  value: string;
}
interface Kind {
  icon: SearchFilterIcon;
  isAlwaysQuoted?: boolean;
  /** The value is an id, and this is the name of what it stands for. */
  nameOf?(id: string): Promise<string | null>;
}
const profileOf = (userID: string) => `Profile:USR:${userID}`;
const kinds: Readonly<Record<string, Kind>> = {
  notebook: { icon: 'notebook', isAlwaysQuoted: true },
  nbGuid: { icon: 'notebook', nameOf: (id) => notebookLabelQuery.execute({ id }) },
  tag: { icon: 'tag', isAlwaysQuoted: true },
  tagGuid: { icon: 'tag', nameOf: (id) => tagLabelQuery.execute({ id }) },
  space: { icon: 'space', isAlwaysQuoted: true },
  spaceGuid: { icon: 'space', nameOf: (id) => spaceLabelQuery.execute({ id }) },
  author: { icon: 'person', isAlwaysQuoted: true },
  creatorID: {
    icon: 'person',
    nameOf: async (id) => (await otherUsersProfileQuery.execute({ id: profileOf(id) }))?.label,
  },
  contains: { icon: 'contains' },
};

export const sanitizeQuotes = (text: string): string => text.replace(/[“”]/g, '"');

/** Blanks separate tokens, but not within quotes. A backslash before a quote makes it an ordinary letter. */
function tokensOf(text: string): Token[] {
  const parts = [''];
  for (const [piece] of text.matchAll(/\\["“”]|[\s\S]/gu)) {
    if (/^["“”]$/.test(piece)) parts.push('');
    else parts[parts.length - 1] += /^\\["“”]$/.test(piece) ? '"' : piece;
  }
  const tokens = [''];
  for (const [i, part] of parts.entries()) {
    const isQuoted = i % 2 === 1 && part.includes(' ');
    const [first = '', ...rest] = isQuoted ? [part.replace(/\s/g, ' ')] : part.split(' ');
    tokens[tokens.length - 1] += first;
    tokens.push(...rest);
  }
  return tokens.map((token) => {
    const [, prefix = '', value = token] = /^([^:]+):([\s\S]*)$/.exec(token) ?? [];
    return { prefix, value };
  });
}
function write({ prefix, value }: Token, isAlwaysQuoted = false): string {
  const text = isAlwaysQuoted || /[ "]/.test(value) ? `"${value.replaceAll('"', '\\"')}"` : value;
  return prefix ? `${prefix}:${text}` : text;
}
function kindOf({ prefix, value }: Token): Kind | undefined {
  if (!prefix || value.endsWith('*')) return undefined;
  if (Object.hasOwn(kinds, prefix)) return kinds[prefix];
  logger.warn('Unexpected prefix:', prefix);
  return undefined;
}

/** Whether the text begins with "any:" and something to find: then one match is enough, and not all are needed. */
export function hasValidAny(text: string): boolean {
  const [first, ...rest] = tokensOf(text.trim());
  return first?.prefix === 'any' && first.value === '' && rest.some(({ value }) => value !== '');
}

async function filterOf(token: Token, { icon, isAlwaysQuoted, nameOf }: Kind): Promise<SearchFilter> {
  const { prefix, value } = token;
  const query = write(token, isAlwaysQuoted);
  if (!nameOf) {
    return { label: (prefix === 'contains' && containsTitle(value)) || value, icon, query };
  }
  const label = await nameOf(value);
  // What it names is gone, or isn't here yet. Its id would tell nobody anything.
  if (!label) throw new Error(`Nothing is known of ${query}`);
  return { id: value, label, icon, query, ...(icon === 'person' && { profileID: profileOf(value) }) };
}

/**
 * The plain words and the filters of a text; both are empty when there is nothing to take apart. It fails when a filter
 * names something that can't be found: the text is then best searched as it stands.
 */
export async function getParsedQuery(text: string): Promise<{ newLookup: string; filters: SearchFilter[] }> {
  const nothing = { newLookup: '', filters: [] };
  // Filters narrow a search one after the other; those of an "any" widen it.
  if (hasValidAny(text)) return nothing;
  const words: string[] = [];
  const typed: [Token, Kind][] = [];
  for (const token of tokensOf(text.trim())) {
    const kind = kindOf(token);
    if (kind) typed.push([token, kind]);
    else words.push(write(token));
  }
  if (typed.length === 0 || typed.some(([token]) => !token.value)) return nothing;
  const filters = await Promise.all(typed.map(([token, kind]) => filterOf(token, kind)));
  return { newLookup: words.join(' ').trim(), filters };
}
