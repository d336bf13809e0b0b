/** The tasks of a note, which stand beside its text. The text names their groups alone. */

export type NoteReminder = {
  noteLevelID: string;
  reminderDate?: number | null;
  reminderDateUIOption?: string | null;
  timeZone?: string | null;
  dueDateOffset?: number | null;
  sourceOfChange?: string | null;
};
export type NoteTask = {
  /** Of the task itself; absent until the data layer has it. */
  id?: string;
  /** One id space for all groups, tasks and reminders of a note. */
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

/** Alike for what looks alike: empty values are written in several ways, and lists are read in any order. */
export const keyOfTask = ({ id: _, sourceOfChange: __, reminders = [], ...fields }: NoteTask): string =>
  JSON.stringify([
    Object.entries(fields)
      .filter(([, value]) => value)
      .sort(([a], [b]) => (a < b ? -1 : 1)),
    reminders.map(({ noteLevelID, reminderDate }) => `${noteLevelID} ${reminderDate ?? ''}`).sort(),
  ]);
