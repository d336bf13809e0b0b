/**
 * Converts memberships: the service has separate shares for spaces, notebooks and notes, the graph has one type for
 * all.
 */
import { absurd, InvalidOperationError, MultiError, NotFoundError, toError } from '../../core/errors';
import { keyStringForUserID } from '../../core/ids';
import { logger } from '../../core/logger';
import { firstStashEntry } from '../../core/stash';
import { type Trace, traceAsync } from '../../core/trace';
import {
  type TIdentity,
  TRecipientType,
  type TSharedNote,
  type TSharedNotebook,
  TSharedNotebookPrivilegeLevel,
  TSharedNotePrivilegeLevel,
  TShareRelationshipPrivilegeLevel,
  TUserIdentityType,
  type TWorkspaceMembership,
  TWorkspacePrivilegeLevel,
} from '../../protocol/service';
import { CoreEntityTypes } from '../contracts/constants';
import type { NodeChange, NodeRecord, RemoteCommand } from '../contracts/graph';
import { isPlaceClosed } from '../engine/mutations/outcomes';
import { MembershipPrivilege, MembershipRecipientType } from '../model/types/membership';
import { PROFILE_SOURCE } from '../model/types/people';
import { type Connection, connect } from './contexts';
import {
  ProfileConverter,
  type ProfileRecord,
  ProfileSourceConfidence,
  profileFromIdentity,
  profileFromUser,
} from './people';
import { convertIdentityGuidFromService, convertProfileGuidToService } from './profileIds';
import { edge, nodeFromService, port, profileRef } from './shared';
import type { ConverterParams, NodeConverter } from './types';

const { READ, EDIT, MANAGE } = MembershipPrivilege;
const { USER, IDENTITY, EMAIL, BUSINESS } = MembershipRecipientType;
/**
 * The ids built in this module start with this prefix. `shareKeyOf` and `convertGuidToService` cut
 * it off by its length, so changing it alters both directions and no longer fits the ids already
 * in the graph.
 */
const PREFIX = 'Membership:';
/**
 * The cast lets a runtime value from outside the declared types reach `absurd`. The two scale
 * helpers throw what it returns.
 */
const unknown = (privilege: unknown) => absurd(privilege as never, 'Unknown privilege');

/** Converts a privilege to one of the service's scales. */
const toScale =
  (scale: Record<MembershipPrivilege, number>) =>
  (privilege: string): number => {
    // The privilege arrives as a plain string, so the cast proves nothing and the lookup can miss.
    // The test is against `undefined` rather than for falsiness, so a service level of 0 would
    // still count as found.
    const level = scale[privilege as MembershipPrivilege];
    if (level === undefined) throw unknown(privilege);
    return level;
  };
export const membershipPrivilegeToSharedNotebookPrivilege = toScale({
  READ: TSharedNotebookPrivilegeLevel.READ_NOTEBOOK_PLUS_ACTIVITY,
  EDIT: TSharedNotebookPrivilegeLevel.MODIFY_NOTEBOOK_PLUS_ACTIVITY,
  MANAGE: TSharedNotebookPrivilegeLevel.FULL_ACCESS,
});
/**
 * `manageNotebookShares` is given levels from this enum, while shared notebooks are read with
 * `TSharedNotebookPrivilegeLevel`. The names match, but the two scales must not be swapped.
 */
const membershipPrivilegeToShareRelationshipPrivilege = toScale({
  READ: TShareRelationshipPrivilegeLevel.READ_NOTEBOOK_PLUS_ACTIVITY,
  EDIT: TShareRelationshipPrivilegeLevel.MODIFY_NOTEBOOK_PLUS_ACTIVITY,
  MANAGE: TShareRelationshipPrivilegeLevel.FULL_ACCESS,
});
export const membershipPrivilegeToSharedNotePrivilegeLevel = toScale({
  READ: TSharedNotePrivilegeLevel.READ_NOTE,
  EDIT: TSharedNotePrivilegeLevel.MODIFY_NOTE,
  MANAGE: TSharedNotePrivilegeLevel.FULL_ACCESS,
});
export const membershipPrivilegeToWorkspacePrivilege = toScale({
  READ: TWorkspacePrivilegeLevel.READ,
  EDIT: TWorkspacePrivilegeLevel.EDIT,
  MANAGE: TWorkspacePrivilegeLevel.EDIT_AND_MANAGE,
});

