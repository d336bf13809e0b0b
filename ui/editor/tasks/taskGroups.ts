/** A note's tasks in the forms of the page and of the data layer. */
import { logAndDiscardError } from '../../../core/logger';
import {
  keyOfTask,
  type NoteReminder,
  type NoteTask,
  type NoteTaskGroup,
} from '../../../pages/editor/protocol';
import { taskFieldNames } from '../../../protocol/tasks';
import { type Answered, gql } from '../../data/client';
import { taskMoveMutation } from '../../tasks/operations/documents';

export const noteTaskGroupsQuery = gql(`
  query NoteTaskGroups($id: String!) {
    Note(id: $id) {
      taskGroups {
        noteLevelID sortWeight sourceOfChange
        tasks {
          id noteLevelID label status sourceOfChange ${taskFieldNames}
          reminders { noteLevelID reminderDate reminderDateUIOption timeZone dueDateOffset sourceOfChange }
        }
      }
    }
  }
`);

export const normalizeTaskGroups = (groups: Answered<typeof noteTaskGroupsQuery> | null): NoteTaskGroup[] =>
  (groups ?? []).map(({ tasks, ...group }) => ({ ...group, children: tasks ?? [] }));

/**
 * Earlier versions of the app have left some tasks with the same id, which would multiply with each change. One of them gets
 * a new id first.
 */
export async function loadTaskGroups(id: string): Promise<NoteTaskGroup[]> {
  const read = () => noteTaskGroupsQuery.execute({ id }).then(normalizeTaskGroups);
  const groups = await read();
  const seen = new Set<string>();
  const twins = groups.flatMap(({ noteLevelID: destTaskGroupNoteLevelID, children }) =>
    children.flatMap(({ id: task, noteLevelID }) => {
      const isTwin = seen.has(noteLevelID);
      seen.add(noteLevelID);
      return isTwin && task ? { id: task, destNoteID: id, destTaskGroupNoteLevelID } : [];
    }),
  );
  if (!twins.length) return groups;
  // This fails if the user may only read the note. But then nothing is written there anyway.
  const moves = Promise.all(twins.map((twin) => taskMoveMutation.execute(twin)));
  await logAndDiscardError(moves, `Tasks of [${id}] share an id`);
  return read();
}

const reminderInput = ({ sourceOfChange: _, ...reminder }: NoteReminder) => reminder;
const taskInput = ({ id: _, sourceOfChange: __, timeZone, reminders = [], ...task }: NoteTask) => ({
  ...task,
  timeZone: timeZone ?? '',
  reminders: reminders.map(reminderInput),
});
/** The form that the data layer compares: the tasks that were loaded, and the present ones. */
export const getTaskGroupInputFromTaskGroups = (groups: readonly NoteTaskGroup[]) =>
  groups.map(({ noteLevelID, sortWeight, children }) => ({
    noteLevelID,
    sortWeight,
    children: children.map(taskInput),
  }));

/** The same text for the same tasks, in whatever order they were read. */
export const keyOf = (groups: readonly NoteTaskGroup[]): string =>
  groups
    .map(({ noteLevelID, children }) => `${noteLevelID} ${children.map(keyOfTask).sort()}`)
    .sort()
    .join();
