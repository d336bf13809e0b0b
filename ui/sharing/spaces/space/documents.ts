import { everyItem, gql } from '../../../data';

/** Only those that lie in the space itself; its notebooks hold the others. */
export const notesDirectlyInSpaceQuery = gql(`query ($id: String!) {
  NotesInParent(parent: $id, ${everyItem}) { list { id label created updated } }
}`);
export const notebooksOfSpaceQuery = gql(`query ($id: String!) {
  NotebooksInWorkspace(workspace: $id, ${everyItem}) {
    list { id label childrenCount shareCount created updated markedForOffline }
  }
}`);
export const lastEditorQuery = gql(
  'query ($id: String!) { Note(id: $id) { lastEditor { ... on Profile { photoUrl } } } }',
);
