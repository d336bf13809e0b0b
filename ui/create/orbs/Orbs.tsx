import { StyleSheet, View } from 'react-native';
import { ButtonAction, NoteEventCreationButtonLabels } from '../../data';
import { PlusIcon, sideKeys, space, useTheme } from '../../kit';
import { ButtonItem } from '../ButtonItem';
import { ButtonKeyboardHider } from '../ButtonKeyboardHider';
import { useItem, useOfferedActions } from '../items';
import { usePublishedTaskButton } from '../TaskAnchor';
import { TaskOrb } from './TaskOrb';

const { Camera, NewNote, Task } = ButtonAction;
const usual = [Camera, NewNote, Task];
const mostOrbs = 3;

/** The first three of the chosen actions; the new note, which is larger, stands in their middle. */
export function orbsOf(actions: readonly ButtonAction[]): readonly ButtonAction[] {
  const orbs = actions.slice(0, mostOrbs);
  if (orbs.length < mostOrbs || !orbs.includes(NewNote)) return orbs;
  const [first, last] = orbs.filter((action) => action !== NewNote);
  return [first!, NewNote, last!];
}

/** Each begins something at once, without a menu. */
export function Orbs() {
  const actions = orbsOf(useOfferedActions(usual));
  usePublishedTaskButton(actions);
  return (
    <ButtonKeyboardHider bottomOffset={-4}>
      <View {...sideKeys} style={styles.row}>
        {actions.map((action) =>
          action === Task ? <TaskOrb key={action} /> : <Orb key={action} action={action} />,
        )}
      </View>
    </ButtonKeyboardHider>
  );
}

function Orb({ action }: { action: ButtonAction }) {
  const { creationButtons: colors, newNoteButton, iconTintColor } = useTheme();
  const { icon, accessibilityLabel, onPress } = useItem(action, NoteEventCreationButtonLabels.Orbs);
  const shared = { accessibilityLabel, onPress };
  return action === NewNote ? (
    <ButtonItem
      {...shared}
      icon={PlusIcon}
      iconColor={colors.plusColor}
      color={colors.plusButtonBackground}
      pressedColor={newNoteButton.pressedColor}
      size={56}
    />
  ) : (
    <ButtonItem {...shared} icon={icon} iconColor={iconTintColor} color={colors.backgroundColor} />
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.lg },
});
