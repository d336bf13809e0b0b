/** The list of shortcuts, which is sent as a whole. It is held alone and settled like a notebook. */
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes } from '../../contracts/constants';
import type { GraphTransaction, NodeRef } from '../../contracts/graph';
import { HELD_ALONE } from '../../engine/graph/layout';
import type { ConverterParams } from '../types';
import { type HeldPlace, isHeldAlone, lostAfter, settleFirst } from './heldAlone';

/** The key of the whole list in `HELD_ALONE`. */
const LIST = 'Shortcuts';
/** The version of the list after it was sent, until synchronization brings it. */
const JUST_SENT = ['shortcuts', 'justSent'] as const;
/** `common` is the last change that the service still has, and `known` the last one that was fetched, unless that is lost anyway. */
export async function holdShortcuts(
  trc: Trace,
  tx: GraphTransaction,
  common: number,
  known = Number.POSITIVE_INFINITY,
): Promise<void> {
  if (common >= Math.max(known, (await tx.getSyncState<number>(trc, null, JUST_SENT)) ?? 0)) return;
  const held: HeldPlace = { type: CoreEntityTypes.Shortcut, version: Math.min(common, known) };
  await tx.replaceCustomSyncState(trc, HELD_ALONE, LIST, held);
}
/** The record of the list if it is held, with the last version that the service is known to have. */
export const heldShortcuts = (trc: Trace, tx: GraphTransaction): Promise<HeldPlace | null> =>
  tx.getCustomSyncState<HeldPlace>(trc, null, HELD_ALONE, LIST);
/** Call it when the service has the same list as this device. */
export const settleShortcuts = (trc: Trace, tx: GraphTransaction): Promise<void> =>
  tx.deleteCustomSyncState(trc, HELD_ALONE, LIST);
/** Call it with the list's version after sending it, and with null once synchronization has brought it. */
export const rememberShortcutsSent = (
  trc: Trace,
  tx: GraphTransaction,
  version: number | null,
): Promise<void> => tx.replaceSyncState(trc, JUST_SENT, version);

/** Call it before the list is changed at the service. `targetsOf` finds the nodes to which the shortcuts lead. */
export async function settleShortcutsFirst(
  trc: Trace,
  params: ConverterParams,
  targetsOf: () => Promise<readonly NodeRef[]>,
): Promise<void> {
  const tx = params.graphTransaction;
  const common = await lostAfter(trc, params);
  if (common !== null) await holdShortcuts(trc, tx, common);
  if (!(await isHeldAlone(trc, tx, LIST))) return;
  // First send what the shortcuts lead to, since that may get new ids. Deleted things are settled after the list.
  for (const ref of await targetsOf())
    if (await tx.getNode(trc, null, ref)) await settleFirst(trc, tx, ref.id);
}
