/** A note's tasks in the forms of the page and of the data layer. */
import type { NoteReminder, NoteTask, NoteTaskGroup } from '../../../pages/editor/protocol';
import { type Answered, gql } from '../../data/client';

export const noteTaskGroupsQuery = gql(`
  query NoteTaskGroups($id: String!) {
    Note(id: $id) {
      taskGroups {
        noteLevelID sortWeight sourceOfChange
        tasks {
          id noteLevelID label status dueDate dueDateUIOption timeZone flag sortWeight sourceOfChange
          reminders { noteLevelID reminderDate reminderDateUIOption timeZone dueDateOffset sourceOfChange }
        }
      }
    }
  }
`);

export const normalizeTaskGroups = (groups: Answered<typeof noteTaskGroupsQuery> | null): NoteTaskGroup[] =>
  (groups ?? []).map(({ tasks, ...group }) => ({ ...group, children: tasks ?? [] }));

const reminderInput = ({ sourceOfChange: _, ...reminder }: NoteReminder) => reminder;
const taskInput = ({ id: _, sourceOfChange: __, timeZone, reminders = [], ...task }: NoteTask) => ({
  ...task,
  timeZone: timeZone ?? '',
  reminders: reminders.map(reminderInput),
});
/** What the data layer compares: what was there when it was loaded, and what is there now. */
export const getTaskGroupInputFromTaskGroups = (groups: readonly NoteTaskGroup[]) =>
  groups.map(({ noteLevelID, sortWeight, children }) => ({
    noteLevelID,
    sortWeight,
    children: children.map(taskInput),
  }));

/** Empty values are written in several ways, and mean the same. */
const withoutEmpty = (_key: string, value: unknown) =>
  value === null || value === '' || value === false || (Array.isArray(value) && !value.length)
    ? undefined
    : value;
const byID = (a: { noteLevelID: string }, b: { noteLevelID: string }) =>
  a.noteLevelID < b.noteLevelID ? -1 : 1;
/** Alike for the same tasks, whatever the order in which they were read. */
export const keyOf = (groups: readonly NoteTaskGroup[]): string =>
  JSON.stringify(
    getTaskGroupInputFromTaskGroups(groups)
      .map(({ noteLevelID, children }) => {
        const tasks = children.map(
          ({ noteLevelID: id, label, status, dueDate, dueDateUIOption, ...rest }) => {
            const { timeZone, flag, sortWeight, reminders } = rest;
            const rings = [...reminders].sort(byID).map((one) => [one.noteLevelID, one.reminderDate]);
            return {
              noteLevelID: id,
              label,
              status,
              dueDate,
              dueDateUIOption,
              timeZone,
              flag,
              sortWeight,
              rings,
            };
          },
        );
        return { noteLevelID, tasks: tasks.sort(byID) };
      })
      .sort(byID),
    withoutEmpty,
  );

/** The groups that a note's text shows. */
export const taskGroupsInText = (qdml: string): string[] =>
  [...qdml.matchAll(/--qd-task-group:\s*true;\s*--qd-id:\s*([^;"\s]+)/g)].map(([, id]) => id!);
