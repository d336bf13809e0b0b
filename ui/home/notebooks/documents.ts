import { gql } from '../../data';

export const homeNotebooksQuery = gql(`query ($pageSize: Float!) {
  Notebooks(orderBy: updated, pageInfo: { pageSize: $pageSize }) { count list { id } }
}`);
/** What the service thinks people look for next. */
export const homeSuggestedNotebooksQuery = gql(`query ($maxResults: Int!) {
  SearchEx(param: { resultSpec: [{ type: NOTEBOOK, textSearchField: NAME, sort: RELEVANCE, maxResults: $maxResults }] }) {
    results { totalResultCount results { id } }
  }
}`);
