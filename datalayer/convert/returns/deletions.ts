/** Remembers what was deleted for good, for as long as the service may be put back to a backup that still has it. */
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { GraphTransaction, NodeRecord, NodeRef } from '../../contracts/graph';
import { DELETED, HELD_ALONE, OLDEST_BACKUP_MS } from '../../engine/graph/layout';
import { allHeld, type HeldPlace, keepLost } from './heldAlone';

const { Note, Notebook, SavedSearch, Tag } = CoreEntityTypes;

interface Deletion {
  type: string;
  /** The number of the account's last change at that time. */
  count: number;
  time: number;
}
/** `version` is the newest one that the service can have, unless somebody has changed the thing since. */
export interface HeldDeletion extends HeldPlace {
  isDeleted: true;
}

/** Without a count, the number of the deletion isn't known until the next visit to the service. */
export async function rememberDeletion(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  { id, type }: NodeRef,
  count = Number.MAX_SAFE_INTEGER,
): Promise<void> {
  if (
    syncContext !== PERSONAL_USER_CONTEXT ||
    ![Note, Notebook, SavedSearch, Tag].some((each) => each === type)
  )
    return;
  await tx.replaceCustomSyncState(trc, DELETED, id, { type, count, time: Date.now() } satisfies Deletion);
}
/** `common` is the last change of the account that the service still has. */
export async function holdDeletions(trc: Trace, tx: GraphTransaction, common: number): Promise<void> {
  // The service may have been put back before, to a backup that had more.
  for (const [id, held] of await allHeld<HeldDeletion>(trc, tx))
    if (held !== true && held.isDeleted && held.version! > common)
      await tx.replaceCustomSyncState(trc, HELD_ALONE, id, { ...held, version: common });
  const ids = await tx.getCustomSyncStateKeys(trc, null, DELETED);
  const known = await tx.batchGetCustomSyncState<Deletion>(trc, null, DELETED, ids);
  for (const [id, { type, count, time }] of known) {
    const isLost = count > common;
    // It may only have moved to another account.
    if (isLost && !(await tx.getNode(trc, null, { id, type })))
      await tx.replaceCustomSyncState(trc, HELD_ALONE, id, {
        ...{ type, version: common, isDeleted: true },
      } satisfies HeldDeletion);
    if (isLost || time < Date.now() - OLDEST_BACKUP_MS) await tx.deleteCustomSyncState(trc, DELETED, id);
  }
}

/** Whether the newest state is to be sent again, instead of being deleted. */
export async function isKeptAlone(trc: Trace, tx: GraphTransaction, id: string): Promise<boolean> {
  const held = await tx.getCustomSyncState<Partial<HeldDeletion> | true>(trc, null, HELD_ALONE, id);
  return held !== null && (held === true || !held.isDeleted);
}
/**
 * Deletes something because the service says that others have deleted it for good. `count` is the number of the account's
 * last change at that time. `node` is null if this device doesn't have it.
 */
export async function takeDeletion(
  trc: Trace,
  tx: GraphTransaction,
  syncContext: string,
  ref: NodeRef,
  node: NodeRecord | null,
  count: number,
): Promise<void> {
  if (node?.type === Note) await keepLost(trc, tx, node);
  if (node) await tx.deleteNode(trc, syncContext, ref);
  // A note whose text goes on in another one wasn't meant to be deleted.
  if (ref.type !== Note || !(await isKeptAlone(trc, tx, ref.id)))
    await rememberDeletion(trc, tx, syncContext, ref, count);
}
