/** Ids of what the device makes. The service derives the same one from the seed that the creation carries. */
import { uuid } from '../../../core/ids';
import { serviceGuid } from '../../../protocol/ids';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRef } from '../../contracts/graph';
import type { IdSource } from '../../engine/mutations/context';

const prefixes: Readonly<Record<string, string>> = { Message: 'Message:' };

/** [seed, node id], new with every call. */
export function generateID(ownerUserID: number, serviceType: string): [seed: string, id: string] {
  const seed = uuid();
  return [seed, (prefixes[serviceType] ?? '') + serviceGuid(seed, ownerUserID, serviceType)];
}

/** For nodes whose identity comes from elsewhere: a stack's from its name, a shortcut's from what it leads to. */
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
