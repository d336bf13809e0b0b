/** Tasks belong to the text of their note, so whoever may edit that may change them. */
import { InvalidParameterError, NotFoundError, PermissionError } from '../../core/errors';
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import { TaskEntityTypes } from '../../protocol/tasks';
import type { MutatorContext, NodeRecord } from '../contracts/graph';
import { need, ref } from '../model/mutators/common';
import { commandPolicyOfNote, MutationPermissionContext } from '../model/policies';

/**
 * Works by rejecting, not by returning a verdict: callers must await it before they hand out their
 * ops, or a refusal comes too late to stop them.
 */
export async function checkNoteEditPermissionByNoteId(
  trc: Trace,
  ctx: MutatorContext,
  noteID: string,
): Promise<void> {
  const { canEditContent } = await commandPolicyOfNote(noteID, new MutationPermissionContext(trc, ctx));
  if (!canEditContent) throw new PermissionError('Permission Denied');
}

/** Returns the note's id. */
export async function checkNoteEditPermissionByTask(
  trc: Trace,
  ctx: MutatorContext,
  task: NodeRecord,
): Promise<string> {
  // A task holds no rights of its own. The first parent entry leads to the note, and a task
  // without one is refused before any policy is asked.
  const edge = firstStashEntry(task.inputs.parent);
  if (!edge) throw new InvalidParameterError(`Task ${task.id} does not have parent note`);
  await checkNoteEditPermissionByNoteId(trc, ctx, edge.srcID);
  return edge.srcID;
}

/** Returns the reminder. */
export async function editableReminder(
  trc: Trace,
  ctx: MutatorContext,
  id: string,
  missing: string,
): Promise<NodeRecord> {
  const reminder = await need(trc, ctx, ref(TaskEntityTypes.Reminder, id), missing);
  const edge = firstStashEntry(reminder.inputs.source);
  // Without a source edge nothing is fetched, so a missing edge and a missing task both end in the
  // NotFoundError below.
  const task = edge && (await ctx.fetchEntity(trc, ref(TaskEntityTypes.Task, edge.srcID)));
  if (!task) throw new NotFoundError(id, 'The reminder does not have a task');
  // The right is found by going from the reminder to its task and from there to the note.
  await checkNoteEditPermissionByTask(trc, ctx, task);
  return reminder;
}
