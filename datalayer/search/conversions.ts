/** Translates between the names that the graph, the index and the GraphQL types use. */
import { CoreEntityTypes } from '../contracts/constants';
import { StorageChangeType } from '../contracts/graph';
import { QDDocumentType, QDSortType, QDSuggestResultType } from './engine/fields';
import { SearchExSortOrder, TSearchResultType } from './requests';

/** What to do with a document: add or replace it, or remove it. */
export const SearchStorageEventType = { INDEX: 0, DELETE: 1 } as const;
/**
 * Shares its name with the constant, so one import serves as both value and type. As a type it is
 * 0 | 1.
 */
export type SearchStorageEventType = (typeof SearchStorageEventType)[keyof typeof SearchStorageEventType];

/**
 * Short names for the tables below, which use them as keys and as values.
 */
const { NOTE, MESSAGE, ATTACHMENT } = QDDocumentType;
const { INDEX, DELETE } = SearchStorageEventType;
/**
 * Infers the types of keys and values from the pairs. The result is typed as read-only, since the
 * tables are shared by whoever imports them.
 */
const table = <K, V>(...entries: [K, V][]): ReadonlyMap<K, V> => new Map(entries);

/**
 * A get for a key that a table lacks gives undefined, which callers have to expect: attachments,
 * for instance, have a node type but no SearchEx result type. Opposite tables needn't undo each
 * other. Create, Replace and Undo all become INDEX, since each leaves a document to be written,
 * but INDEX turns back into Replace: a Create that goes both ways comes out as Replace. A
 * suggested title stands for a note, so TITLE leads to NOTE. A new kind of document needs an entry
 * in both directions.
 */
export const SearchTypeConversions = {
  DOCUMENT_TYPE_TO_NODE_TYPE: table<QDDocumentType, string>(
    [NOTE, CoreEntityTypes.Note],
    [MESSAGE, CoreEntityTypes.Message],
    [ATTACHMENT, CoreEntityTypes.Attachment],
  ),
  NODE_TYPE_TO_DOCUMENT_TYPE: table<string, QDDocumentType>(
    [CoreEntityTypes.Note, NOTE],
    [CoreEntityTypes.Message, MESSAGE],
    [CoreEntityTypes.Attachment, ATTACHMENT],
  ),
  SEARCH_EX_RESULT_TYPE_TO_DOCUMENT_TYPE: table<TSearchResultType, QDDocumentType>(
    [TSearchResultType.NOTE, NOTE],
    [TSearchResultType.MESSAGE, MESSAGE],
  ),
  DOCUMENT_TYPE_TO_SEARCH_EX_RESULT_TYPE: table<QDDocumentType, TSearchResultType>(
    [NOTE, TSearchResultType.NOTE],
    [MESSAGE, TSearchResultType.MESSAGE],
  ),
  SUGGEST_TYPE_TO_SEARCH_EX_RESULT_TYPE: table<QDSuggestResultType, TSearchResultType>(
    [QDSuggestResultType.TITLE, TSearchResultType.NOTE],
    [QDSuggestResultType.NOTEBOOK, TSearchResultType.NOTEBOOK],
    [QDSuggestResultType.SPACE, TSearchResultType.WORKSPACE],
    [QDSuggestResultType.TAG, TSearchResultType.TAG],
    [QDSuggestResultType.AUTHOR, TSearchResultType.AUTHOR],
    [QDSuggestResultType.HISTORY, TSearchResultType.HISTORY],
    [QDSuggestResultType.STACK, TSearchResultType.STACK],
  ),
  SEARCH_STORAGE_EVENT_TYPE_TO_STORAGE_CHANGE_TYPE: table<SearchStorageEventType, StorageChangeType>(
    [INDEX, StorageChangeType.Replace],
    [DELETE, StorageChangeType.Delete],
  ),
  STORAGE_CHANGE_TYPE_TO_SEARCH_STORAGE_EVENT_TYPE: table<StorageChangeType, SearchStorageEventType>(
    [StorageChangeType.Create, INDEX],
    [StorageChangeType.Replace, INDEX],
    [StorageChangeType.Undo, INDEX],
    [StorageChangeType.Delete, DELETE],
  ),
  SEARCH_EX_SORT_ORDER_TO_SORT_TYPE: table<number, QDSortType>(
    [SearchExSortOrder.CREATED, QDSortType.CREATED],
    [SearchExSortOrder.UPDATED, QDSortType.UPDATED],
    [SearchExSortOrder.RELEVANCE, QDSortType.RELEVANCE],
    [SearchExSortOrder.TITLE, QDSortType.TITLE],
  ),
} as const;
