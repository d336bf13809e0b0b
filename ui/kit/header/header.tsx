/*
 * Builds the parts of a screen's top bar and bundles them into options for the navigator.
 * `defaultHeaderComponents` gives the base set; the result of `defaultDismissalButton` holds only
 * the ends of the bar and is meant to be merged over such a set. One lookup of the navigator
 * decides both whether the back button shows and what it pops, so the two must be given the same
 * route name. The elements read their colours from the theme's context, whereas the style of the
 * bar needs the theme as an argument.
 */
import { type ReactNode, useRef, useState } from 'react';
import { type StyleProp, StyleSheet, type Text, TouchableOpacity, View, type ViewStyle } from 'react-native';
import { isAndroid } from '../../base/host';
import type { Navigation } from '../../base/navigation';
import { I18NTable, translate } from '../../i18n';
import { HalcyonBackground } from '../controls/HalcyonBackground';
import { barFontScale, GrowingIcons, getStatusBarHeight } from '../environment';
import { BackIcon } from '../icons';
import { testID, testIDs } from '../testing';
import { HalcyonText } from '../text';
import { roomBehind } from '../text/roomBehind';
import { fonts, heldOpacity, looks, navBarHeightDefaultAndroid, space, type Theme } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { barMargin, CancelButton, DoneButton, HeaderButtonsContainer } from './buttons';
import { useScreenTitleID } from './screenTitle';

/** The properties that a navigator passes to the element at the left end of a bar. */
export interface HeaderLeftElementProps {
  onPress?: () => void;
  title?: string | null;
  tintColor?: string;
}
export interface HeaderOptions {
  /** If undefined, the navigator's own title is shown. */
  headerTitle?: ReactNode;
  headerBackground?: ReactNode;
  /**
   * Receives the navigator's own `onPress` and title, which the element may use or replace.
   */
  headerLeft?: ((props: HeaderLeftElementProps) => ReactNode) | null;
  headerRight?: (() => ReactNode) | null;
  headerStyle?: ViewStyle;
}

/** The navigator that a back press pops: the nearest one with this name, or the one that contains the screen. */
export function determineNavigatorAffectedByBackButton(
  navigation: Navigation,
  routeName?: string,
): Navigation {
  // Without a name, the parent is the navigator that holds the screen. At the root there is none,
  // so the navigation itself is returned.
  if (!routeName) return navigation.getParent() ?? navigation;
  let reached = navigation;
  // The search starts at the given navigation itself and climbs. If no ancestor has the name, it
  // ends at the topmost one, so the caller gets a navigator in any case.
  while (reached.state.routeName !== routeName) {
    const parent = reached.getParent();
    if (!parent) break;
    reached = parent;
  }
  return reached;
}

/**
 * The parameter counts as true when missing, so the button shows unless a screen sets it to false.
 * Even then it shows if the affected navigator has something to go back to: index 2 gives true,
 * index 0 or none gives false.
 */
export const headerShouldShowBackButton = (navigation: Navigation, routeName?: string): boolean =>
  navigation.getParam('isBackButtonVisible', true) ||
  (determineNavigatorAffectedByBackButton(navigation, routeName).state.index ?? 0) > 0;

/**
 * An empty or missing title leaves the arrow alone; the accessibility label names the button in
 * both cases.
 */
export function BackButton({ onPress, title, tintColor }: HeaderLeftElementProps) {
  const { iconTintColor } = useTheme();
  const tint = tintColor ?? iconTintColor;
  return (
    <TouchableOpacity
      role="button"
      activeOpacity={heldOpacity}
      accessibilityLabel={translate(I18NTable.Actions, 'backButtonAccessibilityLabel')}
      onPress={onPress}
      style={styles.back}
    >
      <GrowingIcons most={barFontScale}>
        <BackIcon color={tint} />
      </GrowingIcons>
      {title ? (
        <HalcyonText
          numberOfLines={1}
          maxFontSizeMultiplier={barFontScale}
          look="name"
          style={{ color: tint }}
        >
          {title}
        </HalcyonText>
      ) : null}
    </TouchableOpacity>
  );
}

interface HeaderLeftProps extends HeaderLeftElementProps {
  navigation: Navigation;
  backButtonNavigatorRouteName?: string;
}
/**
 * `onPress` comes after the spread and so replaces the navigator's own handler. The navigator to
 * pop is looked up at the press, not while rendering.
 */
