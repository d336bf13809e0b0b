import { AuthError } from '../../core/errors';
import { logger } from '../../core/logger';
import type { Trace } from '../../core/trace';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { NodeRecord } from '../contracts/graph';
import { ErrorWithCleanup } from '../convert/errorWithCleanup';
import {
  acceptPartialNotebook,
  acceptSharedNote,
  InvitationConverter,
  SHARED_NOTES,
} from '../convert/invitation';
import { convertSharedNbGuidToPartialNbGuid, type LinkedMap } from '../convert/linked';
import { unlessResting } from './activity';
import { getConverterParamsFromSyncParams } from './state';
import type { SyncParams } from './types';

/**
 * Joins notes that are shared singly and needn't be accepted here: the user has done that on another device, or they come
 * from colleagues. The latter are in the lists already, but the user can only write in them after joining.
 */
export async function joinSharedNotes(trc: Trace, params: SyncParams): Promise<void> {
  const { personalAuth, thriftComm } = params;
  const storage = params.syncEngine.graphStorage;
  const isDue = async ({ id, NodeFields }: NodeRecord<'Invitation'>) => {
    if (NodeFields.invitationType !== 'NOTE') return false;
    const guid = InvitationConverter.convertGuidToService(id);
    if (await storage.getSyncState(trc, null, [...SHARED_NOTES, guid])) return false;
    if (NodeFields.internal_attachment.isAccepted) return true;
    const note = await storage.getNode(trc, null, { id: guid, type: CoreEntityTypes.Note });
    return note?.syncContexts.includes(VAULT_USER_CONTEXT);
  };
  for (const invitation of await storage.getGraphNodesByType(trc, null, CoreEntityTypes.Invitation)) {
    if (!(await isDue(invitation))) continue;
    await params.yieldCheck;
    try {
      await unlessResting(params.syncEngine, invitation.id, () =>
        storage.transactAside(trc, 'joinSharedNote', async (tx) => {
          const own = await getConverterParamsFromSyncParams(trc, tx, params);
          await acceptSharedNote(trc, { ...own, personalAuth, thriftComm }, invitation).catch((error) => {
            // The share has ended, and the invitation goes with it.
            if (!(error instanceof ErrorWithCleanup)) throw error;
          });
        }),
      );
    } catch (error) {
      if (error instanceof AuthError) throw error;
      logger.warn(`Could not join ${invitation.id}, which stays as it is`, error);
    }
  }
}

/** Joins shared notebooks that the user has accepted on another device, or before they have signed in here. */
export async function joinLinkedNotebooks(trc: Trace, params: SyncParams): Promise<void> {
  const { personalAuth, thriftComm } = params;
  const { graphStorage } = params.syncEngine;
  const sharing = await graphStorage.getSyncState<{
    linkedNotebooks?: LinkedMap;
    sharedNotebooks?: Record<string, unknown>;
  }>(trc, null, ['sharing']);
  for (const { sharedNotebookGlobalId } of Object.values(sharing?.linkedNotebooks ?? {})) {
    if (sharing?.sharedNotebooks?.[sharedNotebookGlobalId]) continue;
    await params.yieldCheck;
    const ref = {
      id: convertSharedNbGuidToPartialNbGuid(sharedNotebookGlobalId),
      type: CoreEntityTypes.Notebook,
    };
    try {
      await unlessResting(params.syncEngine, ref.id, () =>
        graphStorage.transactAside(trc, 'joinLinkedNotebook', async (tx) => {
          const notebook = await tx.getNode(trc, null, ref);
          if (!notebook) return;
          const own = {
            ...(await getConverterParamsFromSyncParams(trc, tx, params)),
            personalAuth,
            thriftComm,
          };
          await acceptPartialNotebook(trc, own, PERSONAL_USER_CONTEXT, notebook).catch((error) => {
            // The share has ended, and the notebook goes from the list.
            if (!(error instanceof ErrorWithCleanup)) throw error;
          });
        }),
      );
    } catch (error) {
      // It stays in the list by its name, and doesn't hold up the others.
      logger.warn(`Could not join ${ref.id}`, error);
    }
  }
}
