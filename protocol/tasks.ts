/** What the data layer and the note service must see alike about tasks. */
import { type FieldType, parseFieldType, type Schema } from '../core/fieldTypes';
import { names } from '../core/names';
import { DeterministicIdGenerator } from './deterministicIds';
import { ClientVantleTypes } from './vantle';

export const TaskEntityTypes = names('NoteContentInfo', 'Reminder', 'Task', 'TaskUserSettings');
export const TaskStatus = names('open', 'completed');
export const DueDateUIOption = names('date_time', 'date_only');
export const ReminderDateUIOption = names('date_time', 'date_only', 'relative_to_due');
export const ReminderStatus = names('active', 'muted');
export type ReminderStatus = keyof typeof ReminderStatus;

/**
 * The fields of a task, beside its words and its place, with their types (`core/fieldTypes.ts`). Each is named here alone: the
 * node, the commands, the service and the screens take it from here. Those of one group change together, as a due date without
 * its time zone would be another date; without the first, the others go, too.
 */
const fieldsOfTask = [
  [
    ['dueDate', 'timestamp?'],
    ['timeZone', 'string?'],
    ['dueDateUIOption', [...Object.values(DueDateUIOption), '?']],
  ],
  [['flag', 'boolean']],
  [['sortWeight', 'string?']],
] as const;
type FieldOfTask = (typeof fieldsOfTask)[number][number];
type NamesIn<Fields> = Fields extends readonly [readonly [infer Name extends string, unknown], ...infer Rest]
  ? ` ${Name}${NamesIn<Rest>}`
  : '';
type NamesOf<Groups> = Groups extends readonly [infer Fields, ...infer Rest]
  ? `${NamesIn<Fields>}${NamesOf<Rest>}`
  : '';

export const taskFields = Object.fromEntries<FieldType>(fieldsOfTask.flat()) as {
  readonly [Field in FieldOfTask as Field[0]]: Field[1];
};
export type TaskField = keyof typeof taskFields;
export const taskFieldGroups: readonly (readonly TaskField[])[] = fieldsOfTask.map((fields) =>
  fields.map(([name]) => name),
);
/** People choose all but the place among the other tasks, which follows from where they put it. */
export type ChosenField = Exclude<TaskField, 'sortWeight'>;
export const chosenFieldGroups = taskFieldGroups.filter(
  (names): names is readonly ChosenField[] => !names.includes('sortWeight'),
);
/** All names of the groups in which something has changed. */
export const changedTogether = <Name>(
  groups: readonly (readonly Name[])[],
  isChanged: (name: Name) => boolean,
): Name[] => groups.filter((names) => names.some(isChanged)).flat();
/** For documents that ask for all of them. */
export const taskFieldNames = ` ${Object.keys(taskFields).join(' ')}` as NamesOf<typeof fieldsOfTask>;

/** Takes off what goes with the first field of its group. */
export function withoutLeftovers<T extends object>(changes: T): T {
  const isOff = (name: string) => (changes as Record<string, unknown>)[name] === null;
  const gone = taskFieldGroups.flatMap(([first, ...others]) => (isOff(first!) ? others : []));
  return { ...changes, ...Object.fromEntries(gone.map((name) => [name, null])) };
}

const orNull = (type: FieldType): FieldType =>
  parseFieldType(type).isNullable ? type : Array.isArray(type) ? [...type, '?'] : `${type}?`;
const allOrNull = (fields: Schema): Schema =>
  Object.fromEntries(Object.entries(fields).map(([name, type]) => [name, orNull(type)]));
/** A task that goes with its note into a copy, a merged note or another account. */
export const exportedTaskFields: Schema = {
  ...allOrNull(taskFields),
  label: 'string',
  taskGroupNoteLevelID: 'string',
  noteLevelID: 'string?',
  status: 'string?',
  sourceOfChange: 'string',
};

/** What a command may say about a reminder. */
export const reminderFields = {
  reminderDate: 'timestamp?',
  reminderDateUIOption: Object.values(ReminderDateUIOption),
  timeZone: 'string?',
  dueDateOffset: 'number?',
  sourceOfChange: 'string',
} as const;

/** What people set on all devices, for tasks or anything else, with its type. As with a task, each is named here alone. */
const settingsForTasks = [
  ['defaultReminder', 'boolean'],
  ['defaultRemindersOffsets', 'number[]'],
] as const;
export const taskSettingsFields = Object.fromEntries(settingsForTasks) as {
  readonly [Field in (typeof settingsForTasks)[number] as Field[0]]: Field[1];
};
/** Null where somebody hasn't set it. */
export const storedTaskSettings = allOrNull(taskSettingsFields);
/** For documents that ask for all of them. */
export const taskSettingsNames = ` ${Object.keys(taskSettingsFields).join(' ')}` as NamesIn<
  typeof settingsForTasks
>;

export const TaskDeterministicIdGenerator = new DeterministicIdGenerator({
  [TaskEntityTypes.TaskUserSettings]: ClientVantleTypes.EntityType.TASK_USER_SETTINGS,
});
/** Each person has one record of settings for tasks. */
export const getTaskUserSettingsIdByUserId = (userID: number): string =>
  TaskDeterministicIdGenerator.createId({ entityType: TaskEntityTypes.TaskUserSettings, userID });
/**
 * The note for tasks that are written down without one is created from this. Devices that know the same settings mean the same
 * note.
 */
export const getDefaultTaskNoteSeed = (userID: number, settingsUpdated?: unknown): string =>
  `default note of ${getTaskUserSettingsIdByUserId(userID)} ${settingsUpdated ?? ''}`;
/** Each note has at most one list of its task groups. */
export const getNoteContentInfoIDByNoteID = (noteID: string): string => `NoteContentInfo:${noteID}`;

export const reminderStatusFor = (taskStatus: unknown): ReminderStatus =>
  taskStatus === TaskStatus.completed ? ReminderStatus.muted : ReminderStatus.active;

/** What the service says when others have reworded a task, which whoever rewords it hasn't seen yet. Their words come with it. */
export const REWORDED = 'Task.label';
