import { RetryError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import { PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { GraphChangeOp } from '../../contracts/graph';
import { isNameTaken, missingOnService } from '../shared';
import type { ConverterParams } from '../types';
import { settleMissing } from './heldAlone';
import { makeRoom } from './makeRoom';

type NamingOp = Extract<GraphChangeOp, { changeType: 'Node:CREATE' | 'Node:UPDATE' }>;

/**
 * Call it first when the service has refused a change. It may have lost something that the change needs, or the name may be
 * taken by something that was renamed since. `contextOf` finds the sync context of the change.
 */
export async function settleRefused(
  trc: Trace,
  params: ConverterParams,
  error: Error,
  op: GraphChangeOp,
  contextOf: (op: NamingOp) => Promise<string | null>,
): Promise<void> {
  await settleMissing(trc, params, error);
  // Another change may just have created it again with another id.
  if (missingOnService(error) && (await params.isOutdated?.([])))
    throw new RetryError('What it needs has changed meanwhile', 0);
  if (op.changeType !== 'Node:CREATE' && op.changeType !== 'Node:UPDATE') return;
  const { type } = op.changeType === 'Node:CREATE' ? op.node : op.nodeRef;
  const { label } = op.node;
  if (label && isNameTaken(error, type) && (await contextOf(op)) === PERSONAL_USER_CONTEXT)
    await makeRoom(trc, params, type, label);
}
