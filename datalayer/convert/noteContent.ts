/** Sends a note's text to the service and fetches it, decides what to do when a change fails, and shares notes. */
import {
  AuthError,
  ConflictError,
  NotFoundError,
  RetryError,
  ServiceError,
  toError,
} from '../../core/errors';
import { LogLevel, logger } from '../../core/logger';
import { md5 } from '../../core/md5';
import { firstStashEntry } from '../../core/stash';
import { recordEvent } from '../../core/telemetry';
import type { Trace } from '../../core/trace';
import { FileRefusal } from '../../host/types';
import { serviceGuid } from '../../protocol/ids';
import {
  type TContact,
  TContactType,
  TMessageAttachmentType,
  type TNote,
  type TResource,
  type TSharedNote,
  type TUpdateNoteOptions,
} from '../../protocol/service';
import { extractResourceHashDiff, extractResourceHashes, taskGroupsIn } from '../../qdml';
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
import { isFull, outcomeOf } from '../engine/mutations/outcomes';
import { NoteConflictLogger } from '../model/noteConflictLogger';
import type { MembershipPrivilege } from '../model/types/membership';
import { ServiceLevel } from '../model/types/user';
import { connect, connectAsUser, connectForNode, generateResourceUrl } from './contexts';
import { ErrorWithCleanup } from './errorWithCleanup';
import { updateNodeTypeCount } from './limits';
import { membershipPrivilegeToSharedNotePrivilegeLevel } from './membership';
import { shareWithMessage } from './message';
import {
  createOrGetNote,
  isGuidConflict,
  NoteConverter,
  type NoteUpdate,
  sendNoteUpdate,
  storedNote,
} from './note';
import { NotebookConverter } from './notebook';
import { makeConverterParams } from './params';
import { contactsOf } from './people';
import { accountIDs } from './resource';
import { chunksAhead, convertHashFromService, readOutcome } from './shared';
import type { ConverterParams, FileCopy } from './types';

export interface ContentUpdate {
  prevNoteHash?: string | null;
  graphPrevNoteHash?: string | null;
  hashDiff?: ReadonlyMap<string, boolean> | null;
  updated: number;
  editSequenceNumber?: number | null;
}

const hashDiffToResourceUpdate = (diff: ReadonlyMap<string, boolean>): TUpdateNoteOptions => ({
  activateResourcesWithBodyHashes: [...diff].flatMap(([hash, isActive]) => (isActive ? [hash] : [])),
  deactivateResourcesWithBodyHashes: [...diff].flatMap(([hash, isActive]) => (isActive ? [] : [hash])),
});

const contentOf = (node: NodeRecord) => (node.NodeFields.content ?? {}) as { hash?: string; size?: number };

/** Reads the note again: what is known here may be old, and a copy must have what the service has. */
async function refreshed(trc: Trace, params: ConverterParams, node: NodeRecord): Promise<NodeRecord> {
  const { auth, syncContext } = await connectForNode(trc, params, node);
  const present = await fetchNoteWithContent(trc, params.thriftComm!, auth, node.id);
  await NoteConverter.convertFromService(trc, params, syncContext, present, { skipShares: true });
  return storedNote(trc, params, node.id);
}

