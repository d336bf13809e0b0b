/*
 * Ties the message field to the stored draft of one thread and to the mutation that sends. The
 * field hands over the text as it was typed, and it is escaped here on its way out. The boolean
 * that goes back tells the field whether to take the text out of the draft or to show it again.
 */
import { createLogger } from '../../../../core/logger';
import { recordClientEvent } from '../../../data';
import { textsOf } from '../../../i18n';
import { showAlert, useKeyboardVisible, useSafeAreaInsets } from '../../../kit';
import { sendMessageMutation } from '../documents';
import { draftKeyOf, useMessageDraft } from '../drafts';
import { escapeXML } from '../text';
import { MessageField } from './MessageField';
import { useAskForNotifications } from './useAskForNotifications';

const logger = createLogger('ui');
const text = textsOf('WorkChat');

interface Props {
  threadID: string;
  isAboveToolbar: boolean;
  autoFocus: boolean;
  onSent(): void;
}
/** What is sent waits on the device for as long as there is no network. */
export function MessageBox({ threadID, isAboveToolbar, autoFocus, onSent }: Props) {
  const [typed, setTyped] = useMessageDraft(threadID);
  const askForNotifications = useAskForNotifications();
  const { bottom } = useSafeAreaInsets();
  const isKeyboardUp = useKeyboardVisible();
  const send = async (message: string): Promise<boolean> => {
    try {
      await sendMessageMutation.execute({
        thread: threadID,
        content: escapeXML(message),
        formDraft: draftKeyOf(threadID),
      });
      // A rejection skips this and the next three lines, so a failed message is neither counted
      // nor scrolled to.
      recordClientEvent({ category: 'workchat', action: 'send-message', label: 'workchat>existing-chat' });
      onSent();
      askForNotifications();
      return true;
    } catch (error) {
      logger.error('Failed to send the message', error);
      showAlert(text('messageSendingFail'), text('tryAgain'));
      // The text is still in the draft, so nothing has to be restored here.
      return false;
    }
  };
  return (
    <MessageField
      autoFocus={autoFocus}
      typed={typed}
      onChangeText={setTyped}
      paddingBottom={isKeyboardUp || isAboveToolbar ? 0 : bottom}
      onSend={send}
    />
  );
}
