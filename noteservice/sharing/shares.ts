/** Shares notebooks and notes, and issues the tokens with which others open them. */
import { MILLIS_IN_ONE_DAY as DAY } from '../../core/time';
import {
  QDRS_GUID_LEN_MAX,
  QDRSErrorCode,
  type TAuthenticationResult,
  type TContact,
  type TLinkedNotebook,
  type TManageNotebookSharesParameters,
  type TManageNoteSharesParameters,
  type TUserIdentity,
  TUserIdentityType,
} from '../../protocol/service';
import { hasLeft } from '../accounts/business';
import { SHARD } from '../accounts/sessions';
import { Desk, type Guest, Level, type NoteShareRecord, type ShareRecord } from '../desk';
import { badData, denied, isDiskFull, missing, refuse } from '../failures';
import type { Journal } from '../journal';
import type { ResourceRecord } from '../library';
import { isEmail } from '../mail/mailAddress';
import type { Service } from '../service';
import { digest, newKey } from '../signIn/proofs';
import { renewOffers } from './news';

/** The beginning of guests' tokens. */
const GUEST = `S=${SHARD}:G=`;

// ---------------------------------------------------------------------------------------------- guests

interface GuestRecord extends Guest {
  /**
   * The user who holds the token, and who acts at the desk that it opens.
   */
  userID: number;
  /**
   * The number of the library in which the shared notebook or note lies, not that of the holder's
   * own.
   */
  owner: number;
  /**
   * A time in milliseconds. The token has already expired at this very moment, since `guestDesk`
   * compares with `<=`.
   */
  expires: number;
  /** The sign-in with which it ends. */
  signIn?: string;
}
/** Ends all tokens with which a user opens what others share. */
export function endGuests(journal: Journal, userID: number): void {
  // The entries are copied first, since setting one to null changes the table that is being
  // walked.
  for (const [key, guest] of [...journal.table<GuestRecord>('guests')])
    if (guest.userID === userID) journal.set('guests', key, null);
}
/** The desk for the token of a shared notebook or note. Null for other tokens. */
export function guestDesk(service: Service, token: string): Desk | null {
  // `guestResult` stores each record under the digest of its token, so the token must be digested
  // before it can be found.
  const record = service.journal.table<GuestRecord>('guests').get(digest(token));
  // An unknown token of this kind has expired. Its holder can ask for another if the share still exists.
  if (record ? record.expires <= service.now() : token.startsWith(GUEST))
    throw refuse(QDRSErrorCode.AUTH_EXPIRED, 'authenticationToken');
  if (!record) return null;
  const { userID, owner, notebook, note } = record;
  // The rights are worked out anew each time a token is used. One with hours left is refused as
  // soon as the share has ended.
  return openGuest(service, userID, owner, { ...(notebook && { notebook }), ...(note && { note }) });
}
/** If the share has ended, throws an error that names it: any other would mean that the token is wrong. */
function openGuest(service: Service, userID: number, owner: number, guest: Guest): Desk {
  const actor = service.people.user(userID);
  if (!actor) throw denied('authenticationToken');
  // The desk works on the owner's library with the guest as its actor. The callback, however,
  // counts a change in the guest's own library.
  const desk = new Desk(service.library(owner), actor, actor.id, service.people, guest, () =>
    service.library(userID).countChange(),
  );
  const { library } = desk;
  // What colleagues have shared ends with the membership.
  const level = guest.notebook
    ? desk.levelOfNotebook(library.notebook(guest.notebook))
    : desk.levelOfNote(library.note(guest.note));
  // Membership is asked for separately, so a level above `NONE` doesn't help somebody who has left
  // the business that owns the library.
  if (hasLeft(actor, owner) || level === Level.NONE)
    throw denied(guest.notebook ? 'SharedNotebook.id' : 'Note.guid');
  return desk;
}
/**
 * The `shared` table leads from the guid of a notebook or note to the number of its library.
 * `field` only names the caller's argument in the error.
 */
function ownerOf(service: Service, guid: string, field: string): number {
  const owner = service.journal.table<number>('shared').get(guid);
  if (owner === undefined) throw missing(field, guid);
  return owner;
}
/** `key` is the share's global id or the notebook's own. */
export const notebookOfShare = (key: string): string => key.slice(0, QDRS_GUID_LEN_MAX);
/**
 * Only the notebook's part of the key counts. The rights are those that the user has in the
 * notebook, whichever of its shares the key names.
 */
