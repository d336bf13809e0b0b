/*
 * Draws the scrolling frame of Home with a header that shrinks to a bar. Each scroll event sets
 * one animated value, from which the picture, the greeting, the bar and the button take their
 * positions and opacities without a new render. The same event tells the pull gesture where the
 * page is and, less often, Home's shared state. The contents come from the caller and follow the
 * header in the same scroll view.
 */
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import {
  Animated,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Pressable,
  ScrollView,
  StyleSheet,
  View,
} from 'react-native';
import { textsOf } from '../../i18n';
import {
  barFontScale,
  column,
  corners,
  fonts,
  GrowingIcons,
  HalcyonText,
  looks,
  OptionsIcon,
  space,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  usePullGesture,
  usePullToRefresh,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { BACKGROUND_SIZE } from '../background/choice';
import { HomePicture, type PictureAddress } from '../background/HomePicture';
import { useHomeDispatch } from '../HomeContext';

const text = textsOf('Home');

/**
 * Without the safe area at the top, which is added where the header is drawn. WhenNear also counts
 * with it, as the widgets begin below the picture.
 */
export const PICTURE_HEIGHT = 240;
/** This much of the picture's lower edge stays visible. */
const HEADER_BUTTON_HEIGHT = 48;
/**
 * The way the header scrolls before it sticks: 240 - 48 = 192. All animations below end at this
 * offset at the latest.
 */
const RANGE = PICTURE_HEIGHT - HEADER_BUTTON_HEIGHT;

/** Reports the scroll position at most ten times a second, and once at the end. */
function useTellOfScrolling(): (y: number) => void {
  const dispatch = useHomeDispatch();
  // The object stays the same for the component's whole life, so the cleanup finds the latest
  // timer in it. As at begins with 0, the first event is reported at once.
  const running = useRef<{ at: number; end?: ReturnType<typeof setTimeout> }>({ at: 0 }).current;
  useEffect(
    () => () => {
      // Without this, a timer could still fire after the screen is gone, or the shared state would
      // go on saying that Home scrolls.
      clearTimeout(running.end);
      dispatch({ type: 'SetIsScrolling', value: false });
    },
    [running, dispatch],
  );
  return (y) => {
    const tell = (isScrolling: boolean) => {
      dispatch({ type: 'SetIsScrolling', value: isScrolling });
      dispatch({ type: 'SetScrollOffsetY', value: y });
    };
    // This must come before the early return below: events that are too close to the last report
    // still push the end back. So the final position is told 150 ms after the last event, even if
    // that event itself was skipped.
    clearTimeout(running.end);
    running.end = setTimeout(() => tell(false), 150);
    const now = Date.now();
    // With events every 16 ms, the one at 0 is reported, those up to 96 are skipped, and the one
    // at 112 is next.
    if (now - running.at < 100) return;
    running.at = now;
    tell(true);
  };
}

interface Props {
  /**
   * With null, the plain colour of the header shows under the shade.
   */
  background: PictureAddress | null;
  headerPrimaryText?: string | undefined;
  headerSecondaryText?: string | undefined;
  /** Without this, Home can't be customized. */
  onIconPress?: (() => void) | undefined;
  renderContent(): ReactNode;
}

/**
 * Shows the greeting on a picture that begins to scroll at half speed, and then hurries, until only its lower edge is left as a
 * bar.
 */
export function HomeParallaxScrollView({
  background,
  headerPrimaryText,
  headerSecondaryText,
  onIconPress,
  renderContent,
}: Props) {
  const { rootBackgroundColor } = useTheme();
  const { top } = useSafeAreaInsets();
  const height = PICTURE_HEIGHT + top;
  // Kept in a ref, since a new value in each render would cut the animations off from the
  // scrolling.
  const offset = useRef(new Animated.Value(0)).current;
  const tell = useTellOfScrolling();
  const refresh = usePullToRefresh();
  // Without onIconPress, as in a preview, no refresh is handed to the gesture.
  const { scrollProps, spinner, scrolledTo } = usePullGesture(onIconPress && refresh);
  // The picture needs two shifts, because a percentage refers to its own height and the pixels to
  // that of the header. Together they begin at 64 % of the difference. After 64 of scrolling, 32
  // are added: the header has risen by 64 but the picture by 32, which is half speed. Over the
  // remaining 128 both shifts run to 0, so the picture catches up. In the last 14, the button
  // sinks as fast as the header rises and so stands still on the screen.
  const moves = useMemo(() => {
    // Clamped, since offsets below 0 or beyond the range would otherwise carry the movement and
    // the fading on.
    const along = (inputRange: number[], outputRange: number[] | string[]) =>
      offset.interpolate({ inputRange, outputRange, extrapolate: 'clamp' });
    return {
      // As wide as the header, it is often higher: at first 36 % of what is too much is cut off above, in the end all of it.
      picture: {
        transform: [
          { translateY: along([0, RANGE / 3, RANGE], ['64%', '64%', '0%']) },
          { translateY: along([0, RANGE / 3, RANGE], [-0.64 * height, RANGE / 6 - 0.64 * height, 0]) },
        ],
      },
      greeting: { opacity: along([RANGE * 0.55, RANGE * 0.85], [1, 0]) },
      bar: { opacity: along([RANGE * 0.8, RANGE], [0, 1]) },
      button: { transform: [{ translateY: along([RANGE - 14, RANGE], [0, 14]) }] },
      disc: { opacity: along([RANGE * 0.8, RANGE], [1, 0]) },
    };
  }, [offset, height]);
  // Below, onScroll is set after scrollProps are spread and would replace a handler among them.
  // That is why the gesture is told from here.
  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { y } = nativeEvent.contentOffset;
    offset.setValue(y);
    scrolledTo(y);
    tell(y);
  };
  // The header sticks at -192, so that the safe area and 48 of it remain. The primary text is
  // there twice, in the greeting and in the bar. The bar's copy is hidden from screen readers, or
  // they would read it twice.
  return (
    <View style={{ flex: 1 }}>
      <ScrollView
        {...scrollProps}
        onScroll={onScroll}
        scrollEventThrottle={16}
        keyboardShouldPersistTaps="handled"
        style={[
          styles.scroller,
          {
            backgroundColor: rootBackgroundColor,
            scrollPaddingTop: top + HEADER_BUTTON_HEIGHT + space.md,
          } as object,
        ]}
      >
        <View style={[styles.header, { height, top: -RANGE }]}>
          <Animated.View style={[styles.picture, moves.picture]}>
            {background && <HomePicture of={background} style={StyleSheet.absoluteFill} />}
          </Animated.View>
          <View style={[StyleSheet.absoluteFill, styles.shade]} />
          <View style={styles.words}>
            <Animated.View style={[styles.greeting, moves.greeting]}>
              <HalcyonText
                role="heading"
                aria-level={1}
                numberOfLines={2}
                maxFontSizeMultiplier={1.4}
                style={[looks.title, styles.text]}
              >
                {headerPrimaryText}
              </HalcyonText>
              <HalcyonText maxFontSizeMultiplier={1.4} style={[styles.date, styles.text]}>
                {headerSecondaryText}
              </HalcyonText>
            </Animated.View>
            <Animated.View style={[styles.bar, moves.bar]} aria-hidden>
              <HalcyonText
                numberOfLines={1}
                maxFontSizeMultiplier={barFontScale}
                style={[fonts.main.semiBold, looks.name, styles.text]}
              >
                {headerPrimaryText}
              </HalcyonText>
            </Animated.View>
            {onIconPress && (
              <Animated.View style={[styles.button, moves.button]}>
                <TooltipAnchor
                  tooltipLocation={TooltipLocation.HomeCustomizeIcon}
                  position={TooltipPosition.BottomRight}
                >
                  <Pressable
                    role="button"
                    accessibilityLabel={text('customizeTitle')}
                    onPress={onIconPress}
                    style={styles.press}
                  >
                    <Animated.View style={[styles.disc, moves.disc]} />
                    <GrowingIcons most={barFontScale}>
                      <OptionsIcon color="#FFFFFF" />
                    </GrowingIcons>
                  </Pressable>
                </TooltipAnchor>
              </Animated.View>
            )}
          </View>
        </View>
        <View style={column}>{renderContent()}</View>
      </ScrollView>
      {spinner}
    </View>
  );
}