export function HeaderLeft({ navigation, backButtonNavigatorRouteName: route, ...rest }: HeaderLeftProps) {
  if (!headerShouldShowBackButton(navigation, route)) return null;
  return (
    <BackButton {...rest} onPress={() => determineNavigatorAffectedByBackButton(navigation, route).pop()} />
  );
}

/** With a larger font than this, two lines don't fit into the bar. */
const twoLinesFontScale = navBarHeightDefaultAndroid / (2 * looks.heading.lineHeight);

interface TitleLineProps extends Pick<HeaderTitleProps, 'title' | 'titleTestID'> {
  numberOfLines?: number;
}
/**
 * Shows the title at the bar's usual font limit first and measures it. If it turns out higher than
 * the bar, it is drawn again with the lower limit at which two lines fit. For a bar of 56 and a
 * line height of 24, that limit would be 56 / 48, about 1.17.
 */
export function TitleLine({ title, titleTestID, numberOfLines = 1 }: TitleLineProps) {
  const { titleColor } = useTheme().navbar;
  // Holds the text that was too high rather than a flag, so that a new title starts at the usual
  // limit again.
  const [tooHigh, setTooHigh] = useState<string>();
  return (
    <HalcyonText
      id={useScreenTitleID()}
      role="heading"
      numberOfLines={numberOfLines}
      maxFontSizeMultiplier={tooHigh === title ? twoLinesFontScale : barFontScale}
      onLayout={({ nativeEvent }) => {
        // The state isn't cleared when the smaller text fits; otherwise the title would jump
        // between the two sizes. Setting the same title again changes nothing, so this can't loop.
        if (nativeEvent.layout.height > navBarHeightDefaultAndroid) setTooHigh(title);
      }}
      look="heading"
      style={[fonts.main.semiBold, { color: titleColor }]}
      {...testID(titleTestID)}
    >
      {title}
    </HalcyonText>
  );
}

/** A title on one line that contains somebody's own text, such as a name. If it is too long, only the name is shortened. */
export function TitleAroundName({ name, write }: { name: string; write(name: string): string }) {
  // A line break marks the spot of the name, since it isn't expected in a title of one line. With
  // `write` giving "Share X now", the parts are "Share " and " now". `write` must use the name
  // exactly once: without it `after` is undefined, and what follows a second one is dropped.
  const place = '\n';
  const [before, after] = write(place).split(place);
  // The name's text has the name as its key, so a new name mounts a new element, which is laid out
  // and measured afresh.
  const drawnName = useRef<Text>(null);
  // How far the last part is moved back towards the name, as measured behind the drawn name. It is
  // a shift by `end`, which leaves the layout of the other parts alone.
  const [room, setRoom] = useState(0);
  const line = { numberOfLines: 1, maxFontSizeMultiplier: barFontScale, look: 'heading' } as const;
  return (
    <View
      id={useScreenTitleID()}
      role="heading"
      accessibilityLabel={write(name)}
      style={[styles.title, styles.aroundName]}
    >
      <HalcyonText {...line} style={styles.part}>
        {before}
      </HalcyonText>
      <HalcyonText
        {...line}
        key={name}
        ref={drawnName}
        onLayout={() => setRoom(roomBehind(drawnName.current))}
        style={[styles.part, { flexShrink: 1 }]}
      >
        {name}
      </HalcyonText>
      {/* Move this part separately, so that the name keeps its width. */}
      <HalcyonText {...line} style={[styles.part, { end: room }]}>
        {after}
      </HalcyonText>
    </View>
  );
}

export function SubtitleLine({ subtitle }: { subtitle: string }) {
  const { subtitleColor } = useTheme().navbar;
  return (
    <HalcyonText
      numberOfLines={1}
      maxFontSizeMultiplier={barFontScale}
      look="detail"
      style={[fonts.main.semiBold, { textTransform: 'uppercase', color: subtitleColor }]}
    >
      {subtitle}
    </HalcyonText>
  );
}

/**
 * The title may take two lines only if there is no subtitle to use the second.
 */
