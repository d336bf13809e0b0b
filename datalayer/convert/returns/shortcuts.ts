/** The list of shortcuts, which is sent as a whole. It is held alone and settled like a notebook. */
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes } from '../../contracts/constants';
import type { GraphTransaction, NodeRef } from '../../contracts/graph';
import { HELD_ALONE } from '../../engine/graph/layout';
import type { ConverterParams } from '../types';
import { type HeldPlace, isHeldAlone, lostAfter, settleFirst } from './heldAlone';

/** Stands for the whole list among what is newer here than at a service that was put back to a backup. */
const LIST = 'Shortcuts';
/** The version that the list has got by being sent, until synchronization brings it. */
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
/** What is held of the list, with the last version that the service is known to have. */
export const heldShortcuts = (trc: Trace, tx: GraphTransaction): Promise<HeldPlace | null> =>
  tx.getCustomSyncState<HeldPlace>(trc, null, HELD_ALONE, LIST);
/** Call it when the service has the list as it is here. */
export const settleShortcuts = (trc: Trace, tx: GraphTransaction): Promise<void> =>
  tx.deleteCustomSyncState(trc, HELD_ALONE, LIST);
/** Call it with the version that the list has got by being sent, and with null once synchronization has brought it. */
export const rememberShortcutsSent = (
  trc: Trace,
  tx: GraphTransaction,
  version: number | null,
): Promise<void> => tx.replaceSyncState(trc, JUST_SENT, version);

/** Call it before the list is changed at the service. `targetsOf` finds what the shortcuts lead to. */
export async function settleShortcutsFirst(
  trc: Trace,
  params: ConverterParams,
  targetsOf: () => Promise<readonly NodeRef[]>,
): Promise<void> {
  const tx = params.graphTransaction;
  const common = await lostAfter(trc, params);
  if (common !== null) await holdShortcuts(trc, tx, common);
  if (!(await isHeldAlone(trc, tx, LIST))) return;
  // What they lead to may have to go on in something else. What was deleted here waits for the list, and not the other way round.
  for (const ref of await targetsOf())
    if (await tx.getNode(trc, null, ref)) await settleFirst(trc, tx, ref.id);
}
