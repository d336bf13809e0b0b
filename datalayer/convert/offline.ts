/** Records what is still to be downloaded of notes that are kept for offline use. */
import { isRecord } from '../../core/immutable';
import { chunkArray, sleep, Turns } from '../../core/promises';
import { firstStashEntry } from '../../core/stash';
import { type Trace, traceAsync } from '../../core/trace';
import { CoreEntityTypes } from '../contracts/constants';
import type {
  GraphReader,
  GraphStorage,
  GraphTransaction,
  LocalSettings,
  NodeRecord,
  NodeRef,
  SyncStateReader,
} from '../contracts/graph';
import { OfflineContentStrategy } from '../contracts/plugins';
import { isHeldAlone } from './returns';
import type { ConverterParams } from './types';

export const OfflineEntityDownloadState = {
  NEEDS_DOWNLOAD: 'NeedsDownload',
  IN_PROGRESS: 'InProgress',
} as const;
export type OfflineEntityDownloadState =
  (typeof OfflineEntityDownloadState)[keyof typeof OfflineEntityDownloadState];

/** Exists as long as something of the note is still missing. */
export interface PendingOfflineNoteRecord {
  /** The note hasn't been looked at yet: what it needs is found out when its turn comes. */
  needsInit: boolean;
  notebookID: string | null;
  fetchContent?: boolean;
  resources?: Record<string, OfflineEntityDownloadState>;
}
export type OfflineMarks = Record<string, true>;

const TABLE = 'PendingOfflineNotes';
const MARKS = 'NotebooksMarkedOffline';
const CHUNK = 1000;

export async function getOfflineNbsFromLocalSettings(
  trc: Trace,
  localSettings: LocalSettings,
  userID: number,
): Promise<OfflineMarks | null> {
  const text = await localSettings.getVelloraValue(trc, userID, MARKS);
  if (!text) return null;
  try {
    const marks: unknown = JSON.parse(text);
    return isRecord(marks) ? (marks as OfflineMarks) : null;
  } catch {
    // An unreadable record counts as empty, and the next mark replaces it.
    return null;
  }
}
/** All marks are in one record, so changes must follow each other. */
const marking = new Turns();
export function updateOfflineNbsInLocalSettings(
  trc: Trace,
  localSettings: LocalSettings,
  userID: number,
  known: OfflineMarks | null | undefined,
  notebookID: string,
  isMarked: boolean,
): Promise<void> {
  return marking.take(async () => {
    const marks = { ...(known ?? (await getOfflineNbsFromLocalSettings(trc, localSettings, userID))) };
    if (isMarked) marks[notebookID] = true;
    else delete marks[notebookID];
    await localSettings.setVelloraValue(trc, userID, MARKS, JSON.stringify(marks));
  });
}

const notebookRef = (id: string): NodeRef => ({ id, type: CoreEntityTypes.Notebook });

const spaceRef = (id: string): NodeRef => ({ id, type: CoreEntityTypes.Workspace });

/** Notes directly in a space are kept if any of its notebooks is, since users can't choose them by themselves. */
async function isSpaceKept(
  trc: Trace,
  graph: GraphReader,
  id: string,
  marks: Readonly<OfflineMarks>,
): Promise<boolean> {
  const space = await graph.getNode(trc, null, spaceRef(id));
  return Object.values(space?.outputs.children ?? {}).some(({ dstID }) => marks[dstID]);
}
/** Whether the notes that the service has in this notebook are kept on the device. */
export async function isKeptOffline(
  trc: Trace,
  params: ConverterParams,
  notebookID: string,
): Promise<boolean> {
  const { graphTransaction, offlineContentStrategy, nbsMarkedOffline, backingNbToWs } = params;
  if (offlineContentStrategy === OfflineContentStrategy.EVERYTHING) return true;
  if (!nbsMarkedOffline) return false;
  const space = backingNbToWs[notebookID];
  if (!space) return nbsMarkedOffline[notebookID] === true;
  // Remember the answer: a space may have thousands of notes.
  params.keptSpaces ??= new Map();
  const known = params.keptSpaces.get(space);
  const isKept = known ?? (await isSpaceKept(trc, graphTransaction, space, nbsMarkedOffline));
  params.keptSpaces.set(space, isKept);
  return isKept;
}
/** Call it when a notebook was moved into a space, or out of one. */
export async function followNotebookIntoSpace(
  trc: Trace,
  params: ConverterParams,
  notebookID: string,
  from: string | null,
  to: string | null,
): Promise<void> {
  const { graphTransaction: tx, nbsMarkedOffline: marks } = params;
  if (!marks?.[notebookID] || from === to) return;
  params.keptSpaces?.clear();
  if (to) await seedPendingOfflineNotebook(trc, tx, spaceRef(to));
  if (from && !(await isSpaceKept(trc, tx, from, marks)))
    await deletePendingOfflineNotebookSyncState(trc, tx, spaceRef(from));
}
/**
 * If the note isn't to be kept offline any more, forgets what is still to be downloaded for it and its neighbours. Returns
 * whether it is kept. The user may have changed the choice since the download was planned.
 */
