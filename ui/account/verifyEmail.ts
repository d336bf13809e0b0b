import { createLogger } from '../../core/logger';
import { sendVerificationEmailMutation, userEmailAndLastConfirmedEmailTime } from '../data';
import { I18NTable, textsOf, translate } from '../i18n';
import { showAlert } from '../kit';

const logger = createLogger('ui');
const text = textsOf('WorkChat');

/** Sends the letter by which people confirm their address, and says where it went, or that it didn't go. */
export async function verifyEmail(EMAIL: string): Promise<void> {
  try {
    await sendVerificationEmailMutation.execute();
    showAlert(text('verifyEmailDialogTitle'), text('verifyEmailHaveBeenSentTo', { EMAIL }));
  } catch (error) {
    logger.error('Failed to send a verification email', error);
    const { NoteEditor } = I18NTable;
    showAlert(text('verifyEmailDialogTitle'), translate(NoteEditor, 'noteInfoEmailFailureMessage'));
  }
}

/** Call it after something was sent to others: it waits until the address is confirmed. Returns whether it does. */
export async function verifyEmailOfSender(): Promise<boolean> {
  try {
    const { email, Attributes } = (await userEmailAndLastConfirmedEmailTime.execute())!;
    if (Attributes.emailAddressLastConfirmed) return false;
    await verifyEmail(email ?? '');
    return true;
  } catch (error) {
    logger.error('Could not find out whether the address is confirmed', error);
    return false;
  }
}
