/*
 * Draws two bordered buttons at the lower end of its area: one sets or takes away the mark for
 * "done", depending on isReminderDone, and the other removes the reminder. It keeps no state and
 * writes nothing itself; the parent decides what a press does.
 */
import { StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import { space, TextButtonWithBorder, useTheme } from '../../kit';

const text = textsOf('Reminders');

interface Props {
  isReminderDone: boolean;
  onPressMarkDone(): void;
  onPressUnmarkDone(): void;
  onPressDeleteReminder(): void;
}
/** What can be done with a reminder that a note has. */
export function ReminderControl({
  isReminderDone,
  onPressMarkDone,
  onPressUnmarkDone,
  onPressDeleteReminder,
}: Props) {
  const { buttonColor, removeColor } = useTheme().addReminder;
  // One colour for both border and text, so the two buttons differ only by the colour given here.
  const styleOf = (color: string) => ({ container: { borderColor: color }, text: { color } });
  return (
    <View style={styles.controls}>
      <TextButtonWithBorder
        text={text(isReminderDone ? 'unmarkAsDone' : 'markAsDone')}
        onPress={isReminderDone ? onPressUnmarkDone : onPressMarkDone}
        buttonStyles={styleOf(buttonColor)}
      />
      <TextButtonWithBorder
        text={text('removeReminder')}
        onPress={onPressDeleteReminder}
        buttonStyles={styleOf(removeColor)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  controls: { flexGrow: 1, minHeight: 230, justifyContent: 'flex-end', gap: space.sm, padding: space.lg },
});
