/*
 * Asks for confirmation before a goal is changed, with the old and the new goal side by side and
 * an arrow between them. It keeps no state and changes nothing itself: the button reports consent,
 * and closing the popup reports the opposite. Both callbacks leave it to the parent to unmount the
 * modal.
 */
import { StyleSheet, View } from 'react-native';
import { textsOf } from '../../../i18n';
import {
  BasicButtonClear,
  CircleArrowRightIcon,
  corners,
  fonts,
  HalcyonText,
  looks,
  PopupBase,
  space,
  useTheme,
} from '../../../kit';
import type { GoalPickers } from '../../firstRun/choices';
import { useGoalData } from '../../firstRun/useGoalData';

const text = textsOf('UserActivity');

function Goal({ goal, color }: { goal: GoalPickers; color: string }) {
  // The short title is used because it has to fit on one line in half of the popup; a longer one
  // is shrunk rather than wrapped.
  const { asset: Picture, titleShort } = useGoalData().getGoalData(goal);
  return (
    <View style={styles.goal}>
      <View style={[styles.ring, { borderColor: color }]}>
        <Picture width={66} />
      </View>
      <HalcyonText numberOfLines={1} adjustsFontSizeToFit style={[fonts.main.semiBold, styles.name]}>
        {titleShort}
      </HalcyonText>
    </View>
  );
}

interface Props {
  currentGoal: GoalPickers;
  newGoal: GoalPickers;
  /**
   * Called by the button alone; the popup itself is given only `onClose`.
   */
  onContinue(): void;
  onClose(): void;
}
export function GoalSwitcherModal({ currentGoal, newGoal, onContinue, onClose }: Props) {
  const { greenAccent, blueAccent } = useTheme().myActivity.goalSwitcher;
  return (
    <PopupBase onClose={onClose}>
      <View style={styles.change}>
        <Goal goal={currentGoal} color={greenAccent} />
        <CircleArrowRightIcon size={32} color={blueAccent} style={styles.arrow} />
        <Goal goal={newGoal} color={blueAccent} />
      </View>
      <HalcyonText look="body" style={styles.notice}>
        {text('changeGoalNotice')}
      </HalcyonText>
      <BasicButtonClear onPress={onContinue}>{text('changeMyGoal')}</BasicButtonClear>
    </PopupBase>
  );
}

/**
 * The widest a ring gets. The arrow is 32 high, so a top margin of (90 - 32) / 2 = 29 centres it
 * on rings of full size. That 32 repeats the icon's `size` above and must change with it.
 */
const RING = 90;
/**
 * Both goals take equal shares of the row. When a share is narrower than 90 the ring shrinks with
 * it, and `aspectRatio` keeps it a circle.
 */
const styles = StyleSheet.create({
  change: { flexDirection: 'row', justifyContent: 'center', gap: space.sm },
  goal: { flex: 1, alignItems: 'center' },
  ring: {
    width: '100%',
    maxWidth: RING,
    aspectRatio: 1,
    borderWidth: 2,
    borderRadius: corners.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
  // As wide as there is room, by which its letters are measured.
  name: { ...looks.name, alignSelf: 'stretch', marginTop: space.sm, textAlign: 'center' },
  arrow: { marginTop: (RING - 32) / 2 },
  notice: { marginVertical: space.lg, textAlign: 'center' },
});
