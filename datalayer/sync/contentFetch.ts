/** Downloads the texts and files of notes that are kept for offline use. */
import { InternalError, RetryError, StorageError } from '../../core/errors';
import { isEqual } from '../../core/immutable';
import { createLogger } from '../../core/logger';
import { firstStashEntry } from '../../core/stash';
import { steadyNow } from '../../core/time';
import { createTraceContext, type Trace } from '../../core/trace';
import type { TResource } from '../../protocol/service';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphStorage, GraphTransaction, NodeRecord } from '../contracts/graph';
import { OfflineContentStrategy } from '../contracts/plugins';
import { type ServiceData, updateBlobToGraph } from '../convert/blobs';
import { generateResourceUrl } from '../convert/contexts';
import {
  deletePendingOfflineNoteSyncState,
  dropUnlessKept,
  getOfflineNbsFromLocalSettings,
  getPendingOfflineNote,
  getPendingOfflineNoteIDs,
  OfflineEntityDownloadState,
  type PendingOfflineNoteRecord,
  resetOfflineNbsSyncStateOnInit,
  updateContentDownloadForNote,
  updatePendingOfflineNoteSyncState,
} from '../convert/offline';
import { convertHashFromService } from '../convert/shared';
import { outcomeOf } from '../engine/mutations/outcomes';
import { contentOf } from '../model/blobs';
import { decodeAuthData } from '../service/auth/authData';
import { again, registerSyncActivityType, SyncActivity, type SyncProgressRecord } from './activity';
import { CONTENT_SYNC_PROGRESS_TABLE, interruptible } from './state';
import {
  type ContentFetchArgs,
  type SyncActivityContext,
  SyncActivityPriority,
  SyncActivityType,
  type SyncEngineDI,
  type SyncParams,
} from './types';

const logger = createLogger('vellora:content');

export const OfflineSyncStateUpdate = {
  DELETE_NOTE: 'DeleteNote',
  DELETE_RESOURCES: 'DeleteResources',
  FECTHED_CONTENT: 'fetchedContent',
  RESOURCE_IN_PROGRESS: 'ResourceInProgress',
  RESOURCE_NEEDS_DOWNLOAD: 'ResourceNeedsDownload',
  RESOURCE_DONE: 'ResourceDone',
} as const;
export type OfflineSyncStateUpdate = (typeof OfflineSyncStateUpdate)[keyof typeof OfflineSyncStateUpdate];
const { NEEDS_DOWNLOAD, IN_PROGRESS } = OfflineEntityDownloadState;

/** Returns null when the whole record is to be deleted. */
function applyUpdate(
  record: PendingOfflineNoteRecord,
  attachmentID: string | null,
  update: OfflineSyncStateUpdate,
): PendingOfflineNoteRecord | null {
  const { fetchContent, resources = {}, ...rest } = record;
  // An empty list of files would look like one that still waits for them.
  const missing = (files: typeof resources, isTextMissing = fetchContent): PendingOfflineNoteRecord => ({
    ...rest,
    ...(isTextMissing && { fetchContent: true }),
    ...(Object.keys(files).length > 0 && { resources: files }),
  });
  const isListed = attachmentID !== null && attachmentID in resources;
  const setState = (state: OfflineEntityDownloadState) =>
    missing(isListed ? { ...resources, [attachmentID]: state } : resources);
  switch (update) {
    case OfflineSyncStateUpdate.DELETE_NOTE:
      return null;
    case OfflineSyncStateUpdate.DELETE_RESOURCES:
      return missing({});
    case OfflineSyncStateUpdate.FECTHED_CONTENT:
      return missing(resources, false);
    case OfflineSyncStateUpdate.RESOURCE_IN_PROGRESS:
      return setState(IN_PROGRESS);
    case OfflineSyncStateUpdate.RESOURCE_NEEDS_DOWNLOAD:
      return setState(NEEDS_DOWNLOAD);
    case OfflineSyncStateUpdate.RESOURCE_DONE: {
      if (!isListed) return missing(resources);
      const { [attachmentID]: _, ...others } = resources;
      return missing(others);
    }
    default:
      throw new InternalError('Invalid option for updateOfflineSyncState');
  }
}

