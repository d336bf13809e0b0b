import { createLogger } from '../../core/logger';
import { sendVerificationEmailMutation, userEmailAndLastConfirmedEmailTime } from '../data';
import { I18NTable, textsOf, translate } from '../i18n';
import { showAlert } from '../kit';

const logger = createLogger('ui');
const text = textsOf('WorkChat');

/**
 * Sends the letter by which people confirm their address, and says where it went, or that it didn't go. `whatWaits` tells
 * what happens only after that.
 */
export async function verifyEmail(EMAIL: string, whatWaits?: string): Promise<void> {
  const tell = (outcome: string) =>
    showAlert(text('verifyEmailDialogTitle'), [outcome, whatWaits].filter(Boolean).join(' '));
  try {
    await sendVerificationEmailMutation.execute();
    tell(text('verifyEmailHaveBeenSentTo', { EMAIL }));
  } catch (error) {
    logger.error('Failed to send a verification email', error);
    tell(translate(I18NTable.NoteEditor, 'noteInfoEmailFailureMessage'));
  }
}

/** Call it after something was sent to others: it waits until the address is confirmed. Returns whether it does. */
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
