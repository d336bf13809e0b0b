/** What the definitions of the node types say about the stream: which types it carries, and which edges. */
import { type EdgeEnd, EdgeType, type NodeTypeDef, SyncSource } from '../../contracts/graph';
import type { EntityTypeEntry } from '../../contracts/plugins';
import { ClientVantleTypes, convertNodeTypeToVantleType } from '../../model/vantle';
import { CoreEntityVantleConverters } from './converters';
import type { AssociationEdge, DocumentConverters, EventManagerDI } from './types';

type Types = Readonly<Record<string, NodeTypeDef>>;

/** With "*" the stream would also bring what the note store has said already, in less detail. */
export function getVantleEntityFilter(types: Types, filter: EventManagerDI['vantleEntityFilter']): string[] {
  return Object.values(types)
    .filter(({ name, syncSource, vantleFeatureGroup }) =>
      filter === '*'
        ? convertNodeTypeToVantleType(name) !== null
        : syncSource === SyncSource.VANTLE &&
          [name, vantleFeatureGroup].some((one) => one !== undefined && filter.includes(one)),
    )
    .map(({ name }) => name);
}

const { ANCESTRY, LINK } = ClientVantleTypes.AssociationType;
/** Containment that is a reference too may come as either. */
const ASSOCIATIONS: Readonly<Record<EdgeType, readonly number[]>> = {
  [EdgeType.ANCESTRY]: [ANCESTRY],
  [EdgeType.ANCESTRY_LINK]: [ANCESTRY, LINK],
  [EdgeType.LINK]: [LINK],
  [EdgeType.VIEW]: [],
  [EdgeType.MEMBERSHIP]: [],
};
const listOf = <T>(value: T | readonly T[] | undefined): readonly T[] =>
  value === undefined ? [] : Array.isArray(value) ? (value as readonly T[]) : [value as T];

/** The types of the note store have theirs only where the stream is to bring them too. */
export function convertersOf(
  types: readonly EntityTypeEntry[],
  filter: EventManagerDI['vantleEntityFilter'],
): DocumentConverters {
  const core = filter === '*' ? Object.values(CoreEntityVantleConverters) : [];
  const own = types.map(({ vantleConverters }) => vantleConverters as DocumentConverters | undefined);
  return Object.assign({}, ...core, ...own);
}

/**
 * The edge that an association of two entities stands for. Edges between types of the note store are its own to change, so
 * at least one end has to live on the stream.
 */
export function associationsOf(
  types: Types,
  streamed: readonly string[],
): EventManagerDI['getVantleAssociation'] {
  const edges = new Map<string, AssociationEdge>();
  const add = (edge: AssociationEdge, kind: EdgeType) => {
    const ends = [convertNodeTypeToVantleType(edge.srcType), convertNodeTypeToVantleType(edge.dstType)];
    if (ends.includes(null) || ![edge.srcType, edge.dstType].some((type) => streamed.includes(type))) return;
    for (const association of ASSOCIATIONS[kind]) {
      const key = [...ends, association].join();
      if (!edges.has(key)) edges.set(key, edge);
    }
  };
  for (const { name, edges: ports } of Object.values(types))
    for (const [port, { from, to, type }] of Object.entries(ports ?? {})) {
      const end: EdgeEnd | undefined = from ?? (typeof to === 'string' ? { type: to } : to);
      const otherPort = listOf(end?.denormalize)[0] ?? null;
      for (const other of listOf(end?.type))
        add(
          from
            ? { srcType: other, srcPort: otherPort, dstType: name, dstPort: port }
            : { srcType: name, srcPort: port, dstType: other, dstPort: otherPort },
          type,
        );
    }
  return (src, dst, association) => edges.get([src, dst, association].join()) ?? null;
}
