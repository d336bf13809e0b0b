import { recordClientEvent } from '../../data/events';
import { getClientEventFromNewTask } from '../../editor/tasks/newTaskEvent';
import { taskUpdateMutation } from '../operations/documents';
import { createTask, updateTask } from '../operations/tasks';
import type { Draft, EditedTask } from './draft';

/** A task is one line wherever it is shown. */
export const labelOf = ({ label }: Pick<Draft, 'label'>): string => label.replace(/\s+/g, ' ').trim();

/** Answers the note that a new task has come to. */
export async function saveTask(draft: Draft, task?: EditedTask): Promise<string | undefined> {
  const { dueDate, dueDateUIOption, timeZone, flag, status, reminders, note } = draft;
  const values = { label: labelOf(draft), dueDate, dueDateUIOption, timeZone, flag, noteId: note?.id };
  if (task) {
    // Left where it was, it may have been moved elsewhere meanwhile.
    const noteId = note?.id === task.note.id ? undefined : note?.id;
    await updateTask(task, { ...values, noteId }, reminders);
    if (status !== task.status) await taskUpdateMutation.execute({ id: task.id, status });
    return undefined;
  }
  const { noteId, taskId } = await createTask(values, reminders);
  recordClientEvent({
    category: 'task',
    action: 'save-new-task',
    label: 'task-editor>save',
    ...getClientEventFromNewTask({
      noteId,
      noteIsDefault: !note,
      reminders,
      task: { ...values, flag },
      taskId,
    }),
  });
  return noteId;
}