/**
 * Builds the reverse lookup, from a service level to a graph privilege. `otherwise` is the level
 * assumed when the service sends none.
 */
const fromScale =
  (scale: ReadonlyMap<number, MembershipPrivilege>, otherwise: number) =>
  (level: number | null | undefined): MembershipPrivilege => {
    // `??` replaces only null and undefined, so a level of 0 is looked up as itself. With an
    // `otherwise` of 1, a missing level is looked up as 1. A number that isn't in the map throws
    // instead of falling back to some privilege.
    const privilege = scale.get(level ?? otherwise);
    if (!privilege) throw unknown(level);
    return privilege;
  };
/**
 * Six service levels fold into three, so a round trip can change the level. READ_NOTEBOOK is read
 * as READ, and writing READ back sends READ_NOTEBOOK_PLUS_ACTIVITY.
 */
const sharedNotebookPrivilegeToMembershipPrivilege = fromScale(
  new Map([
    [TSharedNotebookPrivilegeLevel.READ_NOTEBOOK, READ],
    [TSharedNotebookPrivilegeLevel.READ_NOTEBOOK_PLUS_ACTIVITY, READ],
    [TSharedNotebookPrivilegeLevel.MODIFY_NOTEBOOK_PLUS_ACTIVITY, EDIT],
    [TSharedNotebookPrivilegeLevel.GROUP, EDIT],
    [TSharedNotebookPrivilegeLevel.FULL_ACCESS, MANAGE],
    [TSharedNotebookPrivilegeLevel.BUSINESS_FULL_ACCESS, MANAGE],
  ] as [number, MembershipPrivilege][]),
  0,
);
const sharedNotePrivilegeToMembershipPrivilege = fromScale(
  new Map([
    [TSharedNotePrivilegeLevel.READ_NOTE, READ],
    [TSharedNotePrivilegeLevel.MODIFY_NOTE, EDIT],
    [TSharedNotePrivilegeLevel.FULL_ACCESS, MANAGE],
  ] as [number, MembershipPrivilege][]),
  0,
);
/**
 * Unlike the notebook and note scales, a missing level is looked up here as 1, not 0.
 */
const workspacePrivilegeToMembershipPrivilege = fromScale(
  new Map([
    [TWorkspacePrivilegeLevel.READ, READ],
    [TWorkspacePrivilegeLevel.EDIT, EDIT],
    [TWorkspacePrivilegeLevel.EDIT_AND_MANAGE, MANAGE],
  ] as [number, MembershipPrivilege][]),
  1,
);

// ---------------------------------------------------------------------------------------------- from the service

/** Adds a person to those with whom the container is shared. */
function countShareProfile({ NodeFields }: NodeRecord, profileID: string): void {
  // The map is created on first use and changed in place on the parent record the caller passed
  // in. Nothing here stores that record. A person who is counted twice, say as owner and as
  // recipient, ends up with 2, so the values are numbers of mentions and the keys are the people.
  const counts = (NodeFields.internal_shareCountProfiles ??= {}) as Record<string, number>;
  counts[profileID] = (counts[profileID] ?? 0) + 1;
}

/**
 * The common form that the three kinds of share are reduced to before `membershipNode` turns them
 * into a graph node.
 */
interface Share {
  id: string;
  privilege: MembershipPrivilege;
  recipientType: MembershipRecipientType;
  recipientIsMe: boolean;
  hasAccepted: boolean;
  created?: number | null;
  updated?: number | null;
  invitedTime?: number | null;
  acceptedTime?: number | null;
  /**
   * Null for spaces, the share's own number for notebooks (0 if it has none) and 0 for notes.
   */
  internal_sharedNotebookID: number | null;
}
/**
 * Takes `id` out of the share so that it becomes the node's reference and isn't repeated among the
 * fields. Missing created and updated times become 0, while missing invited and accepted times
 * stay null, so "not invited" and "not accepted" remain distinguishable from a time.
 */
