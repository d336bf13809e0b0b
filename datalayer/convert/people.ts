/**
 * People, whom the service names as users, identities or bare contacts. There is one profile for each person in each of
 * these forms.
 */
import { InvalidOperationError } from '../../core/errors';
import { isEqual } from '../../core/immutable';
import { logger } from '../../core/logger';
import { firstStashEntry } from '../../core/stash';
import { type Trace, traceAsync } from '../../core/trace';
import {
  QDRS_CONNECTED_IDENTITY_REQUEST_MAX,
  TBusinessUserStatus,
  type TContact,
  TContactType,
  type TIdentity,
  type TMessageAttachment,
  type TUser,
  type TUserProfile,
} from '../../protocol/service';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphReader, NodeChange, NodeRecord } from '../contracts/graph';
import { PROFILE_SOURCE, ProfileStatusEnum } from '../model/types/people';
import { connectAsUser } from './contexts';
import { convertProfileGuidFromService, convertProfileGuidToService } from './profileIds';
import { edge, nodeFromService, port, profileRef } from './shared';
import type { ConverterParams, NodeConverter } from './types';

/** How reliable a record is. This is stored as the node's version. */
export const ProfileSourceConfidence = { SharedNoteMembership: 1, Identity: 2, Source: 3 } as const;
type Confidence = (typeof ProfileSourceConfidence)[keyof typeof ProfileSourceConfidence];
type Flag = 'isSameBusiness' | 'isConnected' | 'isBlocked';

/**
 * The common form into which users, identities and contacts are brought before
 * `convertFromService` stores them. A flag that is false here may just be unknown; only those
 * listed in `knows` can clear a stored flag.
 */
export interface ProfileRecord {
  source?: string;
  id: number | string;
  email?: string | null;
  name?: string | null;
  username?: string | null;
  photoUrl?: string | null;
  photoLastUpdated?: number | null;
  confidence?: Confidence;
  userId?: number | null;
  isSameBusiness?: boolean;
  isConnected?: boolean;
  isBlocked?: boolean;
  status?: ProfileStatusEnum | null;
  /** The flags that the record really knows, instead of leaving them false. */
  knows?: readonly Flag[];
}

/**
 * Has no `knows`, because a user record doesn't tell about blocking or connections. Its false
 * flags therefore leave a stored true one standing when the records are merged.
 */
export const profileFromUser = (
  user: TUser,
  confidence: Confidence = ProfileSourceConfidence.Source,
  status?: ProfileStatusEnum,
): ProfileRecord => ({
  source: PROFILE_SOURCE.User,
  id: user.id ?? 0,
  email: user.email ?? null,
  name: user.name ?? null,
  username: user.username ?? null,
  photoUrl: user.photoUrl ?? null,
  photoLastUpdated: user.photoLastUpdated ?? null,
  userId: user.id ?? null,
  isConnected: false,
  isBlocked: false,
  confidence,
  status: status ?? null,
});
/**
 * Throws without a contact, so callers check for one first, as `addNewIdentity` does. If the
 * identity has no user id, a contact of type QUILLDEX provides it, since the contact's own id is
 * the user id then.
 */
export function profileFromIdentity(
  identity: TIdentity,
  confidence: Confidence = ProfileSourceConfidence.Source,
  status?: ProfileStatusEnum,
): ProfileRecord {
  const { contact } = identity;
  if (!contact) throw new Error('Must have contact to convert to profile');
  // Only real booleans get into `knows`. If `blocked` is missing, the record says false but
  // doesn't list the flag, and a person who is stored as blocked stays blocked.
  const known: [Flag, unknown][] = [
    ['isSameBusiness', identity.sameBusiness],
    ['isConnected', identity.userConnected],
    ['isBlocked', identity.blocked],
  ];
  return {
    source: PROFILE_SOURCE.Identity,
    id: identity.id ?? 0,
    email: contact.type === TContactType.EMAIL ? (contact.id ?? '') : '',
    name: contact.name ?? '',
    username: '',
    photoUrl: contact.photoUrl ?? null,
    photoLastUpdated: contact.photoLastUpdated ?? null,
    userId: identity.userId ?? (contact.type === TContactType.QUILLDEX ? Number(contact.id) : null),
    isSameBusiness: identity.sameBusiness ?? false,
    isConnected: identity.userConnected ?? false,
    isBlocked: identity.blocked ?? false,
    confidence,
    status: status ?? null,
    knows: known.flatMap(([flag, value]) => (typeof value === 'boolean' ? [flag] : [])),
  };
}
/**
 * A contact without a name is named by its id, which then also becomes the label, as there is no
 * email to prefer.
 */
