/** Creates, moves and changes tasks. */
import { pickOrNull } from '../../../core/immutable';
import { changedTogether, chosenFieldGroups } from '../../../protocol/tasks';
import { TaskStatus } from '../../data/schemaEnums.generated';
import {
  taskCreateMutation,
  taskDeleteMutation,
  taskMoveMutation,
  taskParentsQuery,
  taskUpdateMutation,
  taskWeightMutation,
} from './documents';
import { chosenOf } from './fields';
import { start } from './log';
import { getTaskGroupsInNote, getTaskParentInNote, newTaskParentInDefaultNote, redistribute } from './places';
import { createReminder, updateTaskReminders } from './reminders';
import type { NoteWithTasks, ReminderRecord, StoredTask, TaskValues } from './types';
import { byWeight, filterNullValues, getNewWeightAtIndex, taskRanker } from './weights';

/**
 * Finds the place first, then creates the task, then its reminders, which need the task's id. The
 * answer doesn't wait for the reminders.
 */
export async function createTask(
  { noteId: chosenNote, ...values }: TaskValues,
  reminders: readonly ReminderRecord[],
): Promise<{ noteId: string; taskId: string }> {
  const place = chosenNote
    ? { noteId: chosenNote, ...(await getTaskParentInNote(chosenNote)) }
    : await newTaskParentInDefaultNote();
  const taskId = await taskCreateMutation.execute({
    container: place.noteId,
    taskGroupNoteLevelID: place.taskGroupId,
    sortWeight: place.weight,
    ...values,
  });
  for (const reminder of reminders) createReminder(taskId, reminder, values.dueDate, values.dueDateUIOption);
  return { noteId: place.noteId, taskId };
}

/**
 * destIndex counts in the group as it is before the move, with the moved task still in it if it is
 * there already. Moving the first of three tasks to the end therefore takes 3, not 2.
 */
interface Move {
  taskId: string;
  destNoteId: string;
  destTaskGroupId: string;
  destIndex: number;
}
/**
 * Looks for a weight between the two neighbours at the destination, and spreads the whole group
 * only if there is none. An unknown group or an index out of range throws before anything is
 * written.
 */
export async function moveTask({ taskId: id, destNoteId, destTaskGroupId, destIndex }: Move) {
  const groups = await getTaskGroupsInNote(destNoteId);
  if (!groups) throw new Error(`Specified Note (${destNoteId}) doesn't have any taskGroups`);
  const group = filterNullValues(groups).find(({ noteLevelID }) => noteLevelID === destTaskGroupId);
  if (!group) throw new Error(`Specified ${destTaskGroupId} doesn't exist in note ${destNoteId}`);
  // The filter makes a new list, so sorting leaves the query's answer as it was.
  const tasks = filterNullValues(group.tasks).sort(byWeight);
  const [lower, upper] = getNewWeightAtIndex(tasks, destIndex);
  let sortWeight: string;
  try {
    sortWeight = taskRanker.between(lower, upper);
  } catch {
    sortWeight = redistribute(tasks, destIndex);
  }
  const destination = { destNoteID: destNoteId, destTaskGroupNoteLevelID: destTaskGroupId };
  await taskMoveMutation.execute({ id, ...destination });
  // Comes last, so that it also replaces the weight that redistribute gives this task when it is
  // already in the group.
  return taskWeightMutation.execute({ id, sortWeight });
}

/** `task` is as the person saw it. What they left as it was may have changed elsewhere meanwhile, and isn't written. */
export async function updateTask(
  task: Pick<StoredTask, 'id' | 'reminders'> & Partial<TaskValues>,
  { noteId, ...values }: TaskValues,
  reminders: readonly ReminderRecord[],
) {
  const { id } = task;
  // The note is asked for anew, since the task may have been moved after the person saw it.
  const { parent } = await taskParentsQuery.execute({ id });
  let sortWeight: string | undefined;
  if (noteId && noteId !== parent?.id) {
    const { taskGroupId, weight } = await getTaskParentInNote(noteId);
    await taskMoveMutation.execute({ id, destNoteID: noteId, destTaskGroupNoteLevelID: taskGroupId });
    // Set only after a move to another note; otherwise the task's order isn't touched.
    sortWeight = weight;
  }
  // Null and undefined both mean no value, so clearing an empty field is no change.
  const isChanged = (name: keyof typeof values) => (values[name] ?? null) !== (task[name] ?? null);
  // A field that has changed but isn't among the values is written as null. That is how leaving
  // out the due date clears it.
  const changes = {
    ...(sortWeight && { sortWeight }),
    ...pickOrNull(values, ...changedTogether([['label'], ...chosenFieldGroups], isChanged)),
  };
  const hasChanged = Object.keys(changes).length > 0;
  const result = hasChanged ? await taskUpdateMutation.execute({ id, ...changes }) : undefined;
  // Runs even if no field has changed, as the reminders may have. It follows the update because it
  // counts on the data layer to move or delete the reminders that go with the due date.
  updateTaskReminders(task, reminders, values);
  return result;
}

const completedOf = <T extends Pick<StoredTask, 'status'>>({ taskGroups }: NoteWithTasks<T>): T[] =>
  filterNullValues(taskGroups)
    .flatMap(({ tasks }) => filterNullValues(tasks))
    .filter(({ status }) => status === TaskStatus.Completed);

/**
 * Waits for all deletions, but rejects as soon as one fails; the others go on regardless.
 */
export const deleteCompletedTasks = (note: NoteWithTasks<Pick<StoredTask, 'id' | 'status'>>) =>
  Promise.all(completedOf(note).map(({ id }) => taskDeleteMutation.execute({ id })));

/**
 * Opens the completed tasks again without waiting for it; failures are only logged. Tasks in any
 * other state aren't touched.
 */
export function resetCompletedTasks(
  note: NoteWithTasks<Pick<StoredTask, 'id' | 'status' | 'reminders'>>,
  isClearingDetails: boolean,
): void {
  for (const task of completedOf(note)) {
    // With nothing wanted, a stored reminder is either deleted here or goes along with the due
    // date, which the update below clears.
    if (isClearingDetails) updateTaskReminders(task, []);
    const change = { id: task.id, status: TaskStatus.Open, ...(isClearingDetails && chosenOf()) };
    start('Updating task', taskUpdateMutation.execute(change));
  }
}
