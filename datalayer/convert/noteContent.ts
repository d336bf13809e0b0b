/** Sends a note's text to the service and fetches it, decides what to do when a change fails, and shares notes. */
import {
  AuthError,
  ConflictError,
  InvalidOperationError,
  NotFoundError,
  RetryError,
} from '../../core/errors';
import { logger } from '../../core/logger';
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import {
  type TContact,
  TContactType,
  TMessageAttachmentType,
  type TNote,
  type TSharedNote,
} from '../../protocol/service';
import {
  extractResourceHashDiff,
  extractResourceHashes,
  joinTexts,
  nameByText,
  type Ticks,
  tickAgain,
} from '../../qdml';
import type { AuthData } from '../contracts/auth';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, PERSONAL_USER_REF } from '../contracts/constants';
import type {
  GraphChangeOp,
  GraphStorage,
  LocalSettings,
  NodeRecord,
  RemoteCommand,
  SyncContextMetadata,
} from '../contracts/graph';
import type { OfflineContentStrategy } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import { contentOf } from '../model/blobs';
import { getOwnNotebook, readerOver } from '../model/builders';
import { NoteConflictLogger } from '../model/noteConflictLogger';
import type { MembershipPrivilege } from '../model/types/membership';
import { ServiceLevel } from '../model/types/user';
import { convertBlobFieldsFromService, fillBlobCache } from './blobs';
import { goOnInCopy, needCopy, noteAt } from './conflict';
import { connect, connectAsUser, connectForNode } from './contexts';
import { membershipPrivilegeToSharedNotePrivilegeLevel } from './membership';
import { shareWithMessage } from './message';
import { checkNotMoved } from './moved';
import {
  earlierAnswer,
  endWithMissing,
  NoteConverter,
  type NoteUpdate,
  sendNoteUpdate,
  storedNote,
  takePresent,
} from './note';
import { NotebookConverter } from './notebook';
import { addPastText, pastTexts } from './noteFromService';
import { makeConverterParams } from './params';
import { contactsOf } from './people';
import { accountIDs } from './resource';
import { holdIfLost, settleFirst } from './returns';
import { type SendAgain, sendAgain } from './returns/sendAgain';
import {
  convertHashFromService,
  hashDiffToResourceUpdate,
  isGuidConflict,
  isRefusal,
  missingOnService,
  readOutcome,
  textOf,
} from './shared';
import type { ConverterParams } from './types';

export interface ContentUpdate {
  prevNoteHash?: string | null;
  graphPrevNoteHash?: string | null;
  hashDiff?: ReadonlyMap<string, boolean> | null;
  updated: number;
  editSequenceNumber?: number | null;
  /** The seeds of the copies that were made of texts which this one overwrites. */
  copies?: readonly string[] | null;
  ticks?: Ticks | null;
  linesBefore?: string | null;
  /** If it was written in a note that has moved since: the hash of the text that the new one has begun with. */
  firstHash?: string | null;
}

const COPY_RETRY_MS = 30_000;

/** Reads the note again: what is known here may be old, and a copy must have what the service has. */
async function refreshed(trc: Trace, params: ConverterParams, node: NodeRecord) {
  const { auth, syncContext } = await connectForNode(trc, params, node);
  const present = await fetchNoteWithContent(trc, params.thriftComm!, auth, node.id);
  await takePresent(trc, params, syncContext, present, { skipShares: true });
  await settleFirst(trc, params.graphTransaction, node.id);
  return storedNote(trc, params, node.id);
}

/**
 * Sends a text. If the service has another one than that which this was written over, it takes the first way out that is open:
 *
 * 1. An earlier try has arrived, and others have gone on from there. Sending the text again would undo that.
 * 2. Only boxes were ticked, so they are ticked in the other text. Joining couldn't always do that: it takes a table for one
 *    line, gives up on long texts, and needs two texts that come from the same one.
 * 3. A copy has the text that this was written over, so this one goes there, too. The other text doesn't come from that.
 * 4. The two texts are joined.
 * 5. The other text goes into a copy, and this one takes its place. This always works, but leaves one more note.
 */
