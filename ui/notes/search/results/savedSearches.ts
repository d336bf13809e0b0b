/*
 * Adds and removes shortcuts for saved searches, and asks before a saved search is deleted.
 */
import { createLogger } from '../../../../core/logger';
import { deleteSavedSearchMutation } from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import { showAlert } from '../../../kit';
import { addShortcut, isShortcut, removeFromShortcuts } from '../../options';

const logger = createLogger('search');

/** Does nothing when there is a shortcut already. */
export async function saveSearchAsShortcut(savedSearchID: string) {
  let isOne: boolean;
  try {
    isOne = await isShortcut(savedSearchID);
  } catch (error) {
    // When it can't be told whether a shortcut exists, none is added. A failure of addShortcut
    // itself isn't caught here and reaches the caller.
    logger.error('Failed to save search as shortcut: ', error);
    return undefined;
  }
  return isOne ? undefined : addShortcut(savedSearchID);
}
export const removeSearchFromShortcuts = (savedSearchID: string) => removeFromShortcuts(savedSearchID);

export function showDeleteSavedSearchAlert(id: string, label: string, onDeleted: () => void): void {
  const remove = async () => {
    try {
      await deleteSavedSearchMutation.execute({ savedSearchID: id });
      logger.info('Deleted saved search:', id, label);
      // Runs only after the deletion has succeeded; after a failure the caller hears nothing and
      // the error is logged.
      onDeleted();
    } catch (error) {
      logger.error('Failed to delete on Alert: ', error);
    }
  };
  const text = textsOf('SaveSearch');
  showAlert(text('deleteSavedSearchAlertMain'), text('deleteSavedSearchAlertDescription'), [
    { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
    {
      text: translate(I18NTable.Alert, 'alertDeleteButtonTitle'),
      style: 'destructive',
      // The promise can be dropped because remove catches its own errors.
      onPress: () => void remove(),
    },
  ]);
}
