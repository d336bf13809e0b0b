/** Moves notes into the trash, for which containers and tags have separate ports. */
import { NotFoundError, PermissionError } from '../../core/errors';
import type { Trace } from '../../core/trace';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphChangeOp, MutatorContext, NodeRecord, NodeRef } from '../contracts/graph';
import { fetchContainer, getNoteParentID } from './containers';
import { into, link, modify, remove, update } from './mutators/common';
import { commandPolicyOfNote, MutationPermissionContext } from './policies';

/**
 * Appends to `ops` and writes nothing itself. A missing note or a missing right throws, so a
 * caller that wants to skip such notes, as `genNoteCreate` does, has to ask for the policy first.
 */
export async function genNoteMoveToTrashOps(
  trc: Trace,
  ctx: MutatorContext,
  noteRef: NodeRef,
  ops: GraphChangeOp[],
  trashContainer?: NodeRef | null,
): Promise<void> {
  const note = await ctx.fetchEntity(trc, noteRef);
  if (!note) throw new NotFoundError(noteRef.id, 'Missing note to delete');
  const allowed = await commandPolicyOfNote(note.id, new MutationPermissionContext(trc, ctx));
  if (!allowed.canMoveToTrash) throw new PermissionError('Permission Denied: cannot move note to trash');

  const owner = await ctx.resolveOwnerRef(trc, note);
  // With null as `vaultUserID` there is only the user's own account to compare with, and other
  // owners are foreign.
  const isForeign = owner !== ctx.userID && (ctx.vaultUserID === null || owner !== ctx.vaultUserID);
  if (isForeign && ctx.isOptimistic) {
    // The local graph drops the note altogether, so there are no ports left to move. When the run
    // isn't optimistic, a foreign note gets `deleted` like the others.
    ops.push(remove(note));
    return;
  }
  ops.push(update(ctx, note, { deleted: ctx.thriftTimestamp }));
  // The edges are moved only in an optimistic run; otherwise the timestamp is the whole change.
  if (!ctx.isOptimistic) return;

  const parentID = getNoteParentID(note);
  const container = trashContainer ?? (parentID ? await fetchContainer(trc, ctx, parentID) : null);
  // Takes the note out of its present folder, whether or not a container is found for the trash.
  // Without one it stays with no parent.
  ops.push(modify([], [into(note, 'parent')]));
  if (container?.type === CoreEntityTypes.Workspace || container?.type === CoreEntityTypes.Notebook)
    ops.push(modify([link(container, 'childrenInTrash', note, 'parent')]));
  ops.push(await tagSwap(trc, ctx, note, 'refsInTrash', 'refs'));
}

/** Containers and tags have separate ports for notes in the trash. These are the ports for this note. */
export const portsForNote = (note: NodeRecord) =>
  note.NodeFields.deleted
    ? { container: 'childrenInTrash', tag: 'refsInTrash' }
    : { container: 'children', tag: 'refs' };

/** Moves the note's tags from one of these ports to the other. */
export async function tagSwap(
  trc: Trace,
  ctx: MutatorContext,
  note: NodeRef,
  to: string,
  from: string,
): Promise<GraphChangeOp> {
  // The same tags are linked at `to` and unlinked at `from`, so exchanging the two names gives the
  // way back.
  const tags = await ctx.traverseGraph(trc, note, [{ edge: ['outputs', 'tags'], type: CoreEntityTypes.Tag }]);
  return modify(
    tags.map((tag) => link(note, 'tags', tag, to)),
    tags.map((tag) => link(note, 'tags', tag, from)),
  );
}
