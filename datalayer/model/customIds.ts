import type { NodeRef } from '../engine/types';
import { CoreEntityTypes } from './constants';

/** The ids of nodes that the service knows by what they are: a stack is its name, a shortcut its target. */
export function customID(type: string, params: Record<string, unknown>, target?: NodeRef): string | null {
  if (type === CoreEntityTypes.Stack && typeof params.label === 'string') return `Stack:${params.label}`;
  if (type === CoreEntityTypes.Shortcut && target) return `Shortcut:${target.id}`;
  return null;
}
