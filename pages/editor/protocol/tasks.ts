/** The tasks of a note, which are stored separately from its text. The text only contains the ids of their groups. */

export type NoteReminder = {
  noteLevelID: string;
  reminderDate?: number | null;
  reminderDateUIOption?: string | null;
  timeZone?: string | null;
  dueDateOffset?: number | null;
  sourceOfChange?: string | null;
};
export type NoteTask = {
  /** The task's own id, once the data layer has created it. */
  id?: string;
  /** Unique among all groups, tasks and reminders of the note. */
  noteLevelID: string;
  label: string;
  status: string;
  sortWeight: string;
  dueDate?: number | null;
  dueDateUIOption?: string | null;
  timeZone?: string | null;
  flag?: boolean;
  reminders?: readonly NoteReminder[];
  sourceOfChange?: string | null;
};
export type NoteTaskGroup = {
  noteLevelID: string;
  sortWeight: string;
  children: readonly NoteTask[];
  sourceOfChange?: string | null;
};

/** Equal for tasks that look the same. Empty values can be written in several ways, and lists may be in any order. */
export const keyOfTask = ({ id: _, sourceOfChange: __, reminders = [], ...fields }: NoteTask): string =>
  JSON.stringify([
    Object.entries(fields)
      .filter(([, value]) => value)
      .sort(([a], [b]) => (a < b ? -1 : 1)),
    reminders.map(({ noteLevelID, reminderDate }) => `${noteLevelID} ${reminderDate ?? ''}`).sort(),
  ]);
