import { forceDownSyncMutation } from '../../data/documents';
import { noteCheckForUpdatesMutation } from '../documents';
import { isNotFoundError } from './failureKinds';

/**
 * Asks the service for the newest state of the note. If this device doesn't have the note yet, the next download brings it.
 */
export async function checkForUpdates(id: string): Promise<void> {
  try {
    await noteCheckForUpdatesMutation.execute({ id });
  } catch (error) {
    if (!isNotFoundError(error as Error)) throw error;
    if (!(await forceDownSyncMutation.execute())) throw error;
  }
}
