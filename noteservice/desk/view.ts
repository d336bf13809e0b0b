/** How notes, notebooks and shares are shown to the holder of a token. */
import { Level } from '../../protocol/rights';
import {
  type TNote,
  type TNotebook,
  TRecipientStatus,
  type TSharedNote,
  type TSharedNotebook,
} from '../../protocol/service';
import type { People } from '../accounts/people';
import type { Library, NotebookRecord, NoteRecord } from '../library';
import type { NoteShareRecord, ShareRecord, SpaceRecord } from './records';
import { Rights } from './rights';

/**
 * Every object goes out through one of these methods, which add what the actor may know to the
 * stored record. Owners leave `showNote` and `showNotebook` without restrictions; everybody else
 * gets restrictions that are worked out from the rights.
 */
export class View extends Rights {
  /** The rights of those who have published a note. */
  protected publishers = new Map<number, Rights>();

  /**
   * A share belongs to an identity, which needn't have a user. Without one the two `recipientUser`
   * fields are left out, and `serviceAssigned` is left out until `joinedAt` gives a time.
   */
  showShare(share: ShareRecord): TSharedNotebook {
    const person = this.people.known(share.person);
    const user = this.people.userOf(person);
    const joined = this.joinedAt(share);
    return {
      id: share.id,
      globalId: share.globalId,
      notebookGuid: share.notebookGuid,
      userId: this.isBusiness ? this.self : this.library.owner,
      sharerUserId: share.sharer,
      email: person.email,
      recipientIdentityId: person.id,
      ...(user && { recipientUserId: user.id, recipientUsername: user.username }),
      privilege: share.privilege,
      serviceCreated: share.created,
      serviceUpdated: share.updated,
      ...(joined && { serviceAssigned: joined }),
    };
  }
  showNoteShare(share: NoteShareRecord): TSharedNote {
    const joined = this.joinedAt(share);
    return {
      sharerUserID: share.sharer,
      recipientIdentity: this.people.toService(this.people.known(share.person), this.actor),
      privilege: share.privilege,
      serviceCreated: share.created,
      serviceUpdated: share.updated,
      ...(joined && { serviceAssigned: joined }),
    };
  }
  /** The notebook, stack and space of a note, as far as the actor may know of them. */
  placeOf({ notebookGuid }: NoteRecord) {
    // If the table has no such notebook, the empty object makes all three fields undefined, so the
    // notebook and the stack come out as undefined instead of failing.
    const record = this.library.table<NotebookRecord>('notebook').get(notebookGuid);
    const { backs, workspaceGuid, stack } = record ?? {};
    // A notebook with `backs` is held back even from those who have a right to it.
    const isSeen = record && !backs && this.levelOfNotebook(record) > Level.NONE;
    // The space is judged by its own level, not by that of the notebook. So somebody can be shown
    // the space of a note whose notebook stays hidden from them.
    const space = this.levelOfSpace(workspaceGuid) > Level.NONE ? workspaceGuid : null;
    return {
      notebook: isSeen ? record : undefined,
      stack: this.isOwner ? stack : undefined,
      space: this.library.table<SpaceRecord>('workspace').get(space ?? '')?.workspace,
    };
  }
  showNotebook(notebook: NotebookRecord): TNotebook {
    // Whatever isn't named here goes out with `rest`. A new field of the record that is meant for
    // the service alone has to be taken out in this line too.
    const { backs: _, keeper: __, isHome: ___, creator, stack, defaultNotebook, ...rest } = notebook;
    const shares = [...this.shares()].filter((share) => share.notebookGuid === notebook.guid);
    const settings = this.settingsOf(notebook);
    const maker = creator === undefined ? undefined : this.people.user(creator);
    // Null for the owner, which leaves `restrictions` out altogether. For others, updating notes
    // follows the right to create them, and expunging notes is refused whatever their rights are.
    const rights = this.isOwner ? null : this.rightsToNotebook(notebook);
    return {
      ...rest,
      // How the owner arranges notebooks is no guest's business.
      ...(this.isOwner && { ...(stack && { stack }), defaultNotebook }),
      ...(shares.length && {
        sharedNotebooks: shares.map((share) => this.showShare(share)),
        sharedNotebookIds: shares.map(({ id }) => id),
      }),
      ...((settings || !this.isOwner) && {
        recipientSettings: { recipientStatus: TRecipientStatus.IN_MY_LIST, ...settings },
      }),
      ...(maker && { contact: { id: maker.id, name: maker.name, username: maker.username } }),
      ...(rest.workspaceGuid && { inWorkspace: true }),
      ...(rights && {
        restrictions: {
          noCreateNotes: !rights.canCreateNote,
          noUpdateNotes: !rights.canCreateNote,
          noExpungeNotes: true,
          noUpdateNotebook: !rights.canEditLabel,
          noExpungeNotebook: !rights.canExpunge,
          noRenameNotebook: !rights.canEditLabel,
          noCreateSharedNotebooks: !rights.canShare,
        },
      }),
    };
  }
  showNote(note: NoteRecord, withContent = false): TNote {
    const files = note.resources.filter((guid) => this.seesFile(this.library.resource(guid), note));
    // The key is worked out anew at each showing, so an address that has ended is shown as null
    // even while the record still holds it.
    const publicKey = publicKeyOf(note, this.library, this.people, this.publishers);
    const shown = this.library.toService({ ...note, resources: files, publicKey }, withContent);
    // A note without an editor looks up user 0, and the name is added just if a user is found. The
    // attributes are copied first, so the object from `toService` isn't written to.
    const editor = this.people.user(note.attributes.lastEditorId ?? 0);
    if (editor) shown.attributes = { ...shown.attributes, lastEditedBy: editor.name || editor.username };
    const shares = this.sharesOf(note.guid);
    if (shares.length) shown.sharedNotes = shares.map((share) => this.showNoteShare(share));
    // What follows is for others than the owner, so it must stay below this line.
    if (this.isOwner) return shown;
    // The count is shown only to the guest who made the recorded change, not to other guests.
    if (this.guest && note.guestChange?.by === this.actor.id) shown.guestUpdateCount = note.guestChange.count;
    const rights = this.rightsToNote(note);
    const restrictions = {
      noUpdateTitle: !rights.canEditLabel,
      noUpdateContent: !rights.canEditContent,
      noShare: !rights.canShare,
      noSharePublicly: !rights.canSharePublicly,
    };
    // One restriction is enough to send all four. Somebody who lacks just `canSharePublicly` gets
    // three times false and `noSharePublicly: true`; somebody with all four rights gets no
    // `restrictions` field.
    return { ...shown, ...(Object.values(restrictions).includes(true) && { restrictions }) };
  }
}

/**
 * The last part of the note's public address, which ends with the rights of whoever has published it. For many notes,
 * `publishers` keeps the rights of these people.
 */
export function publicKeyOf(
  note: NoteRecord,
  library: Library,
  people: People,
  publishers = new Map<number, Rights>(),
): string | null {
  const { publicKey, publishedBy } = note;
  const publisher = publishedBy === undefined ? undefined : people.user(publishedBy);
  // The stored key stands without a check if the publisher is the owner, is unknown or was never
  // recorded. A missing key becomes null, so callers have just one value for "no address".
  if (!publicKey || !publisher || publisher.id === library.owner) return publicKey ?? null;
  // The publisher takes the actor's place here, so the note is judged by their rights and not by
  // those of whoever looks at it. The map must be emptied when shares change, as `rereadShares`
  // does, or later notes would be judged by rights that were read before.
  const rights = publishers.get(publisher.id) ?? new Rights(library, publisher, publisher.id, people, null);
  publishers.set(publisher.id, rights);
  return rights.rightsToNote(note).canSharePublicly ? publicKey : null;
}
