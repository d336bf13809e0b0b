/*
 * Checks a node's filled-in fields against the schema of its type and replaces the misfits by
 * their type's default. The given node is never changed: it comes back itself if nothing is odd,
 * else as a copy.
 */
import { defaultForType, type FieldType, misfit, parseFieldType } from '../../../core/fieldTypes';
import { createLogger } from '../../../core/logger';
import { LAST_TIME } from '../../../core/time';
import type { NodeRecord, NodeTypeDef } from '../../contracts/graph';

const logger = createLogger('vellora:stream');
/**
 * Only scalar types are judged. The negated comparison also catches NaN, which `Math.abs(value) >
 * LAST_TIME` would let through.
 */
const isOdd = (type: FieldType, name: string, value: unknown): boolean =>
  parseFieldType(type).kind === 'scalar' &&
  (misfit(type, name, value) !== null || (typeof value === 'number' && !(Math.abs(value) <= LAST_TIME)));

/** Empties fields whose values don't fit their types: a faulty program of one person mustn't break the lists of others. */
export function mended(node: NodeRecord, def: NodeTypeDef | undefined): NodeRecord {
  // Null and undefined count as empty, not odd. Without a definition nothing is checked.
  const odd = Object.entries(def?.schema ?? {}).filter(([name, type]) => {
    const value = node.NodeFields[name];
    return value !== null && value !== undefined && isOdd(type, name, value);
  });
  if (!odd.length) return node;
  logger.warn(`Emptied odd fields of ${node.type} ${node.id}: ${odd.map(([name]) => name).join(', ')}`);
  const empty = Object.fromEntries(odd.map(([name, type]) => [name, defaultForType(type)]));
  return { ...node, NodeFields: { ...node.NodeFields, ...empty } };
}
