/** The fields of the index, and how queries and results use them. */
import { type IndexedAttributes, indexedAttributes } from '../../../protocol/noteAttributes';
import { foldWords } from '../../../protocol/search';

/**
 * These numbers end up in queries: createLuceneQuery() writes "type:1" for messages. Changing one
 * would part the queries from documents that are already indexed.
 */
export const QDDocumentType = { NOTE: 0, MESSAGE: 1, ATTACHMENT: 2 } as const;
export type QDDocumentType = (typeof QDDocumentType)[keyof typeof QDDocumentType];
/** Except for the first, each value is the name of the field that the suggestion comes from. */
export const QDSuggestResultType = {
  HISTORY: 'history',
  TITLE: 'title',
  NOTEBOOK: 'notebook',
  SPACE: 'space',
  TAG: 'tag',
  AUTHOR: 'author',
  STACK: 'stack',
} as const;
export type QDSuggestResultType = (typeof QDSuggestResultType)[keyof typeof QDSuggestResultType];
export const QDSortType = { CREATED: 1, UPDATED: 2, RELEVANCE: 3, TITLE: 5 } as const;
export type QDSortType = (typeof QDSortType)[keyof typeof QDSortType];
/** O3 leaves out suggestions that wouldn't narrow the result. */
export const QDSuggestOptimization = { NONE: 0, O3: 1 } as const;
export type QDSuggestOptimization = (typeof QDSuggestOptimization)[keyof typeof QDSuggestOptimization];

/**
 * `totalResultCount` counts all that fits, not only the page in `results`, so it can be larger
 * than the length of that list.
 */
export interface SearchResultGroup {
  totalResultCount: number;
  startIndex: number;
  results: { guid: string; type: number; version: number; score: number }[];
}
export interface Suggestion {
  type: QDSuggestResultType;
  /**
   * What this holds depends on the type: the id of the notebook, space or tag, the creator's id
   * for an author, the note's own guid for a title, and the name itself for a stack.
   */
  guid: string;
  value: string;
  /**
   * The score of the document that the name was taken from.
   */
  score: number;
}
interface ResponseDocument {
  guid: string;
  type: number;
  version: number;
  score: number;
  nbGuid?: string;
  notebook?: string;
  spaceGuid?: string;
  space?: string;
  /**
   * Runs parallel to `tag`: the guid at one position belongs to the name at the same position.
   */
  tagGuid?: string[];
  tag?: string[];
  creatorId?: string;
  author?: string;
  title?: string;
  stack?: string;
}
interface SearchResponse {
  documents: ResponseDocument[];
  startIndex: number;
  totalResultCount: number;
}

const isText = (value: unknown): boolean => typeof value === 'string';
const isNumber = (value: unknown): boolean => typeof value === 'number';
/**
 * An empty list passes, since `every` is true for it.
 */
const isTextList = (value: unknown): boolean => Array.isArray(value) && value.every(isText);
/**
 * validateJson() goes through these two tables by field name. A required field must be there with
 * the right type, while an optional one may be undefined but not null.
 */
const required = { guid: isText, type: isNumber, version: isNumber };
const optional = {
  ...{ nbGuid: isText, notebook: isText, spaceGuid: isText, space: isText },
  ...{ creatorId: isText, author: isText, title: isText, tagGuid: isTextList, tag: isTextList },
};

/**
 * Maps each attribute's name to itself. Object.fromEntries forgets which keys there are, so the
 * cast restores them, and "-?" makes optional attributes certain to have a field name.
 */