export async function updateNoteContentToService(
  trc: Trace,
  params: ConverterParams,
  id: string,
  given: ContentUpdate,
  { content, hash }: { content: string; hash: string },
): Promise<void> {
  let node = await storedNote(trc, params, id);
  const { prevNoteHash, graphPrevNoteHash, editSequenceNumber, copies } = given;
  const hasOtherText = () => {
    const present = contentOf(node).hash;
    return Boolean(prevNoteHash) && present !== prevNoteHash && present !== hash;
  };
  await settleFirst(trc, params.graphTransaction, id);
  if (hasOtherText()) node = await refreshed(trc, params, node);
  const stored = contentOf(node);
  const isConflict = hasOtherText();
  if (isConflict && params.isRepeated && (await takeArrived(trc, params, node, { content, hash }))) return;
  // It may have arrived before the note was moved.
  if (stored.hash !== hash) await checkNotMoved(trc, params, id);
  // Notes in the trash can't be edited, so another device has put the note there without knowing this text.
  const edit = (text: string): NoteUpdate => ({
    content: text,
    updated: given.updated,
    ...(Boolean(node.NodeFields.deleted) && { active: true }),
  });
  if (isConflict) {
    NoteConflictLogger.logEvent(id, 'conflict_detected', {
      clientPrevNoteHash: prevNoteHash,
      mutatorPrevNoteHash: graphPrevNoteHash,
      actualNoteHash: stored.hash,
      actualNoteSize: stored.size,
    });
    const { ticks, linesBefore } = given;
    const text = (ticks || linesBefore) && (await getNoteContent(trc, params, node));
    const alike = text && ticks && tickAgain(text, ticks);
    // Only joining knows which one of several equal lines was ticked.
    const hasTwins = ticks && !tickAgain(content, ticks);
    const ticked = alike && ((hasTwins && linesBefore && joinTexts(linesBefore, content, text)) || alike);
    if (ticked) {
      await sendNoteUpdate(trc, params, node, ticked === text ? {} : edit(ticked), null, editSequenceNumber);
      return addPastText(trc, params.graphTransaction, node, hash);
    }
    const mine = { content, hash, updated: given.updated };
    const inCopy = await goOnInCopy(trc, params, node, prevNoteHash!, mine);
    if (inCopy === 'done') return;
    // Joining takes what the other text lacks for deleted. The two must come from the same text for that: if the service has
    // refused that one, or only a copy has it, nobody has deleted its words.
    const past = [given.firstHash, ...(await pastTexts(trc, params.graphTransaction, node))];
    // It may come again from the journal. Others have gone on from there.
    const [arrived, before] = [past.indexOf(hash), past.indexOf(prevNoteHash!)];
    if (arrived >= 0 && arrived < before) return;
    const isSuccessor = !inCopy && past.includes(prevNoteHash!);
    const joined = text && linesBefore && isSuccessor && joinTexts(linesBefore, content, text);
    if (joined) {
      const update = joined === text ? {} : edit(joined);
      const files = hashDiffToResourceUpdate(extractResourceHashDiff(extractResourceHashes(text), joined));
      try {
        await sendNoteUpdate(trc, params, node, update, files, editSequenceNumber);
        return await addPastText(trc, params.graphTransaction, node, hash);
      } catch (error) {
        // It may be too long for one note. If nothing may be written there any more, nothing is written over.
        if (!isRefusal(error) || error instanceof AuthError) throw error;
      }
    }
    await needCopy(trc, params, node, copies ?? []);
  }
  const diff =
    given.hashDiff && !isConflict
      ? given.hashDiff
      : extractResourceHashDiff(extractResourceHashes(await getNoteContent(trc, params, node)), content);
  const hasArrived = stored.hash === hash;
  if (hasArrived) await keepText(trc, params, id, { content, hash });
  const update = hasArrived ? {} : edit(content);
  await sendNoteUpdate(trc, params, node, update, hashDiffToResourceUpdate(diff), editSequenceNumber);
  // An earlier try may have arrived joined with another text.
  await addPastText(trc, params.graphTransaction, node, hash);
}

/** Synchronization brings no texts, also not that of a change which has arrived. This one needn't be fetched. */
async function keepText(
  trc: Trace,
  params: ConverterParams,
  noteID: string,
  { content, hash }: { content: string; hash: string },
): Promise<void> {
  const tx = params.graphTransaction;
  const ref = { id: noteID, type: CoreEntityTypes.Note };
  let node = await tx.getNode(trc, null, ref);
  if (node && contentOf(node).hash !== hash) {
    const { auth, syncContext } = await connectForNode(trc, params, node);
    const present = await noteAt(trc, params, { auth }, noteID);
    if (present) await takePresent(trc, params, syncContext, present, { skipShares: true });
    node = await tx.getNode(trc, null, ref);
  }
  const size = node && contentOf(node).size;
  if (!node || contentOf(node).hash !== hash) return;
  await fillBlobCache(
    trc,
    tx,
    node,
    'content',
    convertBlobFieldsFromService({ bodyHash: hash, size: size ?? null }),
    content,
  );
}

