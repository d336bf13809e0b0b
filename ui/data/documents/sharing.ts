import { gql } from '../client';
import type {
  MembershipPrivilege,
  MembershipUpdatePrivilege_Privilege,
  NotebookInvite_Privilege,
  NoteInvite_Privilege,
  WorkspaceInvite_Privilege,
} from '../schemaEnums.generated';
import type { ById, ListResultID, ListResultWithLabel, SharedWithMeDataResult } from './shapes';

export const noteShareUrlQuery = gql<string | null, ById>(
  'query NoteShareData($id: String!) { Note(id: $id) { shareUrl } }',
);
export const noteSetSharePublicMutation = gql<string | null, { note: string; enable: boolean }>(
  `mutation ($note: String!, $enable: Boolean!) {
  noteSetSharePublic(note: $note, enable: $enable) { result }
}`,
);

export interface SharingMembership extends ListResultID {
  privilege: MembershipPrivilege;
  hasAccepted: boolean;
  recipientIsMe: boolean;
  sharer: ListResultID | null;
  owner: ListResultID | null;
  recipient: (ListResultWithLabel & { photoUrl: string | null; email: string | null }) | null;
}
const membershipsOf = (type: string) =>
  gql<SharingMembership[], ById>(`query ($id: String!) {
  ${type}(id: $id) {
    memberships {
      id
      privilege
      hasAccepted
      recipientIsMe
      sharer { id }
      owner { id }
      recipient { id label photoUrl email }
    }
  }
}`);
export const noteMembershipQuery = membershipsOf('Note');
export const notebookMembershipQuery = membershipsOf('Notebook');
export const spaceMembershipQuery = membershipsOf('Workspace');

/** `emails` invites by address, `profileIDs` people who are known; `message` goes along. */
interface Invitation<P> extends Record<string, unknown> {
  emails: readonly string[];
  profileIDs: readonly string[];
  privilege: P;
  message?: string;
}
export const noteInviteMutation = gql<boolean, Invitation<NoteInvite_Privilege> & { note: string }>(
  `mutation noteInviteMutation($note: String!, $emails: [String!]!, $profileIDs: [String!]!, $privilege: NoteInvite_privilege!, $message: String) {
  noteInvite(note: $note, emails: $emails, profileIDs: $profileIDs, privilege: $privilege, message: $message) { success }
}`,
);
export const noteEmailInviteMutation = gql<
  boolean,
  { noteID: string; emails?: readonly string[]; privilege: NoteInvite_Privilege }
>(`mutation noteInvite($noteID: String!, $emails: [String!], $privilege: NoteInvite_privilege!) {
  noteInvite(note: $noteID, emails: $emails, privilege: $privilege) { success }
}`);
export const notebookInviteMutation = gql<
  boolean,
  Invitation<NotebookInvite_Privilege> & { notebook: string }
>(
  `mutation notebookInviteMutation($notebook: String!, $emails: [String!]!, $profileIDs: [String!]!, $privilege: NotebookInvite_privilege!, $message: String) {
  notebookInvite(notebook: $notebook, emails: $emails, profileIDs: $profileIDs, privilege: $privilege, message: $message) { success }
}`,
);
export const workspaceInviteMutation = gql<
  boolean,
  { workspace: string; users: readonly string[]; privilege: WorkspaceInvite_Privilege }
>(`mutation workspaceInviteMutation($workspace: String!, $users: [String!]!, $privilege: WorkspaceInvite_privilege!) {
  workspaceInvite(workspace: $workspace, users: $users, privilege: $privilege) { success }
}`);
export const membershipUpdatePrivilegeMutation = gql<
  boolean,
  { membershipID: string; privilege: MembershipUpdatePrivilege_Privilege }
>(`mutation membershipUpdatePrivilege($membershipID: String!, $privilege: MembershipUpdatePrivilege_privilege!) {
  membershipUpdatePrivilege(membership: $membershipID, privilege: $privilege) { success }
}`);
export const membershipDeleteMutation = gql<boolean, { membershipID: string }>(
  `mutation membershipDelete($membershipID: String!) {
  membershipDelete(membership: $membershipID) { success }
}`,
);
export const acceptInvitationMutation = gql<boolean, { invitation: string }>(
  'mutation ($invitation: String!) { invitationAccept(invitation: $invitation) { success } }',
);

export interface ListedProfile extends ListResultWithLabel {
  photoUrl: string | null;
  email: string | null;
  rootID: string | null;
  isSameBusiness: boolean;
  status: string | null;
  username: string | null;
}
export const profileListQuery = gql<ListedProfile[]>(`{
  ProfileList(sorts: { field: label, order: ASC }) {
    list { id label photoUrl email rootID isSameBusiness status username }
  }
}`);

/** What others have shared with the user, and what they have offered. */
export const sharedWithMeQuery = gql<SharedWithMeDataResult>(`{
  SharedWithMe {
    invitations { id type created label invitationType sharer { id label } }
    memberships { id type created label parent { id type label } sharer { id label } }
  }
}`);
