/*
 * Builds the graph changes that create, delete and rename stacks and that move notebooks into and
 * out of them. Each mutator looks up the nodes it needs and returns change ops; nothing here
 * writes to the graph directly. Because a stack's id depends on its name, creating a stack or
 * renaming one to a name in use leads to the stack that is already there. Where execute depends on
 * how the graph looked beforehand, init stores that in a derived parameter.
 */
import { InternalError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes } from '../../contracts/constants';
import type { GraphChangeOp, IdTuple, MutatorContext, NodeRef } from '../../contracts/graph';
import {
  event,
  GenericMutatorResultsSchema,
  into,
  link,
  modify,
  mutator,
  need,
  plain,
  ref,
  remove,
} from './common';

/** A stack's id comes from its name, so that it is the same on every device. */
async function stackID(trc: Trace, ctx: MutatorContext, label: string): Promise<IdTuple> {
  // The second element of the tuple is the node id, which callers pass to ref and compare with
  // other ids. The whole tuple goes into the create op.
  const id = await ctx.generateCustomID(trc, ctx.userID, CoreEntityTypes.Stack, { label });
  if (!id) throw new InternalError('Failed to generate Stack ID. Probably ID generator is missing.');
  return id;
}
/** Does nothing if the stack exists already, so that it keeps its notebooks. */
async function createStackOps(
  trc: Trace,
  ctx: MutatorContext,
  id: IdTuple,
  label: string,
): Promise<GraphChangeOp[]> {
  const stack = ref('Stack', id[1]);
  // stackRename pushes further ops onto the returned array, so this must be a fresh array in the
  // empty case too, not a shared constant.
  if (await ctx.fetchEntity(trc, stack)) return [];
  return [{ changeType: 'Node:CREATE', node: ctx.createEntity(stack, { label }), id, remoteFields: {} }];
}
/**
 * Doesn't look for a shortcut the stack may already have, which is why stackRename asks shortcutOf
 * before it calls this.
 */
export async function genStackShortcutOps(
  trc: Trace,
  ctx: MutatorContext,
  stack: NodeRef,
  sortOrder: string,
): Promise<GraphChangeOp[]> {
  const id = await ctx.generateCustomID(trc, ctx.userID, CoreEntityTypes.Shortcut, {}, stack);
  if (!id) throw new InternalError('Failed to generate Shortcut ID. Probably ID generator is missing.');
  const node = ctx.createEntity(ref('Shortcut', id[1]), { label: `Shortcut for ${stack.id}`, sortOrder });
  // The shortcut is created before the edge that points to it.
  return [
    { changeType: 'Node:CREATE', node, id, remoteFields: {} },
    modify([link(stack, 'shortcut', node, 'source')]),
  ];
}
/**
 * Each hit carries the notebook's id and the edge that led to it. stackDelete and stackRename need
 * the edge as well, to remove or redirect it.
 */
const notebooksOf = (trc: Trace, ctx: MutatorContext, stack: NodeRef) =>
  ctx.traverseGraph(trc, stack, [{ edge: ['outputs', 'notebooks'], type: CoreEntityTypes.Notebook }]);
/**
 * Gives undefined if the stack has no shortcut, since it takes the first of possibly no hits.
 * stackRename relies on that both in init and in execute.
 */
const shortcutOf = async (trc: Trace, ctx: MutatorContext, stack: NodeRef) => {
  const path = [{ edge: ['outputs', 'shortcut'] as ['outputs', string], type: CoreEntityTypes.Shortcut }];
  return (await ctx.traverseGraph(trc, stack, path))[0];
};
/**
 * The second list takes out what enters the notebook's stack port. A notebook that moves from
 * stack A to stack B so leaves A in the same op and doesn't end up in both.
 */
const put = (stack: NodeRef, notebook: NodeRef) =>
  modify([link(stack, 'notebooks', notebook, 'stack')], [into(notebook, 'stack')]);

const stackCreate = mutator({
  needs: { name: 'string', notebook: 'ID' },
  takes: { eventLabel: 'string' },
  words: ['name'],
  answers: GenericMutatorResultsSchema,
  async execute(trc, ctx, { name, notebook: notebookID, eventLabel }) {
    // Checked before anything else, so that a missing notebook doesn't leave a new, empty stack
    // behind.
    const notebook = await need(trc, ctx, ref('Notebook', notebookID), `Not found Notebook ${notebookID}`);
    const id = await stackID(trc, ctx, name);
    const ops = await createStackOps(trc, ctx, id, name);
    ctx.updateAnalytics({ stackCreate: event('notebook', 'add-to-new-stack', eventLabel) });
    // If a stack with this name exists, ops is empty and the only change is that the notebook
    // moves into it. The result is the stack's id in both cases.
    return { results: { result: id[1] }, ops: [...ops, put(ref('Stack', id[1]), notebook)] };
  },
});

