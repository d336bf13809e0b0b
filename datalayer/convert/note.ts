/** Sends what is done with notes to the service. */
import {
  ConflictError,
  InternalError,
  NotFoundError,
  RetryError,
  ServiceError,
  toError,
} from '../../core/errors';
import { NullUserID } from '../../core/ids';
import { deepUpdateImmutable, setEquals } from '../../core/immutable';
import { logger } from '../../core/logger';
import { md5 } from '../../core/md5';
import { chunkArray } from '../../core/promises';
import { firstStashEntry } from '../../core/stash';
import { type Trace, traceAsync, traceTestCounts } from '../../core/trace';
import { attributesFromGraph } from '../../protocol/noteAttributes';
import {
  mend,
  Note as NoteStruct,
  QDRS_EXPUNGE_NOTES_MAX,
  QDRS_NOTE_TITLE_QUALITY_UNTITLED,
  QDRSErrorCode,
  type TNote,
  type TNoteAttributes,
  type TUpdateNoteOptions,
  UNSEEN_CHANGE,
} from '../../protocol/service';
import { DEFAULT_NOTE_CONTENT } from '../../qdml';
import type { AuthData } from '../contracts/auth';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { EdgeEntry, GraphTransaction, NodeChange, NodeRecord } from '../contracts/graph';
import type { ThriftComm } from '../contracts/stores';
import { isDenied, outcomeOf } from '../engine/mutations/outcomes';
import { contentOf } from '../model/blobs';
import { getNoteParentID } from '../model/containers';
import { NoteConflictLogger } from '../model/noteConflictLogger';
import { updateBlobToGraph } from './blobs';
import { type Connection, connect, connectForNode } from './contexts';
import { getEdgeConnection } from './edges';
import { ErrorWithCleanup } from './errorWithCleanup';
import { addPastText, convertFromService, EDIT_COUNTER, type NoteOptions } from './noteFromService';
import { SPACE_TO_BACKING } from './params';
import { holdIfLost, settleFirst, settleIfLost } from './returns';
import { chunksAhead, convertHashFromService, isGone, isGoneSince, isRefusal, syncedUpTo } from './shared';
import type { ConverterParams, NodeConverter, PortEdgeChanges } from './types';

const noteRef = (id: string) => ({ id, type: CoreEntityTypes.Note });
/** The hidden notebook behind a space. */
async function backingNotebook(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  workspaceID: string,
): Promise<string> {
  const guid = await graphTransaction.getSyncState<string>(trc, null, [...SPACE_TO_BACKING, workspaceID]);
  if (!guid) throw new NotFoundError(workspaceID, 'workspace to backing nb mapping not found');
  return guid;
}
export async function parentNotebookGuid(
  trc: Trace,
  params: ConverterParams,
  node: NodeRecord,
): Promise<string | null> {
  const parent = firstStashEntry(node.inputs.parent);
  if (!parent) return null;
  return parent.srcType === CoreEntityTypes.Workspace
    ? backingNotebook(trc, params, parent.srcID)
    : parent.srcID;
}
export async function storedNote(trc: Trace, params: ConverterParams, id: string) {
  const node = await params.graphTransaction.getNode(trc, null, noteRef(id));
  if (!node) throw new NotFoundError(id, `Missing note ${id} from local graph storage`);
  return node;
}
const tagGuids = (node: NodeRecord): string[] =>
  Object.values(node.outputs.tags ?? {}).map(({ dstID }) => dstID);

export type NoteUpdate = Omit<TNote, 'attributes'> & { attributes?: TNoteAttributes };

/** Takes over what the service has now of a note, unasked by synchronization. */
export async function takePresent(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  present: TNote,
  options?: NoteOptions,
  /** What the service is known to have at most of this note. */
  most?: number,
): Promise<void> {
  const { noteStore, token } = await connect(trc, params, syncContext);
  const { runs } = await noteStore.getSyncState(trc, token);
  await holdIfLost(trc, params.graphTransaction, syncContext, noteRef(present.guid ?? ''), runs, most);
  await convertFromService(trc, params, syncContext, present, options);
}

