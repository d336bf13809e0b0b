/** Notebooks whose contents are all kept on the device. */
import { NotFoundError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { OfflineContentStrategy, type ResolverEntry } from '../../contracts/plugins';
import {
  deletePendingOfflineNotebookSyncState,
  dropNoteContents,
  getOfflineNbsFromLocalSettings,
  placesOfMark,
  seedPendingOfflineNotebook,
  updateOfflineNbsInLocalSettings,
} from '../../convert/offline';
import { validateDB } from '../../engine/surface/requestContext';
import { GenericMutationResult } from '../../engine/surface/results';
import { operation } from '../../engine/surface/types';
import type { CurrentSync } from '../syncState';

const logger = createLogger('vellora:offline');

/** Choices wait for each other. Otherwise an earlier one might delete what a later one has just downloaded. */
let choosing: Promise<unknown> = Promise.resolve();
function inTurn<T>(choose: () => Promise<T>): Promise<T> {
  const run = choosing.then(choose);
  choosing = run.catch(() => {});
  return run;
}

/** Adds the mutations that mark a notebook to be kept on the device, or no longer. */
export function addMarkedForOfflineMutators(
  mutators: Record<string, ResolverEntry>,
  current: CurrentSync,
): void {
  mutators.notebookToggleAvailableOffline = operation(
    GenericMutationResult,
    { id: 'ID', setOffline: 'boolean', clearData: 'boolean?' },
    async (args, context) => {
      const db = validateDB(context);
      const { trc, localSettings } = context;
      const { id, setOffline, clearData } = args;
      const userID = await context.multiUserProvider.getCurrentUserID(trc, null);
      if (userID === null) throw new NotFoundError(id, 'Notebook not found');
      // This shows at once, even for a notebook that the service doesn't know yet.
      const mark = { notebook: id, markedForOffline: setOffline };
      await db.runMutator(trc, 'notebookSetMarkedForOffline', mark);
      await inTurn(async () => {
        const sync = current();
        await updateOfflineNbsInLocalSettings(trc, localSettings, userID, null, id, setOffline);
        if (!setOffline) await sync?.keepOnlyMarked(trc, userID);
        // As long as everything is kept, the mark doesn't change what is downloaded.
        if (sync?.offlineContentStrategy !== OfflineContentStrategy.SELECTIVE) return;
        const left = await db.transactSyncedStorage(trc, 'notebookToggleAvailableOffline', async (tx) => {
          const marks = (await getOfflineNbsFromLocalSettings(trc, localSettings, userID)) ?? {};
          const files = [];
          for (const place of await placesOfMark(trc, tx, id, marks)) {
            if (setOffline) await seedPendingOfflineNotebook(trc, tx, place);
            else await deletePendingOfflineNotebookSyncState(trc, tx, place);
            if (!setOffline && clearData) files.push(...(await dropNoteContents(trc, tx, place)));
          }
          return files;
        });
        for (const file of left)
          await sync.resourceManager
            ?.deleteResource?.(trc, file)
            .catch((error) => logger.warn('A downloaded file could not be removed', error));
      });
      if (setOffline) await current()?.syncManager.handleImmediateContentFetchSync(trc, {}, false);
      return { success: true };
    },
  );
  /**
   * Keeps either all notes on the device, even those that aren't in any notebook that can be marked, or only marked
   * notebooks. Calling it again without a change costs nothing.
   */
  mutators.notebooksKeepAllOffline = operation(
    GenericMutationResult,
    { keepAll: 'boolean?' },
    async ({ keepAll }, context) => {
      const { trc } = context;
      const sync = current();
      const userID = await context.multiUserProvider.getCurrentUserID(trc, null);
      if (userID === null || !sync) return { success: true };
      const isMore = await inTurn(async () => {
        if (keepAll !== false) return sync.keepEverything(trc, userID);
        await sync.keepOnlyMarked(trc, userID);
        return false;
      });
      if (isMore) await sync.syncManager.handleImmediateContentFetchSync(trc, {}, false);
      return { success: true };
    },
  );
}
