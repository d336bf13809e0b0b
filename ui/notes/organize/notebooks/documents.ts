import { gql } from '../../../data/client';

/** Where a note is: a notebook, or a space that holds it directly. */
export const noteContainerQuery = gql(`query NoteContainer($id: String!) {
  Note(id: $id) {
    parent {
      ... on Notebook { id label stack { ... on Stack { id } } parent { ... on Workspace { id } } }
      ... on Workspace { id label }
    }
  }
}`);
/** Which accounts something is in: the user's own, that of the business, or somebody else's. */
export const accountsOf = {
  note: gql('query AccountsOfNote($id: String!) { Note(id: $id) { syncContexts } }'),
  notebook: gql('query AccountsOfNotebook($id: String!) { Notebook(id: $id) { syncContexts } }'),
  space: gql('query AccountsOfSpace($id: String!) { Workspace(id: $id) { syncContexts } }'),
};
/**
 * `result` is the note's id from now on: moving it to another account makes a new note. That lacks files which another
 * device hasn't sent in time.
 */
export const noteMoveMutation = gql(`mutation NoteMove($noteID: String!, $containerID: String!) {
  noteMove(note: $noteID, targetContainer: $containerID) { result lacksFile }
}`);

export const spacesWithNotebooksQuery = gql(`query SpacesWithNotebooks {
  WorkspaceList(sorts: { field: label, order: ASC }) { list { id label childNotebooks { list { id label } } } }
}`);
export const spaceShareCountAndPrivilegeQuery = gql(`query SpacePrivilege($id: String!) {
  Workspace(id: $id) { label shareCount CommandPolicy { canCreateNote } }
}`);
export const notebookShareCountAndPrivilegeQuery = gql(`query NotebookPrivilege($id: String!) {
  Notebook(id: $id) { label shareCount CommandPolicy { canCreateNote } }
}`);

export const notebookNamesQuery = gql(
  'query NotebookNames { NotebookList { list { id label isExternal } } }',
);
export const notebookListRowQuery = gql(`query NotebookListRow($id: String!) {
  Notebook(id: $id) {
    label childrenCount shareCount isPartialNotebook markedForOffline
    workspace: parent { ... on Workspace { label } }
  }
}`);