/**
 * Call it when the service doesn't have a note. If it has lost that, the note is sent again first. Otherwise it was deleted for
 * good: the next run of the change finds that it is gone, and takes its contents elsewhere.
 */
export async function endWithMissing(
  trc: Trace,
  tx: GraphTransaction,
  connection: Parameters<typeof settleIfLost>[2],
  note: NodeRecord,
): Promise<never> {
  await settleIfLost(trc, tx, connection, note);
  for (const context of note.syncContexts) await tx.deleteNode(trc, context, note);
  throw new ErrorWithCleanup(new RetryError('The note was deleted', 0));
}

/**
 * The service's answer to an earlier try of the same change, if that has arrived. This writes nothing, since no note has that
 * version: the service can only repeat an answer that it has given.
 */
export async function earlierAnswer(
  trc: Trace,
  { token, utilityStore }: Pick<Connection, 'token' | 'utilityStore'>,
  { content: _, ...record }: TNote,
) {
  const answer = await utilityStore.updateNoteIfUsnMatches(
    trc,
    token,
    { ...record, updateSequenceNum: 0 },
    {},
  );
  return answer.updated ? answer : null;
}

/** Sends a change of a note. The service accepts it only if it still has the note as it is known here. */
export async function sendNoteUpdate(
  trc: Trace,
  params: ConverterParams,
  node: NodeRecord,
  given: NoteUpdate,
  options: TUpdateNoteOptions | null,
  editSequenceNumber?: number | null,
): Promise<void> {
  const tx = params.graphTransaction;
  const update = { ...given };
  if ('notebookGuid' in update && update.notebookGuid === (await parentNotebookGuid(trc, params, node)))
    delete update.notebookGuid;
  if (update.tagGuids && setEquals(new Set(update.tagGuids), new Set(tagGuids(node)))) delete update.tagGuids;
  if (Object.keys(update).length === 0) {
    if (editSequenceNumber != null)
      await tx.setNodeCachedField(trc, node, EDIT_COUNTER, editSequenceNumber, {});
    return;
  }
  await settleFirst(trc, tx, node.id);
  const { syncContext, token, utilityStore, noteStore } = await connectForNode(trc, params, node);
  const reqUsn = node.version;
  const record: TNote = {
    // A change without new words keeps the date, but for a millisecond: after a return to a backup, devices tell by this time
    // which of them has the later state.
    ...(update.content == null && { updated: Number(node.NodeFields.updated) + 1 }),
    ...update,
    guid: node.id,
    // The service has no version with a fraction. Such a note has to be read again first.
    updateSequenceNum: Number.isInteger(reqUsn) ? reqUsn : 0,
    title: update.title ?? node.label,
  };
  const answer = await utilityStore
    .updateNoteIfUsnMatches(trc, token, record, options ?? {})
    .catch(async (error) => {
      // It may also lack the notebook or a tag.
      if (isGone(error) && error.errorKey === 'Note.guid')
        await settleIfLost(trc, tx, { noteStore, token, syncContext }, node);
      // If an earlier try has arrived, the change is there whatever the service says now, for example that the account is full.
      // `isRepeated` doesn't tell: the host repeats calls that get no answer, and browsers those whose connection breaks.
      const earlier = isRefusal(error) && (await earlierAnswer(trc, { token, utilityStore }, record));
      if (earlier) return earlier;
      throw error;
    });
  traceTestCounts(trc, {
    'NoteConverter.updateNote': 1,
    'NoteConverter.updateNote.success': answer.updated ? 1 : 0,
  });
  const { note } = answer;
  const resHash = note && convertHashFromService(note.contentHash);
  if (!answer.updated) {
    if (note) {
      const spec = { includeContent: true, includeSharedNotes: true };
      const present = await noteStore.getNoteWithResultSpec(trc, token, node.id, spec);
      const presentUsn = note.updateSequenceNum ?? 0;
      // Numbers only rise, unless the service has lost something.
      await takePresent(
        trc,
        params,
        syncContext,
        present,
        {},
        presentUsn < reqUsn ? presentUsn - 1 : undefined,
      );
      await settleFirst(trc, tx, node.id);
    }
    const event = { noteInResponse: Boolean(note), reqUsn, resUsn: note?.updateSequenceNum, resHash };
    NoteConflictLogger.logEvent(node.id, 'usn_mismatch', event);
    throw new ConflictError(node.id, CoreEntityTypes.Note, note ? 'NotePresent' : 'NoteAbsent');
  }
  if (!note) {
    NoteConflictLogger.logEvent(node.id, 'no_note_resp', { reqUsn });
    return;
  }
  NoteConflictLogger.logEvent(node.id, 'note_upsynced', { reqUsn, resUsn: note.updateSequenceNum, resHash });
  // The answer may be that of an earlier try, and the text may have changed since.
  if (typeof update.content === 'string' && (note.updateSequenceNum ?? 0) >= node.version) {
    const text = note.content ?? update.content;
    // An earlier try may also have sent another text.
    const isSame = !params.isRepeated || md5(text) === resHash;
    const data = {
      bodyHash: note.contentHash,
      size: note.contentLength ?? null,
      ...(isSame && { body: text }),
    };
    await addPastText(trc, tx, node, contentOf(node).hash);
    await updateBlobToGraph(trc, tx, data, node, 'content', syncContext);
  }
  await convertFromService(trc, params, syncContext, note, {
    skipShares: true,
    editSequenceNumber: editSequenceNumber ?? null,
  });
}

