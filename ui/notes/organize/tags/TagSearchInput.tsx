import { useState } from 'react';
import { Keyboard, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { textsOf } from '../../../i18n';
import { host, SearchCancelButton, SearchInput, space } from '../../../kit';

const text = textsOf('Tags');
export const TAG_NAME_LIMIT = 50;

interface Props {
  /** What is searched for. */
  tagName: string;
  /** Gets the text without blanks at its ends. */
  onChangeText(text: string): void;
  /** Enter on a real keyboard. On that of a phone, it only closes the keyboard. */
  onEnter?: () => void;
  autoFocus?: boolean;
  style?: StyleProp<ViewStyle>;
}
export function TagSearchInput({ tagName, onChangeText, onEnter, autoFocus = false, style }: Props) {
  // The space after a first word stays in the field, or a second one couldn't be begun.
  const [typed, setTyped] = useState(tagName);
  const answersEnter = onEnter && host().keyboard.isExternal();
  return (
    <View style={[styles.row, style]}>
      <SearchInput
        searchRequest={typed.trim() === tagName ? typed : tagName}
        placeholder={text('tagSearchPlaceholder')}
        maxLength={TAG_NAME_LIMIT}
        autoFocus={autoFocus}
        showMagnifyingGlass
        onChangeText={(next) => {
          setTyped(next);
          onChangeText(next.trim());
        }}
        // The next name can be typed at once.
        blurOnSubmit={!answersEnter}
        onSubmitEditing={answersEnter ? onEnter : Keyboard.dismiss}
      />
      {tagName !== '' && (
        <SearchCancelButton
          style={styles.cancel}
          onPress={() => {
            Keyboard.dismiss();
            setTyped('');
            onChangeText('');
          }}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', minHeight: 40 },
  cancel: { minHeight: 44, justifyContent: 'center', paddingStart: space.md },
});
