import { type ReactElement, type ReactNode, useLayoutEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  CancelButton,
  column,
  defaultDismissalButton,
  defaultHeaderComponents,
  HeaderBackground,
  HeaderButtonsContainer,
  HeaderLeft,
  type HeaderOptions,
  HeaderTitle,
  HeaderTitleAnimated,
  headerShouldShowBackButton,
  isAndroid,
  type Navigation,
  navBarHeightDefaultAndroid,
  space,
  useAnyNavigation,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { BarContext, type BarOptions, createBar } from '../shell/useBar';

/** A screen under the bar that it describes with `useBar`. */
export function BarFrame({ children }: { children: ReactNode }) {
  const [bar] = useState(createBar);
  // Screens that don't call `useBar` get a bar with a way back.
  useLayoutEffect(() => {
    if (bar.get() === undefined) bar.set({});
  }, [bar]);
  const options = bar.use();
  const isList = options?.hasLargeTitle || options?.isList;
  return (
    <View style={[styles.fill, isList && column]}>
      {options && <ScreenBar options={options} />}
      <View style={styles.fill}>
        <BarContext.Provider value={bar}>{children}</BarContext.Provider>
      </View>
    </View>
  );
}

function ScreenBar({ options }: { options: BarOptions }) {
  const navigation = useAnyNavigation();
  const theme = useTheme();
  // The bar's height depends on the status bar, so draw it again when that changes.
  useSafeAreaInsets();
  const { title, buttons, hasLargeTitle = false, leading = 'back' } = options;
  // A search covers the bar of its list. What stands beside the list has the same parameters.
  if ((hasLargeTitle || options.isList) && navigation.getParam('isSearchBarFocus', false)) return null;

  const hasBack = hasLargeTitle
    ? navigation.getParam('isBackButtonVisible', false)
    : headerShouldShowBackButton(navigation);
  const hasLeading = leading === 'back' ? hasBack : leading !== 'none';
  const isScrolled = hasLargeTitle && navigation.getParam('showTopTitle', false);
  const bar = defaultHeaderComponents(navigation, { theme, showDivider: isScrolled });
  return (
    <Header
      navigation={navigation}
      options={{
        ...bar,
        headerTitle: hasLargeTitle ? (
          <HeaderTitleAnimated title={title as string} hasLeftButton={hasLeading} />
        ) : (
          titleOf(title, hasLeading)
        ),
        ...(buttons && { headerRight: inBar(buttons) }),
        ...leadingOf(options, navigation, hasLeading),
        ...(hasLargeTitle && !isScrolled && { headerBackground: null }),
        headerStyle: {
          ...bar.headerStyle,
          ...(hasLargeTitle && !isScrolled && { backgroundColor: 'transparent' }),
          // Without a way back, the bar lies over the list, which shows its own large title until that has scrolled away.
          ...(hasLargeTitle && !hasLeading && styles.over),
        },
      }}
    />
  );
}
const inBar = (buttons: ReactNode) => () => <HeaderButtonsContainer>{buttons}</HeaderButtonsContainer>;

function titleOf(title: string | ReactElement | undefined, hasLeading: boolean): ReactElement {
  if (title !== undefined && typeof title !== 'string') return title;
  // Align the title with the names of the rows.
  const place = isAndroid() && { marginStart: hasLeading ? 0 : space.lg, marginEnd: space.sm };
  return <HeaderTitle title={title} hasLeftButton={hasLeading} containerStyle={place} />;
}

function leadingOf(
  { leading = 'back', onLeave, buttons }: BarOptions,
  navigation: Navigation,
  hasLeading: boolean,
): HeaderOptions {
  if (!hasLeading) return { headerLeft: null };
  if (leading === 'back') return {};
  if (leading === 'cancel')
    return { headerLeft: inBar(<CancelButton onPress={onLeave ?? (() => navigation.pop())} />) };
  if (leading !== 'close') return { headerLeft: () => leading };
  const { headerLeft, headerRight } = defaultDismissalButton(onLeave ?? (() => navigation.dismiss()));
  return {
    headerLeft: headerLeft ?? null,
    ...(headerRight && {
      headerRight: () => (
        <>
          {buttons && inBar(buttons)()}
          {headerRight()}
        </>
      ),
    }),
  };
}

export function Header({ options, navigation }: { options: HeaderOptions; navigation: Navigation }) {
  const { top } = useSafeAreaInsets();
  const { headerBackground = <HeaderBackground />, headerLeft, headerRight, headerTitle } = options;
  const left = { title: null, onPress: () => navigation.pop() };
  return (
    <View
      style={[
        styles.header,
        { paddingTop: top, height: navBarHeightDefaultAndroid + top },
        options.headerStyle,
      ]}
    >
      {headerBackground}
      {headerLeft !== null && (
        <View style={styles.end}>
          {headerLeft ? headerLeft(left) : <HeaderLeft {...left} navigation={navigation} />}
        </View>
      )}
      {headerTitle ?? <View style={styles.fill} />}
      {headerRight && <View style={[styles.end, styles.right]}>{headerRight()}</View>}
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  /** Buttons fill it in height, and are as wide as they have to be. */
  end: { alignSelf: 'stretch', justifyContent: 'center' },
  /** Also beside a title that isn't drawn yet. */
  right: { marginStart: 'auto' },
  header: { flexDirection: 'row', alignItems: 'center', zIndex: 1 },
  over: { position: 'absolute', top: 0, start: 0, end: 0 },
});
