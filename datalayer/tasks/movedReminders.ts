/** Takes the reminders of a note's tasks along when the note moves to another account, where its tasks are new ones. */
import { reminderFields, TaskEntityTypes } from '../../protocol/tasks';
import { CoreEntityTypes } from '../contracts/constants';
import type { NodeRecord } from '../contracts/graph';
import type { ResolverContext } from '../contracts/plugins';
import { validateDB } from '../engine/surface/requestContext';
import { ref } from '../model/mutators/common';
import { nodesAt } from './inNoteSync';

const { Task, Reminder } = TaskEntityTypes;

/** Reads them before the old note goes. The answer makes them anew for the tasks of the new one. */
export async function takeReminders(
  context: ResolverContext,
  note: NodeRecord,
): Promise<(newNoteID: string) => Promise<void>> {
  const taken: { taskInNote: unknown; reminder: Record<string, unknown> }[] = [];
  for (const task of await nodesAt(context, note, 'tasks', Task))
    for (const reminder of task ? await nodesAt(context, task, 'reminders', Reminder) : []) {
      const fields = [...Object.keys(reminderFields), 'noteLevelID'].map((name) => [
        name,
        reminder?.NodeFields[name] ?? undefined,
      ]);
      taken.push({ taskInNote: task!.NodeFields.noteLevelID, reminder: Object.fromEntries(fields) });
    }
  return async (newNoteID) => {
    const db = validateDB(context);
    const newNote = taken.length ? await db.getNode(context, ref(CoreEntityTypes.Note, newNoteID)) : null;
    const tasks = newNote ? await nodesAt(context, newNote, 'tasks', Task) : [];
    for (const { taskInNote, reminder } of taken) {
      const source = tasks.find((task) => task?.NodeFields.noteLevelID === taskInNote)?.id;
      if (source) await db.runMutator(context.trc, 'reminderCreate', { source, ...reminder });
    }
  };
}
