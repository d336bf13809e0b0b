import { useRef } from 'react';
import { View } from 'react-native';
import { I18NTable, translate } from '../../../i18n';
import { type HalcyonTextInputHandle, SearchInput, useScreenTitleID, useTypedText } from '../../../kit';

/** The beginning of a pasted text is enough. The service accepts twice as much, but that includes filters and asterisks. */
const LONGEST_SEARCH = 512;

interface Props {
  text: string;
  isShowingResults: boolean;
  onChangeText(text: string): void;
  onFocus(): void;
  onClear(): void;
  onSubmit(text: string): void;
}
/** Stands in the bar in place of a title. */
export function SearchField({ text, isShowingResults, onChangeText, onFocus, onClear, onSubmit }: Props) {
  const input = useRef<HalcyonTextInputHandle>(null);
  const { typed, setTyped, tell } = useTypedText(text, onChangeText);
  const clear = () => {
    setTyped('');
    onClear();
    // While results are shown, the field doesn't have the focus.
    input.current?.focus();
  };
  return (
    <View
      // The screen is named after the field's label, not after the typed text.
      id={useScreenTitleID()}
      accessibilityRole="search"
      accessibilityLabel={translate(I18NTable.Search, 'searchInputAccessibilityLabel')}
      style={{ flex: 1, height: 36, flexDirection: 'row', alignItems: 'center' }}
    >
      <SearchInput
        searchRef={input}
        returnKeyType="search"
        autoFocus={!isShowingResults}
        searchRequest={typed}
        maxLength={LONGEST_SEARCH}
        showMagnifyingGlass
        showCancelButton={typed !== ''}
        enablesReturnKeyAutomatically={false}
        onChangeText={(next) => {
          setTyped(next);
          tell(next);
        }}
        onCancel={clear}
        onFocus={onFocus}
        onSubmitEditing={({ nativeEvent }) => onSubmit(nativeEvent.text)}
      />
    </View>
  );
}
