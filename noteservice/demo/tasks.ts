/*
 * Finds the tasks in a note's text and imports them into that note with a single command, the same
 * way in for all of them. tasksIn supplies label, state and due time; the map adds ids, group and
 * rank; runCommand then gets the finished list. Days relative to today become real times through
 * past and future, which take the service as their reference.
 */
import { lexoRank } from '../../core/ranks';
import { serviceGuid } from '../../protocol/ids';
import { DueDateUIOption, TaskStatus } from '../../protocol/tasks';
import type { UserRecord } from '../accounts/accounts';
import { runCommand } from '../commands/commands';
import type { Service } from '../service';
import type { DemoText } from './account';
import { tasksIn } from './markup';
import { future, past, taskGroupOf } from './writing';

/** Creates the tasks in a note's text, as a device would. */
export function seedTasks(service: Service, user: UserRecord, note: DemoText, noteID: string): void {
  // Used twice, in each task and in the command's list of groups. Both must name the same group,
  // so it is worked out once.
  const taskGroupNoteLevelID = taskGroupOf(note);
  // Lives outside the map because each task's rank is made from the one before. The callback
  // therefore depends on running in the order of the text.
  let sortWeight = '';
  const tasks = tasksIn(note.text).map(({ label, isDone, due }) => {
    // Made from title, label and user, not from the position, so moving a task within its note
    // keeps the id. Two tasks with the same label in one note would pass the same input, so labels
    // have to differ there.
    const id = serviceGuid(`${note.title}/${label}`, user.id, 'Task');
    // The rank just given goes in as the first argument and the new one replaces it: the second
    // task is ranked from the first, the third from the second.
    sortWeight = lexoRank(sortWeight, '');
    // The id also serves as noteLevelID. A due date and its display option are added together or
    // not at all, so a task without a time has neither key.
    return {
      ...{ id, noteLevelID: id, label, taskGroupNoteLevelID, sortWeight },
      status: isDone ? TaskStatus.completed : TaskStatus.open,
      ...(due && { dueDate: future(service, due), dueDateUIOption: DueDateUIOption.date_time }),
    };
  });
  // A note without tasks sends no command at all, so no empty import is run for it.
  if (!tasks.length) return;
  // The mutation ID comes from the note's ID, so all tasks of a note belong to one mutation and
  // different notes don't share one. The import is dated to the note's last change, or to its
  // writing if it was never changed: touched [1, '18:32'] wins over written [6, '15:10']. With the
  // current time instead, the tasks would look newer than their note.
  const { error } = runCommand(service, user, {
    name: 'taskImportIntoNote',
    mutationID: `demo:${noteID}`,
    params: { noteID, taskGroupNoteLevelIDs: [taskGroupNoteLevelID], tasks },
    ids: {},
    timestamp: past(service, note.touched ?? note.written),
  });
  // A refused command comes back as a value, so without this check the seeding would go on with
  // the tasks missing. The title tells which note to look at.
  if (error) throw new Error(`${note.title}: ${JSON.stringify(error)}`);
}
