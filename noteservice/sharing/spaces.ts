/**
 * The spaces of a business: members, display settings and pinned contents. A space's own notes are in a hidden
 * notebook.
 */
import { serviceGuid } from '../../protocol/ids';
import { type FolderRight, rightsToSpace } from '../../protocol/rights';
import {
  type TPinnedContent,
  TPinnedEntityType,
  type TWorkspace,
  type TWorkspaceMembership,
  TWorkspacePrivilegeLevel,
  type TWorkspaceResponse,
  TWorkspaceType,
} from '../../protocol/service';
import { businessOf } from '../accounts/business';
import { type Desk, Level, type SpaceRecord } from '../desk';
import { denied, missing, overLimit } from '../failures';
import type { NotebookRecord } from '../library';
import { moveNotebook } from './moves';

/**
 * Kept in its own table under the space's guid, apart from the SpaceRecord, so changing it neither
 * passes through put nor gives the space a new number.
 */
interface SpaceLooks {
  layoutStyle: number;
  notebookDisplayOrder: string[];
  noteDisplayOrder: Record<string, string[]>;
  notebookColor: Record<string, number>;
}

/**
 * A record without a type counts as invite-only, the stricter reading: people who aren't members
 * then can't find it.
 */
const typeOf = ({ workspace }: SpaceRecord) => workspace.workspaceType ?? TWorkspaceType.INVITE_ONLY;

/** Finds a space in which the caller may not be yet. For those who mustn't see it, it doesn't exist. */
export function visibleSpace(desk: Desk, guid: string | null | undefined): SpaceRecord {
  const space = desk.isBusiness ? desk.library.table<SpaceRecord>('workspace').get(guid ?? '') : undefined;
  const isMember = desk.levelOfSpace(guid) > Level.NONE;
  if (!space || (!isMember && typeOf(space) === TWorkspaceType.INVITE_ONLY))
    throw missing('Workspace.guid', guid ?? '');
  return space;
}
/** Finds a space of which the caller is a member. */
export function spaceOf(desk: Desk, guid: string | null | undefined, right?: FolderRight): SpaceRecord {
  // Hidden spaces fail here as missing, before any rights are looked at. Somebody who isn't a
  // member of an open space passes this line and gets "denied" below.
  const space = visibleSpace(desk, guid);
  const level = desk.levelOfSpace(guid);
  // Rights depend on the other members' privileges as well as the caller's own level, so they are
  // worked out afresh at each call. Without a right given, membership is enough.
  const levelsOfOthers = othersIn(desk, space);
  if (level === Level.NONE || (right && !rightsToSpace({ level, levelsOfOthers })[right]))
    throw denied('Workspace');
  return space;
}
/** People who have left the business stay in the list in case they come back, but don't count as members. */
const presentMembers = ({ people, actor }: Desk, { members }: SpaceRecord) =>
  Object.entries(members).filter(([id]) => {
    const user = people.user(Number(id));
    return user && businessOf(user)?.id === businessOf(actor)?.id;
  });
/**
 * Privileges of the present members besides the caller. The list is empty for a sole member, and
 * also when the others have all left the business; leaveSpace then dissolves the space.
 */
const othersIn = (desk: Desk, space: SpaceRecord): number[] =>
  presentMembers(desk, space)
    .filter(([id]) => Number(id) !== desk.actor.id)
    .map(([, { privilege }]) => privilege);
/**
 * Stores a changed space under a new number, which goes into both the record and its workspace.
 * The argument stays as it was, so a caller that makes several changes must go on with the
 * returned record, or the next put would undo the previous one.
 */
function put(desk: Desk, space: SpaceRecord): SpaceRecord {
  const guid = space.workspace.guid!;
  const usn = desk.library.next('workspace', guid);
  // Taken out here and put back only for open spaces. A space that stops being open loses its
  // default for good; if it is opened again without a new one, joinSpace falls back to READ.
  const { defaultPrivilegeLevel, ...rest } = space.workspace;
  const workspace = {
    ...rest,
    // Only open spaces have a default privilege: others take an invitation, and clients can't send "none".
    ...(typeOf(space) === TWorkspaceType.OPEN && { defaultPrivilegeLevel }),
    updateSequenceNum: usn,
    serviceUpdated: desk.library.now(),
  };
  const saved = { ...space, workspace, usn };
  desk.library.put('workspace', guid, saved);
  return saved;
}
/**
 * Includes the hidden notebook, recognisable by its "backs" field; callers that mean only the
 * visible ones must filter it out. The result is an array of its own, so notebooks can be moved
 * out of the space while looping over it.
 */
