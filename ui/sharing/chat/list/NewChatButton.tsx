/*
 * Draws the button that begins a new chat. A press first fetches the user's address and the time
 * of its last confirmation, then either opens the form for a new chat or offers to verify the
 * address.
 */
import { MessageSquarePlus } from 'lucide-react-native';
import { createLogger } from '../../../../core/logger';
import { verifyEmail } from '../../../account/verifyEmail';
import { recordClientEvent, userEmailAndLastConfirmedEmailTime, useTransitionSafePush } from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import { HeaderImageButton, icon, showAlert } from '../../../kit';

const logger = createLogger('ui');
const text = textsOf('WorkChat');
const NewChatIcon = icon(MessageSquarePlus);

/** Only people whose address is confirmed write to others. */
export function NewChatButton() {
  const push = useTransitionSafePush();
  // Catches its own failures, so the press handler can drop the promise.
  const begin = async () => {
    try {
      // Asked at each press instead of being kept in state, so the decision doesn't rest on what
      // was known when the button appeared. If the answer is null, the destructuring throws, and
      // the catch logs it without opening anything.
      const { email, Attributes } = (await userEmailAndLastConfirmedEmailTime.execute())!;
      if (Attributes.emailAddressLastConfirmed) {
        recordClientEvent({ category: 'workchat', action: 'new-chat', label: 'open_new_chat_window' });
        return push('WorkChatCreateStack', {});
      }
      const EMAIL = email ?? '';
      showAlert(text('verifyEmailDialogTitle'), text('verifyEmailDialogDescription', { EMAIL }), [
        { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
        { text: text('verifyEmailDialogConfirmButton'), onPress: () => void verifyEmail(EMAIL) },
      ]);
    } catch (error) {
      logger.error('Could not begin a chat', error);
    }
  };
  return (
    <HeaderImageButton
      image={NewChatIcon}
      accessibilityLabel={translate(I18NTable.Actions, 'newWorkChatActionTitle')}
      onPress={() => void begin()}
    />
  );
}
