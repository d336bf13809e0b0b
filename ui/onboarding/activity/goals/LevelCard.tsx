/*
 * Draws the card for one level of a goal: summary, progress bar and a note about the tokens. Goal
 * and level number lead to a level id, the id to a name and a colour, and the name to the texts.
 * The same constant token numbers feed the summary and the bar, so the two can't disagree.
 */
import { StyleSheet, View } from 'react-native';
import { type TextKey, textsOf } from '../../../i18n';
import { HalcyonText, ProgressBar, space, useTheme } from '../../../kit';
import { GoalPickers } from '../../firstRun/choices';
import { cardFrame } from '../cardFrame';
import { LevelPicture } from '../levels/LevelPicture';
import { levelColors, levelData, levelsOfGoal } from '../levels/levels';
import { GoalLevelSummary } from './GoalLevelSummary';

const text = textsOf('UserActivity');

/** All begin as adventurers, each with another aim. */
const beginnings: Record<GoalPickers, TextKey<'UserActivity'>> = {
  [GoalPickers.NOTE_TAKER]: 'adventurerNoteDescription',
  [GoalPickers.ORGANIZER]: 'adventurerOrganizeDescription',
  [GoalPickers.CREATIVE]: 'adventurerInspireDescription',
  [GoalPickers.NONE]: 'adventurerNoteDescription',
};
/** What earns tokens isn't counted yet. */
const tokens = { current: 0, total: 20 };

interface Props {
  goal: GoalPickers;
  /** Its place on the way to the goal, from 1. */
  level: number;
}
export function LevelCard({ goal, level }: Props) {
  const { goalLevelSummary } = useTheme();
  // Levels count from 1 and the list from 0, so level 1 is index 0. The list for `NONE` is empty,
  // and a number past the end finds nothing either; both give undefined and no card.
  const id = levelsOfGoal[goal][level - 1];
  if (id === undefined) return null;
  // The name is the key of the title, and with `Description` appended that of the description:
  // `collector` leads to `collectorDescription`. Only `adventurer`, which the goals share, takes
  // its description from `beginnings`.
  const { name, themeColors } = levelData[id];
  // The bar is given a percentage: 0 of 20 is 0, and 5 of 20 would be 25.
  return (
    <View style={[styles.card, { backgroundColor: goalLevelSummary.backgroundColor }]}>
      <GoalLevelSummary
        level={level}
        tokens={tokens}
        title={text(name)}
        description={text(name === 'adventurer' ? beginnings[goal] : `${name}Description`)}
        LevelSVG={<LevelPicture level={id} isReached />}
        color={themeColors}
      />
      <ProgressBar
        progress={(tokens.current / tokens.total) * 100}
        progressColor={levelColors[themeColors]}
        width="100%"
        barStyle={styles.bar}
        accessibilityLabel={text('tokensCollected')}
      />
      <HalcyonText look="detail" style={{ color: goalLevelSummary.fontColor }}>
        {text('tokensNotCounted')}
      </HalcyonText>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...cardFrame, marginVertical: space.xs, padding: space.lg, gap: space.md },
  bar: { height: 14 },
});
