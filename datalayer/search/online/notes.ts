/** Searches for notes and names on the service. */

import { isRecord } from '../../../core/immutable';
import { safeParse } from '../../../core/json';
import type { Trace } from '../../../core/trace';
import type { TSearchResultType } from '../../../protocol/search';
import type { AuthData } from '../../contracts/auth';
import { CoreEntityTypes } from '../../contracts/constants';
import type { ThriftComm } from '../../contracts/stores';
import { convertGuidFromService } from '../../convert/registry';
import { type SearchLogInfo, serviceGuidToObjectID } from '../requests';
import { decodeSearchLogInfo } from './logInfo';

export interface SearchArgs {
  searchStr?: string | null;
  offset?: number | null;
  maxNotes?: number | null;
  order?: number | null;
}
/**
 * What the service leaves out becomes null here, so that the fields are present in every result.
 */
interface FoundNote {
  noteID: string | null;
  containerID: string | null;
  score: number | null;
  label: string | null;
  updated: number | null;
}
export interface SearchResult {
  results: FoundNote[];
  resultCount: number;
  startIndex: number;
  searchLogInfo: SearchLogInfo | null;
}
export interface SuggestArgs {
  searchStr?: string | null;
  filters?: readonly string[] | null;
  maxResults?: number | null;
  locale?: string | null;
}
export interface SuggestResult {
  results: {
    displayValue: string | null;
    objectGuid: string;
    score: number | null;
    type: string;
    searchFilter: string;
  }[];
  searchLogInfo: { searchGuid: string | null; searchStr: string | null } | null;
}

/**
 * Stands in for a missing order. An order of 0 is kept, because only null and undefined are
 * replaced.
 */
const RELEVANCE = 3;
/**
 * A missing or empty guid gives null and isn't converted.
 */
const convert = (guid: string | null | undefined, type: string) =>
  guid ? convertGuidFromService(guid, type) : null;

/**
 * Asks for metadata of notes, from offset 0 and at most 128 if the caller doesn't say otherwise.
 * Errors of the call go to the caller, who decides whether the device can answer.
 */
export async function onlineSearch(
  trc: Trace,
  thriftComm: ThriftComm,
  { token, urls }: AuthData,
  { searchStr, offset, maxNotes, order }: SearchArgs,
): Promise<SearchResult> {
  // Sent as words and as rawWords, so both hold the text exactly as it was passed in.
  const words = searchStr ?? '';
  const answer = await thriftComm
    .getNoteStore(urls.noteStoreUrl)
    .findNotesMetadata(
      trc,
      token,
      { order: order ?? RELEVANCE, includeAllReadableWorkspaces: true, rawWords: words, words },
      offset ?? 0,
      maxNotes ?? 128,
      {
        includeTitle: true,
        includeUpdated: true,
        includeDeleted: true,
        includeNotebookGuid: true,
        includeAttributes: true,
        includeUpdateSequenceNum: true,
      },
    );
  // resultCount is the service's total and may be larger than the list. Context bytes that can't
  // be decoded make the whole search fail, while absent ones give a searchLogInfo of null.
  return {
    results: (answer.notes ?? []).map(({ guid, notebookGuid, score, title, updated }) => ({
      noteID: convert(guid, CoreEntityTypes.Note),
      containerID: convert(notebookGuid, CoreEntityTypes.Notebook),
      score: score ?? null,
      label: title ?? null,
      updated: updated ?? null,
    })),
    resultCount: answer.totalNotes ?? 0,
    startIndex: answer.startIndex ?? 0,
    searchLogInfo: answer.searchContextBytes ? decodeSearchLogInfo(answer.searchContextBytes) : null,
  };
}

/** Finds the filter of a suggestion. Its value is JSON with a list of filters, of which the last one is its own. */
function filterOf(value: string | null | undefined): string {
  // A value that can't be parsed ends up as an empty object, and thus in the error below.
  const { filters } = safeParse<{ filters?: unknown }>(value) ?? {};
  const last: unknown = Array.isArray(filters) ? filters.at(-1) : undefined;
  // The last filter may be an object with a value or the text itself: for filters of "a" and {
  // value: "b" } the result is "b". An empty list gives undefined and throws.
  const filter = isRecord(last) ? last.value : last;
  if (typeof filter !== 'string') throw new Error('Missing or invalid serverSuggestion.value');
  return filter;
}

/**
 * Asks for at most 30 suggestions unless told otherwise. One malformed suggestion rejects the
 * whole answer.
 */
export async function onlineSuggest(
  trc: Trace,
  thriftComm: ThriftComm,
  { token, urls }: AuthData,
  { searchStr, filters, maxResults, locale }: SuggestArgs,
): Promise<SuggestResult> {
  // The query is JSON inside a text field. Filters already chosen are wrapped as entries of type
  // text, with an empty displayValue, and the locale attribute is left out if there is none.
  const answer = await thriftComm.getNoteStore(urls.noteStoreUrl).findSearchSuggestionsV2(trc, token, {
    query: JSON.stringify({
      query: searchStr ?? '',
      filters: (filters ?? []).map((value) => ({ type: 'text', displayValue: '', value })),
    }),
    maxResults: maxResults ?? 30,
    contextFilter: { includeAllReadableWorkspaces: true },
    customAttributes: [
      { name: 'search', value: 'true' },
      ...(locale ? [{ name: 'locale', value: locale }] : []),
    ],
  });
  // Looks up an attribute of the answer by name. A missing and an empty one both give null.
  const attribute = (name: string) =>
    answer.customAttributes?.find((one) => one.name === name)?.value || null;
  return {
    results: (answer.suggestions ?? []).map(({ objectGuid, type, displayValue, score, value }) => {
      // Both checks come before the conversion, which needs the guid and the type.
      if (!objectGuid) throw new Error('Missing or invalid serverSuggestion.objectGuid');
      if (!type) throw new Error('Missing or invalid serverSuggestion.type');
      // An empty displayValue and a score of 0 become null here, unlike in onlineSearch, where 0
      // is kept.
      return {
        displayValue: displayValue || null,
        objectGuid: serviceGuidToObjectID(objectGuid, type as TSearchResultType),
        score: score || null,
        type,
        searchFilter: filterOf(value),
      };
    }),
    searchLogInfo: { searchStr: attribute('searchQuery'), searchGuid: attribute('searchGuid') },
  };
}