/** Returns true if nothing of the note is left to download. */
export async function updateOfflineSyncState(
  trc: Trace,
  { syncEngine }: Pick<SyncParams, 'syncEngine'>,
  noteID: string,
  syncContext: string | null,
  attachmentID: string | null,
  update: OfflineSyncStateUpdate,
  outer?: GraphTransaction,
): Promise<boolean> {
  const run = async (tx: GraphTransaction) => {
    const record = await getPendingOfflineNote(trc, tx, noteID);
    if (!record) return true;
    let next = applyUpdate(record, attachmentID, update);
    if (next && !next.fetchContent && !next.resources) {
      logger.debug('Finished downsyncing all content for note', noteID);
      if (syncContext) await updateContentDownloadForNote(trc, tx, syncContext, noteID, true);
      next = null;
    }
    if (!next) {
      await deletePendingOfflineNoteSyncState(trc, tx, noteID);
      return true;
    }
    if (!isEqual(next, record)) await updatePendingOfflineNoteSyncState(trc, tx, noteID, next);
    return false;
  };
  return syncEngine.transact(trc, 'updateOfflineSyncState', run, outer);
}

/**
 * Browsers allow six connections to a service. Beside these downloads, the stream and the pictures on the screen, one must
 * be free for urgent requests, such as the text of a note that is being opened.
 */
const MOST_DOWNLOADS = 2;
/** The pause after a pass that has begun a download. It is short, since thousands of small files need many passes. */
const NEXT_FILES_MS = 250;
/**
 * The files being downloaded, one in each slot. All activities share the slots, which limit how many run at the same
 * time.
 */
const downloadSlots: (string | null)[] = [];
function freeSlot(attachmentID: string): void {
  const at = downloadSlots.indexOf(attachmentID);
  if (at < 0) logger.error('Resource not found in resource queue ', attachmentID);
  else downloadSlots[at] = null;
}
/** How often the text of each note couldn't be fetched. After `TRIES` failures it no longer holds up the others. */
const failedNotes = new Map<string, number>();
const TRIES = 5;
/** Whether the text can't be downloaded in this run of the app. */
export const isGivenUp = (noteID: string): boolean => (failedNotes.get(noteID) ?? 0) >= TRIES;
export const isAnyGivenUp = (): boolean => [...failedNotes.values()].some((tries) => tries >= TRIES);
/** Files that couldn't be downloaded, with the time before which they aren't tried again. */
const restingFiles = new Map<string, { until: number; tries: number }>();
const isResting = (attachmentID: string): boolean =>
  (restingFiles.get(attachmentID)?.until ?? 0) > steadyNow();
/** Waits longer after each failure. Otherwise a file that always arrives damaged would be downloaded all day. */
function letRest(attachmentID: string, time: number): void {
  const tries = (restingFiles.get(attachmentID)?.tries ?? 0) + 1;
  restingFiles.set(attachmentID, { until: steadyNow() + time * 2 ** (tries - 1), tries });
}
/** Call it when the network is back, or the user asks to synchronize. */
export function wakeFiles(): void {
  for (const rest of restingFiles.values()) rest.until = 0;
}
/** The stores in which downloads that an earlier run left unfinished have been marked to start again. */
const takenUp = new WeakSet<GraphStorage>();

async function fetchNoteContent(
  trc: Trace,
  params: SyncParams,
  note: NodeRecord,
  syncContext: string,
): Promise<boolean> {
  const { syncEngine, thriftComm } = params;
  const metadata = await syncEngine.graphStorage.getSyncContextMetadata(trc, null, syncContext);
  if (!metadata?.authToken) {
    logger.warn(`ContentFetchSyncActivity: syncContextMetadata not found. Skipping note ${note.id}`);
    return false;
  }
  logger.debug(`Fetching note content for note ${note.id} ${note.label}`);
  const { token, urls } = decodeAuthData(metadata.authToken);
  const spec = {
    includeContent: true,
    includeResourcesRecognition: true,
    includeResourcesAlternateData: true,
  };
  const fetched = await interruptible(
    params,
    thriftComm.getNoteStore(urls.noteStoreUrl).getNoteWithResultSpec(trc, token, note.id, spec),
  );
  return syncEngine.transact(trc, 'noteContentToGraph', async (tx) => {
    const present = await tx.getNode(trc, null, note);
    // If the text belongs to another version of the note, it is fetched again once that version has arrived.
    const { hash } = contentOf(present);
    if (!present || (hash && hash !== convertHashFromService(fetched.contentHash))) return false;
    const content = {
      bodyHash: fetched.contentHash,
      size: fetched.contentLength ?? null,
      body: fetched.content,
    };
    await updateBlobToGraph(trc, tx, content, note, 'content', syncContext);
    for (const resource of fetched.resources ?? []) {
      const ref = { id: resource.guid ?? '', type: CoreEntityTypes.Attachment };
      const write = (data: ServiceData | null | undefined, name: string) =>
        data ? updateBlobToGraph(trc, tx, data, ref, name, syncContext) : null;
      const { data, recognition, alternateData }: TResource = resource;
      await write(data && { ...data, url: generateResourceUrl(metadata, 'res', ref.id) }, 'data');
      await write(recognition, 'recognition');
      await write(alternateData, 'alternateData');
    }
    const { FECTHED_CONTENT } = OfflineSyncStateUpdate;
    await updateOfflineSyncState(trc, params, note.id, syncContext, null, FECTHED_CONTENT, tx);
    return true;
  });
}

