import { gql } from '../client';
import type {
  IndexOrderType,
  WorkspaceCreate_DefaultRole,
  WorkspaceCreate_Type,
  WorkspaceDirectorySortField,
  WorkspaceSortField,
  WorkspaceUpdate_DefaultRole,
  WorkspaceUpdate_Type,
  WorkspaceWorkspaceType,
} from '../schemaEnums.generated';
import { containerPermissions, type NotebookPermissions } from './notebooks';
import {
  type ById,
  everyItem,
  type ListResult,
  type ListResultID,
  type ListResultWithLabel,
  type NoteListResult,
} from './shapes';

type Sorted = { sortField: WorkspaceSortField; sortOrder: IndexOrderType };
type InSpace = { spaceId: string };
const sortedSpaces = <T>(fields: string) =>
  gql<T[], Sorted>(`query ($sortField: WorkspaceSortField!, $sortOrder: IndexOrderType!) {
  WorkspaceList(sorts: { field: $sortField, order: $sortOrder }) { list { ${fields} } }
}`);

export const spacesQuery = sortedSpaces<ListResultWithLabel>('id label');
export const collectionListSpacesQuery = sortedSpaces<ListResult>('id type');
export const spaceCountQuery = gql<number>('{ WorkspaceList { count } }');
export const spaceLabelQuery = gql<string, ById>('query ($id: String!) { Workspace(id: $id) { label } }');
export const membersInSpaceQuery = gql<ListResultID[], ById>(
  'query ($id: String!) { Workspace(id: $id) { memberships { ... on Membership { id } } } }',
);
export interface SpacePermissions extends NotebookPermissions {
  canCreateFolder: boolean;
}
export const spacePermissionsQuery = gql<SpacePermissions, ById>(
  `query ($id: String!) { Workspace(id: $id) { CommandPolicy { ${containerPermissions} canCreateFolder } } }`,
);
/** Of a pinned notebook the entity comes without its id. */
export const pinnedNotesInSpaceQuery = gql<
  { pinID: string; label: string; updated: number; entity: Partial<ListResultID> | null }[],
  InSpace
>(`query ($spaceId: String!) {
  Workspace(id: $spaceId) { pinnedContents { pinID label updated entity { ... on Note { id } } } }
}`);
export const notesInWorkspace = gql<NoteListResult[], InSpace>(
  `query ($spaceId: String!) {
  NotesInWorkspace(workspace: $spaceId, reverseOrder: false) { list { id label updated } }
}`,
);
export const notesInSpaceQuery = gql<ListResultWithLabel[], InSpace>(
  `query ($spaceId: String!) { NotesInWorkspace(workspace: $spaceId, ${everyItem}) { list { id label } } }`,
);
export const notesInSpaceCountQuery = gql<number, ById>(
  'query NotesInNotebookCount($id: String!) { NotesInWorkspace(workspace: $id) { count } }',
);
export const notebooksInSpaceQuery = gql<(ListResultWithLabel & { childrenCount: number })[], InSpace>(
  `query ($spaceId: String!) {
  NotebooksInWorkspace(workspace: $spaceId, ${everyItem}) { list { id label childrenCount } }
}`,
);
export const notebooksInSpaceCountQuery = gql<number, InSpace>(
  'query ($spaceId: String!) { NotebooksInWorkspace(workspace: $spaceId) { count } }',
);

export interface SpaceDirectoryEntry extends ListResultWithLabel {
  description: string | null;
  workspaceType: WorkspaceWorkspaceType;
  created: number;
  updated: number;
}
/** The spaces that the user may join. */
export const WorkspacesDirectoryQuery = gql<
  SpaceDirectoryEntry[],
  { sortField: WorkspaceDirectorySortField; sortOrder: IndexOrderType }
>(`query ($sortField: WorkspaceDirectorySortField!, $sortOrder: IndexOrderType!) {
  WorkspaceDirectory(sort: { field: $sortField, order: $sortOrder }) {
    list { id label description workspaceType created updated }
  }
}`);

export const createSpaceMutation = gql<
  string,
  {
    spaceLabel: string;
    spaceDescription?: string;
    spaceDefaultRole?: WorkspaceCreate_DefaultRole;
    spaceType: WorkspaceCreate_Type;
  }
>(`mutation ($spaceLabel: String!, $spaceDescription: String, $spaceDefaultRole: WorkspaceCreate_defaultRole, $spaceType: WorkspaceCreate_type!) {
  workspaceCreate(label: $spaceLabel, description: $spaceDescription, defaultRole: $spaceDefaultRole, type: $spaceType) { result }
}`);
export const updateSpaceMutation = gql<
  boolean,
  {
    spaceId: string;
    spaceLabel?: string;
    spaceDescription?: string;
    spaceDefaultPrivilegeLevel?: WorkspaceUpdate_DefaultRole;
    spaceType?: WorkspaceUpdate_Type;
  }
>(`mutation ($spaceId: String!, $spaceLabel: String, $spaceDescription: String, $spaceDefaultPrivilegeLevel: WorkspaceUpdate_defaultRole, $spaceType: WorkspaceUpdate_type) {
  workspaceUpdate(workspace: $spaceId, label: $spaceLabel, description: $spaceDescription, defaultRole: $spaceDefaultPrivilegeLevel, type: $spaceType) { success }
}`);
export const leaveSpaceMutation = gql<boolean, ById>(
  'mutation ($id: String!) { workspaceLeave(workspace: $id) { success } }',
);
export const joinSpaceMutation = gql<boolean, { workspace: string }>(
  'mutation workspaceJoin($workspace: String!) { workspaceJoin(workspace: $workspace) { success } }',
);
export const requestAccessSpaceMutation = gql<boolean, { workspace: string }>(
  `mutation workspaceRequestAccess($workspace: String!) {
  workspaceRequestAccess(workspace: $workspace) { success }
}`,
);
