/*
 * Creates, renames, deletes and nests tags, and puts them on notes or takes them off. The mutators
 * check nodes, limits or permissions first and then return graph ops. Deleting works from a list
 * of ids that init collects while the links between parents and children are still intact. Nesting
 * keeps to one parent for each tag, and tagAddChildTag walks up from the new parent first to rule
 * out a circle.
 */
import { InvalidOperationError, NotFoundError, PermissionError } from '../../../core/errors';
import { firstStashEntry } from '../../../core/stash';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { ExecutionResult, MutatorContext, NodeRecord, NodeRef } from '../../contracts/graph';
import { genTagCreate } from '../newTag';
import { portsForNote } from '../noteTrash';
import { commandPolicyOfNote, MutationPermissionContext } from '../policies';
import {
  checkCount,
  event,
  GenericMutatorResultsSchema,
  into,
  limitReached,
  link,
  modify,
  mutator,
  need,
  needLimits,
  plain,
  ref,
  remove,
  update,
} from './common';
import { isLaterRun, meantNote } from './note';

/**
 * A vaultUserID other than null means that the mutation runs in a business. Callers use this
 * before they read any node.
 */
function refuseBusiness(ctx: MutatorContext, what: string): void {
  if (ctx.vaultUserID !== null) throw new PermissionError(`Permission Denied: business cannot ${what} tags`);
}

const tagCreate = mutator({
  needs: { name: 'string' },
  takes: {
    ...{ note: 'ID', forNote: 'ID', isForNote: 'boolean' },
    ...{ creationEventLabel: 'string', tagAddNoteEventLabel: 'string' },
  },
  words: ['name'],
  answers: GenericMutatorResultsSchema,
  async execute(trc, ctx, params) {
    // Comes first, so that an account at its limit fails before any op has been made.
    await checkCount(trc, ctx, 'Tag');
    const result: ExecutionResult = { results: { result: null }, ops: [] };
    // The result object is handed over to be filled in: it starts with a null id and no ops, and
    // is returned as genTagCreate leaves it.
    await genTagCreate(trc, ctx, params, result);
    return result;
  },
});

const tagSetName = mutator({
  isRename: true,
  needs: { tag: 'ID', name: 'string' },
  takes: { eventLabel: 'string' },
  async execute(trc, ctx, { tag: id, name, eventLabel }) {
    refuseBusiness(ctx, 'update');
    const tag = await need(trc, ctx, ref('Tag', id));
    ctx.updateAnalytics({ tagSetName: event('tag', 'rename', eventLabel, { 'tag-guid': id }) });
    return plain(update(ctx, tag, { label: name }));
  },
});

/** The tag and everything below it, each tag before its children. */
export async function collectTagWithDescendants(
  trc: Trace,
  ctx: MutatorContext,
  tag: NodeRecord,
  seen = new Set<string>(),
): Promise<string[]> {
  // All levels of the recursion share this set, and a tag is marked before its children are read.
  // If A has child B and B has child A, A is marked, B is collected, and A is skipped the second
  // time, which gives [A, B].
  seen.add(tag.id);
  const path = [{ edge: ['outputs', 'children'] as ['outputs', string], type: CoreEntityTypes.Tag }];
  const hits = await ctx.traverseGraph(trc, tag, path);
  const children = hits.length
    ? await ctx.fetchEntities(
        trc,
        CoreEntityTypes.Tag,
        hits.map((hit) => hit.id),
      )
    : [];
  const found = [tag.id];
  // A child can be null if its node is missing. The set is asked right before each call, since the
  // subtree of an earlier sibling may have added this child already.
  for (const child of children)
    if (child && !seen.has(child.id)) found.push(...(await collectTagWithDescendants(trc, ctx, child, seen)));
  return found;
}

const tagDelete = mutator({
  needs: { tag: 'ID' },
  takes: { removeChildren: 'boolean', eventLabel: 'string' },
  derives: { seen: 'ID[]?' },
  // Without removeChildren the list holds just the tag itself. It does so too if the tag can't be
  // found, which leaves it to execute to report that.
  async init(trc, ctx, { tag, removeChildren }, stored) {
    const node = removeChildren ? await ctx.fetchEntity(trc, ref('Tag', tag)) : null;
    stored.seen = node ? await collectTagWithDescendants(trc, ctx, node) : [tag];
  },
  async execute(trc, ctx, { tag: id, removeChildren, eventLabel, seen }) {
    refuseBusiness(ctx, 'delete');
    const tags = (await ctx.fetchEntities(trc, CoreEntityTypes.Tag, seen ?? [id])).filter(
      (tag) => tag !== null,
    );
    // An earlier try may have deleted some of them, which then don't lead to the others any more.
    if (!tags.length) throw new NotFoundError(id, 'Missing tag to delete');
    // Decided once, from the first tag that is still there, and used in the events of all the
    // others.
    const isOwn = tags[0]!.syncContexts.includes(PERSONAL_USER_CONTEXT);
    const gone = tags.map((tag) => tag.id);
    for (const each of gone) {
      const dimensions = { 'tag-guid': each, 'is-content-owner': isOwn };
      // When several tags may go, the id is part of the key, so that each tag has an entry of its
      // own.
      const key = removeChildren ? `tagDelete:${each}` : 'tagDelete';
      ctx.updateAnalytics({ [key]: event('tag', 'delete', eventLabel, dimensions) });
    }
    return plain(...gone.map((each) => remove(ref('Tag', each))));
  },
});

