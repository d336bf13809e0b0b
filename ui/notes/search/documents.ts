/*
 * Holds the two GraphQL queries of the search. One asks for up to nine names from each of seven
 * kinds while the user types; the other searches notes in all their fields, sorted and limited as
 * the caller says. Both ask for a searchGuid along with the results.
 */
import { type Answered, gql } from '../../data';

/** Names that fit what is being typed, of all kinds at once. */
export const suggestionsQuery = gql(
  `query SearchSuggestions($text: String!) {
  SearchEx(
    query: { searchStr: $text }
    param: {
      resultSpec: [
        { type: HISTORY, textSearchField: NAME, maxResults: 9 }
        { type: NOTE, textSearchField: NAME, maxResults: 9 }
        { type: NOTEBOOK, textSearchField: NAME, maxResults: 9 }
        { type: WORKSPACE, textSearchField: NAME, maxResults: 9 }
        { type: TAG, textSearchField: NAME, maxResults: 9 }
        { type: AUTHOR, textSearchField: NAME, maxResults: 9 }
        { type: CONTAINS, textSearchField: NAME, maxResults: 9 }
      ]
    }
  ) {
    results { type results { id type label score searchFilter } }
    meta { searchLogInfo { searchGuid } }
  }
}`,
);
export type SuggestionData = Answered<typeof suggestionsQuery>;

/**
 * `updated` needs a fragment, being asked only of results that are notes. totalResultCount comes
 * beside the list, whose own length is limited by $most.
 */
export const foundNotesQuery = gql(
  `query FoundNotes($text: String!, $sort: SearchExSortOrder!, $ascending: Boolean!, $most: Float!) {
  SearchEx(
    query: { searchStr: $text }
    param: { resultSpec: [{ type: NOTE, textSearchField: ALL, sort: $sort, ascending: $ascending, maxResults: $most }] }
  ) {
    results { totalResultCount results { id label ... on SearchExNote { updated } } }
    meta { searchLogInfo { searchGuid } }
    custom
  }
}`,
);
