/** Answers searches from the index on the device. */
import { InternalError } from '../../core/errors';
import { createLogger } from '../../core/logger';
import type { AuthData } from '../contracts/auth';
import { CoreEntityTypes } from '../contracts/constants';
import { convertGuidFromService } from '../convert/registry';
import { SearchTypeConversions } from './conversions';
import {
  QDDocumentType,
  QDSuggestOptimization,
  type SearchResultGroup,
  type Suggestion,
} from './engine/fields';
import type { QDSearchEngineNative } from './engine/qdSearchEngine';
import type { SearchResult } from './online';
import {
  composeSearchFilterString,
  DEFAULT_MAX_RESULTS,
  emptyResultGroup,
  emptySearchExResult,
  findResultSpec,
  getSearchString,
  type SearchExArgs,
  type SearchExItem,
  type SearchExResult,
  type SearchExResultSpec,
  SearchExSortOrder,
  SearchExTextField,
  serviceGuidToObjectID,
  TSearchResultType,
} from './requests';

const logger = createLogger('search');
const { TAG, NOTE, NOTEBOOK, STACK, WORKSPACE, AUTHOR } = TSearchResultType;
/**
 * Spread into note items, which have these two fields while other kinds don't. The index on the
 * device gives no values for them.
 */
const ofNotes = { updated: null, snippet: null };

/**
 * Turns requests into calls of the engine, and its answers into the shapes that online searches
 * give too. It keeps no state between calls. Words in texts go through search() or
 * searchExOneType(), names through suggest().
 */
export class Searcher {
  private readonly searchEngine: QDSearchEngineNative;
  private readonly quickSwitcherTypes = [TAG, NOTE, NOTEBOOK, STACK, WORKSPACE] as const;

  constructor(searchEngine: QDSearchEngineNative) {
    this.searchEngine = searchEngine;
  }

  /**
   * Finds notes alone. An empty text lists every note instead of none. Only the ids are known
   * here, so the rest of each row is null or 0, and resultCount is the number of rows returned.
   */
  async search(text: string): Promise<SearchResult> {
    const start = Date.now();
    const { results } = text
      ? await this.searchEngine.search(text, { type: QDDocumentType.NOTE })
      : await this.searchEngine.getAllIds(QDDocumentType.NOTE);
    logger.debug(`Searcher: time: ${Date.now() - start}; found: ${results.length}`);
    return {
      results: results.map(({ guid }) => ({
        noteID: convertGuidFromService(guid, CoreEntityTypes.Note),
        containerID: null,
        score: 0,
        label: null,
        updated: null,
      })),
      resultCount: results.length,
      startIndex: 0,
      searchLogInfo: null,
    };
  }

  /**
   * Searches the texts of one kind. The result has no group at all, rather than an empty one, if
   * the kind isn't requested, if only names are wanted, or if there is no text.
   */
  async searchExOneType(args: SearchExArgs, type: TSearchResultType): Promise<SearchExResult> {
    const result = emptySearchExResult();
    const spec = findResultSpec(args, type);
    const text = getSearchString(args);
    if (!spec || !this.isSearchRequest(spec) || !text) return result;
    // A sort of 0 counts as missing, just like null. The same goes for maxResults below: 0 asks
    // for 128 results, not for none.
    const sort = spec.sort || SearchExSortOrder.RELEVANCE;
    const found = await this.searchEngine.search(text, {
      type: SearchTypeConversions.SEARCH_EX_RESULT_TYPE_TO_DOCUMENT_TYPE.get(type),
      startIndex: spec.startIndex || 0,
      maxResults: spec.maxResults || DEFAULT_MAX_RESULTS,
      sortType: SearchTypeConversions.SEARCH_EX_SORT_ORDER_TO_SORT_TYPE.get(sort),
      ascending: spec.ascending ?? false,
    });
    // The engine's values replace those of the empty group, so only its null highlight remains.
    // The total is the engine's own count, not the length of this page.
    result.results.push({
      ...emptyResultGroup(type),
      startIndex: found.startIndex,
      totalResultCount: found.totalResultCount,
      results: found.results.map((one) =>
        type === NOTE ? this.getSearchExNote(one) : this.getSearchExBaseResult(one, type),
      ),
    });
    return result;
  }

