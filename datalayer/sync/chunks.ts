/** Writes what the service sends into the graph, in slices that leave room for the user's queries. */
import { logger } from '../../core/logger';
import { allSettled, sleep } from '../../core/promises';
import { steadyNow } from '../../core/time';
import type { Trace } from '../../core/trace';
import { QDRS_SNIPPETS_NOTES_MAX, type TMessageSyncChunk, type TSyncChunk } from '../../protocol/service';
import { SNIPPET_LENGTH } from '../../qdml';
import type { AuthData } from '../contracts/auth';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphTransaction } from '../contracts/graph';
import type { ThriftComm } from '../contracts/stores';
import { EmptySyncState } from '../contracts/syncConstants';
import { forgetInvitation } from '../convert/invitation';
import { updateNodeTypeCount } from '../convert/limits';
import {
  getExpungedLinkedNotebooks,
  linkedNotebookSyncContext,
  processLinkedNotebooksForPartialNotebooks,
  SHARED_NOTEBOOKS,
} from '../convert/linked';
import { MessageConverter } from '../convert/message';
import { NoteConverter } from '../convert/note';
import { NotebookConverter } from '../convert/notebook';
import { addNewIdentity, addNewShare } from '../convert/people';
import { ResourceConverter } from '../convert/resource';
import { isOnlyAside, takeDeletion } from '../convert/returns';
import { SavedSearchConverter } from '../convert/savedSearch';
import { deleteLinkedNotebookContext } from '../convert/shareContexts';
import { ShortcutConverter } from '../convert/shortcut';
import { TagConverter } from '../convert/tag';
import { ThreadConverter } from '../convert/thread';
import type { ConverterParams, NodeConverter } from '../convert/types';
import { WorkspaceConverter } from '../convert/workspace';
import { contentOf } from '../model/blobs';
import { nextTurn } from './activity';
import { getConverterParamsFromSyncParams, getLocalSyncState } from './state';
import type { SyncParams } from './types';
import { orSkip } from './unreadable';

export interface ChunkTimeboxState {
  endTime: number;
  isFinished: boolean;
  expungedCompleted: number;
  updatedCompleted: number;
  /** Objects handled in this slice. The more there are, the longer the commit blocks the thread. */
  taken?: number;
}
/** The most objects that one transaction writes. */
const TRANSACTION_OBJECT_LIMIT = 150;
/** After this time queries get a turn, even in the middle of a slice. */
const WORK_AT_A_STRETCH_MS = 8;
const SLICE_PAUSE_MS = 5;

type Chunk = Omit<TSyncChunk, 'notes'> & { notes?: unknown[] | null };
/** Containers come before their contents. */
const SYNC_CHUNK_ENTITY_ORDER = [
  [WorkspaceConverter, 'expungedWorkspaces', 'workspaces'],
  [NotebookConverter, 'expungedNotebooks', 'notebooks'],
  [TagConverter, 'expungedTags', 'tags'],
  [SavedSearchConverter, 'expungedSearches', 'searches'],
  [NoteConverter, 'expungedNotes', 'notes'],
  [ResourceConverter, null, 'resources'],
] as const satisfies readonly (readonly [NodeConverter, keyof TSyncChunk | null, keyof TSyncChunk])[];

export const CHUNK_TYPES = SYNC_CHUNK_ENTITY_ORDER.map(([{ nodeType }]) => nodeType);

/** Every slice handles at least one object, or a slow device would make no progress. */
const isOver = (box: ChunkTimeboxState): boolean => {
  const taken = box.taken ?? 0;
  if (taken === 0 || (taken < TRANSACTION_OBJECT_LIMIT && steadyNow() < box.endTime)) return false;
  box.isFinished = true;
  return true;
};
const take = (box: ChunkTimeboxState | undefined, list: 'expungedCompleted' | 'updatedCompleted'): void => {
  if (!box) return;
  box[list]++;
  box.taken = (box.taken ?? 0) + 1;
};
let lastTurn = 0;
export async function giveWay(): Promise<void> {
  if (performance.now() - lastTurn < WORK_AT_A_STRETCH_MS) return;
  await nextTurn();
  lastTurn = performance.now();
}

