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
  /** From the due date, in milliseconds. */
  dueDateOffset: number | null;
}

/** A task takes no more. */
export const MAX_REMINDERS = 5;
export const deviceTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;
/** When reminders ring that are for a day, not for a time of it. */
export const MORNING = 9;
export const atTimeOf = (day: Date, time: Date): Date =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate(), time.getHours(), time.getMinutes());
/** Reminders shouldn't be set for the minute that has just begun. */
export const nextHour = (now = new Date()): Date =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate(), now.getHours() + 1);
/** In the morning, or on a day that has begun at the next hour, which its last minute comes before. */
export function firstTimeOn(day: Date, now = new Date()): Date {
  const at = (hours: number, minutes = 0) =>
    new Date(day.getFullYear(), day.getMonth(), day.getDate(), hours, minutes);
  if (day.toDateString() !== now.toDateString()) return at(MORNING);
  return now.getHours() === 23 ? at(23, 59) : nextHour(now);
}
/** A whole day is the same one in every time zone. */
export function shownDueDate({ dueDate, dueDateUIOption, timeZone }: PickedTask): Date {
  if (!dueDate) return new Date();
  if (dueDateUIOption !== 'date_only') return new Date(dueDate);
  const day = new Date(dayIn(dueDate, timeZone) * MILLIS_IN_ONE_DAY);
  return new Date(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate(), MORNING);
}
