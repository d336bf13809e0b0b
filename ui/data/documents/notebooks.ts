import { gql } from '../client';
import type {
  IndexOrderType,
  NotebookSortField,
  NotebooksOrderBy,
  StackedNotebookSortField,
} from '../schemaEnums.generated';
import {
  type ById,
  everyItem,
  type ListResult,
  type ListResultID,
  type ListResultWithLabel,
  type MutationResult,
  type WorkspaceListResult,
} from './shapes';

export const notebooksQuery = gql<
  (ListResult & { isPartialNotebook: boolean })[],
  { sortField: NotebookSortField; sortOrder: IndexOrderType }
>(`query ($sortField: NotebookSortField!, $sortOrder: IndexOrderType!) {
  NotebookList(sorts: { field: $sortField, order: $sortOrder }) { list { id type isPartialNotebook } }
}`);
export const notebooksCountQuery = gql<number>(`{ Notebooks(${everyItem}) { count } }`);
export const notebookListQuery = gql<{ count: number; list: ListResult[] }, { orderBy: NotebooksOrderBy }>(
  'query ($orderBy: NotebooksOrderBy!) { Notebooks(orderBy: $orderBy) { count list { id type } } }',
);
/** By label, from the end of the alphabet. */
export const notebooksListQuery = gql<(ListResultWithLabel & { childrenCount: number })[]>(
  `{ Notebooks(orderBy: label, reverseOrder: true, ${everyItem}) { list { label id childrenCount } } }`,
);
export const notebooksListWorkSpacesQuery = gql<WorkspaceListResult[]>(
  `{ NotebookList(${everyItem}) { list { id inWorkspace } } }`,
);
export const notebookQuery = gql<ListResult, ById>('query ($id: String!) { Notebook(id: $id) { id type } }');
export const notebookLabelQuery = gql<string, ById>('query ($id: String!) { Notebook(id: $id) { label } }');
export const notebookSpaceMemberQuery = gql<boolean, ById>(
  'query ($id: String!) { Notebook(id: $id) { inWorkspace } }',
);
export const notebookMarkedForOfflineQuery = gql<boolean, ById>(
  'query ($id: String!) { Notebook(id: $id) { markedForOffline } }',
);
/** Null for a notebook outside every stack. */
export const notebookStackQuery = gql<string | null, ById>(
  'query ($id: String!) { Notebook(id: $id) { stack { ... on Stack { id } } } }',
);
export const notebookMembershipsQuery = gql<ListResultID[], ById>(
  'query ($id: String!) { Notebook(id: $id) { memberships { ... on Membership { id } } } }',
);
export const notebookWithNotesQuery = gql<{ label: string; children: ListResultID[] }, ById>(
  'query NotesInNotebook($id: String!) { Notebook(id: $id) { label children { ... on Note { id } } } }',
);
/** Who made the notebook that a note is in; takes the note's id. */
export const notebookCreatorInNote = gql<string | null, ById>(
  'query ($id: String!) { Note(id: $id) { parent { ... on Notebook { creator { id } } } } }',
);
export interface NotebookPermissions {
  canCreateNote: boolean;
  canRename: boolean;
  canShare: boolean;
  canDelete: boolean;
  canLeave: boolean;
}
export const containerPermissions =
  'canCreateNote canRename: canEditLabel canShare canDelete: canExpunge canLeave';
export const notebookPermissionsQuery = gql<NotebookPermissions, ById>(
  `query ($id: String!) { Notebook(id: $id) { CommandPolicy { ${containerPermissions} } } }`,
);

export interface StackedNotebookListItem extends ListResultWithLabel {
  type: 'Stack' | 'Notebook';
  /** Only the time that the list is sorted by is there; `updated` counts the notes in it. */
  created: number | null;
  updated: number | null;
  lastUpdated: number | null;
  /** Of a stack: how many of the items behind it are in it. */
  notebooksCount?: number;
  /** Of a notebook. */
  stackID?: string | null;
}
export const StackedNotebookListQuery = gql<
  StackedNotebookListItem[],
  { sortField: StackedNotebookSortField; sortOrder: IndexOrderType }
>(`query StackedNotebookList($sortField: StackedNotebookSortField!, $sortOrder: IndexOrderType) {
  StackedNotebookList(sort: { field: $sortField, order: $sortOrder }) {
    list {
      ... on StackedNotebookListStack { id type label created updated lastUpdated notebooksCount }
      ... on StackedNotebookListNotebook { id type label created updated lastUpdated stackID }
    }
  }
}`);

export const createNotebookMutation = gql<string, { notebookName: string; containerID?: string }>(
  `mutation ($notebookName: String!, $containerID: String) {
  notebookCreate(label: $notebookName, container: $containerID) { result }
}`,
);
export const updateNotebookTitleMutation = gql<string, { notebookId: string; notebookName: string }>(
  `mutation ($notebookId: String!, $notebookName: String!) {
  notebookRename(notebook: $notebookId, label: $notebookName) { result }
}`,
);
export const notebookDeleteMutation = gql<boolean, { notebook: string }>(
  'mutation NotebookDelete($notebook: String!) { notebookDelete(notebook: $notebook) { success } }',
);
export const notebookLeaveMutation = gql<boolean, { notebook: string }>(
  'mutation ($notebook: String!) { notebookLeave(notebook: $notebook) { success } }',
);
export const notebookSetAsDefaultMutation = gql<boolean, { notebookId: string }>(
  'mutation ($notebookId: String!) { notebookSetAsDefault(notebook: $notebookId) { success } }',
);
/** `result` names the notebook to open. */
export const notebookAcceptInviteMutation = gql<MutationResult, { notebook: string }>(
  'mutation ($notebook: String!) { notebookAcceptInvite(notebook: $notebook) { success result } }',
);
