/**
 * Sends a notebook, tag or saved search again that was made or changed after the backup to which the service was put back.
 */
import { ServiceError, toError } from '../../../core/errors';
import { logger } from '../../../core/logger';
import { firstStashEntry } from '../../../core/stash';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes } from '../../contracts/constants';
import { HELD_ALONE } from '../../engine/graph/layout';
import { placeAfter } from '../../model/containers';
import { connectForNode } from '../contexts';
import { NotebookConverter, updateNotebook } from '../notebook';
import { SavedSearchConverter } from '../savedSearch';
import { isNameTaken, isRefusal, missingOnService, renamed } from '../shared';
import { moveShortcut } from '../shortcut';
import { StackConverter } from '../stack';
import { TagConverter } from '../tag';
import type { ConverterParams, NodeConverter } from '../types';
import { commonWith, type HeldPlace, settleFirst } from './heldAlone';
import { makeRoom } from './makeRoom';

const { Notebook, SavedSearch, Tag } = CoreEntityTypes;
const CONVERTERS: Readonly<Record<string, NodeConverter>> = {
  [Notebook]: NotebookConverter,
  [SavedSearch]: SavedSearchConverter,
  [Tag]: TagConverter,
};

export async function sendPlaceAgain(
  trc: Trace,
  params: ConverterParams,
  id: string,
  { type, version }: HeldPlace,
): Promise<void> {
  const tx = params.graphTransaction;
  const place = await tx.getNode(trc, null, { id, type });
  const above = firstStashEntry(place?.inputs.parent)?.srcID;
  const settle = () => tx.deleteCustomSyncState(trc, HELD_ALONE, id);
  // Others have changed it since.
  if (place?.version !== version) return settle();
  if (above) await settleFirst(trc, tx, above);
  const connection = await connectForNode(trc, params, place);
  const { noteStore, token, auth, syncContext } = connection;
  const stack = firstStashEntry(place.inputs.stack)?.srcID;
  const ask = async (guid: string, name: string): Promise<number | null | undefined> => {
    const named = { guid, name };
    if (type === Tag)
      return noteStore.updateTag(trc, token, { ...named, parentGuid: above ?? '' }).catch((error) =>
        // Others have moved that tag into this one since.
        isCircle(error) ? noteStore.updateTag(trc, token, named) : Promise.reject(error),
      );
    if (type === SavedSearch)
      return noteStore.updateSearch(trc, token, { ...named, query: place.NodeFields.query as string });
    const notebook = await updateNotebook(trc, connection, {
      ...named,
      stack: stack ? StackConverter.convertGuidToService(stack) : null,
      ...(firstStashEntry(place.inputs.userForDefaultNotebook) && { defaultNotebook: true }),
    });
    return notebook.updateSequenceNum;
  };
  const sendAs = async (guid: string, name: string): Promise<void> => {
    const newest = (await ask(guid, name)) ?? 0;
    const { runs } = await noteStore.getSyncState(trc, token);
    // The service may lose this, too, before the next visit. Before synchronization has noticed the return, the new version
    // would count as lost.
    if (newest <= (await commonWith(trc, tx, syncContext, runs)))
      await tx.updateNode(trc, syncContext, { id: guid, type }, { version: newest });
  };
  /** Creates a new one, or takes one of the same name, and moves everything into it. */
  const beginAgain = async (label: string): Promise<void> => {
    const namesakes = await tx.getGraphNodesByType(trc, null, type);
    const namesake = namesakes.find(
      (other) =>
        other.id !== id &&
        other.label?.toLowerCase() === label.toLowerCase() &&
        // It must be in the same account, or others would see what is moved into it.
        other.syncContexts.includes(syncContext) &&
        !other.NodeFields.isPartialNotebook &&
        // Saved searches with the same name may be different.
        other.NodeFields.query === place.NodeFields.query,
    );
    const [seed, heirID] = placeAfter(place, auth.userID);
    const heir = namesake ?? { ...place, label, id: heirID };
    const make = async () => {
      await CONVERTERS[type]!.createOnService(trc, params, syncContext, heir, seed, {}, {});
      await sendAs(heirID, label);
    };
    if (!namesake && !(await isKnown(heirID, make()))) {
      // Another device had brought it back, and then somebody has deleted it for good.
      for (const each of [heir, place]) await tx.deleteNode(trc, syncContext, each);
      return;
    }
    const { children, childrenInTrash } = place.outputs;
    const { refs, refsInTrash } = place.inputs;
    const ports = [children, childrenInTrash, refs, refsInTrash];
    const edges = ports.flatMap((port) => Object.values(port ?? {}));
    const ofHeir = edges.map((edge) => ({ ...edge, [edge.srcID === id ? 'srcID' : 'dstID']: heir.id }));
    await tx.replaceEdges(trc, edges, ofHeir);
    await moveShortcut(trc, tx, place, heir.id);
    await tx.redirectPending(trc, id, heir.id);
    await tx.deleteNode(trc, syncContext, place);
  };
  const send = async (name: string): Promise<void> => {
    if (!(await isKnown(id, sendAs(id, name)))) await beginAgain(name);
  };
  try {
    await send(place.label).catch(async (error) => {
      if (!isNameTaken(error, type)) throw error;
      await makeRoom(trc, params, type, place.label);
      await send(renamed(place));
    });
  } catch (error) {
    if (!isRefusal(toError(error))) throw error;
    logger.warn(`The service doesn't take the ${type} ${id} again`, toError(error));
  }
  await settle();
}
const isCircle = (error: unknown): boolean =>
  error instanceof ServiceError && error.errorKey === 'Tag.parentGuid';
/** Whether the service knows the thing, according to a call about it. Any other failure is thrown. */
async function isKnown(id: string, call: Promise<unknown>): Promise<boolean> {
  try {
    await call;
    return true;
  } catch (error) {
    if (missingOnService(error)?.key === id) return false;
    throw error;
  }
}
