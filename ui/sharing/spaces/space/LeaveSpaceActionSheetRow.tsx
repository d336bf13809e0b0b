/*
 * A row of an action sheet with which the user leaves a space after confirming it. Without a
 * connection a different row explains why that isn't possible. Otherwise pressing it closes the
 * sheet and asks, with a text that depends on the other members, or refuses if the user is the
 * last manager. Only the confirmed alert starts leave, which closes the space's screen and then
 * calls the service.
 */
import { createLogger } from '../../../../core/logger';
import {
  forceDownSyncMutation,
  leaveSpaceMutation,
  spaceLabelQuery,
  spaceMembershipQuery,
  useIsInternetReachable,
  useLogErrorOnce,
  useSubscription,
} from '../../../data';
import { textsOf } from '../../../i18n';
import { ActionSheetRowTitle, type PictureLike, showAlert } from '../../../kit';
import { NoConnectionActionSheetRow } from '../../../notes/options/NoConnectionActionSheetRow';
import { tellOf } from '../../../notes/options/tellOf';
import { isLastManager } from '../../share/accessRows';

const logger = createLogger('ui');
const text = textsOf('Spaces');
const alertText = textsOf('Alert');

interface Props {
  id: string;
  title: string;
  image: PictureLike;
  /** Closes the sheet. */
  onPress(): void;
  /** Leaves the space's own screen, which has nothing to show any more. */
  onLeaveScreen(): void;
}
export function LeaveSpaceActionSheetRow({ id, title, image, onPress, onLeaveScreen }: Props) {
  // Only a definite true will do: while reachability is unknown the row behaves as if offline.
  const isReachable = useIsInternetReachable() === true;
  const { data: name, error } = useSubscription(spaceLabelQuery, { id });
  const { data: members } = useSubscription(spaceMembershipQuery, { id });
  useLogErrorOnce(error && [error], 'LeaveSpaceActionSheetRow');
  // Stands below the subscriptions because React needs the same hooks to run on each render, with
  // or without a connection.
  if (!isReachable)
    return (
      <NoConnectionActionSheetRow
        title={title}
        image={image}
        alertDescription={text('noConnectionLeaveSpace')}
        onPress={onPress}
      />
    );

  // Undefined while the members are loading; ask then skips the check for the last manager and
  // uses the general text.
  const own = members?.find(({ recipientIsMe }) => recipientIsMe);
  const leave = async () => {
    onLeaveScreen();
    try {
      await leaveSpaceMutation.execute({ id });
      logger.info('Leave space success:', id, name?.trim());
      tellOf(name ?? '', (SPACE) => text('leaveSpaceToastMessage', { SPACE }));
      // The next synchronization would take its notes away a little later.
      forceDownSyncMutation.execute().catch(() => {});
    } catch (problem) {
      logger.error('Failed to leave space:', id, name?.trim(), '->', problem);
    }
  };
  const ask = () => {
    // The sheet closes first, so that the alert doesn't have to appear over it.
    onPress();
    // There would be no one to invite people or to change the space.
    if (own && isLastManager(own, members!)) return showAlert(title, text('lastManagerLeaveSpace'));
    // True only if the single member is the user. With two members, or while they are unknown, the
    // general confirmation is shown.
    const isAlone = own && members!.length === 1;
    const outcome = isAlone ? 'leaveSpaceAloneDescription' : 'leaveSpaceConfirmationDescription';
    showAlert(text('leaveSpaceConfirmationTitle'), text(outcome), [
      { text: alertText('alertCancelButtonTitle'), style: 'cancel' },
      { text: alertText('alertLeaveButtonTitle'), style: 'destructive', onPress: () => void leave() },
    ]);
  };
  return <ActionSheetRowTitle title={title} image={image} isDestructive onPress={ask} />;
}
