/**
 * Makes the same key for an instance whether the service names it in an answer or the stream in a document. By these
 * keys a change waits for its outcome.
 */
import type { Trace } from '../../../core/trace';
import type { ChangedInstances } from '../../../protocol/commands';
import { DELETED_VERSION } from '../../../protocol/commands';
import { CoreEntityTypes } from '../../contracts/constants';
import type { EdgeEntry, NodeRef } from '../../contracts/graph';
import { entityTypeAsNodeType, type VantleTypeConverter } from '../../model/vantle';
import type { EntityRef, LinkRef } from './types';

/**
 * Builds text keys from references and works out which of them a change must still wait for. The
 * key functions translate entity types into node types and give null if the graph has no such
 * type. `serviceResultsToMutationDeps` applies them to the service's answer, compares that with
 * the graph and collects what has not arrived yet. The graph is only read here.
 */
const SEPARATOR = ';:;';
type Types = Pick<VantleTypeConverter, 'convertVantleTypeToNodeType'>;

const nodeTypeOf = (di: Types, { type }: EntityRef): string | null => entityTypeAsNodeType(di, type ?? 0);

/**
 * The shared thing comes first: `n` of type 1, shared with `7` of type 0, gives
 * "Membership:1_n:0_7". The link's own type is left out, so links that differ only in it mean the
 * same node.
 */
export const generateMembershipID = ({ src, dst }: LinkRef): string =>
  `Membership:${dst.type}_${dst.id}:${src.type}_${src.id}`;

export function entityRefToDepKey(di: Types, ref: EntityRef): string | null {
  const type = nodeTypeOf(di, ref);
  return type && ['Entity', type, ref.id].join(SEPARATOR);
}
export function associationRefToDepKey(di: Types, { src, dst, type }: LinkRef): string | null {
  const [srcType, dstType] = [nodeTypeOf(di, src), nodeTypeOf(di, dst)];
  if (!srcType || !dstType) return null;
  return ['Association', type ?? 0, srcType, src.id, dstType, dst.id].join(SEPARATOR);
}
export function membershipRefToDepKey(di: Types, { src, dst, type }: LinkRef): string | null {
  const dstType = nodeTypeOf(di, dst);
  // Only the shared end is translated. The recipient's type is an agent type, not an entity type,
  // and stays a number.
  return dstType && ['Membership', type ?? 0, src.type ?? 0, src.id, dstType, dst.id].join(SEPARATOR);
}

interface MutationDependency {
  version: number;
  deletedNode?: NodeRef;
  deletedAssociation?: { src: NodeRef; dst: NodeRef };
}
interface Graph {
  getNode(trc: Trace, ref: NodeRef): Promise<{ version: number } | null>;
  getEdge(trc: Trace, edge: { src: NodeRef; dst: NodeRef }): Promise<EdgeEntry | null>;
}
/** The versions that the graph must still reach until it shows everything that the service has answered. */
export async function serviceResultsToMutationDeps(
  trc: Trace,
  di: Types,
  graph: Graph,
  results: ChangedInstances | null,
): Promise<Map<string, MutationDependency> | null> {
  // Null says that there was no answer to judge, an empty map that nothing is left to wait for.
  if (!results) return null;
  const found = new Map<string, MutationDependency>();
  // If the answer says 7, a node stored at 5 or not at all leads to an entry, one at 7 doesn't. A
  // removal is waited for only while the node is still stored.
  const addNode = async (key: string | null, version: number | undefined, ref: NodeRef) => {
    if (!key || version === undefined) return;
    const node = await graph.getNode(trc, ref);
    if (version >= DELETED_VERSION) {
      if (node) found.set(key, { version, deletedNode: ref });
    } else if (node?.version !== version)
      // A higher one is newer and was noted when it came, or the service counts anew from a backup.
      found.set(key, { version });
  };
  for (const { ref, version } of results.entities ?? []) {
    const entity = ref as unknown as EntityRef;
    await addNode(entityRefToDepKey(di, entity), version, {
      id: entity.id,
      type: nodeTypeOf(di, entity) ?? '',
    });
  }
  for (const { ref, version } of results.memberships ?? []) {
    const link = ref as unknown as LinkRef;
    const node = { id: generateMembershipID(link), type: CoreEntityTypes.Membership };
    await addNode(membershipRefToDepKey(di, link), version, node);
  }
  for (const { ref, version, deleted } of results.associations ?? []) {
    const link = ref as unknown as LinkRef;
    const key = associationRefToDepKey(di, link);
    if (!key || version === undefined) continue;
    // The assertion holds because the key would be null if either type were unknown.
    const end = (one: EntityRef): NodeRef => ({ id: one.id, type: nodeTypeOf(di, one)! });
    const edge = { src: end(link.src), dst: end(link.dst) };
    // Edges are judged by presence, not by version: a new one is waited for while it is missing, a
    // removed one while it is there.
    const isThere = (await graph.getEdge(trc, edge)) !== null;
    if (deleted || version >= DELETED_VERSION) {
      if (isThere) found.set(key, { version, deletedAssociation: edge });
    } else if (!isThere) found.set(key, { version });
  }
  return found;
}