const fieldsOfAttributes = Object.fromEntries(indexedAttributes.map(({ name }) => [name, name])) as {
  [K in keyof IndexedAttributes]-?: K;
};
/** The names of the fields, and how much of each text is indexed. */
const fields = {
  contentField: 'content',
  typeField: 'type',
  versionField: 'version',
  activeField: 'active',
  notebookField: 'notebook',
  notebookTextField: 'notebookText',
  notebookTextAltField: 'notebookTextAlt',
  notebookGuidField: 'nbGuid',
  stack: 'stack',
  stackText: 'stackText',
  stackTextAlt: 'stackTextAlt',
  tagField: 'tag',
  tagTextField: 'tagText',
  tagTextAltField: 'tagTextAlt',
  tagGuidField: 'tagGuid',
  spaceField: 'space',
  spaceTextField: 'spaceText',
  spaceTextAltField: 'spaceTextAlt',
  spaceGuidField: 'spaceGuid',
  exists: '_exists_',
  resourceMime: 'resourceMime',
  resourceFileName: 'resourceFileName',
  created: 'created',
  updated: 'updated',
  title: 'title',
  titleAlt: 'titleAlt',
  titleRaw: 'titleRaw',
  author: 'author',
  authorText: 'authorText',
  authorTextAlt: 'authorTextAlt',
  creatorId: 'creatorId',
  lastEditorId: 'lastEditorId',
  ...fieldsOfAttributes,
  applicationData: 'applicationData',
  contains: 'contains',
  task: 'task',
  taskCompleted: 'taskCompleted',
  taskNotCompleted: 'taskNotCompleted',
  maxNotePlainTextLength: 1_048_576,
  maxRecognitionPlainTextSize: 1_048_576,
  maxRecognitionFilesPerNote: 10,
  maxFieldSize: 255,
  maxTaskSize: 300,
  maxTasksPerNote: 1000,
} as const;

/**
 * The methods call each other through `helper` and `fields`, not through `this`, so they keep
 * working once they are spread into QDCLuceneHelper.
 */
