/*
 * Lays out a level's picture beside its words: an optional title, the level's number, the tokens
 * collected, a description and the items already completed. It holds no state and computes no
 * progress; what it shows comes from its props and the theme. One colour name ties the parts
 * together, as it selects the token icon, the share button's fill and the check circles.
 */
import type { ReactElement } from 'react';
import { StyleSheet, View } from 'react-native';
import { textsOf } from '../../../i18n';
import {
  Colors,
  corners,
  fonts,
  GrowingIcons,
  HalcyonText,
  looks,
  space,
  TextButtonWithBorder,
  useFontScale,
  useTheme,
} from '../../../kit';
import { CheckedCircle } from '../CheckedCircle';
import { type LevelColor, levelColors } from '../levels/levels';

const text = textsOf('UserActivity');

interface Props {
  /** Its place on the way to the goal, from 1. */
  level: number;
  /**
   * Shown as they are, so 0 of 20 reads "0/20" before the text. The line turns semi-bold when both
   * are equal, as with 20/20.
   */
  tokens: { current: number; total: number };
  /**
   * Without a title, or with an empty one, no heading is rendered. The ternary yields null then,
   * as a bare empty string inside a `View` is not something React Native accepts.
   */
  title?: string;
  description: string;
  LevelSVG: ReactElement;
  color: LevelColor;
  /**
   * The share button exists only when this is given.
   */
  onShare?: () => void;
  /**
   * The descriptions are used as React keys, so they must differ within one list.
   */
  completedItems?: readonly { description: string }[];
}
export function GoalLevelSummary({
  level,
  tokens: { current, total },
  title,
  description,
  LevelSVG,
  color,
  onShare,
  completedItems = [],
}: Props) {
  const { goalLevelSummary, myActivity } = useTheme();
  const ink = { color: goalLevelSummary.fontColor };
  // A component taken from the theme, not an element; the capital letter lets JSX render it as
  // one.
  const Token = myActivity.tokens[color];
  const levelLine = `${text('level')} ${level}`;
  const tokenLine = `${current}/${total} ${text('tokensCollected')}`;
  return (
    <GrowingIcons>
      <View style={styles.row}>
        <View style={styles.picture}>
          {LevelSVG}
          {onShare && (
            <TextButtonWithBorder
              text={text('share')}
              onPress={onShare}
              buttonStyles={{
                container: { borderColor: levelColors[color], backgroundColor: levelColors[color] },
                text: [fonts.main.semiBold, { color: Colors.White }],
              }}
            />
          )}
        </View>
        <View style={[styles.words, { flexBasis: NARROWEST_WORDS * useFontScale() }]}>
          {title ? (
            <HalcyonText role="heading" look="title" style={ink}>
              {title}
            </HalcyonText>
          ) : null}
          <HalcyonText look="body" style={ink}>
            {levelLine}
          </HalcyonText>
          <View style={styles.line}>
            <Token />
            <HalcyonText look="body" style={[styles.long, current === total && fonts.main.semiBold, ink]}>
              {tokenLine}
            </HalcyonText>
          </View>
          <HalcyonText look="detail" style={[styles.description, ink]}>
            {description}
          </HalcyonText>
          {completedItems.map((item) => (
            <View key={item.description} style={styles.line}>
              <CheckedCircle checkColor={Colors.White} circleColor={levelColors[color]} />
              <HalcyonText style={[styles.long, looks.name, ink]}>{item.description}</HalcyonText>
            </View>
          ))}
        </View>
      </View>
    </GrowingIcons>
  );
}

/** With less room beside the picture they stand below it. */
const NARROWEST_WORDS = 125;

/**
 * `words` starts from its flex basis and may grow or shrink from there, but the row wraps as soon
 * as picture, gap and basis don't fit side by side. The basis grows with the font: 125 at scale 1,
 * 250 at scale 2, so large text moves below the picture sooner.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.lg },
  picture: { alignItems: 'center', gap: space.sm, borderRadius: corners.thumbnail },
  words: { flexGrow: 1, flexShrink: 1, marginVertical: space.sm },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  long: { flexShrink: 1 },
  description: { marginTop: space.xs },
});