export async function dropUnlessKept(
  trc: Trace,
  tx: GraphTransaction,
  note: NodeRecord,
  marks: Readonly<OfflineMarks>,
): Promise<boolean> {
  const parent = firstStashEntry(note.inputs.parent);
  if (!parent) {
    await deletePendingOfflineNoteSyncState(trc, tx, note.id);
    return false;
  }
  const place = { id: parent.srcID, type: parent.srcType };
  const isKept =
    place.type === CoreEntityTypes.Workspace
      ? await isSpaceKept(trc, tx, place.id, marks)
      : marks[place.id] === true;
  if (!isKept) await deletePendingOfflineNotebookSyncState(trc, tx, place);
  return isKept;
}
/** Where the notes are that a change of a notebook's mark concerns. */
export async function placesOfMark(
  trc: Trace,
  graph: GraphReader,
  notebookID: string,
  marks: Readonly<OfflineMarks>,
): Promise<NodeRef[]> {
  const notebook = notebookRef(notebookID);
  const parent = firstStashEntry((await graph.getNode(trc, null, notebook))?.inputs.parent);
  if (parent?.srcType !== CoreEntityTypes.Workspace) return [notebook];
  const isAlone = marks[notebookID] || !(await isSpaceKept(trc, graph, parent.srcID, marks));
  return isAlone ? [notebook, { id: parent.srcID, type: parent.srcType }] : [notebook];
}

export const getPendingOfflineNote = (
  trc: Trace,
  storage: SyncStateReader,
  noteID: string,
): Promise<PendingOfflineNoteRecord | null> => storage.getCustomSyncState(trc, null, TABLE, noteID);
export const getPendingOfflineNoteIDs = (trc: Trace, storage: SyncStateReader): Promise<string[]> =>
  storage.getCustomSyncStateKeys(trc, null, TABLE);
export const hasPendingOfflineNotes = (trc: Trace, storage: SyncStateReader): Promise<boolean> =>
  storage.hasCustomSyncState(trc, null, TABLE);
export const updatePendingOfflineNoteSyncState = traceAsync(
  'updatePendingOfflineNoteSyncState',
  (trc, tx: GraphTransaction, noteID: string, record: PendingOfflineNoteRecord): Promise<void> =>
    tx.replaceCustomSyncState(trc, TABLE, noteID, record),
);

export async function deletePendingOfflineNoteSyncState(
  trc: Trace,
  tx: GraphTransaction,
  noteID: string,
): Promise<void> {
  const record = await getPendingOfflineNote(trc, tx, noteID);
  if (!record) return;
  await tx.deleteCustomSyncState(trc, TABLE, noteID);
  if (record.notebookID) await updateContentDownloadForNotebook(trc, tx, record.notebookID);
}

