import type { NoteTask } from '../../../pages/editor/protocol';

/** A task as its pickers read it. */
export type PickedTask = Partial<Pick<NoteTask, 'dueDate' | 'dueDateUIOption' | 'reminders'>>;
export interface ChosenDueDate {
  /** Null takes it off. */
  dueDate: number | null;
  dueDateUIOption: 'date_time' | 'date_only' | null;
  timeZone: string | null;
}
export interface ChosenReminder {
  reminderDate: number;
  reminderDateUIOption: 'date_time' | 'relative_to_due';
  timeZone: string;
  /** From the due date, in milliseconds. */
  dueDateOffset: number | null;
}

export const deviceTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;
/** When reminders of a task that is due on a whole day ring. */
export const MORNING = 9;
export const atTimeOf = (day: Date, time: Date): Date =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate(), time.getHours(), time.getMinutes());
/** Reminders shouldn't be set for the minute that has just begun. */
export const nextHour = (now = new Date()): Date =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate(), now.getHours() + 1);
