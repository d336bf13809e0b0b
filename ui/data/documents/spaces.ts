/*
 * Collects the reads and writes for spaces, which the schema calls `Workspace`: lists of them, one
 * space's label, rights and contents, the directory, and creating, changing, joining and leaving.
 * The queries for all notes and all notebooks of a space also hand `gql` a function that sorts the
 * rows by label. `isMemberOf` judges the `accessStatus` that a list of spaces can select.
 */
import { gql } from '../client';
import { byLabel } from '../labels';
import { containerPermissions } from './notebooks';
import { everyItem } from './shapes';

export const spacesQuery = gql(`query ($sortField: WorkspaceSortField!, $sortOrder: IndexOrderType!) {
  WorkspaceList(sorts: { field: $sortField, order: $sortOrder }) { list { id label } }
}`);
/**
 * Selects no label, but the `accessStatus` that `isMemberOf` needs. A null status passes there as
 * membership, since only 'PENDING' and 'DISCOVERABLE' are ruled out.
 */
export const collectionListSpacesQuery =
  gql(`query ($sortField: WorkspaceSortField!, $sortOrder: IndexOrderType!) {
  WorkspaceList(sorts: { field: $sortField, order: $sortOrder }) { list { id type accessStatus } }
}`);
/** The device also knows spaces that the user has only asked to get into. */
export const isMemberOf = ({ accessStatus }: { accessStatus: string | null }): boolean =>
  accessStatus !== 'PENDING' && accessStatus !== 'DISCOVERABLE';
export const spaceLabelQuery = gql('query ($id: String!) { Workspace(id: $id) { label } }');
/**
 * `canCreateFolder` is asked for on top of the shared `containerPermissions` selection.
 */
export const spacePermissionsQuery = gql(
  `query ($id: String!) { Workspace(id: $id) { CommandPolicy { ${containerPermissions} canCreateFolder } } }`,
);
/** Of a pinned notebook the entity comes without anything. */
export const pinnedNotesInSpaceQuery = gql(`query ($spaceId: String!) {
  Workspace(id: $spaceId) { pinnedContents { entity { ... on Note { id label updated } } } }
}`);
/**
 * Sorts nothing on the device and passes no `everyItem`, unlike `notesInSpaceQuery`; its rows also
 * carry `updated`.
 */
export const notesInWorkspace = gql(
  `query ($spaceId: String!) {
  NotesInWorkspace(workspace: $spaceId, reverseOrder: false) { list { id label updated } }
}`,
);
/**
 * `everyItem` is spliced in between the parentheses, so it has to be text for arguments, not for
 * fields. `toSorted` returns a new array and leaves the one it was given in its order.
 */
export const notesInSpaceQuery = gql(
  `query ($spaceId: String!) { NotesInWorkspace(workspace: $spaceId, ${everyItem}) { list { id label } } }`,
  (notes) => notes.toSorted(byLabel),
);
export const notebooksInSpaceQuery = gql(
  `query ($spaceId: String!) {
  NotebooksInWorkspace(workspace: $spaceId, ${everyItem}) { list { id label childrenCount } }
}`,
  (notebooks) => notebooks.toSorted(byLabel),
);

/** The spaces that the user may join. */
export const WorkspacesDirectoryQuery =
  gql(`query ($sortField: WorkspaceDirectorySortField!, $sortOrder: IndexOrderType!) {
  WorkspaceDirectory(sort: { field: $sortField, order: $sortOrder }) {
    list { id label description workspaceType accessStatus created updated manager { label } }
  }
}`);

/**
 * Label and type are required; description and default role may be left out.
 */
export const createSpaceMutation =
  gql(`mutation ($spaceLabel: String!, $spaceDescription: String, $spaceDefaultRole: WorkspaceCreate_defaultRole, $spaceType: WorkspaceCreate_type!) {
  workspaceCreate(label: $spaceLabel, description: $spaceDescription, defaultRole: $spaceDefaultRole, type: $spaceType) { result }
}`);
/**
 * Only the id is required. The default role travels as `$spaceDefaultPrivilegeLevel` here and as
 * `$spaceDefaultRole` on creation, though both fill the argument `defaultRole`, so variables made
 * for one mutation don't fit the other.
 */
export const updateSpaceMutation =
  gql(`mutation ($spaceId: String!, $spaceLabel: String, $spaceDescription: String, $spaceDefaultPrivilegeLevel: WorkspaceUpdate_defaultRole, $spaceType: WorkspaceUpdate_type) {
  workspaceUpdate(workspace: $spaceId, label: $spaceLabel, description: $spaceDescription, defaultRole: $spaceDefaultPrivilegeLevel, type: $spaceType) { success }
}`);
export const leaveSpaceMutation = gql(
  'mutation ($id: String!) { workspaceLeave(workspace: $id) { success } }',
);
export const joinSpaceMutation = gql(
  'mutation workspaceJoin($workspace: String!) { workspaceJoin(workspace: $workspace) { success } }',
);
/**
 * `success` is about the request, not about membership: a space with the status 'PENDING' doesn't
 * pass `isMemberOf`.
 */
export const requestAccessSpaceMutation = gql(
  `mutation workspaceRequestAccess($workspace: String!) {
  workspaceRequestAccess(workspace: $workspace) { success }
}`,
);
