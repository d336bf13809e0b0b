/** The sync contexts of things that others share, and how they end. Their credentials are kept in the secure store. */
import type { Trace } from '../../core/trace';
import { CoreEntityTypes, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { GraphTransaction, SyncContextMetadata } from '../contracts/graph';
import { EmptySyncState, TURBO_SYNC_DEFAULTS } from '../contracts/syncConstants';
import { linkedNotebookSyncContext } from './linked';
import { keepLost } from './returns';

/**
 * Creation takes the context's name from its caller, but `deleteSharedNoteContext` builds it here
 * from the GUID. Both have to agree, or the deletion looks for another context.
 */
export const sharedNoteSyncContext = (noteGuid: string): string => `SharedNote:${noteGuid}`;

const blank = (userID: number, authToken: string, noteStoreUrl: string): SyncContextMetadata => ({
  userID,
  authToken,
  isUser: false,
  isVaultUser: false,
  sharedNotebookNoteStoreUrl: noteStoreUrl,
  turboSyncNoteEditUpdateBuffer: TURBO_SYNC_DEFAULTS.NOTE_EDIT_BUFFER,
  turboSyncNoteIdleUpdateBuffer: TURBO_SYNC_DEFAULTS.NOTE_IDLE_BUFFER,
});

export async function createSharedNotebookSyncContextMetadata(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  ownerID: number,
  authStr: string,
  globalID: string,
  noteStoreUrl: string,
  syncStatePath?: readonly string[],
): Promise<void> {
  const metadata = { ...blank(ownerID, authStr, noteStoreUrl), sharedNotebookGlobalID: globalID };
  await tx.createSyncContext(trc, syncContext, metadata);
  // State that is already stored under the path stays, so creating the context again doesn't set
  // the notebook's synchronization back to the start.
  if (syncStatePath && !(await tx.getSyncState(trc, null, syncStatePath)))
    await tx.replaceSyncState(trc, syncStatePath, EmptySyncState);
}
export async function createSharedNoteSyncContextMetadata(
  trc: Trace,
  tx: GraphTransaction,
  noteGuid: string,
  syncContext: string,
  ownerID: number,
  authStr: string,
  noteStoreUrl: string,
  syncStatePath?: readonly string[] | null,
): Promise<void> {
  const metadata = { ...blank(ownerID, authStr, noteStoreUrl), sharedNoteID: noteGuid };
  await tx.createSyncContext(trc, syncContext, metadata);
  // Unlike for a notebook, the state is reset even if there is one. Without a path, be it
  // undefined or null, it isn't touched.
  if (syncStatePath) await tx.replaceSyncState(trc, syncStatePath, EmptySyncState);
}

/** Removes a context from the graph. Nodes that are also in other contexts stay. */
async function deleteContext(trc: Trace, tx: GraphTransaction, syncContext: string): Promise<void> {
  const { Note, Notebook, Tag, Workspace } = CoreEntityTypes;
  for (const type of [Note, Notebook, Tag, Workspace])
    for (const node of await tx.getGraphNodesByType(trc, null, type)) {
      // The nodes are read without naming a context, so those that belong to other contexts alone
      // have to be passed over.
      if (!node.syncContexts.includes(syncContext)) continue;
      // It comes before the deletion, while the note is still in the graph. Notebooks, tags and
      // workspaces go without this step.
      if (type === Note) await keepLost(trc, tx, node);
      await tx.deleteNode(trc, syncContext, node);
    }
  // Metadata and state go last. If deleting a node throws before that, the context is still known,
  // and a further call can find the nodes that remain.
  await tx.deleteSyncContext(trc, syncContext);
  await tx.deleteSyncState(trc, [syncContext]);
}
export const deleteLinkedNotebookContext = (trc: Trace, tx: GraphTransaction, guid: string): Promise<void> =>
  deleteContext(trc, tx, linkedNotebookSyncContext(guid));
export const deleteSharedNoteContext = (trc: Trace, tx: GraphTransaction, noteGuid: string): Promise<void> =>
  deleteContext(trc, tx, sharedNoteSyncContext(noteGuid));
/** For somebody who has left their business. What they have still written there goes on in their own account. */
export async function deleteBusinessContext(trc: Trace, tx: GraphTransaction): Promise<void> {
  // Without metadata the call does nothing, so it may also be made for an account that has no
  // business context.
  if (await tx.getSyncContextMetadata(trc, null, VAULT_USER_CONTEXT))
    await deleteContext(trc, tx, VAULT_USER_CONTEXT);
}
