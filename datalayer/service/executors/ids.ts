/** Makes ids for nodes that are created on the device. The service derives the same ids from the seeds that it gets. */
import { uuid } from '../../../core/ids';
import { serviceGuid } from '../../../protocol/ids';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRef } from '../../contracts/graph';
import type { IdSource } from '../../engine/mutations/context';

const prefixes: Readonly<Record<string, string>> = { Message: 'Message:' };

/** Returns a new [seed, node id] with every call. */
export function generateID(ownerUserID: number, serviceType: string): [seed: string, id: string] {
  const seed = uuid();
  return [seed, (prefixes[serviceType] ?? '') + serviceGuid(seed, ownerUserID, serviceType)];
}

/** For nodes whose ids aren't random: a stack's comes from its name, a shortcut's from its target. */
export function generateCustomID(
  type: string,
  fields: Readonly<Record<string, unknown>>,
  source?: NodeRef,
): string | null {
  if (type === CoreEntityTypes.Stack && typeof fields.label === 'string' && fields.label)
    return `Stack:${fields.label}`;
  if (type === CoreEntityTypes.Shortcut && source) return `Shortcut:${source.id}`;
  return null;
}

export const idSource: IdSource = { generateID, generateCustomID };