  /** The quick switcher asks for names of all these kinds, and wants them at once. */
  isQuickSwitcherRequest({ param }: SearchExArgs): boolean {
    const specs = param?.resultSpec ?? [];
    // Equal length and the presence of each kind together mean that every kind occurs exactly
    // once. TAG, TAG, NOTE, NOTEBOOK, STACK has five entries too, but fails for want of WORKSPACE.
    return (
      specs.length === this.quickSwitcherTypes.length &&
      this.quickSwitcherTypes.every((type) =>
        specs.some((spec) => spec.type === type && !this.isSearchRequest(spec)),
      )
    );
  }

  /**
   * Sorts one flat list of suggestions into groups by kind. Groups stand in the order in which
   * their kinds first appear: note, tag, note gives a group of two notes and then one of one tag.
   * Nothing is cut to maxResults here.
   */
  async suggest(args: SearchExArgs, auth: AuthData): Promise<SearchExResult> {
    const result = emptySearchExResult();
    const found = await this.searchEngine.suggest(
      getSearchString(args),
      QDDocumentType.NOTE,
      this.isQuickSwitcherRequest(args) ? QDSuggestOptimization.NONE : undefined,
    );
    for (const suggestion of found) {
      // An incomplete suggestion fails the whole request instead of being skipped, and so does a
      // type without a counterpart below.
      if (!suggestion.guid) throw new InternalError('Missing guid in offline suggest response');
      if (!suggestion.type) throw new InternalError('Missing type in offline suggest response');
      const type = SearchTypeConversions.SUGGEST_TYPE_TO_SEARCH_EX_RESULT_TYPE.get(suggestion.type);
      if (!type) throw new InternalError('Invalid type in offline suggest response');
      // People are suggested only with a vaultAuth. The check comes before the group is made, so
      // no empty group of authors is left behind.
      if (type === AUTHOR && !auth.vaultAuth) continue;
      let group = result.results.find((one) => one.type === type);
      if (!group) result.results.push((group = emptyResultGroup(type)));
      group.results.push(
        type === NOTE
          ? this.getSearchExNoteFromSuggest(suggestion)
          : this.getSearchExBaseResultFromSuggest(suggestion, type),
      );
      group.totalResultCount++;
    }
    return result;
  }

  /**
   * The engine is asked only if the request looks for notes by their texts. Otherwise the answer
   * is false, whatever the search string.
   */
  async isMetadataQuery(args: SearchExArgs): Promise<boolean> {
    const spec = findResultSpec(args, NOTE);
    if (!spec || !this.isSearchRequest(spec)) return false;
    return this.searchEngine.isMetadataQuery(getSearchString(args));
  }
  isSearchRequest({ textSearchField }: SearchExResultSpec): boolean {
    // A missing field means all texts. ALL is 0, so the first half covers it as well, and NAME
    // gives false.
    return !textSearchField || textSearchField === SearchExTextField.ALL;
  }

  getSearchExNote(found: SearchResultGroup['results'][number]): SearchExItem {
    return { ...this.getSearchExBaseResult(found, NOTE), ...ofNotes };
  }
  getSearchExNoteFromSuggest(suggestion: Suggestion): SearchExItem {
    return { ...this.getSearchExBaseResultFromSuggest(suggestion, NOTE), ...ofNotes };
  }
  /**
   * A found document brings only its guid and score, so the label and the filter stay null, unlike
   * those of a suggestion.
   */
  getSearchExBaseResult(
    { guid, score }: SearchResultGroup['results'][number],
    type: TSearchResultType,
  ): SearchExItem {
    const id = serviceGuidToObjectID(guid, type);
    return { type, id, label: null, score, searchFilter: null, highlight: null };
  }
  getSearchExBaseResultFromSuggest(
    { guid, value: label, score }: Suggestion,
    type: TSearchResultType,
  ): SearchExItem {
    // The filter is composed from the guid as the engine gave it, while `id` is converted for the
    // graph. An empty filter becomes null.
    const searchFilter = composeSearchFilterString(type, guid) || null;
    return { type, id: serviceGuidToObjectID(guid, type), label, score, searchFilter, highlight: null };
  }
}
