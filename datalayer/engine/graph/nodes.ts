/** Builds the node records that code outside the store works with. */
import { defaultForType, type FieldType } from '../../../core/fieldTypes';
import { isRecord } from '../../../core/immutable';
import type { EdgeEntry, NodeChange, NodeRecord, NodeTypeDef, Ports, Stash } from '../../contracts/graph';
import type { Direction, Lanes, Slots } from './slots';
import type { Core, Edges, View } from './view';

/**
 * Views hold nodes and lanes as plain numbers. These two tables turn them back into ids, types and
 * ports.
 */
export interface Space {
  readonly slots: Slots;
  readonly lanes: Lanes;
}

/**
 * A lane is described from its owner's side: `port` is the owner's and `peerPort` the other end's.
 * If owner 7 has an edge to peer 3 on an 'inputs' lane, 3 is the source with `peerPort` and 7 the
 * destination with `port`.
 */
function edgeEntry(space: Space, owner: number, laneIndex: number, peer: number): EdgeEntry {
  const lane = space.lanes.all[laneIndex]!;
  const { slots } = space;
  const ownerIsSource = lane.dir === 'outputs';
  const src = ownerIsSource ? owner : peer;
  const dst = ownerIsSource ? peer : owner;
  return {
    srcID: slots.idOf(src),
    srcType: slots.types[src]!,
    srcPort: ownerIsSource ? lane.port : lane.peerPort,
    dstID: slots.idOf(dst),
    dstType: slots.types[dst]!,
    dstPort: ownerIsSource ? lane.peerPort : lane.port,
  };
}

/**
 * Names the far end: the source for inputs, the destination for outputs. The near port isn't part
 * of the key, because entries are already grouped by it.
 */
const edgeKey = (edge: EdgeEntry, dir: Direction): string =>
  dir === 'inputs'
    ? `${edge.srcType}:${edge.srcID}:${edge.srcPort ?? ''}`
    : `${edge.dstType}:${edge.dstID}:${edge.dstPort ?? ''}`;

/** All edges at one port, whether this node owns them or the one at the other end. */
export function* edgesAt(
  space: Space,
  view: View,
  slot: number,
  dir: Direction,
  port: string,
  own = view.edges(slot),
): Iterable<{ peer: number; edge: EdgeEntry }> {
  for (let i = 0; i < own.length; i += 2) {
    const lane = space.lanes.all[own[i]!]!;
    if (lane.dir === dir && lane.port === port)
      yield { peer: own[i + 1]!, edge: edgeEntry(space, slot, own[i]!, own[i + 1]!) };
  }
  // Here the other node is the owner, so `slot` goes in as the peer.
  for (const lane of space.lanes.endingAt(dir, port))
    for (const owner of view.owners(slot, lane.index))
      yield { peer: owner, edge: edgeEntry(space, owner, lane.index, slot) };
}

/** Ports with at most this many edges are built at once, which is cheaper than a lazy getter. */
const EAGER_PORT_LIMIT = 8;

/**
 * Works in three passes: edges that other nodes own, then the node's own, then getters for the
 * ports found to be large. The first pass must be complete before the second, which skips large
 * ports.
 */
function portsOf(space: Space, view: View, slot: number, dir: Direction, own: Edges): Ports {
  const ports: Ports = {};
  const add = (port: string, edge: EdgeEntry) => {
    (ports[port] ??= {})[edgeKey(edge, dir)] = edge;
  };
  const large = new Set<string>();
  for (const index of view.lanesTo(slot)) {
    const lane = space.lanes.all[index]!;
    if (lane.peerDir !== dir || lane.peerPort === null) continue;
    // The limit applies to each lane by itself: two lanes with 5 owners each at the same port are
    // both built at once, while one lane with 9 makes the port large.
    const count = view.ownerCount(slot, index);
    if (count > EAGER_PORT_LIMIT) large.add(lane.peerPort);
    else if (count > 0 && !large.has(lane.peerPort))
      for (const owner of view.owners(slot, index)) add(lane.peerPort, edgeEntry(space, owner, index, slot));
  }
  for (let i = 0; i < own.length; i += 2) {
    const lane = space.lanes.all[own[i]!]!;
    if (lane.dir === dir && lane.port !== null && !large.has(lane.port))
      add(lane.port, edgeEntry(space, slot, own[i]!, own[i + 1]!));
  }
  // An earlier lane may already have put entries at a port that turned out large. Defining the
  // property replaces them, and nothing is lost, since `edgesAt` goes through all lanes and the
  // node's own edges again.
  for (const port of large) {
    let stash: Stash | undefined;
    Object.defineProperty(ports, port, {
      enumerable: true,
      configurable: true,
      get() {
        if (!stash) {
          stash = {};
          // `own` is passed along because the default would read the node's edges from the view at
          // this later moment. The result is kept, so later reads give the same object.
          for (const { edge } of edgesAt(space, view, slot, dir, port, own)) stash[edgeKey(edge, dir)] = edge;
        }
        return stash;
      },
    });
  }
  return ports;
}

