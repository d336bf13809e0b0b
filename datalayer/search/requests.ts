/** The records of a search of several kinds at once, and how its parts are taken out and put together again. */
import { TSearchResultType } from '../../protocol/search';
import { CoreEntityTypes } from '../contracts/constants';
import { convertGuidFromService, convertGuidToService } from '../convert/registry';

export { searchFilterFor as composeSearchFilterString, TSearchResultType } from '../../protocol/search';

/** The order of results; the service has the same numbers. */
export const SearchExSortOrder = { CREATED: 1, UPDATED: 2, RELEVANCE: 3, TITLE: 5 } as const;
/** Where the words are looked for: in everything that people read, or in names and titles alone. */
export const SearchExTextField = { ALL: 0, NAME: 1 } as const;
export const LocalSearchMode = { Default: 'Default', Strict: 'Strict' } as const;
export type LocalSearchMode = (typeof LocalSearchMode)[keyof typeof LocalSearchMode];

export interface SearchExResultSpec {
  type: TSearchResultType;
  maxResults?: number | null;
  startIndex?: number | null;
  sort?: number | null;
  ascending?: boolean | null;
  textSearchField?: number | null;
}
export interface SearchExArgs {
  query?: { searchStr?: string | null } | null;
  param?: { resultSpec?: SearchExResultSpec[] | null } | null;
  /** Asks for what is like a text, a page or a note. */
  queryContext?: { text?: string | null; url?: string | null; noteID?: string | null } | null;
  localSearchMode?: LocalSearchMode | null;
}

export interface SearchLogInfo {
  searchGuid: string;
  searchStr: string;
}
export interface SearchExItem {
  type: TSearchResultType;
  /** Of the graph. */
  id: string;
  label: string | null;
  score: number | null;
  searchFilter: string | null;
  highlight: unknown;
  /** Of notes alone. */
  updated?: number | null;
  snippet?: string | null;
}
export interface SearchExResultGroup {
  type: TSearchResultType;
  results: SearchExItem[];
  totalResultCount: number;
  startIndex: number;
  highlight: unknown;
}
export interface SearchExResult {
  results: SearchExResultGroup[];
  meta: { searchLogInfo?: SearchLogInfo | null } | null;
  custom: Record<string, unknown> | null;
}

export const emptySearchExResult = (): SearchExResult => ({ results: [], meta: null, custom: null });
export const emptyResultGroup = (type: TSearchResultType): SearchExResultGroup => ({
  type,
  results: [],
  totalResultCount: 0,
  startIndex: 0,
  highlight: null,
});

export const getSearchString = ({ query }: SearchExArgs): string => query?.searchStr ?? '';
export const getLocalSearchMode = ({ localSearchMode }: SearchExArgs): LocalSearchMode =>
  localSearchMode ?? LocalSearchMode.Default;

const specsOf = ({ param }: SearchExArgs): readonly SearchExResultSpec[] => param?.resultSpec ?? [];
export const findResultSpec = (args: SearchExArgs, type: TSearchResultType): SearchExResultSpec | null =>
  specsOf(args).find((spec) => spec.type === type) ?? null;

/** The request for those kinds alone, and for that text field alone if one is given; null when nothing is left of it. */
export function selectResultGroups(
  args: SearchExArgs,
  types: ReadonlySet<TSearchResultType>,
  textSearchField?: number,
): SearchExArgs | null {
  const resultSpec = specsOf(args).filter(
    (spec) =>
      types.has(spec.type) &&
      (textSearchField === undefined || (spec.textSearchField ?? SearchExTextField.ALL) === textSearchField),
  );
  return resultSpec.length > 0 ? { ...args, param: { ...args.param, resultSpec } } : null;
}
export const selectResultGroup = (
  args: SearchExArgs,
  type: TSearchResultType,
  textSearchField?: number,
): SearchExArgs | null => selectResultGroups(args, new Set([type]), textSearchField);

export const DEFAULT_MAX_RESULTS = 128;
/** Fills in what the request leaves open, in place. */
export function setDefaults(args: SearchExArgs): void {
  for (const spec of args.param?.resultSpec ?? []) {
    spec.startIndex ??= 0;
    spec.maxResults ||= DEFAULT_MAX_RESULTS;
    spec.sort ||= SearchExSortOrder.RELEVANCE;
    spec.textSearchField ??= SearchExTextField.ALL;
  }
}

/**
 * One group for each kind that was asked for, in the order in which it was asked: callers read the first one's count, also
 * when there is nothing.
 */
export async function combineResults(
  args: SearchExArgs,
  searches: readonly Promise<SearchExResult>[],
): Promise<SearchExResult> {
  const combined = emptySearchExResult();
  const found: SearchExResultGroup[] = [];
  for (const { results, meta, custom } of await Promise.all(searches)) {
    found.push(...results);
    combined.meta ??= meta;
    combined.custom ??= custom;
  }
  for (const { type, maxResults } of specsOf(args)) {
    const at = found.findIndex((group) => group.type === type);
    const group = at < 0 ? emptyResultGroup(type) : found.splice(at, 1)[0]!;
    if (maxResults) group.results.length = Math.min(group.results.length, maxResults);
    combined.results.push(group);
  }
  return combined;
}

/** People are found by the number of their account. */
const USER = 'USR';
const nodeTypes: { readonly [K in TSearchResultType]?: string } = {
  [TSearchResultType.NOTE]: CoreEntityTypes.Note,
  [TSearchResultType.NOTEBOOK]: CoreEntityTypes.Notebook,
  [TSearchResultType.WORKSPACE]: CoreEntityTypes.Workspace,
  [TSearchResultType.TAG]: CoreEntityTypes.Tag,
  [TSearchResultType.AUTHOR]: CoreEntityTypes.Profile,
  [TSearchResultType.STACK]: CoreEntityTypes.Stack,
  [TSearchResultType.MESSAGE]: CoreEntityTypes.Message,
};
export function serviceGuidToObjectID(guid: string, type: TSearchResultType): string {
  const nodeType = nodeTypes[type];
  return nodeType ? convertGuidFromService(guid, nodeType, USER) : guid;
}
export function objectIDToServiceGuid(id: string, type: TSearchResultType): string {
  const nodeType = nodeTypes[type];
  return nodeType ? convertGuidToService(id, nodeType) : id;
}
