/** Makes index resolvers, which read the values for sorting and matching from nodes. */
import { firstStashEntry } from '../../core/stash';
import type { IndexPart, IndexResolver, IndexValue, NodeIndexConfig, NodeTypeDef } from '../contracts/graph';

export const buildNodeIndexConfiguration = (_type: NodeTypeDef, config: NodeIndexConfig): NodeIndexConfig =>
  config;

function schemaTypeAt(type: NodeTypeDef, path: readonly string[]): string {
  let at: unknown = type.schema;
  for (const key of path) at = (at as Record<string, unknown> | undefined)?.[key];
  return typeof at === 'string' ? at : 'string';
}

/** The value of `label`, or at a path below `NodeFields`. */
export function getIndexByResolverForPrimitives(
  type: NodeTypeDef,
  path: readonly string[],
  _isOptional = false,
): IndexResolver {
  const [head, ...fields] = path;
  if (head !== 'NodeFields')
    return { schemaType: 'string', resolver: (node) => [node.label], graphqlPath: 'label' };
  const name = fields.length === 1 ? fields[0] : undefined;
  return {
    schemaType: schemaTypeAt(type, fields),
    resolver: (node) => {
      let at: unknown = node.NodeFields;
      for (const field of fields) at = (at as Record<string, unknown> | null | undefined)?.[field];
      return [(at ?? null) as IndexValue];
    },
    ...(name !== undefined && { graphqlPath: name }),
  };
}

/** The node at the other end of a single-valued edge. */
export function getIndexByResolverForEdge(
  type: NodeTypeDef,
  [, port]: readonly [string, string],
): IndexResolver {
  const def = type.edges?.[port];
  if (!def) throw new Error(`${type.name} has no edge ${port}`);
  const end = def.from ?? def.to;
  const types = typeof end === 'string' ? end : end?.type;
  return {
    schemaType: 'EntityRef?',
    edgeTypes: typeof types === 'string' ? [types] : (types ?? []),
    ends: { direction: def.from ? 'inputs' : 'outputs', port },
    resolver: (node) => {
      const edge = firstStashEntry(def.from ? node.inputs[port] : node.outputs[port]);
      return [edge ? (def.from ? edge.srcID : edge.dstID) : null];
    },
  };
}

/** The number of edges of another type that end at a port of this one. */
export function getIndexByResolverForDenormalizedEdgeCount(
  _typeName: string,
  other: NodeTypeDef,
  [, otherPort]: readonly [string, string],
  port: string,
): IndexResolver {
  const direction = other.edges?.[otherPort]?.from ? 'outputs' : 'inputs';
  return {
    schemaType: 'number',
    edgeCount: { direction, port },
    // The engine updates the number as edges change, and never calls this.
    resolver: (node) => [Object.keys(node[direction][port] ?? {}).length],
  };
}

/** Index columns in short form: "=parent" matches, "-updated" sorts descending, "label" ascending. */
export const columns = (...parts: string[]): IndexPart[] =>
  parts.map((part) => ({
    field: part.replace(/^[=-]/, ''),
    order: part.startsWith('-') ? 'DESC' : 'ASC',
    isMatchField: part.startsWith('='),
  }));
export const sortKeys = (...parts: string[]) =>
  parts.map((part) => ({
    field: part.replace(/^-/, ''),
    order: part.startsWith('-') ? ('DESC' as const) : ('ASC' as const),
  }));
