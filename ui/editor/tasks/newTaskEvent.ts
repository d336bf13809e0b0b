/** What is told of a task that was just made: how its date and its reminders were chosen. */
import { dayIn } from '../../../core/time';
import { ReminderReminderDateUIOption } from '../../data';
import { deviceTimeZone } from './dueDates';
import {
  getRelativeReminderOptionFromMoment,
  getReminderOptionFromMoment,
  type TaskReminder,
} from './reminderOptions';

/** Usual days for a task; each value is also the key of its title. */
export const DueDateOptions = {
  Today: 'editorDueDateOptionToday',
  Tomorrow: 'editorDueDateOptionTomorrow',
  InAWeek: 'editorDueDateOptionInAWeek',
} as const;
export type DueDateOptions = (typeof DueDateOptions)[keyof typeof DueDateOptions];
/**
 * The picker also builds its day buttons from these numbers. The Record type makes the compiler
 * ask for a number for each new option.
 */
export const daysAhead: Record<DueDateOptions, number> = {
  editorDueDateOptionToday: 0,
  editorDueDateOptionTomorrow: 1,
  editorDueDateOptionInAWeek: 7,
};

/**
 * Counts calendar days in the given zone, not spans of 24 hours. From 23:00 to 9:00 the next
 * morning is one day, so it gives Tomorrow. Three days ahead, or a day in the past, gives
 * undefined.
 */
function getDueDateOptionFromMoment(date: number, timeZone: string): DueDateOptions | undefined {
  const days = dayIn(date, timeZone) - dayIn(Date.now(), timeZone);
  return Object.values(DueDateOptions).find((option) => daysAhead[option] === days);
}

interface NewTask {
  /** In milliseconds. */
  dueDate?: number | null;
  timeZone?: string | null;
  dueDateUIOption?: string | null;
  flag: boolean;
}

/**
 * The suggestion is null if the date or zone is missing, or if no usual day fits. For the zone,
 * null means that the task has none, while false means that it has another than the device.
 */
const getClientEventDueDate = (dueDate: NewTask['dueDate'], timeZone: NewTask['timeZone']) => ({
  dueDateSuggestion: (dueDate && timeZone && getDueDateOptionFromMoment(dueDate, timeZone)) || null,
  timeZoneIsDevices: timeZone ? timeZone === deviceTimeZone() : null,
});

function getClientEventReminders(reminders: readonly TaskReminder[], dueDate: NewTask['dueDate']) {
  const counts = {
    remindersAbsoluteCustom: 0,
    remindersAbsoluteFromSuggestion: 0,
    remindersRelativeCustom: 0,
    remindersRelativeFromSuggestion: 0,
  };
  for (const { reminderDate, reminderDateUIOption } of reminders) {
    const isRelative = reminderDateUIOption === ReminderReminderDateUIOption.RelativeToDue;
    const find = isRelative ? getRelativeReminderOptionFromMoment : getReminderOptionFromMoment;
    // A reminder counts as suggested if its moment matches an option, even if it was picked in the
    // calendar.
    const origin = find(reminderDate, dueDate) ? 'FromSuggestion' : 'Custom';
    // The key is put together from two halves, so the four names above must keep this pattern.
    counts[`reminders${isRelative ? 'Relative' : 'Absolute'}${origin}`]++;
  }
  return counts;
}

export const getClientEventFromNewTask = ({
  noteId,
  noteIsDefault,
  reminders,
  task,
  taskId,
}: {
  noteId: string;
  noteIsDefault: boolean;
  reminders: readonly TaskReminder[];
  task: NewTask;
  taskId: string;
}) => ({
  noteGuid: noteId,
  noteIsDefault,
  taskGuid: taskId,
  dueDateUIOption: task.dueDateUIOption ?? null,
  flag: task.flag,
  ...getClientEventDueDate(task.dueDate, task.timeZone),
  ...getClientEventReminders(reminders, task.dueDate),
});
