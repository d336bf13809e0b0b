import { gql } from '../../data/client';

interface Item {
  id: string;
  label: string;
}
interface Notebook extends Item {
  childrenCount: number;
}
const all = 'pageInfo: {pageSize: 2147483647}';

export const notePermissionQuery = gql<{ canEditContent: boolean; canMove: boolean; canShare: boolean }>(
  'query ($id: String!) { Note(id: $id) { CommandPolicy { canEditContent canMove canShare } } }',
);
export const notesInNotebookQuery = gql<Item[]>(
  `query ($notebookId: String!, $orderBy: NotesInParentOrderBy) {
    NotesInParent(parent: $notebookId, orderBy: $orderBy, ${all}) { list { id label } }
  }`,
);
export const notebooksInSpaceQuery = gql<Notebook[]>(
  `query ($spaceId: String!) {
    NotebooksInWorkspace(workspace: $spaceId, ${all}) { list { id label childrenCount } }
  }`,
);
export const notesInSpaceQuery = gql<Item[]>(
  `query ($spaceId: String!) {
    NotesInWorkspace(workspace: $spaceId, ${all}) { list { id label } }
  }`,
);
export const notebooksInStackQuery = gql<Notebook[]>(
  'query ($id: String!) { Stack(id: $id) { children: notebooks { ... on Notebook { id label childrenCount } } } }',
);
