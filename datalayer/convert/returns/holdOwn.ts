import type { Trace } from '../../../core/trace';
import type { TSyncState } from '../../../protocol/service';
import type { GraphTransaction } from '../../contracts/graph';
import { holdDeletions } from './deletions';
import { holdGuestsNotes } from './heldAlone';
import { holdShortcuts } from './shortcuts';

/**
 * Marks what the service has lost of the user's own account, apart from nodes with a newer version here: changes as a guest,
 * deletions and shortcuts. `common` is the last change that the service still has, and `known` the last one that was
 * fetched.
 */
export async function holdOwn(
  trc: Trace,
  tx: GraphTransaction,
  remote: TSyncState,
  common: number,
  known: number,
): Promise<void> {
  await holdGuestsNotes(trc, tx, remote);
  await holdDeletions(trc, tx, common);
  await holdShortcuts(trc, tx, common, known);
}
