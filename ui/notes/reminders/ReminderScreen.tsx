/*
 * Holds the date being chosen and shares it between the presets and the rows for day and time.
 * Choosing writes nothing; saving, marking and removing do, and each goes through leaveAnd, which
 * closes the screen and then starts the work. With a noteId the change goes to that note, without
 * one the reminder is handed to the editor of a new note.
 */
import { useContext, useRef, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { logAndDiscardError } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { useShowNewNoteEditor } from '../../app/shell/accessors';
import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import { HeaderTextButton, ModalPresenterContext, space, useNavigation, useTheme } from '../../kit';
import { checkNotificationsPermission } from '../../services/permissions/notificationsPermission';
import { recordReminderEvent } from './events';
import type { ReminderParams } from './feature';
import { ReminderCollapsibleView } from './ReminderCollapsibleView';
import { ReminderControl } from './ReminderControl';
import { ReminderPresetView } from './ReminderPresetView';
import { newReminderOrder, removeReminder, saveReminder, setReminderDone } from './reminderChanges';

const text = textsOf('Reminders');

/** Sets, changes, ends or removes the reminder of a note, or chooses the one that a new note begins with. */
export const ReminderScreen: Screen = () => {
  const navigation = useNavigation<'ReminderStack'>();
  const { noteId, container, reminderDate, reminderOrder, reminderDoneTime } = (navigation.state.params ??
    {}) as ReminderParams;
  // The params give only the starting value; later changes to them don't reach this state.
  const [date, setDate] = useState(reminderDate);
  const { presentComponentAsModal } = useContext(ModalPresenterContext);
  const showNewNoteEditor = useShowNewNoteEditor();
  // A reminder without a date is known by its order. A mark for "done" alone doesn't count as a
  // reminder.
  const hasReminder = reminderDate !== undefined || Boolean(reminderOrder);
  const isDone = Boolean(reminderDoneTime);

  // A ref changes at once, so a second press before the next redraw already finds it set. State
  // would let a double press write and pop twice.
  const hasLeft = useRef(false);
  /** Each change closes the screen. */
  const leaveAnd = (act: () => Promise<unknown>) => {
    if (hasLeft.current) return;
    hasLeft.current = true;
    navigation.pop();
    // The work goes on after the screen was popped, and nobody waits for it.
    void logAndDiscardError(act(), 'Could not change the reminder');
  };
  // The permission for notifications is looked at only after a save on an existing note that
  // worked, since saveReminder answers false when the write failed.
  const save = () =>
    leaveAnd(async () => {
      recordReminderEvent('save-reminder');
      if (!noteId) {
        // Saving without a date still makes a reminder, one that has just an order.
        const initialReminder = date
          ? { reminderTime: date.getTime() }
          : { reminderOrder: newReminderOrder() };
        await showNewNoteEditor({ initialReminder, ...(container && { container }) });
      } else if (await saveReminder(noteId, date, { hasReminder, reminderDate, isDone }))
        await checkNotificationsPermission(presentComponentAsModal);
    });

  useBar({
    title: text('headerTitle'),
    leading: 'cancel',
    buttons: (
      <HeaderTextButton isBold onPress={save}>
        {text('headerRightButton')}
      </HeaderTextButton>
    ),
  });
  // One state for both views, so a choice in one shows in the other.
  const chosen = { date, onDateChanged: setDate, hasReminder };
  return (
    <ScrollView style={{ backgroundColor: useTheme().bgPrimaryColor }} contentContainerStyle={styles.content}>
      <ReminderPresetView {...chosen} />
      <ReminderCollapsibleView {...chosen} />
      {noteId && hasReminder ? (
        <ReminderControl
          isReminderDone={isDone}
          onPressMarkDone={() => leaveAnd(() => setReminderDone(noteId, true))}
          onPressUnmarkDone={() => leaveAnd(() => setReminderDone(noteId, false))}
          onPressDeleteReminder={() => leaveAnd(() => removeReminder(noteId))}
        />
      ) : null}
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  content: { flexGrow: 1, paddingTop: space.lg, gap: space.sm },
});