export const profileFromContact = (
  contact: TContact,
  confidence: Confidence = ProfileSourceConfidence.Source,
  status?: ProfileStatusEnum,
): ProfileRecord => ({
  source: PROFILE_SOURCE.Contact,
  id: contact.id ?? '',
  email: '',
  name: contact.name || (contact.id ?? ''),
  username: '',
  photoUrl: contact.photoUrl ?? null,
  photoLastUpdated: contact.photoLastUpdated ?? null,
  userId: null,
  confidence,
  status: status ?? null,
});
/**
 * Everything but DEACTIVATED counts as active, including a missing or unknown status, which only
 * leaves a debug message.
 */
function statusOf(status: number | null | undefined): ProfileStatusEnum {
  if (status === TBusinessUserStatus.DEACTIVATED) return ProfileStatusEnum.INACTIVE;
  if (status !== TBusinessUserStatus.ACTIVE) logger.debug(`Unknown BusinessUserStatus: ${status}`);
  return ProfileStatusEnum.ACTIVE;
}
/**
 * `isConnected` follows `isSameBusiness`, but only the latter is listed in `knows`. A false value
 * can thus end the membership of the business, but not a stored connection.
 */
export const profileFromUserProfile = (profile: TUserProfile, isSameBusiness: boolean): ProfileRecord => ({
  source: PROFILE_SOURCE.User,
  id: profile.id ?? 0,
  email: profile.email ?? null,
  name: profile.name ?? null,
  username: profile.username ?? null,
  photoUrl: profile.photoUrl ?? null,
  photoLastUpdated: profile.photoLastUpdated ?? null,
  userId: profile.id ?? null,
  isSameBusiness,
  isConnected: isSameBusiness,
  isBlocked: false,
  confidence: ProfileSourceConfidence.Source,
  status: statusOf(profile.status),
  knows: ['isSameBusiness'],
});

type Fields = Record<string, unknown>;
/** The more reliable record, completed from the other one. */
function mergeProfiles(base: NodeRecord, other: NodeRecord): NodeRecord {
  // Falsy values count as missing: an empty name, null or a false flag in the base is filled from
  // the other record. A flag that is true in either record is therefore true in the result.
  const fields: Fields = { ...base.NodeFields };
  const timeOf = (from: Fields) => (from.photoLastUpdated as number | null) ?? 0;
  for (const [field, value] of Object.entries(other.NodeFields)) {
    // The photo's address is only taken together with its time below, so that the two belong to
    // the same record. `rootID` stays that of the base, and `convertFromService` sets it anew for
    // linked identities.
    if (field === 'photoUrl' || field === 'rootID') continue;
    if (field === 'photoLastUpdated') {
      // The photo goes by its age, not by the record's reliability. With times 100 in the base and
      // 200 in the other, the other's photo is taken; with equal times the base keeps its own. A
      // base with neither address nor time takes whatever the other has.
      const hasNone = !base.NodeFields.photoUrl && base.NodeFields.photoLastUpdated == null;
      if (timeOf(other.NodeFields) > timeOf(base.NodeFields) || hasNone) {
        fields.photoLastUpdated = value;
        fields.photoUrl = other.NodeFields.photoUrl;
      }
    } else if (!fields[field]) fields[field] = value;
  }
  return { ...base, label: base.label || other.label, NodeFields: fields };
}

