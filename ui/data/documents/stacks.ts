/*
 * Holds the operations for stacks of notebooks: listing, reading a label, creating, renaming,
 * putting notebooks in and taking them out, and deleting. Creation requires a first notebook along
 * with the name; the later changes take the stack's id.
 */
import { gql } from '../client';

/**
 * The rows carry no label; `stackLabelQuery` fetches it for one id at a time.
 */
export const stacksQuery = gql('{ StackList { list { id type } } }');
export const stackLabelQuery = gql('query ($id: String!) { Stack(id: $id) { label } }');

/** Takes the new stack's name; the notebook goes into it. */
export const createStackMutation = gql(
  `mutation ($stackName: String!, $notebook: String!) {
  stackCreate(name: $stackName, notebook: $notebook) { result }
}`,
);
export const renameStackMutation = gql(
  'mutation ($stack: String!, $name: String!) { stackRename(stack: $stack, name: $name) { result } }',
);
/** `stackName` is the id of a stack that exists. */
export const addNotebooktoStackMutation = gql(
  `mutation ($stackName: String!, $notebookId: String!) {
  stackAddNotebook(stack: $stackName, notebook: $notebookId) { result }
}`,
);
export const removeNotebookFromStackMutation = gql(
  `mutation stackRemoveNotebook($stack: String!, $notebook: String!) {
  stackRemoveNotebook(stack: $stack, notebook: $notebook) { success }
}`,
);
export const stackRemoveMutation = gql(
  'mutation stackRemove($stack: String!) { stackDelete(stack: $stack) { success } }',
);
