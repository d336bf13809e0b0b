/**
 * Deletes again what was deleted for good after the backup to which the service was put back. Notes only go to the trash:
 * somebody may have asked for the backup because of them.
 */
import { toError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { GraphTransaction, NodeRecord } from '../../contracts/graph';
import { HELD_ALONE } from '../../engine/graph/layout';
import { connect } from '../contexts';
import { NotebookConverter } from '../notebook';
import { convertFromService } from '../noteFromService';
import { SavedSearchConverter } from '../savedSearch';
import { isRefusal } from '../shared';
import { TagConverter } from '../tag';
import type { ConverterParams } from '../types';
import { type HeldDeletion, rememberDeletion } from './deletions';
import { allHeld, holdAlone, placeOf, settleFirst } from './heldAlone';

const { Note, Notebook, SavedSearch, Tag } = CoreEntityTypes;
/** How many notes are fetched at once. */
const PAGE = 250;

/** Whether this device still has to send changes that may take notes out of a notebook. */
async function isMoreOnItsWay(trc: Trace, tx: GraphTransaction): Promise<boolean> {
  const held = await allHeld<HeldDeletion>(trc, tx);
  const { Shortcut } = CoreEntityTypes;
  return [...held.values()].some(
    (each) => each === true || (each.isDeleted ? each.type === Note : each.type !== Shortcut),
  );
}

export async function deleteAgain(
  trc: Trace,
  params: ConverterParams,
  id: string,
  { type, version }: HeldDeletion,
): Promise<void> {
  const tx = params.graphTransaction;
  const settle = () => tx.deleteCustomSyncState(trc, HELD_ALONE, id);
  // Another device has changed it since, or has settled this first.
  const isBack = (await tx.getNode(trc, null, { id, type })) !== null;
  if (isBack && type !== Notebook) return settle();
  const context = PERSONAL_USER_CONTEXT;
  const settleSent = async () => {
    await settle();
    // Remember it once more: the service may lose this deletion, too, before the next visit.
    await rememberDeletion(trc, tx, context, { id, type });
  };
  try {
    if (type === Notebook) {
      const { noteStore, token } = await connect(trc, params, context);
      const within = { notebookGuid: id };
      const spec = { includeUpdateSequenceNum: true };
      const { notes, totalNotes } = await noteStore.findNotesMetadata(trc, token, within, 0, PAGE, spec);
      for (const { guid, updateSequenceNum } of notes ?? []) {
        const note = await tx.getNode(trc, null, { id: guid!, type: Note });
        // Deleting the notebook had moved this note out of it, which synchronization hadn't told yet.
        if (note && placeOf(note).container !== id && (updateSequenceNum ?? 0) <= version)
          await holdAlone(trc, tx, context, note, version);
        // Otherwise the note would go to the trash with the notebook.
        await settleFirst(trc, tx, guid!);
      }
      if (isBack) return settle();
      // The next visit looks again.
      if (totalNotes && (await isMoreOnItsWay(trc, tx))) return;
      await settleSent();
      const show = async () => {
        const present = await noteStore.getNotebook(trc, token, id);
        await NotebookConverter.convertFromService(trc, params, context, present);
      };
      if (totalNotes) await show();
      else
        await NotebookConverter.deleteFromService(trc, params, context, [id]).catch((error) =>
          // It may be the default notebook at the service.
          isRefusal(toError(error)) ? show() : Promise.reject(error),
        );
      return;
    }
    await settleSent();
    if (type === SavedSearch) await SavedSearchConverter.deleteFromService(trc, params, context, [id]);
    else if (type === Tag) {
      const notes = await tx.getGraphNodesByType(trc, null, Note);
      const hasIt = ({ outputs }: NodeRecord) =>
        Object.values(outputs.tags ?? {}).some(({ dstID }) => dstID === id);
      // Another device has added the tag to a note since.
      if (notes.some(hasIt)) {
        const { noteStore, token } = await connect(trc, params, context);
        await noteStore.updateTag(trc, token, { guid: id });
      } else await TagConverter.deleteFromService(trc, params, context, [id]);
    } else {
      const { noteStore, token } = await connect(trc, params, context);
      const find = () => noteStore.getNoteWithResultSpec(trc, token, id, { includeSharedNotes: true });
      const { title, active, updateSequenceNum } = await find();
      if (active && (updateSequenceNum ?? 0) <= version)
        await noteStore.updateNote(trc, token, { guid: id, title: title!, active: false });
      await convertFromService(trc, params, context, await find());
    }
  } catch (error) {
    if (!isRefusal(toError(error))) throw error;
    // The service doesn't have it, or it belongs to others.
    await settle();
  }
}
