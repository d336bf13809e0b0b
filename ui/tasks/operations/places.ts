/** Where a task comes: the last group of a note, and the place in its order. */
import { QDMLUtil } from '../../../qdml';
import { textsOf } from '../../i18n';
import {
  noteQuery,
  noteTaskGroupsQuery,
  taskGroupCreateDefaultTaskNoteUpsertMutation,
  taskGroupForNewTasksMutation,
  taskUserSettingsQuery,
  taskWeightMutation,
} from './documents';
import { start } from './log';
import type { Weighted } from './types';
import { byWeight, filterNullValues, getDefaultWeight, getHeaviest, taskRanker } from './weights';

const text = textsOf('Tasks');

interface TaskPlace {
  taskGroupId: string;
  weight: string;
}
export const getTaskGroupsInNote = (id: string) => noteTaskGroupsQuery.execute({ id });

/**
 * Spreads the weights of a group's tasks so that there is room between them, and answers the weight for a new task at
 * `index`. The tasks must be given in their order.
 */
export function redistribute(tasks: readonly Weighted[], index: number): string {
  const weights = taskRanker.distribute(tasks.length + 1);
  const changes = tasks.map(({ id }, i) =>
    taskWeightMutation.execute({ id, sortWeight: weights[i < index ? i : i + 1]! }),
  );
  start('Trying to re-distribute TaskGroup Tasks weights', Promise.all(changes));
  return weights[index]!;
}

export async function getTaskParentInNote(noteId: string): Promise<TaskPlace> {
  const taskGroupId = await taskGroupForNewTasksMutation.execute({ noteID: noteId });
  if (!taskGroupId) throw new Error(`Note ${noteId} has no group for a new task`);
  const groups = filterNullValues(await getTaskGroupsInNote(noteId));
  const tasks = filterNullValues(groups.find(({ noteLevelID }) => noteLevelID === taskGroupId)?.tasks);
  const heaviest = getHeaviest(tasks)?.sortWeight;
  if (!heaviest) return { taskGroupId, weight: getDefaultWeight() };
  let weight: string;
  try {
    weight = taskRanker.between(heaviest, taskRanker.totalMax());
  } catch {
    weight = redistribute([...tasks].sort(byWeight), tasks.length);
  }
  return { taskGroupId, weight };
}

export async function newTaskParentInDefaultNote(): Promise<TaskPlace & { noteId: string }> {
  const made = await taskGroupCreateDefaultTaskNoteUpsertMutation.execute({
    defaultTaskNoteLabel: text('defaultTasksNoteLabel'),
    noteContent: QDMLUtil.plainTextQdmlWithLines(`<i>${text('defaultTasksNoteContent')}</i>`),
  });
  if (!made) throw new Error('There is no note for new tasks');
  const { defaultTaskNoteID: noteId } = made;
  return { noteId, ...(await getTaskParentInNote(noteId)) };
}

/** Undefined if the note for new tasks is in the trash, or doesn't exist yet. */
export async function getUserDefaultNote(): Promise<string | undefined> {
  const id = (await taskUserSettingsQuery.execute())?.defaultTaskNoteId;
  if (!id) return undefined;
  const note = await noteQuery.execute({ id });
  return note && !note.inTrash ? note.id : undefined;
}
