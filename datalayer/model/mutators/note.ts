import { GraphNodeError, NotFoundError, PermissionError, RetryError } from '../../../core/errors';
import { logger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import { fittingTitle } from '../../../protocol/service/values';
import {
  addAtEnd,
  boxesOf,
  extractResourceHashDiff,
  taskGroupBlock,
  taskGroupsIn,
  ticksSince,
} from '../../../qdml';
import { ACCOUNT_LIMITS_REF, CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { ExecutionResult, GraphChangeOp, MutatorContext, NodeRecord } from '../../contracts/graph';
import { isPlaceClosed } from '../../engine/mutations/outcomes';
import {
  copyTasks,
  filesShown,
  missingFiles,
  type ShownFile,
  shownIn,
  takeFilesAlong,
  takeShownAlong,
} from '../belongings';
import {
  event,
  fetchContainer,
  genNoteCreate,
  genNoteMoveToTrashOps,
  getContainerForCreate,
  getNoteParentID,
  getNoteSize,
  type NoteCreationParams,
  noteCreationParams,
  orderInMilliseconds,
  portsForNote,
  tagSwap,
  validateAccountLimits,
} from '../builders';
import {
  apart,
  BLANK,
  insteadOf,
  insteadOfNew,
  isHeirSeed,
  isPlaceholder,
  makeHeir,
  notesOfRun,
  onlyTasks,
  standInFor,
  textOfHeir,
} from '../heir';
import { NoteConflictLogger } from '../noteConflictLogger';
import { commandPolicyOfNote, MutationPermissionContext, mayLeaveTrash } from '../policies';
import { MembershipPrivilege } from '../types/membership';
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

const allowedNote = needAllowed('Note', commandPolicyOfNote);

/** Changes fields without checking the user's rights. */
export async function genNoteFieldsUpdate(
  trc: Trace,
  ctx: MutatorContext,
  id: string,
  fields: Record<string, unknown>,
): Promise<ExecutionResult> {
  return plain(update(ctx, await need(trc, ctx, ref('Note', id), 'Missing note for update'), fields));
}

const isOwnContent = (note: NodeRecord) => ({
  'is-content-owner': note.syncContexts.includes(PERSONAL_USER_CONTEXT),
});
const limitsUpdate = (node: ReturnType<typeof validateAccountLimits>): GraphChangeOp => ({
  changeType: 'Node:UPDATE',
  nodeRef: ACCOUNT_LIMITS_REF,
  node,
});

/** A note that is in the lists already stays there, though there is no room for it. */
export const limitsForNewNote = (trc: Trace, ctx: MutatorContext): Promise<NodeRecord> =>
  ctx.isOptimisticRerun ? needLimits(trc, ctx) : checkCount(trc, ctx, 'Note', 'userNoteCount');

/** Whether a new note takes the place of others. If it's refused, these stay. */
const isMove = ({ sourceNoteID, notesToTrash }: Record<string, unknown>): boolean =>
  Boolean(sourceNoteID ?? notesToTrash);

const noteCreate = mutator({
  needs: { noteContent: 'string' },
  /**
   * `textOf` is the note whose text this is, if it can't go there: the new note gets the files and tasks that it shows.
   * `noteFiles` has its files, in case it has left the device.
   */
  takes: { ...noteCreationParams, textOf: 'ID', noteFiles: 'unknown' },
  derives: { copyCount: 'number' },
  answers: GenericMutatorResultsSchema,
  staysWhenRefused: (note) => !isMove(note),
  /**
   * If the user may no longer write into the notebook, the note goes into one of their own, with the id to which all
   * later changes of a deleted note go.
   */
  instead: ({ owner: _, ...params }, error, ids) =>
    isMove(params) ? null : insteadOfNew({ name: 'noteCreate', params }, error, ids),
  async init(trc, ctx, { textOf, noteContent, noteFiles }, stored) {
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
    const { textOf, noteFiles, copyCount: _, ...given } = params;
    const { noteID, owner } = await genNoteCreate(trc, ctx, given as NoteCreationParams, result);
    if (textOf) {
      await takeShownAlong(trc, ctx, textOf, params, { noteID, owner }, result);
      if (isHeirSeed(params.noteSeed)) result.ops.push(textOfHeir(ctx, noteID, params));
    }
    result.results.result = noteID;
    return result;
  },
});

export const contentHash = (note: NodeRecord | null): string | null =>
  (note?.NodeFields.content as { hash?: string } | undefined)?.hash || null;
export const isLaterRun = (ctx: MutatorContext): boolean => !ctx.isOptimistic || ctx.isOptimisticRerun;

const noteDelete = mutator({
  needs: { note: 'ID' },
  derives: { seenHash: 'string?' },
  async init(trc, ctx, { note }, stored) {
    stored.seenHash = contentHash(await ctx.fetchEntity(trc, ref('Note', note)));
  },
  async execute(trc, ctx, { note: id, seenHash }) {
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

async function genNoteRestoreOps(
  trc: Trace,
  ctx: MutatorContext,
  note: NodeRecord,
): Promise<GraphChangeOp[]> {
  const parentID = getNoteParentID(note);
  // The notebook may have been deleted for good since. Then the note goes where new notes go.
  const container =
    (parentID && (await fetchContainer(trc, ctx, parentID))) || (await getContainerForCreate(trc, ctx, null));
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
  derives: { noteContent: 'string?', noteLabel: 'string?', noteFiles: 'unknown' },
  instead({ note, noteContent, noteLabel, noteFiles }, error) {
    const params = { note, noteContent, noteLabel, noteFiles };
    return isPlaceClosed(error) ? null : insteadOf({ name: 'noteSetContent', params }, error);
  },
  async init(trc, ctx, { note: id }, stored) {
    const note = await ctx.fetchEntity(trc, ref('Note', id));
    const text = note && (await ctx.fetchText(trc, note));
    if (!text) return;
    stored.noteContent = text;
    stored.noteLabel = note.label;
    stored.noteFiles = await filesShown(trc, ctx, note, text);
  },
  async execute(trc, ctx, { note: id, noteContent, noteLabel, noteFiles }) {
    if (isLaterRun(ctx)) {
      const present = await ctx.fetchEntity(trc, ref('Note', id));
      // Another device may have been faster.
      if (present?.NodeFields.deleted === null) return plain();
      if (!present && noteContent) {
        // It has been deleted for good elsewhere.
        const result = plain();
        if (await standInFor(notesOfRun(trc, ctx), id)) return result;
        await makeHeir(trc, ctx, id, { noteContent, label: noteLabel ?? null, noteFiles }, result);
        return result;
      }
    }
    const note = await allowedNote(trc, ctx, id, 'canRestoreFromTrash', 'cannot restore from trash');
    return plain(...(await genNoteRestoreOps(trc, ctx, note)));
  },
});

/** For changes of what a note says. */
const bringing = {
  /** The ids of the additions that come with the words. They end as the change is saved. */
  additions: 'string[]',
} as const;

const noteSetLabel = mutator({
  needs: { note: 'ID' },
  takes: { label: 'string', untitledNoteLabel: 'string', ...bringing, ...apart },
  instead: (params, error) => insteadOf({ name: 'noteSetLabel', params }, error),
  async execute(trc, ctx, { note: given, label, untitledNoteLabel, ownTitle, lostHeirs }) {
    const isApart = ownTitle !== undefined;
    const title = fittingTitle(label || untitledNoteLabel || '');
    // The text that was written here may be in a new note, or still on its way there.
    const found =
      isApart || isLaterRun(ctx)
        ? await standInFor(notesOfRun(trc, ctx), given, { ownTitle, lostHeirs })
        : null;
    if (isApart && !found) {
      const note = isLaterRun(ctx) ? null : await need(trc, ctx, ref('Note', given));
      // Nobody takes away a note of one's own.
      if (note?.syncContexts.includes(PERSONAL_USER_CONTEXT))
        throw new PermissionError('Permission Denied: cannot edit label');
      const made = plain();
      await makeHeir(trc, ctx, given, { noteContent: BLANK, label: title, lostHeirs }, made);
      return made;
    }
    const id = found ?? given;
    const present = isLaterRun(ctx) ? await ctx.fetchEntity(trc, ref('Note', id)) : null;
    // An earlier try may have arrived before the note was moved to the trash.
    if (present?.NodeFields.deleted && present.label === title) return plain();
    const note = await allowedNote(trc, ctx, id, 'canEditLabel', 'cannot edit label');
    const result = plain(
      update(ctx, note, { label: title, updated: ctx.thriftTimestamp, isUntitled: !label }),
    );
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
  async execute(trc, ctx, { note: id, targetContainer }) {
    const note = await allowedNote(trc, ctx, id, 'canMove', 'cannot move note', 'Missing note to move');
    const container = await fetchContainer(trc, ctx, targetContainer);
    if (!container) throw new NotFoundError(targetContainer, 'Container for move does not exist');
    // A note in the trash stays there when it is moved.
    const port = portsForNote(note).container;
    return plain(modify([link(container, port, note, 'parent')], [into(note, 'parent')]));
  },
});

/**
 * Shows new tasks of a note that the user may no longer change in the one that gets its text. The service has kept them
 * for that.
 */
const noteKeepTasksInternal = mutator({
  isInternal: true,
  needs: { note: 'ID', taskGroupNoteLevelID: 'string', noteLabel: 'string' },
  /** Whether the text of the old note has shown the group already. */
  takes: { isShown: 'boolean', ...apart },
  instead: (params, error) => insteadOf({ name: 'noteKeepTasksInternal', params }, error),
  async execute(trc, ctx, { note: id, taskGroupNoteLevelID: group, isShown, ...rest }) {
    const result = plain();
    const { noteLabel, ownTitle = noteLabel, lostHeirs } = rest;
    const heir = await standInFor(notesOfRun(trc, ctx), id, { ownTitle, lostHeirs });
    const present = heir && (await ctx.fetchEntity(trc, ref('Note', heir)));
    if (!present) {
      await makeHeir(trc, ctx, id, { noteContent: onlyTasks(group), label: ownTitle, lostHeirs }, result);
      return result;
    }
    result.ops.push(copyTasks(id, present.id, [group]));
    const text = await ctx.fetchText(trc, present);
    const groups = taskGroupsIn(text ?? '');
    const isPlain = text === onlyTasks(...groups);
    // If the group is new, the text that shows it follows.
    if (!text || groups.includes(group) || !(isPlain || isShown)) return result;
    const content = isPlain ? onlyTasks(...groups, group) : addAtEnd(text, taskGroupBlock(group));
    result.ops.push({
      changeType: 'Blob:REPLACE',
      nodeRef: ref('Note', present.id),
      blob: { name: 'content', content, hash: ctx.md5(content), size: content.length },
      remoteFields: { prevNoteHash: contentHash(present), updated: ctx.thriftTimestamp },
    });
    return result;
  },
});

const noteSetContent = mutator({
  overtakesFiles: true,
  needs: { note: 'ID', noteContent: 'string' },
  takes: {
    noteHash: 'string',
    prevNoteHash: 'string',
    graphPrevNoteHash: 'string',
    noteSize: 'number',
    editSequenceNumber: 'number',
    isInternalUpdate: 'boolean',
    nextActiveAttachments: 'string[]',
    nextTaskGroups: 'string[]',
    ...apart,
    /** The files of the text, in case its note has left the device. */
    noteFiles: 'unknown',
    /** Those of the text that its writer went on from: what others have only ticked since is ticked in the new text, too. */
    boxesBefore: 'string',
    ...bringing,
    /** Refuses the change at once if the note has another text than that of `prevNoteHash` by now. */
    onlyIfUnchanged: 'boolean',
  },
  derives: {
    noteLabel: 'string?',
    /** How many copies were made of texts that this one overwrites. */
    copyCount: 'number',
    /** The ticks in a list, if nothing else was changed: they can be made again on a newer text. */
    ticks: 'map<boolean>?',
  },
  answers: { result: 'string', editSequenceNumber: 'number?' },
  // A later text replaces one that hasn't been sent yet, if it is based on that.
  rollupStrategy: {
    ifParamsMatch: [
      { prev: 'note', next: 'note' },
      { prev: 'isInternalUpdate', next: 'isInternalUpdate' },
      { prev: 'ownTitle', next: 'ownTitle' },
      { prev: 'noteHash', next: 'graphPrevNoteHash' },
      { prev: 'noteHash', next: 'prevNoteHash', isOptional: true },
    ],
    combineParams: {
      prevNoteHash: 'first',
      graphPrevNoteHash: 'first',
      boxesBefore: 'first',
      editSequenceNumber: 'last',
      nextActiveAttachments: 'last',
      nextTaskGroups: 'or',
      ticks: (held, next) => (held && next ? { ...held, ...next } : undefined),
    },
  },
  /** If the user may no longer change the note, the text goes into a new note, together with its files. */
  instead({ note, noteContent, noteFiles, noteLabel, ownTitle, lostHeirs, ...seen }, error) {
    if (seen.isInternalUpdate) return null;
    const prevNoteHash = seen.prevNoteHash ?? seen.graphPrevNoteHash;
    const params = { note, noteContent, noteFiles, noteLabel, ownTitle, lostHeirs, prevNoteHash };
    return insteadOf({ name: 'noteSetContent', params }, error);
  },
  whenRefused: ({ note, noteHash: hash, prevNoteHash: hashBefore }) => ({
    noteText: { note, hash, hashBefore },
  }),
  /** If the caller passes only the text, this adds its hash and size, and the text that it replaces. */
  async init(trc, ctx, given, stored) {
    stored.noteHash = given.noteHash ?? ctx.md5(given.noteContent);
    stored.noteSize = given.noteSize ?? given.noteContent.length;
    const note = await ctx.fetchEntity(trc, ref('Note', given.note));
    if (given.onlyIfUnchanged && contentHash(note) !== given.prevNoteHash)
      throw new RetryError('The text has changed meanwhile', 0);
    stored.noteLabel = note?.label ?? null;
    const files = note && (await filesShown(trc, ctx, note, given.noteContent));
    if (files?.length) stored.noteFiles = files;
    else if (!note && given.noteFiles) stored.noteFiles = given.noteFiles;
    const isFromPresent = note && (given.prevNoteHash ?? contentHash(note)) === contentHash(note);
    const before =
      isFromPresent && given.noteContent.includes('<qd-todo') && (await ctx.fetchText(trc, note));
    const ticks = before && ticksSince(boxesOf(before), given.noteContent);
    if (ticks) stored.ticks = ticks;
    const graphPrevNoteHash = given.graphPrevNoteHash ?? contentHash(note);
    if (graphPrevNoteHash) stored.graphPrevNoteHash = graphPrevNoteHash;
  },
  async execute(trc, ctx, params) {
    const { noteContent, graphPrevNoteHash, editSequenceNumber } = params;
    let { note: id, prevNoteHash } = params;
    const noteHash = params.noteHash!;
    const isInternalUpdate = Boolean(params.isInternalUpdate);
    if (ctx.isOptimistic && !ctx.isOptimisticRerun) {
      const data = { noteHash, prevNoteHash, graphPrevNoteHash, isInternalUpdate };
      NoteConflictLogger.logEvent(id, 'noteSetContent', data);
    }
    const result: ExecutionResult = {
      results: { result: noteHash, editSequenceNumber: editSequenceNumber ?? null },
      ops: [],
    };
    if (noteHash === prevNoteHash && !editSequenceNumber) {
      logger.info('Hash of note did not change, skipping update:', { note: id, noteHash });
      return result;
    }
    const missing = 'Missing note to set content';
    if (params.ownTitle !== undefined || (isLaterRun(ctx) && !isInternalUpdate)) {
      const found = await standInFor(notesOfRun(trc, ctx), id, params);
      if (!found) {
        const { noteFiles, lostHeirs, ownTitle: label = params.noteLabel ?? null } = params;
        const heir = await makeHeir(trc, ctx, id, { noteContent, label, noteFiles, lostHeirs }, result);
        result.ops.push(textOfHeir(ctx, heir.noteID, params));
        return result;
      }
      id = found;
    }
    // Another device may have moved the note to the trash after this was written. The text brings it back.
    const present =
      isLaterRun(ctx) || id !== params.note ? await ctx.fetchEntity(trc, ref('Note', id)) : null;
    if (present && id !== params.note) {
      const files = await missingFiles(trc, ctx, params.noteFiles, present);
      await takeFilesAlong(trc, ctx, files, { note: present, owner: present, result, isLate: false });
      const presentHash = contentHash(present);
      if (isPlaceholder(presentHash, noteContent)) {
        prevNoteHash = presentHash!;
        const taskGroups = taskGroupsIn(noteContent);
        if (taskGroups.length) result.ops.push(copyTasks(params.note, id, taskGroups));
      }
    }
    const isBack = Boolean(present?.NodeFields.deleted);
    const note = isBack
      ? present!
      : await allowedNote(trc, ctx, id, 'canEditContent', 'cannot edit note content', missing);
    if (isBack && ctx.isOptimistic) result.ops.push(...(await genNoteRestoreOps(trc, ctx, note)));
    const limits = await needLimits(trc, ctx, 'Missing account limits');
    const size = await getNoteSize(trc, ctx, note);
    const sizes = {
      prevNoteContentSize: size.contentSize,
      newNoteContentSize: noteContent.length,
      prevNoteResourceSize: size.resourceSize,
    };
    const amount = validateAccountLimits(limits, sizes, ctx.isOptimisticRerun);
    const { nextActiveAttachments } = params;
    const hashDiff = extractResourceHashDiff(
      size.activeAttachmentHashes,
      nextActiveAttachments ? new Set(nextActiveAttachments) : noteContent,
    );
    result.ops.push({
      changeType: 'Blob:REPLACE',
      nodeRef: ref('Note', id),
      blob: {
        name: 'content',
        content: noteContent,
        hash: noteHash,
        size: params.noteSize!,
        ...(editSequenceNumber != null && { editSequenceNumber }),
      },
      remoteFields: {
        nextActiveAttachments,
        prevNoteHash,
        graphPrevNoteHash,
        hashDiff,
        copyCount: params.copyCount,
        ticks: params.ticks,
        boxesBefore: params.boxesBefore,
        updated: isInternalUpdate ? note.NodeFields.updated : ctx.thriftTimestamp,
        editSequenceNumber,
      },
    });
    result.ops.push(limitsUpdate(amount));
    if (ctx.isOptimistic) {
      if (!isInternalUpdate) result.ops.push(update(ctx, note, { updated: ctx.thriftTimestamp }));
      const byHash = new Map<string, NodeRecord>();
      for (const attachment of size.attachments)
        if (attachment) byHash.set((attachment.NodeFields.data as { hash: string }).hash, attachment);
      for (const [hash, isActive] of hashDiff) {
        const attachment = byHash.get(hash);
        if (!attachment) continue;
        const [to, from] = isActive
          ? ['attachments', 'inactiveAttachments']
          : ['inactiveAttachments', 'attachments'];
        result.ops.push(
          update(ctx, attachment, { isActive }),
          modify([link(note, to!, attachment, 'parent')], [link(note, from!, attachment, 'parent')]),
        );
      }
    }
    if (params.nextTaskGroups)
      result.ops.push({
        changeType: 'Custom',
        commandName: 'taskUpdateNoteTaskGroups',
        params: {
          noteID: id,
          taskGroups: params.nextTaskGroups,
          noteContentHash: noteHash,
          noteContentSize: params.noteSize,
        },
      });
    return result;
  },
});

const noteSetLocation = mutator({
  needs: { note: 'ID' },
  takes: { latitude: 'number', longitude: 'number', altitude: 'number' },
  async execute(trc, ctx, { note: id, latitude, longitude, altitude }) {
    const missing = 'Missing note to set location';
    const note = await allowedNote(trc, ctx, id, 'canEditContent', 'cannot edit note content', missing);
    return plain(
      update(ctx, note, {
        'Attributes.Location.latitude': latitude ?? null,
        'Attributes.Location.longitude': longitude ?? null,
        'Attributes.Location.altitude': altitude ?? null,
      }),
    );
  },
});
const noteSetPlaceName = mutator({
  needs: { note: 'ID' },
  takes: { placeName: 'string' },
  async execute(trc, ctx, { note: id, placeName }) {
    const missing = 'Missing note to set placeName';
    const note = await allowedNote(trc, ctx, id, 'canUpdateMetadata', 'cannot edit note metadata', missing);
    return plain(update(ctx, note, { 'Attributes.Location.placeName': placeName || null }));
  },
});
const noteSetSubjectDate = mutator({
  needs: { note: 'ID' },
  takes: { date: 'number' },
  async execute(trc, ctx, { note: id, date }) {
    const missing = 'Missing note to set date';
    const note = await allowedNote(trc, ctx, id, 'canEditContent', 'cannot edit note content', missing);
    return plain(update(ctx, note, { 'Attributes.subjectDate': date ?? null }));
  },
});
const noteSetCreated = mutator({
  needs: { note: 'ID', created: 'number' },
  async execute(trc, ctx, { note: id, created }) {
    const missing = 'Missing note to set created timestamp';
    const note = await allowedNote(trc, ctx, id, 'canEditLabel', 'cannot edit note', missing);
    return plain(update(ctx, note, { created }));
  },
});

const noteSetReminder = mutator({
  needs: { note: 'ID' },
  takes: { reminderTime: 'number', eventLabel: 'string' },
  async execute(trc, ctx, { note: id, reminderTime, eventLabel }) {
    const note = await need(trc, ctx, ref('Note', id), 'Missing note to set date');
    const { Reminder } = note.NodeFields.Attributes as { Reminder: { reminderOrder: number | null } };
    const action = reminderTime ? 'create-withdate' : 'create-withoutdate';
    ctx.updateAnalytics({ reminderWithDate: event('reminder', action, eventLabel, isOwnContent(note)) });
    return plain(
      update(ctx, note, {
        // 0 means a reminder without a date.
        'Attributes.Reminder.reminderTime': reminderTime || null,
        // An existing reminder keeps its place, which another device may be changing.
        ...(Reminder.reminderOrder == null && {
          'Attributes.Reminder.reminderOrder': ctx.thriftTimestamp,
        }),
      }),
    );
  },
});
const noteClearReminder = mutator({
  needs: { note: 'ID' },
  async execute(trc, ctx, { note: id }) {
    const note = await need(trc, ctx, ref('Note', id), 'Missing note to clear');
    const done = event('reminder', 'remove-reminder', note.label, isOwnContent(note));
    ctx.updateAnalytics({ removeReminder: done });
    return plain(
      update(ctx, note, {
        'Attributes.Reminder.reminderOrder': null,
        'Attributes.Reminder.reminderTime': null,
        'Attributes.Reminder.reminderDoneTime': null,
      }),
    );
  },
});
const noteSetReminderDone = mutator({
  needs: { note: 'ID' },
  takes: { reminderDoneTime: 'number' },
  execute: (trc, ctx, { note, reminderDoneTime }) =>
    // 0 reopens the reminder.
    genNoteFieldsUpdate(trc, ctx, note, { 'Attributes.Reminder.reminderDoneTime': reminderDoneTime || null }),
});
const noteSetReminderOrder = mutator({
  needs: { note: 'ID', reminderOrder: 'number' },
  execute: (trc, ctx, { note, reminderOrder }) =>
    genNoteFieldsUpdate(trc, ctx, note, {
      'Attributes.Reminder.reminderOrder': orderInMilliseconds(reminderOrder),
    }),
});
const noteSetSource = mutator({
  needs: { note: 'ID', source: 'string' },
  execute: (trc, ctx, { note, source }) =>
    genNoteFieldsUpdate(trc, ctx, note, { 'Attributes.Source.source': source }),
});
const noteSetContentClass = mutator({
  needs: { note: 'ID' },
  takes: { contentClass: 'string' },
  execute: (trc, ctx, { note, contentClass }) =>
    genNoteFieldsUpdate(trc, ctx, note, { 'Attributes.contentClass': contentClass || null }),
});

const noteUnlinkConflictBackup = mutator({
  needs: { note: 'ID', conflictNote: 'ID' },
  execute: async (_trc, _ctx, { note, conflictNote }) =>
    plain(
      modify(
        [],
        [{ ...link(ref('Note', note), '', ref('Note', conflictNote), 'sourceNote'), srcPort: null }],
      ),
    ),
});

const command =
  (name: string, missing: string) =>
  async (trc: Trace, ctx: MutatorContext, params: { note?: string; id?: string }) => {
    const note = await need(trc, ctx, ref('Note', (params.note ?? params.id)!), missing);
    return { command: name, nodeType: note.type, params, owner: ref('Note', note.id) };
  };
const noteSetSharePublic = mutator({
  needs: { note: 'ID', enable: 'boolean' },
  answers: GenericMutatorResultsSchema,
  onService: command('setShare', 'Missing note to share'),
});
const noteSendByEmail = mutator({
  standsAlone: true,
  needs: { note: 'ID', emails: 'string[]' },
  takes: { subject: 'string', message: 'string', ccSelf: 'boolean' },
  answers: GenericMutatorResultsSchema,
  onService: command('sendByEmail', 'Missing note to send by email'),
});
const noteInvite = mutator({
  needs: { note: 'ID', privilege: Object.values(MembershipPrivilege) },
  takes: { emails: 'string[]', profileIDs: 'ID[]', message: 'string' },
  answers: GenericMutatorResultsSchema,
  onService: command('NoteInvite', 'Missing note to invite'),
});
const noteSetApplicationDataEntry = mutator({
  needs: { id: 'ID', key: 'string' },
  takes: { value: 'string' },
  answers: GenericMutatorResultsSchema,
  onService: command('noteSetAppData', 'Missing note to set application data'),
});

export const noteMutators = {
  noteCreate,
  noteDelete,
  noteRestore,
  noteSetLabel,
  noteExpunge,
  noteKeepTasksInternal,
  notesExpunge,
  noteMoveInternal,
  noteSetContent,
  noteSetLocation,
  noteSetPlaceName,
  noteSetSubjectDate,
  noteSetCreated,
  noteSetReminder,
  noteClearReminder,
  noteSetReminderDone,
  noteSetReminderOrder,
  noteSetSource,
  noteSetContentClass,
  noteUnlinkConflictBackup,
  noteSetSharePublic,
  noteSendByEmail,
  noteInvite,
  noteSetApplicationDataEntry,
};
