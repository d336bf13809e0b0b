import type { ChosenField } from '../../../protocol/tasks';
import type { ReminderReminderDateUIOption, TaskStatus } from '../../data/schemaEnums.generated';
import type { ListedTask } from '../area/documents';

export type ChosenFields = Pick<ListedTask, ChosenField>;

/** What isn't given stays as it is; null clears a date. */
export type ChosenChanges = { [Field in ChosenField]?: ChosenFields[Field] | null | undefined };

/** What a task is created with, or changed to. */
export interface TaskValues extends ChosenChanges {
  /** Without one the task goes to the note for such tasks. */
  noteId?: string | undefined;
  label: string;
}
export interface ReminderRecord {
  reminderDate: number;
  reminderDateUIOption: ReminderReminderDateUIOption;
}
export interface StoredReminder {
  id: string;
  reminderDate: number | null;
  reminderDateUIOption: ReminderReminderDateUIOption;
  dueDateOffset?: number | null;
}
export interface Weighted {
  id: string;
  sortWeight: string;
}
export interface StoredTask extends Weighted {
  status: TaskStatus;
  reminders?: readonly StoredReminder[] | null;
}
type Missing = null | undefined;
interface TaskGroupOf<T> {
  noteLevelID: string;
  tasks?: readonly (T | Missing)[] | Missing;
}
export interface NoteWithTasks<T> {
  taskGroups?: readonly (TaskGroupOf<T> | Missing)[] | Missing;
}
