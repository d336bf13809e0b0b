/*
 * Shows one of several contents below a scrolling bar of labels, and animates the change between
 * them. Two keys hold the state: the highlighted one changes at once with a tap, the shown one
 * only when the underline's slide is over. Meanwhile the old content fades out, and the new key
 * then starts the fade in. The underline can't be placed before the tabs are laid out, so each tab
 * stores its measured position, which later taps use. Widths and positions are kept in refs, since
 * they are needed for the animations and not for drawing.
 */
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import {
  Animated,
  type Insets,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  TouchableOpacity,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg';
import { towardsEnd, useNativeDriver } from '../animation';
import { barFontScale } from '../environment';
import { testID } from '../testing';
import { HalcyonText } from '../text';
import { fonts } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

interface TabRecord {
  label: string;
  content: ReactNode;
  testID?: string;
}
interface TabViewAnimatedProps {
  /**
   * The order of the keys is the order of the tabs. JavaScript puts keys that look like whole
   * numbers first, in ascending order, wherever they were added.
   */
  tabMap: Record<string, TabRecord>;
  /**
   * Read for the first render only. A later change doesn't move the selection.
   */
  defaultIndex: number;
  changeAnimDuration?: number;
  indicatorAnimDuration?: number;
  indicatorFadeAnimDuration?: number;
  handleTabChange?: (key: string) => void;
  tabActiveOpacity?: number;
  tabHitSlop?: Insets;
  /** The colours of the gradient over the right end of the bar. */
  gradientColors?: readonly [string, string];
  containerStyle?: StyleProp<ViewStyle>;
  tabStyle?: StyleProp<ViewStyle>;
  /** By how much the underline is shorter than the tab at each end. */
  indicatorInset?: number;
  tabLabelStyle?: StyleProp<TextStyle>;
  selectedTabLabelStyle?: StyleProp<TextStyle>;
  indicatorStyle?: StyleProp<ViewStyle>;
  contentViewStyle?: StyleProp<ViewStyle>;
  gradientStyle?: StyleProp<ViewStyle>;
}

/**
 * The underline has this fixed width and is scaled to the tab's, because the native driver can
 * animate a transform but not a width.
 */
const indicatorWidth = 100;

/** A bar of labels with an underline that moves to the selected one. The content below fades over. */
export function TabViewAnimated({
  tabMap,
  defaultIndex,
  changeAnimDuration = 200,
  indicatorAnimDuration = 200,
  indicatorFadeAnimDuration = 500,
  handleTabChange,
  tabActiveOpacity = 0.5,
  tabHitSlop,
  indicatorInset = 0,
  gradientColors,
  ...extra
}: TabViewAnimatedProps) {
  const { tabView, primaryColor } = useTheme();
  const window = useWindowDimensions();
  // An SVG gradient is found by its id in the whole web page, so two bars need different ones.
  const gradient = useId();
  const first = Object.keys(tabMap)[defaultIndex] ?? '';
  const [shownKey, setShownKey] = useState(first);
  const [highlightedKey, setHighlightedKey] = useState(first);
  const strip = useRef<ScrollView>(null);
  const layouts = useRef<Record<string, { x: number; width: number }>>({}).current;
  const stripWidth = useRef<number>(undefined);
  const contentWidth = useRef(0);
  const change = useRef<ReturnType<typeof setTimeout>>(undefined);
  const offset = useRef(new Animated.Value(0)).current;
  const stretch = useRef(new Animated.Value(1)).current;
  const contentOpacity = useRef(new Animated.Value(1)).current;
  const indicatorOpacity = useRef(new Animated.Value(0)).current;

  // Scaling keeps the centre in place, so the offset must put the centre of the unscaled underline
  // on the tab's. For a tab at 130 with width 60, the offset is 130 + (60 - 100) / 2 = 110 and the
  // scale 0.6: the line from 110 to 210 shrinks to 130 to 190. The bar scrolls by half the tab's
  // distance less a seventh of the bar's width: at 400 in a bar of 350, 200 - 50 = 150. If
  // `towardsEnd()` isn't 1, the distance counts from the right end of the content. The window's
  // width serves until the bar is measured.
  const place = ({ x, width }: { x: number; width: number }) => ({
    offset: x + (width - indicatorWidth) / 2,
    stretch: width / indicatorWidth,
    scroll: Math.max(
      0,
      (towardsEnd() === 1 ? x : contentWidth.current - x - width) / 2 -
        (stripWidth.current ?? window.width) / 7,
    ),
  });

  // A new fade stops the one that is running, whose callback then gets `finished` as false.
  const fadeContent = (toValue: 0 | 1, onEnd?: Animated.EndCallback) =>
    Animated.timing(contentOpacity, { toValue, duration: changeAnimDuration, useNativeDriver }).start(onEnd);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the new content fades in whenever the key changes
  useEffect(() => fadeContent(1), [shownKey]);
  // Otherwise the delayed change could still run after the view is gone.
  useEffect(() => () => clearTimeout(change.current), []);

  const select = (key: string) => {
    if (key === highlightedKey) return;
    setHighlightedKey(key);
    // With quick taps only the last tab's content is shown, as each tap cancels the change that
    // was still waiting.
    clearTimeout(change.current);
    change.current = setTimeout(() => setShownKey(key), indicatorAnimDuration);
    // A tab that isn't measured yet gets offset 0 and scale 1.
    const to = place(layouts[key] ?? { x: 0, width: indicatorWidth });
    const slide = { duration: indicatorAnimDuration, useNativeDriver };
    Animated.timing(offset, { toValue: to.offset, ...slide }).start();
    Animated.timing(stretch, { toValue: to.stretch, ...slide }).start();
    // After a tap on another tab and back within the delay, the shown key never changes, so its
    // effect doesn't run and the content would stay invisible.
    fadeContent(0, ({ finished }) => {
      // If the user returns to the tab that is still visible, no new content will fade in.
      if (finished && key === shownKey) fadeContent(1);
    });
    strip.current?.scrollTo({ x: to.scroll, animated: true });
    handleTabChange?.(key);
  };

  // Runs whenever a tab is laid out, also when its size changes later. All tabs are stored, but
  // only the highlighted one moves the underline, and without a slide. The underline starts
  // invisible and fades in here, once its place is known.
  const measured = (key: string, tab: { x: number; width: number }) => {
    // With an inset of 10, a tab at 100 with width 120 gives an underline from 110 to 210.
    const layout = { x: tab.x + indicatorInset, width: tab.width - 2 * indicatorInset };
    layouts[key] = layout;
    if (key !== highlightedKey) return;
    const at = place(layout);
    offset.setValue(at.offset);
    stretch.setValue(at.stretch);
    Animated.timing(indicatorOpacity, {
      toValue: 1,
      duration: indicatorFadeAnimDuration,
      useNativeDriver,
    }).start();
    strip.current?.scrollTo({ x: at.scroll, animated: false });
  };

  // Browsers have no hit area beyond a view. Use a child that is larger than it.
  const { top = 0, right = 0, bottom = 0, left = 0 } = tabHitSlop ?? {};
  // The signs are reversed because a negative position reaches outside the parent: a `top` of 10
  // adds 10 pixels above the tab.
  const reach = { position: 'absolute', top: -top, end: -right, bottom: -bottom, start: -left } as const;

  // The word `transparent` stands for black without opacity, which would make the gradient
  // greyish. For exactly this word, the first stop below uses the second colour with opacity 0
  // instead.
  const [from, to] = gradientColors ?? ['transparent', tabView.backgroundColor];
  // Undefined if the owner has removed this tab from the map. The content is then empty.
  const shown = tabMap[shownKey];
  return (
    <View style={{ flex: 1 }}>
      <View
        onLayout={({ nativeEvent }) => {
          stripWidth.current = nativeEvent.layout.width;
        }}
      >
        <ScrollView
          ref={strip}
          horizontal
          role="tablist"
          showsHorizontalScrollIndicator={false}
          onContentSizeChange={(width) => {
            contentWidth.current = width;
          }}
          style={[
            styles.strip,
            { backgroundColor: tabView.backgroundColor, borderBottomColor: tabView.lineColor },
            extra.containerStyle,
          ]}
        >
          {Object.entries(tabMap).map(([key, { label }]) => (
            <TouchableOpacity
              key={key}
              role="tab"
              aria-selected={key === highlightedKey}
              activeOpacity={tabActiveOpacity}
              onPress={() => select(key)}
              onLayout={({ nativeEvent }) => measured(key, nativeEvent.layout)}
              style={[styles.tab, extra.tabStyle]}
            >
              <View style={reach} />
              <HalcyonText
                numberOfLines={1}
                maxFontSizeMultiplier={barFontScale}
                style={[
                  fonts.main.semiBold,
                  { fontSize: 15, color: tabView.labelColor },
                  extra.tabLabelStyle,
                  key === highlightedKey && [{ color: primaryColor }, extra.selectedTabLabelStyle],
                ]}
              >
                {label}
              </HalcyonText>
            </TouchableOpacity>
          ))}
          <Animated.View
            style={[
              styles.indicator,
              { backgroundColor: primaryColor, opacity: indicatorOpacity },
              { transform: [{ translateX: offset }, { scaleX: stretch }] },
              extra.indicatorStyle,
            ]}
          />
        </ScrollView>
        <View style={[styles.gradient, extra.gradientStyle]}>
          <Svg width="100%" height="100%" aria-hidden>
            <Defs>
              <LinearGradient id={gradient} x1={0} y1={0} x2={1} y2={0}>
                <Stop
                  offset={0}
                  stopColor={from === 'transparent' ? to : from}
                  stopOpacity={from === 'transparent' ? 0 : 1}
                />
                <Stop offset={1} stopColor={to} />
              </LinearGradient>
            </Defs>
            <Rect width="100%" height="100%" fill={`url(#${gradient})`} />
          </Svg>
        </View>
      </View>
      <View style={[{ flex: 1, backgroundColor: tabView.contentColor }, extra.contentViewStyle]}>
        <Animated.View style={{ flex: 1, opacity: contentOpacity }} {...testID(shown?.testID)}>
          {shown?.content}
        </Animated.View>
      </View>
    </View>
  );
}

/**
 * The indicator uses `left` and not `start`, because the measured `x` counts from the left in both
 * writing directions. The gradient lets touches through to the labels beneath it.
 */
const styles = StyleSheet.create({
  strip: { minHeight: 30, maxHeight: 50, flexGrow: 0, borderBottomWidth: 2 },
  tab: { minHeight: 44, paddingVertical: 10, paddingHorizontal: 30, justifyContent: 'center' },
  indicator: { position: 'absolute', left: 0, bottom: 0, width: indicatorWidth, height: 3 },
  gradient: { position: 'absolute', end: 0, top: 0, width: '10%', height: 40, pointerEvents: 'none' },
});
