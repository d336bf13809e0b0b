import { isRecord } from '../../core/immutable';
import { firstStashEntry } from '../../core/stash';
import type { NodeRecord } from '../contracts/graph';
import type { ResolverContext } from '../contracts/plugins';
import { validateDB } from '../engine/surface/requestContext';

/** Whether a value is a node record, not just a reference. */
export const isGraphNode = (value: unknown): value is NodeRecord =>
  isRecord(value) &&
  typeof value.id === 'string' &&
  typeof value.type === 'string' &&
  isRecord(value.inputs) &&
  isRecord(value.outputs);

/** An identity shows the data of the user to whom it belongs. */
export async function ProfileDataResolver(
  context: ResolverContext,
  value: unknown,
): Promise<NodeRecord | null> {
  const db = validateDB(context);
  if (!isGraphNode(value)) return null;
  const edge = firstStashEntry(value.inputs.parent);
  const parent = edge && (await db.getNode(context, { id: edge.srcID, type: edge.srcType }));
  return parent ?? value;
}
