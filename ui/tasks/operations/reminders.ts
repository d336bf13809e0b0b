/** Keeps a task's reminders in step with its due date. */
import { isPast } from '../../../core/dueDates';
import { addSpan, MILLIS_IN_ONE_MINUTE, spanBetween } from '../../../core/time';
import { followDueDate } from '../../../protocol/tasks';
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

export function getReminderWithOffset<R extends ReminderRecord>(
  reminder: R,
  dueDate: DueDate,
  kind: DueKind,
): R & { dueDateOffset?: number } {
  if (reminder.reminderDateUIOption !== RelativeToDue || kind !== DateTime || dueDate == null)
    return reminder;
  return { ...reminder, dueDateOffset: reminder.reminderDate - dueDate };
}

interface DueChange {
  oldDueDate: DueDate;
  oldKind: DueKind;
  newDueDate: DueDate;
  newKind: DueKind;
}
interface DefaultReminders {
  defaultRemindersEnabled: boolean;
  defaultRemindersOffsets?: readonly number[] | null;
}
/** The reminders that a task has after its due date was changed. */
export function getRemindersForNewDate(
  { oldDueDate, oldKind, newDueDate, newKind }: DueChange,
  current: readonly ReminderRecord[],
  { defaultRemindersEnabled, defaultRemindersOffsets }: DefaultReminders,
): ReminderRecord[] {
  const hasTime = newDueDate != null && newKind === DateTime;
  if (defaultRemindersEnabled && oldKind !== DateTime && !current.length)
    return hasTime
      ? (defaultRemindersOffsets ?? []).map((offset) => ({
          reminderDate: addSpan(newDueDate, offset),
          reminderDateUIOption: RelativeToDue,
        }))
      : [];
  const isRelative = ({ reminderDateUIOption }: ReminderRecord) => reminderDateUIOption === RelativeToDue;
  if (!hasTime) return current.filter((reminder) => !isRelative(reminder));
  return current
    .filter((reminder) => oldDueDate != null || !isRelative(reminder))
    .map((reminder) =>
      isRelative(reminder)
        ? { ...reminder, reminderDate: addSpan(newDueDate, spanBetween(oldDueDate!, reminder.reminderDate)) }
        : reminder,
    )
    .filter(({ reminderDate }) => !isDateOverdue(reminderDate))
    .slice(0, MAX_REMINDERS);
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
  start('Creating Task reminders', reminderCreateMutation.execute({ source, ...fields }));
}

const minuteOf = (time: number | null) => time && Math.floor(time / MILLIS_IN_ONE_MINUTE);
const isSame = (stored: Omit<StoredReminder, 'id'>, wanted: ReminderRecord) =>
  stored.reminderDateUIOption === wanted.reminderDateUIOption &&
  minuteOf(stored.reminderDate) === minuteOf(wanted.reminderDate);

/**
 * Gives a task these reminders. Those that fit already stay, since a device without a network could lose what it
 * deletes and creates anew. `task` is the task before its due date was changed.
 */
export function updateTaskReminders(
  {
    id,
    dueDate: oldDueDate,
    timeZone,
    reminders,
  }: Pick<StoredTask, 'id' | 'dueDate' | 'timeZone' | 'reminders'>,
  wanted: readonly ReminderRecord[],
  dueDate?: DueDate,
  kind?: DueKind,
): void {
  const missing = [...wanted];
  const others: StoredReminder[] = [];
  for (const stored of reminders ?? []) {
    const isRelative = stored.reminderDateUIOption === RelativeToDue;
    // The data layer deletes those that follow the due date together with it, and moves them with it.
    if (isRelative && dueDate == null && oldDueDate !== null) continue;
    const reminderDate =
      isRelative && dueDate != null
        ? followDueDate(stored, oldDueDate, dueDate, timeZone)
        : stored.reminderDate;
    const at = missing.findIndex((reminder) => isSame({ ...stored, reminderDate }, reminder));
    if (at < 0) others.push(stored);
    else missing.splice(at, 1);
  }
  for (const stored of others) {
    const next = missing.shift();
    if (next) {
      const { reminderDate, reminderDateUIOption, dueDateOffset } = getReminderWithOffset(
        next,
        dueDate,
        kind,
      );
      const fields = { reminderDate, reminderDateUIOption, dueDateOffset: dueDateOffset ?? null };
      start('Updating Task reminders', reminderUpdateMutation.execute({ id: stored.id, ...fields }));
    } else start('Deleting Task reminders', reminderDeleteMutation.execute({ id: stored.id }));
  }
  for (const reminder of missing) createReminder(id, reminder, dueDate, kind);
}
