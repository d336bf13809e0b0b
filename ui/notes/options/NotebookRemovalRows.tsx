/*
 * Draws the rows that delete a notebook or leave one. Both subscribe to the notebook's name and
 * hand a confirmation row their texts and an async action; that row asks, closes the sheet, awaits
 * the action and shows a toast if it answers true. The row for leaving first deals with two cases,
 * no network and a last manager, which it explains instead of asking. Deleting leaves the
 * notebook's screen after it succeeded, whereas leaving does so before the request is sent.
 */
import { createLogger } from '../../../core/logger';
import {
  forceDownSyncMutation,
  gql,
  membershipFields,
  notebookDeleteMutation,
  notebookLabelQuery,
  notebookLeaveMutation,
  useIsInternetReachable,
  useLogErrorOnce,
  useSubscription,
} from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { ActionSheetRowTitle, type PictureLike, showAlert } from '../../kit';
import { isLastManager } from '../../sharing/share/accessRows';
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
  // Puts a single error into the same form as a list of them, so that the logging and the test for
  // null handle both alike.
  const problems = errors ?? (error ? [error] : undefined);
  useLogErrorOnce(problems, tag);
  // Undefined means that there is no name so far, and the row is still drawn; null means failure.
  // A null label is turned into undefined, so that it isn't taken for a failure.
  return problems?.length ? null : (data ?? undefined);
}
const rowOf = ({ title, image, isDisabled, onPress }: Props, notebookName: string | undefined) => ({
  rowTitle: title,
  rowIcon: image,
  notebookName,
  cancelButtonText: alertText('alertCancelButtonTitle'),
  isDisabled,
  onPress,
});

export function NotebookDeleteActionSheetRow(props: Props) {
  const { notebookID, onLeaveScreen } = props;
  const name = useNotebookName(notebookID, 'NotebookDeleteActionSheetRow');
  if (name === null) return null;
  const notebook = name ?? '';
  const remove = async () => {
    try {
      await notebookDeleteMutation.execute({ notebook: notebookID });
      logger.info('Notebook deleted:', `|${notebookID}|:`, name);
      // Reached only when the mutation succeeded. After a failure the person stays on the
      // notebook's screen, and the false below keeps the toast from being shown.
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
      {...rowOf(props, name)}
      messageTitle={text('deleteNotebookConfirmationTitle', { notebook })}
      messageBody={text('deleteNotebookConfirmationMessage')}
      toastMessage={(NOTEBOOK_NAME) => text('deleteNotebookToastMessage', { NOTEBOOK_NAME })}
      actionButtonText={alertText('alertDeleteButtonTitle')}
      onActionPress={remove}
    />
  );
}

const notebookMembersQuery = gql(
  `query ($id: String!) { Notebook(id: $id) { inWorkspace CommandPolicy { canMakeDefault } ${membershipFields} } }`,
);
/**
 * Whether the user can't leave only because the others would have no manager. The default notebook, and those in a space,
 * can't be left in any case.
 */
function useIsNeeded({ notebookID, isDisabled }: Props): boolean {
  // Skipped for an enabled row, which needs no reason why the notebook can't be left.
  const { data } = useSubscription(notebookMembersQuery, { id: notebookID }, { skip: !isDisabled });
  // Without data the answer is false, so the row stays an ordinary disabled one until the members
  // are known.
  if (!data || data.inWorkspace || !data.CommandPolicy.canMakeDefault) return false;
  const own = data.memberships?.find(({ recipientIsMe }) => recipientIsMe);
  // Having found `own` proves that there are memberships, which the `!` relies on.
  return own !== undefined && isLastManager(own, data.memberships!);
}

export function NotebookLeaveActionSheetRow(props: Props) {
  const { title, image, notebookID, onPress, onLeaveScreen } = props;
  const isReachable = useIsInternetReachable() === true;
  const isNeeded = useIsNeeded(props);
  const name = useNotebookName(notebookID, 'NotebookLeaveActionSheetRow');
  // Stands after all the hooks, since React needs the same hooks to run on every render.
  if (name === null) return null;
  // Comes before the case of the last manager, so someone to whom both apply is told about the
  // network.
  if (!isReachable)
    return (
      <NoConnectionActionSheetRow
        title={title}
        image={image}
        alertDescription={translate(I18NTable.SharedWithMe, 'noConnectionLeaveJoinedNotebook')}
        onPress={onPress}
      />
    );
  if (isNeeded) {
    const explain = () => {
      onPress();
      showAlert(title, text('lastManagerLeaveNotebook'));
    };
    // Drawn without isDisabled, although the prop is set in this case, so that a press can give
    // the reason.
    return <ActionSheetRowTitle title={title} image={image} isDestructive onPress={explain} />;
  }
  const notebook = name ?? '';
  const leave = async () => {
    // Goes first, so that the notebook's screen is left before the notebook itself is. If the
    // request then fails, the person is no longer on that screen, and the alert tells them.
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
    // Doesn't wait for the synchronization, whose failure doesn't change that the notebook was
    // left.
    return true;
  };
  return (
    <NotebookActionWithConfirmationRow
      {...rowOf(props, name)}
      messageTitle={text('leaveNotebookConfirmationTitle', { notebook })}
      messageBody={text('leaveNotebookConfirmationMessage')}
      toastMessage={(NOTEBOOK_NAME) => text('leftNotebookToastMessage', { NOTEBOOK_NAME })}
      actionButtonText={alertText('alertLeaveButtonTitle')}
      onActionPress={leave}
    />
  );
}
