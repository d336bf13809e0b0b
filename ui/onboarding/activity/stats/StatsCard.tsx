/*
 * Draws one statistic as a card, with a pointer and a dot that reach out to the line of time and,
 * if there is a title for it, a button across the lower edge. The window's height decides the
 * side: in a low window the line runs above the card, otherwise before it. The button's measured
 * height goes back into state and from there into the paddings, so that neither the card's text
 * nor whatever follows the card ends up under the button.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  corners,
  Fade,
  fonts,
  looks,
  Placeholder,
  PlaceholderLine,
  shadows,
  TextButtonWithBorder,
  useTheme,
  useTraitCollection,
} from '../../../kit';
import type { StatData } from './cards';
import { StatText } from './StatText';

/**
 * One entry for each line of the placeholder, so the length of this array sets how many lines
 * stand in for the text.
 */
const widths = [60, 100, 100, 30];
/**
 * Used until the button has been laid out, so the first render already leaves about the right
 * room.
 */
const USUAL_BUTTON_HEIGHT = 40;
const INSET = 30;
const BETWEEN = 20;

/** Its button lies half over the card's lower edge. */
export function StatsCard({ statData, color }: { statData: StatData; color: string }) {
  const { gamificationStats: colors } = useTheme();
  const { isVerticalSizeCompact: isLow } = useTraitCollection();
  const [buttonHeight, setButtonHeight] = useState(USUAL_BUTTON_HEIGHT);
  const { stat, buttonTitle, onPress, loading } = statData;
  // The part of the button that hangs out below the card. At a height of 40 it is 20: the outer
  // view keeps 20 free below, and the card's own lower padding becomes 20 + 10 = 30, or 20 + 30 =
  // 50 in a low window. Without a button nothing hangs out.
  const half = buttonTitle ? buttonHeight / 2 : 0;
  return (
    <View style={[isLow ? styles.beside : styles.below, { paddingBottom: half }]}>
      <View
        style={[
          styles.card,
          isLow ? styles.wide : styles.tall,
          { backgroundColor: colors.cardBackgroundColor },
          buttonTitle ? { paddingBottom: half + (isLow ? INSET : 10) } : !isLow && styles.short,
        ]}
      >
        <StatsTriangle isAbove={isLow} />
        {loading ? (
          <Placeholder Animation={Fade}>
            {widths.map((width, line) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: lines that never change
              <PlaceholderLine key={line} width={width} height={13} />
            ))}
          </Placeholder>
        ) : (
          <StatText text={stat} highlightColor={color} />
        )}
        <StatsDot color={color} isAbove={isLow} />
        {buttonTitle && (
          <View style={[styles.button, { bottom: -half }]}>
            <View
              onLayout={({ nativeEvent: { layout } }) => {
                // Differences of up to 1 are ignored, so rounding in the layout can't set off one
                // render after another. From 40, a height of 44 is taken over but 40.5 is not.
                if (Math.abs(layout.height - buttonHeight) > 1) setButtonHeight(layout.height);
              }}
            >
              <TextButtonWithBorder
                text={buttonTitle}
                onPress={onPress}
                buttonStyles={{
                  container: {
                    borderColor: colors.buttonBorderColor,
                    backgroundColor: colors.cardBackgroundColor,
                  },
                  text: [styles.label, { color: colors.cardTextColor }],
                }}
              />
            </View>
          </View>
        )}
      </View>
    </View>
  );
}

/** Where the card is on the line of time. */
function StatsDot({ color, isAbove }: { color: string; isAbove: boolean }) {
  const { dotColor } = useTheme().gamificationStats;
  return (
    <View style={[styles.dot, isAbove ? styles.dotAbove : styles.dotBefore, { backgroundColor: dotColor }]}>
      <View style={[styles.innerDot, { backgroundColor: color }]} />
    </View>
  );
}
/** Points from the card to the line. */
function StatsTriangle({ isAbove }: { isAbove: boolean }) {
  // A square turned by 45 degrees with its centre on the card's edge, so one corner sticks out. It
  // has the card's colour, which makes the inner half blend in, and it comes before the text so
  // that the text is drawn over it.
  const { cardBackgroundColor } = useTheme().gamificationStats;
  return (
    <View
      style={[
        styles.triangle,
        isAbove ? styles.triangleAbove : styles.triangleBefore,
        { backgroundColor: cardBackgroundColor },
      ]}
    />
  );
}

/**
 * The offsets of -38 below depend on this size: the dot's centre lies at -38 + 7 = -31 from the
 * card's edge. StatsTab leaves 30 between its line and the cards, and the line is 2 thick, so its
 * middle is 31 away as well. Change these numbers together.
 */
const DOT = 14;
const POINTER = 20;
/**
 * Dot and pointer are centred along an edge by an offset of 50% and a negative margin of half
 * their size, as the percentage places their start and not their middle.
 */
const styles = StyleSheet.create({
  beside: { marginHorizontal: BETWEEN },
  below: { marginTop: BETWEEN },
  card: { padding: INSET, borderRadius: corners.thumbnail, ...shadows.low },
  tall: { width: 240, minHeight: 140 },
  wide: { width: 340 },
  short: { paddingTop: INSET / 2 },
  button: { position: 'absolute', start: 0, end: 0, alignItems: 'center' },
  label: { ...fonts.main.semiBold, ...looks.name },
  dot: {
    position: 'absolute',
    width: DOT,
    height: DOT,
    borderRadius: DOT / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dotBefore: { start: -38, top: '50%', marginTop: -DOT / 2 },
  dotAbove: { top: -38, start: '50%', marginStart: -DOT / 2 },
  innerDot: { width: DOT / 2, height: DOT / 2, borderRadius: DOT / 4 },
  triangle: { position: 'absolute', width: POINTER, height: POINTER, transform: [{ rotate: '45deg' }] },
  triangleBefore: { start: -POINTER / 2, top: '50%', marginTop: -POINTER / 2 },
  triangleAbove: { top: -POINTER / 2, start: '50%', marginStart: -POINTER / 2 },
});