export async function updateNoteContentToService(
  trc: Trace,
  params: ConverterParams,
  id: string,
  _syncContext: string,
  given: ContentUpdate,
  content: string,
  hash: string,
): Promise<void> {
  let node = await storedNote(trc, params, id);
  // Complete earlier copies first, even if this try is refused: the text may have changed since, and then another copy
  // is needed.
  await keepingBoth(() => completeCopies(trc, params, node));
  const { prevNoteHash, graphPrevNoteHash, editSequenceNumber } = given;
  const hasOtherText = () => {
    const present = contentOf(node).hash;
    return Boolean(prevNoteHash) && present !== prevNoteHash && present !== hash;
  };
  if (hasOtherText()) node = await refreshed(trc, params, node);
  const stored = contentOf(node);
  const once = { ...params, thriftComm: params.textComm ?? params.thriftComm };
  const isConflict = hasOtherText();
  if (isConflict) {
    if (await hasArrived(trc, once, node)) return;
    NoteConflictLogger.logEvent(id, 'conflict_detected', {
      clientPrevNoteHash: prevNoteHash,
      mutatorPrevNoteHash: graphPrevNoteHash,
      actualNoteHash: stored.hash,
      actualNoteSize: stored.size,
    });
    NoteConflictLogger.dumpEventsForKey(LogLevel.WARN, id);
    const present = node;
    await keepingBoth(() => copyNoteToConflictBackup(trc, params, present));
    recordEvent({ category: 'note', action: 'merge_conflict', noteID: id });
  }
  const diff =
    given.hashDiff && !isConflict
      ? given.hashDiff
      : extractResourceHashDiff(extractResourceHashes(await getNoteContent(trc, params, node)), content);
  const update: NoteUpdate = stored.hash === hash ? {} : { content, updated: given.updated };
  // Nobody writes in the trash, so another device has put the note there without knowing this text.
  if (update.content !== undefined && node.NodeFields.deleted) update.active = true;
  try {
    await sendNoteUpdate(trc, once, node, update, hashDiffToResourceUpdate(diff), editSequenceNumber);
  } catch (failure) {
    const error = toError(failure);
    if (!params.begunCopies?.length || !isRefusal(error) || missingOnService(error)) throw error;
    // The copies stay, and this keeps the commands that give them their tasks.
    throw new ErrorWithCleanup(error);
  }
}

/** Whether an earlier try has arrived, and others have gone on writing from there. */
async function hasArrived(trc: Trace, params: ConverterParams, node: NodeRecord): Promise<boolean> {
  if (!params.isRepeated) return false;
  const { token, utilityStore } = await connectForNode(trc, params, node);
  // This writes nothing, since no note goes back to an earlier version: the service can only repeat an answer that it
  // has given.
  const past = { guid: node.id, title: node.label, updateSequenceNum: node.version - 1 };
  return (await utilityStore.updateNoteIfUsnMatches(trc, token, past, {})).updated ?? false;
}

/** Without the copy the other text would be lost, so if copying fails, this change is tried again later. */
async function keepingBoth<T>(copying: () => Promise<T>): Promise<T> {
  try {
    return await copying();
  } catch (error) {
    logger.error('Failed to copy note on content hash conflict', error);
    throw error instanceof RetryError || (error instanceof AuthError && !isRefusal(error))
      ? error
      : new RetryError('Failed to copy note on content hash conflict', 30_000, 'SERVICE_FAILED');
  }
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
  const cached = await params.graphTransaction.getNodeCachedField(trc, null, node, 'content.content');
  const text = cached?.values['content.content'];
  if (typeof text === 'string' && !cached?.isStale) return text;
  const { auth } = await connectForNode(trc, params, node);
  return (await fetchNoteWithContent(trc, params.thriftComm!, auth, node.id)).content ?? '';
}

/** Where a copy can be made: beside the note, or else in the user's own default notebook. */
interface CopyPlace {
  syncContext: string;
  auth: AuthData;
  ownerID: number;
  isHome: boolean;
}
async function copyPlaces(trc: Trace, params: ConverterParams, node: NodeRecord): Promise<CopyPlace[]> {
  const { auth, syncContext } = await connectForNode(trc, params, node);
  const metadata = await params.graphTransaction.getSyncContextMetadata(trc, null, syncContext);
  const beside = { syncContext, auth, ownerID: metadata?.userID ?? params.personalUserId, isHome: false };
  const home = {
    syncContext: PERSONAL_USER_CONTEXT,
    auth: connectAsUser(params).auth,
    ownerID: params.personalUserId,
    isHome: true,
  };
  return syncContext === PERSONAL_USER_CONTEXT ? [beside] : [beside, home];
}

async function noteAt(
  trc: Trace,
  params: ConverterParams,
  { auth }: CopyPlace,
  id: string,
): Promise<TNote | null> {
  try {
    const noteStore = params.thriftComm!.getNoteStore(auth.urls.noteStoreUrl);
    return await noteStore.getNoteWithResultSpec(trc, auth.token, id, {});
  } catch (error) {
    if (isRefusal(error)) return null;
    throw error;
  }
}
const isRefusal = (error: unknown): boolean => outcomeOf(toError(error)) === 'refused';

