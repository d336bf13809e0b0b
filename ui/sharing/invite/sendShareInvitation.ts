/*
 * Sends a written invitation through the mutation for its kind of item and turns the outcome into
 * a boolean. The recipients are first split into known profiles and plain addresses. Once the
 * service has accepted, the follow-up work starts without being awaited, so the caller gets its
 * true without waiting for it. A failure is logged and shown as an alert, whose second button
 * calls the caller's openAgain; it isn't thrown on.
 */
import { createLogger, logAndDiscardError } from '../../../core/logger';
import { verifyEmailOfSender } from '../../account/verifyEmail';
import {
  forceDownSyncMutation,
  getErrorMessage,
  notebookInviteMutation,
  notebookLabelQuery,
  noteInviteMutation,
  noteLabelQuery,
  ShareItemType,
  spaceLabelQuery,
  workspaceInviteMutation,
} from '../../data';
import { I18NTable, translate } from '../../i18n';
import { showAlert } from '../../kit';
import { escapeXML } from '../chat/text';
import type { Draft } from './draft';

const logger = createLogger('sharing');

const names = {
  [ShareItemType.Note]: 'note',
  [ShareItemType.Notebook]: 'notebook',
  [ShareItemType.Space]: 'space',
};
const labels = {
  [ShareItemType.Note]: noteLabelQuery,
  [ShareItemType.Notebook]: notebookLabelQuery,
  [ShareItemType.Space]: spaceLabelQuery,
};

function execute(shareItemType: ShareItemType, id: string, { selectedContacts, privilege, message }: Draft) {
  // A null or undefined profileId becomes an empty array, which flatMap drops. So one contact with
  // profileId p and another with just an address e give profileIDs [p] and emails [e].
  const profileIDs = selectedContacts.flatMap(({ profileId }) => profileId ?? []);
  const emails = selectedContacts.flatMap(({ profileId, email }) => (profileId ? [] : email));
  switch (shareItemType) {
    case ShareItemType.Note: {
      // The pair \r\n comes first in the pattern, so that it turns into one space and not two:
      // "a\r\nb" is sent as "a b". Notebooks keep their line breaks.
      const line = escapeXML(message.replace(/\r\n|[\r\n]/g, ' '));
      return noteInviteMutation.execute({ note: id, emails, profileIDs, privilege, message: line });
    }
    case ShareItemType.Notebook:
      return notebookInviteMutation.execute({
        notebook: id,
        emails,
        profileIDs,
        privilege,
        message: escapeXML(message),
      });
    case ShareItemType.Space:
      return workspaceInviteMutation.execute({ workspace: id, users: profileIDs, privilege });
    default:
      throw new Error('Unexpected shareItemType');
  }
}

/**
 * Returns whether the service has taken it. The screen is gone by then, so a failure asks whether to open the invitation
 * again as it was.
 */
export async function sendShareInvitation(
  shareItemType: ShareItemType,
  id: string,
  draft: Draft,
  openAgain: () => void,
): Promise<boolean> {
  const name = names[shareItemType];
  try {
    // Called inside the try, so the error that execute throws for an unknown type also ends in the
    // alert and a false.
    await execute(shareItemType, id, draft);
    // Brings the names of those who were unknown until now.
    void logAndDiscardError(forceDownSyncMutation.execute(), 'Could not look for news');
    // Spaces are joined without a letter.
    if (shareItemType !== ShareItemType.Space) void verifyEmailOfSender();
    // The label is fetched for the log alone. The empty second handler swallows a failed lookup,
    // which would otherwise be an unhandled rejection although the invitation went out.
    labels[shareItemType].execute({ id }).then(
      (label) => logger.info(`Shared ${name}:`, draft.privilege, `[${id}]:`, label),
      () => {},
    );
    return true;
  } catch (error) {
    logger.error(`Failed to share ${name} ${getErrorMessage(error)}`);
    showAlert(
      translate(I18NTable.Alert, 'error'),
      translate(I18NTable.InviteSomeone, 'inviteError', { CHOICE: shareItemType }),
      [
        { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
        { text: translate(I18NTable.Alert, 'alertTryAgainButton'), onPress: openAgain },
      ],
    );
    return false;
  }
}
