/*
 * Builds the header options of a search screen from its navigation parameters. The field and the
 * buttons hold no handlers of their own: they look up functions that the screen has stored in the
 * parameters, such as onChangeText or onPressFilterButton, and do nothing while those are absent.
 * The performSearch parameter decides both whether the field takes the focus and which button
 * stands on the right.
 */
import { useRef } from 'react';
import { useWindowDimensions, View } from 'react-native';
import type { NavigationOptions, ScreenPropsAndNavigation } from '../../../app/navigation/routes';
import { textsOf } from '../../../i18n';
import {
  BackButton,
  defaultHeaderComponents,
  FilterIcon,
  getStatusBarHeight,
  type HalcyonTextInputHandle,
  HeaderButtonsContainer,
  HeaderImageButton,
  isAndroid,
  type Navigation,
  OverflowIcon,
  SearchInput,
  useScreenTitleID,
} from '../../../kit';

export const searchHeaderIOSLandscapeMarginTop = 10;
/** So much of the bar’s width the buttons at its ends take. */
const BUTTONS_WIDTH = 112;

/**
 * Looks the function up when it is called, not when it is created, so a handler that was replaced
 * in the meantime is the one that runs. A missing one is skipped.
 */
const caller = (navigation: Navigation, name: string) => (value?: string) =>
  navigation.getParam<(value?: string) => void>(name)?.(value);

function SearchField({ navigation }: { navigation: Navigation }) {
  const window = useWindowDimensions();
  // A windowWidth parameter wins over the measured width. A window of 400 leaves 288 for the
  // field.
  const width = navigation.getParam('windowWidth', window.width) - BUTTONS_WIDTH;
  const searchRequest = navigation.getParam('searchRequest', '');
  const input = useRef<HalcyonTextInputHandle>(null);
  // Emptying searchRequest is up to whoever supplied onInputCancel; this only calls it and then
  // takes the focus back.
  const clear = () => {
    caller(navigation, 'onInputCancel')();
    // Above results the field has lost the focus.
    input.current?.focus();
  };
  return (
    <View
      id={useScreenTitleID()}
      style={{ width, height: 36, justifyContent: 'center', flexDirection: 'row', alignItems: 'center' }}
    >
      <SearchInput
        searchRef={input}
        returnKeyType="search"
        autoFocus={!navigation.getParam('performSearch', false)}
        runOnFocusOnMount
        searchRequest={searchRequest}
        showMagnifyingGlass
        showCancelButton={searchRequest !== ''}
        enablesReturnKeyAutomatically={false}
        onChangeText={caller(navigation, 'onChangeText')}
        onCancel={clear}
        onFocus={caller(navigation, 'onInputFocus')}
        onSubmitEditing={({ nativeEvent }) => caller(navigation, 'onInputSubmit')(nativeEvent.text)}
      />
    </View>
  );
}

/** Typing, the bar offers filters; with results under it, what can be done with them. */
export function searchScreenHeader({ navigation, screenProps }: ScreenPropsAndNavigation): NavigationOptions {
  const text = textsOf('Search');
  const bar = defaultHeaderComponents(navigation, { theme: screenProps.halcyonTheme });
  // On Android only a headerMarginTop parameter other than 0 counts. Elsewhere a status bar height
  // of 0 is enough too, and then the header gets a top margin of 10.
  const isLandscape =
    Boolean(navigation.getParam('headerMarginTop')) || (!isAndroid() && !getStatusBarHeight());
  // The default header is spread first, so the entries below replace its own.
  return {
    ...bar,
    headerStyle: { ...bar.headerStyle, marginTop: isLandscape ? searchHeaderIOSLandscapeMarginTop : 0 },
    headerTitle: <SearchField navigation={navigation} />,
    headerLeft: () => <BackButton onPress={() => navigation.pop()} />,
    headerRight: () => (
      <HeaderButtonsContainer>
        {navigation.getParam('performSearch', false) ? (
          <HeaderImageButton
            image={OverflowIcon}
            accessibilityLabel={text('searchResultsOptions')}
            onPress={() => caller(navigation, 'onPressOverflowButton')()}
          />
        ) : (
          <HeaderImageButton
            image={FilterIcon}
            accessibilityLabel={text('searchFilterButtonAccessibilityLabel')}
            onPress={() => caller(navigation, 'onPressFilterButton')()}
          />
        )}
      </HeaderButtonsContainer>
    ),
  };
}
