/** Applies a mutator's operations to a layer of the graph, with those that mutation rules add. */
import { ValidationError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import type {
  GraphChangeOp,
  MutationRule,
  MutatorContext,
  NodeRef,
  NodeTypeDef,
} from '../../contracts/graph';
import type { Model } from '../graph/model';
import type { Space } from '../graph/nodes';
import type { Layer } from '../graph/view';
import { coreOf, GraphWriter } from '../graph/writer';

export interface ApplyDeps {
  space: Space;
  model: Model;
  rules: readonly MutationRule[];
  /** The context in which a node of that owner will be synchronised. */
  contextOf(owner: NodeRef | number): string;
}

/** Counts characters as the service does: UTF-16 units for `min` and `max`, code points for a pattern. */
function checkLabel(type: NodeTypeDef | undefined, label: string | undefined): void {
  const rule = type?.fieldValidation?.label;
  if (!rule || label === undefined) return;
  const name = rule.debugName ?? 'label';
  if (rule.regex) {
    if (!rule.regex.test(label)) throw new ValidationError(type.name, `Invalid ${name}`, { label });
    return;
  }
  if (rule.min !== undefined && label.length < rule.min)
    throw new ValidationError(type.name, `Validation Failed: ${name} too short`, { length: label.length });
  if (rule.max !== undefined && label.length > rule.max)
    throw new ValidationError(type.name, `Validation Failed: ${name} too long`, { length: label.length });
}

const refsOf = (op: GraphChangeOp): readonly NodeRef[] => {
  switch (op.changeType) {
    case 'Node:CREATE':
      return [op.node];
    case 'Node:UPDATE':
    case 'Node:DELETE':
    case 'Blob:REPLACE':
      return [op.nodeRef];
    case 'Node:DELETE_MULTI':
      return op.nodes;
    default:
      return [];
  }
};
/** The operations that rules are asked about. Deleting several nodes counts as one deletion for each. */
function* events(op: GraphChangeOp): Iterable<{ op: GraphChangeOp; type: string }> {
  if (op.changeType === 'Node:DELETE_MULTI')
    for (const nodeRef of op.nodes) yield { op: { changeType: 'Node:DELETE', nodeRef }, type: nodeRef.type };
  else for (const ref of refsOf(op)) yield { op, type: ref.type };
}

/**
 * Applies the operations in order and returns them with those that the rules have added. Rules run after their
 * operation and see its result; only rules for deletions run before it, since they look for what belongs to the node.
 * Operations that a rule adds come right after its own, and trigger no other rules.
 */
export async function applyOps(
  trc: Trace,
  ctx: MutatorContext,
  deps: ApplyDeps,
  layer: Layer,
  ops: readonly GraphChangeOp[],
): Promise<GraphChangeOp[]> {
  const writer = new GraphWriter(deps.space, deps.model, layer);
  const done: GraphChangeOp[] = [];

  const extras = async (op: GraphChangeOp): Promise<GraphChangeOp[]> => {
    const found: GraphChangeOp[] = [];
    for (const event of events(op))
      for (const rule of deps.rules)
        if (rule.on === event.op.changeType && rule.where.type === event.type)
          found.push(...(await rule.getExtraOps(trc, ctx, event.op)));
    return found;
  };
  const carryOut = (op: GraphChangeOp): void => {
    applyOne(writer, deps, ctx.timestamp, op);
    // Until the change is confirmed, its nodes carry its time.
    if (ctx.isOptimistic) for (const ref of refsOf(op)) writer.stamp(writer.slot(ref), ctx.timestamp);
    done.push(op);
  };

  for (const op of ops) {
    const isDeletion = op.changeType === 'Node:DELETE' || op.changeType === 'Node:DELETE_MULTI';
    const before = isDeletion ? await extras(op) : [];
    carryOut(op);
    for (const extra of isDeletion ? before : await extras(op)) carryOut(extra);
  }
  writer.dropHanging();
  for (let orphans = writer.takeOrphans(); orphans.length; orphans = writer.takeOrphans())
    for (const slot of orphans) {
      const nodeRef = deps.space.slots.ref(slot);
      const more = await extras({ changeType: 'Node:DELETE', nodeRef });
      writer.remove(slot);
      for (const extra of more) carryOut(extra);
    }
  return done;
}

function applyOne(writer: GraphWriter, deps: ApplyDeps, time: number, op: GraphChangeOp): void {
  const { layer } = writer;
  const { types } = deps.model;
  switch (op.changeType) {
    case 'Node:CREATE': {
      const { node } = op;
      checkLabel(types[node.type], node.label);
      const slot = writer.slot(node);
      const contexts = node.syncContexts.length ? node.syncContexts : [deps.contextOf(op.id[3])];
      layer.setCore(slot, coreOf({ ...node, owner: node.owner || op.id[2] }, contexts));
      for (const ports of [node.inputs, node.outputs])
        for (const port in ports) for (const edge of Object.values(ports[port]!)) writer.addEdge(edge);
      for (const [blob, fields] of Object.entries(op.blobs ?? {}))
        for (const [name, value] of Object.entries(fields))
          if (types[node.type]?.cache?.[`${blob}.${name}`])
            writer.setCached(slot, `${blob}.${name}`, value, null, time);
      return;
    }
    case 'Node:UPDATE':
      checkLabel(types[op.nodeRef.type], op.node.label);
      writer.update(writer.slot(op.nodeRef), op.node, time);
      return;
    case 'Node:DELETE':
      writer.remove(writer.slot(op.nodeRef));
      return;
    case 'Node:DELETE_MULTI':
      for (const ref of op.nodes) writer.remove(writer.slot(ref));
      return;
    case 'Edge:MODIFY':
      for (const pattern of op.edgesToDelete ?? []) writer.removeEdges(pattern);
      for (const edge of op.edgesToCreate ?? []) writer.addEdge(edge);
      return;
    case 'Blob:REPLACE': {
      const { name, content, hash, size, editSequenceNumber } = op.blob;
      const slot = writer.slot(op.nodeRef);
      const fields = { [name]: { hash, size, localChangeTimestamp: time } };
      if (!writer.update(slot, { NodeFields: fields }, time)) return;
      writer.setCached(slot, `${name}.content`, content, null, time);
      if (editSequenceNumber !== undefined)
        writer.setCached(slot, `${name}.editSequenceNumber`, editSequenceNumber, null, time);
      return;
    }
    default:
      // Uploads and named commands concern the service alone.
      return;
  }
}
