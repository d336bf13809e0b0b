import { type Ref, useEffect, useRef, useState } from 'react';
import {
  Keyboard,
  Pressable,
  type ReturnKeyTypeOptions,
  type StyleProp,
  StyleSheet,
  type TextInputProps,
  View,
  type ViewStyle,
} from 'react-native';
import { useAnyNavigation } from '../../base/navigation';
import { useDebounced, useLatest } from '../../base/timing';
import { I18NTable, translate } from '../../i18n';
import { barFontScale, GrowingIcons, useBarScale } from '../environment';
import { HeaderButtonsContainer, SearchCancelButton } from '../header/buttons';
import { SearchIcon } from '../icons';
import { testID, testIDs } from '../testing';
import { HalcyonText, HalcyonTextInput, type HalcyonTextInputHandle } from '../text';
import { ClearButton } from '../text/ClearButton';
import { looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { HalcyonBackground } from './HalcyonBackground';

interface SearchInputProps {
  /** The text shown in the field. */
  searchRequest?: string;
  placeholder?: string;
  autoFocus?: boolean;
  onFocus?: () => void;
  runOnFocusOnMount?: boolean;
  returnKeyType?: ReturnKeyTypeOptions;
  enablesReturnKeyAutomatically?: boolean;
  showMagnifyingGlass?: boolean;
  /** Only draws something that looks like a field, until it is tapped. So no keyboard appears. */
  shouldRenderSearchBarMockTouchable?: boolean;
  isSearchBarFocus?: boolean;
  searchRef?: Ref<HalcyonTextInputHandle>;
  maxLength?: number;
  disable?: boolean;
  onChangeText?: (text: string) => void;
  onSubmitEditing?: TextInputProps['onSubmitEditing'];
  blurOnSubmit?: boolean;
  /** The clear button, which calls `onCancel`. */
  showCancelButton?: boolean;
  onCancel?: () => void;
}

export function SearchInput({
  searchRequest,
  placeholder,
  autoFocus,
  onFocus,
  runOnFocusOnMount,
  returnKeyType = 'go',
  enablesReturnKeyAutomatically = true,
  showMagnifyingGlass,
  shouldRenderSearchBarMockTouchable,
  isSearchBarFocus,
  searchRef,
  maxLength,
  disable,
  onChangeText,
  onSubmitEditing,
  blurOnSubmit,
  showCancelButton,
  onCancel,
}: SearchInputProps) {
  const colors = useTheme().searchInput;
  const navigation = useAnyNavigation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the field is made
  useEffect(() => {
    if (runOnFocusOnMount && autoFocus) onFocus?.();
  }, []);

  // The icon covers the start of the field itself, so that a tap on it reaches the field.
  const glass = GLASS * useBarScale();
  const inset = { paddingStart: showMagnifyingGlass ? EDGE + glass + 6 : EDGE };
  const usual = translate(I18NTable.Search, 'searchInputPlaceholder');
  const named = {
    accessibilityLabel: translate(I18NTable.Search, 'searchInputAccessibilityLabel'),
    ...testID(testIDs.searchItemId),
  };
  return (
    <HalcyonBackground
      color={colors.backgroundColor}
      style={[styles.box, { borderColor: colors.borderColor, boxShadow: `0 -1px 1px ${colors.shadowColor}` }]}
    >
      {showMagnifyingGlass && (
        <GrowingIcons most={barFontScale}>
          <SearchIcon size={GLASS} color={colors.magnifyingGlassColor} style={styles.glass} />
        </GrowingIcons>
      )}
      {shouldRenderSearchBarMockTouchable && !isSearchBarFocus ? (
        <Pressable
          role="searchbox"
          {...named}
          onPress={() => navigation.setParams({ isSearchBarFocus: true })}
          style={[styles.mock, inset]}
        >
          <HalcyonText
            numberOfLines={1}
            maxFontSizeMultiplier={barFontScale}
            look="body"
            style={{ color: searchRequest ? colors.textColor : colors.placeholderTextColor }}
          >
            {searchRequest || placeholder || usual}
          </HalcyonText>
        </Pressable>
      ) : (
        <HalcyonTextInput
          {...named}
          ref={searchRef}
          value={searchRequest}
          placeholder={placeholder ?? usual}
          placeholderTextColor={colors.placeholderTextColor}
          maxLength={maxLength}
          maxFontSizeMultiplier={barFontScale}
          editable={!disable}
          autoFocus={autoFocus !== false}
          autoCapitalize="none"
          autoCorrect={false}
          disableFullscreenUI
          returnKeyType={returnKeyType}
          enablesReturnKeyAutomatically={enablesReturnKeyAutomatically}
          onChangeText={onChangeText}
          onSubmitEditing={onSubmitEditing}
          blurOnSubmit={blurOnSubmit}
          onFocus={onFocus}
          style={[styles.input, inset, { color: colors.textColor }]}
        />
      )}
      {showCancelButton && (
        <GrowingIcons most={barFontScale}>
          <ClearButton onPress={onCancel} />
        </GrowingIcons>
      )}
    </HalcyonBackground>
  );
}

/**
 * What a field shows whose owner passes its text back only later. Until then the field would show the old one again, which
 * also breaks off the writing of a Japanese or Chinese word. `onReplaced` is called when the owner has set another text.
 */
export function useTypedText(label: string, onChangeText: (text: string) => void, onReplaced?: () => void) {
  const [typed, setTyped] = useState(label);
  /**
   * The owner's text, and everything that was reported to it since. A busy owner may pass back an old text when more has
   * been typed.
   */
  const told = useRef([label]);
  const replaced = useLatest(onReplaced);
  useEffect(() => {
    const known = told.current.indexOf(label);
    told.current = known < 0 ? [label] : told.current.slice(known);
    // Only a text that the owner sets itself may replace what is typed.
    if (known >= 0) return;
    replaced.current?.();
    setTyped(label);
  }, [label, replaced]);
  const tell = (text: string) => {
    told.current.push(text);
    onChangeText(text);
  };
  return { typed, setTyped, tell };
}

interface SearchInputBarProps {
  elementLabel?: string;
  placeholder?: string;
  style?: StyleProp<ViewStyle>;
  shouldRenderSearchBarMockTouchable?: boolean;
  onChangeText: (text: string) => void;
}

/** Filters a list while the user types. With the parameter `isSearchBarFocus`, the screen's header can react. */
export function SearchInputBar({
  elementLabel,
  placeholder,
  style,
  shouldRenderSearchBarMockTouchable = false,
  onChangeText,
}: SearchInputBarProps) {
  const { list } = useTheme();
  const navigation = useAnyNavigation();
  const isFocused = navigation.getParam('isSearchBarFocus', false);
  // The owner gets the text delayed and trimmed, but the field shows what is typed.
  const { typed, setTyped, tell } = useTypedText(elementLabel ?? '', onChangeText, () => report.cancel());
  const report = useDebounced((text: string) => tell(text.trim()), 300);
  const clear = () => {
    report.cancel();
    setTyped('');
    tell('');
  };
  return (
    <View
      style={[
        styles.bar,
        { borderBottomColor: list.headerDividerColor },
        isFocused && styles.inPlaceOfBar,
        style,
      ]}
    >
      <View style={styles.field}>
        <SearchInput
          searchRequest={typed}
          placeholder={placeholder}
          maxLength={50}
          showMagnifyingGlass
          autoFocus={isFocused}
          isSearchBarFocus={isFocused}
          onChangeText={(text) => {
            setTyped(text);
            report(text);
          }}
          onSubmitEditing={Keyboard.dismiss}
          onFocus={() => navigation.setParams({ isSearchBarFocus: true })}
          showCancelButton={typed !== ''}
          onCancel={clear}
          shouldRenderSearchBarMockTouchable={shouldRenderSearchBarMockTouchable}
        />
      </View>
      {isFocused && (
        <View style={{ height: 40, justifyContent: 'center' }}>
          <HeaderButtonsContainer extraStyles={{ marginEnd: -10, alignItems: 'center' }}>
            <SearchCancelButton
              onPress={() => {
                Keyboard.dismiss();
                clear();
                navigation.setParams({ isSearchBarFocus: false });
              }}
            />
          </HeaderButtonsContainer>
        </View>
      )}
    </View>
  );
}

const GLASS = 18;
const EDGE = 14;

const styles = StyleSheet.create({
  box: {
    flex: 1,
    height: 40,
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: 60,
    borderWidth: StyleSheet.hairlineWidth,
  },
  glass: { position: 'absolute', start: EDGE, zIndex: 1, pointerEvents: 'none' },
  mock: { flex: 1, height: 40, justifyContent: 'center' },
  input: {
    flex: 1,
    minWidth: 0,
    height: 40,
    ...looks.body,
    paddingVertical: 0,
    borderRadius: 20,
    // If the hint is too long for a narrow window, it ends with dots.
    ...({ textOverflow: 'ellipsis' } as object),
  },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 40,
    marginHorizontal: space.lg,
    marginTop: 15,
    marginBottom: 20,
  },
  /** While the user searches, the screen's bar is hidden. */
  inPlaceOfBar: { marginTop: space.sm },
  field: { flex: 1, height: 40 },
});
