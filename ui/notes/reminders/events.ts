import { recordClientEvent } from '../../data';

const NEW = 'note-with-no-reminder>date-time-picker';

/** What people do in the editor of a reminder. */
export const recordReminderEvent = (action: string, hasReminder = false): void =>
  recordClientEvent({
    category: 'reminder',
    action,
    label: hasReminder ? 'note-with-a-reminder>date-time-picker' : NEW,
  });
