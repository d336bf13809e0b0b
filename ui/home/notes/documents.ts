import { gql } from '../../data';

/** Notes that the user may want to open next, according to the service. Shared notes may not be on the device yet. */
export const homeSearchExNotesQuery = gql(`query ($maxResults: Float!) {
  SearchEx(param: { resultSpec: [{ type: NOTE, textSearchField: NAME, sort: RELEVANCE, maxResults: $maxResults }] }) {
    results { totalResultCount results { id label } }
  }
}`);