/**
 * Creates a copy of a note's text and returns its id. The id is the same on every device that finds this text in the
 * note, and at each try, so that there is only one copy. A copy that somebody has changed or thrown away doesn't keep
 * the text any more, so another one is made.
 */
async function createCopy(
  trc: Trace,
  params: ConverterParams,
  place: CopyPlace,
  copy: TNote,
  { noteID, textHash }: { noteID: string; textHash: string },
): Promise<string> {
  const { begunCopies = [] } = params;
  for (let former = 0; ; former++) {
    const seed = md5(`conflict ${noteID} ${textHash}${former ? ` ${former}` : ''}`);
    const id = serviceGuid(seed, place.ownerID, 'Note');
    const known = await noteAt(trc, params, place, id);
    // The service may store a text slightly differently. Then the copy still has the time of its original.
    const isEdited =
      known?.updated !== copy.updated && convertHashFromService(known?.contentHash) !== textHash;
    if (known && (known.deleted || isEdited)) continue;
    if (!begunCopies.includes(id)) begunCopies.push(id);
    // Save this: the app may end before the copy has its files, and the next try may find another text to copy.
    params.keepBegun?.();
    try {
      if (!known) await createOrGetNote(trc, params.thriftComm!, place.auth, { ...copy, seed }, id);
      return id;
    } catch (error) {
      if (!isRefusal(error)) throw error;
      begunCopies.splice(begunCopies.indexOf(id), 1);
      // The service never uses the id of a deleted note again.
      if (!isGuidConflict(error, 'Note')) throw error;
    }
  }
}

/** Copies the service's text into a note of its own, linked to the one that is about to be overwritten. */
async function copyNoteToConflictBackup(
  trc: Trace,
  params: ConverterParams,
  node: NodeRecord,
): Promise<void> {
  logger.warn('Note content conflict detected, copying original note to a backup before proceeding', {
    note: node.id,
  });
  const places = await copyPlaces(trc, params, node);
  const source = await fetchNoteWithContent(trc, params.thriftComm!, places[0]!.auth, node.id);
  // Somebody may have gone on writing since the note was read. The copy has what is there now.
  const textHash = convertHashFromService(source.contentHash) ?? '';
  const { title, content, created, updated, tagGuids, attributes, notebookGuid } = source;
  const { applicationData: _, ...ownAttributes } = attributes ?? {};
  let failure: unknown;
  for (const place of places) {
    const copy: TNote = {
      title: title ?? node.label,
      content: content ?? null,
      created: created ?? null,
      updated: updated ?? null,
      attributes: { ...ownAttributes, conflictSourceNoteGuid: node.id },
      ...(!place.isHome && { tagGuids: tagGuids ?? null, notebookGuid: notebookGuid ?? null }),
    };
    let id: string;
    try {
      id = await createCopy(trc, params, place, copy, { noteID: node.id, textHash });
    } catch (error) {
      // The user may not write there, or there is no room.
      if (!isRefusal(error)) throw error;
      failure = error;
      continue;
    }
    await copyFiles(trc, params, source, { from: places[0]!, to: place, noteID: id });
    await copyTasks(trc, params, node.id, { noteID: id, content });
    const made = await fetchNoteWithContent(trc, params.thriftComm!, place.auth, id);
    const { syncContext } = place;
    const isNew = await NoteConverter.convertFromService(trc, params, syncContext, made, {
      skipShares: true,
    });
    if (isNew) await updateNodeTypeCount(trc, params.graphTransaction, syncContext, node.type, 1);
    return;
  }
  throw failure;
}

/**
 * Copies the tasks of a note, of which the text only names the groups. The original keeps them, too, since it may get
 * this text back.
 */