function membershipNode({ id, ...fields }: Share, parent: NodeRecord): NodeRecord {
  const NodeFields = {
    ...fields,
    created: fields.created ?? 0,
    updated: fields.updated ?? 0,
    invitedTime: fields.invitedTime ?? null,
    acceptedTime: fields.acceptedTime ?? null,
  };
  const ref = { id, type: CoreEntityTypes.Membership };
  // The label is copied from the container. The edge to the container is an input, which `stored`
  // later follows back to find out where the share belongs. The three person ports start empty and
  // are filled by `linkPerson`.
  return nodeFromService(
    ref,
    { label: parent.label, NodeFields },
    { parent: port(edge(parent, 'memberships', ref, 'parent')) },
    { owner: {}, recipient: {}, sharer: {} },
  );
}
/**
 * Assigns the whole port, so each role holds one person and a second call for the same port
 * replaces the first.
 */
function linkPerson(node: NodeRecord, portName: string, profile: { id: string; type: string }): void {
  node.outputs[portName] = port(edge(node, portName, profile, null));
}

/**
 * Takes the two user ids instead of the full converter parameters and reads nothing from the
 * graph, so it is synchronous. It does change `parent`, by adding to its share counts.
 */
export function membershipFromWorkspace(
  membership: TWorkspaceMembership,
  parent: NodeRecord,
  personalUserId: number,
  uncountedOwnerId: number,
): NodeRecord {
  const { common } = membership;
  if (!common) throw new Error('Unable to create membership node without a common structure in service data');
  // Every recipient type other than BUSINESS is treated as a user.
  const recipientType = common.recipientType === TRecipientType.BUSINESS ? BUSINESS : USER;
  // A space membership is recorded as accepted from the start, with no invited or accepted time.
  // `recipientIsMe` needs a USER recipient, because a business id that happened to equal the
  // user's number would otherwise match.
  const node = membershipNode(
    {
      id: `${PREFIX}ws:${common.guid}`,
      privilege: workspacePrivilegeToMembershipPrivilege(membership.privilege),
      recipientType,
      recipientIsMe: recipientType === USER && common.recipientId === personalUserId,
      hasAccepted: true,
      created: common.serviceCreated ?? null,
      updated: common.serviceUpdated ?? null,
      internal_sharedNotebookID: null,
    },
    parent,
  );
  linkPerson(node, 'sharer', profileRef(common.sharerUserId ?? 0));
  const owner = profileRef(common.entityOwnerId ?? 0);
  const recipient = profileRef(common.recipientId ?? 0);
  // The owner is left out of the counts when it is the given uncounted one; `convertFromService`
  // passes the vault user for this. With owner 7, recipient 9 and uncounted owner 7, only 9 is
  // counted. With another uncounted owner, both are. The owner edge is set in either case.
  if (common.entityOwnerId !== uncountedOwnerId) countShareProfile(parent, owner.id);
  countShareProfile(parent, recipient.id);
  linkPerson(node, 'owner', owner);
  linkPerson(node, 'recipient', recipient);
  return node;
}

/** The time at which another user invited the signed-in one. */
async function invitedTime(
  trc: Trace,
  params: ConverterParams,
  isMe: boolean,
  guid: string | null | undefined,
  sharerID: number | null | undefined,
): Promise<number | null> {
  // Gives null without touching the graph unless the share is for the signed-in user and comes
  // from someone else. A missing guid or sharer also ends here.
  if (!isMe || !guid || !sharerID || sharerID === params.personalUserId) return null;
  // `guid` is that of the shared notebook or note, not of the share, since invitations are looked
  // up by what they invite to. If none is found, the time is null and the conversion goes on.
  const ref = { id: `Invitation:${guid}`, type: CoreEntityTypes.Invitation };
  const invitation = await params.graphTransaction.getNode(trc, null, ref);
  if (!invitation) logger.debug('can not find invitation for memberhip');
  return invitation?.NodeFields.created ?? null;
}

