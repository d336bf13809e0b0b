import { createLogger } from '../../../../core/logger';
import { recordClientEvent } from '../../../data';
import { textsOf } from '../../../i18n';
import { showAlert, useKeyboardVisible, useSafeAreaInsets } from '../../../kit';
import { sendMessageMutation } from '../documents';
import { escapeXML } from '../text';
import { MessageField } from './MessageField';

const logger = createLogger('ui');
const text = textsOf('WorkChat');

/** What is sent waits on the device for as long as there is no network. */
export function MessageBox({ threadID, isAboveToolbar }: { threadID: string; isAboveToolbar: boolean }) {
  const { bottom } = useSafeAreaInsets();
  const isKeyboardUp = useKeyboardVisible();
  const send = async (message: string): Promise<boolean> => {
    try {
      await sendMessageMutation.execute({ thread: threadID, content: escapeXML(message) });
      recordClientEvent({ category: 'workchat', action: 'send-message', label: 'workchat>existing-chat' });
      return true;
    } catch (error) {
      logger.error('Failed to send the message', error);
      showAlert(text('messageSendingFail'), text('tryAgain'));
      return false;
    }
  };
  return <MessageField paddingBottom={isKeyboardUp || isAboveToolbar ? 0 : bottom} onSend={send} />;
}
