/** Makes notes, names and moves them, throws them away and brings them back. */
import {
  AuthError,
  GraphNodeError,
  NotFoundError,
  PermissionError,
  ServiceError,
} from '../../../core/errors';
import { logger } from '../../../core/logger';
import { md5 } from '../../../core/md5';
import type { Trace } from '../../../core/trace';
import { heirSeed, isHeirSeed, seededNoteID } from '../../../protocol/ids';
import { fittingTitle } from '../../../protocol/service/values';
import { ACCOUNT_LIMITS_REF, CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { ExecutionResult, GraphChangeOp, MutatorContext, NodeRecord } from '../../contracts/graph';
import { isPlaceClosed } from '../../engine/mutations/outcomes';
import { filesShown, type ShownFile, shownIn, takeShownAlong } from '../belongings';
import { contentOf } from '../blobs';
import { fetchContainer, getContainerForCreate, getHomeOf, getNoteParentID } from '../containers';
import {
  apart,
  BLANK,
  insteadOf,
  insteadOfNew,
  makeHeir,
  noteForWords,
  notesOfRun,
  standInFor,
  textOfHeir,
  titleFrom,
} from '../heir';
import { genNoteCreate, type NoteCreationParams, noteCreationParams } from '../newNote';
import { validateAccountLimits } from '../noteSize';
import { genNoteMoveToTrashOps, portsForNote, tagSwap } from '../noteTrash';
import { commandPolicyOfNote, isSeenByOthers, MutationPermissionContext, mayLeaveTrash } from '../policies';
import {
  checkCount,
  GenericMutatorResultsSchema,
  into,
  link,
  modify,
  mutator,
  need,
  needAllowed,
  needLimits,
  plain,
  ref,
  remove,
  update,
} from './common';

export const allowedNote = needAllowed('Note', commandPolicyOfNote);

/** Changes fields without checking the user's rights. */
export async function genNoteFieldsUpdate(
  trc: Trace,
  ctx: MutatorContext,
  id: string,
  fields: Record<string, unknown>,
): Promise<ExecutionResult> {
  const note = ref('Note', await meantNote(trc, ctx, id));
  return plain(update(ctx, await need(trc, ctx, note, 'Missing note for update'), fields));
}

export const limitsUpdate = (node: ReturnType<typeof validateAccountLimits>): GraphChangeOp => ({
  changeType: 'Node:UPDATE',
  nodeRef: ACCOUNT_LIMITS_REF,
  node,
});

/** A note that is in the lists already stays there, though there is no room for it. */
export const limitsForNewNote = (trc: Trace, ctx: MutatorContext) =>
  ctx.isOptimisticRerun ? needLimits(trc, ctx) : checkCount(trc, ctx, 'Note');

/** Whether a new note takes the place of others. If it's refused, these stay. */
const isMove = ({ sourceNoteID, notesToTrash }: Record<string, unknown>): boolean =>
  Boolean(sourceNoteID ?? notesToTrash);

/** Whether a new note keeps out of a default notebook of the business: it was written for another one, or for none. */
const staysPrivate = ({ noteSeed, textOf, isPrivate }: Record<string, unknown>): boolean =>
  isHeirSeed(noteSeed as string | undefined) || Boolean(textOf || isPrivate);

/**
 * The seed of a new note's id. If its notebook is gone, the note may come into another account, and gets another id there: that
 * of its heir, so that what was written into it since finds it.
 */
async function seedNow(
  trc: Trace,
  ctx: MutatorContext,
  { container, noteSeed, noteGenID }: Pick<NoteCreationParams, 'container' | 'noteSeed' | 'noteGenID'>,
  firstOwner: number,
): Promise<string | null | undefined> {
  const place = container && (await getContainerForCreate(trc, ctx, container));
  if (!place || (await ctx.resolveOwnerRef(trc, place)) === firstOwner) return noteSeed;
  const [, made] = noteGenID ?? (await ctx.generateID(trc, firstOwner, 'Note'));
  return heirSeed(noteSeed ? seededNoteID(noteSeed, firstOwner) : made!);
}

const noteCreate = mutator({
  needs: { noteContent: 'string' },
  /**
   * `textOf` is the note whose text this is, if it can't go there: the new note gets the files and tasks that it shows.
   * `noteFiles` has its files, in case it has left the device. Words that nobody has meant for a notebook are `isPrivate`.
   */
  takes: { ...noteCreationParams, textOf: 'ID', noteFiles: 'unknown', isPrivate: 'boolean' },
  derives: { copies: 'string[]', copyCount: 'number', firstOwner: 'number' },
  words: ['noteContent', 'label'],
  answers: GenericMutatorResultsSchema,
  staysWhenRefused: (note) => !isMove(note),
  bringsFiles: ({ noteFiles }) => Boolean((noteFiles as unknown[] | undefined)?.length),
  /**
   * If the user may no longer write into the notebook, the note goes into one of their own, with the id to which all
   * later changes of a deleted note go.
   */
  instead: ({ owner: _, ...params }, error, ids) =>
    isMove(params) ? null : insteadOfNew({ name: 'noteCreate', params }, error, ids),
  async init(trc, ctx, given, stored) {
    const { container, textOf, noteContent, noteFiles } = given;
    const place = await getContainerForCreate(trc, ctx, container, staysPrivate(given));
    if (place) {
      stored.firstOwner = await ctx.resolveOwnerRef(trc, place);
      // It stays where it was written, though another device may choose another default notebook before it is sent.
      if (!container && !staysPrivate(given)) stored.container = place.id;
    }
    const source = textOf && (await ctx.fetchEntity(trc, ref('Note', textOf)));
    if (source) stored.noteFiles = await filesShown(trc, ctx, source, noteContent);
    else if (noteFiles) stored.noteFiles = shownIn(noteContent, noteFiles as ShownFile[]);
  },
  async execute(trc, ctx, params) {
    const limits = await limitsForNewNote(trc, ctx);
    const sizes = {
      prevNoteContentSize: 0,
      newNoteContentSize: params.noteContent.length,
      prevNoteResourceSize: 0,
    };
    const amount = validateAccountLimits(limits, sizes, ctx.isOptimisticRerun);
    const result: ExecutionResult = { results: { result: null }, ops: [limitsUpdate(amount)] };
    const { textOf, noteFiles, copies: _, copyCount: __, isPrivate: ___, firstOwner, ...given } = params;
    const noteSeed =
      isLaterRun(ctx) && firstOwner ? await seedNow(trc, ctx, given, firstOwner) : given.noteSeed;
    const note = { ...given, noteSeed } as NoteCreationParams;
    const { noteID, owner } = await genNoteCreate(trc, ctx, note, result, staysPrivate(params));
    if (textOf) {
      await takeShownAlong(trc, ctx, textOf, params, { noteID, owner }, result);
      if (isHeirSeed(params.noteSeed)) result.ops.push(textOfHeir(ctx, noteID, params));
    }
    result.results.result = noteID;
    return result;
  },
});

export const contentHash = (note: NodeRecord | null): string | null => contentOf(note).hash || null;
export const isLaterRun = (ctx: MutatorContext): boolean => !ctx.isOptimistic || ctx.isOptimisticRerun;

/** The note that a change means. If the service has lost it, it goes on in its heir. */
export const meantNote = async (trc: Trace, ctx: MutatorContext, id: string): Promise<string> =>
  (isLaterRun(ctx) && (await standInFor(notesOfRun(trc, ctx), id))) || id;

const noteDelete = mutator({
  needs: { note: 'ID' },
  derives: { seenHash: 'string?' },
  async init(trc, ctx, { note }, stored) {
    stored.seenHash = contentHash(await ctx.fetchEntity(trc, ref('Note', note)));
  },
  async execute(trc, ctx, { note: given, seenHash }) {
    const id = await meantNote(trc, ctx, given);
    const result = plain();
    if (isLaterRun(ctx)) {
      const note = await ctx.fetchEntity(trc, ref('Note', id));
      // Another device may have been faster.
      if (note && note.NodeFields.deleted !== null) return result;
      const present = contentHash(note);
      // Another user has gone on writing since: the user can't have meant to delete what they haven't seen.
      if (seenHash && present && present !== seenHash) return result;
    }
    await genNoteMoveToTrashOps(trc, ctx, ref('Note', id), result.ops);
    return result;
  },
});

export async function genNoteRestoreOps(
  trc: Trace,
  ctx: MutatorContext,
  note: NodeRecord,
): Promise<GraphChangeOp[]> {
  const parentID = getNoteParentID(note);
  // The notebook may have been deleted for good since. Then the note goes into one of the user’s own.
  const container =
    (parentID && (await fetchContainer(trc, ctx, parentID))) ||
    (await getContainerForCreate(trc, ctx, null, true));
  if (!container)
    throw parentID
      ? new NotFoundError(parentID, 'Parent not found')
      : new GraphNodeError(note.id, note.type, 'Missing parent!');
  const back = update(ctx, note, { deleted: null });
  // The service restores it to where it is now, since it may have been moved meanwhile.
  if (!ctx.isOptimistic && container.id === parentID) return [back];
  return [
    back,
    modify([], [into(note, 'parent')]),
    modify([link(container, 'children', note, 'parent')]),
    await tagSwap(trc, ctx, note, 'refs', 'refsInTrash'),
  ];
}

const noteRestore = mutator({
  needs: { note: 'ID' },
  /** It comes back only because words follow that were written in it. They don't need it if it was moved. */
  takes: { isForWords: 'boolean' },
  derives: { noteContent: 'string?', noteLabel: 'string?', noteFiles: 'unknown' },
  words: ['noteContent'],
  instead({ note, isForWords, noteContent, noteLabel, noteFiles }, error) {
    if (!noteContent || (isPlaceClosed(error) && !isForWords)) return null;
    // As if it was written over nothing: over its own hash, it would count as unchanged while the old note is still on the
    // device; over none, it would replace what another device has written in the note that takes over.
    const params = { note, noteContent, noteLabel, noteFiles, prevNoteHash: md5('') };
    return insteadOf({ name: 'noteSetContent', params }, error);
  },
  async init(trc, ctx, { note: id }, stored) {
    const note = await ctx.fetchEntity(trc, ref('Note', id));
    const text = note && (await ctx.fetchText(trc, note));
    if (!text) return;
    stored.noteContent = text;
    stored.noteLabel = titleFrom(note);
    stored.noteFiles = await filesShown(trc, ctx, note, text);
  },
  async execute(trc, ctx, { note: given, isForWords, noteContent, noteLabel, noteFiles }) {
    const meant = await meantNote(trc, ctx, given);
    const id = (isForWords && (await noteForWords(notesOfRun(trc, ctx), meant))) || meant;
    if (id !== meant && !isLaterRun(ctx)) throw new NotFoundError(meant, 'The note was moved');
    if (isLaterRun(ctx)) {
      const present = await ctx.fetchEntity(trc, ref('Note', id));
      // Another device may have been faster.
      if (present?.NodeFields.deleted === null) return plain();
      if (!present && noteContent) {
        // It has been deleted for good elsewhere.
        const result = plain();
        await makeHeir(trc, ctx, id, { noteContent, label: noteLabel ?? null, noteFiles }, result);
        return result;
      }
    }
    const note = await allowedNote(trc, ctx, id, 'canRestoreFromTrash', 'cannot restore from trash');
    return plain(...(await genNoteRestoreOps(trc, ctx, note)));
  },
});

/** For changes of what a note says. */
export const bringing = {
  /** The ids of the additions that come with the words. They end as the change is saved. */
  additions: 'string[]',
} as const;

const noteSetLabel = mutator({
  isRename: true,
  needs: { note: 'ID' },
  takes: { label: 'string', untitledNoteLabel: 'string', ...bringing, ...apart },
  words: ['label'],
  instead: (params, error) => insteadOf({ name: 'noteSetLabel', params }, error),
  async execute(trc, ctx, { note: given, label, untitledNoteLabel, ownTitle, lostHeirs }) {
    const isApart = ownTitle !== undefined;
    const title = fittingTitle(label || untitledNoteLabel || '');
    // The text that was written here may be in a new note, or still on its way there.
    const found =
      isApart || isLaterRun(ctx)
        ? await noteForWords(notesOfRun(trc, ctx), given, { ownTitle, lostHeirs })
        : null;
    if (isApart && !found) {
      const note = isLaterRun(ctx) ? null : await need(trc, ctx, ref('Note', given));
      // Nobody takes away a note of one's own.
      if (note?.syncContexts.includes(PERSONAL_USER_CONTEXT))
        throw new PermissionError('Permission Denied: cannot edit label');
      const made = plain();
      const own = label ? title : null;
      const heir = await makeHeir(trc, ctx, given, { noteContent: BLANK, label: own, lostHeirs }, made);
      // Another device may just have made it, with its own title.
      if (own) made.ops.push(update(ctx, ref('Note', heir.noteID), { label: own }));
      return made;
    }
    const id = found ?? given;
    const present = isLaterRun(ctx) ? await ctx.fetchEntity(trc, ref('Note', id)) : null;
    // An earlier try may have arrived before the note was moved to the trash.
    if (present?.NodeFields.deleted && present.label === title) return plain();
    // Like a new text, the title brings back a note that another device has thrown away without knowing it.
    const isBack = Boolean(present?.NodeFields.deleted);
    const note = isBack ? present! : await allowedNote(trc, ctx, id, 'canEditLabel', 'cannot edit label');
    const result = plain(
      update(ctx, note, { label: title, updated: ctx.thriftTimestamp, isUntitled: !label }),
    );
    if (isBack && ctx.isOptimistic) result.ops.push(...(await genNoteRestoreOps(trc, ctx, note)));
    if (ctx.isOptimistic) result.ops.push(...(await relabelMemberships(trc, ctx, note, title)));
    return result;
  },
});

/** Memberships contain the title of what is shared. */
export async function relabelMemberships(
  trc: Trace,
  ctx: MutatorContext,
  node: NodeRecord,
  label: string,
): Promise<GraphChangeOp[]> {
  const path = [
    { edge: ['outputs', 'memberships'] as ['outputs', string], type: CoreEntityTypes.Membership },
  ];
  return (await ctx.traverseGraph(trc, node, path)).map((hit) => update(ctx, hit, { label }));
}

/**
 * In later runs, leaves out notes that are already gone, those whose text has changed since the user looked, and those
 * that were taken out of the trash again.
 */
export async function stillMeant(
  trc: Trace,
  ctx: MutatorContext,
  ids: readonly string[],
  seen: Readonly<Record<string, string>> | null | undefined,
  trashed: readonly string[] = [],
): Promise<string[]> {
  const notes = await ctx.fetchEntities(trc, CoreEntityTypes.Note, ids);
  return ids.filter((id, i) => {
    const note = notes[i];
    if (!isLaterRun(ctx)) {
      if (!note) throw new NotFoundError(id, 'Missing note to expunge');
      return true;
    }
    if (note && !note.NodeFields.deleted && trashed.includes(id)) return false;
    return note && (!seen?.[id] || contentHash(note) === seen[id]);
  });
}
/** The hashes of the texts that the user sees, for later runs of a deletion. */
export async function hashesOf(trc: Trace, ctx: MutatorContext, ids: readonly string[]) {
  const notes = await ctx.fetchEntities(trc, CoreEntityTypes.Note, ids);
  return Object.fromEntries(notes.flatMap((note) => (note ? [[note.id, contentHash(note) ?? '']] : [])));
}

async function trashedAmong(trc: Trace, ctx: MutatorContext, ids: readonly string[]): Promise<string[]> {
  const notes = await ctx.fetchEntities(trc, CoreEntityTypes.Note, ids);
  return notes.flatMap((note) => (note?.NodeFields.deleted ? note.id : []));
}

const noteExpunge = mutator({
  needs: { note: 'ID' },
  expunges: ({ note }) => [note as string],
  derives: { seen: 'map<string>?', trashed: 'ID[]' },
  async init(trc, ctx, { note }, stored) {
    stored.seen = await hashesOf(trc, ctx, [note]);
    stored.trashed = await trashedAmong(trc, ctx, [note]);
  },
  async execute(trc, ctx, { note: id, seen, trashed }) {
    const [meant] = await stillMeant(trc, ctx, [id], seen, trashed);
    if (!meant) return plain();
    return plain(remove(await allowedNote(trc, ctx, id, 'canExpunge', 'cannot expunge note')));
  },
});

/** Empties the trash. One that others have put there doesn't keep the user's own in it. */
const notesExpunge = mutator({
  needs: { notes: 'ID[]' },
  expunges: ({ notes }) => notes as string[],
  derives: { seen: 'map<string>?', trashed: 'ID[]' },
  answers: { leftOut: 'int' },
  async init(trc, ctx, { notes }, stored) {
    stored.seen = await hashesOf(trc, ctx, notes);
    stored.trashed = await trashedAmong(trc, ctx, notes);
  },
  async execute(trc, ctx, { notes, seen, trashed }) {
    if (!notes.length) logger.warn('Empty array of node ids given to expunge');
    const meant = await stillMeant(trc, ctx, notes, seen, trashed);
    const rights = new MutationPermissionContext(trc, ctx);
    const allowed: string[] = [];
    for (const id of meant) if (await mayLeaveTrash(id, rights)) allowed.push(id);
    const nodes = allowed.map((id) => ref('Note', id));
    return {
      results: { leftOut: meant.length - allowed.length },
      ops: nodes.length ? [{ changeType: 'Node:DELETE_MULTI', nodes }] : [],
    };
  },
});

const noteMoveInternal = mutator({
  needs: { note: 'ID', targetContainer: 'ID' },
  takes: { isTargetClosed: 'boolean' },
  derives: { isPrivate: 'boolean', noteLabel: 'string?' },
  /**
   * What was to leave its readers for a place that nobody else reads doesn't stay with them if that is gone: it may have got
   * private words since.
   */
  instead({ note, targetContainer, isTargetClosed, isPrivate }, error) {
    const cause =
      error instanceof ServiceError ? error.errorKey : error instanceof AuthError && error.parameter;
    // If the note itself is gone or may not be moved, another place is no help.
    const isAboutNote = cause === 'Note' || cause === 'Note.guid';
    if (!isPrivate || isTargetClosed || isAboutNote || !isPlaceClosed(error)) return null;
    return { name: 'noteMoveInternal', params: { note, targetContainer, isTargetClosed: true } };
  },
  async init(trc, ctx, { note: id, targetContainer }, stored) {
    const note = await ctx.fetchEntity(trc, ref('Note', id));
    const source = note && (await fetchContainer(trc, ctx, getNoteParentID(note) ?? ''));
    const target = await ctx.fetchEntity(trc, ref('Notebook', targetContainer));
    // If the service refuses a new one, that may still come.
    if (!source || !target?.version) return;
    const rights = new MutationPermissionContext(trc, ctx);
    stored.isPrivate = (await isSeenByOthers(source, rights)) && !(await isSeenByOthers(target, rights));
    stored.noteLabel = note.label;
  },
  async execute(trc, ctx, { note: given, targetContainer, isTargetClosed }) {
    const id = await meantNote(trc, ctx, given);
    const note = await allowedNote(trc, ctx, id, 'canMove', 'cannot move note', 'Missing note to move');
    const container = isTargetClosed
      ? await getHomeOf(trc, ctx, note, targetContainer)
      : await fetchContainer(trc, ctx, targetContainer);
    if (isTargetClosed && !isLaterRun(ctx)) {
      const present = await ctx.fetchEntity(trc, ref('Notebook', getNoteParentID(note) ?? ''));
      const rights = new MutationPermissionContext(trc, ctx);
      const isPrivate = container && !(await isSeenByOthers(container, rights));
      // Nobody else reads it where it is, or others would in any place: it stays there, and the user hears of the refusal.
      if (present && !(isPrivate && (await isSeenByOthers(present, rights))))
        throw new PermissionError('Permission Denied: cannot move note');
    }
    if (!container) throw new NotFoundError(targetContainer, 'Container for move does not exist');
    // A note in the trash stays there when it is moved.
    const port = portsForNote(note).container;
    return plain(modify([link(container, port, note, 'parent')], [into(note, 'parent')]));
  },
});

export const noteMutators = {
  noteCreate,
  noteDelete,
  noteRestore,
  noteSetLabel,
  noteExpunge,
  notesExpunge,
  noteMoveInternal,
};
