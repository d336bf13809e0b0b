/** What the service is asked for a search, and what it answers. */
import { define, list, map, type Struct, struct } from '../thrift/types';
import { Note, Notebook, Tag } from './notes';
import { UserProfile } from './people';

export { TSearchResultType } from '../search/resultTypes';

/**
 * The order and its direction are two fields, so changing the sort means looking at both order and
 * ascending.
 */
export const NoteFilter = define({
  order: [1, 'i32'],
  inactive: [2, 'bool'],
  searchContextBytes: [3, 'binary'],
  ascending: [4, 'bool'],
  /** In the grammar of the search; `rawWords` is what was typed. */
  words: [5, 'string'],
  notebookGuid: [6, 'string'],
  tagGuids: [7, list('string')],
  rawWords: [8, 'string'],
  includeAllReadableWorkspaces: [9, 'bool'],
});
/**
 * The flag numbers aren't those of the note's fields: includeTitle is 1, while Note.title is 2.
 * There is no flag for the guid or the content.
 */
export const NotesMetadataResultSpec = define({
  includeTitle: [1, 'bool'],
  includeCreated: [2, 'bool'],
  includeUpdated: [3, 'bool'],
  includeDeleted: [4, 'bool'],
  includeUpdateSequenceNum: [5, 'bool'],
  includeNotebookGuid: [6, 'bool'],
  includeTagGuids: [7, 'bool'],
  includeAttributes: [8, 'bool'],
});
/**
 * Each entry is a note with one more field: the spread copies the numbers 1 to 21 from Note, and
 * score takes 50, clear of them. With totalNotes at 120 and pages of 50, the offsets 0, 50 and 100
 * cover the list.
 */
export const NotesMetadataList = define({
  notes: [1, list(struct(define({ ...Note, score: [50, 'double'] })))],
  totalNotes: [2, 'i32'],
  updateCount: [3, 'i32'],
  /** JSON text: {"1": {"str": the search's guid}, "2": {"str": its words}}. */
  searchContextBytes: [4, 'binary'],
  startIndex: [5, 'i32'],
});

/**
 * A list of these pairs keeps its order and can hold the same name twice, which a map could not.
 * Code that turns it into an object loses the earlier value.
 */
const NameValue = define({ name: [1, 'string'], value: [2, 'string'] });
export const SearchSuggestionQuery = define({
  query: [1, 'string'],
  maxResults: [2, 'i32'],
  contextFilter: [3, struct(NoteFilter)],
  customAttributes: [4, list(struct(NameValue))],
});
const SearchSuggestion = define({
  objectGuid: [1, 'string'],
  type: [2, 'string'],
  displayValue: [3, 'string'],
  score: [4, 'double'],
  /** JSON text. */
  value: [5, 'string'],
});
export const SearchSuggestionResult = define({
  suggestions: [1, list(struct(SearchSuggestion))],
  customAttributes: [2, list(struct(NameValue))],
});

export const RelatedQuery = define({
  noteGuid: [1, 'string'],
  plainText: [2, 'string'],
  filter: [3, struct(NoteFilter)],
  referenceUri: [4, 'string'],
});
/**
 * The limits are set for each kind apart, matching the four lists of RelatedResult.
 */
export const RelatedResultSpec = define({
  maxNotes: [1, 'i32'],
  maxNotebooks: [2, 'i32'],
  maxTags: [3, 'i32'],
  maxExperts: [4, 'i32'],
  includeContainingNotebooks: [5, 'bool'],
  includeDebugInfo: [6, 'bool'],
});
export const RelatedResult = define({
  notes: [1, list(struct(Note))],
  notebooks: [2, list(struct(Notebook))],
  tags: [3, list(struct(Tag))],
  experts: [4, list(struct(UserProfile))],
});

export const BusinessQuery = define({
  includeNotebooks: [1, 'bool'],
  includeNotesCounts: [2, 'bool'],
  filter: [3, struct(NoteFilter)],
});
/**
 * The counts lie in a map beside the notebooks and not inside them, so a reader must join the two
 * and allow for a notebook without an entry.
 */
export const BusinessQueryResult = define({
  notebooks: [1, list(struct(Notebook))],
  totalNotesByNotebook: [2, map('string', 'i32')],
});

/**
 * Both lists have the same shape, so the list a pair is put in is all that marks it as sensitive.
 * A request carries a single event.
 */
const LogRequestEvent = define({
  eventType: [1, 'string'],
  properties: [2, list(struct(NameValue))],
  sensitiveProperties: [3, list(struct(NameValue))],
});
export const LogRequest = define({ logRequestEvent: [1, struct(LogRequestEvent)] });

export type TNoteFilter = Struct<typeof NoteFilter>;
export type TSearchSuggestionQuery = Struct<typeof SearchSuggestionQuery>;
export type TSearchSuggestionResult = Struct<typeof SearchSuggestionResult>;
export type TRelatedResultSpec = Struct<typeof RelatedResultSpec>;
export type TRelatedResult = Struct<typeof RelatedResult>;