export async function processSyncUpdates(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  converter: NodeConverter,
  expunged: readonly string[] | null | undefined,
  highUSN: number,
  updated: readonly unknown[] | null | undefined,
  box?: ChunkTimeboxState,
): Promise<void> {
  const tx = params.graphTransaction;
  if (box) box.expungedCompleted = box.updatedCompleted = 0;
  for (const guid of expunged ?? []) {
    if (box && isOver(box)) return;
    const ref = { id: converter.convertGuidFromService(guid), type: converter.nodeType };
    const node = await tx.getNode(trc, null, ref);
    // A node that is newer than the chunk has come back since.
    if (!node || node.version <= highUSN) await takeDeletion(trc, tx, syncContext, ref, node, highUSN);
    take(box, 'expungedCompleted');
    await giveWay();
  }
  for (const object of updated ?? []) {
    if (box && isOver(box)) return;
    await orSkip(trc, tx, { syncContext, type: converter.nodeType, object }, async () => {
      if (await isOnlyAside(trc, tx, object as { guid?: string; name?: string })) return;
      const isNew = await converter.convertFromService(trc, params, syncContext, object as never);
      if (isNew) await updateNodeTypeCount(trc, tx, syncContext, converter.nodeType, 1);
    });
    take(box, 'updatedCompleted');
    await giveWay();
  }
}

/**
 * Runs once for each chunk. Shared notebooks that the user hasn't joined yet are listed by name, and come and go with
 * the links to them.
 */
async function prepare(
  trc: Trace,
  params: SyncParams,
  converterParams: ConverterParams,
  chunk: Chunk,
): Promise<void> {
  const tx = converterParams.graphTransaction;
  if (chunk.preferences?.preferences) {
    const record = { ...chunk.preferences, userId: params.personalUserID };
    await processSyncUpdates(trc, converterParams, params.syncContext, ShortcutConverter, null, 0, [record]);
    delete chunk.preferences;
  }
  const obsolete = await getExpungedLinkedNotebooks(trc, tx, chunk.notebooks);
  const expunged = [...(chunk.expungedLinkedNotebooks ?? []), ...obsolete];
  // First of all: the same notebook may be linked anew, because the user has left and joined it again elsewhere.
  await allSettled(
    expunged.map(async (guid) => {
      const metadata = await tx.getSyncContextMetadata(trc, null, linkedNotebookSyncContext(guid));
      if (!metadata) return;
      const share = metadata.sharedNotebookGlobalID;
      if (share) await tx.deleteSyncState(trc, [...SHARED_NOTEBOOKS, share]);
      await deleteLinkedNotebookContext(trc, tx, guid);
    }),
  );
  const { partialNbsToAdd, partialNbsToRemove } = await processLinkedNotebooksForPartialNotebooks(
    trc,
    tx,
    params.syncEngine.businessId,
    chunk.linkedNotebooks,
    expunged.length ? expunged : chunk.expungedLinkedNotebooks,
  );
  if (partialNbsToAdd.length) chunk.notebooks = [...(chunk.notebooks ?? []), ...partialNbsToAdd];
  if (partialNbsToRemove.length)
    chunk.expungedNotebooks = [...(chunk.expungedNotebooks ?? []), ...partialNbsToRemove];
}

export async function convertSyncChunk(
  trc: Trace,
  params: SyncParams,
  given: object,
  newUpdateCount?: number,
  /** More sync state to store together with the new count. */
  alongside: object = {},
): Promise<void> {
  const chunk = given as Chunk & Record<string, unknown[] | null | undefined>;
  const highUSN = chunk.chunkHighUSN ?? chunk.prevChunkHighUSN ?? 0;
  const { syncEngine, syncContext, syncStatePath, chunkTimebox } = params;
  let isPrepared = false;
  const slice = async (tx: GraphTransaction): Promise<boolean> => {
    const converterParams = await getConverterParamsFromSyncParams(trc, tx, params);
    if (!isPrepared) await prepare(trc, params, converterParams, chunk);
    isPrepared = true;
    const box: ChunkTimeboxState = {
      endTime: steadyNow() + chunkTimebox,
      isFinished: false,
      expungedCompleted: 0,
      updatedCompleted: 0,
    };
    for (const [converter, expungedField, updatedField] of SYNC_CHUNK_ENTITY_ORDER) {
      const expunged = expungedField && (chunk[expungedField] as string[] | null | undefined);
      const updated = chunk[updatedField] as unknown[] | null | undefined;
      await processSyncUpdates(trc, converterParams, syncContext, converter, expunged, highUSN, updated, box);
      if (expunged?.length) trim(chunk, expungedField!, box.expungedCompleted);
      if (updated?.length) trim(chunk, updatedField, box.updatedCompleted);
      if (box.isFinished) return false;
    }
    if (syncStatePath && newUpdateCount !== undefined)
      await tx.updateSyncState(trc, syncStatePath, { ...alongside, lastUpdateCount: newUpdateCount });
    return true;
  };
  for (;;) {
    await params.yieldCheck;
    if (await syncEngine.transact(trc, 'convertSyncChunk', slice)) return;
    await sleep(SLICE_PAUSE_MS);
  }
}
function trim(chunk: Record<string, unknown>, field: string, done: number): void {
  const list = chunk[field] as unknown[];
  if (done >= list.length) delete chunk[field];
  else if (done > 0) chunk[field] = list.slice(done);
}

