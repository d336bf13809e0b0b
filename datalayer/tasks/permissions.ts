/** Tasks belong to the text of their note: whoever may edit that may change them. */
import { InvalidParameterError, PermissionError } from '../../core/errors';
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import type { MutatorContext, NodeRecord } from '../contracts/graph';
import { commandPolicyOfNote, MutationPermissionContext } from '../model/policies';

export async function checkNoteEditPermissionByNoteId(
  trc: Trace,
  ctx: MutatorContext,
  noteID: string,
): Promise<void> {
  const { canEditContent } = await commandPolicyOfNote(noteID, new MutationPermissionContext(trc, ctx));
  if (!canEditContent) throw new PermissionError('Permission Denied');
}

/** Answers the id of the note. */
export async function checkNoteEditPermissionByTask(
  trc: Trace,
  ctx: MutatorContext,
  task: NodeRecord,
): Promise<string> {
  const edge = firstStashEntry(task.inputs.parent);
  if (!edge) throw new InvalidParameterError(`Task ${task.id} does not have parent note`);
  await checkNoteEditPermissionByNoteId(trc, ctx, edge.srcID);
  return edge.srcID;
}
