/** Two texts that were written over the same one both stay: the other one becomes a note of its own. */
import { ServiceError } from '../../../core/errors';
import { CoreEntityTypes } from '../../contracts/constants';
import type { ExecutionResult } from '../../contracts/graph';
import { isDenied } from '../../engine/mutations/outcomes';
import { copyTasks, linkToSource, takeFilesAlong } from '../belongings';
import { genNoteCreate, type NoteCreationParams, noteCreationParams } from '../newNote';
import { mutator, ref } from './common';

/**
 * Determines the id of a copy, which is the same on every device that finds this text in the note, so that there is only
 * one. Once that copy has been changed or thrown away, the next `number` gives another one.
 */
export const conflictSeed = (sourceNoteID: string, textHash: string, number: number): string =>
  `conflict ${sourceNoteID} ${textHash}${number ? ` ${number}` : ''}`;

/** Keeps a text of the service before another one overwrites it. */
const noteKeepCopy = mutator({
  isInternal: true,
  needs: { note: 'ID', noteContent: 'string', textHash: 'string', number: 'number' },
  takes: { ...noteCreationParams, noteFiles: 'unknown', taskGroups: 'string[]' },
  words: ['noteContent', 'label'],
  instead({ container, number, ...copy }, error) {
    // The user may not write beside the note any more.
    if (isDenied(error)) return container ? { name: 'noteKeepCopy', params: { ...copy, number } } : null;
    const isDeleted = error.name === 'NotFoundError' || error instanceof ServiceError;
    return isDeleted
      ? { name: 'noteKeepCopy', params: { ...copy, ...(container && { container }), number: number + 1 } }
      : null;
  },
  async execute(trc, ctx, { note: sourceID, textHash, number, noteFiles, taskGroups, ...params }) {
    const result: ExecutionResult = { results: {}, ops: [] };
    const noteSeed = conflictSeed(sourceID, textHash, number);
    const given = { ...params, noteSeed } as NoteCreationParams;
    const { noteID, owner } = await genNoteCreate(trc, ctx, given, result, true);
    const copy = ref(CoreEntityTypes.Note, noteID);
    for (const op of result.ops)
      if (op.changeType === 'Node:CREATE')
        op.remoteFields = { ...op.remoteFields, isLastPlace: !params.container };
    // The text that overwrites the source comes with another change, which waits for this one.
    await linkToSource(trc, ctx, sourceID, noteID, { ...given, noteFiles }, result);
    if (taskGroups?.length) result.ops.push(copyTasks(sourceID, noteID, taskGroups));
    await takeFilesAlong(trc, ctx, noteFiles, { note: copy, owner, result, isLate: true });
    return result;
  },
});

/** Sends the files of a note again if the service has lost them. */
const noteTakeFiles = mutator({
  isInternal: true,
  needs: { note: 'ID', noteFiles: 'unknown' },
  bringsFiles: () => true,
  async execute(trc, ctx, { note: id, noteFiles }) {
    const result: ExecutionResult = { results: {}, ops: [] };
    const note = ref(CoreEntityTypes.Note, id);
    await takeFilesAlong(trc, ctx, noteFiles, { note, owner: note, result, isLate: false });
    return result;
  },
});
/** Sends the newest state of a note, notebook or tag that the service has lost. Nothing changes on this device. */
const sendAgain = mutator({
  isInternal: true,
  needs: { id: 'ID' },
  derives: { hasFiles: 'boolean', earlierHash: 'string', isKept: 'boolean', isHeirTrashed: 'boolean' },
  async execute(trc, ctx, { id }) {
    // Reading them makes other changes of the same thing wait for this one.
    const { Note, Notebook, SavedSearch, Tag } = CoreEntityTypes;
    for (const type of [Note, Notebook, SavedSearch, Tag]) await ctx.fetchEntity(trc, ref(type, id));
    return { results: {}, ops: [] };
  },
  onService: async (_trc, _ctx, params) => {
    const owner = ref(CoreEntityTypes.Note, params.id);
    return { command: 'sendAgain', nodeType: owner.type, params, owner };
  },
});
export const conflictMutators = { noteKeepCopy, noteTakeFiles, sendAgain };
