/** What is written in a note. */
import { RetryError } from '../../../core/errors';
import { logger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import {
  addAtEnd,
  extractResourceHashDiff,
  extractResourceHashes,
  marksOf,
  marksOfBoth,
  taskGroupBlock,
  taskGroupsIn,
  ticksSince,
} from '../../../qdml';
import type { ExecutionResult, MutatorContext, NodeRecord } from '../../contracts/graph';
import { copyTasks, filesShown, missingFiles, type ShownFile, takeFilesAlong } from '../belongings';
import {
  apart,
  insteadOf,
  isPlaceholder,
  makeHeir,
  noteForWords,
  notesOfRun,
  onlyTasks,
  standInFor,
  textOfHeir,
  titleFrom,
} from '../heir';
import { NoteConflictLogger } from '../noteConflictLogger';
import { getNoteSize, validateAccountLimits } from '../noteSize';
import { link, modify, mutator, needLimits, plain, ref, update } from './common';
import { allowedNote, bringing, contentHash, genNoteRestoreOps, isLaterRun, limitsUpdate } from './note';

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
    const heir = await noteForWords(notesOfRun(trc, ctx), id, { ownTitle, lostHeirs });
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

/** Files of the text that were sent while its note was out of reach. That may have come back since. */
async function filesOfHeir(
  trc: Trace,
  ctx: MutatorContext,
  noteID: string,
  text: string,
): Promise<ShownFile[]> {
  if (!extractResourceHashes(text).size) return [];
  const id = await standInFor(notesOfRun(trc, ctx), noteID, { ownTitle: '' });
  const heir = id && (await ctx.fetchEntity(trc, ref('Note', id)));
  return heir ? filesShown(trc, ctx, heir, text) : [];
}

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
    /** The text that its writer went on from, to join the new one with what others have written since. */
    textBefore: 'string',
    ...bringing,
    /** Refuses the change at once if the note has another text than that of `prevNoteHash` by now. */
    onlyIfUnchanged: 'boolean',
  },
  derives: {
    noteLabel: 'string?',
    /** The marks of `textBefore`, of which only changed lines are kept. */
    linesBefore: 'string',
    /** The seeds of the copies that were made of texts which this one overwrites. */
    copies: 'string[]',
    /** How many these were. Only waiting changes of earlier versions have it. */
    copyCount: 'number',
    /** The ticks in a list, if nothing else was changed: they can be made again on a newer text. */
    ticks: 'map<boolean>?',
  },
  words: ['noteContent'],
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
      linesBefore: marksOfBoth,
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
    stored.noteLabel = note && titleFrom(note);
    const files = note && (await filesShown(trc, ctx, note, given.noteContent));
    if (files?.length) stored.noteFiles = files;
    else if (!note && given.noteFiles) stored.noteFiles = given.noteFiles;
    const isFromPresent = note && (given.prevNoteHash ?? contentHash(note)) === contentHash(note);
    const before =
      isFromPresent && given.noteContent.includes('<qd-todo') && (await ctx.fetchText(trc, note));
    const ticks = before && ticksSince(before, given.noteContent);
    if (ticks) stored.ticks = ticks;
    const graphPrevNoteHash = given.graphPrevNoteHash ?? contentHash(note);
    if (graphPrevNoteHash) stored.graphPrevNoteHash = graphPrevNoteHash;
    if (given.textBefore !== undefined)
      Object.assign(stored, {
        linesBefore: marksOf(given.textBefore, given.noteContent),
        textBefore: undefined,
      });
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
      const found = await noteForWords(notesOfRun(trc, ctx), id, params);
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
    // If the note was moved, the old one is in the trash, with the text that the new one has begun with.
    const source = id === params.note ? null : await ctx.fetchEntity(trc, ref('Note', params.note));
    const old = source?.NodeFields.deleted ? source : null;
    if (present) {
      let shown = id === params.note ? await filesOfHeir(trc, ctx, id, noteContent) : params.noteFiles;
      // Files that are still to be sent come by themselves.
      if (old) shown = await filesShown(trc, ctx, old, noteContent);
      const files = await missingFiles(trc, ctx, shown, present);
      await takeFilesAlong(trc, ctx, files, { note: present, owner: present, result, isLate: false });
    }
    if (present && id !== params.note) {
      const presentHash = contentHash(present);
      const isNew = isPlaceholder(presentHash, noteContent);
      if (isNew) prevNoteHash = presentHash!;
      const taskGroups = taskGroupsIn(noteContent);
      if (taskGroups.length && (isNew || old)) result.ops.push(copyTasks(params.note, id, taskGroups));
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
        copies: params.copies,
        ticks: params.ticks,
        linesBefore: params.linesBefore,
        firstHash: contentHash(old),
        updated: isInternalUpdate ? note.NodeFields.updated : ctx.thriftTimestamp,
        editSequenceNumber,
      },
    });
    result.ops.push(limitsUpdate(amount));
    if (ctx.isOptimistic) {
      if (!isInternalUpdate) result.ops.push(update(ctx, note, { updated: ctx.thriftTimestamp }));
      const byHash = new Map<string, NodeRecord<'Attachment'>>();
      for (const attachment of size.attachments)
        if (attachment) byHash.set(attachment.NodeFields.data.hash, attachment);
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

export const noteTextMutators = {
  noteKeepTasksInternal,
  noteSetContent,
};
