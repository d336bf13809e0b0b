/** Sends a note's text to the service, and fetches it. */
import { AuthError } from '../../core/errors';
import type { Trace } from '../../core/trace';
import type { TNote } from '../../protocol/service';
import { extractResourceHashDiff, extractResourceHashes, joinTexts, type Ticks, tickAgain } from '../../qdml';
import type { AuthData } from '../contracts/auth';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphStorage, LocalSettings, NodeRecord } from '../contracts/graph';
import type { OfflineContentStrategy } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import { contentOf } from '../model/blobs';
import { NoteConflictLogger } from '../model/noteConflictLogger';
import { convertBlobFieldsFromService, fillBlobCache } from './blobs';
import { goOnInCopy, needCopy, noteAt } from './conflict';
import { connectForNode } from './contexts';
import { checkNotMoved } from './moved';
import {
  earlierAnswer,
  NoteConverter,
  type NoteUpdate,
  sendNoteUpdate,
  storedNote,
  takePresent,
} from './note';
import { addPastText, pastTexts } from './noteFromService';
import { makeConverterParams } from './params';
import { accountIDs } from './resource';
import { holdIfLost, settleFirst } from './returns';
import { convertHashFromService, hashDiffToResourceUpdate, isRefusal, textOf } from './shared';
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

export async function getNoteContent(trc: Trace, params: ConverterParams, node: NodeRecord): Promise<string> {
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
