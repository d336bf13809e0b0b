/** The full-text engine of the device. A search that fails finds nothing. Indexing that fails throws. */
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
const defaultQueryWithParams: Readonly<SearchRequest> = {
  queryString: '',
  sortType: QDSortType.RELEVANCE,
  reverseOrder: false,
  from: 0,
  size: -1,
};
/**
 * The fields in which names are looked for, in the order of suggestions, and the fields that tell equal names apart.
 */
const suggestFields: readonly [field: string, distinct?: string][] = [
  [Fields.notebookTextField, Fields.notebookGuidField],
  [Fields.spaceTextField, Fields.spaceGuidField],
  [Fields.tagTextField, Fields.tagGuidField],
  [Fields.authorText, Fields.creatorId],
  [Fields.title],
  [Fields.stackText, Fields.stack],
];
/** The most documents from which names are taken. */
const MOST_SUGGESTING = 128;
const EVERYTHING = '*:*';
const keyOf = ({ type, value }: Suggestion): string => `${type}:${value}`;

interface SearchOptions {
  type?: QDDocumentType | undefined;
  startIndex?: number;
  maxResults?: number;
  sortType?: QDSortType | undefined;
  ascending?: boolean;
}

export class QDSearchEngineNative {
  /**
   * Raise it whenever notes are indexed in another way, so that devices make their index anew. Until then a new word for
   * `contains:`, for example, finds no older notes offline.
   */
  static readonly version = '12';
  static readonly type = 'clucene';
  static readonly defaultSuggestOptimization = QDSuggestOptimization.O3;

  private readonly native: NativeSearchEngine;
  private readonly logger: Logger;
  private readonly clucene: CLuceneWrapper;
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

  /** Starts with an empty index, which will be saved in `folder`. */
  async init(folder: string): Promise<void> {
    await this.destructor();
    this.searchContextID = await this.native.createSearchEngineContext(folder);
  }
  async destructor(): Promise<void> {
    const context = this.searchContextID;
    this.searchContextID = undefined;
    if (context !== undefined)
      // It may have ended already.
      void this.native.deleteSearchEngineContext(context).catch((error) => this.logger.debug(String(error)));
  }

  async importIndex(index: string): Promise<void> {
    await this.reported('importIndex', '', () => this.native.importIndex(this.context, index));
  }
  async exportIndex(): Promise<string> {
    return this.reported('exportIndex', '', () => this.native.exportIndex(this.context)).catch(() => '');
  }
  async clear(): Promise<void> {
    if (this.searchContextID === undefined) return;
    await this.reported('clear', '', () => this.native.importIndex(this.context, ''));
  }
  async addDocument(document: SearchDocument): Promise<void> {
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
    const { type, startIndex = 0, maxResults = -1, sortType = QDSortType.RELEVANCE, ascending } = options;
    // Messages are searched while the user is typing, so the last word may be incomplete.
    const { fullQuery } = QueryStringParser.parse(
      type === QDDocumentType.MESSAGE ? withOpenWords(text) : text,
    );
    const query = new ESQueryStringBuilder(fullQuery, false).build();
    if (!query) return Fields.emptySearchResultGroup();
    return this.clucene.search(this.searchContextID, {
      queryString: Fields.createLuceneQuery(query, true, type),
      sortType,
      reverseOrder: ascending === undefined ? false : !ascending,
      from: startIndex,
      size: maxResults,
    });
  }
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
    const filterQuery = new ESQueryStringBuilder(filter, false).build() ?? undefined;
    // The filters are for the service alone. Without them, everything would be suggested.
    if (!filterQuery && filter.terms.length > 0) return [];
    const found: Suggestion[] = [];
    if (firstSearchWords) {
      // Ask for all fields at once, since each answer comes from another thread.
      const answers = suggestFields.map(([field, distinct]) => {
        const clauses = firstSearchWords.map(({ token }) => ESQueryStringBuilder.beginnings(field, token));
        const query = [...(filterQuery ? [`(${filterQuery})`] : []), ...clauses].join(' AND ');
        const request = {
          ...this.request(query, type),
          size: MOST_SUGGESTING,
          ...(distinct && { distinct }),
        };
        return this.clucene.suggest(this.searchContextID, request, field);
      });
      found.push(...(await Promise.all(answers)).flat());
    } else {
      const latest = { sortType: QDSortType.UPDATED, reverseOrder: true, size: MOST_SUGGESTING };
      const request = { ...this.request(filterQuery ?? EVERYTHING, type), ...latest };
      found.push(...(await this.clucene.suggest(this.searchContextID, request)));
    }
    return optimization === QDSuggestOptimization.O3
      ? this.filterOutUselessSuggests(found, filterQuery)
      : found;
  }

  /** Keeps only suggestions that fit fewer documents than the filter alone. */
  async filterOutUselessSuggests(
    suggestions: readonly Suggestion[],
    filterQuery?: string,
    type?: QDDocumentType,
  ): Promise<Suggestion[]> {
    if (suggestions.length === 0) return [];
    const count = async (query: string) => {
      const request = { ...this.request(query, type), size: 0 };
      return (await this.clucene.search(this.searchContextID, request)).totalResultCount;
    };
    // A suggestion that fits all documents also fits any single one, so only those of one document have to be counted.
    const one = { ...this.request(filterQuery ?? EVERYTHING, type), size: 1 };
    const [sample, all] = await Promise.all([
      this.clucene.suggest(this.searchContextID, one),
      count(filterQuery ?? EVERYTHING),
    ]);
    const keys = new Set(sample.map(keyOf));
    const isUseful = async (suggestion: Suggestion) => {
      if (!keys.has(keyOf(suggestion))) return true;
      const clause = `${suggestion.type}:${ESQueryStringBuilder.quote(suggestion.value)}`;
      return (await count(filterQuery ? `(${filterQuery}) AND ${clause}` : clause)) < all;
    };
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
      return await work();
    } catch (error) {
      this.logger.error(formatSearchEngineException(COMPONENT, operation, detail + error));
      throw error;
    }
  }
}