const numberOfProfile = (entry: EdgeEntry | null): number | null =>
  entry ? Number(entry.dstID.slice('Profile:USR:'.length)) || null : null;

/** Fills in all attributes: the service clears those that are missing. */
export function fillNoteAttributes(
  record: NoteUpdate,
  changes: unknown,
  isUntitled: boolean,
  creatorID: number,
  node: NodeRecord | null,
): void {
  const source = (node ? deepUpdateImmutable(node.NodeFields.Attributes, changes) : changes) as {
    Editor?: object;
  };
  record.attributes = {
    ...attributesFromGraph(source),
    noteTitleQuality: isUntitled ? QDRS_NOTE_TITLE_QUALITY_UNTITLED : null,
    conflictSourceNoteGuid: firstStashEntry(node?.inputs.sourceNote)?.srcID ?? null,
    ...(source.Editor && {
      // Editing a note doesn't change its creator.
      creatorId: numberOfProfile(firstStashEntry(node?.outputs.creator)) ?? creatorID,
      lastEditorId: numberOfProfile(firstStashEntry(node?.outputs.lastEditor)),
    }),
  };
}

/**
 * Creates a note, or returns it if an earlier try has created it and only the answer got lost. Then the note is there
 * whatever the service says now, for example that the account is full.
 */
export async function createOrGetNote(
  trc: Trace,
  thriftComm: ThriftComm,
  auth: AuthData,
  note: TNote,
  noteID: string,
): Promise<TNote> {
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  try {
    const made = await noteStore.createNote(trc, auth.token, note);
    NoteConflictLogger.logEvent(noteID, 'note_created', {
      respHash: convertHashFromService(made.contentHash),
    });
    return { ...made, content: note.content ?? null };
  } catch (error) {
    if (outcomeOf(toError(error)) !== 'refused') throw error;
    return noteStore.getNote(trc, auth.token, noteID, true, true, false, false).catch((failure) => {
      throw outcomeOf(toError(failure)) === 'refused' ? error : failure;
    });
  }
}
export async function fetchNoteApplicationData(
  trc: Trace,
  params: ConverterParams,
  id: string | null | undefined,
): Promise<ReadonlyMap<string, string> | Record<string, string> | undefined> {
  const node = id ? await params.graphTransaction.getNode(trc, null, noteRef(id)) : null;
  if (!node) return undefined;
  try {
    const { noteStore, token } = await connectForNode(trc, params, node);
    return (await noteStore.getNoteApplicationData(trc, token, node.id)).fullMap ?? undefined;
  } catch (error) {
    // Wait for errors that may pass: the original may be deleted once it is copied.
    if (error instanceof RetryError) throw error;
    logger.warn('Could not read the application data of a note', error);
    return undefined;
  }
}