const helper = {
  /** For each text field, the field with the same words without accents. Tags have only the latter. */
  initializePrimaryToAltFields(): ReadonlyMap<string, string> {
    // ESQueryStringBuilder.beginnings() asks both fields of a pair, joined with OR. A field
    // without an entry, such as tagText, is asked by itself for the words without accents.
    return new Map([
      [fields.notebookTextField, fields.notebookTextAltField],
      [fields.spaceTextField, fields.spaceTextAltField],
      [fields.stackText, fields.stackTextAlt],
      [fields.title, fields.titleAlt],
      [fields.authorText, fields.authorTextAlt],
    ]);
  },

  truncateField(text: string, maxLength: number): string {
    // The length is counted in UTF-16 units. With a limit of 255, a text of 300 loses its last 45,
    // and one of exactly 255 is returned as it is.
    return text.length > maxLength ? text.slice(0, maxLength) : text;
  },

  createLuceneQuery(query: string, isActiveOnly: boolean, type?: QDDocumentType): string {
    const { typeField, activeField } = fields;
    // Compared with undefined because NOTE is 0, which a plain truth test would take for no type
    // at all.
    const ofType = type === undefined ? '' : ` AND ${typeField}:${type}`;
    // The parentheses keep an OR inside the query from mixing with the added clauses. "a OR b" for
    // active notes becomes "(a OR b) AND type:0 AND active:1".
    return `(${query})${ofType}${isActiveOnly ? ` AND ${activeField}:1` : ''}`;
  },

  emptySearchResultGroup(): SearchResultGroup {
    return { totalResultCount: 0, startIndex: 0, results: [] };
  },
  createSearchResults(response: unknown): SearchResultGroup {
    if (!helper.validateJson(response)) return helper.emptySearchResultGroup();
    const { documents, startIndex, totalResultCount } = response;
    // Copies the four fields of a result, so names that came along for suggestions don't reach the
    // caller.
    const results = documents.map(({ guid, type, version, score }) => ({ guid, type, version, score }));
    return { totalResultCount, startIndex, results };
  },

  /**
   * Makes suggestions from the engine's response, from `field` alone if it is given. The query tells which beginnings
   * of words were looked for there.
   */
  createSuggestResults(response: unknown, query: string, field?: string): Suggestion[] {
    if (!helper.validateJson(response)) return [];
    // Without a field there are no beginnings to check, so a name is refused only if it is empty
    // or was accepted before.
    const prefixes = field ? prefixesIn(query, field) : [];
    const accepted: Suggestion[] = [];
    const {
      notebookTextField,
      spaceTextField,
      tagTextField,
      authorText,
      title: titleField,
      stackText,
    } = fields;
    for (const document of response.documents) {
      const { guid, score, nbGuid, notebook, spaceGuid, space, creatorId, author, title, stack } = document;
      const { tagGuid = [], tag = [] } = document;
      // Takes one name of the document if it comes from the wanted field and both id and value are
      // there. `of` is the text field that was searched, not the field that the value was stored
      // in.
      const offer = (of: string, type: QDSuggestResultType, id: string | undefined, value?: string) => {
        if ((field && field !== of) || id === undefined || value === undefined) return;
        const candidate = { type, guid: id, value, score };
        if (helper.validateSuggest(accepted, prefixes, candidate)) accepted.push(candidate);
      };
      offer(notebookTextField, QDSuggestResultType.NOTEBOOK, nbGuid, notebook);
      offer(spaceTextField, QDSuggestResultType.SPACE, spaceGuid, space);
      // Names and guids are matched by position, so lists of different lengths can't be paired,
      // and the document's tags are passed over.
      if (tag.length === tagGuid.length)
        for (const [i, name] of tag.entries()) offer(tagTextField, QDSuggestResultType.TAG, tagGuid[i], name);
      offer(authorText, QDSuggestResultType.AUTHOR, creatorId, author);
      offer(titleField, QDSuggestResultType.TITLE, guid, title);
      offer(stackText, QDSuggestResultType.STACK, stack, stack);
    }
    // Types are ordered by their names, so authors come before notebooks and titles last. Within a
    // type the higher score comes first, and equal scores keep the order of the response, as the
    // sort is stable.
    return accepted.sort((a, b) => (a.type === b.type ? b.score - a.score : a.type < b.type ? -1 : 1));
  },

  validateJson(response: unknown): response is SearchResponse {
    // Null and undefined are read as an empty object, which then fails the check for `documents`
    // instead of throwing.
    const { documents, startIndex, totalResultCount } = (response ?? {}) as Partial<SearchResponse>;
    return (
      Array.isArray(documents) &&
      isNumber(startIndex) &&
      isNumber(totalResultCount) &&
      documents.every((one) => {
        const document = one as unknown as Record<string, unknown>;
        const fits = (fields: Record<string, (value: unknown) => boolean>, isOptional: boolean) =>
          Object.entries(fields).every(
            ([name, isValid]) => (isOptional && document[name] === undefined) || isValid(document[name]),
          );
        return fits(required, false) && fits(optional, true);
      })
    );
  },

  /**
   * Checks that each typed beginning fits a word of its own. That is needed because a note brings all its tags, not
   * only those that were found.
   */
  validateSuggest(
    accepted: readonly Suggestion[],
    prefixes: readonly string[],
    { type, guid, value }: Suggestion,
  ): boolean {
    if (!guid || !value) return false;
    // With a single beginning the engine has already matched a word of the name. With several, one
    // word may have answered more than one of them, so they are checked again here.
    if (type === QDSuggestResultType.TAG || prefixes.length > 1) {
      const words = foldWords(value).trim().split(' ');
      for (const prefix of prefixes) {
        // Each beginning uses up the word it fits. This relies on the longest coming first: for
        // "trips to", "trip" takes "trips" and "t" takes "to", whereas "t" in front would take
        // "trips" and leave nothing for "trip".
        const at = words.findIndex((word) => word.startsWith(prefix));
        if (at < 0) return false;
        words.splice(at, 1);
      }
    }
    // The same name often comes with several documents. The first one accepted stays, with its
    // score.
    return !accepted.some((one) => one.type === type && one.guid === guid);
  },
};
export const QDCLuceneHelper = {
  ...fields,
  ...helper,
  primaryToAltFields: helper.initializePrimaryToAltFields(),
};

/** The beginnings of words that were looked for, the longest first, without escapes, accents and capitals. */
function prefixesIn(query: string, field: string): string[] {
  // What stands before the first mention of the field is dropped, and each piece ends at its first
  // star. "(notebookText:sea* OR notebookTextAlt:sea*)" gives "sea" once, because the colon keeps
  // notebookTextAlt from being split off as well.
  const found = query.split(`${field}:`).slice(1);
  return found
    .flatMap((text) => foldWords(text.split('*')[0]!.replace(/\\(.)/g, '$1')).trim().split(' '))
    .sort((a, b) => b.length - a.length);
}