/** Returns whether an earlier try has arrived. Others may have gone on writing from there, or it went on in a copy. */
async function takeArrived(
  trc: Trace,
  params: ConverterParams,
  node: NodeRecord,
  text: { content: string; hash: string },
): Promise<boolean> {
  const connection = await connectForNode(trc, params, node);
  const earlier = await earlierAnswer(trc, connection, { guid: node.id, title: node.label });
  if (!earlier) return false;
  const arrivedIn = earlier.note?.guid ?? node.id;
  if (arrivedIn === node.id) await addPastText(trc, params.graphTransaction, node, text.hash);
  await keepText(trc, params, arrivedIn, text);
  return true;
}

const fetchNoteWithContent = (
  trc: Trace,
  thriftComm: ThriftComm,
  auth: AuthData,
  id: string,
): Promise<TNote> =>
  thriftComm
    .getNoteStore(auth.urls.noteStoreUrl)
    .getNoteWithResultSpec(trc, auth.token, id, { includeContent: true });

async function getNoteContent(trc: Trace, params: ConverterParams, node: NodeRecord): Promise<string> {
  const text = await textOf(trc, params.graphTransaction, node);
  if (text !== null) return text;
  const { auth } = await connectForNode(trc, params, node);
  return (await fetchNoteWithContent(trc, params.thriftComm!, auth, node.id)).content ?? '';
}

/** Returns null if the note has another text here, which must stay. */
export async function fetchAndCacheNoteContentData(
  trc: Trace,
  thriftComm: ThriftComm,
  auth: AuthData,
  id: string,
  syncContext: string,
  graphStorage: GraphStorage,
  localSettings: LocalSettings,
  offlineContentStrategy: OfflineContentStrategy,
): Promise<string | null> {
  const note = await fetchNoteWithContent(trc, thriftComm, auth, id);
  const stored = await graphStorage.getNode(trc, null, { id, type: CoreEntityTypes.Note });
  const hasOtherText = stored && contentOf(stored).hash !== convertHashFromService(note.contentHash);
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  const { runs } = hasOtherText ? await noteStore.getSyncState(trc, auth.token) : {};
  return graphStorage.transact(trc, 'fetchAndCacheNoteContentData', async (tx) => {
    await holdIfLost(trc, tx, syncContext, { id, type: CoreEntityTypes.Note }, runs);
    const ids = await accountIDs(trc, tx);
    const settings = { localSettings, offlineContentStrategy };
    const params = await makeConverterParams({ trc, graphTransaction: tx, ...ids, ...settings });
    await NoteConverter.convertFromService(trc, params, syncContext, note, { skipShares: true });
    const { hash } = contentOf(await tx.getNode(trc, null, { id, type: CoreEntityTypes.Note }));
    return hash === (convertHashFromService(note.contentHash) ?? '') ? (note.content ?? null) : null;
  });
}

// ---------------------------------------------------------------------------------------------- after a failure

/** Finds a notebook that accepts the new note if the intended one doesn't. */
async function notebookThatMayBeWritten(
  trc: Trace,
  params: ConverterParams,
  refused: unknown,
): Promise<string> {
  const user = await params.graphTransaction.getNode(trc, null, PERSONAL_USER_REF);
  if (!user) throw new Error('User not found');
  // What was meant for one circle of colleagues isn't shown to another.
  const known = await getOwnNotebook(trc, readerOver(params.graphTransaction), refused as string);
  if (known) return known.id;
  try {
    const { noteStore, token } = connectAsUser(params);
    const notebook = await noteStore.getDefaultNotebook(trc, token);
    await NotebookConverter.convertFromService(trc, params, PERSONAL_USER_CONTEXT, notebook);
    return notebook.guid ?? '';
  } catch (error) {
    logger.error('Failed to fetch the default notebook', error);
    if (user.NodeFields.serviceLevel !== ServiceLevel.BUSINESS)
      throw new Error('Personal user has no default notebook!');
    const own = firstStashEntry(user.outputs.userNotebook)?.dstID;
    if (!own) throw new Error('Missing user notebook!');
    return own;
  }
}

async function ownerOfNotebook(trc: Trace, params: ConverterParams, id: string): Promise<number | null> {
  const notebook = await params.graphTransaction.getNode(trc, null, { id, type: CoreEntityTypes.Notebook });
  return notebook && (await connectForNode(trc, params, notebook)).auth.userID;
}

