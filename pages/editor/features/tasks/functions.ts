import type { Editor } from '../../core/editor';
import type { PageFunctions } from '../../protocol';

export const tasksFunctions = (editor: Editor) =>
  ({
    taskGroups: () => editor.taskGroups,
    insertTask: () => editor.notify('actionDenied', { command: 'inserttask' }),
    updateAllTasks(taskGroups) {
      editor.taskGroups = taskGroups;
    },
    taskSetDueDate: () => editor.notify('actionDenied', { command: 'task' }),
    taskSetReminder: () => editor.notify('actionDenied', { command: 'task' }),
    taskSetFlag: () => editor.notify('actionDenied', { command: 'task' }),
    taskDelete: () => editor.notify('actionDenied', { command: 'task' }),
  }) satisfies Partial<PageFunctions>;