interface HeaderTitleProps {
  title?: string;
  subtitle?: string;
  hasLeftButton?: boolean;
  flexRatio?: number;
  containerStyle?: StyleProp<ViewStyle>;
  titleTestID?: string;
}
export function HeaderTitle({
  title,
  subtitle,
  hasLeftButton,
  flexRatio = 1,
  containerStyle,
  titleTestID,
}: HeaderTitleProps) {
  // Android's titles stand at the start, and the negative margin draws them closer to a button
  // there. Elsewhere they are centred between the margins. `containerStyle` is applied later and
  // can override either.
  const place: ViewStyle = isAndroid()
    ? { alignItems: 'flex-start', marginStart: hasLeftButton ? -4 : 16, marginEnd: 40 }
    : { alignItems: 'center', marginStart: hasLeftButton ? 35 : 30, marginEnd: 30 };
  return (
    <View
      style={[styles.title, { flex: flexRatio }, place, containerStyle]}
      {...testID(testIDs.headerTitleId)}
    >
      {title ? <TitleLine {...{ title, titleTestID }} numberOfLines={subtitle ? 1 : 2} /> : null}
      {subtitle ? <SubtitleLine subtitle={subtitle} /> : null}
    </View>
  );
}

export const HeaderBackground = () => (
  <HalcyonBackground color={useTheme().navbar.backgroundColor} style={StyleSheet.absoluteFill} />
);

interface DefaultHeaderOptions {
  /**
   * Null or undefined keeps the navigator's own title. An empty string doesn't: it gives a title
   * element without text.
   */
  title?: string | null;
  /**
   * Without it, the bar's style has no background or divider colour; `HeaderBackground` still
   * finds its own.
   */
  theme?: Theme;
  showDivider?: boolean;
  backButtonNavigatorRouteName?: string;
}
/** The bar that a screen starts from; it merges its own buttons over it. */
export function defaultHeaderComponents(
  navigation: Navigation,
  { title, theme, showDivider, backButtonNavigatorRouteName }: DefaultHeaderOptions = {},
): HeaderOptions {
  // On Android the bar reaches under the status bar: with one of 24 points, it is 24 higher and
  // its content starts 24 lower.
  const statusBar = getStatusBarHeight();
  return {
    headerTitle:
      title == null ? undefined : (
        <HeaderTitle
          title={title}
          hasLeftButton={headerShouldShowBackButton(navigation, backButtonNavigatorRouteName)}
        />
      ),
    headerBackground: <HeaderBackground />,
    // The null title follows the spread and drops the one that the navigator passes, so only the
    // arrow is drawn.
    headerLeft: (props) => (
      <HeaderLeft
        {...props}
        navigation={navigation}
        title={null}
        backButtonNavigatorRouteName={backButtonNavigatorRouteName}
      />
    ),
    headerStyle: {
      backgroundColor: theme?.navbar.backgroundColor,
      ...(isAndroid()
        ? { paddingTop: statusBar, height: navBarHeightDefaultAndroid + statusBar, elevation: 0 }
        : null),
      shadowOpacity: 0,
      borderBottomWidth: showDivider ? 1 : 0,
      borderBottomColor: showDivider ? theme?.list.headerDividerColor : undefined,
    },
  };
}

/** How a modal screen is closed: Cancel at the left on Android, Done at the right elsewhere. */
export const defaultDismissalButton = (onPress: () => void): HeaderOptions =>
  isAndroid()
    ? {
        headerLeft: () => (
          <HeaderButtonsContainer>
            <CancelButton onPress={onPress} />
          </HeaderButtonsContainer>
        ),
      }
    : {
        headerLeft: null,
        // The null at the left also removes a back button from the options underneath when these
        // are merged over them.
        headerRight: () => (
          <HeaderButtonsContainer>
            <DoneButton onPress={onPress} />
          </HeaderButtonsContainer>
        ),
      };

/**
 * The title element needs both texts; if either is missing or empty, the navigator's own title is
 * shown.
 */
export const headerWithSubtitleComponents = (
  navigation: Navigation,
  title?: string,
  subtitle?: string,
): HeaderOptions => ({
  headerTitle: title && subtitle ? <HeaderTitle title={title} subtitle={subtitle} /> : undefined,
  headerBackground: <HeaderBackground />,
  // Unlike `headerShouldShowBackButton`, this hides the button unless the parameter is set or the
  // direct parent can go back. The press stays with the navigator's own `onPress`.
  headerLeft: (props) =>
    navigation.getParam('isBackButtonVisible', false) || (navigation.getParent()?.state.index ?? 0) > 0 ? (
      <BackButton {...props} />
    ) : null,
});

const styles = StyleSheet.create({
  back: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: 44,
    minHeight: 44,
    padding: 6,
    marginHorizontal: barMargin,
  },
  title: { justifyContent: 'center' },
  aroundName: { flex: 1, flexDirection: 'row', justifyContent: 'flex-start', marginEnd: space.sm },
  /** The blank between two of them is kept. */
  part: { whiteSpace: 'pre' } as object,
});
