/** The fields of the index, and how queries and answers are written in them. */
import { foldWords } from '../../../protocol/search';

export const QDDocumentType = { NOTE: 0, MESSAGE: 1, ATTACHMENT: 2 } as const;
export type QDDocumentType = (typeof QDDocumentType)[keyof typeof QDDocumentType];
/** Each but the first is the field that the suggestion comes from. */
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

export interface SearchResultGroup {
  totalResultCount: number;
  startIndex: number;
  results: { guid: string; type: number; version: number; score: number }[];
}
export interface Suggestion {
  type: QDSuggestResultType;
  guid: string;
  value: string;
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
const isTextList = (value: unknown): boolean => Array.isArray(value) && value.every(isText);
const required = { guid: isText, type: isNumber, version: isNumber };
const optional = {
  ...{ nbGuid: isText, notebook: isText, spaceGuid: isText, space: isText },
  ...{ creatorId: isText, author: isText, title: isText, tagGuid: isTextList, tag: isTextList },
};

export class QDCLuceneHelper {
  static readonly contentField = 'content';
  static readonly typeField = 'type';
  static readonly versionField = 'version';
  static readonly activeField = 'active';
  static readonly notebookField = 'notebook';
  static readonly notebookTextField = 'notebookText';
  static readonly notebookTextAltField = 'notebookTextAlt';
  static readonly notebookGuidField = 'nbGuid';
  static readonly stack = 'stack';
  static readonly stackText = 'stackText';
  static readonly stackTextAlt = 'stackTextAlt';
  static readonly tagField = 'tag';
  static readonly tagTextField = 'tagText';
  static readonly tagTextAltField = 'tagTextAlt';
  static readonly tagGuidField = 'tagGuid';
  static readonly spaceField = 'space';
  static readonly spaceTextField = 'spaceText';
  static readonly spaceTextAltField = 'spaceTextAlt';
  static readonly spaceGuidField = 'spaceGuid';
  static readonly reminderOrder = 'reminderOrder';
  static readonly reminderTime = 'reminderTime';
  static readonly reminderDoneTime = 'reminderDoneTime';
  static readonly exists = '_exists_';
  static readonly resourceMime = 'resourceMime';
  static readonly resourceFileName = 'resourceFileName';
  static readonly created = 'created';
  static readonly updated = 'updated';
  static readonly title = 'title';
  static readonly titleAlt = 'titleAlt';
  static readonly titleRaw = 'titleRaw';
  static readonly subjectDate = 'subjectDate';
  static readonly author = 'author';
  static readonly authorText = 'authorText';
  static readonly authorTextAlt = 'authorTextAlt';
  static readonly creatorId = 'creatorId';
  static readonly lastEditorId = 'lastEditorId';
  static readonly source = 'source';
  static readonly sourceApplication = 'sourceApplication';
  static readonly sourceURL = 'sourceURL';
  static readonly contentClass = 'contentClass';
  static readonly placeName = 'placeName';
  static readonly applicationData = 'applicationData';
  static readonly contains = 'contains';
  static readonly task = 'task';
  static readonly taskCompleted = 'taskCompleted';
  static readonly taskNotCompleted = 'taskNotCompleted';

  static readonly maxNotePlainTextLength = 1_048_576;
  static readonly maxRecognitionPlainTextSize = 1_048_576;
  static readonly maxRecognitionFilesPerNote = 10;
  static readonly maxFieldSize = 255;
  static readonly maxTaskSize = 300;
  static readonly maxTasksPerNote = 1000;

  /** A text field to the one that has its words without accents. Those of tags never have any. */
  static initializePrimaryToAltFields(): ReadonlyMap<string, string> {
    return new Map([
      [QDCLuceneHelper.notebookTextField, QDCLuceneHelper.notebookTextAltField],
      [QDCLuceneHelper.spaceTextField, QDCLuceneHelper.spaceTextAltField],
      [QDCLuceneHelper.stackText, QDCLuceneHelper.stackTextAlt],
      [QDCLuceneHelper.title, QDCLuceneHelper.titleAlt],
      [QDCLuceneHelper.authorText, QDCLuceneHelper.authorTextAlt],
    ]);
  }
  static readonly primaryToAltFields = QDCLuceneHelper.initializePrimaryToAltFields();

