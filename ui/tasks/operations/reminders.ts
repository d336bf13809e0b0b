/** Keeps a task's reminders in step with its due date. */
import { followDueDate, isPast } from '../../../core/dueDates';
import { addSpan, MILLIS_IN_ONE_MINUTE } from '../../../core/time';
import { ReminderReminderDateUIOption, TaskDueDateUIOption } from '../../data/schemaEnums.generated';
import { MAX_REMINDERS } from '../../editor/tasks/dueDates';
import { reminderCreateMutation, reminderDeleteMutation, reminderUpdateMutation } from './documents';
import { start } from './log';
import type { ReminderRecord, StoredReminder, StoredTask, TaskValues } from './types';

const { RelativeToDue } = ReminderReminderDateUIOption;
const { DateTime } = TaskDueDateUIOption;
type DueDate = TaskValues['dueDate'];
type DueKind = TaskValues['dueDateUIOption'];

/** The current minute counts as past. */
const isDateOverdue = (date: Date | number): boolean => isPast(Number(date));

/**
 * Adds the signed distance from the due date in milliseconds, so a reminder 15 minutes before gets
 * -900,000. A reminder with a fixed date, or one on a task without a due time, comes back as the
 * same object.
 */
export function getReminderWithOffset<R extends ReminderRecord>(
  reminder: R,
  dueDate: DueDate,
  kind: DueKind,
): R & { dueDateOffset?: number } {
  if (reminder.reminderDateUIOption !== RelativeToDue || kind !== DateTime || dueDate == null)
    return reminder;
  return { ...reminder, dueDateOffset: reminder.reminderDate - dueDate };
}

type Due = Pick<TaskValues, 'dueDate' | 'dueDateUIOption' | 'timeZone'>;
interface DefaultReminders {
  defaultRemindersEnabled: boolean;
  /**
   * Signed milliseconds that are added to the due date: 0 is the due time itself, a negative one
   * comes before it.
   */
  defaultRemindersOffsets?: readonly number[] | null;
}
/** The reminders that a task has after its due date was changed. */
export function getRemindersForNewDate(
  before: Due,
  after: Due,
  current: readonly ReminderRecord[],
  { defaultRemindersEnabled, defaultRemindersOffsets }: DefaultReminders,
): ReminderRecord[] {
  const { dueDate, dueDateUIOption } = after;
  const hasTime = dueDate != null && dueDateUIOption === DateTime;
  // The usual reminders are for a task that gets a time and has neither a time nor reminders yet.
  // They are neither checked for being past nor cut to MAX_REMINDERS.
  if (defaultRemindersEnabled && before.dueDateUIOption !== DateTime && !current.length)
    return hasTime
      ? (defaultRemindersOffsets ?? []).map((offset) => ({
          reminderDate: addSpan(dueDate, offset),
          reminderDateUIOption: RelativeToDue,
        }))
      : [];
  // For each reminder followDueDate answers null if it falls away, a date if it moves, or nothing
  // to leave its date as it is.
  const kept = current.flatMap((reminder) => {
    const reminderDate = followDueDate(reminder, before, after);
    return reminderDate === null ? [] : { ...reminder, ...(reminderDate && { reminderDate }) };
  });
  if (!hasTime) return kept;
  // Past ones go first, so that they don't use up places among the first MAX_REMINDERS.
  return kept.filter(({ reminderDate }) => !isDateOverdue(reminderDate)).slice(0, MAX_REMINDERS);
}

export function createReminder(
  source: string,
  reminder: ReminderRecord,
  dueDate: DueDate,
  kind: DueKind,
): void {
  const { reminderDate, reminderDateUIOption, dueDateOffset } = getReminderWithOffset(
    reminder,
    dueDate,
    kind,
  );
  const fields = {
    reminderDate,
    reminderDateUIOption,
    ...(dueDateOffset !== undefined && { dueDateOffset }),
  };
  // Not waited for: a failure is logged and doesn't reach the caller.
  start('Creating Task reminders', reminderCreateMutation.execute({ source, ...fields }));
}

const minuteOf = (time: number | null) => time && Math.floor(time / MILLIS_IN_ONE_MINUTE);
/**
 * Seconds don't count: 10:15:05 and 10:15:40 are the same reminder if the kind is the same, too.
 */
const isSame = (stored: Omit<StoredReminder, 'id'>, wanted: ReminderRecord) =>
  stored.reminderDateUIOption === wanted.reminderDateUIOption &&
  minuteOf(stored.reminderDate) === minuteOf(wanted.reminderDate);

/**
 * Gives a task these reminders. Those that fit already stay, since a device without a network could lose what it
 * deletes and creates anew. `task` is the task before its due date was changed.
 */
export function updateTaskReminders(
  { id, reminders, ...before }: Pick<StoredTask, 'id' | 'reminders'> & Due,
  wanted: readonly ReminderRecord[],
  due: Due = {},
): void {
  const { dueDate = null, dueDateUIOption: kind } = due;
  const change = dueDate === null && before.dueDate === null ? {} : { ...due, dueDate };
  // A copy, because matched reminders are taken out of it below.
  const missing = [...wanted];
  const others: StoredReminder[] = [];
  for (const stored of reminders ?? []) {
    const reminderDate = followDueDate(stored, before, change);
    // The data layer moves it with the due date, or deletes it.
    if (reminderDate === null) continue;
    const moved = { ...stored, ...(reminderDate && { reminderDate }) };
    // A wanted reminder is used up by its first match, so two equal stored ones need two equal
    // wanted ones for both to stay.
    const at = missing.findIndex((reminder) => isSame(moved, reminder));
    if (at < 0) others.push(stored);
    else missing.splice(at, 1);
  }
  // Reuses stored reminders that don't fit before deleting any. With two left over and one
  // missing, the first is updated and the second deleted; with one left over and two missing, one
  // is updated and one created.
  for (const stored of others) {
    const next = missing.shift();
    if (next) {
      const { reminderDate, reminderDateUIOption, dueDateOffset } = getReminderWithOffset(
        next,
        dueDate,
        kind,
      );
      // Null clears the distance of a reminder that used to follow the due date; on creation the
      // field is simply left out.
      const fields = { reminderDate, reminderDateUIOption, dueDateOffset: dueDateOffset ?? null };
      start('Updating Task reminders', reminderUpdateMutation.execute({ id: stored.id, ...fields }));
    } else start('Deleting Task reminders', reminderDeleteMutation.execute({ id: stored.id }));
  }
  for (const reminder of missing) createReminder(id, reminder, dueDate, kind);
}
