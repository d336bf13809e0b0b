import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { recordClientEvent } from '../../../data';
import { textsOf } from '../../../i18n';
import {
  HalcyonTextInput,
  HeaderTextButton,
  looks,
  showAlert,
  space,
  useKeyboardVisible,
  useSafeAreaInsets,
  useTheme,
} from '../../../kit';
import { sendMessageMutation } from '../documents';
import { escapeXML } from '../text';

const logger = createLogger('ui');
const text = textsOf('WorkChat');
const fieldHeight = 40;

/** What is sent waits on the device for as long as there is no network. */
export function MessageBox({ threadID, isAboveToolbar }: { threadID: string; isAboveToolbar: boolean }) {
  const { workChat, list, searchInput } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const isKeyboardUp = useKeyboardVisible();
  const [typed, setTyped] = useState('');
  const message = typed.trim();
  const send = async () => {
    if (!message) return;
    setTyped('');
    try {
      await sendMessageMutation.execute({ thread: threadID, content: escapeXML(message) });
      recordClientEvent({ category: 'workchat', action: 'send-message', label: 'workchat>existing-chat' });
    } catch (error) {
      logger.error('Failed to send the message', error);
      // In front of what has been typed since.
      setTyped((since) => (since ? `${message}\n${since}` : message));
      showAlert(text('messageSendingFail'), text('tryAgain'));
    }
  };
  return (
    <View
      style={[
        styles.box,
        { borderTopColor: list.dividerColor, backgroundColor: list.backgroundColor },
        { paddingBottom: space.sm + (isKeyboardUp || isAboveToolbar ? 0 : bottom) },
      ]}
    >
      <HalcyonTextInput
        multiline
        value={typed}
        onChangeText={setTyped}
        placeholder={text('placeholderTextMessage')}
        accessibilityLabel={text('placeholderTextMessage')}
        placeholderTextColor={searchInput.placeholderTextColor}
        style={[
          styles.field,
          { color: workChat.messageColor, backgroundColor: workChat.messageBoxBackgroundColor },
        ]}
      />
      <HeaderTextButton isBold disabled={!message} onPress={() => void send()}>
        {text('sendButton')}
      </HeaderTextButton>
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    paddingHorizontal: space.lg,
    paddingTop: space.sm,
    gap: space.sm,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  field: {
    ...looks.body,
    flex: 1,
    minWidth: 0,
    minHeight: fieldHeight,
    maxHeight: 120,
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
    borderRadius: fieldHeight / 2,
    // The field grows with what is typed.
    ...({ fieldSizing: 'content' } as object),
  },
});
