import { useState } from 'react';
import {
  type NativeSyntheticEvent,
  StyleSheet,
  type TextInputKeyPressEventData,
  useWindowDimensions,
  View,
} from 'react-native';
import { textsOf } from '../../../i18n';
import {
  HalcyonTextInput,
  HeaderTextButton,
  host,
  keepsFocus,
  looks,
  space,
  useFontScale,
  useKeptPress,
  useTheme,
} from '../../../kit';
import type { ChangeText } from '../drafts';
import { cutMessage } from '../text';

const text = textsOf('WorkChat');
const fieldHeight = 40;
const mostHeight = 120;

interface Props {
  typed: string;
  /** Absent until what was typed before is known. */
  onChangeText: ChangeText | undefined;
  isDisabled?: boolean;
  autoFocus?: boolean;
  /** Below it there is room that isn't the screen's. */
  paddingBottom?: number;
  /** Answers whether the message was accepted. If not, its text comes back. */
  onSend(message: string): Promise<boolean>;
}
export function MessageField({
  typed,
  onChangeText,
  isDisabled = false,
  autoFocus = false,
  paddingBottom = 0,
  onSend,
}: Props) {
  const { workChat, list, mainToolbar, searchInput } = useTheme();
  const { height } = useWindowDimensions();
  const maxHeight = Math.min(mostHeight * useFontScale(), height / 3);
  /** The message that is being sent. Until that is done it stays in the stored text, before what has been typed since. */
  const [sent, setSent] = useState('');
  const shown = sent ? typed.slice(sent.length + 1) : typed;
  const change = (typed: string) => {
    const next = cutMessage(typed);
    onChangeText?.(() => (sent && next ? `${sent}\n${next}` : sent || next));
  };
  const send = async () => {
    setSent(typed);
    const isGone = await onSend(typed);
    if (isGone) onChangeText?.((now) => now.replace(typed, () => '').replace(/^\n/, ''));
    else forgetNext();
    setSent('');
  };
  const [press, isNextDue, forgetNext] = useKeptPress(!sent, () => {
    if (typed.trim() && !isDisabled) void send();
  });
  /** With a real keyboard, Enter sends, and Shift with Enter begins a new line. */
  const sendByEnter = (event: NativeSyntheticEvent<TextInputKeyPressEventData>) => {
    const { key, keyCode, shiftKey, isComposing } = event.nativeEvent as unknown as KeyboardEvent;
    // An Enter that only accepts a suggested word doesn't send. In Safari it comes after the composition, and only the old
    // `keyCode` shows it.
    const takesWord = isComposing || keyCode === 229;
    if (key !== 'Enter' || shiftKey || takesWord || !host().device.hasMouse) return;
    event.preventDefault();
    press();
  };
  return (
    <View
      style={[
        styles.box,
        { borderTopColor: list.dividerColor, backgroundColor: mainToolbar.backgroundColor },
        { paddingBottom: space.sm + paddingBottom },
      ]}
    >
      <HalcyonTextInput
        autoFocus={autoFocus}
        multiline
        value={shown}
        editable={Boolean(onChangeText)}
        onChangeText={change}
        onKeyPress={sendByEnter}
        maxLength={500}
        placeholder={text('placeholderTextMessage')}
        accessibilityLabel={text('placeholderTextMessage')}
        placeholderTextColor={searchInput.placeholderTextColor}
        style={[
          styles.field,
          { color: workChat.messageColor, backgroundColor: workChat.messageBoxBackgroundColor, maxHeight },
        ]}
      />
      <HeaderTextButton
        isBold
        {...keepsFocus}
        disabled={!shown.trim() || isNextDue || isDisabled}
        onPress={press}
      >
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
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
    borderRadius: fieldHeight / 2,
    // The field grows with what is typed.
    ...({ fieldSizing: 'content' } as object),
  },
});
