/** A task while it is being written. */
import type { TaskStatus } from '../../data/schemaEnums.generated';
import type { ChosenDueDate, ChosenReminder } from '../../editor/tasks/dueDates';
import { getRemindersForNewDate } from '../operations/reminders';
import type { ReminderRecord, StoredReminder, StoredTask, TaskValues } from '../operations/types';

export interface EditedTask extends StoredTask, Omit<TaskValues, 'noteId' | 'dueDate'> {
  note: { id: string; label: string };
}
export interface Draft {
  label: string;
  dueDate: number | null;
  dueDateUIOption: ChosenDueDate['dueDateUIOption'];
  timeZone: string | null;
  flag: boolean;
  status: TaskStatus;
  reminders: readonly ReminderRecord[];
  /** Absent for the note that collects new tasks. */
  note: { id: string; label: string } | undefined;
}

const isDated = (reminder: StoredReminder): reminder is StoredReminder & { reminderDate: number } =>
  reminder.reminderDate !== null;

export const draftOf = (task?: EditedTask, note?: Draft['note']): Draft => ({
  label: task?.label ?? '',
  dueDate: task?.dueDate ?? null,
  dueDateUIOption: task?.dueDateUIOption ?? null,
  timeZone: task?.timeZone ?? null,
  flag: task?.flag ?? false,
  status: task?.status ?? 'open',
  reminders: (task?.reminders ?? [])
    .filter(isDated)
    .map(({ reminderDate, reminderDateUIOption }) => ({ reminderDate, reminderDateUIOption }))
    // They are read in any order.
    .sort((a, b) => a.reminderDate - b.reminderDate),
  note: task?.note ?? note,
});

type Defaults = Parameters<typeof getRemindersForNewDate>[3];
export const withDueDate = (draft: Draft, due: ChosenDueDate, defaults: Defaults): Draft => ({
  ...draft,
  ...due,
  reminders: getRemindersForNewDate(draft, due, draft.reminders, defaults),
});
export const withReminders = (draft: Draft, added: readonly ChosenReminder[]): Draft => ({
  ...draft,
  reminders: [
    ...draft.reminders,
    ...added.map(({ reminderDate, reminderDateUIOption }) => ({ reminderDate, reminderDateUIOption })),
  ].sort((a, b) => a.reminderDate - b.reminderDate),
});

/** What is different from before. All that follows the date goes together. */
export function changesOf({ label, flag, status, note, ...dates }: Draft, before: Draft): Partial<Draft> {
  const { label: oldLabel, flag: oldFlag, status: oldStatus, note: oldNote, ...oldDates } = before;
  return {
    ...(label !== oldLabel && { label }),
    ...(flag !== oldFlag && { flag }),
    ...(status !== oldStatus && { status }),
    ...(note?.id !== oldNote?.id && { note }),
    ...(JSON.stringify(dates) !== JSON.stringify(oldDates) && dates),
  };
}
/** Whether closing the sheet would lose something worth asking about. */
export const isWorthKeeping = (draft: Draft, task?: EditedTask): boolean =>
  task ? Object.keys(changesOf(draft, draftOf(task))).length > 0 : draft.label.trim() !== '';
