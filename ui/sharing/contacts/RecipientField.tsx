import { type Dispatch, useEffect, useRef } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { textsOf } from '../../i18n';
import { type HalcyonTextInputHandle, PillsTextInput, space, useTheme } from '../../kit';
import { isSameAddress } from './contact';
import type { ContactsAction, ContactsSelection } from './useContactsSelectionReducer';

interface Props {
  selection: ContactsSelection;
  dispatch: Dispatch<ContactsAction>;
  /** Ids of people who can't be written to. */
  refused?: ReadonlySet<string>;
  labelBefore?: string;
  /** Entering it only empties the field. */
  ownAddress?: string | null;
}
/** The field in which people are named; those who were chosen stand before the typing position. */
export function RecipientField({ selection, dispatch, refused, labelBefore, ownAddress }: Props) {
  const { filterValue, selectedContacts, suggestedContacts } = selection;
  const { dividerColor } = useTheme().list;
  const scroller = useRef<ScrollView>(null);
  const input = useRef<HalcyonTextInputHandle>(null);
  const count = selectedContacts.length;
  const label = textsOf('ShareScreen')('placeholderText');
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next name can be typed at once
  useEffect(() => input.current?.focus(), [count]);
  return (
    <ScrollView
      ref={scroller}
      keyboardShouldPersistTaps="always"
      onContentSizeChange={() => scroller.current?.scrollToEnd({ animated: false })}
      style={[styles.field, { borderBottomColor: dividerColor }]}
      contentContainerStyle={styles.content}
    >
      <PillsTextInput
        textInputRef={input}
        preInputLabel={labelBefore}
        inputValue={filterValue}
        accessibilityLabel={label}
        placeholderText={count ? undefined : label}
        selectedPills={selectedContacts.map(({ id, name, photoUrl }) => ({
          id,
          label: name,
          photoUrl,
          invalidRecipientWrap: refused?.has(id),
        }))}
        multiline={false}
        autoCorrect={false}
        autoCapitalize="none"
        blurOnSubmit={false}
        onInputChanged={(value) => dispatch({ type: 'FilterContacts', value })}
        // The key comes before the text changes, so an empty field was empty already.
        onKeyPress={({ nativeEvent: { key } }) => {
          const last = selectedContacts.at(-1);
          if (key === 'Backspace' && filterValue === '' && last)
            dispatch({ type: 'DeselectContact', id: last.id });
        }}
        onSubmit={() => {
          const [first] = suggestedContacts;
          const typed = filterValue.trim();
          if (isSameAddress(typed, ownAddress ?? '')) dispatch({ type: 'FilterContacts', value: '' });
          else if (typed && first) dispatch({ type: 'SelectContact', contact: first });
        }}
        onPressDelete={(id) => dispatch({ type: 'DeselectContact', id })}
      />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  field: { flexGrow: 0, flexShrink: 0, maxHeight: 130, borderBottomWidth: 1 },
  content: {
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    paddingVertical: space.xs,
  },
});
