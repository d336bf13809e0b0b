/*
 * Shows the search field of the place list, keeps the typed text itself and reports it trimmed.
 * The searchInput prop fills the field only at the first render; after that it merely decides
 * whether the cancel button is there. Cancelling runs through the same change function as typing,
 * so the field and the caller are cleared together.
 */
import { useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { UserServiceLevel, userServiceLevelQuery, useSubscription } from '../../../data';
import { textsOf } from '../../../i18n';
import { SearchCancelButton, SearchInput, space } from '../../../kit';

const text = textsOf('NoteEditor');

interface Props {
  /** What the field starts with. */
  searchInput: string;
  autoFocus?: boolean;
  onChangeText(text: string): void;
}
export function MoveNoteSearchInput({ searchInput, autoFocus = false, onChangeText }: Props) {
  const [typed, setTyped] = useState(searchInput);
  const change = (next: string) => {
    setTyped(next);
    // Only the reported text is trimmed. "work " keeps its space in the field, or a second word
    // could not be typed after it.
    onChangeText(next.trim());
  };
  const { data: level } = useSubscription(userServiceLevelQuery);
  const placeholder =
    level === UserServiceLevel.Business
      ? text('moveNoteSearchInputPlaceholder')
      : text('moveNoteSearchInputPersonalPlaceholder');
  return (
    <View style={styles.bar}>
      <SearchInput
        searchRequest={typed}
        placeholder={level ? placeholder : ''}
        autoFocus={autoFocus}
        maxLength={50}
        showMagnifyingGlass
        onChangeText={change}
        onSubmitEditing={Keyboard.dismiss}
      />
      {searchInput !== '' && (
        <SearchCancelButton
          onPress={() => {
            Keyboard.dismiss();
            change('');
          }}
        />
      )}
    </View>
  );
}
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.lg,
    paddingTop: space.sm,
    paddingBottom: space.lg,
  },
});
