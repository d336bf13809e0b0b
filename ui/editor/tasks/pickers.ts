/*
 * Opens a picker screen for each request of the page and sends the choice back to the sender, with
 * the correlation id of that request.
 */
import { host } from '../../kit';
import type { HandlersOf } from '../screen/notifications';

/** The page asks for a task's due date and its reminders. */
export const taskPickers: HandlersOf<'openDueDatePicker' | 'openReminderPicker'> = {
  openDueDatePicker: ({ navigation }, { correlationId, task }, from) =>
    navigation.navigate('DueDatePicker', {
      task,
      onChoose: (due) => from.send('resolveDueDatePicker', correlationId, due),
    }),
  openReminderPicker: ({ navigation }, { correlationId, task }, from) =>
    navigation.navigate('TaskReminderPicker', {
      task,
      // The answer goes out first, so it doesn't wait for the permission. An empty choice asks for
      // none, and a refusal is ignored.
      onChoose(reminders) {
        from.send('resolveReminderPicker', correlationId, reminders);
        if (reminders?.length)
          host()
            .permissions.request('notifications')
            .catch(() => {});
      },
    }),
};