/** With no more than this, a pass downloads all of them, so their order doesn't matter. */
const FEW_NOTES = 20;
/**
 * Begins with the newest notes, which are most likely to be opened offline. Notes in the trash come last. Most passes only
 * need the beginning, so the rest isn't sorted.
 */
async function* newestFirst(
  trc: Trace,
  storage: GraphStorage,
  pending: readonly string[],
): AsyncGenerator<string> {
  if (pending.length <= FEW_NOTES) return yield* pending;
  const notes = await storage.queryGraph(trc, null, CoreEntityTypes.Note, 'NotesNotInTrash', {
    orderBy: 'updated',
  });
  const others = new Set(pending);
  for (const { id } of notes) if (others.delete(id)) yield id;
  yield* others;
}

export class ContentFetchSyncActivity extends SyncActivity {
  constructor(
    di: SyncEngineDI,
    context: SyncActivityContext,
    immediateSyncArgs: ContentFetchArgs | null,
    subpriority = 0,
    delay = 0,
  ) {
    super(
      di,
      context,
      {
        activityType: SyncActivityType.ContentFetchSyncActivity,
        priority: immediateSyncArgs ? SyncActivityPriority.IMMEDIATE : SyncActivityPriority.BACKGROUND,
        subpriority,
        runAfter: steadyNow() + delay,
        dontPersist: immediateSyncArgs !== null,
      },
      { syncProgressTableName: CONTENT_SYNC_PROGRESS_TABLE, immediateSyncArgs },
    );
  }

  async initActualSyncSize(trc: Trace, pendingIDs: readonly string[]): Promise<SyncProgressRecord> {
    const { syncEngine } = this.context;
    const table = this.options.syncProgressTableName!;
    const name = this.progressBucketName;
    const stored = await syncEngine.ephemeralState.getValue<SyncProgressRecord>(trc, null, table, name);
    const isRecord = stored?.actualSizeToSync !== undefined;
    if (stored && isRecord && !(stored.percentComplete >= 1 && pendingIDs.length > 0)) return stored;
    logger.debug('Reinitializing SyncProgress information for ContentFetchSyncActivity');
    const record = {
      startTime: 0,
      endTime: 0,
      percentComplete: 0,
      totalSize: this.progressBucketSize,
      actualSizeToSync: pendingIDs.length,
    };
    await syncEngine.transactEphemeral(trc, 'SetNewContentFetchSyncProgress', (tx) =>
      tx.setValue(trc, table, name, record),
    );
    return record;
  }

  protected async runSyncImpl(trc: Trace): Promise<void> {
    const args = this.options.immediateSyncArgs as ContentFetchArgs | null;
    const config = this.di.backgroundNoteContentSyncConfig ?? {};
    const time = (args ? args.maxTime : config.maxTimePerPollMilliseconds) ?? 1000;
    const slots = (args ? args.maxResources : config.maxAttachmentFetchParallelization) ?? MOST_DOWNLOADS;
    const params = this.initParams('best', 'offlineNbs', time);
    if (params.offlineContentStrategy === OfflineContentStrategy.NONE) {
      logger.info('ContentFetchSyncActivity finished as offlineContentStrategy is None');
      return;
    }
    const { graphStorage } = this.context.syncEngine;
    if (!takenUp.has(graphStorage)) {
      await resetOfflineNbsSyncStateOnInit(trc, graphStorage);
      takenUp.add(graphStorage);
    }
    const pending = await getPendingOfflineNoteIDs(trc, graphStorage);
    const progress = await this.initActualSyncSize(trc, pending);
    const before = [...downloadSlots];
    const isMore = await this.pass(trc, params, time, slots, pending, progress);
    if (args) {
      const text = isMore ? 'More to downsync' : 'All content downsynced';
      logger.debug(`ContentFetchActivity: ${text}. Not retrying immediateContentSync activity`);
      return;
    }
    const hasBegunFiles = downloadSlots.some((id) => id && !before.includes(id));
    const delay = isMore
      ? Math.min(config.pollingIntervalMilliseconds ?? 10_000, hasBegunFiles ? NEXT_FILES_MS : Infinity)
      : (config.idlePollingIntervalMilliseconds ?? 30_000);
    logger.debug(
      isMore
        ? `ContentFetchActivity: More content to be downsynced. Retrying after ${delay}`
        : `ContentFetchActivity: All content downsynced. Check again after ${delay}`,
    );
    throw again(delay);
  }