interface CreationFields {
  notebookID?: string | null;
  workspaceID?: string | null;
  tagIDs?: readonly string[];
  attachmentHashes?: readonly string[];
  applicationData?: Record<string, string> | null;
  sourceNoteID?: string | null;
  conflictSourceID?: string;
  /** Only copies that keep a text before another one overwrites it have this. */
  isLastPlace?: boolean;
}
async function createOnService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  node: NodeRecord,
  seed: string,
  remoteFields: Record<string, unknown>,
  blobs: Record<string, Record<string, unknown>>,
): Promise<boolean> {
  const { auth, noteStore, token } = await connect(trc, params, syncContext);
  const {
    notebookID,
    workspaceID,
    tagIDs,
    attachmentHashes,
    applicationData,
    sourceNoteID,
    conflictSourceID,
    isLastPlace,
  } = remoteFields as CreationFields;
  const { deleted, created, updated, isUntitled, Attributes } = node.NodeFields;
  const record: NoteUpdate = {
    seed,
    title: node.label || 'Untitled',
    content: (blobs.content?.content as string | undefined) || DEFAULT_NOTE_CONTENT,
    active: !deleted,
    created: created as number,
    updated: updated as number,
  };
  fillNoteAttributes(record, Attributes, Boolean(isUntitled), auth.userID, null);
  if (conflictSourceID) record.attributes!.conflictSourceNoteGuid = conflictSourceID;
  if (notebookID) record.notebookGuid = notebookID;
  else if (workspaceID) record.notebookGuid = await backingNotebook(trc, params, workspaceID);
  if (tagIDs?.length) record.tagGuids = [...tagIDs];
  // Other programs and web pages give addresses, names and dates that the service would refuse the whole note for.
  mend({ struct: NoteStruct }, record);
  let made = await createOrGetNote(trc, params.thriftComm!, auth, record, node.id);
  // Guests choose the ids of what they make here, so these words go into the next heir. Only the copy of a text is for everybody.
  const { creatorId } = made.attributes ?? {};
  const isOfGuest = syncContext === PERSONAL_USER_CONTEXT && creatorId && creatorId !== auth.userID;
  if (isOfGuest && isLastPlace === undefined)
    throw new ServiceError('DATA_CONFLICT', 'Note.guid', 'A guest has made it', QDRSErrorCode.DATA_CONFLICT);
  const fate = params.fates?.of(node.id) ?? {};
  if (made.content === record.content) fate.hasText = true;
  if (made.guid !== node.id)
    throw new InternalError(`Service generated a different guid than Vellora: ${node.id} vs ${made.guid}`);
  if (await isGoneSince(trc, params, syncContext, node, made.updateSequenceNum)) {
    // The first download may still have to bring it.
    const present = await noteStore
      .getNoteWithResultSpec(trc, token, node.id, { includeContent: true })
      .catch((error) => (isGone(error) ? null : Promise.reject(error)));
    if (!present) return true;
    fate.isGone = false;
    made = present;
  }
  await convertFromService(trc, params, syncContext, made);
  if (attachmentHashes?.length) {
    const options = {
      activateResourcesWithBodyHashes: [...attachmentHashes],
      deactivateResourcesWithBodyHashes: [],
    };
    const stored = await storedNote(trc, params, node.id);
    const { updated } = stored.NodeFields;
    await sendNoteUpdate(trc, params, stored, { updated }, options, 0);
  }
  // An earlier try may have created it, and it may have been moved or tagged since. The answer to any of these calls
  // may be the first to tell that.
  const stored = await storedNote(trc, params, node.id);
  const isMoved =
    record.notebookGuid && record.notebookGuid !== (await parentNotebookGuid(trc, params, stored));
  if (isMoved || !setEquals(new Set(tagGuids(stored)), new Set(tagIDs))) fate.isDiverted = true;
  const entries = applicationData ?? (await fetchNoteApplicationData(trc, params, sourceNoteID));
  for (const [key, value] of entries instanceof Map ? entries : Object.entries(entries ?? {})) {
    // The service must count each entry as a change of its own.
    const thriftComm = params.thriftComm!.forChange(`${seed} ${key}`);
    const own = await connect(trc, { ...params, thriftComm }, syncContext);
    await own.noteStore.setNoteApplicationDataEntry(trc, token, node.id, key, value);
  }
  return true;
}

