/** Keeping a notebook on the device, or no longer. */
import { createLogger } from '../../core/logger';
import { chunkArray } from '../../core/promises';
import type { Trace } from '../../core/trace';
import {
  deletePendingOfflineNotebookSyncState,
  getNotebookNoteIDs,
  getPendingOfflineNote,
  updateContentDownloadForNote,
  updateContentDownloadForNotebook,
  updateOfflineNbsInLocalSettings,
  updatePendingOfflineNoteSyncState,
} from '../convert/offline';
import { schemaToGraphQLArgs } from '../engine/surface/types';
import type { GraphTransaction, NodeRecord, NodeRef } from '../engine/types';
import { CoreEntityTypes } from '../model/constants';
import { validateDB } from './requestContext';
import { GenericMutationResult } from './results';
import { type EntryOrFactory, OfflineContentStrategy, type ResolverContext } from './types';

const logger = createLogger('vellora:offline');
/** Notes that one transaction goes through, so that others get their turn. */
const SLICE = 150;

interface StoredFile {
  parentID: string;
  hash: string;
  remoteUrl: string;
}
export interface OfflineFiles {
  deleteResource(trc: Trace, file: StoredFile): Promise<void>;
}
interface Args {
  id: string;
  setOffline: boolean;
  clearData?: boolean | null;
}

/** What the content fetch has not brought yet, it brings next. */
async function wantContent(trc: Trace, tx: GraphTransaction, notebookID: string, note: NodeRecord) {
  if (note.NodeFields.contentDownloaded === true || (await getPendingOfflineNote(trc, tx, note.id))) return;
  await updatePendingOfflineNoteSyncState(trc, tx, note.id, { needsInit: true, notebookID });
}

/** Digests that no blob has: a value that is stored with them is never read again. */
const forget = async (trc: Trace, tx: GraphTransaction, node: NodeRef, field: string) => {
  const path = `${field}.content`;
  if (await tx.getNodeCachedField(trc, null, node, path))
    await tx.setNodeCachedField(trc, node, path, '', { [`${field}.hash`]: 'dropped' });
};
/** Answers the files that the note leaves behind. */
async function dropContent(trc: Trace, tx: GraphTransaction, note: NodeRecord): Promise<StoredFile[]> {
  await forget(trc, tx, note, 'content');
  await updateContentDownloadForNote(trc, tx, note.syncContexts[0] ?? '', note.id, false);
  const ids = ['attachments', 'inactiveAttachments'].flatMap((port) =>
    Object.values(note.outputs[port] ?? {}).map(({ dstID }) => dstID),
  );
  const files: StoredFile[] = [];
  for (const attachment of await tx.batchGetNodes(trc, null, CoreEntityTypes.Attachment, ids)) {
    if (!attachment) continue;
    for (const field of ['recognition', 'alternateData']) await forget(trc, tx, attachment, field);
    const { hash, url } = attachment.NodeFields.data as { hash: string; url?: string | null };
    if (url) files.push({ parentID: note.id, hash, remoteUrl: url });
  }
  return files;
}

/** The person's marks are one record, so two changes of it must not cross. */
let marking: Promise<unknown> = Promise.resolve();

async function toggle(
  { id, setOffline, clearData }: Args,
  context: ResolverContext,
  files: OfflineFiles,
  strategy: OfflineContentStrategy,
): Promise<void> {
  const { trc, localSettings, multiUserProvider } = context;
  const db = validateDB(context);
  await db.runMutator(trc, 'notebookSetMarkedForOffline', { notebook: id, markedForOffline: setOffline });
  const userID = (await multiUserProvider.getCurrentUserID(trc, null)) ?? 0;
  const marked = marking.then(() =>
    updateOfflineNbsInLocalSettings(trc, localSettings, userID, null, id, setOffline),
  );
  marking = marked.catch(() => {});
  await marked;

  const name = 'notebookToggleAvailableOffline';
  const left: StoredFile[] = [];
  if (setOffline ? strategy !== OfflineContentStrategy.NONE : clearData) {
    const notebook = { id, type: CoreEntityTypes.Notebook };
    for (const slice of chunkArray(await getNotebookNoteIDs(trc, db.storage, notebook), SLICE))
      await db.transactSyncedStorage(trc, name, async (tx) => {
        for (const note of await tx.batchGetNodes(trc, null, CoreEntityTypes.Note, slice))
          if (note && setOffline) await wantContent(trc, tx, id, note);
          else if (note) left.push(...(await dropContent(trc, tx, note)));
      });
  }
  await db.transactSyncedStorage(trc, name, async (tx) => {
    if (setOffline) await updateContentDownloadForNotebook(trc, tx, id);
    // Where everything is kept, what is still to come stays wanted.
    else if (clearData || strategy === OfflineContentStrategy.SELECTIVE)
      await deletePendingOfflineNotebookSyncState(trc, tx, id);
  });
  for (const file of left)
    await files
      .deleteResource(trc, file)
      .catch((error) => logger.warn('A downloaded file could not be removed', error));
}

export function addMarkedForOfflineMutators(
  mutators: Record<string, EntryOrFactory>,
  files: OfflineFiles,
  strategy: OfflineContentStrategy,
): void {
  mutators.notebookToggleAvailableOffline = {
    type: GenericMutationResult,
    args: schemaToGraphQLArgs({ id: 'ID', setOffline: 'boolean', clearData: 'boolean?' }),
    async resolve(_parent, args: Args, context) {
      await toggle(args, context, files, strategy);
      return { success: true };
    },
  };
}
