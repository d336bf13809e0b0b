/*
 * Describes how notes, notebooks and workspaces are shared: who has access, who is invited, and
 * the requests that change either. Members and invited people are kept apart throughout, since a
 * member is addressed by an i32 user id and an invitation by an i64 identity id or a UserIdentity.
 * The bulk requests take lists of changes, and for notes and notebooks the answer lists the
 * entries that failed. Shared parts such as MembershipCommon and PrivilegeValues stand above the
 * records that nest them, because the tables are evaluated in order.
 */
import { define, list, map, type Struct, struct } from '../thrift/types';
import { SharedNotebook } from './notes';
import { Contact, Identity, UserIdentity } from './people';

export const TRecipientType = { USER: 1, BUSINESS: 2 } as const;
/**
 * The names recur in TSharedNotebookPrivilegeLevel with other numbers: FULL_ACCESS is 30 here and
 * 4 there, and MODIFY_NOTEBOOK_PLUS_ACTIVITY is 20 against 1. Translate by name when moving
 * between the two. Here the numbers rise with the rights, so they can be compared by size.
 */
export const TShareRelationshipPrivilegeLevel = {
  READ_NOTEBOOK: 0,
  READ_NOTEBOOK_PLUS_ACTIVITY: 10,
  MODIFY_NOTEBOOK_PLUS_ACTIVITY: 20,
  FULL_ACCESS: 30,
} as const;
/**
 * LIST is 0, so a fallback written with || would replace a chosen list layout; ?? keeps it.
 */
export const TWorkspaceUserInterfaceLayoutStyle = { LIST: 0, BOARD: 1 } as const;
export const TWorkspacePrivilegeLevel = { READ: 1, EDIT: 2, EDIT_AND_MANAGE: 3 } as const;
export const TWorkspaceType = { INVITE_ONLY: 1, DISCOVERABLE: 2, OPEN: 3 } as const;
/**
 * The value 3 is EXTERNAL here but WORKSPACE in TEntityType. Only 1 and 2 mean the same in both.
 */
export const TPinnedEntityType = { NOTE: 1, NOTEBOOK: 2, EXTERNAL: 3 } as const;
export const TEntityPrivilegeLevel = { READ: 1, EDIT: 2 } as const;
export const TPrivilegeSharing = { MANAGE: 1 } as const;
export const TSearchScope = { PERSONAL: 0, BUSINESS: 1 } as const;
/**
 * SHARED (1) and SHARED_NOTE (4) are different values, so a check for one doesn't cover the other.
 */
export const TNoteAccessType = { PERSONAL: 0, SHARED: 1, PUBLIC: 2, BUSINESS: 3, SHARED_NOTE: 4 } as const;
export const TUserSetting = { RECEIVE_REMINDER_EMAIL: 1, TIMEZONE: 2 } as const;

export const MembershipCommon = define({
  guid: [1, 'string'],
  recipientType: [2, 'i32'],
  recipientId: [3, 'i64'],
  sharerUserId: [4, 'i32'],
  entityOwnerId: [7, 'i32'],
  serviceCreated: [9, 'i64'],
  serviceUpdated: [10, 'i64'],
});
/**
 * The level and the right to share are separate numbers. Raising level from READ to EDIT leaves
 * sharing as it was.
 */
export const PrivilegeValues = define({ level: [1, 'i32'], sharing: [2, 'i32'] });
export const InvitationCommon = define({
  guid: [1, 'string'],
  entityOwnerId: [2, 'i32'],
  sharerUserId: [3, 'i32'],
  serviceCreated: [4, 'i64'],
  serviceUpdated: [5, 'i64'],
  serviceAssigned: [6, 'i64'],
  membershipGuid: [7, 'string'],
});
export const InternalInvitation = define({
  common: [1, struct(InvitationCommon)],
  entityType: [2, 'i32'],
  entityId: [3, 'i64'],
  privilegeValues: [4, struct(PrivilegeValues)],
  identity: [5, struct(Identity)],
  entityGuid: [6, 'string'],
});
/**
 * The entity's guid is number 5 here and 6 in InternalInvitation, where 5 is the identity. The two
 * records look alike but need their own tables to be decoded.
 */
export const InternalMembership = define({
  common: [1, struct(MembershipCommon)],
  entityType: [2, 'i32'],
  entityId: [3, 'i64'],
  privilegeValues: [4, struct(PrivilegeValues)],
  entityGuid: [5, 'string'],
});
/**
 * An invitation comes back whether it was found or made, so created is what tells the two apart.
 */
export const CreateOrGetInternalInvitationResponse = define({
  invitation: [1, struct(InternalInvitation)],
  created: [2, 'bool'],
});
export const WorkspaceMembership = define({ common: [1, struct(MembershipCommon)], privilege: [2, 'i32'] });
export const Workspace = define({
  guid: [1, 'string'],
  name: [2, 'string'],
  descriptionText: [3, 'string'],
  workspaceType: [4, 'i32'],
  defaultPrivilegeLevel: [5, 'i32'],
  serviceCreated: [6, 'i64'],
  serviceUpdated: [7, 'i64'],
  updateSequenceNum: [8, 'i32'],
  sample: [9, 'bool'],
  backingNotebookGuid: [10, 'string'],
  contactId: [11, 'i32'],
  seed: [12, 'string'],
});
const AccessInfo = define({ viewed: [1, 'bool'], accessRequestedTimestamp: [2, 'i64'] });
const Aggregations = define({ notesCount: [1, 'i32'], notebooksCount: [2, 'i32'] });
/**
 * The last three fields correspond to the flags of WorkspaceResponseSpec. A reader should take an
 * absent memberships list as possibly not requested, not as a workspace without members.
 */