const notebooksIn = (desk: Desk, guid: string): NotebookRecord[] =>
  [...desk.library.table<NotebookRecord>('notebook').values()].filter((one) => one.workspaceGuid === guid);

export function showSpace(desk: Desk, space: SpaceRecord): TWorkspaceResponse {
  const { workspace, members, viewed, requests } = space;
  const notebooks = notebooksIn(desk, workspace.guid!);
  // Built for every caller but handed out only to members, at the end of the answer.
  const memberships = presentMembers(desk, space).map(
    ([userID, { guid, privilege, sharer, created, updated }]): TWorkspaceMembership => ({
      common: {
        guid,
        recipientType: 1,
        recipientId: Number(userID),
        sharerUserId: sharer,
        entityOwnerId: desk.self,
        serviceCreated: created,
        serviceUpdated: updated,
      },
      privilege,
    }),
  );
  const isMember = members[desk.actor.id] !== undefined;
  // Notes in the hidden notebook count, but that notebook itself doesn't. With 3 notes there and
  // one ordinary notebook holding 2 notes and 1 deleted one, notesCount is 5 and notebooksCount is
  // 1.
  return {
    workspace,
    // The client treats the presence of this field as a yes.
    ...(isMember && { member: true }),
    accessInfo: {
      viewed: viewed.includes(desk.actor.id),
      ...(requests[desk.actor.id] && { accessRequestedTimestamp: requests[desk.actor.id]! }),
    },
    aggregations: {
      notesCount: notebooks.reduce(
        (sum, { guid }) => sum + desk.library.notesIn(guid!).filter((note) => !note.deleted).length,
        0,
      ),
      notebooksCount: notebooks.filter(({ backs }) => !backs).length,
    },
    ...(isMember && { memberships }),
  };
}

export function createSpace(desk: Desk, given: TWorkspace): SpaceRecord {
  if (!desk.isBusiness) throw denied('Workspace');
  const { library, actor, self } = desk;
  return library.commit(() => {
    const guid = library.newGuid(given.seed, 'Workspace', 'workspace', self);
    // Compares the count before the new space is added: with a limit of 10, the tenth space is
    // made at size 9 and the eleventh fails at size 10.
    if (library.table('workspace').size >= library.limits.userWorkspaceCountMax) throw overLimit('Workspace');
    const time = library.now();
    const backing = serviceGuid(`backing ${guid}`, self, 'Notebook');
    const name = given.name ?? '';
    // The hidden notebook carries the space's guid twice: workspaceGuid lets notebooksIn find it,
    // and "backs" sets it apart from ordinary notebooks.
    library.putNotebook({ guid: backing, name, backs: guid, workspaceGuid: guid, serviceCreated: time });
    const { seed: _, ...rest } = given;
    // The order of the spread matters. Type, default privilege and sample can be overridden by
    // what was given, while guid, name, time, backing notebook and contact come after it and
    // can't. The READ default only survives put if the given type is open.
    return put(desk, {
      usn: 0,
      workspace: {
        workspaceType: TWorkspaceType.INVITE_ONLY,
        defaultPrivilegeLevel: TWorkspacePrivilegeLevel.READ,
        sample: false,
        ...rest,
        guid,
        name,
        serviceCreated: time,
        backingNotebookGuid: backing,
        contactId: actor.id,
      },
      members: { [actor.id]: member(desk, guid, actor.id, TWorkspacePrivilegeLevel.EDIT_AND_MANAGE) },
      viewed: [actor.id],
      requests: {},
    });
  });
}
/**
 * Makes a fresh membership with the caller as sharer, so people who create or join a space are
 * their own sharers. The guid is made from space and user, not from privilege or time.
 */
const member = (desk: Desk, space: string, userID: number, privilege: number) => {
  const time = desk.library.now();
  const guid = serviceGuid(`${space} ${userID}`, desk.library.owner, 'Membership');
  return { guid, privilege, sharer: desk.actor.id, created: time, updated: time };
};

