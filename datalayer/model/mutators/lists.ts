/**
 * Mutators for promotions, saved searches and shortcuts, and the rules that delete a shortcut together with its target.
 */
import { InternalError, NotFoundError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import { QDRS_PREFERENCE_SHORTCUTS_MAX_VALUES } from '../../../protocol/service/limits';
import { type CoreEntityType, CoreEntityTypes } from '../../contracts/constants';
import {
  type GraphChangeOp,
  GraphMutationRuleWhen,
  type MutationRule,
  type MutatorContext,
  type NodeRecord,
  type NodeRef,
} from '../../contracts/graph';
import {
  checkCount,
  event,
  GenericMutatorResultsSchema,
  limitReached,
  link,
  modify,
  mutator,
  need,
  plain,
  ref,
  remove,
  update,
} from './common';
import { meantNote } from './note';

/**
 * Both promotion mutators look their node up here, so an unknown id is rejected with the same
 * message before any op is built.
 */
const needPromotion = (trc: Trace, ctx: MutatorContext, id: string) =>
  need(trc, ctx, ref('Promotion', id), `Failed to find Promotion node ${id}`);
const promotionOptOut = mutator({
  needs: { promotion: 'ID' },
  execute: async (trc, ctx, { promotion }) =>
    plain(update(ctx, await needPromotion(trc, ctx, promotion), { optedOut: true })),
});
const promotionMarkShown = mutator({
  needs: { promotion: 'ID' },
  async execute(trc, ctx, { promotion }) {
    const node = await needPromotion(trc, ctx, promotion);
    // The new count builds on the node as it was just fetched: a stored 3 becomes 4. The time
    // comes from the context and not from a clock read here.
    const shownCount = node.NodeFields.shownCount + 1;
    return plain(update(ctx, node, { shownCount, timeLastShown: ctx.timestamp }));
  },
});

/**
 * Creating and deleting a search report through the same event, which carries the id of the saved
 * search itself as its session id.
 */
const searchEvent = (action: string, id: string, label: string | null | undefined) =>
  event('search', action, label, { 'search-session-id': id });
const savedSearchCreate = mutator({
  needs: { label: 'string', query: 'string' },
  takes: { eventLabel: 'string' },
  words: ['label', 'query'],
  answers: GenericMutatorResultsSchema,
  async execute(trc, ctx, { label, query, eventLabel }) {
    // The limit is checked before an id is made, so a refused search leaves nothing behind. With a
    // maximum of 3 and 3 searches stored, this throws.
    await checkCount(trc, ctx, 'SavedSearch');
    // What comes back is a list whose second entry is the id of the node. The node is built from
    // that entry, while the op needs the whole list.
    const id = await ctx.generateID(trc, ctx.userID, 'SavedSearch');
    const node = ctx.createEntity(ref('SavedSearch', id[1]), { label, query });
    // A search with an empty label is still created, but reports no event.
    if (label)
      ctx.updateAnalytics({ savedSearchCreate: searchEvent('create-saved-search', node.id, eventLabel) });
    return {
      results: { result: node.id },
      ops: [{ changeType: 'Node:CREATE', node, id, remoteFields: {} }],
    };
  },
});
const savedSearchSetLabel = mutator({
  isRename: true,
  needs: { search: 'ID', label: 'string' },
  async execute(trc, ctx, { search, label }) {
    const node = await need(trc, ctx, ref('SavedSearch', search), 'Missing search for setting label');
    return plain(update(ctx, node, { label }));
  },
});
const savedSearchSetQuery = mutator({
  needs: { search: 'ID', query: 'string' },
  words: ['query'],
  async execute(trc, ctx, { search, query }) {
    const node = await need(trc, ctx, ref('SavedSearch', search), 'Missing search for setting query');
    return plain(update(ctx, node, { query }));
  },
});
const savedSearchDelete = mutator({
  needs: { search: 'ID' },
  takes: { eventLabel: 'string' },
  async execute(trc, ctx, { search, eventLabel }) {
    const node = await need(trc, ctx, ref('SavedSearch', search), 'Missing SavedSearch to delete');
    // This stands after the lookup so that a search that doesn't exist is not reported as deleted.
    ctx.updateAnalytics({ savedSearchDelete: searchEvent('delete-saved-search', search, eventLabel) });
    return plain(remove(node));
  },
});

/** The types that a shortcut may lead to. Callers only pass an id. */
const SOURCES: readonly CoreEntityType[] = ['Note', 'Notebook', 'Tag', 'Stack', 'Workspace', 'SavedSearch'];
/**
 * Tries the types one after another in the order of SOURCES and stops at the first hit. An id
 * without a node under these types throws, so no shortcut without a target gets made.
 */
async function sourceOf(trc: Trace, ctx: MutatorContext, id: string): Promise<NodeRecord> {
  for (const type of SOURCES) {
    const node = await ctx.fetchEntity(trc, ref(type, id));
    if (node) return node;
  }
  throw new NotFoundError(id, 'Missing source of shortcut');
}
const shortcutCreate = mutator({
  needs: { source: 'ID', weight: 'string' },
  answers: GenericMutatorResultsSchema,
  async execute(trc, ctx, { source: sourceID, weight }) {
    const source = await sourceOf(trc, ctx, await meantNote(trc, ctx, sourceID));
    const target = { id: source.id, type: source.type };
    // The id is derived from the target, so a second shortcut to the same source gets the id of
    // the first. In the tests the stack "Stack:Trips" gets "Shortcut:Stack:Trips".
    const id = await ctx.generateCustomID(trc, ctx.userID, CoreEntityTypes.Shortcut, {}, target);
    if (!id) throw new InternalError('Failed to generate Shortcut ID. Probably ID generator is missing.');
    const node = ctx.createEntity(ref('Shortcut', id[1]), {
      label: `Shortcut for ${source.id}`,
      sortOrder: weight,
    });
    // The shortcut's own id is left out of the count, as it may already be stored. With the list
    // full, adding one that is in it passes, while a new one throws.
    const known = await ctx.queryGraph(trc, node.type, 'Shortcuts', {});
    if (known.filter((other) => other.id !== node.id).length >= QDRS_PREFERENCE_SHORTCUTS_MAX_VALUES)
      throw limitReached(node.type, 'QDRS_PREFERENCE_SHORTCUTS_MAX_VALUES');
    return {
      results: { result: node.id },
      ops: [
        { changeType: 'Node:CREATE', node, id, remoteFields: {} },
        modify([link(source, 'shortcut', node, 'source')]),
      ],
    };
  },
});
/**
 * Only the shortcut goes; what it leads to isn't touched.
 */
const shortcutRemove = mutator({
  needs: { id: 'ID' },
  execute: async (trc, ctx, { id }) =>
    plain(remove(await need(trc, ctx, ref('Shortcut', id), 'Missing shortcut to remove'))),
});

export const listMutators = {
  promotionOptOut,
  promotionMarkShown,
  savedSearchCreate,
  savedSearchSetLabel,
  savedSearchSetQuery,
  savedSearchDelete,
  shortcutCreate,
  shortcutRemove,
};

/**
 * Follows the edge that shortcutCreate has set from the source to its shortcut. A target without a
 * shortcut gives an empty list, so callers needn't check first.
 */
export async function removeShortcutsTo(
  trc: Trace,
  ctx: MutatorContext,
  target: NodeRef,
): Promise<GraphChangeOp[]> {
  const path = [{ edge: ['outputs', 'shortcut'] as ['outputs', string], type: CoreEntityTypes.Shortcut }];
  return (await ctx.traverseGraph(trc, target, path)).map(remove);
}
/**
 * Ops that carry no nodeRef have no target to start from and add nothing.
 */
const deleteShortcuts = async (trc: Trace, ctx: MutatorContext, op: GraphChangeOp) =>
  'nodeRef' in op ? removeShortcutsTo(trc, ctx, op.nodeRef) : [];
const onDelete = (type: CoreEntityType): MutationRule => ({
  on: 'Node:DELETE',
  where: { type },
  when: GraphMutationRuleWhen.Always,
  getExtraOps: deleteShortcuts,
});
/**
 * Trashing a note is an update and not a deletion, so it needs a rule of its own beside the one
 * for notes. An update in which `deleted` is empty, such as a new label, leaves the shortcut
 * alone.
 */
export const ShortcutRules: MutationRule[] = [
  onDelete('Notebook'),
  onDelete('Note'),
  {
    on: 'Node:UPDATE',
    where: { type: CoreEntityTypes.Note },
    when: GraphMutationRuleWhen.Always,
    /** Only when the note goes to the trash. */
    getExtraOps: async (trc, ctx, op) =>
      op.changeType === 'Node:UPDATE' && op.node.NodeFields?.deleted ? deleteShortcuts(trc, ctx, op) : [],
  },
  onDelete('Tag'),
  onDelete('Stack'),
  onDelete('SavedSearch'),
];
