/*
 * Takes a notebook out of its stack, or removes a whole stack once the user has confirmed, and
 * shows a toast with the stack's name on success. Errors are logged and not passed on, so callers
 * can't tell from the promise whether it worked.
 */
import { createLogger } from '../../../core/logger';
import {
  getStackName,
  notebookLabelQuery,
  notebookStackQuery,
  removeNotebookFromStackMutation,
  stackRemoveMutation,
} from '../../data';
import { textsOf } from '../../i18n';
import { SimpleToastContent, showAlert, showToast } from '../../kit';
import { tellOf } from './tellOf';

const logger = createLogger('ui');
const text = textsOf('Stacks');

export async function removeNotebookFromStack(notebook: string): Promise<void> {
  let stack: string;
  try {
    // Read before the removal, because afterwards the notebook no longer tells which stack it was
    // in. Both the mutation and the toast need it.
    stack = (await notebookStackQuery.execute({ id: notebook })) ?? '';
    await removeNotebookFromStackMutation.execute({ stack, notebook });
  } catch (error) {
    logger.error('Failed to remove notebook from stack', error);
    // Leaves before the toast, which would otherwise report a success.
    return;
  }
  const name = getStackName(stack).trim();
  // The notebook's name is only needed for the log.
  notebookLabelQuery
    .execute({ id: notebook })
    .then((label) => logger.info('Removed notebook from stack:', stack, name, ':', `|${notebook}|:`, label))
    .catch(() => {});
  tellOf(name, (stack_name) => text('removeNotebookFromStackToastSucceedFeedbackMessage', { stack_name }));
}

/** The stack's notebooks stay. `leaveList` closes the list of the stack, which no longer exists. */
export function askToRemoveStack(stack: string, leaveList: () => void): void {
  // Runs only from the confirming button; cancelling changes nothing and leaves the list open.
  const remove = async () => {
    try {
      await stackRemoveMutation.execute({ stack });
      // The name is derived from the stack's id, so it is still available after the removal.
      const name = stack ? getStackName(stack) : '';
      logger.info('Removed stack:', stack, name);
      const removed = text('stackRemovalDialogSucceedFeedbackMessage', { stack_name: name });
      showToast({ data: <SimpleToastContent text={removed} />, position: 'bottom' });
    } catch (error) {
      logger.error('Failed to remove stack', error);
    }
    leaveList();
  };
  showAlert(text('stackRemovalDialogTitleQuestion'), text('stackRemovalDialogMessage'), [
    { text: text('stackRemovalDialogCancelButton'), style: 'cancel' },
    {
      text: text('stackRemovalDialogProceedButton'),
      style: 'destructive',
      onPress: () => void remove(),
    },
  ]);
}
