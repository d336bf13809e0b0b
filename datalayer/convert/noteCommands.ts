/** Shares notes, and carries out their other commands. */
import { InvalidOperationError } from '../../core/errors';
import type { Trace } from '../../core/trace';
import {
  type TContact,
  TContactType,
  TMessageAttachmentType,
  type TSharedNote,
} from '../../protocol/service';
import { nameByText } from '../../qdml';
import { CoreEntityTypes, PERSONAL_USER_REF } from '../contracts/constants';
import type { RemoteCommand, SyncContextMetadata } from '../contracts/graph';
import type { MembershipPrivilege } from '../model/types/membership';
import { connect } from './contexts';
import { membershipPrivilegeToSharedNotePrivilegeLevel } from './membership';
import { shareWithMessage } from './message';
import { storedNote, takePresent } from './note';
import { getNoteContent } from './noteContent';
import { contactsOf } from './people';
import { type SendAgain, sendAgain } from './returns/sendAgain';
import { readOutcome } from './shared';
import type { ConverterParams } from './types';

/**
 * The part of the NoteInvite parameters that sharing itself needs. The recipients aren't in it,
 * since the caller has already resolved them to contacts.
 */
interface ShareRequest {
  note: string;
  privilege: MembershipPrivilege;
  message?: string | null;
}
/**
 * Hands the attachment and three callbacks to shareWithMessage: one creates the shares, one tells
 * whose share it is, one takes shares back. They all close over the same connection and note, so
 * they act in the same account.
 */
async function shareNoteWithMessage(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  metadata: SyncContextMetadata | null,
  request: ShareRequest,
  title: string,
  recipients: readonly TContact[],
  isOneThreadEach: boolean,
): Promise<readonly TSharedNote[]> {
  // The attachment names the owner by this ID. The check comes before connecting, so nothing has
  // been shared when it throws.
  if (!metadata?.userID) throw new Error(`Unable to find owningUserID for syncContext ${syncContext}`);
  const { auth, noteStore, token } = await connect(trc, params, syncContext);
  const noteGuid = request.note;
  const { NOTE } = TMessageAttachmentType;
  return shareWithMessage<TSharedNote>(trc, params, {
    message: request.message,
    attachment: { type: NOTE, title, guid: noteGuid, shardId: auth.shard, userId: metadata.userID },
    recipients,
    isOneThreadEach,
    // One call covers all recipients. The array is copied because the parameter is readonly.
    share: () =>
      noteStore.createOrUpdateSharedNotes(trc, token, {
        noteGuid,
        recipientContacts: [...recipients],
        privilege: membershipPrivilegeToSharedNotePrivilegeLevel(request.privilege),
      }),
    // Mail contacts are compared by contact ID, as it stands. Others are compared by user ID,
    // which is a string in the contact and so is converted first: '42' matches userId 42. A share
    // without an identity doesn't match such a user.
    isFor: ({ recipientIdentity }, { type, id }) =>
      type === TContactType.EMAIL
        ? recipientIdentity?.contact?.id === id
        : recipientIdentity?.userId === Number(id),
    unshare(shares) {
      const people = shares.map(({ recipientIdentity }) => recipientIdentity);
      // A mail recipient who has a user ID counts as a member. With type EMAIL and userId 42, the
      // share goes into membershipsToUnshare as 42; without a userId but with identity id 7, it
      // goes into invitationsToUnshare as 7.
      const isMail = (person: (typeof people)[number]) =>
        person?.contact?.type === TContactType.EMAIL && !person.userId;
      return noteStore.manageNoteShares(trc, token, {
        noteGuid,
        membershipsToUnshare: people.filter((one) => !isMail(one)).map((one) => one?.userId ?? 0),
        invitationsToUnshare: people.filter(isMail).map((one) => one?.id ?? 0),
      });
    },
  });
}

/** The commands of the note's mutators: its public link, sending it, sharing it, its application data. */
export async function customToService(
  trc: Trace,
  params: ConverterParams,
  { command, params: given }: RemoteCommand,
  syncContext: string,
): Promise<unknown> {
  // Handled before connecting, because sendAgain isn't given this connection or syncContext.
  if (command === 'sendAgain') return sendAgain(trc, params, given as unknown as SendAgain);
  const { noteStore, token } = await connect(trc, params, syncContext);
  // Stores the service's state of the note after a command has changed it. Shares are requested
  // and, unlike in the reads for text updates, not skipped when storing. Without an outcome, the
  // stored note isn't touched here.
  const readAgain = async (guid: string): Promise<void> => {
    const note = await readOutcome(
      noteStore.getNoteWithResultSpec(trc, token, guid, { includeSharedNotes: true }),
    );
    if (note) await takePresent(trc, params, syncContext, note);
  };
  switch (command) {
    case 'setShare': {
      const { note, enable } = given as { note: string; enable: boolean };
      // The service is changed first. If that fails, the error leaves the function before shareUrl
      // is stored.
      const shareUrl = enable ? await noteStore.publishNoteLink(trc, token, note) : null;
      if (!enable) await noteStore.unpublishNoteLink(trc, token, note);
      await readAgain(note);
      const ref = { id: note, type: CoreEntityTypes.Note };
      // Comes after reading the note again, so this is the last write. Null records that there is
      // no link any more.
      await params.graphTransaction.updateNode(trc, syncContext, ref, { CacheFields: { shareUrl } });
      return shareUrl;
    }
    case 'sendByEmail': {
      const { note, emails, subject, message, ccSelf } = given as {
        note: string;
        emails: string[];
        subject?: string;
        message?: string;
        ccSelf?: boolean;
      };
      const user = ccSelf ? await params.graphTransaction.getNode(trc, null, PERSONAL_USER_REF) : null;
      // Without ccSelf, or without a stored user, spreading null adds nothing and ccAddresses is
      // left out. An empty subject or message is sent as it is; only a missing one becomes null.
      await noteStore.sendNoteByEmail(trc, token, {
        guid: note,
        toAddresses: emails,
        ...(user && { ccAddresses: [user.NodeFields.email] }),
        subject: subject ?? null,
        message: message ?? null,
      });
      return null;
    }
    case 'NoteInvite': {
      const request = given as unknown as ShareRequest & {
        emails?: string[];
        profileIDs?: string[];
        ofTasks?: string;
      };
      const node = await storedNote(trc, params, request.note);
      const metadata = await params.graphTransaction.getSyncContextMetadata(trc, null, syncContext);
      const { contacts: recipients } = await contactsOf(trc, params, request);
      const isUntitled = node.NodeFields.isUntitled === true;
      // Those who are invited see what the note is called here.
      const title = isUntitled
        ? nameByText(node.label, isUntitled, await getNoteContent(trc, params, node), request.ofTasks)
        : node.label;
      await shareNoteWithMessage(trc, params, syncContext, metadata, request, title, recipients, false);
      // The created shares aren't returned, so reading the note again is what brings them into the
      // graph.
      await readAgain(request.note);
      return null;
    }
    case 'noteSetAppData': {
      const { id, key, value } = given as { id: string; key: string; value?: string | null };
      // Both null and undefined remove the entry, while an empty string is stored as a value.
      if (value == null) await noteStore.unsetNoteApplicationDataEntry(trc, token, id, key);
      else await noteStore.setNoteApplicationDataEntry(trc, token, id, key, value);
      return null;
    }
    default:
      throw new InvalidOperationError(`Unknown customToService command for Note ${command}`);
  }
}