async function contextUserID(trc: Trace, params: ConverterParams, syncContext: string): Promise<number> {
  const metadata = await params.graphTransaction.getSyncContextMetadata(trc, null, syncContext);
  return metadata?.userID ?? NullUserID;
}

async function updateToService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  id: string,
  { label, NodeFields = {} }: NodeChange,
): Promise<boolean> {
  const node = await storedNote(trc, params, id);
  const update: NoteUpdate = {};
  if (label !== undefined) update.title = label;
  // Notes in the trash can't be renamed, so another device has put the note there without knowing this title.
  if (label !== undefined && node.NodeFields.deleted) update.active = true;
  if ('deleted' in NodeFields) update.active = !NodeFields.deleted;
  if ('created' in NodeFields) update.created = NodeFields.created as number;
  if ('updated' in NodeFields) update.updated = NodeFields.updated as number;
  const wasUntitled = Boolean(node.NodeFields.isUntitled);
  const isUntitled = 'isUntitled' in NodeFields ? Boolean(NodeFields.isUntitled) : wasUntitled;
  // Sending attributes clears those that only newer versions of the app know.
  if ('Attributes' in NodeFields || isUntitled !== wasUntitled) {
    const creator = await contextUserID(trc, params, syncContext);
    fillNoteAttributes(update, NodeFields.Attributes ?? {}, isUntitled, creator, node);
  }
  if (Object.keys(update).length === 0) return true;
  try {
    await sendNoteUpdate(trc, params, node, update, null);
  } catch (error) {
    // If another user was writing while the note was thrown away here, it stays: its new text hasn't been read.
    const isTrashing = update.active === false && error instanceof ConflictError;
    const present = isTrashing ? await params.graphTransaction.getNode(trc, null, node) : null;
    if (!present || contentOf(present).hash === contentOf(node).hash) throw error;
  }
  return true;
}

/**
 * Finds notes whose present text isn't known on this device, or that others have taken out of the trash. Ask for them
 * before deleting anything for good, and tell the service up to which `updateCount` they were asked for, since others may
 * be writing at this moment.
 */
export async function unseenNotes(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  isMeant: (note: TNote) => boolean,
): Promise<{ notes: TNote[]; updateCount: number }> {
  const notes: TNote[] = [];
  let updateCount = await syncedUpTo(trc, params, syncContext);
  for await (const chunk of chunksAhead(trc, params, syncContext, { includeNotes: true })) {
    for (const note of chunk.notes ?? []) {
      if (!isMeant(note)) continue;
      const stored = await params.graphTransaction.getNode(trc, null, noteRef(note.guid ?? ''));
      const isRestored = Boolean(stored?.NodeFields.deleted) && !note.deleted;
      const isSame = stored && contentOf(stored).hash === convertHashFromService(note.contentHash);
      if (!isSame || isRestored) notes.push(note);
    }
    updateCount = Math.max(updateCount, chunk.chunkHighUSN ?? 0);
  }
  return { notes, updateCount };
}
/**
 * Deletes notes for good, unless they have changed since the user looked, here or at the service. Then another try looks
 * at them again.
 */
export async function expungeUnchanged(
  { isOutdated }: ConverterParams,
  notes: readonly string[],
  expunge: () => Promise<unknown>,
): Promise<void> {
  const isUnseen = (error: unknown) => error instanceof ServiceError && error.errorKey === UNSEEN_CHANGE;
  const isRefused =
    (await isOutdated?.(notes.map(noteRef))) ||
    (await expunge().then(
      () => false,
      (error) => isUnseen(error) || Promise.reject(error),
    ));
  if (isRefused) throw new RetryError('A note was changed while it was being deleted', 0);
}

