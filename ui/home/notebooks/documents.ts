import { gql } from '../../data';

export const homeNotebooksQuery = gql(`query ($pageSize: Float!) {
  Notebooks(orderBy: updated, pageInfo: { pageSize: $pageSize }) { count list { id created childrenCount } }
}`);
/** The places of the latest notes. The time of a notebook itself only changes when it is renamed or moved. */
export const latestPlacesQuery = gql(`{
  NotesNotInTrash(orderBy: updated, pageInfo: { pageSize: 100 }) { list { updated parent { ... on Notebook { id } } } }
}`);
export const latestInNotebookQuery = gql(`query ($id: String!) {
  NotesInParent(parent: $id, orderBy: updated, pageInfo: { pageSize: 1 }) { list { updated } }
}`);
/** Notebooks that the user may want to open next, according to the service. */
export const homeSuggestedNotebooksQuery = gql(`query ($maxResults: Float!) {
  SearchEx(param: { resultSpec: [{ type: NOTEBOOK, textSearchField: NAME, sort: RELEVANCE, maxResults: $maxResults }] }) {
    results { totalResultCount results { id } }
  }
}`);
