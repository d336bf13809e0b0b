/*
 * Draws the row that makes one notebook available offline. A subscription tells whether it is
 * marked already, which decides the title and whether the row is disabled. A press records an
 * event, sets the offline preference to selected notebooks, turns on the download of this one,
 * shows a toast and closes the sheet.
 */
import { useContext } from 'react';
import { OfflineNotebooksContext } from '../../account/offline/settings';
import {
  notebookMarkedForOfflineQuery,
  OfflineNotebooksSetting,
  recordClientEvent,
  UserPreferenceKeys,
  useSubscription,
  useUserPreferences,
} from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { ActionSheetRowTitle, DownloadIcon, showToast, useKeptPress } from '../../kit';

const text = textsOf('Actions');

interface Props {
  /** The notebook. */
  id: string;
  /** Closes the sheet. */
  onPress(): void;
}
/** Keeps a notebook on the device, with all that is in it. */
export function OfflineNotebookActionSheetRow({ id, onPress }: Props) {
  const userPrefs = useUserPreferences();
  const { toggleDownloadNotebook } = useContext(OfflineNotebooksContext);
  const { data: isMarked, loading } = useSubscription(notebookMarkedForOfflineQuery, { id });
  const [download] = useKeptPress(!loading, () => {
    // The row isn't disabled while the mark is unknown, so a press may turn out to be for a
    // notebook that is marked already. It then changes nothing and leaves the sheet open.
    if (isMarked) return;
    recordClientEvent({
      category: 'notebook',
      action: 'set-notebook-offline',
      label: 'notebook>overflow>offline-notebooks',
    });
    // Replaces whatever setting was stored, before this notebook is added to the selected ones.
    userPrefs.setValue(OfflineNotebooksSetting.DownloadSelected, UserPreferenceKeys.OfflineNotebooks);
    toggleDownloadNotebook(true, id);
    showToast({
      data: translate(I18NTable.NotebookSettings, 'downloadingNotebookNoName'),
      position: 'bottom',
      isLasting: true,
    });
    onPress();
  });
  return (
    <ActionSheetRowTitle
      title={text(isMarked ? 'availableOfflineActionTitle' : 'makeAvailableOfflineActionTitle')}
      image={DownloadIcon}
      isDisabled={isMarked === true}
      onPress={download}
    />
  );
}
