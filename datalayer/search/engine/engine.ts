/** The full-text engine of the device. A search that fails finds nothing; what fails to be indexed is told. */
import type { Logger } from '../../../core/logger';
import type { NativeSearchEngine } from '../../../host/types';
import { withOpenWords } from '../../../protocol/search';
import type { SearchDocument } from './document';
import {
  QDCLuceneHelper as Fields,
  QDDocumentType,
  QDSortType,
  QDSuggestOptimization,
  type SearchResultGroup,
  type Suggestion,
} from './fields';
import { ESQueryStringBuilder, QueryStringParser, QueryStringParserParam } from './grammar';
import { CLuceneWrapper, formatSearchEngineException, type SearchRequest } from './wrapper';

const COMPONENT = 'QDSearchEngineNative';
/**
 * Both request() and the requests in suggest() start from these values and overwrite single ones
 * by spreading, so the object itself stays unchanged.
 */
const defaultQueryWithParams: Readonly<SearchRequest> = {
  queryString: '',
  sortType: QDSortType.RELEVANCE,
  reverseOrder: false,
  from: 0,
  size: -1,
};
/** Where names are looked for, in the order in which they are suggested, and what tells two of them apart. */
const suggestFields: readonly [field: string, distinct?: string][] = [
  [Fields.notebookTextField, Fields.notebookGuidField],
  [Fields.spaceTextField, Fields.spaceGuidField],
  [Fields.tagTextField, Fields.tagGuidField],
  [Fields.authorText, Fields.creatorId],
  [Fields.title],
  [Fields.stackText, Fields.stack],
];
/** Documents from which names are taken. */
const MOST_SUGGESTING = 128;
/**
 * Lucene's query for all documents. request() still adds the clause for active ones, so what is
 * sent is "(*:*) AND active:1", with the type before the last clause if one is given.
 */
const EVERYTHING = '*:*';
/**
 * Built from type and value, without the guid, because filterOutUselessSuggests also counts by
 * field and value. A tag named "to do" gives "tag:to do".
 */
const keyOf = ({ type, value }: Suggestion): string => `${type}:${value}`;

export interface SearchOptions {
  type?: QDDocumentType | undefined;
  startIndex?: number;
  maxResults?: number;
  sortType?: QDSortType | undefined;
  ascending?: boolean;
}

export class QDSearchEngineNative {
  static readonly version = '11';
  static readonly type = 'clucene';
  static readonly defaultSuggestOptimization = QDSuggestOptimization.O3;

  private readonly native: NativeSearchEngine;
  private readonly logger: Logger;
  private readonly clucene: CLuceneWrapper;
  /**
   * Set from init() until destructor(). Calls that go through the `context` getter throw without
   * it, while search() and suggest() hand it to the CLuceneWrapper as it is, undefined included.
   */
  private searchContextID: string | undefined;

  constructor(native: NativeSearchEngine, logger: Logger) {
    this.native = native;
    this.logger = logger;
    this.clucene = new CLuceneWrapper(native, logger);
  }

  getVersion(): string {
    return QDSearchEngineNative.version;
  }
  getEngineType(): string {
    return QDSearchEngineNative.type;
  }

  /** Begins with an empty index, which is saved in that folder. */
  async init(folder: string): Promise<void> {
    // The former context has to go first, or its ID would be overwritten and nobody could delete
    // it any more. If creating the new one fails, the field stays undefined.
    await this.destructor();
    this.searchContextID = await this.native.createSearchEngineContext(folder);
  }
  async destructor(): Promise<void> {
    // The field is emptied before the deletion is asked for, so a second call finds nothing to
    // delete and no later call picks up the ID of a dying context. The deletion isn't waited for.
    const context = this.searchContextID;
    this.searchContextID = undefined;
    if (context !== undefined)
      // It may have ended by itself.
      void this.native.deleteSearchEngineContext(context).catch((error) => this.logger.debug(String(error)));
  }

