/** Notes that are made for tasks. */
import { uuid } from '../../../core/ids';
import { QDMLUtil, taskGroupBlock } from '../../../qdml';
import { createNoteMutation, defaultNotebookIDQuery } from '../../data/documents';
import { recordClientEvent } from '../../data/events';
import { sanitizeNoteLabel } from '../../data/labels';
import { textsOf } from '../../i18n';
import { taskGroupCreateMutation } from './documents';
import { logger } from './log';

const text = textsOf('Tasks');

export async function createTaskNote(title: string): Promise<{ newNoteId: string; newTaskGroupId: string }> {
  const container = await defaultNotebookIDQuery.execute();
  const newTaskGroupId = uuid();
  const newNoteId = await createNoteMutation.execute({
    container,
    // Only an untitled note is called by its first words.
    label: sanitizeNoteLabel(title, ''),
    untitledNoteLabel: text('taskNoteEditorNamePlaceholder'),
    // The editor shows only the groups that the text names.
    noteContent: QDMLUtil.wrapValidQdml(taskGroupBlock(newTaskGroupId)),
  });
  await taskGroupCreateMutation.execute({ noteID: newNoteId, taskGroupNoteLevelIDs: [newTaskGroupId] });
  return { newNoteId, newTaskGroupId };
}

/** Null when it failed. */
export async function createTaskNoteWithEvent(title: string): Promise<string | null> {
  try {
    const { newNoteId: noteGuid } = await createTaskNote(title);
    recordClientEvent({
      category: 'task',
      action: 'add-new-task-note',
      label: 'task-kingdom>save',
      noteGuid,
    });
    return noteGuid;
  } catch (error) {
    logger.error('Creating Task Note', error);
    return null;
  }
}