export function openSharedNotebook(service: Service, userID: number, key: string): Desk {
  const notebook = notebookOfShare(key);
  return openGuest(service, userID, ownerOf(service, notebook, 'SharedNotebook.id'), { notebook });
}
export const openSharedNote = (service: Service, userID: number, note: string): Desk =>
  openGuest(service, userID, ownerOf(service, note, 'Note.guid'), { note });
/** Finds a note that is singly shared with this user, by its id or that of one of its files. */
export function sharedNoteOfFile(service: Service, userID: number, guid: string): Desk | null {
  for (const [note, owner] of service.journal.table<number>('shared')) {
    const resource = service.library(owner).table<ResourceRecord>('resource').get(guid);
    // The first match decides: if the user has no right to that note, `openSharedNote` throws.
    // Null means that nothing matched. The table lists notebooks too, but a file's `noteGuid`
    // names a note, so a file isn't found through its notebook.
    if (owner !== userID && (note === guid || resource?.noteGuid === note))
      return openSharedNote(service, userID, note);
  }
  return null;
}

/** Issues a token that opens only this share. */
export function guestResult(service: Service, desk: Desk, by: string): TAuthenticationResult {
  try {
    // This commit is separate from the one that stores the token, because only here may a full
    // disk be passed over. Without its record, the token would open nothing.
    service.journal.commit(() => {
      if (!desk.acceptShare()) return;
      // If the share is lost here later, the guest's devices notice it by the changed number.
      service.library(desk.actor.id).countChange();
      // Their other devices learn from the invitation that a note was accepted. Notebooks have a link for that.
      renewOffers(service.journal, desk.actor.id, (guid) => guid === desk.guest?.note);
    });
  } catch (error) {
    // The share then counts as accepted at a later visit.
    if (!isDiskFull(error)) throw error;
  }
  // The prefix outlives the record. Once that has been removed, `guestDesk` can still say that the
  // token has expired, instead of returning null as for a token of another kind.
  const token = GUEST + newKey();
  const record: GuestRecord = {
    ...desk.guest,
    userID: desk.actor.id,
    owner: desk.library.owner,
    expires: service.now() + service.accounts.lifeWithin(by, DAY),
    signIn: service.accounts.signInOf(by),
  };
  service.journal.commit(() => {
    // The walk stops at the first record that is still valid. With expiry times 150, 300 and 180,
    // a call at 200 removes only the first; the third stays until the second has run out. Until
    // then `guestDesk` refuses it by its own comparison.
    for (const [key, { expires }] of service.journal.table<GuestRecord>('guests')) {
      if (expires > service.now()) break;
      service.journal.set('guests', key, null);
    }
    service.journal.set('guests', digest(token), record);
  });
  const owner = service.people.user(desk.library.owner);
  // If no user is found for the library's number, the result has no `user`, and `publicUserInfo`
  // carries the number itself.
  const id = owner?.id ?? desk.library.owner;
  return {
    authenticationToken: token,
    ...(owner && {
      user: {
        id,
        username: owner.username,
        name: owner.name,
        shardId: SHARD,
        serviceLevel: owner.serviceLevel,
      },
    }),
    publicUserInfo: { userId: id, shardId: SHARD, serviceLevel: owner?.serviceLevel ?? 4 },
    urls: service.accounts.urls(),
    secondFactorRequired: false,
  };
}

export function linkNotebook(
  service: Service,
  desk: Desk,
  given: { sharedNotebookGlobalId?: string | null; username?: string | null; shareName?: string | null },
): TLinkedNotebook {
  const library = desk.own;
  const globalId = given.sharedNotebookGlobalId ?? '';
  // Linking the same share again returns the existing link unchanged. The names given this time
  // are ignored, and the share isn't opened again.
  for (const linked of library.table<TLinkedNotebook>('linked').values())
    if (linked.sharedNotebookGlobalId === globalId) return linked;
  // Throws if the share has ended or never existed, so no link is stored for it.
  const shared = openSharedNotebook(service, desk.actor.id, globalId);
  const { noteStoreUrl, webApiUrlPrefix } = service.accounts.urls();
  const owner = service.people.user(shared.library.owner);
  return library.putLinkedNotebook({
    guid: library.newGuid(`${globalId} ${library.meta.usn}`, 'LinkedNotebook', 'linked'),
    sharedNotebookGlobalId: globalId,
    shareName: given.shareName ?? shared.library.notebook(shared.guest!.notebook).name,
    username: given.username ?? owner?.username,
    shardId: SHARD,
    noteStoreUrl,
    webApiUrlPrefix,
  });
}