async function membershipFromSharedNotebook(
  trc: Trace,
  params: ConverterParams,
  share: TSharedNotebook,
  parent: NodeRecord,
): Promise<NodeRecord> {
  const { recipientUserId, recipientIdentityId, email } = share;
  // The first id present decides: user, then identity, then email. A share with both a user id and
  // an email is therefore a USER share. The ids are tested for truthiness, so 0 counts as absent.
  const recipientType = recipientUserId ? USER : recipientIdentityId ? IDENTITY : email ? EMAIL : null;
  if (!recipientType) throw new Error('Shared notebook with no supported recipient found');
  const recipientIsMe = recipientType === USER && recipientUserId === params.personalUserId;
  // A share for the signed-in user counts as accepted even without an assigned time. For anyone
  // else, `serviceAssigned` decides.
  const node = membershipNode(
    {
      id: `${PREFIX}nb:${share.globalId}`,
      privilege: sharedNotebookPrivilegeToMembershipPrivilege(share.privilege),
      recipientType,
      recipientIsMe,
      hasAccepted: recipientIsMe || Boolean(share.serviceAssigned),
      created: share.serviceCreated ?? null,
      updated: share.serviceUpdated ?? null,
      invitedTime: await invitedTime(trc, params, recipientIsMe, share.notebookGuid, share.sharerUserId),
      acceptedTime: share.serviceAssigned ?? null,
      internal_sharedNotebookID: share.id ?? 0,
    },
    parent,
  );
  if (share.sharerUserId) linkPerson(node, 'sharer', profileRef(share.sharerUserId));
  if (share.userId) {
    const owner = profileRef(share.userId);
    linkPerson(node, 'owner', owner);
    // The owner edge is set for the vault user too; only the count leaves that user out.
    if (share.userId !== params.vaultUserId) countShareProfile(parent, owner.id);
  }
  // Follows the same order as the recipient type above. Identities and emails both refer to a
  // profile of the Identity source, so the edge and the counted id agree with each other.
  const recipient = recipientUserId
    ? profileRef(recipientUserId)
    : profileRef(recipientIdentityId ?? email ?? '', PROFILE_SOURCE.Identity);
  linkPerson(node, 'recipient', recipient);
  countShareProfile(parent, recipient.id);
  return node;
}

/** What a share says about its recipient. Records that know more about them win. */
function recipientProfileFromSharedNotebook(share: TSharedNotebook): ProfileRecord | null {
  const confidence = ProfileSourceConfidence.SharedNoteMembership;
  const { recipientIdentityId, recipientUserId, recipientUsername, email } = share;
  // Here the identity is tested before the user id, the reverse of the order used for the
  // recipient type. The identity built from the share carries the user id along, so a share with
  // both keeps both.
  if (recipientIdentityId) {
    const identity: TIdentity = {
      id: recipientIdentityId,
      userId: recipientUserId ?? null,
      contact: { type: 4, name: email ?? null },
    };
    return profileFromIdentity(identity, confidence);
  }
  // A share that names only an email yields no profile, and the caller then converts the
  // membership alone.
  if (!recipientUserId) return null;
  return profileFromUser(
    { id: recipientUserId, username: recipientUsername ?? null, email: email ?? null },
    confidence,
  );
}

/**
 * Derives the id of a note membership from the note and its recipient, because it is built without
 * any id of the share itself. The same note and person therefore give the same id again, and a
 * later conversion replaces the node. A share with no recipient at all is accepted as type USER,
 * but a recipient with neither a user id nor an identity id throws.
 */
export function convertSharedNoteMembershipGuidFromService(
  noteID: string,
  recipient: TIdentity | null | undefined,
): { type: MembershipRecipientType; id: string } {
  let key = '';
  let type: MembershipRecipientType = USER;
  if (recipient?.userId) key = keyStringForUserID(recipient.userId);
  else if (recipient?.id) {
    key = convertIdentityGuidFromService(recipient.id);
    type = IDENTITY;
  } else if (recipient) throw new Error('Shared note with no supported recipient found');
  return { type, id: `${PREFIX}note:${noteID};${key}` };
}