/**
 * The edges that the node owns are taken as they are now. Those that other nodes own are read on first use: a notebook
 * has many notes, and few callers want them.
 */
export function nodeRecord(space: Space, view: View, slot: number, core: Core): NodeRecord {
  // Read now and held for both getters, so that inputs and outputs come from the same list
  // whenever they are first used.
  const own = view.edges(slot);
  let inputs: Ports | undefined;
  let outputs: Ports | undefined;
  return {
    ...core,
    syncContexts: [...core.syncContexts],
    // Spreading the record runs this getter and the one for outputs, which gives up the delay.
    get inputs() {
      return (inputs ??= portsOf(space, view, slot, 'inputs', own));
    },
    get outputs() {
      return (outputs ??= portsOf(space, view, slot, 'outputs', own));
    },
  } as NodeRecord;
}

/** Turns dotted names into nested records: `{ 'a.b': 1 }` becomes `{ a: { b: 1 } }`. */
function nest(fields: Record<string, unknown>): Record<string, unknown> {
  const nested: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(fields)) {
    if (value === undefined) continue;
    const path = name.split('.');
    let at = nested;
    // Steps down the path and makes records where they are missing. A plain value in the way is
    // replaced: `{ a: 1, 'a.b': 2 }` gives `{ a: { b: 2 } }`.
    for (const key of path.slice(0, -1)) at = (isRecord(at[key]) ? at[key] : (at[key] = {})) as typeof at;
    const last = path.at(-1)!;
    // Two records at the same place are merged one level deep, so `{ 'a.b': 1, a: { c: 2 } }`
    // keeps both b and c. Otherwise the later value wins.
    at[last] = isRecord(value) && isRecord(at[last]) ? { ...at[last], ...value } : value;
  }
  return nested;
}

type Plan = readonly { field: string; nested: Plan | null; type: FieldType }[];
/**
 * Keyed by the schema object itself, nested ones included. A schema must not be changed after its
 * first use, since its plan isn't made again.
 */
const plans = new WeakMap<NodeTypeDef['schema'], Plan>();
function planOf(schema: NodeTypeDef['schema']): Plan {
  let plan = plans.get(schema);
  if (!plan) {
    plan = Object.entries(schema).map(([field, type]) => ({
      field,
      nested: isRecord(type) ? planOf(type as NodeTypeDef['schema']) : null,
      type,
    }));
    plans.set(schema, plan);
  }
  return plan;
}
/**
 * Follows the schema and puts a default where a value is undefined; null counts as given. A nested
 * part is filled even if nothing, or something other than a record, was given for it.
 */
function fill(plan: Plan, given: Record<string, unknown>): Record<string, unknown> {
  const made: Record<string, unknown> = {};
  for (const { field, nested, type } of plan) {
    const value = given[field];
    if (nested) made[field] = fill(nested, isRecord(value) ? value : {});
    else made[field] = value === undefined ? defaultForType(type) : value;
  }
  // Fields that the schema doesn't know are kept as they came.
  for (const field in given) if (!(field in made)) made[field] = given[field];
  return made;
}

/** A complete new node. Missing fields get the default of their type. */
export function createEntity(
  type: NodeTypeDef | undefined,
  ref: { id: string; type: string },
  fields: Record<string, unknown>,
  owner = 0,
): NodeRecord {
  // These three belong to the node itself and must not end up in `NodeFields` as well.
  const { label, localChangeTimestamp, version, ...rest } = fields;
  return {
    id: ref.id,
    type: ref.type,
    version: (version as number | undefined) ?? 0,
    label: (label as string | undefined) ?? '',
    localChangeTimestamp: (localChangeTimestamp as number | undefined) ?? 0,
    owner,
    syncContexts: [],
    NodeFields: fill(type ? planOf(type.schema) : [], nest(rest)),
    inputs: {},
    outputs: {},
  };
}

/** Turns plain fields into a `NodeChange`. Fields that the type declares as cached go into `CacheFields`. */
export function assignFields(type: NodeTypeDef | undefined, fields: Record<string, unknown>): NodeChange {
  const change: NodeChange = {};
  const plain: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(fields)) {
    // Undefined means that the field isn't touched, while null is passed on as a value.
    if (value === undefined) continue;
    if (name === 'label') change.label = value as string;
    else if (name === 'localChangeTimestamp') change.localChangeTimestamp = value as number;
    else if (type?.cache && Object.hasOwn(type.cache, name)) (change.CacheFields ??= {})[name] = value;
    else plain[name] = value;
  }
  // Left out when there are no plain fields, so a change of the label alone carries no
  // `NodeFields`. Dotted names are nested here, but those in `CacheFields` stay as they are.
  if (Object.keys(plain).length) change.NodeFields = nest(plain);
  return change;
}
