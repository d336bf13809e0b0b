/*
 * Holds the GraphQL operations for access to notes, notebooks and spaces: reading who has it,
 * inviting people, changing or deleting a membership, and accepting an invitation. The three
 * membership queries splice in the same field selection, so their rows have one shape whichever
 * item they hang on. The `id` of such a row is what the update and delete mutations take as
 * `$membershipID`.
 */
import { gql } from '../client';

/** What is being shared. */
export const ShareItemType = { Note: 0, Notebook: 1, Space: 2 } as const;
/**
 * The union 0 | 1 | 2, derived from the object's values; without `as const` it would widen to
 * `number`. `Note` is 0, so a truthiness test can't tell it from a missing type.
 */
export type ShareItemType = (typeof ShareItemType)[keyof typeof ShareItemType];

export const noteShareUrlQuery = gql('query NoteShareData($id: String!) { Note(id: $id) { shareUrl } }');
/**
 * One mutation serves both ways: `$enable` true turns public sharing on, false turns it off. The
 * answer doesn't select `shareUrl`; that is read with `noteShareUrlQuery`.
 */
export const noteSetSharePublicMutation = gql(
  `mutation ($note: String!, $enable: Boolean!) {
  noteSetSharePublic(note: $note, enable: $enable) { result }
}`,
);

/** The part of a document that tells who has access. */
export const membershipFields = `memberships {
  id
  privilege
  hasAccepted
  recipientIsMe
  sharer { id }
  owner { id }
  recipient { id label photoUrl email }
}` as const;
export const noteMembershipQuery = gql(`query ($id: String!) { Note(id: $id) { ${membershipFields} } }`);
export const notebookMembershipQuery = gql(
  `query ($id: String!) { Notebook(id: $id) { ${membershipFields} } }`,
);
/**
 * The schema calls a space `Workspace`, so the data sits under that key.
 */
export const spaceMembershipQuery = gql(
  `query ($id: String!) { Workspace(id: $id) { ${membershipFields} } }`,
);

/** `emails` invites by address, `profileIDs` people who are known; `message` goes along. */
export const noteInviteMutation = gql(
  `mutation noteInviteMutation($note: String!, $emails: [String!]!, $profileIDs: [String!]!, $privilege: NoteInvite_privilege!, $message: String) {
  noteInvite(note: $note, emails: $emails, profileIDs: $profileIDs, privilege: $privilege, message: $message) { success }
}`,
);
/**
 * Invites by address alone and without a message. `$emails` may be null here, whereas
 * `noteInviteMutation` requires both lists, so a caller with addresses only has to pass an empty
 * `profileIDs` there.
 */
export const noteEmailInviteMutation =
  gql(`mutation noteInvite($noteID: String!, $emails: [String!], $privilege: NoteInvite_privilege!) {
  noteInvite(note: $noteID, emails: $emails, privilege: $privilege) { success }
}`);
export const notebookInviteMutation = gql(
  `mutation notebookInviteMutation($notebook: String!, $emails: [String!]!, $profileIDs: [String!]!, $privilege: NotebookInvite_privilege!, $message: String) {
  notebookInvite(notebook: $notebook, emails: $emails, profileIDs: $profileIDs, privilege: $privilege, message: $message) { success }
}`,
);
/**
 * People go into the single list `$users`, and there is no message. The privilege has an enum type
 * of its own, as it has for notes and for notebooks.
 */
export const workspaceInviteMutation =
  gql(`mutation workspaceInviteMutation($workspace: String!, $users: [String!]!, $privilege: WorkspaceInvite_privilege!) {
  workspaceInvite(workspace: $workspace, users: $users, privilege: $privilege) { success }
}`);
/**
 * Takes the id of the membership, not that of the person or the shared item.
 */
export const membershipUpdatePrivilegeMutation =
  gql(`mutation membershipUpdatePrivilege($membershipID: String!, $privilege: MembershipUpdatePrivilege_privilege!) {
  membershipUpdatePrivilege(membership: $membershipID, privilege: $privilege) { success }
}`);
export const membershipDeleteMutation = gql(
  `mutation membershipDelete($membershipID: String!) {
  membershipDelete(membership: $membershipID) { success }
}`,
);
export const acceptInvitationMutation = gql(
  'mutation ($invitation: String!) { invitationAccept(invitation: $invitation) { result } }',
);

export const profileListQuery = gql(`{
  ProfileList(sorts: { field: label, order: ASC }) {
    list { id label photoUrl email rootID isSameBusiness status username }
  }
}`);

/** What others have shared with the user, and what they have offered. */
export const sharedWithMeQuery = gql(`{
  SharedWithMe {
    invitations { id type created label invitationType sharer { id label } }
    memberships { id type created label parent { id type label } sharer { id label } }
  }
}`);