  async importIndex(index: string): Promise<void> {
    // `this.context` is read inside the callback, so a missing context is logged by reported()
    // like a failure of the engine itself. The other callbacks do the same.
    await this.reported('importIndex', '', () => this.native.importIndex(this.context, index));
  }
  async exportIndex(): Promise<string> {
    // A failure is logged by reported() and then replaced by the fallback text, so this call,
    // unlike importIndex(), doesn't reject.
    return this.reported('exportIndex', '', () => this.native.exportIndex(this.context)).catch(() => '');
  }
  async clear(): Promise<void> {
    // Before init() there is nothing to clear, so this returns quietly where the getter would
    // throw.
    if (this.searchContextID === undefined) return;
    await this.reported('clear', '', () => this.native.importIndex(this.context, ''));
  }
  async addDocument(document: SearchDocument): Promise<void> {
    // Arguments are evaluated from left to right: the context is read before the document is
    // converted. A missing context therefore fails before any conversion, and an ID that changes
    // during the wait isn't noticed.
    await this.reported('addDocument', `guid: ${document.guid}; `, async () =>
      this.native.addDocument(this.context, document.guid, await this.clucene.createLuceneDocument(document)),
    );
  }
  async deleteDocument(guid: string): Promise<void> {
    await this.reported('deleteDocument', `guid: ${guid}; `, () =>
      this.native.deleteDocument(this.context, guid),
    );
  }

  async search(text: string, options: SearchOptions = {}): Promise<SearchResultGroup> {
    // `ascending` has three states. Undefined and true both leave `reverseOrder` false, and only
    // false turns the order round.
    const { type, startIndex = 0, maxResults = -1, sortType = QDSortType.RELEVANCE, ascending } = options;
    // Conversations are searched while somebody types.
    const { fullQuery } = QueryStringParser.parse(
      type === QDDocumentType.MESSAGE ? withOpenWords(text) : text,
    );
    const query = new ESQueryStringBuilder(fullQuery, false).build();
    // build() gives null for a search without terms and for one with a filter that only the
    // service can answer. Both find nothing, and the engine isn't asked.
    if (!query) return Fields.emptySearchResultGroup();
    return this.clucene.search(this.searchContextID, {
      queryString: Fields.createLuceneQuery(query, true, type),
      sortType,
      reverseOrder: ascending === undefined ? false : !ascending,
      from: startIndex,
      size: maxResults,
    });
  }
  /**
   * Despite the name, documents that aren't active are left out, since request() asks for active
   * ones.
   */
  getAllIds(type?: QDDocumentType): Promise<SearchResultGroup> {
    return this.clucene.search(this.searchContextID, this.request(EVERYTHING, type));
  }
  isForServiceAlone(text: string): boolean {
    return QueryStringParser.isForServiceAlone(text);
  }
  isMetadataQuery(text: string): boolean {
    return QueryStringParser.isMetadataQuery(text);
  }

