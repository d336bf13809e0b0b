/** The requests and results of searches for several kinds of things at once, and how they are divided and combined. */
import { TSearchResultType } from '../../protocol/search';
import { CoreEntityTypes } from '../contracts/constants';
import { convertGuidFromService, convertGuidToService } from '../convert/registry';

export { searchFilterFor as composeSearchFilterString, TSearchResultType } from '../../protocol/search';

/** The order of results. The numbers are the service's. */
export const SearchExSortOrder = { CREATED: 1, UPDATED: 2, RELEVANCE: 3, TITLE: 5 } as const;
/** Where to look for words: in all texts, or only in names and titles. */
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
  /** Asks for things similar to a text, a page or a note. */
  queryContext?: { text?: string | null; url?: string | null; noteID?: string | null } | null;
  localSearchMode?: LocalSearchMode | null;
}

export interface SearchLogInfo {
  searchGuid: string;
  searchStr: string;
}
export interface SearchExItem {
  type: TSearchResultType;
  /** The id in the graph. */
  id: string;
  label: string | null;
  score: number | null;
  searchFilter: string | null;
  highlight: unknown;
  /** Only for notes. */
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

/** The part of a request for these kinds, and for this text field if one is given. Null if nothing is left. */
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
/** Sets the missing values of a request, in place. */
export function setDefaults(args: SearchExArgs): void {
  for (const spec of args.param?.resultSpec ?? []) {
    spec.startIndex ??= 0;
    spec.maxResults ||= DEFAULT_MAX_RESULTS;
    spec.sort ||= SearchExSortOrder.RELEVANCE;
    spec.textSearchField ??= SearchExTextField.ALL;
  }
}

/**
 * Combines results into one group for each kind in the request, in the same order. Empty groups are included, since
 * callers read the count of the first.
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

/** Ids of people are the numbers of their accounts. */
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