/**
 * Makes both tagAddNote and tagRemoveNote. The name serves as analytics key and in the error
 * messages, and isAdded chooses between adding the edge and removing it.
 */
const tagNote = (mutatorName: string, action: string, isAdded: boolean) =>
  mutator({
    needs: { tag: 'ID', note: 'ID' },
    takes: { eventLabel: 'string' },
    async execute(trc, ctx, { tag: tagID, note: given, eventLabel }) {
      const noteID = await meantNote(trc, ctx, given);
      const tag = await need(trc, ctx, ref('Tag', tagID), `Missing tag referenced in ${mutatorName}`);
      const note = await need(trc, ctx, ref('Note', noteID), `Missing note referenced in ${mutatorName}`);
      const tags = Object.values(note.outputs.tags ?? {});
      const hasTag = tags.some(({ dstID }) => dstID === tagID);
      // An earlier try may have arrived before the note was moved to the trash.
      if (isAdded && hasTag && isLaterRun(ctx)) return plain();
      if (isAdded) {
        const policy = await commandPolicyOfNote(noteID, new MutationPermissionContext(trc, ctx));
        if (!policy.canTag) throw new PermissionError('Permission Denied: cannot add tag');
        const { noteTagCountMax } = (await needLimits(trc, ctx)).NodeFields.Limits;
        // A tag that the note already has doesn't raise the count and so passes at the limit. With
        // a maximum of 100 and 100 tags on the note, a new tag is refused, while one of those 100
        // isn't.
        if (!hasTag && tags.length >= noteTagCountMax) throw limitReached('Note.tagGuids', 'noteTagCountMax');
      }
      const dimensions = { 'tag-guid': tagID, 'note-guid': noteID };
      ctx.updateAnalytics({ [mutatorName]: event('tag', action, eventLabel, dimensions) });
      // The port on the tag's side depends on the note. Adding and removing must build the same
      // edge, or the removal would miss it.
      const edge = [link(note, 'tags', tag, portsForNote(note).tag)];
      return plain(isAdded ? modify(edge) : modify([], edge));
    },
  });

/** A circle of tags would hide everything in it. */
async function isWithin(trc: Trace, ctx: MutatorContext, tag: NodeRef, ancestorID: string): Promise<boolean> {
  const seen = new Set<string>();
  // Starts at the tag itself, so a tag counts as within itself. If A holds B and B holds C, the
  // walk from C goes C, B, A. The set ends the walk if the stored parents already form a circle.
  for (let at: string | undefined = tag.id; at && !seen.has(at); ) {
    if (at === ancestorID) return true;
    seen.add(at);
    const node: NodeRecord | null = await ctx.fetchEntity(trc, ref('Tag', at));
    // A missing node or one without a parent gives undefined, which ends the loop with false.
    at = firstStashEntry(node?.inputs.parent)?.srcID;
  }
  return false;
}

const tagAddChildTag = mutator({
  needs: { parent: 'ID', child: 'ID' },
  async execute(trc, ctx, { parent: parentID, child: childID }) {
    const parent = await need(trc, ctx, ref('Tag', parentID));
    const child = await need(trc, ctx, ref('Tag', childID));
    // The walk starts at the future parent and looks for the child: if the child is found above
    // it, the new link would close a circle.
    if (await isWithin(trc, ctx, parent, childID))
      throw new InvalidOperationError('A tag cannot lie below itself');
    // Whatever parent the child had is unlinked in the same op, so it has only the new one
    // afterwards.
    return plain(modify([link(parent, 'children', child, 'parent')], [into(child, 'parent')]));
  },
});
const tagRemoveParent = mutator({
  needs: { tag: 'ID' },
  // Clears the port without naming the parent, so the caller needn't know which tag that was.
  execute: async (trc, ctx, { tag }) =>
    plain(modify([], [into(await need(trc, ctx, ref('Tag', tag)), 'parent')])),
});

export const tagMutators = {
  tagCreate,
  tagSetName,
  tagDelete,
  tagAddNote: tagNote('tagAddNote', 'apply-to-note', true),
  tagRemoveNote: tagNote('tagRemoveNote', 'remove-from-note', false),
  tagAddChildTag,
  tagRemoveParent,
};