export const WorkspaceResponse = define({
  workspace: [1, struct(Workspace)],
  member: [2, 'bool'],
  accessInfo: [3, struct(AccessInfo)],
  aggregations: [4, struct(Aggregations)],
  memberships: [5, list(struct(WorkspaceMembership))],
});
export const WorkspaceResponseSpec = define({
  includeMemberships: [1, 'bool'],
  includeAccessInfo: [2, 'bool'],
  includeAggregations: [3, 'bool'],
});
export const WorkspaceFilter = define({ workspaceTypes: [1, list('i32')], memberOnly: [2, 'bool'] });
/**
 * Updates and invitations carry whole membership records, while removals are plain strings. The
 * call that takes this answers with no value, so unlike the note and notebook requests it has no
 * list of failed entries.
 */
export const ManageWorkspaceSharingRequest = define({
  workspaceGuid: [1, 'string'],
  membershipsToUpdate: [2, list(struct(WorkspaceMembership))],
  membershipsToRemove: [3, list('string')],
  invitationsToCreate: [4, list(struct(WorkspaceMembership))],
});
export const WorkspaceUserInterfaceRequest = define({
  workspaceGuid: [1, 'string'],
  updateVersion: [2, 'i32'],
});
/**
 * The order of notes is kept per key, as a map from a string to a list of strings, while the order
 * of notebooks is one list for the workspace.
 */
export const WorkspaceUserInterfaceProperties = define({
  layoutStyle: [1, 'i32'],
  notebookDisplayOrder: [2, list('string')],
  noteDisplayOrder: [3, map('string', list('string'))],
  notebookColor: [4, map('string', 'i32')],
});
export const PinnedContent = define({
  guid: [1, 'string'],
  entityType: [2, 'i32'],
  entityGuid: [3, 'string'],
  entityUri: [4, 'string'],
  entityTitle: [5, 'string'],
  serviceCreated: [6, 'i64'],
  serviceUpdated: [7, 'i64'],
  sortIndex: [8, 'i32'],
  workspaceGuid: [9, 'string'],
});
export const ChangePinnedContentPositionRequest = define({ guid: [1, 'string'], sortIndex: [2, 'i32'] });

export const NoteShareTemplate = define({
  noteGuid: [1, 'string'],
  recipientContacts: [2, list(struct(Contact))],
  privilege: [3, 'i32'],
});
export const NoteMemberShare = define({ recipientUserId: [1, 'i32'], privilege: [2, 'i32'] });
export const NoteInvitationShare = define({ recipientIdentityId: [1, 'i64'], privilege: [2, 'i32'] });
/**
 * Each unshare list uses the key of its kind: i32 user ids for members and i64 identity ids for
 * invitations. A user id put in the second list would still be a valid number there, so a mix-up
 * isn't caught by the type.
 */
export const ManageNoteSharesParameters = define({
  noteGuid: [1, 'string'],
  membershipsToUpdate: [2, list(struct(NoteMemberShare))],
  invitationsToUpdate: [3, list(struct(NoteInvitationShare))],
  membershipsToUnshare: [4, list('i32')],
  invitationsToUnshare: [5, list('i64')],
});
/**
 * It is sent as a field inside an error entry, so one person who wasn't found can be reported in
 * an ordinary answer instead of failing the call.
 */
const Gone = define({ identifier: [1, 'string'], key: [2, 'string'] });
const ManageNoteSharesError = define({
  notFoundException: [1, struct(Gone)],
  userID: [2, 'i32'],
  identityID: [3, 'i64'],
});
/**
 * A call that returns hasn't necessarily changed everything: the caller has to look through
 * errors, where userID or identityID points to the entry concerned.
 */
export const ManageNoteSharesResult = define({ errors: [1, list(struct(ManageNoteSharesError))] });

export const NotebookShareTemplate = define({
  notebookGuid: [1, 'string'],
  recipientContacts: [2, list(struct(Contact))],
  privilege: [3, 'i32'],
});
export const MemberShareRelationship = define({
  recipientUserId: [1, 'i32'],
  individualPrivilege: [2, 'i32'],
});
export const InvitationShareRelationship = define({
  recipientUserIdentity: [1, struct(UserIdentity)],
  privilege: [2, 'i32'],
});
/**
 * Members and invitations share one unshares list here, each named by a UserIdentity, where the
 * request for notes has two lists of ids.
 */
export const ManageNotebookSharesParameters = define({
  notebookGuid: [1, 'string'],
  membershipsToUpdate: [2, list(struct(MemberShareRelationship))],
  invitationsToCreateOrUpdate: [3, list(struct(InvitationShareRelationship))],
  unshares: [4, list(struct(UserIdentity))],
});
const ManageNotebookSharesError = define({
  notFoundException: [1, struct(Gone)],
  userIdentity: [2, struct(UserIdentity)],
});
/**
 * Failed changes and failed removals have the same shape but separate lists. Checking errors alone
 * overlooks an unshare that didn't work.
 */
export const ManageNotebookSharesResult = define({
  errors: [1, list(struct(ManageNotebookSharesError))],
  unshareErrors: [2, list(struct(ManageNotebookSharesError))],
});
export const CreateNotebookSharesResult = define({ matchingShares: [1, list(struct(SharedNotebook))] });

export type TWorkspace = Struct<typeof Workspace>;
export type TWorkspaceMembership = Struct<typeof WorkspaceMembership>;
export type TWorkspaceResponse = Struct<typeof WorkspaceResponse>;
export type TPinnedContent = Struct<typeof PinnedContent>;
export type TManageNoteSharesParameters = Struct<typeof ManageNoteSharesParameters>;
export type TManageNotebookSharesParameters = Struct<typeof ManageNotebookSharesParameters>;