/**
 * Stores one record, merged with what is already known of the same form of the person. An identity
 * with a known user also updates that user's profile and is linked below it. Returns true only if
 * the profile is new; an update and an unchanged record both give false.
 */
async function convertFromService(
  trc: Trace,
  params: Pick<ConverterParams, 'graphTransaction'>,
  syncContext: string,
  record: ProfileRecord,
): Promise<boolean> {
  const tx = params.graphTransaction;
  const source = record.source ?? PROFILE_SOURCE.User;
  const ref = profileRef(record.id, source);
  const stored = await tx.getNode(trc, null, ref);
  const { email, name } = record;
  // A name that only repeats the id gives way to the email in the label: id 42 with the name "42"
  // and an email is labelled with the email. A missing status falls back to the stored one.
  const made = nodeFromService(
    ref,
    {
      version: record.confidence ?? ProfileSourceConfidence.Source,
      label: (name && email && name === String(record.id) ? email : name || email) ?? '',
      NodeFields: {
        email: email ?? '',
        photoLastUpdated: record.photoLastUpdated ?? null,
        photoUrl: record.photoUrl ?? '',
        name: name ?? '',
        username: record.username ?? '',
        rootID: ref.id,
        isSameBusiness: record.isSameBusiness ?? false,
        isConnected: record.isConnected ?? false,
        isBlocked: record.isBlocked || null,
        internal_source: source,
        internal_userId: record.userId ?? null,
        status: record.status ?? stored?.NodeFields.status ?? null,
      },
    },
    { parent: {} },
    { relatedIdentities: {} },
  );
  let node = made;
  if (stored) {
    // With equal versions the new record is the base, so news from an equally reliable source
    // wins. A record of version 2 that meets a stored one of version 3 only fills gaps, apart from
    // a newer photo and the flags it knows.
    node = stored.version > made.version ? mergeProfiles(stored, made) : mergeProfiles(made, stored);
    // A person who is no longer blocked, or has left the business, must not stay so here.
    const told = Object.fromEntries((record.knows ?? []).map((flag) => [flag, made.NodeFields[flag]]));
    // These flags must be laid over the merged fields, because the merge takes false for missing
    // and would bring back a stored true. They count even if the stored record is more reliable.
    node = { ...node, NodeFields: { ...node.NodeFields, ...told }, inputs: { ...node.inputs } };
  }
  if (source === PROFILE_SOURCE.Identity) {
    // An identity may come without a user id although an earlier record had linked it. The link is
    // then recovered from the stored root: `Profile:USR:42` gives 42. Otherwise the new node,
    // which starts with an empty parent, could lose it.
    const root = stored?.NodeFields.rootID;
    const linked = root && root !== ref.id ? Number.parseInt(convertProfileGuidToService(root), 10) : null;
    const userId = record.userId ?? linked;
    if (userId) {
      // The user's profile is handled first, so that it exists when the edge to it is written. The
      // lower confidence keeps this copy from displacing data that came from the user record
      // itself. The call doesn't recurse further, since its source is no longer an identity.
      await convertFromService(trc, params, syncContext, {
        ...record,
        source: PROFILE_SOURCE.User,
        confidence: ProfileSourceConfidence.Identity,
        id: userId,
        userId,
        email: (node.NodeFields.email || stored?.NodeFields.email || '') as string,
        username: (node.NodeFields.username || stored?.NodeFields.username || null) as string | null,
        name: (node.NodeFields.name || stored?.NodeFields.name || '') as string,
      });
      // The root and the parent edge both lead to the user's profile.
      // `getUserProfileIDAndEmailFromProfileID` follows the edge, and the root serves to recover
      // the link later.
      const user = profileRef(userId);
      node = {
        ...node,
        NodeFields: { ...node.NodeFields, rootID: user.id },
        inputs: { ...node.inputs, parent: port(edge(user, 'relatedIdentities', ref, 'parent')) },
      };
    }
  }
  // Nothing is written if label, parent and fields are all the same as before.
  if (
    stored &&
    stored.label === node.label &&
    isEqual(firstStashEntry(stored.inputs.parent), firstStashEntry(node.inputs.parent)) &&
    isEqual(stored.NodeFields, node.NodeFields)
  )
    return false;
  await tx.replaceNodeAndEdges(trc, syncContext, {
    ...node,
    version: Math.max(node.version, stored?.version ?? 0),
  });
  return !stored;
}

