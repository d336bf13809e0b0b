/*
 * Connects the page's task functions to editor commands, which get a task by its noteLevelID. Due
 * dates and reminders take two steps: a question is registered, its correlationId goes out with
 * the notice that opens a picker, and the command runs once the callback gets the answer.
 */
import { uuid } from '../../../../core/ids';
import type { Editor } from '../../editor';
import type { NoteReminder, PageFunctions } from '../../protocol';
import {
  addReminders,
  type DueDate,
  deleteTask,
  flagTask,
  insertTask,
  removeReminder,
  setDueDate,
} from './commands';

export const tasksFunctions = (editor: Editor) =>
  ({
    taskGroups: () => editor.taskGroups,
    insertTask(from) {
      // While tasks are off, the host is told that the command was denied.
      if (editor.tasks.isOn) editor.run(insertTask, 'inserttask', from);
      else editor.notify('actionDenied', { command: 'inserttask' });
    },
    updateAllTasks: (taskGroups, revision) => editor.updateTasks(taskGroups, revision),
    taskSetDueDate(task) {
      const correlationId = editor.questions.ask('due-date', (due) => {
        // An empty answer leaves the due date as it was.
        if (due) editor.run(setDueDate(task.noteLevelID, due as DueDate), 'task');
      });
      editor.notify('openDueDatePicker', { correlationId, task });
    },
    taskSetReminder(task) {
      const correlationId = editor.questions.ask('reminder', (reminders) => {
        const more = (reminders as Omit<NoteReminder, 'noteLevelID'>[] | null) ?? [];
        // The picker's reminders come without ids, so each gets one here. With null or an empty
        // list, no command runs.
        const made = more.map((reminder) => ({ ...reminder, noteLevelID: uuid() }));
        if (made.length) editor.run(addReminders(task.noteLevelID, made), 'task');
      });
      editor.notify('openReminderPicker', { correlationId, task });
    },
    taskRemoveReminder: (task, reminder) =>
      void editor.run(removeReminder(task.noteLevelID, reminder.noteLevelID), 'task'),
    taskSetFlag: ({ noteLevelID }) => void editor.run(flagTask(noteLevelID), 'task'),
    taskDelete: ({ noteLevelID }) => void editor.run(deleteTask(noteLevelID), 'task'),
  }) satisfies Partial<PageFunctions>;
