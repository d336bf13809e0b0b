import { gql } from '../../data';

/** What the service thinks people look for next. */
export const homeSearchExNotesQuery = gql(`query ($maxResults: Int!) {
  SearchEx(param: { resultSpec: [{ type: NOTE, textSearchField: NAME, sort: RELEVANCE, maxResults: $maxResults }] }) {
    results { totalResultCount results { id } }
  }
}`);