/** Lets somebody manage a space. */
export function appoint(desk: Desk, space: SpaceRecord, userID: number): void {
  // For an existing member only the creation time is kept; privilege, sharer and update time are
  // replaced. This checks no right and, unlike joinSpace, opens no commit.
  const made = member(desk, space.workspace.guid!, userID, TWorkspacePrivilegeLevel.EDIT_AND_MANAGE);
  const { created } = space.members[userID] ?? made;
  put(desk, { ...space, members: { ...space.members, [userID]: { ...made, created } } });
}

/**
 * Each field that updateSpace accepts, with the right needed to change it. Other given fields are
 * ignored, so a new changeable field must be added here.
 */
const CHANGEABLE = [
  ['name', 'canEditLabel'],
  ['descriptionText', 'canUpdateDescription'],
  ['workspaceType', 'canUpdateType'],
  ['defaultPrivilegeLevel', 'canSetDefaultPrivilege'],
] as const;
export function updateSpace(desk: Desk, given: TWorkspace): number {
  const space = spaceOf(desk, given.guid);
  const change: TWorkspace = {};
  // Devices also send what is as it was.
  for (const [field, right] of CHANGEABLE) {
    const value = given[field];
    // Undefined means the field wasn't sent. A missing stored value is compared as null, so
    // sending null for an absent description changes nothing and needs no right.
    if (value === undefined || value === (space.workspace[field] ?? null)) continue;
    spaceOf(desk, given.guid, right);
    Object.assign(change, { [field]: value });
  }
  // Reached only when the rights for all changed fields are there, so a refused field keeps the
  // others from being saved too. The space gets a new number even if nothing differed.
  return desk.library.commit(() => put(desk, { ...space, workspace: { ...space.workspace, ...change } })).usn;
}

/** Adds the caller to an open space, with the space's default privilege. */
export function joinSpace(desk: Desk, guid: string): void {
  const space = visibleSpace(desk, guid);
  // Comes before the type check, so members of a space that isn't open aren't refused, and joining
  // again doesn't reset a privilege to the default.
  if (space.members[desk.actor.id]) return;
  if (typeOf(space) !== TWorkspaceType.OPEN) throw denied('Workspace');
  const privilege = space.workspace.defaultPrivilegeLevel ?? TWorkspacePrivilegeLevel.READ;
  desk.library.commit(() =>
    put(desk, {
      ...space,
      members: { ...space.members, [desk.actor.id]: member(desk, guid, desk.actor.id, privilege) },
    }),
  );
}
/** Removes a member. Their devices lose the space and everything in it. */
function remove(desk: Desk, space: SpaceRecord, userID: number): SpaceRecord {
  // Leaves out one key and copies the rest. For a user who can't be found, only this record
  // changes, as there is no person to withdraw anything from.
  const { [userID]: _, ...members } = space.members;
  const guid = space.workspace.guid!;
  const user = desk.people.user(userID);
  const next = put(desk, { ...space, members });
  if (!user) return next;
  const person = desk.people.ofUser(user).id;
  desk.forget(guid, person);
  for (const notebook of notebooksIn(desk, guid)) desk.withdraw(notebook, [], [person]);
  return next;
}
/** Does nothing for somebody who was removed meanwhile. The last member takes the contents of the space along. */
export function leaveSpace(desk: Desk, guid: string): void {
  // Must come before spaceOf, which would throw for somebody who is no longer a member.
  if (desk.levelOfSpace(guid) === Level.NONE) return;
  const space = spaceOf(desk, guid, 'canLeave');
  desk.library.commit(() => {
    if (othersIn(desk, space).length) remove(desk, space, desk.actor.id);
    else dissolve(desk, space);
  });
}
/** Removes a space that has no other members, and moves its contents to the caller. Nobody would see them there again. */
function dissolve(desk: Desk, { workspace }: SpaceRecord): void {
  const { library } = desk;
  const guid = workspace.guid!;
  for (const notebook of notebooksIn(desk, guid)) if (!notebook.backs) moveNotebook(desk, notebook, null);
  const backing = workspace.backingNotebookGuid!;
  // The notes are listed before their notebook's record goes. Deleted notes are among them, so
  // they move along too.
  const notes = library.notesIn(backing);
  library.put('notebook', backing, null);
  library.next('notebook', backing, true);
  // An empty hidden notebook leaves nothing behind. Otherwise its notes go to a new notebook named
  // after the space, while the ordinary notebooks were moved whole above.
  if (notes.length) {
    const name = library.freeName(workspace.name ?? '', desk.isNotebookHidden);
    const { guid: notebookGuid } = desk.createNotebook({ name });
    for (const note of notes) library.putNote({ ...note, notebookGuid: notebookGuid! });
  }
  // Looks and pins are kept under the same guid in tables of their own and would outlive the space
  // if only its record were removed.
  for (const table of ['workspace', 'looks', 'pins']) library.put(table, guid, null);
  library.next('workspace', guid, true);
}

