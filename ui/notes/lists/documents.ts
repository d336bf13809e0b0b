import { everyItem, gql } from '../../data';

export const notebookInfoQuery = gql('query ($id: String!) { Notebook(id: $id) { label markedForOffline } }');
/** With the notes of the space's notebooks. */
export const notesInSpaceListQuery = gql(
  `query ($id: String!) {
  NotesInWorkspace(workspace: $id, ${everyItem}) { list { id label created updated } }
}`,
);
