import { createLogger } from '../../../core/logger';
import {
  forceDownSyncMutation,
  notebookDeleteMutation,
  notebookLabelQuery,
  notebookLeaveMutation,
  useIsInternetReachable,
  useLogErrorOnce,
  useSubscription,
} from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { type PictureLike, showAlert } from '../../kit';
import { NoConnectionActionSheetRow } from './NoConnectionActionSheetRow';
import { NotebookActionWithConfirmationRow } from './NotebookActionWithConfirmationRow';

const logger = createLogger('ui');
const text = textsOf('Notebooks');
const alertText = textsOf('Alert');

interface Props {
  title: string;
  image: PictureLike;
  notebookID: string;
  isDisabled?: boolean;
  /** Closes the sheet. */
  onPress(): void;
  /** Leaves the notebook's own screen, which has nothing to show any more. */
  onLeaveScreen(): void;
}

/** The notebook's name; null when it can't be read, and then the row isn't drawn. */
function useNotebookName(id: string, tag: string): string | undefined | null {
  const { data, error, errors } = useSubscription(notebookLabelQuery, { id });
  const problems = errors ?? (error ? [error] : undefined);
  useLogErrorOnce(problems, tag);
  return problems?.length ? null : (data ?? undefined);
}
export function NotebookDeleteActionSheetRow({
  title,
  image,
  notebookID,
  isDisabled,
  onPress,
  onLeaveScreen,
}: Props) {
  const name = useNotebookName(notebookID, 'NotebookDeleteActionSheetRow');
  if (name === null) return null;
  const notebook = name ?? '';
  const remove = async () => {
    try {
      await notebookDeleteMutation.execute({ notebook: notebookID });
      logger.info('Notebook deleted:', `|${notebookID}|:`, name);
      onLeaveScreen();
      return true;
    } catch (error) {
      logger.error('Failed to delete notebook:', `|${notebookID}|:`, name, error);
      showAlert(text('deleteNotebookFailedTitle', { notebook }), text('deleteNotebookFailedMessage'));
      return false;
    }
  };
  return (
    <NotebookActionWithConfirmationRow
      rowTitle={title}
      rowIcon={image}
      messageTitle={text('deleteNotebookConfirmationTitle', { notebook })}
      messageBody={text('deleteNotebookConfirmationMessage')}
      notebookName={name}
      toastMessage={(NOTEBOOK_NAME) => text('deleteNotebookToastMessage', { NOTEBOOK_NAME })}
      cancelButtonText={alertText('alertCancelButtonTitle')}
      actionButtonText={alertText('alertDeleteButtonTitle')}
      onActionPress={remove}
      isDisabled={isDisabled}
      onPress={onPress}
    />
  );
}

export function NotebookLeaveActionSheetRow({
  title,
  image,
  notebookID,
  isDisabled,
  onPress,
  onLeaveScreen,
}: Props) {
  const isReachable = useIsInternetReachable() === true;
  const name = useNotebookName(notebookID, 'NotebookLeaveActionSheetRow');
  if (name === null) return null;
  if (!isReachable)
    return (
      <NoConnectionActionSheetRow
        title={title}
        image={image}
        alertDescription={translate(I18NTable.SharedWithMe, 'noConnectionLeaveJoinedNotebook')}
        onPress={onPress}
      />
    );
  const notebook = name ?? '';
  const leave = async () => {
    onLeaveScreen();
    try {
      await notebookLeaveMutation.execute({ notebook: notebookID });
    } catch (error) {
      logger.error('Failed to leave a notebook:', `|${notebookID}|:`, name, error);
      showAlert(text('leaveNotebookFailedTitle', { notebook }), text('leaveNotebookFailedMessage'));
      return false;
    }
    logger.info('Notebook leave success:', `|${notebookID}|:`, name);
    // The next synchronization would bring the same a little later.
    forceDownSyncMutation.execute().catch(() => {});
    return true;
  };
  return (
    <NotebookActionWithConfirmationRow
      rowTitle={title}
      rowIcon={image}
      messageTitle={text('leaveNotebookConfirmationTitle', { notebook })}
      messageBody={text('leaveNotebookConfirmationMessage')}
      notebookName={name}
      toastMessage={(NOTEBOOK_NAME) => text('leftNotebookToastMessage', { NOTEBOOK_NAME })}
      cancelButtonText={alertText('alertCancelButtonTitle')}
      actionButtonText={alertText('alertLeaveButtonTitle')}
      onActionPress={leave}
      isDisabled={isDisabled}
      onPress={onPress}
    />
  );
}
