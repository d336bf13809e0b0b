import type {
  ReminderReminderDateUIOption,
  TaskDueDateUIOption,
  TaskStatus,
} from '../../data/schemaEnums.generated';

/** What a task is created with, or changed to. */
export interface TaskValues {
  /** Without one the task goes to the note for such tasks. */
  noteId?: string | undefined;
  label: string;
  dueDate?: number | null | undefined;
  dueDateUIOption?: TaskDueDateUIOption | null | undefined;
  /** The one that the due date was chosen in. */
  timeZone?: string | null | undefined;
  flag?: boolean | null | undefined;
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
  dueDate?: number | null;
  timeZone?: string | null;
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
