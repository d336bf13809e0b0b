import { createLogger } from '../../core/logger';
import { sendVerificationEmailMutation, userEmailAndLastConfirmedEmailTime } from '../data';
import { I18NTable, textsOf, translate } from '../i18n';
import { showAlert, showToast } from '../kit';

const logger = createLogger('ui');
const text = textsOf('WorkChat');

/**
 * Sends the mail by which people confirm their address, and tells them where it went or that it failed. `whatWaits` names
 * what has to wait for the confirmation.
 */
export async function verifyEmail(EMAIL: string, whatWaits?: string): Promise<void> {
  const tell = (outcome: string) =>
    showAlert(text('verifyEmailDialogTitle'), [outcome, whatWaits].filter(Boolean).join(' '));
  try {
    await sendVerificationEmailMutation.execute();
    const outcome = text('verifyEmailHaveBeenSentTo', { EMAIL });
    if (whatWaits) tell(outcome);
    else showToast({ data: outcome, position: 'bottom' });
  } catch (error) {
    logger.error('Failed to send a verification email', error);
    tell(translate(I18NTable.NoteEditor, 'noteInfoEmailFailureMessage'));
  }
}

/**
 * Call it after something was sent to others. If the user's address isn't confirmed yet, it isn't delivered until then.
 * Returns whether it has to wait.
 */
export async function verifyEmailOfSender(): Promise<boolean> {
  try {
    const { email, Attributes } = (await userEmailAndLastConfirmedEmailTime.execute())!;
    if (Attributes.emailAddressLastConfirmed) return false;
    await verifyEmail(email ?? '', text('sentOnceVerified'));
    return true;
  } catch (error) {
    logger.error('Could not find out whether the address is confirmed', error);
    return false;
  }
}