  static truncateField(text: string, maxLength: number): string {
    return text.length > maxLength ? text.slice(0, maxLength) : text;
  }

  static createLuceneQuery(query: string, isActiveOnly: boolean, type?: QDDocumentType): string {
    const { typeField, activeField } = QDCLuceneHelper;
    const ofType = type === undefined ? '' : ` AND ${typeField}:${type}`;
    return `(${query})${ofType}${isActiveOnly ? ` AND ${activeField}:1` : ''}`;
  }

  static emptySearchResultGroup(): SearchResultGroup {
    return { totalResultCount: 0, startIndex: 0, results: [] };
  }
  static createSearchResults(response: unknown): SearchResultGroup {
    if (!QDCLuceneHelper.validateJson(response)) return QDCLuceneHelper.emptySearchResultGroup();
    const { documents, startIndex, totalResultCount } = response;
    const results = documents.map(({ guid, type, version, score }) => ({ guid, type, version, score }));
    return { totalResultCount, startIndex, results };
  }

  /** Of the given field alone, if there is one; the query says which beginnings of words were looked for in it. */
  static createSuggestResults(response: unknown, query: string, field?: string): Suggestion[] {
    if (!QDCLuceneHelper.validateJson(response)) return [];
    const prefixes = field ? prefixesIn(query, field) : [];
    const accepted: Suggestion[] = [];
    const {
      notebookTextField,
      spaceTextField,
      tagTextField,
      authorText,
      title: titleField,
      stackText,
    } = QDCLuceneHelper;
    for (const document of response.documents) {
      const { guid, score, nbGuid, notebook, spaceGuid, space, creatorId, author, title, stack } = document;
      const { tagGuid = [], tag = [] } = document;
      const offer = (of: string, type: QDSuggestResultType, id: string | undefined, value?: string) => {
        if ((field && field !== of) || id === undefined || value === undefined) return;
        const candidate = { type, guid: id, value, score };
        if (QDCLuceneHelper.validateSuggest(accepted, prefixes, candidate)) accepted.push(candidate);
      };
      offer(notebookTextField, QDSuggestResultType.NOTEBOOK, nbGuid, notebook);
      offer(spaceTextField, QDSuggestResultType.SPACE, spaceGuid, space);
      if (tag.length === tagGuid.length)
        for (const [i, name] of tag.entries()) offer(tagTextField, QDSuggestResultType.TAG, tagGuid[i], name);
      offer(authorText, QDSuggestResultType.AUTHOR, creatorId, author);
      offer(titleField, QDSuggestResultType.TITLE, guid, title);
      offer(stackText, QDSuggestResultType.STACK, stack, stack);
    }
    return accepted.sort((a, b) => (a.type === b.type ? b.score - a.score : a.type < b.type ? -1 : 1));
  }

  static validateJson(response: unknown): response is SearchResponse {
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
  }

  /** Each beginning that was typed must belong to a word of its own; a note brings all its tags, whichever was found. */
  static validateSuggest(
    accepted: readonly Suggestion[],
    prefixes: readonly string[],
    { type, guid, value }: Suggestion,
  ): boolean {
    if (!guid || !value) return false;
    if (type === QDSuggestResultType.TAG || prefixes.length > 1) {
      const words = foldWords(value).trim().split(' ');
      for (const prefix of prefixes) {
        const at = words.findIndex((word) => word.startsWith(prefix));
        if (at < 0) return false;
        words.splice(at, 1);
      }
    }
    return !accepted.some((one) => one.type === type && one.guid === guid);
  }
}

/** The longest first, as people typed them: without escapes, accents and capitals. */
function prefixesIn(query: string, field: string): string[] {
  const found = query.split(`${field}:`).slice(1);
  return found
    .flatMap((text) => foldWords(text.split('*')[0]!.replace(/\\(.)/g, '$1')).trim().split(' '))
    .sort((a, b) => b.length - a.length);
}