export async function handleErrorToService(
  trc: Trace,
  error: Error,
  params: ConverterParams,
  op: GraphChangeOp,
): Promise<GraphChangeOp | null> {
  // The note has been read again, so the same change now fits its present state.
  if (error instanceof ConflictError) return op;
  const missing = missingOnService(error);
  if (op.changeType === 'Node:CREATE') {
    const fields = op.remoteFields ?? {};
    const isRefused = error instanceof AuthError && error.errorCode === 'PERMISSION_DENIED';
    const isSpaceGone = error instanceof NotFoundError && Boolean(fields.workspaceID);
    if (isRefused || isSpaceGone || missing?.what === 'Notebook.guid') {
      const notebookID = await notebookThatMayBeWritten(trc, params, fields.notebookID);
      // In another account the note would get another id.
      if ((await ownerOfNotebook(trc, params, notebookID)) === op.id[2])
        return { ...op, remoteFields: { ...fields, notebookID, workspaceID: null } };
    }
    // Another device has deleted the tag, so create the note without it.
    const tagIDs = (fields.tagIDs ?? []) as readonly string[];
    if (missing?.what === 'Tag.guid' && tagIDs.includes(missing.key))
      return { ...op, remoteFields: { ...fields, tagIDs: tagIDs.filter((id) => id !== missing.key) } };
    // Without this copy a text would be lost. It waits for room, and what overwrites the text waits for it.
    if (fields.isLastPlace !== undefined && isRefusal(error) && !isGuidConflict(error, 'Note'))
      if (fields.isLastPlace || !isRefused)
        throw new RetryError(error.message, COPY_RETRY_MS, 'SERVICE_FAILED');
  }
  const isRestoring = op.changeType === 'Node:UPDATE' && op.node.NodeFields?.deleted === null;
  if ((op.changeType === 'Blob:REPLACE' || isRestoring) && missing?.what === 'Note.guid') {
    const node = await storedNote(trc, params, op.nodeRef.id);
    return endWithMissing(trc, params.graphTransaction, await connectForNode(trc, params, node), node);
  }
  if (op.changeType === 'Node:DELETE_MULTI' && missing) {
    const nodes = op.nodes.filter(({ id }) => id !== missing.key);
    return nodes.length > 0 && nodes.length < op.nodes.length ? { ...op, nodes } : null;
  }
  return null;
}

// ---------------------------------------------------------------------------------------------- sharing

interface ShareRequest {
  note: string;
  privilege: MembershipPrivilege;
  message?: string | null;
}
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
  if (!metadata?.userID) throw new Error(`Unable to find owningUserID for syncContext ${syncContext}`);
  const { auth, noteStore, token } = await connect(trc, params, syncContext);
  const noteGuid = request.note;
  const { NOTE } = TMessageAttachmentType;
  return shareWithMessage<TSharedNote>(trc, params, {
    message: request.message,
    attachment: { type: NOTE, title, guid: noteGuid, shardId: auth.shard, userId: metadata.userID },
    recipients,
    isOneThreadEach,
    share: () =>
      noteStore.createOrUpdateSharedNotes(trc, token, {
        noteGuid,
        recipientContacts: [...recipients],
        privilege: membershipPrivilegeToSharedNotePrivilegeLevel(request.privilege),
      }),
    isFor: ({ recipientIdentity }, { type, id }) =>
      type === TContactType.EMAIL
        ? recipientIdentity?.contact?.id === id
        : recipientIdentity?.userId === Number(id),
    unshare(shares) {
      const people = shares.map(({ recipientIdentity }) => recipientIdentity);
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
  if (command === 'sendAgain') return sendAgain(trc, params, given as unknown as SendAgain);
  const { noteStore, token } = await connect(trc, params, syncContext);
  const readAgain = async (guid: string): Promise<void> => {
    const note = await readOutcome(
      noteStore.getNoteWithResultSpec(trc, token, guid, { includeSharedNotes: true }),
    );
    if (note) await takePresent(trc, params, syncContext, note);
  };
  switch (command) {
    case 'setShare': {
      const { note, enable } = given as { note: string; enable: boolean };
      const shareUrl = enable ? await noteStore.publishNoteLink(trc, token, note) : null;
      if (!enable) await noteStore.unpublishNoteLink(trc, token, note);
      await readAgain(note);
      const ref = { id: note, type: CoreEntityTypes.Note };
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
      await readAgain(request.note);
      return null;
    }
    case 'noteSetAppData': {
      const { id, key, value } = given as { id: string; key: string; value?: string | null };
      if (value == null) await noteStore.unsetNoteApplicationDataEntry(trc, token, id, key);
      else await noteStore.setNoteApplicationDataEntry(trc, token, id, key, value);
      return null;
    }
    default:
      throw new InvalidOperationError(`Unknown customToService command for Note ${command}`);
  }
}
