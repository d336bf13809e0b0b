/**
 * What the search screen shows of a search: its plain words, and each token that narrows it as a filter with a name that
 * people know.
 */
import { createLogger } from '../../../../core/logger';
import {
  hasValidAny,
  SearchPrefix,
  type SearchToken,
  tokensOf,
  writeToken,
} from '../../../../protocol/search';
import {
  notebookLabelQuery,
  otherUsersProfileQuery,
  spaceLabelQuery,
  tagLabelQuery,
} from '../../../data/documents';
import { I18NTable, translate } from '../../../i18n';
import { getContainsFilterTitle } from './contains';
import { dateRangeOf } from './dateRanges';

export { hasValidAny, type SearchToken, sanitizeQuotes } from '../../../../protocol/search';

const logger = createLogger('search');

const SearchFilterType = {
  Text: 0,
  Notebook: 1,
  NotebookID: 2,
  Tag: 3,
  TagID: 4,
  CreatorID: 5,
  Space: 6,
  SpaceID: 7,
  Author: 8,
  Contains: 9,
  Reminders: 10,
  Created: 11,
  Updated: 12,
} as const;
type SearchFilterType = (typeof SearchFilterType)[keyof typeof SearchFilterType];

/** A token that narrows the search. */
interface TypedFilter {
  type: SearchFilterType;
  /** The token's value as people mean it; an id where the token has one. */
  label: string;
  /** The whole token as search text. */
  value: string;
}

export type SearchFilterIcon =
  'notebook' | 'tag' | 'space' | 'person' | 'attachment' | 'contains' | 'reminder' | 'calendar' | 'source';
/** A filter as screens hand it to each other, and as one pill shows it. Two with the same query are one. */
export interface SearchFilter {
  id?: string;
  label: string;
  icon: SearchFilterIcon;
  /** One token of search text. */
  query: string;
  /** The person whose picture takes the icon's place. */
  profileID?: string;
  profileImageUrl?: string;
  backgroundColor?: string;
  closeButtonIcon?: string;
}

const types: Readonly<Record<string, { type: SearchFilterType; isAlwaysQuoted?: boolean }>> = {
  [SearchPrefix.CREATOR]: { type: SearchFilterType.CreatorID },
  [SearchPrefix.NOTEBOOK_GUID]: { type: SearchFilterType.NotebookID },
  [SearchPrefix.NOTEBOOK]: { type: SearchFilterType.Notebook, isAlwaysQuoted: true },
  [SearchPrefix.TAG_GUID]: { type: SearchFilterType.TagID },
  [SearchPrefix.TAG]: { type: SearchFilterType.Tag, isAlwaysQuoted: true },
  [SearchPrefix.AUTHOR]: { type: SearchFilterType.Author, isAlwaysQuoted: true },
  [SearchPrefix.SPACE]: { type: SearchFilterType.Space, isAlwaysQuoted: true },
  [SearchPrefix.SPACE_GUID]: { type: SearchFilterType.SpaceID },
  [SearchPrefix.CONTAINS]: { type: SearchFilterType.Contains },
  [SearchPrefix.REMINDER_ORDER]: { type: SearchFilterType.Reminders },
  [SearchPrefix.CREATED]: { type: SearchFilterType.Created },
  [SearchPrefix.UPDATED]: { type: SearchFilterType.Updated },
};

function typeOf({ prefix, value }: SearchToken) {
  if (!prefix || (value.endsWith('*') && prefix !== SearchPrefix.REMINDER_ORDER)) return undefined;
  if (Object.hasOwn(types, prefix)) return types[prefix];
  logger.warn('Unexpected prefix:', prefix);
  return undefined;
}

/** The plain words of a text, and the tokens that narrow the search. None when there is nothing to take apart. */
function getConvertedSearchSyntaxResult(
  text: string | null | undefined,
): { newLookup: string; typedFilters: TypedFilter[] } | null {
  const words: string[] = [];
  const typedFilters: TypedFilter[] = [];
  for (const token of tokensOf((text ?? '').trim())) {
    const known = typeOf(token);
    if (known)
      typedFilters.push({
        type: known.type,
        label: token.value,
        value: writeToken(token, known.isAlwaysQuoted),
      });
    else words.push(writeToken(token));
  }
  // If one part can't be understood, none is used.
  if (typedFilters.length === 0 || typedFilters.some(({ label }) => !label)) return null;
  return { newLookup: words.join(' ').trim(), typedFilters };
}

const profileOf = (userID: string) => `Profile:USR:${userID}`;
/** How a filter is shown. Where its value is an id, `nameOf` finds what people call it. */
const looks: Partial<
  Record<
    SearchFilterType,
    { icon: SearchFilterIcon; nameOf?(id: string): Promise<string | null | undefined> }
  >
> = {
  [SearchFilterType.Notebook]: { icon: 'notebook' },
  [SearchFilterType.NotebookID]: { icon: 'notebook', nameOf: (id) => notebookLabelQuery.execute({ id }) },
  [SearchFilterType.Tag]: { icon: 'tag' },
  [SearchFilterType.TagID]: { icon: 'tag', nameOf: (id) => tagLabelQuery.execute({ id }) },
  [SearchFilterType.Space]: { icon: 'space' },
  [SearchFilterType.SpaceID]: { icon: 'space', nameOf: (id) => spaceLabelQuery.execute({ id }) },
  [SearchFilterType.Author]: { icon: 'person' },
  [SearchFilterType.CreatorID]: {
    icon: 'person',
    nameOf: async (id) => (await otherUsersProfileQuery.execute({ id: profileOf(id) }))?.label,
  },
};

async function filterOf({ type, label: value, value: query }: TypedFilter): Promise<SearchFilter> {
  if (type === SearchFilterType.Reminders)
    return { label: translate(I18NTable.Search, 'remindersFilterLabel'), icon: 'reminder', query };
  if (type === SearchFilterType.Created || type === SearchFilterType.Updated)
    return { label: dateRangeOf(query)?.label ?? value, icon: 'calendar', query };
  const { icon, nameOf } = looks[type] ?? { icon: 'contains' };
  if (!nameOf) return { label: (icon === 'contains' && getContainsFilterTitle(query)) || value, icon, query };
  const label = await nameOf(value);
  // What it names is gone, or isn't here yet. Its id would mean nothing to the user.
  if (!label) throw new Error(`Nothing is known of ${query}`);
  return { id: value, label, icon, query, ...(icon === 'person' && { profileID: profileOf(value) }) };
}

/**
 * What the search screen shows of a text: its plain words and its filters by name, or neither. It fails when a filter
 * names something that can't be found: the text is then best searched as it stands.
 */
export async function getParsedQuery(text: string): Promise<{ newLookup: string; filters: SearchFilter[] }> {
  // Filters narrow a search one after the other; those of an "any" widen it.
  const found = hasValidAny(text) ? null : getConvertedSearchSyntaxResult(text);
  return {
    newLookup: found?.newLookup ?? '',
    filters: await Promise.all((found?.typedFilters ?? []).map(filterOf)),
  };
}
