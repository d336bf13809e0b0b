import { gql } from '../../data/client';

export const stackLocationsQuery = gql(`query StackLocations {
  StackList(sorts: { field: label, order: ASC }) {
    list { id type label notebooks { id type label children { id type label } } }
  }
}`);
/** This also answers notebooks in stacks and spaces, which the caller has to leave out: they are listed there. */
export const notebookLocationsQuery = gql(`query NotebookLocations {
  NotebookList(sorts: { field: label, order: ASC }) {
    list { id type label inWorkspace stack { id } children { id type label } }
  }
}`);
export const spaceLocationsQuery = gql(`query SpaceLocations {
  WorkspaceList(sorts: { field: label, order: ASC }) {
    list { id type label children { id type label ... on Notebook { children { id type label } } } }
  }
}`);

export const stacksWithNotebooksQuery = gql(`{
  StackList(sorts: { field: label, order: ASC }) { list { id type label notebooks { childrenCount } } }
}`);
/** The caller has to leave out those in stacks and spaces. */
export const looseNotebooksQuery = gql(`{
  NotebookList(sorts: { field: label, order: ASC }) {
    list { id type label childrenCount inWorkspace stack { id } }
  }
}`);
export const spacesWithNotebooksQuery = gql(`{
  WorkspaceList(sorts: { field: label, order: ASC }) {
    list { id type label children { type ... on Notebook { childrenCount } } }
  }
}`);