async function deleteFromService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  ids: readonly string[],
): Promise<boolean> {
  const { noteStore, token } = await connect(trc, params, syncContext);
  const wanted = new Set(ids);
  const isMeant = ({ guid }: TNote) => wanted.has(guid ?? '');
  const { notes: kept, updateCount } = await unseenNotes(trc, params, syncContext, isMeant);
  for (const note of kept) {
    wanted.delete(note.guid ?? '');
    await takePresent(trc, params, syncContext, note, { skipShares: true });
  }
  const expunge = (guids: string[]) =>
    expungeUnchanged(params, guids, () => noteStore.expungeNotes(trc, token, guids, updateCount));
  let areAllGone = kept.length === 0;
  for (const chunk of chunkArray([...wanted], QDRS_EXPUNGE_NOTES_MAX)) {
    const error = await expunge(chunk).then(() => null, toError);
    if (!error) continue;
    if (!isDenied(error) || chunk.length === 1) throw error;
    // The user has lost the right to some of them meanwhile, which keeps none of the others.
    for (const guid of chunk)
      await expunge([guid]).catch((failure) => {
        if (!isDenied(toError(failure))) throw failure;
        areAllGone = false;
        wanted.delete(guid);
      });
  }
  if (areAllGone) return false;
  for (const id of wanted) await params.graphTransaction.deleteNode(trc, syncContext, noteRef(id));
  return true;
}

async function applyEdgeChangesToService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  id: string,
  changes: Record<string, PortEdgeChanges>,
): Promise<boolean> {
  const node = await storedNote(trc, params, id);
  const update: NoteUpdate = {};
  const tags = changes['outputs:tags'];
  if (tags) {
    let guids = tagGuids(node);
    for (const gone of tags.deletes) guids = gone === null ? [] : guids.filter((guid) => guid !== gone);
    for (const made of tags.creates) {
      const other = getEdgeConnection(made, id);
      if (other?.type === CoreEntityTypes.Tag && !guids.includes(other.id)) guids.push(other.id);
    }
    update.tagGuids = guids;
  }
  let parent = changes['inputs:parent'];
  const from = parent?.deletes[0];
  // It was to leave this notebook only, and another device has put it elsewhere meanwhile.
  if (from && from !== getNoteParentID(node)) parent = undefined;
  if (parent?.deletes.length) update.notebookGuid = null;
  for (const made of parent?.creates ?? []) {
    const other = getEdgeConnection(made, id);
    if (other?.type === CoreEntityTypes.Notebook) update.notebookGuid = other.id;
    if (other?.type === CoreEntityTypes.Workspace)
      update.notebookGuid = await backingNotebook(trc, params, other.id);
  }
  if (changes['inputs:sourceNote']?.deletes.length && firstStashEntry(node.inputs.sourceNote)) {
    const creator = await contextUserID(trc, params, syncContext);
    fillNoteAttributes(update, {}, Boolean(node.NodeFields.isUntitled), creator, node);
    update.attributes!.conflictSourceNoteGuid = null;
  }
  await sendNoteUpdate(trc, params, node, update, null);
  return true;
}

const { Note } = CoreEntityTypes;
/** Commands are in `noteCommands.ts`, and what to do after a failure in `noteFailures.ts`. */
export const NoteConverter = {
  nodeType: Note,
  convertGuidFromService: (guid: string) => guid,
  convertGuidToService: (id: string) => id,
  convertFromService: traceAsync(Note, convertFromService),
  createOrGetNote,
  fetchNoteApplicationData,
  createOnService: traceAsync(Note, createOnService),
  deleteFromService: traceAsync(Note, deleteFromService),
  updateToService: traceAsync(Note, updateToService),
  applyEdgeChangesToService: traceAsync(Note, applyEdgeChangesToService),
} satisfies NodeConverter & Record<string, unknown>;