  private async pass(
    trc: Trace,
    params: SyncParams,
    time: number,
    slots: number,
    pending: readonly string[],
    { actualSizeToSync = 0, percentComplete }: SyncProgressRecord,
  ): Promise<boolean> {
    await params.yieldCheck;
    const start = steadyNow();
    let remaining = pending.length;
    let handled = 0;
    this.keptPlaces.clear();
    for await (const noteID of newestFirst(trc, this.context.syncEngine.graphStorage, pending)) {
      await params.yieldCheck;
      if (await this.processNote(trc, params, noteID, slots)) remaining--;
      handled++;
      if (steadyNow() - start >= time) break;
    }
    const done = Math.round(actualSizeToSync * percentComplete * 10) / 10;
    const fraction = actualSizeToSync ? (handled + done) / actualSizeToSync : 1;
    await this.setProgress(trc, remaining === 0 ? 1 : Math.min(0.999, fraction));
    return remaining > 0;
  }

  /** What this pass has found out, by the place of a note. */
  private readonly keptPlaces = new Map<string, boolean>();
  private async isStillWanted(trc: Trace, note: NodeRecord): Promise<boolean> {
    const { syncEngine } = this.context;
    const isAllKept = () => syncEngine.offlineContentStrategy !== OfflineContentStrategy.SELECTIVE;
    if (isAllKept()) return true;
    const place = firstStashEntry(note.inputs.parent)?.srcID ?? note.id;
    const known = this.keptPlaces.get(place);
    if (known !== undefined) return known;
    const { localSettings, userId } = syncEngine;
    const isKept = await syncEngine.transact(trc, 'dropUnlessKept', async (tx) => {
      // Read the marks here. Any later choice records itself what is missing.
      const marks = await getOfflineNbsFromLocalSettings(trc, localSettings, userId);
      return isAllKept() || dropUnlessKept(trc, tx, note, marks ?? {});
    });
    this.keptPlaces.set(place, isKept);
    return isKept;
  }

  private async processNote(trc: Trace, params: SyncParams, noteID: string, slots: number): Promise<boolean> {
    const { syncEngine } = this.context;
    const storage = syncEngine.graphStorage;
    let record = await getPendingOfflineNote(trc, storage, noteID);
    if (!record) return false;
    const note = await storage.getNode(trc, null, { id: noteID, type: CoreEntityTypes.Note });
    if (!note) {
      logger.warn(`ContentFetchSyncActivity: Note ${noteID} not found in graph. Possibly deleted`);
      return updateOfflineSyncState(trc, params, noteID, null, null, OfflineSyncStateUpdate.DELETE_NOTE);
    }
    if (!(await this.isStillWanted(trc, note))) return true;
    const syncContext = note.syncContexts[0] ?? '';
    if (record.needsInit) {
      const attachments = ['attachments', 'inactiveAttachments'].flatMap((port) =>
        Object.values(note.outputs[port] ?? {}).map(({ dstID }) => [dstID, NEEDS_DOWNLOAD] as const),
      );
      record = {
        needsInit: false,
        notebookID: firstStashEntry(note.inputs.parent)?.srcID ?? null,
        fetchContent: true,
        resources: Object.fromEntries(attachments),
      };
      const expanded = record;
      await syncEngine.transact(trc, 'updateOfflineSyncState', (tx) =>
        updatePendingOfflineNoteSyncState(trc, tx, noteID, expanded),
      );
    }
    if (record.fetchContent) {
      // Give this note up until the next start. Otherwise passes would go on for ever, and the progress never be
      // complete.
      if (isGivenUp(noteID)) return true;
      let isFetched: boolean;
      try {
        isFetched = await fetchNoteContent(trc, params, note, syncContext);
      } catch (error) {
        // Stop here. Otherwise each note would be fetched again and again for nothing.
        if (error instanceof StorageError) throw error;
        // Without a connection, the next note would fail, too.
        if (!(error instanceof Error) || error instanceof RetryError || error.name === 'CancelActivityError')
          throw error;
        // The service would refuse it again.
        const isFinal = outcomeOf(error) === 'refused';
        const tries = isFinal ? TRIES : (failedNotes.get(noteID) ?? 0) + 1;
        failedNotes.set(noteID, tries);
        logger.warn(`Could not fetch the text of note ${noteID}`, error);
        return tries >= TRIES;
      }
      if (!isFetched) return false;
      failedNotes.delete(noteID);
    }
    return this.fetchAttachments(trc, params, noteID, syncContext, slots);
  }

