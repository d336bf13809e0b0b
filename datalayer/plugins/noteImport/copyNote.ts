/** Copies and moves notes. Between accounts, a move is a copy followed by the deletion of the original. */
import { NotFoundError } from '../../../core/errors';
import { withoutNulls } from '../../../core/immutable';
import { createLogger } from '../../../core/logger';
import { md5 } from '../../../core/md5';
import { firstStashEntry } from '../../../core/stash';
import { heirSeed } from '../../../protocol/ids';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { storeOf, validateDB } from '../../engine/surface/requestContext';
import { always, operation, schemaToGraphQLType } from '../../engine/surface/types';
import { standInFor } from '../../model/heir';
import { notesShown } from '../draftJournal';
import { findTarget, metadataOf, newNoteID, type Target } from './containers';
import { attributesOf, getInfoFromNote } from './material';
import type { TasksOfNotes } from './tasks';

const logger = createLogger('vellora:noteImport');

/**
 * The original note and the context it was found in, which noteMove compares with the target's.
 */
interface Source {
  note: NodeRecord;
  syncContext: string;
}
async function findSource(context: ResolverContext, id: string): Promise<Source> {
  const ref = { id, type: CoreEntityTypes.Note };
  const { node, syncContext } = await validateDB(context).getNodeWithContext(context, ref);
  if (!node) throw new NotFoundError(id, 'Source note not found');
  // Called for its check alone: it throws if the context of the source has no metadata, before
  // anything is copied.
  await metadataOf(context, syncContext ?? '');
  return { note: node, syncContext: syncContext! };
}

/**
 * Gathers the material of the note and hands it to one run of noteImportInternal, which also gets
 * the orders for the original. The result is the id of the new note.
 */
async function copy(
  context: ResolverContext,
  tasks: TasksOfNotes,
  { note, syncContext }: Source,
  target: Target,
  { label, isMove = false }: { label?: string | null; isMove?: boolean },
): Promise<{ success: true; result: string; lacksFile: boolean }> {
  const { trc } = context;
  const store = storeOf(context);
  // If the user loses access to the old note before all changes of it were sent, the others find the new one by this id.
  const heir = isMove && (await standInFor(await notesShown(trc, store), note.id, { ownTitle: '' }));
  const noteSeed = heir === null ? heirSeed(note.id) : undefined;
  const noteGenID = newNoteID(target, noteSeed);
  // The new id must be known by now, because the material is prepared for the note that will have
  // it.
  const info = await getInfoFromNote(context, tasks, {
    ...{ note, syncContext, target, isMove },
    newNoteID: noteGenID[1],
  });
  const { isUntitled, Attributes } = note.NodeFields as {
    isUntitled: boolean;
    Attributes: { Reminder?: Record<string, unknown> };
  };
  // A note without a reminder gives three undefined values here, which are dropped when the
  // arguments are put together.
  const { reminderTime, reminderDoneTime, reminderOrder } = Attributes.Reminder ?? {};
  const { results } = await validateDB(context).runMutator(context.trc, 'noteImportInternal', {
    ...attributesOf(note),
    ...withoutNulls({ reminderTime, reminderDoneTime, reminderOrder }),
    noteGenID,
    noteSeed,
    noteContent: info.noteContent,
    untitledNoteLabel: note.label,
    attachments: JSON.stringify(info.attachmentDatas),
    ...(info.tasksData && { tasksData: JSON.stringify(info.tasksData) }),
    tags: info.tags,
    newTagLabels: info.tagLabelsToCreate,
    container: target.container,
    label: label ?? (isUntitled ? null : note.label),
    // The service has the note's application data, and copies it there.
    sourceNoteID: note.id,
    seen: { [note.id]: md5(info.noteContent) },
    ...(isMove && (info.isPartial ? { notesToTrash: [note.id] } : { deleteSourceNote: true })),
  });
  return { success: true, result: results.result as string, lacksFile: info.lacksFile };
}

const NoteCopyResult = schemaToGraphQLType(
  { result: 'string', success: 'boolean', lacksFile: 'boolean' },
  'NoteCopyResult',
  false,
);

/** The place of the note's shortcut among the others; null if it has none. */
async function shortcutWeightOf(context: ResolverContext, { note }: Source): Promise<string | null> {
  // Just the first shortcut of the note counts, and its id is what leads to the node with the
  // order.
  const id = firstStashEntry(note.outputs.shortcut)?.dstID;
  const ref = id && { id, type: CoreEntityTypes.Shortcut };
  const shortcut = ref ? await validateDB(context).getNode(context, ref) : null;
  // A shortcut without a sortOrder still gives a string, so the test against null in noteMove
  // doesn't mistake it for no shortcut.
  return shortcut ? String(shortcut.NodeFields.sortOrder ?? '') : null;
}
/**
 * Makes a new shortcut at the old place. A failure is logged and not thrown, or the caller would
 * take a finished move for a failed one.
 */
async function keepShortcut(context: ResolverContext, note: string, weight: string): Promise<void> {
  try {
    await validateDB(context).runMutator(context.trc, 'shortcutCreate', { source: note, weight });
  } catch (error) {
    // The note itself was moved all the same.
    logger.warn(`The moved note ${note} is no shortcut any more`, error);
  }
}

export const noteCopyMutations = (tasks: TasksOfNotes): Record<'noteCopy' | 'noteMove', ResolverEntry> => ({
  noteCopy: {
    ...always,
    ...operation(NoteCopyResult, { note: 'ID', container: 'ID', label: 'string?' }, async (args, context) => {
      // Source and target are both looked up before the copy starts, so a wrong id of either fails
      // with nothing written.
      const source = await findSource(context, args.note);
      const target = await findTarget(context, args.container);
      // From args, copy takes the label; isMove isn't among the arguments and stays false, so the
      // original is left alone.
      return copy(context, tasks, source, target, args);
    }),
  },
  noteMove: {
    ...always,
    ...operation(NoteCopyResult, { note: 'ID', targetContainer: 'ID' }, async (args, context) => {
      const { note, targetContainer } = args;
      const source = await findSource(context, note);
      const target = await findTarget(context, targetContainer);
      // Different contexts mean different accounts, where the note gets a new id. Within one
      // account it keeps its id and just changes its container.
      if (source.syncContext !== target.syncContext) {
        // Read it first: the shortcut is deleted with the old note.
        const weight = await shortcutWeightOf(context, source);
        const moved = await copy(context, tasks, source, target, { isMove: true });
        // This has to wait for the copy, as the shortcut needs the new note's id.
        if (weight !== null) await keepShortcut(context, moved.result, weight);
        return moved;
      }
      // The content isn't copied here, so the result is the id that came in and no file can be
      // lacking.
      await validateDB(context).runMutator(context.trc, 'noteMoveInternal', { note, targetContainer });
      return { success: true, result: note, lacksFile: false };
    }),
  },
});
