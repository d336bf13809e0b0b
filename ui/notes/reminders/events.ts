import { recordClientEvent } from '../../data';

/** What people do in the editor of a reminder. */
export const recordReminderEvent = (action: string, hasReminder = false): void =>
  recordClientEvent({
    category: 'reminder',
    action,
    label: `note-with-${hasReminder ? 'a' : 'no'}-reminder>date-time-picker`,
  });
