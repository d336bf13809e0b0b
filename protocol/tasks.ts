/** What the data layer and the note service must see alike about tasks. */
import { DeterministicIdGenerator } from './deterministicIds';
import { ClientVantleTypes } from './vantle';

const names = <const T extends readonly string[]>(...list: T) =>
  Object.fromEntries(list.map((name) => [name, name])) as { readonly [K in T[number]]: K };

export const TaskEntityTypes = names('NoteContentInfo', 'Reminder', 'Task', 'TaskUserSettings');
export const TaskStatus = names('open', 'completed');
export const DueDateUIOption = names('date_time', 'date_only');
export const ReminderDateUIOption = names('date_time', 'date_only', 'relative_to_due');
export const ReminderStatus = names('active', 'muted');
export type ReminderStatus = keyof typeof ReminderStatus;

/** What a command may say about a task, a reminder and a person's settings. */
export const taskFields = {
  dueDate: 'timestamp?',
  timeZone: 'string?',
  dueDateUIOption: [...Object.values(DueDateUIOption), '?'],
  flag: 'boolean',
  sortWeight: 'string?',
  sourceOfChange: 'string',
} as const;
export const reminderFields = {
  reminderDate: 'timestamp?',
  reminderDateUIOption: Object.values(ReminderDateUIOption),
  timeZone: 'string?',
  dueDateOffset: 'number?',
  sourceOfChange: 'string',
} as const;
export const taskSettingsFields = {
  defaultReminder: 'boolean',
  defaultRemindersOffsets: 'number[]',
} as const;

export const TaskDeterministicIdGenerator = new DeterministicIdGenerator({
  [TaskEntityTypes.TaskUserSettings]: ClientVantleTypes.EntityType.TASK_USER_SETTINGS,
});
/** Each person has one record of settings for tasks. */
export const getTaskUserSettingsIdByUserId = (userID: number): string =>
  TaskDeterministicIdGenerator.createId({ entityType: TaskEntityTypes.TaskUserSettings, userID });
/** Each note has at most one list of its task groups. */
export const getNoteContentInfoIDByNoteID = (noteID: string): string => `NoteContentInfo:${noteID}`;

export const reminderStatusFor = (taskStatus: unknown): ReminderStatus =>
  taskStatus === TaskStatus.completed ? ReminderStatus.muted : ReminderStatus.active;

/** What the service says when others have reworded a task that was also reworded without a network. */
export const REWORDED = 'Task.label';
