/*
 * Shows the current goal as a card that unfolds in steps: the header, then a list of goals, then a
 * button to continue once another goal is picked. The pick stays local until it is confirmed in a
 * modal. Continuing tells the parent that a change is pending and opens the modal; its two
 * outcomes each close it at once and do the rest in a timeout. The parent therefore hears of the
 * result with a delay, as a new goal or as a withdrawn request.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useTrackedTimeouts } from '../../../create';
import { textsOf } from '../../../i18n';
import {
  BasicButtonClear,
  CloseIcon,
  Direction,
  EditIcon,
  ExpandableView,
  FadeAndSlideInOut,
  fonts,
  HalcyonText,
  HeaderImageButton,
  looks,
  RadioButtonList,
  space,
  useTheme,
} from '../../../kit';
import { GoalPickers } from '../../firstRun/choices';
import { useGoalData } from '../../firstRun/useGoalData';
import { cardFrame } from '../cardFrame';
import { GoalSwitcherModal } from './GoalSwitcherModal';

const text = textsOf('UserActivity');
const onboardingText = textsOf('PersonalizationOnboarding');
/**
 * The goals on offer. `GoalPickers.NONE` isn't among them, so a user can't go back to having no
 * goal here.
 */
const goals = [GoalPickers.NOTE_TAKER, GoalPickers.ORGANIZER, GoalPickers.CREATIVE];

interface Props {
  currentGoal: GoalPickers;
  /** A change was confirmed. */
  onGoalChanged(goal: GoalPickers): void;
  /** True when the user asks for another goal, false when they change their mind. */
  onPendingGoalChange(isPending: boolean): void;
}
export function GoalSwitcher({ currentGoal, onGoalChanged, onPendingGoalChange }: Props) {
  const { myActivity } = useTheme();
  const colors = myActivity.goalSwitcher;
  const ink = { color: colors.textColor };
  const { getGoalData } = useGoalData();
  const [isOpen, setIsOpen] = useState(false);
  // Undefined means that nothing was picked, and `selection` falls back to the current goal.
  // Reading `selection` instead of this value keeps header, list and modal in agreement.
  const [picked, setPicked] = useState<GoalPickers>();
  const selection = picked ?? currentGoal;
  const [isAsking, setIsAsking] = useState(false);
  const { setTimeoutTracked, clearTimeoutsTracked } = useTrackedTimeouts();
  const { title, description, asset: Picture } = getGoalData(selection);

  // Also handles a press anywhere on the card. On an open card it sets the value it already has,
  // so nothing changes.
  const open = () => setIsOpen(true);
  // Forgets the pick as well, so the next opening starts from the current goal.
  const collapse = () => {
    setIsOpen(false);
    setPicked(undefined);
  };
  // The modal goes at once, the card folds and the parent is told 1000 ms later. Clearing has to
  // come before the new timeout is set, so that an earlier one doesn't interfere and the new one
  // survives. The callback keeps the `selection` of the render in which the button was pressed.
  const confirm = () => {
    setIsAsking(false);
    clearTimeoutsTracked();
    setTimeoutTracked(
      () => {
        // Not `collapse`, which would drop the pick: the parent adopts the goal only some time
        // after `onGoalChanged`, and without the pick the header would show the old goal until
        // then.
        setIsOpen(false);
        onGoalChanged(selection);
      },
      1000,
      'change',
    );
  };
  // The way back: after 500 ms the card folds, the pick is forgotten and the parent learns that no
  // change is pending.
  const drop = () => {
    setIsAsking(false);
    setTimeoutTracked(
      () => {
        collapse();
        onPendingGoalChange(false);
      },
      500,
      'change',
    );
  };

  // Of the two sliding texts one is visible at a time: the longer lead-in while the card is open,
  // the small label while it is closed. The button at the end switches its icon, label and action
  // with the same flag.
  const header = (
    <View>
      <FadeAndSlideInOut visible={isOpen} direction={Direction.RIGHT} onlyAbsolute={!isOpen}>
        <HalcyonText style={[fonts.main.semiBold, styles.question, ink]}>{text('myGoalIs')}</HalcyonText>
      </FadeAndSlideInOut>
      <View style={[styles.header, isOpen && styles.openHeader]}>
        <Picture width={58} />
        <View style={styles.words}>
          <FadeAndSlideInOut visible={!isOpen} direction={Direction.LEFT} onlyAbsolute={isOpen}>
            <HalcyonText look="detail" style={ink}>
              {text('myGoal')}
            </HalcyonText>
          </FadeAndSlideInOut>
          <HalcyonText style={[isOpen && fonts.main.semiBold, isOpen ? looks.name : looks.body, ink]}>
            {title}
          </HalcyonText>
          {isOpen && (
            <HalcyonText look="body" style={ink}>
              {description}
            </HalcyonText>
          )}
        </View>
        <HeaderImageButton
          image={isOpen ? CloseIcon : EditIcon}
          tintColor={colors.editButtonColor}
          accessibilityLabel={text(isOpen ? 'closeGoalsAccessibilityLabel' : 'editGoalAccessibilityLabel')}
          aria-expanded={isOpen}
          isRepeatable
          onPress={isOpen ? collapse : open}
        />
      </View>
    </View>
  );
  // A choice only sets the local pick. Choosing the current goal again makes `selection` equal to
  // it, which takes the continue button away.
  const choices = (
    <RadioButtonList
      buttons={goals.map((goal) => ({
        key: goal,
        content: (
          <HalcyonText look="body" style={[styles.choice, ink]}>
            {getGoalData(goal).title}
          </HalcyonText>
        ),
      }))}
      buttonShowDividerTop
      defaultSelection={selection}
      onChange={setPicked}
    />
  );
  const proceed = (
    <View style={styles.proceed}>
      <BasicButtonClear
        height={40}
        onPress={() => {
          // Answered by `false` when the user drops the change. After a confirmation no `false`
          // follows; `onGoalChanged` ends the pending state instead.
          onPendingGoalChange(true);
          setIsAsking(true);
        }}
      >
        {onboardingText('continue')}
      </BasicButtonClear>
    </View>
  );
  // How many sections are unfolded, counted from the header: 1 when closed, 2 when open on the
  // current goal, 3 when another goal is picked. The order of the sections below has to match this
  // count.
  const sections = 1 + (isOpen ? 1 : 0) + (isOpen && selection !== currentGoal ? 1 : 0);
  return (
    <Pressable
      // The pencil does the same for keys and screen readers.
      tabIndex={-1}
      onPress={open}
      style={({ pressed }) => [
        styles.panel,
        {
          backgroundColor:
            pressed && !isOpen ? myActivity.componentSelectedBackgroundColor : colors.backgroundColor,
        },
      ]}
    >
      <ExpandableView
        sections={[
          { name: 'header', content: header },
          { name: 'choices', content: choices },
          { name: 'continue', content: proceed },
        ]}
        expandedSections={sections}
      />
      {isAsking && (
        <GoalSwitcherModal
          currentGoal={currentGoal}
          newGoal={selection}
          onContinue={confirm}
          onClose={drop}
        />
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  panel: { ...cardFrame, marginTop: space.lg },
  question: { ...looks.detail, paddingTop: space.md, paddingHorizontal: space.lg },
  header: { flexDirection: 'row', alignItems: 'center', gap: space.md, padding: space.sm },
  openHeader: { alignItems: 'flex-start' },
  words: { flex: 1 },
  choice: { flexShrink: 1 },
  proceed: { paddingHorizontal: space.lg },
});