async function membershipFromSharedNote(
  trc: Trace,
  params: ConverterParams,
  noteID: string,
  share: TSharedNote,
  parent: NodeRecord,
): Promise<NodeRecord> {
  const who = share.recipientIdentity;
  const { id, type } = convertSharedNoteMembershipGuidFromService(noteID, who);
  // Set only for a recipient who has no user id. One with both ids is handled as a user
  // throughout, in line with the type chosen for the membership id.
  const identity = who?.id && !who.userId ? profileRef(who.id, PROFILE_SOURCE.Identity) : null;
  const related = Object.values(params.personalProfile?.outputs.relatedIdentities ?? {});
  // With a user id, the numbers are compared. Without one, the recipient is the signed-in user if
  // the personal profile links to that identity. If no personal profile is loaded, the list is
  // empty and the answer is false.
  const recipientIsMe = who?.userId
    ? who.userId === params.personalUserId
    : related.some(({ dstID }) => dstID === identity?.id);
  const node = membershipNode(
    {
      id,
      privilege: sharedNotePrivilegeToMembershipPrivilege(share.privilege),
      recipientType: type,
      recipientIsMe,
      hasAccepted: recipientIsMe || Boolean(share.serviceAssigned),
      created: share.serviceCreated ?? null,
      updated: share.serviceUpdated ?? null,
      invitedTime: await invitedTime(trc, params, recipientIsMe, noteID, share.sharerUserID),
      acceptedTime: share.serviceAssigned ?? null,
      internal_sharedNotebookID: 0,
    },
    parent,
  );
  if (share.sharerUserID) {
    const sharer = profileRef(share.sharerUserID);
    linkPerson(node, 'sharer', sharer);
    // A note has no share for its owner, but lists mark what at least two people have.
    countShareProfile(parent, sharer.id);
  }
  // Null when the share names no recipient. The node then keeps an empty recipient port, and later
  // updates or removals through `recipientNumber` throw.
  const recipient = who?.userId ? profileRef(who.userId) : identity;
  if (recipient) {
    linkPerson(node, 'recipient', recipient);
    countShareProfile(parent, recipient.id);
  }
  return node;
}

/**
 * The union has no tag field. `convertFromService` tells its members apart by property names, so
 * `common` and `globalId` must each stay peculiar to one kind.
 */
type AnyShare = TWorkspaceMembership | TSharedNotebook | TSharedNote;
/**
 * Converts one share and stores the resulting node. For notebooks and notes, the recipient's
 * profile is converted first if the share says enough about them. `parent` must be the container
 * itself: its share counts are changed, and for notes its id becomes part of the membership id.
 */
async function convertFromService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  share: AnyShare,
  parent: NodeRecord,
): Promise<boolean> {
  let node: NodeRecord;
  // `in` tests whether the key exists, not its value. A share with an empty `common` still goes
  // the space way and is rejected there with a clear error.
  if ('common' in share) {
    const { personalUserId, vaultUserId } = params;
    node = membershipFromWorkspace(share, parent, personalUserId, vaultUserId);
  } else if ('globalId' in share) {
    const profile = recipientProfileFromSharedNotebook(share);
    if (profile) await ProfileConverter.convertFromService(trc, params, syncContext, profile);
    node = await membershipFromSharedNotebook(trc, params, share, parent);
  } else {
    const who = (share as TSharedNote).recipientIdentity;
    // A person's name is there together with the share, whatever else is known of them later.
    if (who?.contact) {
      const profile = profileFromIdentity(who, ProfileSourceConfidence.SharedNoteMembership);
      await ProfileConverter.convertFromService(trc, params, syncContext, profile);
    }
    node = await membershipFromSharedNote(trc, params, parent.id, share as TSharedNote, parent);
  }
  return !(await params.graphTransaction.replaceNodeAndEdges(trc, syncContext, node));
}

/**
 * Deletes only the graph node and sends nothing to the service.
 */
export async function deleteMembershipHelper(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  id: string,
): Promise<void> {
  await graphTransaction.deleteNode(trc, syncContext, { id, type: CoreEntityTypes.Membership });
}

// ---------------------------------------------------------------------------------------------- towards the service

/** The service's key for the share. */
export const shareKeyOf = (id: string): string => id.slice(id.indexOf(':', PREFIX.length) + 1);