// ---------------------------------------------------------------------------------------------- sharing

/** Translates the privileges of shares to those that changes of shares use. */
const RELATIONSHIP: Readonly<Record<number, number>> = { 0: 0, 10: 2, 20: 1, 30: 4 };

/**
 * Finds the person whom an identity names. An id of somebody whom the actor doesn't know gives
 * null, just like an id that doesn't exist. An email address only has to be well formed.
 */
const personOf = (desk: Desk, { type, stringIdentifier, longIdentifier }: TUserIdentity): number | null => {
  switch (type) {
    case TUserIdentityType.QUILLDEX_USERID: {
      const user = desk.people.user(longIdentifier ?? 0);
      const person = user && desk.people.ofUser(user).id;
      return person && desk.people.knows(desk.actor, person) ? person : null;
    }
    case TUserIdentityType.EMAIL:
      return isEmail(stringIdentifier ?? '') ? desk.people.ofEmail(stringIdentifier!).id : null;
    case TUserIdentityType.IDENTITYID:
      return longIdentifier && desk.people.knows(desk.actor, longIdentifier) ? longIdentifier : null;
    default:
      throw badData('UserIdentity.type');
  }
};
const byUser = (longIdentifier: number | null | undefined): TUserIdentity => ({
  type: TUserIdentityType.QUILLDEX_USERID,
  longIdentifier,
});

export function shareNotebook(
  desk: Desk,
  guid: string | null | undefined,
  contacts: readonly TContact[],
  privilege: number,
): ShareRecord[] {
  desk.notebook(guid, 'canShare');
  return desk.library.commit(() => {
    // All contacts are looked up before the first invitation, so if `required` throws for one of
    // them, nobody has been invited yet.
    const people = contacts.map((contact) => desk.people.required(contact, desk.actor).id);
    const shares = people.map((person) => desk.invite(guid!, person, privilege));
    // Has to follow the invitations: inviting somebody who already has a share changes their
    // privilege, and that may be the last manager.
    checkManaged(desk, guid);
    return shares;
  });
}
/** The last who manages a notebook of a business keeps that right, as in a space. */
function checkManaged(desk: Desk, guid: string | null | undefined): void {
  if (!desk.isManaged(desk.library.notebook(guid))) throw denied('Notebook');
}
/** Recipients who can't be found are reported. All others are changed. */
export function manageNotebookShares(desk: Desk, given: TManageNotebookSharesParameters) {
  const guid = given.notebookGuid ?? '';
  // An identity that can't be resolved gives null, which equals no share's person. It is therefore
  // reported in the same way as somebody without a share.
  const find = (identity: TUserIdentity) => {
    const person = personOf(desk, identity);
    return [...desk.shares()].find((share) => share.notebookGuid === guid && share.person === person);
  };
  const isOwn = (identity: TUserIdentity) => personOf(desk, identity) === desk.people.ofUser(desk.actor).id;
  const { membershipsToUpdate, invitationsToCreateOrUpdate, unshares } = given;
  // All members may end their own membership.
  const isOnlyLeaving =
    !membershipsToUpdate?.length && !invitationsToCreateOrUpdate?.length && unshares?.every(isOwn);
  // Naming oneself in `unshares` asks for `canLeave`; naming oneself and a colleague asks for
  // `canShare`. An empty list also counts as leaving and changes nothing, while a missing one asks
  // for `canShare`.
  desk.notebook(guid, isOnlyLeaving ? 'canLeave' : 'canShare');
  const failure = (userIdentity: TUserIdentity) => ({
    notFoundException: { identifier: 'SharedNotebook.id', key: String(userIdentity.longIdentifier ?? '') },
    userIdentity,
  });
  const errors: ReturnType<typeof failure>[] = [];
  const unshareErrors: ReturnType<typeof failure>[] = [];
  desk.library.commit(() => {
    for (const { recipientUserId, individualPrivilege } of membershipsToUpdate ?? []) {
      const share = find(byUser(recipientUserId));
      // The privilege is translated first: 20 becomes 1 and 30 becomes 4. A missing or unknown
      // value becomes 0.
      if (share) desk.invite(guid, share.person, RELATIONSHIP[individualPrivilege ?? 0] ?? 0);
      else errors.push(failure(byUser(recipientUserId)));
    }
    for (const { recipientUserIdentity, privilege } of invitationsToCreateOrUpdate ?? []) {
      const id = recipientUserIdentity && personOf(desk, recipientUserIdentity);
      const person = id && desk.people.byID(id);
      // Somebody who is unwanted is reported exactly like somebody who wasn't found, so the answer
      // doesn't tell the two apart.
      if (person && !desk.people.isUnwanted(desk.actor, person))
        desk.invite(guid, person.id, RELATIONSHIP[privilege ?? 0] ?? 0);
      else errors.push(failure(recipientUserIdentity ?? {}));
    }
    // Comes after both loops, so a person who is invited and unshared in the same call ends up
    // without a share.
    const ended = (unshares ?? []).flatMap((identity) => {
      const share = find(identity);
      if (!share) unshareErrors.push(failure(identity));
      return share ?? [];
    });
    // All at once, since each call updates all notes of the notebook.
    if (ended.length) desk.withdraw(desk.library.notebook(guid), ended);
    // Mere leaving isn't checked here; `canLeave` above has already decided on it.
    if (!isOnlyLeaving) checkManaged(desk, guid);
  });
  return { ...(errors.length && { errors }), ...(unshareErrors.length && { unshareErrors }) };
}

