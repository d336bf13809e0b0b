/*
 * Gathers the queries for what stacks, spaces and notebooks hold, most of them passed on from the
 * data layer.
 */
import { gql } from '../../data/client';
import type { ListResultWithLabel } from '../../data/documents/shapes';

export { notePermissionQuery, notesInNotebookQuery } from '../../data/documents/notes';
export { notebooksInSpaceQuery, notesInSpaceQuery } from '../../data/documents/spaces';

/**
 * Gives the notebooks in the order of the answer.
 */
export const notebooksInStackQuery = gql<(ListResultWithLabel & { childrenCount: number })[], { id: string }>(
  'query ($id: String!) { Stack(id: $id) { children: notebooks { ... on Notebook { id label childrenCount } } } }',
);