async function copyTasks(
  trc: Trace,
  params: ConverterParams,
  sourceNoteID: string,
  { noteID, content }: { noteID: string; content: string | null | undefined },
): Promise<void> {
  const taskGroupNoteLevelIDs = taskGroupsIn(content ?? '');
  if (taskGroupNoteLevelIDs.length)
    await params.sendCommand?.(trc, 'taskCopyIntoNote', { noteID, sourceNoteID, taskGroupNoteLevelIDs });
}

async function completeCopies(trc: Trace, params: ConverterParams, node: NodeRecord): Promise<void> {
  const { begunCopies = [] } = params;
  if (begunCopies.length === 0) return;
  const places = await copyPlaces(trc, params, node);
  const from = places[0]!;
  try {
    for (const noteID of begunCopies)
      for (const to of places) {
        const content = await completeFiles(trc, params, node.id, { from, to, noteID });
        await copyTasks(trc, params, node.id, { noteID, content });
      }
  } catch (error) {
    if (!isRefusal(error)) throw error;
    // Sending the text fails in the same way, which decides what becomes of it.
    logger.warn('The note of a copy can’t be read any more', toError(error));
  }
}

/** The copy that gets files, and the places of both notes. */
interface CopyRoute {
  from: CopyPlace;
  to: CopyPlace;
  noteID: string;
}

/** Adds the files that a copy still lacks. Returns the copy's text, or null if it has never reached the service. */
async function completeFiles(
  trc: Trace,
  params: ConverterParams,
  sourceID: string,
  route: CopyRoute,
): Promise<string | null> {
  const { from, to, noteID } = route;
  if (!(await noteAt(trc, params, to, noteID))) return null;
  const source = await fetchNoteWithContent(trc, params.thriftComm!, from.auth, sourceID);
  const { content, resources } = await fetchNoteWithContent(trc, params.thriftComm!, to.auth, noteID);
  const hashOf = ({ data }: TResource) => convertHashFromService(data?.bodyHash);
  const known = new Set(resources?.map(hashOf));
  const missing = source.resources?.filter((file) => !known.has(hashOf(file))) ?? null;
  await copyFiles(trc, params, { ...source, content: content ?? null, resources: missing }, route);
  return content ?? null;
}

/** Gives a file that has arrived late to the copies that were made of its note meanwhile, on any device. */
export async function completeCopiesOf(trc: Trace, params: ConverterParams, sourceID: string): Promise<void> {
  const node = await storedNote(trc, params, sourceID);
  const places = await copyPlaces(trc, params, node);
  const known = await params.graphTransaction.queryGraph(trc, null, node.type, 'NoteConflictBackups', {
    sourceNote: sourceID,
  });
  for (const place of places) {
    const ids = new Set(known.map((copy) => copy.id));
    const filter = { includeNotes: true, includeNoteAttributes: true };
    for await (const { notes } of chunksAhead(trc, params, place.syncContext, filter))
      for (const { guid, attributes } of notes ?? [])
        if (guid && attributes?.conflictSourceNoteGuid === sourceID) ids.add(guid);
    for (const id of ids)
      await completeFiles(trc, params, sourceID, { from: places[0]!, to: place, noteID: id });
  }
}

