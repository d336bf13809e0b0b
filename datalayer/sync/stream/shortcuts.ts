/**
 * Converts shortcuts. They come as one list in the user's preferences; in the graph each is a node with its own sort
 * key.
 */

import { isRecord } from '../../../core/immutable';
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import { CoreEntityTypes, PREFERENCE_SHORTCUTS_KEY } from '../../contracts/constants';
import type { EdgeEntry, NodeRecord } from '../../contracts/graph';
import { indexed, reconcileIncomingShortcuts } from '../../convert/shortcut';
import { createInitialNode, mergeNodesAndEdges } from './records';
import type { DocumentConverter, EntityInstance } from './types';

const logger = createLogger('vellora:stream');
const { Shortcut } = CoreEntityTypes;
/**
 * Takes exactly two strings, the target's type and id: '["Tag","t"]' passes once parsed,
 * '["Trash"]' is too short.
 */
const isTarget = (value: unknown): value is [type: string, id: string] =>
  Array.isArray(value) && value.length === 2 && value.every((part) => typeof part === 'string');

/**
 * Makes the node and the edge that leads from the target to it. The node's id holds the target's
 * id but not its type. Throws when the instance has no version.
 */
function shortcutTo(instance: EntityInstance, [type, id]: [string, string]): [NodeRecord, EdgeEntry] {
  const initial = createInitialNode(instance);
  if (!initial) {
    logger.error('Missing initial values');
    throw new Error('Missing initial values for Shortcut');
  }
  // The fields after the spread replace the initial ones, so the node has version 0 and no sync
  // context whatever the instance's version is.
  const node: NodeRecord = {
    ...initial,
    version: 0,
    syncContexts: [],
    id: `Shortcut:${id}`,
    type: Shortcut,
    label: `Shortcut for ${id}`,
    NodeFields: { sortOrder: '' },
    inputs: { source: {} },
  };
  const source = { srcID: id, srcType: type, srcPort: 'shortcut' };
  return [node, { ...source, dstID: node.id, dstType: Shortcut, dstPort: 'source' }];
}

export const getShortcutNodesAndEdges: DocumentConverter = async (trc, instance, { tx }) => {
  const preferences = instance.preferences as Record<string, readonly string[]> | null | undefined;
  const incoming = new Map<string, [NodeRecord, EdgeEntry]>();
  for (const value of preferences?.[PREFERENCE_SHORTCUTS_KEY] ?? []) {
    const entry = safeParse(value);
    // An object with `updated`, such as '{"updated":5}', is passed over without the warning that
    // other entries without a target get.
    if (isRecord(entry) && 'updated' in entry) continue;
    if (!isTarget(entry)) {
      logger.warn('Unknown data type for shortcut entry', entry);
      continue;
    }
    try {
      // A Map keeps a key's first position when its value is replaced, so the key is deleted
      // before it is set: targets t, n, t end up in the order n, t.
      const made = shortcutTo(instance, entry);
      // The later of two entries for one target counts.
      incoming.delete(made[0].id);
      incoming.set(made[0].id, made);
    } catch {
      logger.error('Unable to create shortcut for entry', entry);
    }
  }
  const keyOf = ({ NodeFields }: NodeRecord) => String(NodeFields.sortOrder ?? '');
  // Sorted by plain string comparison, not by locale, with a missing key counted as the empty
  // string.
  const local = (await tx.getGraphNodesByType(trc, null, Shortcut)).sort((a, b) =>
    keyOf(a) < keyOf(b) ? -1 : keyOf(a) > keyOf(b) ? 1 : 0,
  );
  const changes = mergeNodesAndEdges({}, {});
  const made = [...incoming.values()];
  await reconcileIncomingShortcuts(indexed(made.map(([node]) => node)), indexed(local), async (id, node) => {
    if (node) changes.nodes.nodesToUpsert.push(node);
    else changes.nodes.nodesToDelete.push({ id, type: Shortcut });
  });
  // The edge of each accepted entry is listed, even where the reconciliation reports no change to
  // its node.
  changes.edges.edgesToCreate.push(...made.map(([, edge]) => edge));
  return changes;
};
