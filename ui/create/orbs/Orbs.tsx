/*
 * Draws the offered creation actions as round buttons, up to three in a row and without a menu.
 * The chosen or usual actions are cut into rows by a plain function, which the tests also call
 * directly. The row with the task is published for the anchor, and the task gets its own
 * component. The other buttons take their icon, name and press handler from the shared item hook.
 */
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
const ORBS_IN_A_ROW = 3;

/** From below. In a whole row the new note, which is larger, stands in the middle. */
export function orbRowsOf(actions: readonly ButtonAction[]): (readonly ButtonAction[])[] {
  const rows: (readonly ButtonAction[])[] = [];
  for (let at = 0; at < actions.length; at += ORBS_IN_A_ROW) {
    const row = actions.slice(at, at + ORBS_IN_A_ROW);
    // Two actions remain when a full row loses its new note, so both are defined below as long as
    // NewNote occurs only once. NewNote, Camera, Audio, Sketch gives Camera, NewNote, Audio and
    // then Sketch alone; a shorter row keeps its order.
    const [first, last] = row.filter((action) => action !== NewNote);
    rows.push(row.length === ORBS_IN_A_ROW && row.includes(NewNote) ? [first!, NewNote, last!] : row);
  }
  return rows;
}

/** Each begins something at once, without a menu. */
export function Orbs() {
  const rows = orbRowsOf(useOfferedActions(usual));
  // Without a task an empty row is published, so the hook runs on every render.
  usePublishedTaskButton(rows.find((row) => row.includes(Task)) ?? []);
  return (
    <ButtonKeyboardHider bottomOffset={-4}>
      <View {...sideKeys} style={styles.rows}>
        {rows.map((row) => (
          <View key={row[0]} style={styles.row}>
            {row.map((action) =>
              action === Task ? <TaskOrb key={action} /> : <Orb key={action} action={action} />,
            )}
          </View>
        ))}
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

/**
 * The reversed column puts the first row lowest, and the gaps between the orbs let touches
 * through.
 */
const styles = StyleSheet.create({
  rows: { flexDirection: 'column-reverse', alignItems: 'center', gap: space.md, pointerEvents: 'box-none' },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.lg, pointerEvents: 'box-none' },
});