/**
 * For recipients with a numeric key, meaning users and identities. An email key would become NaN
 * here without an error, which is why the notebook functions deal with EMAIL themselves.
 */
function recipientNumber(node: NodeRecord): number {
  const recipient = firstStashEntry(node.outputs.recipient);
  if (!recipient) throw new InvalidOperationError('No recipient edge found');
  return Number(convertProfileGuidToService(recipient.dstID));
}
/**
 * What a membership belongs to, as read from its parent edge. `type` selects which service call is
 * used.
 */
type Container = { id: string; type: string };

async function updateWorkspaceMembershipOnService(
  trc: Trace,
  { noteStore, token }: Connection,
  id: string,
  workspaceGuid: string,
  privilege: string,
): Promise<void> {
  // Converted before the request, so an unknown privilege throws with nothing sent.
  const level = membershipPrivilegeToWorkspacePrivilege(privilege);
  // `shareKeyOf` turns `Membership:ws:abc` into `abc`: it looks for the first colon after the
  // prefix and takes what follows.
  const membershipsToUpdate = [{ common: { guid: shareKeyOf(id) }, privilege: level }];
  await noteStore.manageWorkspaceSharing(trc, token, { workspaceGuid, membershipsToUpdate });
}
async function updateNotebookMembershipOnService(
  trc: Trace,
  { noteStore, token }: Connection,
  notebookGuid: string,
  privilege: string,
  node: NodeRecord,
): Promise<void> {
  const { recipientType } = node.NodeFields;
  if (recipientType === EMAIL) throw new InvalidOperationError('Cannot update share to email');
  const recipient = recipientNumber(node);
  const level = membershipPrivilegeToShareRelationshipPrivilege(privilege);
  const recipientUserIdentity = { type: TUserIdentityType.IDENTITYID, longIdentifier: recipient };
  // An identity is updated as an invitation and addressed by an identity object. Other recipients
  // are updated as memberships and addressed by the bare user number.
  const answer = await noteStore.manageNotebookShares(trc, token, {
    notebookGuid,
    ...(recipientType === IDENTITY
      ? { invitationsToCreateOrUpdate: [{ recipientUserIdentity, privilege: level }] }
      : { membershipsToUpdate: [{ recipientUserId: recipient, individualPrivilege: level }] }),
  });
  // The service can report failures inside a normal answer, so a call that didn't throw must still
  // be checked. Otherwise a refused change would pass as done.
  if (answer.errors?.length) throw new InvalidOperationError('Unable to manage notebook shares');
}
async function updateNoteMembershipOnService(
  trc: Trace,
  { noteStore, token }: Connection,
  noteGuid: string,
  privilege: string,
  node: NodeRecord,
): Promise<void> {
  const { recipientType } = node.NodeFields;
  // Stricter than for notebooks, where BUSINESS recipients pass. After this test, the second
  // branch of the request below can only mean IDENTITY.
  if (recipientType !== USER && recipientType !== IDENTITY)
    throw new InvalidOperationError('Only updates to users and identity privileges are allowed');
  const recipient = recipientNumber(node);
  const level = membershipPrivilegeToSharedNotePrivilegeLevel(privilege);
  const answer = await noteStore.manageNoteShares(trc, token, {
    noteGuid,
    ...(recipientType === USER
      ? { membershipsToUpdate: [{ recipientUserId: recipient, privilege: level }] }
      : { invitationsToUpdate: [{ recipientIdentityId: recipient, privilege: level }] }),
  });
  if (answer.errors?.length) throw new InvalidOperationError('Unable to manage note shares');
}

