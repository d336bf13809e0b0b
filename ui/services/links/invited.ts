import { createLogger, logAndDiscardError } from '../../../core/logger';
import { acceptInvitationMutation, forceDownSyncMutation, gql } from '../../data';
import { textsOf, translate } from '../../i18n';
import { host, showAlert, showNoConnection } from '../../kit';

const logger = createLogger('links');
const text = textsOf('SharedWithMe');
const invitationQuery = gql('query ($id: String!) { Invitation(id: $id) { id label sharer { label } } }');

/** What the account doesn't have may come with the next download, for instance right after a sign-in. */
export const lookForNews = (): Promise<unknown> =>
  logAndDiscardError(forceDownSyncMutation.execute(), 'Could not look for news');

/** If the note was offered by someone else, asks whether to add it and opens it then. Answers whether it was. */
export async function offerInvited(guid: string, open: () => Promise<void>): Promise<boolean> {
  const invitation = await invitationQuery.execute({ id: `Invitation:${guid}` }).catch(() => null);
  if (!invitation) return false;
  const accept = async () => {
    if (host().network.isInternetReachable === false) return showNoConnection(text('needInternetNote'));
    try {
      await acceptInvitationMutation.execute({ invitation: invitation.id });
      await lookForNews();
      await open();
    } catch (error) {
      logger.error('Could not add the note of a link:', guid, error);
      showAlert(text('failedToAddAlertTitleNote'), text('failedToAddAlertMessageNote'));
    }
  };
  const SHARER_NAME = invitation.sharer?.label || text('unknownSharerNameLabel');
  showAlert(invitation.label, text('sharedBy', { SHARER_NAME }), [
    { text: translate('Alert', 'alertCancelButtonTitle'), style: 'cancel' },
    { text: text('addButtonTitle'), onPress: () => void accept() },
  ]);
  return true;
}
