import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { textsOf } from '../../../i18n';
import { HalcyonTextInput, HeaderTextButton, looks, space, useFontScale, useTheme } from '../../../kit';
import { type ChangeText, putBack } from '../drafts';

const text = textsOf('WorkChat');
const fieldHeight = 40;
const mostHeight = 120;

interface Props {
  typed: string;
  onChangeText: ChangeText;
  isDisabled?: boolean;
  /** Below it there is room that isn't the screen's. */
  paddingBottom?: number;
  /** Answers whether the text may go. It comes back otherwise. */
  onSend(message: string): Promise<boolean>;
}
export function MessageField({ typed, onChangeText, isDisabled = false, paddingBottom = 0, onSend }: Props) {
  const { workChat, list, mainToolbar, searchInput } = useTheme();
  const { height } = useWindowDimensions();
  const maxHeight = Math.min(mostHeight * useFontScale(), height / 3);
  const send = async () => {
    onChangeText(() => '');
    if (!(await onSend(typed))) onChangeText(putBack(typed));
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
        multiline
        value={typed}
        onChangeText={(next) => onChangeText(() => next)}
        maxLength={500}
        placeholder={text('placeholderTextMessage')}
        accessibilityLabel={text('placeholderTextMessage')}
        placeholderTextColor={searchInput.placeholderTextColor}
        style={[
          styles.field,
          { color: workChat.messageColor, backgroundColor: workChat.messageBoxBackgroundColor, maxHeight },
        ]}
      />
      <HeaderTextButton isBold disabled={!typed.trim() || isDisabled} onPress={() => void send()}>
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