async function removeWorkspaceMembershipOnService(
  trc: Trace,
  { noteStore, token }: Connection,
  workspaceGuid: string,
  node: NodeRecord,
): Promise<void> {
  // Leaving needs no right to manage the members. Who isn't in the space any more has left it.
  if (node.NodeFields.recipientIsMe)
    await noteStore.leaveWorkspace(trc, token, workspaceGuid).catch((error) => {
      // An error swallowed here lets `customToService` go on to delete the graph node. Any other
      // error stops it first, and the membership stays.
      if (!isPlaceClosed(toError(error))) throw error;
    });
  else {
    const membershipsToRemove = [shareKeyOf(node.id)];
    await noteStore.manageWorkspaceSharing(trc, token, { workspaceGuid, membershipsToRemove });
  }
}
async function removeNotebookMembershipOnService(
  trc: Trace,
  { noteStore, token }: Connection,
  notebookGuid: string,
  node: NodeRecord,
): Promise<void> {
  const recipient = firstStashEntry(node.outputs.recipient);
  if (!recipient) throw new InvalidOperationError('No recipient edge found');
  // Kept as a string instead of going through `recipientNumber`, because EMAIL recipients are
  // addressed by text.
  const key = convertProfileGuidToService(recipient.dstID);
  const { recipientType } = node.NodeFields;
  // All four entries are built although one is used. For an email the numeric entries hold NaN,
  // which does no harm because the recipient type picks the text entry.
  const identities = {
    [USER]: { type: TUserIdentityType.QUILLDEX_USERID, longIdentifier: Number(key) },
    [BUSINESS]: { type: TUserIdentityType.QUILLDEX_USERID, longIdentifier: Number(key) },
    [IDENTITY]: { type: TUserIdentityType.IDENTITYID, longIdentifier: Number(key) },
    [EMAIL]: { type: TUserIdentityType.EMAIL, stringIdentifier: key },
  };
  const identity = identities[recipientType as MembershipRecipientType];
  if (!identity) throw new InvalidOperationError(`Unknown recipient type ${recipientType}`);
  const answer = await noteStore.manageNotebookShares(trc, token, { notebookGuid, unshares: [identity] });
  const { errors, unshareErrors } = answer;
  // Failures may come in either of two lists, and one entry in either makes the removal fail.
  if (errors?.length || unshareErrors?.length) {
    logger.error('Failed unsharing notebook', { errors, unshareErrors });
    throw new InvalidOperationError('Unable to manage notebook shares');
  }
}
async function removeNoteMembershipOnService(
  trc: Trace,
  { noteStore, token }: Connection,
  noteGuid: string,
  node: NodeRecord,
): Promise<void> {
  const recipient = recipientNumber(node);
  const { recipientType } = node.NodeFields;
  if (recipientType !== USER && recipientType !== IDENTITY)
    throw new InvalidOperationError(`Unknown recipient type ${recipientType}`);
  // Both lists take bare recipient numbers, unlike the update request, which takes objects. The
  // recipient type decides whether the number is sent as a user or an identity.
  const list = recipientType === USER ? 'membershipsToUnshare' : 'invitationsToUnshare';
  const { errors } = await noteStore.manageNoteShares(trc, token, { noteGuid, [list]: [recipient] });
  // A share the service no longer has becomes a `NotFoundError`, so callers can tell "already
  // gone" from a refusal. The id is the user's if present, otherwise the identity's.
  if (errors?.length)
    throw new MultiError(
      errors.map(({ notFoundException, userID, identityID }) =>
        notFoundException
          ? new NotFoundError(String(userID ?? identityID ?? 0), 'The share is gone')
          : new InvalidOperationError(`Unable to unshare ${userID ?? identityID}`),
      ),
    );
}

/**
 * Loads the membership and finds its container through the parent edge. A node without that edge
 * is treated like a missing one, since no service call can be chosen for it.
 */
async function stored(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  id: string,
): Promise<{ node: NodeRecord; container: Container }> {
  const node = await graphTransaction.getNode(trc, null, { id, type: CoreEntityTypes.Membership });
  const parent = firstStashEntry(node?.inputs.parent);
  if (!node || !parent) throw new NotFoundError(id, `Missing membership ${id} from local graph storage`);
  return { node, container: { id: parent.srcID, type: parent.srcType } };
}
async function removeOnService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  id: string,
): Promise<void> {
  // Needs the node to be in the graph still, because its recipient and container exist nowhere
  // else in the request. Deleting it locally has to come afterwards.
  const { node, container } = await stored(trc, params, id);
  const connection = await connect(trc, params, syncContext);
  // The three functions share one signature, so the container's type can pick one directly.
  const removals: Record<string, typeof removeNoteMembershipOnService> = {
    [CoreEntityTypes.Workspace]: removeWorkspaceMembershipOnService,
    [CoreEntityTypes.Notebook]: removeNotebookMembershipOnService,
    [CoreEntityTypes.Note]: removeNoteMembershipOnService,
  };
  await removals[container.type]!(trc, connection, container.id, node);
}