/**
 * The casts let styles of the web, such as sticky, pass the types of React Native. The button
 * takes 10 + 44 = 54 from the end, so the bar's 60 and the greeting's 66 keep the text clear of
 * it. The picture is anchored at the bottom, and what is too high sticks out above.
 */
const styles = StyleSheet.create({
  /** When something scrolls into view, leave room for the greeting and for the button for new notes. */
  scroller: { flex: 1, scrollPaddingBottom: space.xxxl } as never,
  header: {
    ...column,
    position: 'sticky' as never,
    zIndex: 1,
    overflow: 'hidden',
    backgroundColor: '#123B45',
  },
  picture: {
    position: 'absolute',
    bottom: 0,
    width: '100%',
    minHeight: '100%',
    aspectRatio: BACKGROUND_SIZE.width / BACKGROUND_SIZE.height,
  },
  /** Darkens the picture behind the text. */
  shade: {
    backgroundImage: 'linear-gradient(transparent 36%, rgba(0, 0, 0, 0.46) 72%, rgba(0, 0, 0, 0.62))',
  } as never,
  words: { flex: 1, pointerEvents: 'box-none' },
  text: {
    color: '#FFFFFF',
    textShadow: '0 1px 4px rgba(0, 0, 0, 0.4), 0 0 16px rgba(0, 0, 0, 0.5)',
  } as never,
  greeting: { position: 'absolute', start: space.lg, end: 66, bottom: space.lg, gap: space.xs },
  date: { ...looks.detail, letterSpacing: 0.5 },
  bar: {
    position: 'absolute',
    start: space.lg,
    end: 60,
    bottom: 0,
    height: HEADER_BUTTON_HEIGHT,
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  button: { position: 'absolute', end: 10, bottom: space.lg },
  press: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  disc: {
    position: 'absolute',
    top: 2,
    bottom: 2,
    start: 2,
    end: 2,
    borderRadius: corners.round,
    backgroundColor: 'rgba(0, 0, 0, 0.34)',
  },
});
