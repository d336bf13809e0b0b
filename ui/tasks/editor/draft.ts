/** A task while it is being written. */
import { pick } from '../../../core/immutable';
import { changedTogether, chosenFieldGroups } from '../../../protocol/tasks';
import type { TaskStatus } from '../../data/schemaEnums.generated';
import type { ChosenDueDate, ChosenReminder } from '../../editor/tasks/dueDates';
import { chosenOf } from '../operations/fields';
import { getRemindersForNewDate } from '../operations/reminders';
import type {
  ChosenFields,
  ReminderRecord,
  StoredReminder,
  StoredTask,
  TaskValues,
} from '../operations/types';

export interface EditedTask extends StoredTask, Omit<TaskValues, 'noteId'> {
  /**
   * Carries the label as well as the id, so the note can be named without another query.
   */
  note: { id: string; label: string };
}
export interface Draft extends ChosenFields {
  label: string;
  status: TaskStatus;
  /**
   * `draftOf` and `withReminders` put the earliest first. The order matters, since `changesOf`
   * takes the same reminders in another order for a change.
   */
  reminders: readonly ReminderRecord[];
  /** Absent for the note that collects new tasks. */
  note: { id: string; label: string } | undefined;
}

const isDated = (reminder: StoredReminder): reminder is StoredReminder & { reminderDate: number } =>
  reminder.reminderDate !== null;

/**
 * Also the yardstick for `isWorthKeeping`, so reminders are cut down to the two fields a draft
 * holds. Stored dates of 300, null and 100 become 100 and 300. The `note` argument counts just
 * when the task brings none.
 */
export const draftOf = (task?: EditedTask, note?: Draft['note']): Draft => ({
  label: task?.label ?? '',
  ...chosenOf(task),
  status: task?.status ?? 'open',
  reminders: (task?.reminders ?? [])
    .filter(isDated)
    .map(({ reminderDate, reminderDateUIOption }) => ({ reminderDate, reminderDateUIOption }))
    // They are read in any order.
    .sort((a, b) => a.reminderDate - b.reminderDate),
  note: task?.note ?? note,
});

type Defaults = Parameters<typeof getRemindersForNewDate>[3];
/**
 * The old draft is passed along with the new date, so reminders can be worked out from both.
 */
export const withDueDate = (draft: Draft, due: ChosenDueDate, defaults: Defaults): Draft => ({
  ...draft,
  ...due,
  reminders: getRemindersForNewDate(draft, due, draft.reminders, defaults),
});
/**
 * Adding 200 to 100 and 300 gives 100, 200, 300 in a new array; the old draft stays as it was.
 */
export const withReminders = (draft: Draft, added: readonly ChosenReminder[]): Draft => ({
  ...draft,
  reminders: [
    ...draft.reminders,
    ...added.map(({ reminderDate, reminderDateUIOption }) => ({ reminderDate, reminderDateUIOption })),
  ].sort((a, b) => a.reminderDate - b.reminderDate),
});

/** Reminders go with the date. */
const CHANGES: readonly (readonly (keyof Draft)[])[] = [
  ...[['label'] as const, ['status'] as const],
  ...chosenFieldGroups.map((names) =>
    names.includes('dueDate') ? ([...names, 'reminders'] as const) : names,
  ),
];
/** What is different from before. */
export function changesOf(draft: Draft, before: Draft): Partial<Draft> {
  // Compares contents, because `draftOf` builds a new reminders array at each call and `!==` would
  // report a change every time.
  const isChanged = (name: keyof Draft) => JSON.stringify(draft[name]) !== JSON.stringify(before[name]);
  // Notes are compared by id, so a renamed note is no change. Going from a note to none still
  // yields a `note` key with the value undefined, which `isWorthKeeping` counts.
  return {
    ...pick(draft, ...changedTogether(CHANGES, isChanged)),
    ...(draft.note?.id !== before.note?.id && { note: draft.note }),
  };
}
/** Whether closing the sheet would lose something worth asking about. */
export const isWorthKeeping = (draft: Draft, task?: EditedTask): boolean =>
  task ? Object.keys(changesOf(draft, draftOf(task))).length > 0 : draft.label.trim() !== '';
