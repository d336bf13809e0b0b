import { gql } from '../client';
import type { ById, LabeledListResult, ListResult, ListResultID } from './shapes';

export const stacksQuery = gql<ListResult[]>('{ StackList { list { id type } } }');
export const stackLabelQuery = gql<string, ById>('query ($id: String!) { Stack(id: $id) { label } }');
export const stackNotebooksQuery = gql<(ListResultID & { isPartialNotebook: boolean })[], ById>(
  'query StackNotebooks($id: String!) { Stack(id: $id) { notebooks { ... on Notebook { id isPartialNotebook } } } }',
);
export const stackNotebooksChildrenQuery = gql<ListResult & { children: ListResult[] }, ById>(
  'query ($id: String!) { Stack(id: $id) { id type children: notebooks { ... on Notebook { id type } } } }',
);
export const stackNotebooksContentsQuery = gql<
  LabeledListResult & { children: (ListResult & { children: ListResultID[] })[] },
  ById
>(`query ($id: String!) {
  Stack(id: $id) {
    id
    type
    label
    children: notebooks { ... on Notebook { id type children { ... on Note { id } } } }
  }
}`);

/** Takes the new stack's name; the notebook goes into it. */
export const createStackMutation = gql<string, { stackName: string; notebook: string }>(
  `mutation ($stackName: String!, $notebook: String!) {
  stackCreate(name: $stackName, notebook: $notebook) { result }
}`,
);
export const renameStackMutation = gql<string, { stack: string; name: string }>(
  'mutation ($stack: String!, $name: String!) { stackRename(stack: $stack, name: $name) { result } }',
);
/** `stackName` is the id of a stack that exists. */
export const addNotebooktoStackMutation = gql<string, { stackName: string; notebookId: string }>(
  `mutation ($stackName: String!, $notebookId: String!) {
  stackAddNotebook(stack: $stackName, notebook: $notebookId) { result }
}`,
);
export const removeNotebookFromStackMutation = gql<boolean, { stack: string; notebook: string }>(
  `mutation stackRemoveNotebook($stack: String!, $notebook: String!) {
  stackRemoveNotebook(stack: $stack, notebook: $notebook) { success }
}`,
);
export const stackRemoveMutation = gql<boolean, { stack: string }>(
  'mutation stackRemove($stack: String!) { stackDelete(stack: $stack) { success } }',
);
