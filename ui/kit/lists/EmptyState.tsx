/*
 * Shows a centred picture, texts and button in place of list rows, along with a blank row of fixed
 * height. EmptyStateContent draws the pieces; EmptyStateWithoutSafeView puts them in a scroll view
 * so that they can be pulled to refresh, and EmptyStateContainer adds the safe area and the
 * background around that. The pull gesture needs the scroll offset, which is passed on at every
 * scroll event.
 */
import { type ReactElement, useState } from 'react';
import { SafeAreaView, ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { usePullToRefresh } from '../../base/pullToRefresh';
import { HalcyonBackground } from '../controls/HalcyonBackground';
import { HalcyonText, HighlightBTags } from '../text';
import { balanced, fonts, looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { usePullGesture } from './refresh';

interface EmptyStateProps {
  image?: ReactElement;
  /**
   * Without this the picture is hidden from screen readers as mere decoration.
   */
  imageAccessibilityLabel?: string;
  mainText?: string;
  /** Stretches between b tags stand out. */
  secondaryText?: string;
  buttonView?: ReactElement;
}

export function EmptyStateContent({
  image,
  imageAccessibilityLabel,
  mainText,
  secondaryText,
  buttonView,
}: EmptyStateProps) {
  const { list, primaryColor } = useTheme();
  // Empty texts are treated like absent ones, so they leave no heading or gap behind.
  return (
    <View style={styles.content}>
      <View
        role={imageAccessibilityLabel ? 'img' : undefined}
        aria-hidden={!imageAccessibilityLabel}
        accessibilityLabel={imageAccessibilityLabel}
      >
        {image}
      </View>
      {mainText ? (
        <HalcyonText role="heading" style={[fonts.main.semiBold, styles.main, { color: list.titleColor }]}>
          {mainText}
        </HalcyonText>
      ) : null}
      {secondaryText ? (
        <View style={styles.secondary}>
          <HighlightBTags
            textToHighlight={secondaryText}
            textStyles={{ ...looks.body, ...balanced, color: list.subtitleColor }}
            highlightTextStyles={{ color: primaryColor }}
          />
        </View>
      ) : null}
      {buttonView}
    </View>
  );
}

/** What a list shows when it has nothing to list; pulling it fetches from the service. */
export function EmptyStateWithoutSafeView({
  style,
  ...content
}: EmptyStateProps & { style?: StyleProp<ViewStyle> }) {
  const refresh = usePullToRefresh();
  // The onScroll below comes after the spread scrollProps and would replace one in there, so it
  // must go on calling scrolledTo.
  const { scrollProps, spinner, scrolledTo } = usePullGesture(refresh);
  // Zero until the first layout, where Math.max keeps the minimum from going negative. At 600 the
  // content is at least 550 high, which fills the scroller exactly, since its margins of 10 and 40
  // take the other 50.
  const [height, setHeight] = useState(0);
  return (
    <View
      style={{ flex: 1, overflow: 'hidden' }}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
    >
      <ScrollView
        {...scrollProps}
        scrollEventThrottle={16}
        onScroll={({ nativeEvent }) => scrolledTo(nativeEvent.contentOffset.y)}
        style={[styles.scroller, style]}
        contentContainerStyle={[styles.scrolled, { minHeight: Math.max(0, height - 50) }]}
      >
        <EmptyStateContent {...content} />
      </ScrollView>
      {spinner}
    </View>
  );
}

/**
 * The style in props ends up on the scroll view, not on the safe area. Both outer layers use the
 * list's background, so the insets match the content.
 */
export function EmptyStateContainer(props: EmptyStateProps & { style?: StyleProp<ViewStyle> }) {
  const { list } = useTheme();
  return (
    <SafeAreaView style={{ flex: 1, backgroundColor: list.backgroundColor }}>
      <HalcyonBackground color={list.backgroundColor} style={{ flex: 1 }}>
        <EmptyStateWithoutSafeView {...props} />
      </HalcyonBackground>
    </SafeAreaView>
  );
}

export function EmptyRow({ height = 45, backgroundColor }: { height?: number; backgroundColor?: string }) {
  const { list } = useTheme();
  return <View style={{ height, backgroundColor: backgroundColor ?? list.backgroundColor }} />;
}

/**
 * The bottom padding of 130 lies inside the minimum height, so short content is centred above the
 * middle: of 550, only the top 420 count. The secondary text is 350 wide but shrinks with a
 * narrower parent. In browsers, overscrollBehavior contain keeps a pull from passing to the page
 * behind; the cast gets it past the style types.
 */
const styles = StyleSheet.create({
  content: { alignItems: 'center', paddingHorizontal: space.lg },
  main: { ...looks.name, ...balanced, marginTop: 20 },
  secondary: { width: 350, maxWidth: '100%', marginTop: 6 },
  scroller: { marginTop: 10, marginBottom: 40, overscrollBehavior: 'contain' as never },
  scrolled: { flexGrow: 1, paddingBottom: 130, justifyContent: 'center' },
});
