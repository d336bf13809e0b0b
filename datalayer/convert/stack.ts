/*
 * Keeps stacks as nodes of the local graph, with ids made from the prefix and the stack's name.
 * Creating a stack writes a node under the personal user context and ignores the sync context it
 * is given. Deleting and edge changes succeed without any work here, while an update throws.
 */
import { InvalidOperationError } from '../../core/errors';
import { type Trace, traceAsync } from '../../core/trace';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { NodeRecord, NodeRef } from '../contracts/graph';
import { nodeFromService } from './shared';
import type { ConverterParams, NodeConverter } from './types';

const PREFIX = 'Stack:';
export const stackRef = (name: string): NodeRef => ({ id: PREFIX + name, type: CoreEntityTypes.Stack });

async function createOnService(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  _syncContext: string,
  { id, type, label }: NodeRecord,
): Promise<boolean> {
  // Starts with empty ports for notebooks and the shortcut; the name arrives as the label.
  const node = nodeFromService({ id, type }, { label }, {}, { notebooks: {}, shortcut: {} });
  await graphTransaction.replaceNodeAndEdges(trc, PERSONAL_USER_CONTEXT, node);
  return true;
}

/** Does nothing on the service, which knows a stack only as a field of its notebooks. */
export const StackConverter = {
  nodeType: CoreEntityTypes.Stack,
  convertGuidFromService: (guid: string) => PREFIX + guid,
  // Expects the prefix to be there, since it cuts by length alone: 'Stack:Work' gives 'Work'.
  convertGuidToService: (id: string) => id.slice(PREFIX.length),
  convertFromService: async () => false,
  createOnService: traceAsync(CoreEntityTypes.Stack, createOnService),
  deleteFromService: traceAsync(CoreEntityTypes.Stack, async () => true),
  updateToService: traceAsync(CoreEntityTypes.Stack, async (): Promise<boolean> => {
    throw new InvalidOperationError('Stacks are immutable');
  }),
  applyEdgeChangesToService: async () => true,
} satisfies NodeConverter;