export async function convertMessageSyncChunk(
  trc: Trace,
  params: SyncParams,
  chunk: TMessageSyncChunk | null,
): Promise<void> {
  const { syncEngine, syncContext, syncStatePath, personalUserID } = params;
  const { lastUpdateCount } = await getLocalSyncState(trc, params, EmptySyncState);
  const newCount = typeof chunk?.chunkMaxEventId === 'number' ? chunk.chunkMaxEventId : lastUpdateCount;
  const messages = chunk?.messages ?? [];
  const identities = chunk?.identities ?? [];
  const threads = chunk?.threads ?? [];
  const attachments = messages
    .filter(({ senderId }) => senderId !== personalUserID)
    .flatMap((message) => (message.attachments ?? []).map((attachment) => ({ attachment, message })));
  if (!messages.length && !identities.length && !threads.length && newCount === lastUpdateCount) return;
  await syncEngine.transact(trc, 'processShareUpdates', async (tx) => {
    const makeParams = () => getConverterParamsFromSyncParams(trc, tx, params);
    let converterParams = await makeParams();
    for (const identity of identities) await addNewIdentity(trc, converterParams, syncContext, identity);
    // The user's own profile may be among them. Without it the app can't tell who else is in a thread.
    if (identities.length && !converterParams.personalProfile) converterParams = await makeParams();
    for (const message of messages)
      await MessageConverter.convertFromService(trc, converterParams, syncContext, message);
    for (const thread of threads)
      await ThreadConverter.convertFromService(trc, converterParams, syncContext, thread);
    await ThreadConverter.updateMessageMaxForThreads(trc, converterParams, syncContext, messages);
    for (const { attachment, message } of attachments) {
      const { guid, noteStoreUrl } = attachment;
      // Without a store it can't be joined any more.
      if (guid && !noteStoreUrl) await forgetInvitation(trc, tx, guid);
      else if (guid)
        await addNewShare(
          trc,
          converterParams,
          syncContext,
          guid,
          message.senderId ?? null,
          message.sentAt ?? null,
          attachment,
        );
    }
    if (newCount !== lastUpdateCount && syncStatePath)
      await tx.updateSyncState(trc, syncStatePath, { lastUpdateCount: newCount });
  });
}

type Transact = <T>(trc: Trace, name: string, body: (tx: GraphTransaction) => Promise<T>) => Promise<T>;
export async function fetchAndCacheSnippets(
  trc: Trace,
  thriftComm: ThriftComm,
  auth: AuthData,
  noteGuids: readonly string[],
  transact: Transact,
  setProgress?: (trc: Trace, fraction: number) => Promise<void>,
): Promise<Map<string, string>> {
  const found = new Map<string, string>();
  if (noteGuids.length === 0) await setProgress?.(trc, 1);
  const guids = [...noteGuids].sort();
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  for (let i = 0; i < guids.length; i += QDRS_SNIPPETS_NOTES_MAX) {
    const batch = guids.slice(i, i + QDRS_SNIPPETS_NOTES_MAX);
    const answer = (await noteStore.getNoteSnippetsV2(trc, auth.token, batch, SNIPPET_LENGTH)) ?? {};
    await transact(trc, 'cacheSnippets', async (tx) => {
      for (const guid of batch) {
        if (answer[guid] === undefined) logger.warn('Service did not return a snippet for note', guid);
        const snippet = answer[guid] ?? '';
        found.set(guid, snippet);
        const ref = { id: guid, type: CoreEntityTypes.Note };
        const node = await tx.getNode(trc, null, ref);
        if (!node) continue;
        const hash = contentOf(node).hash ?? '';
        await tx.setNodeCachedField(trc, ref, 'snippet', snippet, { 'content.hash': hash });
      }
    });
    await setProgress?.(trc, Math.min(1, (i + batch.length) / guids.length));
  }
  return found;
}
