import { isNotFoundError } from '../../../core/errors';
import { recordClientEvent } from '../../data/events';
import { TaskStatus } from '../../data/schemaEnums.generated';
import { getClientEventFromNewTask } from '../../editor/tasks/newTaskEvent';
import { taskUpdateMutation } from '../operations/documents';
import { createTask, updateTask } from '../operations/tasks';
import { type Draft, type EditedTask, isWorthKeeping } from './draft';

/** A task is one line wherever it is shown. */
export const labelOf = ({ label }: Pick<Draft, 'label'>): string => label.replace(/\s+/g, ' ').trim();

/** Answers the note of a new task. If the edited task was deleted elsewhere, a new one is made from what was written. */
export async function saveTask(
  draft: Draft,
  task?: EditedTask,
  defaultNote?: string | null,
): Promise<string | undefined> {
  const { status, reminders, note, ...chosen } = draft;
  const label = labelOf(draft);
  // Words that were written in the note may end with a space. Leaving that out would overwrite what others write there.
  const values = { ...chosen, label: task && label === labelOf(task) ? task.label : label, noteId: note?.id };
  if (task) {
    if (!isWorthKeeping(draft, task)) return undefined;
    // If the user hasn't moved the task, leave out the note: somebody else may have moved it meanwhile.
    const noteId = note?.id === task.note.id ? undefined : note?.id;
    try {
      await updateTask(task, { ...values, noteId }, reminders);
      if (status !== task.status) await taskUpdateMutation.execute({ id: task.id, status });
      return undefined;
    } catch (error) {
      if (!isNotFoundError(error)) throw error;
      if (status === TaskStatus.Completed) return undefined;
    }
  }
  const { noteId, taskId } = await createTask(values, reminders);
  recordClientEvent({
    category: 'task',
    action: 'save-new-task',
    label: 'task-editor>save',
    ...getClientEventFromNewTask({
      noteId,
      noteIsDefault: !note || noteId === defaultNote,
      reminders,
      task: values,
      taskId,
    }),
  });
  return noteId;
}