/**
 * Blocking is the only change of a profile that is sent; a change without `isBlocked` returns
 * false before any connection is made. It needs the person's user id and throws if the profile has
 * none, as with a bare contact.
 */
async function updateToService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  id: string,
  { NodeFields }: NodeChange,
): Promise<boolean> {
  if (!NodeFields || !('isBlocked' in NodeFields)) return false;
  const { messageStore, userStore, token } = connectAsUser(params);
  const profile = await params.graphTransaction.getNode(trc, null, { id, type: CoreEntityTypes.Profile });
  const userID = profile?.NodeFields.internal_userId;
  if (!userID) throw new InvalidOperationError('no user id');
  await messageStore.updateProfileBlockStatus(trc, token, userID, Boolean(NodeFields.isBlocked));
  if (!params.isRepeated) return false;
  // The change may have arrived before, and another device may have changed the profile since.
  const identities = Object.values(profile?.outputs.relatedIdentities ?? {})
    .map(({ dstID }) => Number(convertProfileGuidToService(dstID)))
    .slice(0, QDRS_CONNECTED_IDENTITY_REQUEST_MAX);
  // The request is limited in size, so identities beyond the maximum keep their stored state.
  // Those that come back take the same way as new ones and are merged into the stored profiles.
  const present = await userStore.getConnectedIdentities(trc, token, identities);
  for (const identity of Object.values(present)) await addNewIdentity(trc, params, syncContext, identity);
  return true;
}

/**
 * Profiles come from the service and can't be created or deleted from here: both answer false
 * without a call. Edge changes throw.
 */
export const ProfileConverter = {
  nodeType: CoreEntityTypes.Profile,
  // A bare id doesn't tell whether it belongs to a user, an identity or a contact, and the
  // profile's id needs that form as well.
  convertGuidFromService() {
    throw new Error(
      'ProfileConverter.convertGuidFromService not supported, use Converters.convertGuidFromService instead!',
    );
  },
  convertGuidToService: convertProfileGuidToService,
  convertFromService: traceAsync(CoreEntityTypes.Profile, convertFromService),
  createOnService: async () => false,
  deleteFromService: async () => false,
  updateToService,
  async applyEdgeChangesToService() {
    throw new InvalidOperationError('Unable to update edges of profiles (profiles are read only)');
  },
} satisfies NodeConverter;

export async function addNewIdentity(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  identity: TIdentity,
): Promise<void> {
  // Without a contact there is nothing to make a profile from, and `profileFromIdentity` would
  // throw.
  if (!identity.contact) return;
  const status = identity.deactivated ? ProfileStatusEnum.INACTIVE : ProfileStatusEnum.ACTIVE;
  const record = profileFromIdentity(identity, ProfileSourceConfidence.Source, status);
  await ProfileConverter.convertFromService(trc, params, syncContext, record);
}

/**
 * The position is the attachment's type, so the order matters: 1 gives NOTE and 2 gives NOTEBOOK.
 * A missing type or one beyond the list gives UNKNOWN.
 */
