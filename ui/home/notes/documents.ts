import { gql } from '../../data';

/** What the service thinks people look for next. What is shared with them may not be on the device yet. */
export const homeSearchExNotesQuery = gql(`query ($maxResults: Float!) {
  SearchEx(param: { resultSpec: [{ type: NOTE, textSearchField: NAME, sort: RELEVANCE, maxResults: $maxResults }] }) {
    results { totalResultCount results { id label } }
  }
}`);
