/** Creates a whole note at once: text, files, tags and tasks. Importing, copying, moving and merging all use it. */
import { isHeirSeed } from '../../../protocol/ids';
import { taskGroupsIn } from '../../../qdml';
import { ACCOUNT_LIMITS_REF } from '../../contracts/constants';
import type { ExecutionResult, MutatorDefinition } from '../../contracts/graph';
import { isGuidConflict, isPlaceClosed } from '../../engine/mutations/outcomes';
import { copyTasks } from '../../model/belongings';
import { insteadOfNew, noteForWords, notesOfRun, textOfHeir } from '../../model/heir';
import { GenericMutatorResultsSchema, mutator, ref } from '../../model/mutators/common';
import { isLaterRun, limitsForNewNote, stillMeant } from '../../model/mutators/note';
import { genAttachmentCreateOps, parseAndValidateAttachmentCreateData } from '../../model/newAttachment';
import { genNoteCreate, noteCreationParams } from '../../model/newNote';
import { genTagCreate } from '../../model/newTag';
import { validateAccountLimits } from '../../model/noteSize';
import type { TasksOfNotes } from './tasks';

const { untitledNoteLabel, noteGenID, attachmentHashes: _, ...takes } = noteCreationParams;

export const noteImportInternal = (tasks: TasksOfNotes): MutatorDefinition =>
  mutator({
    isInternal: true,
    bringsFiles: ({ attachments }) => attachments !== '[]',
    // What is moved or merged stays where it was.
    staysWhenRefused: ({ deleteSourceNote, notesToTrash }, error) =>
      !deleteSourceNote && !notesToTrash && !isPlaceClosed(error),
    /** Like a plain new note, it goes into one of the user's own notebooks. */
    instead({ owner: _, ...note }, error, ids) {
      if ((note.deleteSourceNote || note.notesToTrash) && !isGuidConflict(error, 'Note')) return null;
      // The given ids are only valid in the account for which they were made.
      const files = parseAndValidateAttachmentCreateData(note.attachments).map((file) => ({
        ...file,
        attachmentGenID: null,
      }));
      const params = { ...note, attachments: JSON.stringify(files) };
      return insteadOfNew({ name: 'noteImportInternal', params }, error, ids);
    },
    needs: { noteContent: 'string', untitledNoteLabel, noteGenID, attachments: 'string' },
    takes: {
      ...takes,
      newTagLabels: 'string[]',
      tasksData: 'string',
      /** The hashes of the texts that the new note has taken from notes which are deleted afterwards. */
      seen: 'map<string>?',
    },
    words: ['noteContent', 'label'],
    answers: GenericMutatorResultsSchema,
    async execute(trc, ctx, params) {
      const { noteContent, newTagLabels, tasksData, sourceNoteID, seen } = params;
      const attachments = parseAndValidateAttachmentCreateData(params.attachments);
      const result: ExecutionResult = { results: { result: null }, ops: [] };
      const [source] =
        params.deleteSourceNote && sourceNoteID ? await stillMeant(trc, ctx, [sourceNoteID], seen) : [];
      const isHeir = isHeirSeed(params.noteSeed);
      const made = await genNoteCreate(
        trc,
        ctx,
        {
          ...params,
          attachmentHashes: attachments.map(({ hash }) => hash),
          deleteSourceNote: source !== undefined,
          notesToTrash: await stillMeant(trc, ctx, params.notesToTrash ?? [], seen),
        },
        result,
        isHeir,
      );
      // The note may be there already, and another device may have moved it on. Then all goes to the one that it has become.
      const mayBeThere =
        isLaterRun(ctx) && (isHeir || (await ctx.fetchEntity(trc, ref('Note', made.noteID))));
      const present = mayBeThere && (await noteForWords(notesOfRun(trc, ctx), made.noteID));
      const hasMoved = present && present !== made.noteID;
      const noteID = hasMoved ? present : made.noteID;
      const owner = hasMoved ? ref('Note', noteID) : made.owner;
      // An earlier try may have created the note already.
      if (!(await ctx.fetchEntity(trc, ref('Note', noteID)))) {
        const sizes = {
          prevNoteContentSize: 0,
          newNoteContentSize: noteContent.length,
          prevNoteResourceSize: 0,
          uploadResourceSize: attachments.reduce((sum, { size }) => sum + size, 0),
        };
        const node = validateAccountLimits(await limitsForNewNote(trc, ctx), sizes, ctx.isOptimisticRerun);
        result.ops.unshift({ changeType: 'Node:UPDATE', nodeRef: ACCOUNT_LIMITS_REF, node });
      }
      for (const [index, name] of (newTagLabels ?? []).entries())
        if (name)
          await genTagCreate(trc, ctx, { name, note: noteID }, result, { owner, idKey: String(index) });
      result.results.result = noteID;
      if (isHeir) result.ops.push(textOfHeir(ctx, noteID, params));
      for (const attachment of attachments) {
        // The given ids are only valid in the account for which they were made.
        const file = hasMoved ? { ...attachment, attachmentGenID: null } : attachment;
        await genAttachmentCreateOps(trc, ctx, file, result, ref('Note', noteID), owner, true, true);
      }
      const data = tasks.parseAndValidateTasksExportData(tasksData);
      if (data) await tasks.genTasksDataCreateOps(trc, ctx, data, noteID, result, owner);
      // Some tasks may still be on their way to this device. A moved note also gets what other devices still change in them.
      const known = new Set(source ? [] : data?.tasks.map((task) => task.taskGroupNoteLevelID));
      const groups = taskGroupsIn(noteContent).filter((group) => !known.has(group));
      if (sourceNoteID && groups.length) result.ops.push(copyTasks(sourceNoteID, noteID, groups));
      return result;
    },
  });