export async function getNotebookNoteIDs(
  trc: Trace,
  storage: GraphReader,
  notebook: NodeRecord | NodeRef,
): Promise<string[]> {
  const node = 'outputs' in notebook ? notebook : await storage.getNode(trc, null, notebook);
  if (!node) return [];
  return ['children', 'childrenInTrash'].flatMap((port) =>
    Object.values(node.outputs[port] ?? {})
      .filter((edge) => edge.dstType === CoreEntityTypes.Note)
      .map((edge) => edge.dstID),
  );
}

export async function deletePendingOfflineNotebookSyncState(
  trc: Trace,
  tx: GraphTransaction,
  place: NodeRef,
): Promise<void> {
  for (const noteID of await getNotebookNoteIDs(trc, tx, place))
    await tx.deleteCustomSyncState(trc, TABLE, noteID);
  await updateContentDownloadForNotebook(trc, tx, place.id, false);
}

export const updateContentDownloadForNote = (
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  noteID: string,
  value: boolean,
): Promise<void> =>
  tx.updateNode(
    trc,
    syncContext,
    { id: noteID, type: CoreEntityTypes.Note },
    { NodeFields: { contentDownloaded: value } },
  );

/**
 * For each notebook, a note that was waiting for its download at the last check. Usually it still is, so there is no need to
 * check thousands of notes.
 */
const lastWaiting = new Map<string, string>();
const computeContentDownloaded = traceAsync(
  'computeContentDownloaded',
  async (trc, tx: GraphTransaction, notebookID: string): Promise<boolean> => {
    const isWaiting = (noteID: string) => tx.hasCustomSyncStateKey(trc, null, TABLE, noteID);
    const known = lastWaiting.get(notebookID);
    if (known && (await isWaiting(known))) {
      const note = await tx.getNode(trc, null, { id: known, type: CoreEntityTypes.Note });
      if (firstStashEntry(note?.inputs.parent)?.srcID === notebookID) return false;
    }
    lastWaiting.delete(notebookID);
    for (const noteID of await getNotebookNoteIDs(trc, tx, notebookRef(notebookID)))
      if (await isWaiting(noteID)) {
        lastWaiting.set(notebookID, noteID);
        return false;
      }
    return true;
  },
);

/** Without a value, finds out whether all notes of the notebook are downloaded, including those in the trash. */
export async function updateContentDownloadForNotebook(
  trc: Trace,
  tx: GraphTransaction,
  notebookID: string,
  value?: boolean,
): Promise<void> {
  const isDownloaded = value ?? (await computeContentDownloaded(trc, tx, notebookID));
  await tx.updateNodeDeferred(trc, notebookRef(notebookID), ['contentDownloaded'], isDownloaded);
}

const notesWithIDs = async (
  trc: Trace,
  tx: GraphTransaction,
  ids: readonly string[],
): Promise<NodeRecord[]> =>
  (await tx.batchGetNodes(trc, null, CoreEntityTypes.Note, ids)).filter((note) => note !== null);
const notesOf = async (trc: Trace, tx: GraphTransaction, place: NodeRef): Promise<NodeRecord[]> =>
  notesWithIDs(trc, tx, await getNotebookNoteIDs(trc, tx, place));
/** Marks all notes that aren't completely downloaded yet. */
async function seedMissing(
  trc: Trace,
  tx: GraphTransaction,
  notes: readonly NodeRecord[],
  notebookID: string | null,
): Promise<void> {
  for (const { id, NodeFields } of notes)
    if (NodeFields.contentDownloaded !== true && !(await getPendingOfflineNote(trc, tx, id)))
      await tx.replaceCustomSyncState(trc, TABLE, id, { needsInit: true, notebookID });
}
export async function seedPendingOfflineNotebook(
  trc: Trace,
  tx: GraphTransaction,
  place: NodeRef,
): Promise<void> {
  await seedMissing(trc, tx, await notesOf(trc, tx, place), place.id);
  await updateContentDownloadForNotebook(trc, tx, place.id);
}
/** Like `seedPendingOfflineNotebook`, for all notes of the account. */
export async function seedAllPendingOfflineNotes(trc: Trace, storage: GraphStorage): Promise<void> {
  const ids = (await storage.getGraphNodeRefsByType(trc, null, CoreEntityTypes.Note)).map(({ id }) => id);
  for (const chunk of chunkArray(ids, CHUNK)) {
    await storage.transact(trc, 'seedAllPendingOfflineNotes', async (tx) =>
      seedMissing(trc, tx, await notesWithIDs(trc, tx, chunk), null),
    );
    // Queries get their turn in between.
    await sleep(0);
  }
}
/**
 * Deletes downloaded texts of notes. Unsent changes are stored elsewhere and stay, and so does everything that the service
 * may have lost. Returns the files of the notes, which the caller must delete.
 */