export function shareNote(
  desk: Desk,
  guid: string | null | undefined,
  contacts: readonly TContact[],
  privilege: number,
): NoteShareRecord[] {
  desk.note(guid, 'canShare');
  return desk.library.commit(() =>
    contacts.map((contact) => desk.shareNote(guid!, desk.people.required(contact, desk.actor).id, privilege)),
  );
}
export function manageNoteShares(desk: Desk, given: TManageNoteSharesParameters) {
  const guid = given.noteGuid ?? '';
  const { membershipsToUpdate, invitationsToUpdate, membershipsToUnshare, invitationsToUnshare } = given;
  const isOnlyLeaving =
    !membershipsToUpdate?.length &&
    !invitationsToUpdate?.length &&
    !invitationsToUnshare?.length &&
    membershipsToUnshare?.every((userID) => userID === desk.actor.id);
  // Leaving asks for no particular right. Any entry in `invitationsToUnshare` rules that out, even
  // one with the caller's own identity.
  desk.note(guid, isOnlyLeaving ? undefined : 'canShare');
  const errors: { notFoundException: object; userID?: number; identityID?: number }[] = [];
  // Callers pass one of the two ids and null for the other. An identity id is compared with the
  // shares as it is, while a user id is first translated by `personOf`. A miss is added to
  // `errors` here, so callers only have to skip undefined.
  const find = (userID: number | null | undefined, identityID: number | null | undefined) => {
    const person = identityID ?? personOf(desk, byUser(userID));
    const share = desk.sharesOf(guid).find((one) => one.person === person);
    if (!share)
      errors.push({
        notFoundException: { identifier: 'SharedNote.recipient', key: String(userID ?? identityID) },
        ...(userID && { userID }),
        ...(identityID && { identityID }),
      });
    return share;
  };
  desk.library.commit(() => {
    const change = (share: NoteShareRecord | undefined, privilege: number | null | undefined) =>
      share && desk.shareNote(guid, share.person, privilege ?? 0);
    for (const { recipientUserId, privilege } of membershipsToUpdate ?? [])
      change(find(recipientUserId, null), privilege);
    for (const { recipientIdentityId, privilege } of invitationsToUpdate ?? [])
      change(find(null, recipientIdentityId), privilege);
    // Both lists are resolved before the first share ends. Entries that weren't found stay in the
    // list as undefined and are skipped below.
    const ended = [
      ...(membershipsToUnshare ?? []).map((userID) => find(userID, null)),
      ...(invitationsToUnshare ?? []).map((identityID) => find(null, identityID)),
    ];
    for (const share of ended) if (share) desk.unshareNote(share);
  });
  // Errors don't undo the rest: the shares that were found have been changed all the same.
  return errors.length ? { errors } : {};
}
