/*
 * Shows the chosen people as pills with a text input after them, and a notice below when something
 * in it can't be used. The text and the people belong to the parent's selection: typing, deleting
 * and Enter leave as actions through `dispatch`, and the result comes back as props. The one thing
 * kept here is the text for which Enter was pressed or the field was left, which decides whether
 * it is marked as a mistake.
 */
import { CircleAlert } from 'lucide-react-native';
import { type Dispatch, useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import { HalcyonText, type HalcyonTextInputHandle, icon, PillsTextInput, space, useTheme } from '../../kit';
import { isSameAddress } from './contact';
import type { ContactsAction, ContactsSelection } from './useContactsSelectionReducer';

const ErrorIcon = icon(CircleAlert);

interface Props {
  selection: ContactsSelection;
  dispatch: Dispatch<ContactsAction>;
  /** Ids of people who can't be written to. */
  refused?: ReadonlySet<string>;
  labelBefore?: string;
  /** Entering the user's own address only empties the field. */
  ownAddress?: string | null;
}
/** The field in which people are named; those who were chosen stand before the typing position. */
export function RecipientField({ selection, dispatch, refused, labelBefore, ownAddress }: Props) {
  const { filterValue, selectedContacts, suggestedContacts } = selection;
  const { list, errorColor } = useTheme();
  // The field is at most 130 high. When more pills make the content taller than that, scrolling to
  // the end keeps the typing position in view.
  const scroller = useRef<ScrollView>(null);
  const input = useRef<HalcyonTextInputHandle>(null);
  // A change of this number, by choosing or by removing, brings the focus back to the input. The
  // effect runs on mount too, so the field has the focus from the start.
  const count = selectedContacts.length;
  const label = textsOf('ShareScreen')('placeholderText');
  const typed = filterValue.replace(/[\s,;]+$/, '').trim();
  /** The text for which Enter was pressed. Until then it isn't marked as a mistake. */
  const [entered, setEntered] = useState('');
  // The mark disappears with the next change of the text, because `typed` then differs from
  // `entered`, and also as soon as there is a suggestion.
  const isInvalid = typed !== '' && typed === entered && !suggestedContacts.length;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next name can be typed at once
  useEffect(() => input.current?.focus(), [count]);
  // The order matters. Chosen people are missing from the suggestions, so without the first check
  // a repeated address would end as a mistake. An empty text matches no address and chooses
  // nobody, though there may be suggestions for it.
  const enter = () => {
    const [first] = suggestedContacts;
    const isThere = [ownAddress, ...selectedContacts.map(({ email }) => email)].some((address) =>
      isSameAddress(typed, address ?? ''),
    );
    if (isThere) dispatch({ type: 'FilterContacts', value: '' });
    else if (typed && first) dispatch({ type: 'SelectContact', contact: first });
    else setEntered(typed);
  };
  const field = (
    <ScrollView
      ref={scroller}
      keyboardShouldPersistTaps="always"
      onContentSizeChange={() => scroller.current?.scrollToEnd({ animated: false })}
      style={[styles.field, { borderBottomColor: list.dividerColor }]}
      contentContainerStyle={styles.content}
    >
      <PillsTextInput
        textInputRef={input}
        preInputLabel={labelBefore}
        inputValue={filterValue}
        isInvalid={isInvalid}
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
          // Backspace in an empty field removes the person who was chosen last. While there is
          // text, the key just deletes a character.
          const last = selectedContacts.at(-1);
          if (key === 'Backspace' && filterValue === '' && last)
            dispatch({ type: 'DeselectContact', id: last.id });
        }}
        onSubmit={enter}
        onBlur={() => setEntered(typed)}
        onPressDelete={(id) => dispatch({ type: 'DeselectContact', id })}
      />
    </ScrollView>
  );
  // A refused person among the pills brings up the same notice as an invalid text, and it stays
  // until that pill is removed.
  return (
    <>
      {field}
      {(isInvalid || selectedContacts.some(({ id }) => refused?.has(id))) && (
        <View role="alert" style={styles.notice}>
          <ErrorIcon size={18} color={errorColor} />
          <HalcyonText look="detail" style={{ flex: 1, color: errorColor }}>
            {textsOf('WorkChat')('invalidRecipient')}
          </HalcyonText>
        </View>
      )}
    </>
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
  notice: {
    flexDirection: 'row',
    gap: space.sm,
    paddingHorizontal: space.lg,
    paddingTop: space.md,
  },
});
