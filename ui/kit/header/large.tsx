/*
 * Moves a list's title between a large heading above the rows and the top bar. The scroll handler
 * writes the `showTopTitle` parameter when the list passes a threshold; both title components ask
 * `showTopTitle` about the navigation around them and fade in opposite directions. The height of
 * the window and the speed of the device decide whether there is a large title at all. A list
 * should therefore connect the scroll handler wherever it uses the two titles together, or the
 * bar's title won't take over.
 */
import { useCallback, useContext, useEffect, useRef } from 'react';
import {
  Animated,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { isAndroid } from '../../base/host';
import { type Navigation, showTopTitle, useAnyNavigation } from '../../base/navigation';
import { getSystemLocale, I18NTable, translate } from '../../i18n';
import { useNativeDriver } from '../animation';
import {
  barFontScale,
  DevicePerformanceContext,
  GrowingIcons,
  SyncStateContext,
  useFontScale,
  useTraitCollection,
} from '../environment';
import { type PictureLike, ShortcutIcon, TintedPicture } from '../icons';
import { HalcyonText } from '../text';
import { fonts, looks, navBarHeightDefaultAndroid, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { SubtitleLine, TitleLine } from './header';
import { useScreenTitleID } from './screenTitle';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

/**
 * In points of scrolling: at 30 the large title still counts as visible, at 31 the bar takes over.
 */
const threshold = 30;
const fadeDurationMs = 250;

/** Lets the top bar take over the title once the large one has scrolled away. Writes only what changes. */
export function scrollUpdatingNavigationHeader(navigation: Navigation, event: ScrollEvent): void {
  const isPast = event.nativeEvent.contentOffset.y > threshold;
  // An unset parameter differs from false too, so the first scroll event writes it once. After
  // that, only crossing the threshold does, which spares the screen an update for each scroll
  // event.
  if (navigation.getParam('showTopTitle') !== isPast) navigation.setParams({ showTopTitle: isPast });
}

/**
 * The handler stays the same between renders as long as the navigation does, so a list doesn't get
 * a new property each time.
 */
export const useScrollUpdatingNavigationHeaderCallback = (navigation: Navigation) =>
  useCallback((event: ScrollEvent) => scrollUpdatingNavigationHeader(navigation, event), [navigation]);

/**
 * Fades one lasting animated value towards `target`. `start` matters on the first render alone;
 * without it the value begins at its target and nothing is seen to move.
 */
function useFade(target: number, start = target) {
  const opacity = useRef(new Animated.Value(start)).current;
  useEffect(() => {
    const fade = Animated.timing(opacity, { toValue: target, duration: fadeDurationMs, useNativeDriver });
    fade.start();
    // Stops a fade that is under way when the target changes, so that the next one carries on from
    // the opacity reached.
    return () => fade.stop();
  }, [target, opacity]);
  return opacity;
}

/** Low windows and slower Android devices have a list's title in the top bar alone. */
export function useHasLargeTitle(): boolean {
  const { isHighPerformingDevice } = useContext(DevicePerformanceContext);
  const { isVerticalSizeCompact } = useTraitCollection();
  // A slow iPhone in a high window has a large title; a slow Android device has none, nor does any
  // device in a low window.
  return !isVerticalSizeCompact && (isHighPerformingDevice || !isAndroid());
}

interface HeaderLargeProps {
  title: string;
  icon?: PictureLike;
  /**
   * Draws a star behind the title, which then gets 80 % of the width instead of 87 %.
   */
  isShortcut?: boolean;
  /**
   * Zero is treated like a missing count: nothing is added to the title.
   */
  itemCount?: number;
  /** The bar lies over the title, whose first line is level with the bar's buttons. */
  isBesideButtons?: boolean;
  style?: StyleProp<ViewStyle>;
}
/** The title above the first row of a list. Slower Android devices show it only in the top bar. */
export function HeaderLarge({
  title,
  icon,
  isShortcut,
  itemCount,
  isBesideButtons = false,
  style,
}: HeaderLargeProps) {
  const { navbar, largeHeader } = useTheme();
  const { isHighPerformingDevice } = useContext(DevicePerformanceContext);
  const { shouldShowLimitedSyncUI } = useContext(SyncStateContext);
  const hasTopTitle = showTopTitle(useAnyNavigation());
  // Starts opaque, so the large title is there at once and fades only when the bar takes over.
  const opacity = useFade(hasTopTitle ? 0 : 1, 1);
  // Two texts mustn't share an id. While the bar shows the title, its `TitleLine` has this id and
  // the large one gives it up.
  const id = useScreenTitleID();
  // Uses the same font limit as the title's text, so that the margin fits the line as drawn. In a
  // bar of 56, a line of 32 gets a margin of 12, and one grown to 40 gets 8.
  const lineHeight = looks.title.lineHeight * Math.min(barFontScale, useFontScale());
  // Must stay below the hooks, which have to run in the same order on each render.
  if (isAndroid() && !isHighPerformingDevice) return null;
  // The note about syncing takes the place of the count.
  const detail = shouldShowLimitedSyncUI
    ? translate(I18NTable.LoadingScreen, 'syncingHeader')
    : itemCount
      ? itemCount.toLocaleString(getSystemLocale())
      : undefined;
  // The blank in front separates it from the title: 1234 becomes " (1,234)" in an English locale.
  const addition = detail ? ` (${detail})` : null;
  return (
    // The icons around it may have no limit, as in the rows of a list.
    <GrowingIcons most={barFontScale}>
      <Animated.View
        style={[
          styles.large,
          isBesideButtons && { marginTop: (navBarHeightDefaultAndroid - lineHeight) / 2 },
          style,
          { opacity },
        ]}
      >
        {icon && (
          <TintedPicture
            picture={icon}
            size={26}
            tint={largeHeader.largeHeaderIconTintColor}
            style={styles.largeIcon}
          />
        )}
        <HalcyonText
          id={hasTopTitle ? undefined : id}
          role="heading"
          numberOfLines={2}
          maxFontSizeMultiplier={barFontScale}
          style={[
            fonts.main.semiBold,
            { ...looks.title, color: navbar.titleColor, maxWidth: isShortcut ? '80%' : '87%' },
          ]}
        >
          {title}
          {addition && (
            <HalcyonText style={[fonts.main.regular, styles.addition, { color: navbar.subtitleColor }]}>
              {addition}
            </HalcyonText>
          )}
        </HalcyonText>
        {isShortcut && (
          <ShortcutIcon
            size={16}
            color={largeHeader.largeHeaderShortcutIconTintColor}
            style={styles.shortcut}
          />
        )}
      </Animated.View>
    </GrowingIcons>
  );
}

interface HeaderTitleAnimatedProps {
  title: string;
  subtitle?: string;
  flexRatio?: number;
  hasLeftButton?: boolean;
  titleTestID?: string;
}
/** The title in the top bar, for lists that also have a large one: it fades in once that has scrolled away. */
export function HeaderTitleAnimated({
  title,
  subtitle,
  flexRatio = 1,
  hasLeftButton,
  titleTestID,
}: HeaderTitleAnimatedProps) {
  const { isHighPerformingDevice } = useContext(DevicePerformanceContext);
  const { isVerticalSizeCompact } = useTraitCollection();
  const isPast = showTopTitle(useAnyNavigation());
  // Starts transparent, so even a title that is needed at once fades in. Low windows and slower
  // devices ignore this value and draw it opaque.
  const opacity = useFade(isVerticalSizeCompact || isPast ? 1 : 0, 0);
  const hasLargeTitle = useHasLargeTitle();
  // While the large title is in view, nothing is drawn here, but the hooks above still run and the
  // opacity returns to 0. Scrolling back therefore removes this title at once, and the next time
  // it fades in from there. A list without a large title gets past this line in either state.
  if (hasLargeTitle && !isPast) return null;
  const place: ViewStyle = isAndroid()
    ? { alignItems: 'flex-start', marginStart: hasLeftButton ? -4 : 16, paddingEnd: 35 }
    : { alignItems: 'center', paddingHorizontal: space.md };
  return (
    <View style={[{ flex: flexRatio, justifyContent: 'center' }, place]}>
      <Animated.View
        style={{ maxWidth: '100%', opacity: isVerticalSizeCompact || !isHighPerformingDevice ? 1 : opacity }}
      >
        <TitleLine title={title} titleTestID={titleTestID} />
      </Animated.View>
      {subtitle ? <SubtitleLine subtitle={subtitle} /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  large: { flexDirection: 'row', alignItems: 'center', marginHorizontal: space.lg },
  largeIcon: { marginEnd: space.sm },
  addition: { fontSize: 19, verticalAlign: 'top' },
  shortcut: { marginStart: space.sm },
  collapsable: { position: 'absolute', top: 0, start: 0, end: 0, zIndex: 1 },
});