const stackDelete = mutator({
  needs: { stack: 'ID' },
  takes: { eventLabel: 'string' },
  derives: { seen: 'ID[]?' },
  // Notes which notebooks the user saw in the stack, so that execute can tell them from those
  // added later.
  async init(trc, ctx, { stack }, stored) {
    stored.seen = (await notebooksOf(trc, ctx, ref('Stack', stack))).map((hit) => hit.id);
  },
  async execute(trc, ctx, { stack: id, eventLabel, seen }) {
    const stack = await need(trc, ctx, ref('Stack', id), `Failed to find Stack ${id}`);
    ctx.updateAnalytics({ stackDelete: event('notebook', 'ungroup', eventLabel) });
    // The notebooks are read again although seen has their ids, because ungrouping needs the edges
    // as they are now.
    const notebooks = await notebooksOf(trc, ctx, stack);
    // Another device may have created a stack with the same name since.
    const meant = notebooks.filter((hit) => !seen || seen.includes(hit.id));
    const ungroup = modify(
      [],
      meant.map((hit) => hit.edge),
    );
    // With seen [a, b] and a stack that now holds a, b and c, only a and b are ungrouped and the
    // stack stays for c. If it holds just a and b, or nothing, both counts are equal and the stack
    // is removed too.
    return meant.length < notebooks.length ? plain(ungroup) : plain(ungroup, remove(stack));
  },
});

const stackRename = mutator({
  needs: { stack: 'ID', name: 'string' },
  derives: { shortcutSortOrder: 'string?' },
  answers: GenericMutatorResultsSchema,
  /** Read the shortcut first, since each run deletes it together with the old stack. */
  async init(trc, ctx, { stack }, stored) {
    const hit = await shortcutOf(trc, ctx, ref('Stack', stack));
    const shortcut = hit ? await ctx.fetchEntity(trc, ref('Shortcut', hit.id)) : null;
    // Null covers both a stack without a shortcut and a shortcut without a sort order. In either
    // case execute makes no shortcut for the new stack.
    stored.shortcutSortOrder = shortcut?.NodeFields.sortOrder ?? null;
  },
  async execute(trc, ctx, { stack: oldID, name, shortcutSortOrder }) {
    const old = await need(trc, ctx, ref('Stack', oldID), `Not found Stack ${oldID}`);
    const id = await stackID(trc, ctx, name);
    const results = { result: id[1] };
    // The new name can lead to the same id. Without this return there would be no create op, and
    // the last op would remove the very stack that should be kept.
    if (id[1] === oldID) return { results, ops: [] };
    const stack = ref('Stack', id[1]);
    const ops = await createStackOps(trc, ctx, id, name);
    const edges = (await notebooksOf(trc, ctx, old)).map((hit) => hit.edge);
    // Each edge is copied with only its source changed, so the notebook and the ports stay the
    // same. The old edges go in the same op, before the old stack is removed.
    ops.push(
      modify(
        edges.map((edge) => ({ ...edge, srcID: stack.id })),
        edges,
      ),
      remove(old),
    );
    // If the new stack exists already, its shortcut stays where it is.
    const hasShortcut = (await shortcutOf(trc, ctx, stack)) !== undefined;
    // The new shortcut takes over the old sort order, so that it keeps its place in the list.
    if (shortcutSortOrder && !hasShortcut)
      ops.push(...(await genStackShortcutOps(trc, ctx, stack, shortcutSortOrder)));
    return { results, ops };
  },
});

const stackAddNotebook = mutator({
  needs: { stack: 'ID', notebook: 'ID' },
  takes: { eventLabel: 'string' },
  // Inside this method stackID is the parameter and hides the function of that name.
  async execute(trc, ctx, { stack: stackID, notebook: notebookID, eventLabel }) {
    const stack = await need(trc, ctx, ref('Stack', stackID), `Not found Stack ${stackID}`);
    const notebook = await need(trc, ctx, ref('Notebook', notebookID), `Not found Notebook ${notebookID}`);
    ctx.updateAnalytics({ stackAddNotebook: event('notebook', 'add-to-existing-stack', eventLabel) });
    return plain(put(stack, notebook));
  },
});

const stackRemoveNotebook = mutator({
  needs: { notebook: 'ID' },
  takes: { stack: 'ID', eventLabel: 'string' },
  derives: { stack: 'ID?' },
  /** Overwrites what the caller may have passed. */
  async init(trc, ctx, { notebook }, stored) {
    const path = [{ edge: ['inputs', 'stack'] as ['inputs', string], type: CoreEntityTypes.Stack }];
    const [stack] = await ctx.traverseGraph(trc, ref('Notebook', notebook), path);
    // Null means that the notebook is in no stack, and execute then returns without ops. The cast
    // is there so that null can be stored under a name that is also an ordinary parameter.
    (stored as { stack?: string | null }).stack = stack?.id ?? null;
  },
  async execute(trc, ctx, { notebook: notebookID, stack: stackID, eventLabel }) {
    if (!stackID) return plain();
    // Uses fetchEntity and not need, so that a notebook or stack that has gone in the meantime
    // counts as done and isn't an error. No analytics event is recorded then.
    const notebook = await ctx.fetchEntity(trc, ref('Notebook', notebookID));
    const stack = await ctx.fetchEntity(trc, ref('Stack', stackID));
    if (!notebook || !stack) return plain();
    ctx.updateAnalytics({ stackRemoveNotebook: event('notebook', 'remove-from-stack', eventLabel) });
    // Names the exact stack, unlike put, which clears the port whatever is in it. The stack itself
    // stays, even if this was its last notebook.
    return plain(modify([], [link(stack, 'notebooks', notebook, 'stack')]));
  },
});

export const stackMutators = {
  stackCreate,
  stackDelete,
  stackRename,
  stackAddNotebook,
  stackRemoveNotebook,
};
