/** The edge definitions of all node types, arranged for reading and writing edges. */
import type { EdgeConstraint, EdgeDef, NodeTypeDef } from '../../contracts/graph';
import type { Direction, Lane, Lanes } from './slots';

const list = <T>(value: T | readonly T[] | undefined): readonly T[] =>
  value === undefined ? [] : Array.isArray(value) ? value : [value as T];

interface OwnPort {
  dir: Direction;
  port: string;
  def: EdgeDef;
  peerTypes: readonly string[];
  peerPorts: readonly string[];
  peerConstraint: EdgeConstraint;
  /** The node can't exist without the node at the other end, and is removed with it. */
  isContained: boolean;
}

export class Model {
  readonly types: Readonly<Record<string, NodeTypeDef>>;
  private readonly ports = new Map<string, OwnPort>();

  constructor(types: Readonly<Record<string, NodeTypeDef>>) {
    this.types = types;
    for (const type of Object.values(types))
      for (const [port, def] of Object.entries(type.edges ?? {})) {
        const end = def.from ?? def.to;
        const record = typeof end === 'string' ? { type: end } : end;
        this.ports.set(`${type.name} ${def.from ? 'inputs' : 'outputs'} ${port}`, {
          dir: def.from ? 'inputs' : 'outputs',
          port,
          def,
          peerTypes: list(record?.type),
          peerPorts: list(record?.denormalize),
          peerConstraint: record?.constraint ?? 'MANY',
          isContained:
            def.from !== undefined &&
            def.constraint === 'REQUIRED' &&
            (def.type === 'ANCESTRY' || def.type === 'MEMBERSHIP'),
        });
      }
  }

  /** The port as `type` itself declares it. Undefined for a port that only other types' edges lead to. */
  own(type: string, dir: Direction, port: string | null): OwnPort | undefined {
    return port === null ? undefined : this.ports.get(`${type} ${dir} ${port}`);
  }
  ownPorts(type: string): OwnPort[] {
    return Object.entries(this.types[type]?.edges ?? {}).map(
      ([port, def]) => this.own(type, def.from ? 'inputs' : 'outputs', port)!,
    );
  }
  /** The ports at which edges of other types end on this one, with those types. */
  foreignPorts(type: string): { dir: Direction; port: string; types: string[]; isSingle: boolean }[] {
    const found = new Map<string, { dir: Direction; port: string; types: string[]; isSingle: boolean }>();
    for (const other of Object.values(this.types))
      for (const own of this.ownPorts(other.name)) {
        if (!own.peerTypes.includes(type)) continue;
        for (const port of own.peerPorts) {
          const dir = own.dir === 'inputs' ? 'outputs' : 'inputs';
          const known = found.get(`${dir} ${port}`);
          if (known) known.types.push(other.name);
          else
            found.set(`${dir} ${port}`, {
              dir,
              port,
              types: [other.name],
              isSingle: own.peerConstraint !== 'MANY',
            });
        }
      }
    return [...found.values()];
  }

  /**
   * An edge is owned by the end whose type declares the port, or by its source if neither does. Returns the lane as
   * seen from that end.
   */
  owner(
    lanes: Lanes,
    edge: { srcType: string; srcPort: string | null; dstType: string; dstPort: string | null },
  ): { isSource: boolean; lane: Lane } {
    const isSource =
      this.own(edge.srcType, 'outputs', edge.srcPort) !== undefined ||
      this.own(edge.dstType, 'inputs', edge.dstPort) === undefined;
    return {
      isSource,
      lane: isSource
        ? lanes.lane('outputs', edge.srcPort, edge.dstPort)
        : lanes.lane('inputs', edge.dstPort, edge.srcPort),
    };
  }
}
