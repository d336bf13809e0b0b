/*
 * Holds the requests that list notebooks, read single facts about one, and create, rename, delete,
 * leave or join one. Lists that must be complete insert `everyItem` as their page argument. Some
 * mutations answer with `result` and others with `success`, so a caller has to read the field that
 * its document selects.
 */
import { gql } from '../client';
import { everyItem } from './shapes';

/**
 * Has no page argument, unlike the lists below that ask for every item.
 */
export const notebooksQuery = gql(`query ($sortField: NotebookSortField!, $sortOrder: IndexOrderType!) {
  NotebookList(sorts: { field: $sortField, order: $sortOrder }) { list { id type isPartialNotebook } }
}`);
/**
 * `everyItem` is a bare argument without parentheses, so it can stand alone, as here, or after
 * others, as in the next query.
 */
export const notebooksCountQuery = gql(`{ Notebooks(${everyItem}) { count } }`);
/** By label, from the end of the alphabet. */
export const notebooksListQuery = gql(
  `{ Notebooks(orderBy: label, reverseOrder: true, ${everyItem}) { list { label id childrenCount } } }`,
);
export const notebooksListWorkSpacesQuery = gql(`{ NotebookList(${everyItem}) { list { id inWorkspace } } }`);
export const notebookLabelQuery = gql('query ($id: String!) { Notebook(id: $id) { label } }');
export const notebookSpaceMemberQuery = gql('query ($id: String!) { Notebook(id: $id) { inWorkspace } }');
export const notebookMarkedForOfflineQuery = gql(
  'query ($id: String!) { Notebook(id: $id) { markedForOffline } }',
);
/** Null for a notebook outside every stack. */
export const notebookStackQuery = gql(
  'query ($id: String!) { Notebook(id: $id) { stack { ... on Stack { id } } } }',
);
/**
 * Two fields get other names in the answer: `canEditLabel` arrives as `canRename` and `canExpunge`
 * as `canDelete`. Code that reads the answer has to use the new names.
 */
export const containerPermissions =
  'canCreateNote canRename: canEditLabel canShare canDelete: canExpunge canLeave';
/**
 * The fields are put in when the module loads, so a change to `containerPermissions` changes this
 * answer too.
 */
export const notebookPermissionsQuery = gql(
  `query ($id: String!) { Notebook(id: $id) { CommandPolicy { ${containerPermissions} } } }`,
);

/** Only the time by which the list is sorted is there. `updated` includes the notes of a notebook. */
export const StackedNotebookListQuery =
  gql(`query StackedNotebookList($sortField: StackedNotebookSortField!, $sortOrder: IndexOrderType) {
  StackedNotebookList(sort: { field: $sortField, order: $sortOrder }) {
    list {
      ... on StackedNotebookListStack { id type label created updated lastUpdated notebooksCount }
      ... on StackedNotebookListNotebook { id type label created updated lastUpdated stackID }
    }
  }
}`);

/**
 * `$containerID` may be left out, while the name is required.
 */
export const createNotebookMutation = gql(
  `mutation ($notebookName: String!, $containerID: String) {
  notebookCreate(label: $notebookName, container: $containerID) { result }
}`,
);
export const updateNotebookTitleMutation = gql(
  `mutation ($notebookId: String!, $notebookName: String!) {
  notebookRename(notebook: $notebookId, label: $notebookName) { result }
}`,
);
/**
 * Takes the id as `$notebook`, whereas renaming and setting the default take it as `$notebookId`.
 */
export const notebookDeleteMutation = gql(
  'mutation NotebookDelete($notebook: String!) { notebookDelete(notebook: $notebook) { success } }',
);
export const notebookLeaveMutation = gql(
  'mutation ($notebook: String!) { notebookLeave(notebook: $notebook) { success } }',
);
export const notebookSetAsDefaultMutation = gql(
  'mutation ($notebookId: String!) { notebookSetAsDefault(notebook: $notebookId) { success } }',
);
/** `result` names the notebook to open. */
export const notebookAcceptInviteMutation = gql(
  'mutation ($notebook: String!) { notebookAcceptInvite(notebook: $notebook) { success result } }',
);