  private async fetchAttachments(
    trc: Trace,
    params: SyncParams,
    noteID: string,
    syncContext: string,
    slots: number,
  ): Promise<boolean> {
    const { graphStorage, resourceManager } = this.context.syncEngine;
    const record = await getPendingOfflineNote(trc, graphStorage, noteID);
    if (!record) return true;
    const set = (id: string | null, update: OfflineSyncStateUpdate, t = trc) =>
      updateOfflineSyncState(t, params, noteID, syncContext, id, update);
    if (Object.keys(record.resources ?? {}).length === 0)
      return set(null, OfflineSyncStateUpdate.DELETE_RESOURCES);
    if (!resourceManager) {
      logger.warn('Resource Manager should be provided during vellora init to fetch resources.');
      return false;
    }
    // Nothing else has to be done soon.
    let isComplete = Object.keys(record.resources ?? {}).every(isResting);
    for (const [id, state] of Object.entries(record.resources ?? {})) {
      if (state !== NEEDS_DOWNLOAD || isResting(id)) continue;
      const slot = Array.from({ length: slots }, (_, i) => i).find((i) => !downloadSlots[i]);
      if (slot === undefined) break;
      const attachment = await graphStorage.getNode(trc, null, { id, type: CoreEntityTypes.Attachment });
      const data = attachment?.NodeFields.data;
      if (!attachment || !data?.url) {
        if (attachment) logger.debug(`Resource url not present for attachment ${id}`);
        else
          logger.warn(
            `ContentFetchSyncActivity: Attachment ${id} for note ${noteID} not found in graph. Possibly deleted`,
          );
        isComplete = await set(id, OfflineSyncStateUpdate.RESOURCE_DONE);
        continue;
      }
      logger.debug(`Downloading attachment ${attachment.label} for note ${noteID}`);
      isComplete = await set(id, OfflineSyncStateUpdate.RESOURCE_IN_PROGRESS);
      downloadSlots[slot] = id;
      // The download may outlast this activity, so it gets its own trace.
      const own = createTraceContext('fetchResource');
      const ref = { parentID: noteID, hash: data.hash, remoteUrl: data.url };
      const { RESOURCE_DONE, RESOURCE_NEEDS_DOWNLOAD } = OfflineSyncStateUpdate;
      const rest = this.di.backgroundNoteContentSyncConfig?.pollingIntervalMilliseconds ?? 10_000;
      void resourceManager
        .fetchResource(own, ref, false)
        .then(
          () => {
            logger.debug(`Finished downloading attachment ${attachment.label} for note ${noteID}`);
            restingFiles.delete(id);
            return RESOURCE_DONE;
          },
          (error): OfflineSyncStateUpdate => {
            logger.warn(`Failed to download attachment ${id} for note ${noteID} `, error);
            // The service refuses to send the file. If the disk is full, on the other hand, the file must be tried again.
            if (!(error instanceof RetryError || error instanceof StorageError)) return RESOURCE_DONE;
            letRest(id, error instanceof RetryError ? Math.max(error.timeout, rest) : rest);
            return RESOURCE_NEEDS_DOWNLOAD;
          },
        )
        .then((update) => {
          freeSlot(id);
          return set(id, update, own);
        })
        .catch((error) => logger.warn(`Could not note the download of attachment ${id}`, error));
    }
    return isComplete;
  }
}
registerSyncActivityType(
  SyncActivityType.ContentFetchSyncActivity,
  (di, context, { subpriority, options }, delay) =>
    new ContentFetchSyncActivity(
      di,
      context,
      (options.immediateSyncArgs as ContentFetchArgs | null) ?? null,
      subpriority,
      delay,
    ),
);
