/** Notebooks whose contents are all kept on the device. */
import { NotFoundError } from '../../../core/errors';
import {
  deletePendingOfflineNotebookSyncState,
  dropNoteContents,
  seedPendingOfflineNotebook,
  updateOfflineNbsInLocalSettings,
} from '../../convert/offline';
import { schemaToGraphQLArgs } from '../../engine/surface/types';
import { CoreEntityTypes } from '../../model/constants';
import { validateDB } from '../requestContext';
import { GenericMutationResult } from '../results';
import type { CurrentSync } from '../syncState';
import { OfflineContentStrategy, type ResolverEntry } from '../types';

/** Keeps all contents of a notebook on the device, or no longer. */
export function addMarkedForOfflineMutators(
  mutators: Record<string, ResolverEntry>,
  current: CurrentSync,
  strategy: OfflineContentStrategy,
): void {
  mutators.notebookToggleAvailableOffline = {
    type: GenericMutationResult,
    args: schemaToGraphQLArgs({ id: 'ID', setOffline: 'boolean', clearData: 'boolean?' }),
    async resolve(_parent, args: { id: string; setOffline: boolean; clearData?: boolean }, context) {
      const db = validateDB(context);
      const { trc, localSettings } = context;
      const ref = { id: args.id, type: CoreEntityTypes.Notebook };
      const { node, syncContext } = await db.getNodeWithContext(context, ref);
      const userID = await context.multiUserProvider.getCurrentUserID(trc, null);
      if (!node || !syncContext || userID === null) throw new NotFoundError(args.id, 'Notebook not found');
      await updateOfflineNbsInLocalSettings(trc, localSettings, userID, null, args.id, args.setOffline);
      await db.transactSyncedStorage(trc, 'notebookToggleAvailableOffline', async (tx) => {
        const NodeFields = { markedForOffline: args.setOffline };
        await tx.updateNode(trc, syncContext, ref, { NodeFields });
        // Where everything is kept anyway, a mark changes nothing about what is downloaded.
        if (strategy !== OfflineContentStrategy.SELECTIVE) return;
        if (args.setOffline) await seedPendingOfflineNotebook(trc, tx, args.id);
        else await deletePendingOfflineNotebookSyncState(trc, tx, args.id);
        if (!args.setOffline && args.clearData) await dropNoteContents(trc, tx, args.id);
      });
      if (args.setOffline) await current()?.syncManager.handleImmediateContentFetchSync(trc, {}, false);
      return { success: true };
    },
  };
}
