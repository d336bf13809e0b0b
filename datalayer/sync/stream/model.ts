/** Finds out from the definitions of the node types which types and edges come on the stream. */
import { type EdgeEnd, EdgeType, type NodeTypeDef, SyncSource } from '../../contracts/graph';
import type { EntityTypeEntry } from '../../contracts/plugins';
import { ClientVantleTypes, convertNodeTypeToVantleType } from '../../model/vantle';
import { CoreEntityVantleConverters } from './converters';
import type { AssociationEdge, DocumentConverters, EventManagerDI } from './types';

type Types = Readonly<Record<string, NodeTypeDef>>;

/** With "*" the stream also brings what the note store has told already, in less detail. */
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
/** `ANCESTRY_LINK` edges may come as either kind of association. */
const ASSOCIATIONS: Readonly<Record<EdgeType, readonly number[]>> = {
  [EdgeType.ANCESTRY]: [ANCESTRY],
  [EdgeType.ANCESTRY_LINK]: [ANCESTRY, LINK],
  [EdgeType.LINK]: [LINK],
  [EdgeType.VIEW]: [],
  [EdgeType.MEMBERSHIP]: [],
};
const listOf = <T>(value: T | readonly T[] | undefined): readonly T[] =>
  value === undefined ? [] : Array.isArray(value) ? (value as readonly T[]) : [value as T];

/**
 * All document converters. Those for types of the note store are included only if the stream is asked for everything.
 */
export function convertersOf(
  types: readonly EntityTypeEntry[],
  filter: EventManagerDI['vantleEntityFilter'],
): DocumentConverters {
  const core = filter === '*' ? Object.values(CoreEntityVantleConverters) : [];
  const own = types.map(({ vantleConverters }) => vantleConverters as DocumentConverters | undefined);
  return Object.assign({}, ...core, ...own);
}

/**
 * Finds the edge that an association of two entities stands for. At least one end must be a type that comes on the
 * stream: edges between types of the note store are changed by the note store alone.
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
