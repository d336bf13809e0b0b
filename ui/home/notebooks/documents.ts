import { gql } from '../../data';

export const homeNotebooksQuery = gql(`query ($pageSize: Float!) {
  Notebooks(orderBy: updated, pageInfo: { pageSize: $pageSize }) { count list { id } }
}`);
/** A notebook's own time tells only when it was renamed or moved: the latest notes say where somebody has written. */
export const latestPlacesQuery = gql(`{
  NotesNotInTrash(orderBy: updated, pageInfo: { pageSize: 100 }) { list { parent { ... on Notebook { id } } } }
}`);
export const latestInNotebookQuery = gql(`query ($id: String!) {
  NotesInParent(parent: $id, orderBy: updated, pageInfo: { pageSize: 1 }) { list { updated } }
}`);
/** What the service thinks people look for next. */
export const homeSuggestedNotebooksQuery = gql(`query ($maxResults: Float!) {
  SearchEx(param: { resultSpec: [{ type: NOTEBOOK, textSearchField: NAME, sort: RELEVANCE, maxResults: $maxResults }] }) {
    results { totalResultCount results { id } }
  }
}`);