export async function dropNoteContents(
  trc: Trace,
  tx: GraphTransaction,
  place: NodeRef,
): Promise<{ parentID: string; hash: string; remoteUrl: string }[]> {
  const files = [];
  for (const note of await notesOf(trc, tx, place)) {
    if (await isHeldAlone(trc, tx, note.id)) continue;
    // No text has this hash, so the value counts as missing and is fetched when it is next read.
    await tx.setNodeCachedField(trc, note, 'content.content', null, { 'content.hash': '' });
    await updateContentDownloadForNote(trc, tx, note.syncContexts[0] ?? '', note.id, false);
    const ids = ['attachments', 'inactiveAttachments'].flatMap((port) =>
      Object.values(note.outputs[port] ?? {}).map((edge) => edge.dstID),
    );
    for (const attachment of await tx.batchGetNodes(trc, null, CoreEntityTypes.Attachment, ids)) {
      const data = attachment?.NodeFields.data;
      if (data?.url) files.push({ parentID: note.id, hash: data.hash, remoteUrl: data.url });
    }
  }
  return files;
}

/** Marks files whose download the last run didn't finish, so that they are downloaded again. */
export async function resetOfflineNbsSyncStateOnInit(trc: Trace, storage: GraphStorage): Promise<void> {
  const { NEEDS_DOWNLOAD, IN_PROGRESS } = OfflineEntityDownloadState;
  const ids = await getPendingOfflineNoteIDs(trc, storage);
  const unfinished: [noteID: string, record: PendingOfflineNoteRecord][] = [];
  for (let i = 0; i < ids.length; i += CHUNK) {
    const chunk = ids.slice(i, i + CHUNK);
    const records = await storage.batchGetCustomSyncState<PendingOfflineNoteRecord>(trc, null, TABLE, chunk);
    // Queries get their turn in between.
    await sleep(0);
    for (const [noteID, record] of records)
      if (Object.values(record.resources ?? {}).includes(IN_PROGRESS)) unfinished.push([noteID, record]);
  }
  if (unfinished.length === 0) return;
  await storage.transact(trc, 'resetOfflineNbsSyncStateOnInit', async (tx) => {
    for (const [noteID, record] of unfinished) {
      const resources = Object.fromEntries(
        Object.entries(record.resources ?? {}).map(([id, state]) => [
          id,
          state === IN_PROGRESS ? NEEDS_DOWNLOAD : state,
        ]),
      );
      await tx.replaceCustomSyncState(trc, TABLE, noteID, { ...record, resources });
    }
  });
}

export async function initPendingOfflineNoteSyncStates(
  trc: Trace,
  tx: GraphTransaction,
  strategy: OfflineContentStrategy,
  localSettings: LocalSettings,
  userID: number,
): Promise<void> {
  const seed = (noteID: string, notebookID: string | null) =>
    tx.replaceCustomSyncState(trc, TABLE, noteID, { needsInit: true, notebookID });
  if (strategy === OfflineContentStrategy.EVERYTHING)
    for (const { id } of await tx.getGraphNodeRefsByType(trc, null, CoreEntityTypes.Note))
      await seed(id, null);
  if (strategy === OfflineContentStrategy.SELECTIVE) {
    const marks = await getOfflineNbsFromLocalSettings(trc, localSettings, userID);
    for (const notebookID of Object.keys(marks ?? {}))
      for (const noteID of await getNotebookNoteIDs(trc, tx, notebookRef(notebookID)))
        await seed(noteID, notebookID);
  }
}
