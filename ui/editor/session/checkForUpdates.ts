import { forceDownSyncMutation } from '../../data/documents';
import { noteCheckForUpdatesMutation } from '../documents';
import { isNotFoundError } from './failureKinds';

/** Asks the service for the note as it is now. One that is new to this device comes with the next download. */
export async function checkForUpdates(id: string): Promise<void> {
  try {
    await noteCheckForUpdatesMutation.execute({ id });
  } catch (error) {
    if (!isNotFoundError(error as Error)) throw error;
    if (!(await forceDownSyncMutation.execute())) throw error;
  }
}