async function copyFiles(
  trc: Trace,
  params: ConverterParams,
  source: TNote,
  { from, to, noteID }: CopyRoute,
): Promise<void> {
  const shown = extractResourceHashes(source.content ?? '');
  const metadata = await params.graphTransaction.getSyncContextMetadata(trc, null, from.syncContext);
  const target = await params.graphTransaction.getSyncContextMetadata(trc, null, to.syncContext);
  for (const resource of source.resources ?? []) {
    const hash = convertHashFromService(resource.data?.bodyHash);
    if (!hash || !shown.has(hash) || !metadata || !target) continue;
    const seed = `${noteID} ${hash}`;
    const attachmentID = serviceGuid(seed, to.ownerID, 'Resource');
    const remoteUrl = generateResourceUrl(metadata, 'res', resource.guid ?? '');
    const file: FileCopy = {
      auth: to.auth,
      seed,
      source: { parentID: source.guid ?? '', hash, remoteUrl },
      target: { parentID: noteID, hash, remoteUrl: generateResourceUrl(target, 'res', attachmentID) },
      fields: {
        filename: resource.attributes?.fileName ?? '',
        mimeType: resource.mime ?? '',
        hash,
        size: resource.data?.size ?? 0,
        sourceURL: resource.attributes?.sourceURL ?? null,
      },
    };
    const copy = () => params.copyFile?.(trc, file);
    const isGone = (error: unknown) => error instanceof FileRefusal && error.status === 404;
    try {
      // Try a 404 twice: somebody else may have answered, such as the login page of a hotel.
      await copy()?.catch((error) => (isGone(error) ? copy() : Promise.reject(error)));
    } catch (error) {
      if (!isGone(error) && !isRefusal(error)) throw error;
      logger.warn('The copy of a note goes without one of its files', toError(error));
      if (isFull(toError(error))) await params.copyLater?.(trc, file, attachmentID, to.ownerID);
    }
  }
}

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
  await graphStorage.transact(trc, 'fetchAndCacheNoteContentData', async (tx) => {
    const ids = await accountIDs(trc, tx);
    const settings = { localSettings, offlineContentStrategy };
    const params = await makeConverterParams({ trc, graphTransaction: tx, ...ids, ...settings });
    await NoteConverter.convertFromService(trc, params, syncContext, note, { skipShares: true });
  });
  return note.content ?? null;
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
  const known = firstStashEntry(user.outputs.defaultNotebook)?.dstID;
  if (known && known !== refused) return known;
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
    return known && !(error instanceof AuthError) ? known : own;
  }
}

async function ownerOfNotebook(trc: Trace, params: ConverterParams, id: string): Promise<number | null> {
  const notebook = await params.graphTransaction.getNode(trc, null, { id, type: CoreEntityTypes.Notebook });
  return notebook && (await connectForNode(trc, params, notebook)).auth.userID;
}

function missingOnService(error: Error): { what: string; key: string } | null {
  if (!(error instanceof ServiceError) || error.errorType !== 'QDRSNotFoundException') return null;
  return { what: error.errorKey, key: /(?:^| )key=(\S+)/.exec(error.message)?.[1] ?? '' };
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
      // In another account the note would get another id. A copy isn't worth that, since its original is still there.
      if (fields.sourceNoteID && (await ownerOfNotebook(trc, params, notebookID)) !== op.id[2]) return null;
      return { ...op, remoteFields: { ...fields, notebookID, workspaceID: null } };
    }
    // Another device has deleted the tag, so create the note without it.
    const tagIDs = (fields.tagIDs ?? []) as readonly string[];
    if (missing?.what === 'Tag.guid' && tagIDs.includes(missing.key))
      return { ...op, remoteFields: { ...fields, tagIDs: tagIDs.filter((id) => id !== missing.key) } };
  }
  if (op.changeType === 'Blob:REPLACE' && missing?.what === 'Note.guid') {
    // The next run of the change finds that the note is gone, and saves the text elsewhere.
    const node = await storedNote(trc, params, op.nodeRef.id);
    for (const context of node.syncContexts) await params.graphTransaction.deleteNode(trc, context, node);
    throw new ErrorWithCleanup(new RetryError('The note was deleted', 0));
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
  const { noteStore, token } = await connect(trc, params, syncContext);
  const readAgain = async (guid: string): Promise<void> => {
    const note = await readOutcome(
      noteStore.getNoteWithResultSpec(trc, token, guid, { includeSharedNotes: true }),
    );
    if (note) await NoteConverter.convertFromService(trc, params, syncContext, note);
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
        ...(user && { ccAddresses: [user.NodeFields.email as string] }),
        subject: subject ?? null,
        message: message ?? null,
      });
      return null;
    }
    case 'NoteInvite': {
      const request = given as unknown as ShareRequest & { emails?: string[]; profileIDs?: string[] };
      const node = await storedNote(trc, params, request.note);
      const metadata = await params.graphTransaction.getSyncContextMetadata(trc, null, syncContext);
      const { contacts: recipients } = await contactsOf(trc, params, request);
      await shareNoteWithMessage(trc, params, syncContext, metadata, request, node.label, recipients, false);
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
      throw new Error(`Unknown customToService command for Note ${command}`);
  }
}
