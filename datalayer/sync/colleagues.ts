import { AuthError } from '../../core/errors';
import { logger } from '../../core/logger';
import type { Trace } from '../../core/trace';
import { CoreEntityTypes, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { NodeRecord } from '../contracts/graph';
import { ErrorWithCleanup } from '../convert/errorWithCleanup';
import { acceptSharedNote, InvitationConverter } from '../convert/invitation';
import { sharedNoteSyncContext } from '../convert/shareContexts';
import { getConverterParamsFromSyncParams } from './state';
import type { SyncParams } from './types';

/**
 * Joins notes that colleagues have shared singly. They are in the lists already and needn't be accepted, but the user can
 * only write in them after joining.
 */
export async function joinNotesOfColleagues(trc: Trace, params: SyncParams): Promise<void> {
  const { syncEngine, personalAuth, thriftComm } = params;
  const storage = syncEngine.graphStorage;
  const isOpen = async ({ id, NodeFields }: NodeRecord) => {
    if (NodeFields.invitationType !== 'NOTE') return false;
    const guid = InvitationConverter.convertGuidToService(id);
    const note = await storage.getNode(trc, null, { id: guid, type: CoreEntityTypes.Note });
    const contexts = note?.syncContexts ?? [];
    return contexts.includes(VAULT_USER_CONTEXT) && !contexts.includes(sharedNoteSyncContext(guid));
  };
  for (const invitation of await storage.getGraphNodesByType(trc, null, CoreEntityTypes.Invitation)) {
    if (!(await isOpen(invitation))) continue;
    await params.yieldCheck;
    try {
      await syncEngine.transact(trc, 'joinNoteOfColleague', async (tx) => {
        const own = await getConverterParamsFromSyncParams(trc, tx, params);
        await acceptSharedNote(trc, { ...own, personalAuth, thriftComm }, invitation).catch((error) => {
          // The share has ended, and the invitation goes with it.
          if (!(error instanceof ErrorWithCleanup)) throw error;
        });
      });
    } catch (error) {
      if (error instanceof AuthError) throw error;
      logger.warn(`Could not join ${invitation.id}, which stays readable`, error);
    }
  }
}
