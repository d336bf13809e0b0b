/** When tasks are due and when they ring, in the user's language. */
import { isElsewhere, writeDueDate } from '../../../core/dueDates';
import { MILLIS_IN_ONE_DAY, MILLIS_IN_ONE_HOUR, MILLIS_IN_ONE_MINUTE, spanBetween } from '../../../core/time';
import { dueWords, formatDateNumeric, formatShortTimeForLocale } from '../../data/dateTexts';
import type { TaskDueDateUIOption } from '../../data/schemaEnums.generated';
import { getSystemLocale, textsOf } from '../../i18n';
import { DEFAULT_TIME } from '../operations/limits';
import type { ReminderRecord } from '../operations/types';

export { formatDueDateForEditor } from '../../data/dateTexts';

const text = textsOf('Tasks');
type When = Date | number;
type Zone = string | null | undefined;
type Kind = TaskDueDateUIOption | null | undefined;

/** For lists: "Today, 6:00 PM", "2 days ago", "Friday". */
export const formatDueDateForKingdom = (dueDate: When, timeZone: Zone, dueDateUIOption: Kind): string =>
  writeDueDate({ dueDate: Number(dueDate), timeZone, dueDateUIOption }, dueWords(), {
    locale: getSystemLocale(),
  });

/** As it is called at that time. A zone that the device doesn't know is called by its id. */
export function nameOfTimeZone(timeZone: string, timeZoneName: 'long' | 'short', when: When): string {
  try {
    const parts = new Intl.DateTimeFormat(getSystemLocale(), { timeZone, timeZoneName }).formatToParts(when);
    return parts.find(({ type }) => type === 'timeZoneName')!.value;
  } catch {
    return timeZone;
  }
}

/** For the pill of a task that is being written: a time in another zone is told as clocks show it there. */
export function formatDueDateForPill(dueDate: When, timeZone: Zone, dueDateUIOption: Kind): string {
  const due = { dueDate: Number(dueDate), timeZone, dueDateUIOption };
  const date = writeDueDate(due, dueWords(), { locale: getSystemLocale(), isOwnZone: true });
  return timeZone && isElsewhere(due) ? `${date} (${nameOfTimeZone(timeZone, 'short', dueDate)})` : date;
}

const units = [
  [MILLIS_IN_ONE_DAY, 'editorReminderRelativeDays'],
  [MILLIS_IN_ONE_HOUR, 'editorReminderRelativeHours'],
  [MILLIS_IN_ONE_MINUTE, 'editorReminderRelativeMinutes'],
] as const;
/** "2 days before", or its date. */
export function formatTaskReminder(
  { reminderDate, reminderDateUIOption }: Partial<ReminderRecord>,
  dueDate?: number | null,
): string {
  const date = reminderDate ?? 0;
  if (reminderDateUIOption !== 'relative_to_due' || dueDate == null)
    return text('dueDateAndTime', { DATE: formatDateNumeric(date), TIME: formatShortTimeForLocale(date) });
  const distance = spanBetween(date, dueDate);
  if (distance === 0) return text('editorReminderOptionAtDueTime');
  const [unit, key] = units.find(([unit]) => distance % unit === 0) ?? units[2];
  return text(key, { N: Math.round(distance / unit) });
}

/** For a date that gets a time, but has none yet. */
export function getDateForDefaultTime(date: Date): Date {
  const moved = new Date(date);
  moved.setHours(DEFAULT_TIME.hour, DEFAULT_TIME.minute, 0);
  return moved;
}
export { nextHour as getNextHour } from '../../editor/tasks/dueDates';
