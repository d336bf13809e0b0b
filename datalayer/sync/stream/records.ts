/** Used by all document converters, including those of tasks and boards. */
import { NullUserID } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { VANTLE_CONTEXT } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import type { EntityInstance, NodesAndEdges } from './types';

const logger = createLogger('vellora:stream');

/** Null for an instance without a version. */
export function createInitialNode({
  ref,
  version,
  label,
  ownerId,
}: EntityInstance): Omit<NodeRecord, 'type'> | null {
  // The loose comparison catches undefined and null alike, but lets version 0 through as a valid
  // version.
  if (version == null) {
    logger.error('Missing initial values', ref);
    return null;
  }
  // Because of `||`, an empty label becomes 'Untitled' and an owner of 0 becomes NullUserID. The
  // type is left out, so a converter has to add it before the result is a complete NodeRecord.
  return {
    id: ref.id,
    version,
    label: label || 'Untitled',
    localChangeTimestamp: 0,
    NodeFields: {},
    syncContexts: [VANTLE_CONTEXT],
    inputs: {},
    outputs: {},
    owner: ownerId || NullUserID,
  };
}

/** Empty ports, for a node's `inputs` or `outputs`. */
export const ports = (...names: string[]) => Object.fromEntries(names.map((name) => [name, {}]));

/** Answers one node without edges. */
export const upsert = (node: NodeRecord) => ({ nodes: { nodesToUpsert: [node], nodesToDelete: [] } });
/**
 * Joins the lists with those of `first` before those of `second`. Duplicates stay, and a deletion
 * isn't weighed against an upsert of the same node. A missing part becomes an empty list. The
 * lists are new, so a caller may push to them, as the shortcut converter does after merging two
 * empty objects.
 */
export function mergeNodesAndEdges(first: NodesAndEdges, second: NodesAndEdges): Required<NodesAndEdges> {
  const all = [first, second];
  return {
    nodes: {
      nodesToUpsert: all.flatMap(({ nodes }) => nodes?.nodesToUpsert ?? []),
      nodesToDelete: all.flatMap(({ nodes }) => nodes?.nodesToDelete ?? []),
    },
    edges: {
      edgesToCreate: all.flatMap(({ edges }) => edges?.edgesToCreate ?? []),
      edgesToDelete: all.flatMap(({ edges }) => edges?.edgesToDelete ?? []),
    },
  };
}

export interface StreamedBlob {
  hash: string;
  size: number;
  path: string;
}
export const toBlobV2Fields = ({ hash, size, path }: StreamedBlob) => ({
  localChangeTimestamp: 0,
  url: null,
  hash,
  size,
  path,
});
export const toBlobV2WithContentFields = (blob: StreamedBlob & { content: string }) => ({
  ...toBlobV2Fields(blob),
  content: blob.content,
});