export function manageSpace(
  desk: Desk,
  given: {
    workspaceGuid?: string | null;
    membershipsToUpdate?: TWorkspaceMembership[] | null;
    membershipsToRemove?: string[] | null;
    invitationsToCreate?: TWorkspaceMembership[] | null;
  },
): void {
  const { membershipsToUpdate, membershipsToRemove, invitationsToCreate } = given;
  let space = spaceOf(desk, given.workspaceGuid);
  const guid = space.workspace.guid!;
  const own = space.members[desk.actor.id]?.guid;
  // True only if the request does nothing but remove the caller's own membership. That needs the
  // right to leave, not the right to share, which is checked after this shortcut.
  const isOnlyLeaving =
    !membershipsToUpdate?.length &&
    !invitationsToCreate?.length &&
    membershipsToRemove?.length &&
    membershipsToRemove.every((one) => one === own);
  if (isOnlyLeaving) return leaveSpace(desk, guid);
  spaceOf(desk, guid, 'canShare');
  // Reads the "space" variable at the time of the call, so it sees the changes made so far. A
  // membership listed twice for removal fails the second time, because it is already gone.
  const holder = (membership: string | null | undefined): number => {
    const found = Object.entries(space.members).find(([, record]) => record.guid === membership);
    if (!found) throw missing('Membership.guid', membership ?? '');
    return Number(found[0]);
  };
  // Updates come first, then invitations, then removals, and only the outcome is checked for a
  // manager. Somebody can thus promote another member and step down in one request, but the only
  // manager can't just step down.
  desk.library.commit(() => {
    for (const { common, privilege } of membershipsToUpdate ?? []) {
      const userID = holder(common?.guid);
      const old = space.members[userID]!;
      const record = { ...old, privilege: privilege ?? 1, updated: desk.library.now() };
      space = put(desk, { ...space, members: { ...space.members, [userID]: record } });
    }
    for (const { common, privilege } of invitationsToCreate ?? []) {
      const user = desk.people.user(common?.recipientId ?? 0);
      if (!user || businessOf(user)?.id !== desk.actor.business?.id)
        throw missing('User.id', String(common?.recipientId));
      // An invitation settles the person's open request for access. Inviting an existing member
      // replaces their membership, including its creation time.
      const { [user.id]: _, ...requests } = space.requests;
      const members = { ...space.members, [user.id]: member(desk, guid, user.id, privilege ?? 1) };
      space = put(desk, { ...space, members, requests });
    }
    for (const membership of membershipsToRemove ?? []) space = remove(desk, space, holder(membership));
    // Nobody else could invite people, or change the space.
    if (!presentMembers(desk, space).some(([, { privilege }]) => privilege >= Level.MANAGE))
      throw denied('Workspace');
    for (const notebook of notebooksIn(desk, guid)) desk.endAddresses(notebook);
  });
}

export const listSpaces = (
  desk: Desk,
  types?: readonly number[] | null,
  memberOnly = false,
): TWorkspaceResponse[] =>
  desk.isBusiness
    ? [...desk.library.table<SpaceRecord>('workspace').values()]
        .filter((space) => {
          const isMember = space.members[desk.actor.id] !== undefined;
          if (!isMember && (memberOnly || typeOf(space) === TWorkspaceType.INVITE_ONLY)) return false;
          // No types, or an empty list, means all of them.
          return !types?.length || types.includes(typeOf(space));
        })
        .map((space) => showSpace(desk, space))
    : [];

export function markViewed(desk: Desk, guid: string): void {
  const space = spaceOf(desk, guid);
  // A repeated view writes nothing, so the space isn't numbered again for it.
  if (!space.viewed.includes(desk.actor.id))
    desk.library.commit(() => put(desk, { ...space, viewed: [...space.viewed, desk.actor.id] }));
}
export function requestAccess(desk: Desk, guid: string): void {
  // Uses visibleSpace because the caller is usually not a member yet. Asking again replaces the
  // time, which showSpace returns to the person who asked.
  const space = visibleSpace(desk, guid);
  const requests = { ...space.requests, [desk.actor.id]: desk.library.now() };
  desk.library.commit(() => put(desk, { ...space, requests }));
}