  async suggest(
    text: string,
    type?: QDDocumentType,
    optimization: QDSuggestOptimization = QDSearchEngineNative.defaultSuggestOptimization,
  ): Promise<Suggestion[]> {
    const { firstSearchWords, filter } = QueryStringParser.parseWithParams(
      text,
      new QueryStringParserParam(),
    );
    // Null becomes undefined here, so that the filter can be passed on as an optional argument and
    // `??` falls back to EVERYTHING below.
    const filterQuery = new ESQueryStringBuilder(filter, false).build() ?? undefined;
    // What only the service can tell narrows nothing here, and everything would be wrong.
    if (!filterQuery && filter.terms.length > 0) return [];
    const found: Suggestion[] = [];
    if (firstSearchWords) {
      // Asked in one go, since each answer comes from another thread.
      const answers = suggestFields.map(([field, distinct]) => {
        // Each typed word gets a clause of its own, and all must fit the same field. For "sea tri"
        // in notebookText that is "(notebookText:sea* OR notebookTextAlt:sea*) AND
        // (notebookText:tri* OR notebookTextAlt:tri*)".
        const clauses = firstSearchWords.map(({ token }) => ESQueryStringBuilder.beginnings(field, token));
        // The filter needs its parentheses because a search with "any:" joins its terms with OR,
        // which would otherwise mix with the AND clauses.
        const query = [...(filterQuery ? [`(${filterQuery})`] : []), ...clauses].join(' AND ');
        // The later spreads win over the defaults of request(). A field without a `distinct`
        // partner, such as the title, spreads undefined, which adds nothing.
        const request = {
          ...this.request(query, type),
          size: MOST_SUGGESTING,
          ...(distinct && { distinct }),
        };
        return this.clucene.suggest(this.searchContextID, request, field);
      });
      // Promise.all returns the answers in the order of `suggestFields`, whichever comes first.
      // One rejected answer rejects the whole call.
      found.push(...(await Promise.all(answers)).flat());
    } else {
      const latest = { sortType: QDSortType.UPDATED, reverseOrder: true, size: MOST_SUGGESTING };
      // `latest` has to be spread last to replace the default order and size. No field is passed
      // on below, so each document may offer names of all types.
      const request = { ...this.request(filterQuery ?? EVERYTHING, type), ...latest };
      found.push(...(await this.clucene.suggest(this.searchContextID, request)));
    }
    return optimization === QDSuggestOptimization.O3
      ? this.filterOutUselessSuggests(found, filterQuery)
      : found;
  }

  /** Keeps what fits fewer documents than the filter alone does. */
  async filterOutUselessSuggests(
    suggestions: readonly Suggestion[],
    filterQuery?: string,
    type?: QDDocumentType,
  ): Promise<Suggestion[]> {
    if (suggestions.length === 0) return [];
    const count = async (query: string) => {
      // Only the total is read, so no documents are asked for.
      const request = { ...this.request(query, type), size: 0 };
      return (await this.clucene.search(this.searchContextID, request)).totalResultCount;
    };
    // What fits every document fits any one of them, too, so few are left to be counted.
    const one = { ...this.request(filterQuery ?? EVERYTHING, type), size: 1 };
    const [sample, all] = await Promise.all([
      this.clucene.suggest(this.searchContextID, one),
      count(filterQuery ?? EVERYTHING),
    ]);
    // The names of a single fitting document. A name that is missing here can't belong to all
    // fitting documents, so it is known to narrow the result without being counted.
    const keys = new Set(sample.map(keyOf));
    const isUseful = async (suggestion: Suggestion) => {
      if (!keys.has(keyOf(suggestion))) return true;
      const clause = `${suggestion.type}:${ESQueryStringBuilder.quote(suggestion.value)}`;
      // An equal count means that the name changes nothing. With the filter tag:"to do" and two
      // fitting notes, the tag "to do" counts 2 of 2 and is dropped, while a title that only one
      // of them has counts 1 and stays.
      return (await count(filterQuery ? `(${filterQuery}) AND ${clause}` : clause)) < all;
    };
    // Array.filter can't wait for promises, so the verdicts are gathered first and then looked up
    // by position.
    const areUseful = await Promise.all(suggestions.map(isUseful));
    return suggestions.filter((_, i) => areUseful[i]);
  }

  private get context(): string {
    if (this.searchContextID === undefined) throw new Error('The search engine has not started');
    return this.searchContextID;
  }
  private request(query: string, type?: QDDocumentType): SearchRequest {
    return { ...defaultQueryWithParams, queryString: Fields.createLuceneQuery(query, true, type) };
  }
  private async reported<T>(operation: string, detail: string, work: () => Promise<T>): Promise<T> {
    try {
      // The `await` matters: without it a rejected promise would leave the function past the
      // catch, and nothing would be logged.
      return await work();
    } catch (error) {
      this.logger.error(formatSearchEngineException(COMPONENT, operation, detail + error));
      throw error;
    }
  }
}
