import { isNotFoundError } from '../../../core/errors';
import { forceDownSyncMutation } from '../../data/documents';
import { noteCheckForUpdatesMutation } from '../documents';

/**
 * Asks the service for the newest state of the note. If this device doesn't have the note yet, the next download brings it.
 */
export async function checkForUpdates(id: string): Promise<void> {
  try {
    await noteCheckForUpdatesMutation.execute({ id });
  } catch (error) {
    if (!isNotFoundError(error)) throw error;
    if (!(await forceDownSyncMutation.execute())) throw error;
  }
}
