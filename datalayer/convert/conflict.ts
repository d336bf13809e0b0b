/** Finds the other text when two were written over the same one, and sees to it that a copy keeps it. */
import { LogLevel, logger } from '../../core/logger';
import { md5 } from '../../core/md5';
import { sleep } from '../../core/promises';
import { recordEvent } from '../../core/telemetry';
import type { Trace } from '../../core/trace';
import { seededNoteID } from '../../protocol/ids';
import type { TNote, TResource } from '../../protocol/service';
import { extractResourceHashDiff, extractResourceHashes, taskGroupsIn } from '../../qdml';
import type { AuthData } from '../contracts/auth';
import { PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { NodeRecord } from '../contracts/graph';
import { PrecedingChange } from '../engine/mutations/outcomes';
import { getOwnNotebook, readerOver } from '../model/containers';
import { conflictSeed } from '../model/mutators/conflict';
import { NoteConflictLogger } from '../model/noteConflictLogger';
import {
  type Connection,
  connectAsUser,
  connectForNode,
  generateResourceUrl,
  SHARED_NOTE_CONTEXT_REGEX,
} from './contexts';
import { NoteConverter, parentNotebookGuid, sendNoteUpdate, storedNote } from './note';
import { noteNodeFromService } from './noteFromService';
import { paramsOf } from './returns';
import {
  chunksAhead,
  convertHashFromService,
  hashDiffToResourceUpdate,
  isGuidConflict,
  isRefusal,
} from './shared';
import type { ConverterParams } from './types';

/** How long a text waits for the list of new copies. */
const PATIENCE_MS = 2000;

/** An account in which a copy may be: the one of the note, or the user's own. */
interface Place {
  syncContext: string;
  auth: AuthData;
  ownerID: number;
}
async function placesOfCopies(trc: Trace, params: ConverterParams, note: NodeRecord): Promise<Place[]> {
  const { auth, syncContext } = await connectForNode(trc, params, note);
  const metadata = await params.graphTransaction.getSyncContextMetadata(trc, null, syncContext);
  const beside = { syncContext, auth, ownerID: metadata?.userID ?? params.personalUserId };
  if (syncContext === PERSONAL_USER_CONTEXT) return [beside];
  const { auth: own } = connectAsUser(params);
  return [beside, { syncContext: PERSONAL_USER_CONTEXT, auth: own, ownerID: params.personalUserId }];
}

/** Null if the note isn't there, or may not be read. */
export async function noteAt(
  trc: Trace,
  params: ConverterParams,
  { auth }: { auth: AuthData },
  id: string,
  includeContent = false,
): Promise<TNote | null> {
  try {
    const noteStore = params.thriftComm!.getNoteStore(auth.urls.noteStoreUrl);
    return await noteStore.getNoteWithResultSpec(trc, auth.token, id, {
      includeContent,
      includeSharedNotes: true,
    });
  } catch (error) {
    if (isRefusal(error)) return null;
    throw error;
  }
}

/** The copies of a note, made on any device, that haven't been downloaded yet. */
async function copiesAhead(
  trc: Trace,
  params: ConverterParams,
  note: NodeRecord,
  { syncContext }: Place,
  chunks = Number.POSITIVE_INFINITY,
): Promise<string[]> {
  const ids: string[] = [];
  const filter = { includeNotes: true, includeNoteAttributes: true };
  let read = 0;
  for await (const { notes } of chunksAhead(trc, params, syncContext, filter)) {
    for (const { guid, attributes } of notes ?? [])
      if (guid && attributes?.conflictSourceNoteGuid === note.id) ids.push(guid);
    if (++read >= chunks) break;
  }
  return ids;
}
/**
 * Those that colleagues have made, as far as one quick call tells. A text can't wait for more: while notes are coming down,
 * its change begins anew with each of them. Whoever misses one only gets another copy.
 */
async function colleaguesCopies(
  trc: Trace,
  params: ConverterParams,
  note: NodeRecord,
  place: Place,
): Promise<string[]> {
  // In the user's own account, all devices choose the same ids.
  if (place.syncContext === PERSONAL_USER_CONTEXT) return [];
  try {
    const late = sleep(PATIENCE_MS).then(() => []);
    return await Promise.race([copiesAhead(trc, params, note, place, 1), late]);
  } catch (error) {
    logger.info(`New copies of note ${note.id} can't be listed`, error);
    return [];
  }
}

/** Whether a copy was neither moved nor shared, and has all files and tasks that the new text shows. */
function canGoOnInCopy(
  copy: TNote,
  { home, content }: { home: string | null | undefined; content: string },
): boolean {
  // Somebody has moved it to where others may read it, or has shared it.
  if (copy.notebookGuid !== home) return false;
  if (copy.sharedNotes?.length || copy.attributes?.shareDate) return false;
  const files = new Set(copy.resources?.map(({ data }) => convertHashFromService(data?.bodyHash)));
  const groups = taskGroupsIn(copy.content ?? '');
  return (
    [...extractResourceHashes(content)].every((file) => files.has(file)) &&
    taskGroupsIn(content).every((group) => groups.includes(group))
  );
}

/**
 * If another user has overwritten the text on which the new one is based, there may be a copy with that text. Then the new
 * text goes into the copy, so that two people who write by turns end up with two notes, and not with more and more. If there
 * is no such copy, it returns null; if that has been changed, moved or shared since, lacks a file or tasks that the new text
 * shows, or may not be written, "closed".
 */
export async function goOnInCopy(
  trc: Trace,
  params: ConverterParams,
  note: NodeRecord,
  before: string,
  { content, hash, updated }: { content: string; hash: string; updated: number },
): Promise<'done' | 'closed' | null> {
  const tx = params.graphTransaction;
  let isClosed = false;
  const known = await tx.queryGraph(trc, null, note.type, 'NoteConflictBackups', { sourceNote: note.id });
  const places = await placesOfCopies(trc, params, note);
  for (const place of places) {
    const made = [0, 1].map((number) => seededNoteID(conflictSeed(note.id, before, number), place.ownerID));
    const ahead = await colleaguesCopies(trc, params, note, place);
    for (const id of new Set([...known.map((copy) => copy.id), ...made, ...ahead])) {
      const copy = await noteAt(trc, params, place, id, true);
      isClosed ||= copy !== null && made.includes(id);
      const present = convertHashFromService(copy?.contentHash);
      if (!copy || copy.deleted || present !== before) continue;
      isClosed = true;
      const home =
        place === places[0]
          ? await parentNotebookGuid(trc, params, note)
          : (await getOwnNotebook(trc, readerOver(tx)))?.id;
      if (!canGoOnInCopy(copy, { home, content })) continue;
      const text = copy.content ?? '';
      await NoteConverter.convertFromService(trc, params, place.syncContext, copy, { skipShares: true });
      const options = hashDiffToResourceUpdate(extractResourceHashDiff(extractResourceHashes(text), content));
      // Synchronization may know of a newer text by now, which this one mustn't replace.
      const read = { ...(await storedNote(trc, params, id)), version: copy.updateSequenceNum ?? 0 };
      try {
        await sendNoteUpdate(trc, params, read, { content, updated }, options);
        NoteConflictLogger.logEvent(note.id, 'went_on_in_copy', { copy: id, hash });
        return 'done';
      } catch (error) {
        if (!isRefusal(error)) throw error;
      }
    }
  }
  return isClosed ? 'closed' : null;
}

/**
 * Returns once a copy has the text that the service has of this note. While none has, it throws the change that makes
 * one. `made` has the seeds of the copies that were already made for the text that is waiting.
 */
export async function needCopy(
  trc: Trace,
  params: ConverterParams,
  note: NodeRecord,
  made: readonly string[],
): Promise<void> {
  const places = await placesOfCopies(trc, params, note);
  const { noteStore, token } = await connectForNode(trc, params, note);
  const source = await noteStore.getNoteWithResultSpec(trc, token, note.id, { includeContent: true });
  const textHash = convertHashFromService(source.contentHash) ?? '';
  for (let number = 0; ; number++) {
    const seed = conflictSeed(note.id, textHash, number);
    let copy: TNote | null = null;
    for (const place of places) copy ??= await noteAt(trc, params, place, seededNoteID(seed, place.ownerID));
    // The service may store a text slightly differently. Then the copy still has the time of its original.
    const hasText =
      copy?.updated === source.updated || convertHashFromService(copy?.contentHash) === textHash;
    if (copy && !copy.deleted && hasText) return keepBeside(trc, params, note, source);
    // This copy has been changed, thrown away or deleted for good.
    if (copy || made.includes(seed)) continue;
    NoteConflictLogger.dumpEventsForKey(LogLevel.WARN, note.id);
    recordEvent({ category: 'note', action: 'merge_conflict', noteID: note.id });
    const change = await copyOf(trc, params, note, source, { textHash, number });
    throw new PrecedingChange('noteKeepCopy', change, { copies: [...made, seed] });
  }
}

/**
 * A copy of a singly shared note lies in the guest's own account. The others who have the note must find their text as
 * well, so another copy lies beside it, where the guest can't see it.
 */
async function keepBeside(
  trc: Trace,
  params: ConverterParams,
  note: NodeRecord,
  { title, content, contentHash, notebookGuid, updateSequenceNum }: TNote,
): Promise<void> {
  const { syncContext } = await connectForNode(trc, params, note);
  if (!SHARED_NOTE_CONTEXT_REGEX.test(syncContext)) return;
  const attributes = { conflictSourceNoteGuid: note.id };
  for (let number = 0; ; number++) {
    const seed = md5(conflictSeed(note.id, convertHashFromService(contentHash) ?? '', number));
    // The text that waits for this may overwrite several others, one after the other.
    const thriftComm = params.thriftComm!.forChange(`${seed} ${updateSequenceNum}`);
    const { noteStore, token } = await connectForNode(trc, { ...params, thriftComm }, note);
    try {
      await noteStore.createNote(trc, token, { seed, title, content, notebookGuid, attributes });
      return;
    } catch (error) {
      // The owner has gone on writing in that copy, or has thrown it away.
      if (isGuidConflict(error, 'Note')) continue;
      if (!isRefusal(error)) throw error;
      logger.warn(`No copy can lie beside note ${note.id}`, error);
      return;
    }
  }
}

/** What the app has noted about a file, such as that it is a drawing. */
async function applicationDataOf(
  trc: Trace,
  { noteStore, token }: Connection,
  { guid, attributes }: TResource,
): Promise<Record<string, string>> {
  if (!guid || !attributes?.applicationData) return {};
  try {
    return await noteStore.getResourceApplicationData(trc, token, guid);
  } catch (error) {
    if (!isRefusal(error)) throw error;
    logger.warn(`The copy of file ${guid} goes without its data`, error);
    return {};
  }
}

async function copyOf(
  trc: Trace,
  params: ConverterParams,
  note: NodeRecord,
  source: TNote,
  name: { textHash: string; number: number },
): Promise<Record<string, unknown>> {
  const connection = await connectForNode(trc, params, note);
  const { syncContext } = connection;
  const metadata = await params.graphTransaction.getSyncContextMetadata(trc, null, syncContext);
  const noteContent = source.content ?? '';
  const shown = extractResourceHashes(noteContent);
  const noteFiles: unknown[] = [];
  for (const resource of source.resources ?? []) {
    const { guid, data, mime, attributes: about } = resource;
    const hash = convertHashFromService(data?.bodyHash);
    if (!hash || !shown.has(hash) || !metadata) continue;
    const remoteUrl = generateResourceUrl(metadata, 'res', guid ?? '');
    noteFiles.push({
      filename: about?.fileName ?? '',
      mime: mime ?? '',
      hash,
      size: data?.size ?? 0,
      sourceURL: about?.sourceURL ?? null,
      source: { parentID: note.id, hash, remoteUrl },
      applicationData: await applicationDataOf(trc, connection, resource),
    });
  }
  const present = await noteNodeFromService(trc, params, syncContext, source, false);
  const taskGroups = taskGroupsIn(noteContent);
  return { ...paramsOf(present), ...name, note: note.id, noteContent, noteFiles, taskGroups };
}

/** The copies of a note, made on any device, that show a file and lack it. */
export async function copiesWithoutFile(
  trc: Trace,
  params: ConverterParams,
  note: NodeRecord,
  hash: string,
): Promise<{ noteID: string; place: Place }[]> {
  const tx = params.graphTransaction;
  const known = await tx.queryGraph(trc, null, note.type, 'NoteConflictBackups', { sourceNote: note.id });
  const lacking: { noteID: string; place: Place }[] = [];
  for (const place of await placesOfCopies(trc, params, note)) {
    const ahead = await copiesAhead(trc, params, note, place);
    for (const noteID of new Set([...known.map((copy) => copy.id), ...ahead])) {
      const copy = await noteAt(trc, params, place, noteID, true);
      const has = copy?.resources?.some(({ data }) => convertHashFromService(data?.bodyHash) === hash);
      if (copy && !has && extractResourceHashes(copy.content ?? '').has(hash))
        lacking.push({ noteID, place });
    }
  }
  return lacking;
}
