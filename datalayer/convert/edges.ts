/*
 * Sorts edge deletions and creations into one record per owning node, with the changes listed by
 * port. The executor hands the `changes` of each record to the converter for that node's type. If
 * there is no converter, or it doesn't store them, the executor writes the record's plain edge
 * lists into the graph instead.
 */
import type { EdgeEntry, EdgePattern, NodeTypeDef } from '../contracts/graph';
import type { NodeEdgeChanges, PortEdgeChanges } from './types';

type Types = Readonly<Record<string, NodeTypeDef>>;

/** The end whose type declares the edge's port. */
function ownerOf(types: Types, edge: EdgePattern): string | undefined {
  const { srcID, srcType, srcPort, dstID, dstType, dstPort } = edge;
  const src = srcType ? types[srcType] : undefined;
  const dst = dstType ? types[dstType] : undefined;
  // The source is asked first, so it owns the edge when both ends declare their port.
  if (src && srcPort && src.edges?.[srcPort]) return srcID;
  if (dst && dstPort && dst.edges?.[dstPort]) return dstID;
  // Neither end declares its port. An end of unknown type is then taken as the owner, the source
  // before the destination. If both types are known, nobody owns the edge and it is left out of
  // the result.
  if (src) return dst ? undefined : dstID;
  return srcID;
}

/** The edge as seen from one of its ends. Null if it has no port there. */
export function getEdgeConnection(
  edge: EdgeEntry,
  nodeID: string,
): { fullPort: string; id: string; type: string } | null {
  if (edge.srcID === nodeID && edge.srcPort)
    return { fullPort: `outputs:${edge.srcPort}`, id: edge.dstID, type: edge.dstType };
  if (edge.dstID === nodeID && edge.dstPort)
    return { fullPort: `inputs:${edge.dstPort}`, id: edge.srcID, type: edge.srcType };
  return null;
}

/** Groups edge changes by the node that owns them, since the service knows them as fields of that node. */
export function processEdgeModifications(
  edgesToDelete: readonly EdgePattern[],
  edgesToCreate: readonly EdgeEntry[],
  types: Types,
): Map<string, NodeEdgeChanges> {
  // A Map keeps insertion order, so nodes with deletions come before those that only have
  // creations.
  const nodes = new Map<string, NodeEdgeChanges>();
  const nodeOf = (id: string, type: string): NodeEdgeChanges => {
    let node = nodes.get(id);
    if (!node) {
      node = { type, changes: {}, edgesToCreate: [], edgesToDelete: [] };
      nodes.set(id, node);
    }
    return node;
  };
  const portOf = (node: NodeEdgeChanges, fullPort: string): PortEdgeChanges =>
    (node.changes[fullPort] ??= { creates: [], deletes: [] });

  for (const edge of edgesToDelete) {
    const { srcID, srcType, srcPort, dstID, dstType, dstPort } = edge;
    const owner = ownerOf(types, edge);
    // Deletions may be patterns, so `other` is null when the far end isn't named. Creations keep
    // the whole edge instead of an id.
    const record = (id: string, type: string, fullPort: string, other: string | null) => {
      const node = nodeOf(id, type);
      portOf(node, fullPort).deletes.push(other);
      node.edgesToDelete.push(edge);
    };
    if (srcID !== undefined && owner === srcID && srcPort)
      record(srcID, srcType ?? '', `outputs:${srcPort}`, dstID ?? null);
    if (dstID !== undefined && owner === dstID && dstPort)
      record(dstID, dstType ?? '', `inputs:${dstPort}`, srcID ?? null);
  }
  for (const edge of edgesToCreate) {
    const owner = ownerOf(types, edge);
    const ends: [string, string][] = [];
    if (owner === edge.srcID) ends.push([edge.srcID, edge.srcType]);
    // An edge from a node to itself is entered once; `getEdgeConnection` then prefers its
    // `outputs` port.
    if (owner === edge.dstID && edge.dstID !== edge.srcID) ends.push([edge.dstID, edge.dstType]);
    for (const [id, type] of ends) {
      const node = nodeOf(id, type);
      const connection = getEdgeConnection(edge, id);
      if (!connection) continue;
      portOf(node, connection.fullPort).creates.push(edge);
      node.edgesToCreate.push(edge);
    }
  }
  return nodes;
}
