/*
 * Turns a note's stored reminder, which may be missing, into the params of its screen.
 */
import type { ReminderParams } from './feature';

export interface NoteReminder {
  reminderTime?: number | null;
  reminderOrder?: number | null;
  reminderDoneTime?: number | null;
}
/** With these the reminder of a note is opened. */
export function paramsOfReminder(noteId: string, reminder: NoteReminder | null | undefined): ReminderParams {
  const { reminderTime, reminderOrder, reminderDoneTime } = reminder ?? {};
  // A stored time of 0 means no date; it must not become 1 January 1970.
  const reminderDate = reminderTime ? new Date(reminderTime) : undefined;
  return { noteId, isBackButtonVisible: true, reminderDate, reminderOrder, reminderDoneTime };
}
