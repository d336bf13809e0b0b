import { useRef } from 'react';
import { View } from 'react-native';
import { I18NTable, translate } from '../../../i18n';
import { type HalcyonTextInputHandle, SearchInput, useScreenTitleID } from '../../../kit';

/** Of a pasted text the beginning is enough. The service takes twice as much, with filters and signs for open words. */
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
  const clear = () => {
    onClear();
    // Above results the field has lost the focus.
    input.current?.focus();
  };
  return (
    <View
      // The screen is called by it, not by what has been typed.
      id={useScreenTitleID()}
      accessibilityRole="search"
      accessibilityLabel={translate(I18NTable.Search, 'searchInputAccessibilityLabel')}
      style={{ flex: 1, height: 36, flexDirection: 'row', alignItems: 'center' }}
    >
      <SearchInput
        searchRef={input}
        returnKeyType="search"
        autoFocus={!isShowingResults}
        searchRequest={text}
        maxLength={LONGEST_SEARCH}
        showMagnifyingGlass
        showCancelButton={text !== ''}
        enablesReturnKeyAutomatically={false}
        onChangeText={onChangeText}
        onCancel={clear}
        onFocus={onFocus}
        onSubmitEditing={({ nativeEvent }) => onSubmit(nativeEvent.text)}
      />
    </View>
  );
}
