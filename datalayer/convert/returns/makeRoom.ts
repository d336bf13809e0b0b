/**
 * After a return to a backup, a name may still be taken at the service by something that was renamed or deleted since. That
 * gets another name for now, so that the one that is called so now can be sent.
 */
import { toError } from '../../../core/errors';
import { logger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { GraphTransaction } from '../../contracts/graph';
import { HELD_ALONE } from '../../engine/graph/layout';
import { connectAsUser } from '../contexts';
import { chunksAfter, isRefusal, renamed } from '../shared';
import type { ConverterParams } from '../types';
import { holdDeletions } from './deletions';
import { type HeldPlace, holdIfLost, lostAfter, settleFirst } from './heldAlone';

const { Notebook, SavedSearch, Tag } = CoreEntityTypes;
const LISTS = {
  [Notebook]: ['notebooks', 'includeNotebooks'],
  [SavedSearch]: ['searches', 'includeSearches'],
  [Tag]: ['tags', 'includeTags'],
} as const;

/**
 * Call it when the service says that a name is taken. Throws the change that has to free it first, or returns if there is
 * none.
 */
export async function makeRoom(
  trc: Trace,
  params: ConverterParams,
  type: string,
  name: string,
): Promise<void> {
  const tx = params.graphTransaction;
  const { noteStore, token } = connectAsUser(params);
  const common = await lostAfter(trc, params);
  if (common !== null) await holdDeletions(trc, tx, common);
  else if (!(await tx.getCustomSyncStateKeys(trc, null, HELD_ALONE)).length) return;
  const [list, include] = LISTS[type as keyof typeof LISTS];
  for await (const chunk of chunksAfter(trc, { noteStore, token }, 0, { [include]: true })) {
    const holder = chunk[list]?.find((one) => one.name?.toLowerCase() === name.toLowerCase());
    if (!holder?.guid) continue;
    const { guid, updateSequenceNum } = holder;
    if (common !== null) await holdIfLost(trc, tx, PERSONAL_USER_CONTEXT, { id: guid, type }, null, common);
    const held = await tx.getCustomSyncState<HeldPlace>(trc, null, HELD_ALONE, guid);
    // Others have chosen that name since, or it couldn't be changed.
    if (!held || held.nameMeanwhile || (updateSequenceNum ?? 0) > held.version) return;
    const nameMeanwhile = renamed({ id: guid, label: name });
    await tx.replaceCustomSyncState(trc, HELD_ALONE, guid, { ...held, nameMeanwhile });
    return settleFirst(trc, tx, guid);
  }
}

/** Renames something at the service for now. Its own newest state is still to be sent. */
export async function stepAside(
  trc: Trace,
  params: ConverterParams,
  guid: string,
  held: HeldPlace,
): Promise<void> {
  const { noteStore, token } = connectAsUser(params);
  const name = held.nameMeanwhile!;
  try {
    if (held.type === Notebook) await noteStore.renameNotebook(trc, token, guid, name);
    else if (held.type === Tag) await noteStore.updateTag(trc, token, { guid, name });
    else await noteStore.updateSearch(trc, token, { guid, name });
  } catch (error) {
    if (!isRefusal(toError(error))) throw error;
    logger.warn(`The ${held.type} ${guid} keeps its name`, toError(error));
  }
  await params.graphTransaction.replaceCustomSyncState(trc, HELD_ALONE, guid, { ...held, isAside: true });
}

/** Whether the only news about something is the name that it has for now. */
export async function isOnlyAside(
  trc: Trace,
  tx: GraphTransaction,
  { guid, name }: { guid?: string | null; name?: string | null },
): Promise<boolean> {
  if (!guid || !name) return false;
  const held = await tx.getCustomSyncState<Partial<HeldPlace> | true>(trc, null, HELD_ALONE, guid);
  if (!held || held === true || held.nameMeanwhile !== name) return false;
  const known = await tx.getNode(trc, null, { id: guid, type: held.type! });
  // Otherwise others have changed it since, and may have chosen that name.
  return !known || known.version === held.version;
}