// ---------------------------------------------------------------------------------------------- looks and pins

/** Changes of these settings aren't numbered: devices read them when they show the space. */
export function looksOf(desk: Desk, guid: string | null | undefined): SpaceLooks {
  const space = spaceOf(desk, guid);
  const kept = desk.library.table<SpaceLooks>('looks').get(space.workspace.guid!);
  return kept ?? { layoutStyle: 0, notebookDisplayOrder: [], noteDisplayOrder: {}, notebookColor: {} };
}
export function setLooks(desk: Desk, guid: string, change: Partial<SpaceLooks>): void {
  spaceOf(desk, guid, 'canUpdateDescription');
  // Merges only the top level: with notebookColor {a: 1} stored, a change of {b: 2} leaves {b: 2}.
  // Callers must send the whole map or list.
  const looks = { ...looksOf(desk, guid), ...change };
  desk.library.commit(() => desk.library.put('looks', guid, looks));
}

/** All pins are shown above the notes of a space. */
const MOST_PINS = 100;
export const pinsOf = (desk: Desk, guid: string): TPinnedContent[] =>
  desk.library.table<TPinnedContent[]>('pins').get(spaceOf(desk, guid).workspace.guid!) ?? [];
/**
 * Positions in the array become sortIndex, from 0 without gaps, so callers only need to order the
 * list. The right to change pins is checked here, since pinsOf asks only for membership.
 */
function setPins(desk: Desk, guid: string, pins: readonly TPinnedContent[]): void {
  spaceOf(desk, guid, 'canUpdateDescription');
  const numbered = pins.map((pin, sortIndex) => ({ ...pin, sortIndex }));
  desk.library.commit(() => desk.library.put('pins', guid, numbered));
}
/**
 * The first pin decides what is compared: its entityGuid if it has one, else its guid, else its
 * address.
 */
const isSame = (a: TPinnedContent) => (b: TPinnedContent) =>
  a.entityGuid ? a.entityGuid === b.entityGuid : a.guid ? a.guid === b.guid : a.entityUri === b.entityUri;

export function changePins(
  desk: Desk,
  guid: string,
  toPin: readonly TPinnedContent[],
  toUnpin: readonly TPinnedContent[],
): void {
  if (toPin.length > MOST_PINS) throw overLimit('PinnedContent');
  const time = desk.library.now();
  // Unpinning comes first and makes room: with 100 pins, removing one and adding one gives 99 + 1
  // and passes.
  const left = pinsOf(desk, guid).filter((pin) => !toUnpin.some(isSame(pin)));
  const added = toPin
    .filter((pin) => !left.some(isSame(pin)))
    .map((pin): TPinnedContent => {
      const { entityType, entityGuid, entityUri } = pin;
      // Titles of notes and notebooks are read from the library, whatever the device sent. Other
      // pins keep the given title, or show their address if there is none.
      const entityTitle =
        entityType === TPinnedEntityType.NOTE
          ? desk.note(entityGuid).title
          : entityType === TPinnedEntityType.NOTEBOOK
            ? desk.notebook(entityGuid).name
            : (pin.entityTitle ?? entityUri);
      const made = serviceGuid(`${guid} ${entityGuid || entityUri}`, desk.library.owner, 'Pin');
      return {
        ...pin,
        guid: made,
        entityTitle,
        serviceCreated: time,
        serviceUpdated: time,
        workspaceGuid: guid,
      };
    });
  // People who already have too many can still remove some.
  if (added.length && left.length + added.length > MOST_PINS) throw overLimit('PinnedContent');
  setPins(desk, guid, [...left, ...added]);
}
export function movePin(desk: Desk, guid: string, pin: string, to: number): void {
  const pins = pinsOf(desk, guid);
  const moved = pins.find((one) => one.guid === pin || one.entityGuid === pin);
  if (!moved) throw missing('PinnedContent.guid', pin);
  // The target is an index in the list without the moved pin: moving A to 1 in A, B, C gives B, A,
  // C. Negative targets mean the front, and those past the end put it last.
  const others = pins.filter((one) => one !== moved);
  others.splice(Math.max(0, to), 0, moved);
  setPins(desk, guid, others);
}