async function updateToService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  id: string,
  { NodeFields }: NodeChange,
): Promise<boolean> {
  const privilege = NodeFields?.privilege as string | undefined;
  // Only a change of privilege is sent. Changes to other fields end here without a request.
  if (!privilege) return false;
  const { node, container } = await stored(trc, params, id);
  const connection = await connect(trc, params, syncContext);
  if (container.type === CoreEntityTypes.Workspace)
    await updateWorkspaceMembershipOnService(trc, connection, id, container.id, privilege);
  else if (container.type === CoreEntityTypes.Notebook)
    await updateNotebookMembershipOnService(trc, connection, container.id, privilege, node);
  else await updateNoteMembershipOnService(trc, connection, container.id, privilege, node);
  // A first attempt ends here and returns false, leaving the stored node as it is. Only a repeated
  // one reads the shares back from the service.
  if (!params.isRepeated) return false;
  // The change may have arrived before, and the right may have been changed again since.
  const parent = await params.graphTransaction.getNode(trc, null, container);
  if (parent)
    for (const share of await presentShares(trc, connection, container))
      await convertFromService(trc, params, syncContext, share, parent);
  return true;
}
/**
 * Fetches a container's shares as the service has them now. A missing list counts as empty, so the
 * caller can loop without a check.
 */
async function presentShares(
  trc: Trace,
  { noteStore, token }: Connection,
  { id, type }: Container,
): Promise<readonly AnyShare[]> {
  if (type === CoreEntityTypes.Workspace)
    return (await noteStore.getWorkspace(trc, token, id, { includeMemberships: true })).memberships ?? [];
  if (type === CoreEntityTypes.Notebook)
    return (await noteStore.getNotebook(trc, token, id)).sharedNotebooks ?? [];
  return (
    (await noteStore.getNoteWithResultSpec(trc, token, id, { includeSharedNotes: true })).sharedNotes ?? []
  );
}
async function customToService(
  trc: Trace,
  params: ConverterParams,
  { command, params: given }: RemoteCommand,
  syncContext: string,
): Promise<unknown> {
  if (command !== 'RemoveMembership')
    throw new InvalidOperationError(`Unknown customToService command for Membership ${command}`);
  const id = given.membership as string;
  // The order matters: the removal reads the recipient and container from the graph node that the
  // next step deletes. If the service call fails, the node is kept and the command can be tried
  // again.
  await removeOnService(trc, params, syncContext, id);
  await deleteMembershipHelper(trc, params, syncContext, id);
  return null;
}

export const MembershipConverter = {
  nodeType: CoreEntityTypes.Membership,
  mayComeBack: true,
  // Adds or removes only the prefix, so `ws:abc` and `Membership:ws:abc` convert into each other.
  // The kind stays in the service form, unlike in `shareKeyOf`, which drops it too.
  convertGuidFromService: (guid: string) => `${PREFIX}${guid}`,
  convertGuidToService: (id: string) => id.slice(PREFIX.length),
  convertFromService: traceAsync(CoreEntityTypes.Membership, convertFromService),
  // New memberships are created by the sharing commands of what they belong to.
  createOnService: async () => true,
  updateToService: traceAsync(CoreEntityTypes.Membership, updateToService),
  customToService: traceAsync(CoreEntityTypes.Membership, customToService),
  async deleteFromService(trc, params, syncContext, ids) {
    // Runs one removal at a time, and the first failure stops the rest, with earlier ones already
    // done on the service. Unlike `customToService`, it doesn't delete the graph nodes itself.
    for (const id of ids) await removeOnService(trc, params, syncContext, id);
    return false;
  },
  // Changes to edges aren't sent to the service.
  applyEdgeChangesToService: async () => false,
} satisfies NodeConverter;