const INVITATION_TYPES = ['UNKNOWN', 'NOTE', 'NOTEBOOK'];
/** Adds an invitation for a note or notebook that another user has sent, until the user accepts it. */
export async function addNewShare(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  guid: string,
  senderID: number | null,
  sentAt: number | null,
  attachment: TMessageAttachment,
): Promise<void> {
  // The id is derived from the guid, so the same invitation arriving again replaces its node
  // instead of adding a second one.
  const ref = { id: `Invitation:${guid}`, type: CoreEntityTypes.Invitation };
  const { userId } = attachment;
  const node = nodeFromService(
    ref,
    {
      label: attachment.title,
      NodeFields: {
        created: sentAt,
        snippet: attachment.snippet ?? '',
        invitationType: INVITATION_TYPES[attachment.type ?? 0] ?? 'UNKNOWN',
        internal_attachment: attachment,
      },
    },
    {},
    {
      owner: userId ? port(edge(ref, 'owner', profileRef(userId), null)) : {},
      sharer: senderID ? port(edge(ref, 'sharer', profileRef(senderID), null)) : {},
    },
  );
  await params.graphTransaction.replaceNodeAndEdges(trc, syncContext, node);
}

// ---------------------------------------------------------------------------------------------- whom to write to

interface Reachable {
  email?: string;
  userProfileID?: string;
  profileNodeID: string;
}
/**
 * Climbs the parent edges and prefers what the topmost profile offers, so an identity is reached
 * through its user. If nothing above has an email or user id, the profile's own data is used,
 * which may be no more than its node id.
 */
export async function getUserProfileIDAndEmailFromProfileID(
  trc: Trace,
  graph: GraphReader,
  profileNodeID: string,
): Promise<Reachable> {
  const node = await graph.getNode(trc, null, { id: profileNodeID, type: CoreEntityTypes.Profile });
  const parent = firstStashEntry(node?.inputs.parent);
  // A profile that is its own parent would make this recurse without end.
  if (parent && parent.srcID !== profileNodeID) {
    const root = await getUserProfileIDAndEmailFromProfileID(trc, graph, parent.srcID);
    if (root.email || root.userProfileID) return root;
  }
  const email = node?.NodeFields.email;
  const isUser = profileNodeID.startsWith(convertProfileGuidFromService(PROFILE_SOURCE.User, ''));
  return { profileNodeID, ...(email && { email }), ...(isUser && { userProfileID: profileNodeID }) };
}

/**
 * Contacts come in the order user ids, profiles, emails. Duplicates stay: a person given both by
 * profile and by email appears twice. Profiles that lead to no address are left out and counted in
 * `unresolved`.
 */
export async function contactsOf(
  trc: Trace,
  params: ConverterParams,
  people: {
    profileIDs?: readonly string[] | null;
    userIDs?: readonly string[] | null;
    emails?: readonly string[] | null;
  },
): Promise<{ contacts: TContact[]; unresolved: number }> {
  const contacts: TContact[] = (people.userIDs ?? []).map((id) => ({ type: TContactType.QUILLDEX, id }));
  let unresolved = 0;
  // Each lookup catches its own error, so a failing one ends up among the unresolved instead of
  // rejecting the whole call. The results keep the order of the ids.
  const found = await Promise.all(
    (people.profileIDs ?? []).map((id) =>
      getUserProfileIDAndEmailFromProfileID(trc, params.graphTransaction, id).catch((error): Reachable => {
        logger.warn('Could not look up a profile', error);
        return { profileNodeID: id };
      }),
    ),
  );
  // An email is preferred to a user id if the profile has both.
  for (const { email, userProfileID, profileNodeID } of found)
    if (email) contacts.push({ type: TContactType.EMAIL, id: email });
    else if (userProfileID)
      contacts.push({ type: TContactType.QUILLDEX, id: convertProfileGuidToService(userProfileID) });
    else {
      unresolved++;
      logger.debug(`Cannot find Email or User ID for ${profileNodeID}. This thread could be a duplicate.`);
    }
  for (const email of people.emails ?? []) contacts.push({ type: TContactType.EMAIL, id: email });
  return { contacts, unresolved };
}
