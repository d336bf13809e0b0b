import { dayIn, MILLIS_IN_ONE_DAY } from '../../../core/time';
import type { NoteTask } from '../../../pages/editor/protocol';

/** A task as its pickers read it. */
export type PickedTask = Partial<Pick<NoteTask, 'dueDate' | 'dueDateUIOption' | 'timeZone' | 'reminders'>>;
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
  /** The distance from the due date in milliseconds. */
  dueDateOffset: number | null;
}

/** A task takes no more. */
export const MAX_REMINDERS = 5;
export const deviceTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;
/** The hour at which reminders for a whole day ring. */
export const MORNING = 9;
export const atTimeOf = (day: Date, time: Date): Date =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate(), time.getHours(), time.getMinutes());
/** The next full hour, since a reminder shouldn't be set for the present minute. */
export const nextHour = (now = new Date()): Date =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate(), now.getHours() + 1);
/** The morning of that day. For today, the next full hour, or the last minute of the day if that is earlier. */
export function firstTimeOn(day: Date, now = new Date()): Date {
  const at = (hours: number, minutes = 0) =>
    new Date(day.getFullYear(), day.getMonth(), day.getDate(), hours, minutes);
  if (day.toDateString() !== now.toDateString()) return at(MORNING);
  return now.getHours() === 23 ? at(23, 59) : nextHour(now);
}
/** A due date for a whole day is the same day in every time zone. */
export function shownDueDate({ dueDate, dueDateUIOption, timeZone }: PickedTask): Date {
  if (!dueDate) return new Date();
  if (dueDateUIOption !== 'date_only') return new Date(dueDate);
  const day = new Date(dayIn(dueDate, timeZone) * MILLIS_IN_ONE_DAY);
  return new Date(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate(), MORNING);
}
