/*
 * Wraps a deletion in a check whether the note is the one for new tasks. A string as the answer
 * leads to a question first; with any other answer `remove` runs at once.
 */
import type { Answered } from '../../data/client';
import { noteIsDefaultTaskNoteQuery } from '../../data/documents';
import { featuresEnabled } from '../../data/features';
import { textsOf } from '../../i18n';
import { showAlert } from '../../kit';
import { logger } from './log';

const text = textsOf('Tasks');

/** A deletion that asks first if the note is the one for new tasks. It resolves once it is done or won't be. */
export const checkDefaultTaskNoteBeforeDelete =
  (id: string | null | undefined, remove: () => unknown) => async (): Promise<void> => {
    if (!id) return;
    let settings: Answered<typeof noteIsDefaultTaskNoteQuery>;
    try {
      settings = await noteIsDefaultTaskNoteQuery.execute({
        id,
        isTasksFeatureEnabled: featuresEnabled.tasks,
      });
    } catch (error) {
      // Nothing is deleted after a failed check, since it isn't known whether the user should have
      // been asked.
      logger.error('Checking for default Task note', error);
      return;
    }
    if (typeof settings !== 'string') {
      await remove();
      return;
    }
    // The alert can't be cancelled, so one of the two buttons has to end this wait: the first at
    // once, the second when the promise from `remove` settles.
    await new Promise<void>((resolve) =>
      showAlert(
        text('taskNoteDeleteConfirmationTitle'),
        text('taskNoteDeleteConfirmationDescription'),
        [
          { text: text('taskNoteDeleteConfirmationCancel'), onPress: resolve },
          {
            text: text('taskNoteDeleteConfirmationConfirm'),
            style: 'destructive',
            onPress: () => void Promise.resolve(remove()).finally(resolve),
          },
        ],
        { cancelable: false },
      ),
    );
  };
