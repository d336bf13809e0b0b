/** Applies one document of the stream to the confirmed graph, and reports which versions it has now seen. */
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes, VANTLE_CONTEXT } from '../../contracts/constants';
import type { EdgeEntry, GraphTransaction, NodeRecord } from '../../contracts/graph';
import { MembershipPrivilege, MembershipRecipientType } from '../../model/types/membership';
import { PROFILE_SOURCE } from '../../model/types/people';
import {
  ClientVantleTypes,
  entityTypeAsNodeType,
  VantleAgentToRecipientMap,
  VantlePrivilegeMap,
} from '../../model/vantle';
import {
  associationRefToDepKey,
  entityRefToDepKey,
  generateMembershipID,
  membershipRefToDepKey,
} from './keys';
import type { VantleEventManager } from './manager';
import { mended } from './mend';
import type {
  DataHelpers,
  EntityInstance,
  EntityRef,
  LinkRef,
  NodesAndEdges,
  StreamDocument,
  VantleConverterContext,
} from './types';

/**
 * A document passes several gates in `processVantleDoc`: it must be complete, not older than what
 * was applied for the same key, and not a late one about an expunged entity. Its operation then
 * becomes an upsert, a delete or an expunge, and `write` picks the path for entities, memberships
 * or associations. Conversion comes before writing, and a failure in the writing step becomes a
 * `HalfWrittenError`. Writes go through the caller's transaction. The applied times and the
 * expunged ids live in the manager, which can take them back if the transaction is undone.
 */
const logger = createLogger('vellora:stream');
const { SyncOperation, SyncInstanceType } = ClientVantleTypes;
/**
 * Reported as the version of something removed. No finite version exceeds it, whichever one a
 * change is waiting for.
 */
const GONE = Number.POSITIVE_INFINITY;

/** A document has failed after it had begun to write, so its transaction must not be kept. */
export class HalfWrittenError extends Error {
  constructor(cause: unknown) {
    super('A document could not be written', { cause });
    this.name = 'HalfWrittenError';
  }
}

/**
 * Bundles what the helpers for one document share, so that they write through the same
 * transaction.
 */
interface Call {
  trc: Trace;
  manager: VantleEventManager;
  tx: GraphTransaction;
  dataHelpers: DataHelpers;
}
interface MembershipInstance {
  ref?: Partial<LinkRef>;
  role?: number;
  sharerId?: number | null;
  version?: number;
  created?: number;
  updated?: number;
}
type Instance = NonNullable<StreamDocument['instance']>;
type What = 'upsert' | 'delete' | 'expunge';

export async function processVantleDoc(
  trc: Trace,
  document: StreamDocument,
  manager: VantleEventManager,
  tx: GraphTransaction,
  dataHelpers: DataHelpers,
): Promise<void> {
  const { updated, operation, instance } = document;
  // A time of 0 counts as missing, too, because documents are ordered by it.
  if (!updated || !instance || instance.type === undefined) {
    logger.warn('Unknown sync info', document);
    return;
  }
  const key = keyOf(manager, instance);
  // Equal times pass: if 500 was applied, 499 is left out, but another 500 is applied again.
  // Without a key there is no order to check.
  if (key !== null && manager.isOutdated(key, updated)) {
    logger.info('Passed over a document that a newer one has overtaken', key);
    return;
  }
  // A reference without an `id`, such as one that has just `src` and `dst`, skips this check.
  // Memberships have their own in `expungeMembership`.
  const { id, type } = (instance.ref ?? {}) as Partial<EntityRef>;
  if (id !== undefined && manager.hasBeenExpunged(id)) {
    // Sharing or creating something again brings it back. Late documents from before it was deleted don't.
    const isBack = operation === SyncOperation.ACCESS_FANOUT || operation === SyncOperation.CREATE;
    if (!isBack) {
      logger.warn(
        `Received event operation: ${operation} on node id:${id}, type: ${type} after it had been expunged.`,
      );
      return;
    }
  }
  const call: Call = { trc, manager, tx, dataHelpers };
  switch (operation) {
    case SyncOperation.CREATE:
    case SyncOperation.UPDATE:
    case SyncOperation.ACCESS_FANOUT:
    case SyncOperation.WITH_ENTITY_CREATE:
      await apply(call, 'upsert', instance, key);
      break;
    case SyncOperation.DELETE:
      await apply(call, 'delete', instance, key);
      break;
    case SyncOperation.EXPUNGE:
      await apply(call, 'expunge', instance, key);
      break;
    // Returns before `noteApplied`, as does the default case, so an operation that wasn't carried
    // out doesn't make older documents outdated.
    case SyncOperation.MIGRATE:
      logger.warn('Presently not handling MIGRATE operation');
      return;
    default:
      logger.warn('processVantleDoc', new Error(`Unhandled SyncOperation: ${operation}`));
      return;
  }
  // Reached only if `apply` didn't throw. A document that failed leaves the recorded time as it
  // was.
  if (key !== null) manager.noteApplied(key, updated);
}

/**
 * Null means that the instance can't be identified: the graph has no such type, or a link lacks an
 * end. It then goes on without the order check, and no version is reported for it.
 */
function keyOf({ di }: VantleEventManager, { type, ref }: Instance): string | null {
  if (!ref) return null;
  if (type === SyncInstanceType.ENTITY) return entityRefToDepKey(di, ref as EntityRef);
  const link = ref as LinkRef;
  if (!link.src || !link.dst) return null;
  if (type === SyncInstanceType.MEMBERSHIP) return membershipRefToDepKey(di, link);
  return type === SyncInstanceType.ASSOCIATION ? associationRefToDepKey(di, link) : null;
}

/** Reports a version only once it is written: the change that waits for it must not go before its outcome is there. */
async function apply(call: Call, what: What, instance: Instance, key: string | null): Promise<void> {
  const { trc, manager } = call;
  const isDone = await write(call, what, instance);
  // An upsert reports the version in the document, or nothing if it has none. A delete or an
  // expunge reports `GONE`, whatever version the document names.
  const version = what === 'upsert' ? instance.version : GONE;
  if (isDone && key !== null && version !== undefined)
    await manager.di.markDependencySynced(trc, key, version, call.tx);
}

/**
 * The result tells `apply` whether to report a version, not whether anything has changed: an
 * association that the graph has no edge for gives true as well.
 */
async function write(call: Call, what: What, instance: Instance): Promise<boolean> {
  switch (instance.type) {
    case SyncInstanceType.ENTITY:
      return writeEntity(call, what, instance as unknown as EntityInstance);
    case SyncInstanceType.MEMBERSHIP:
      if (what === 'upsert') {
        // Built outside `writing`: an incomplete reference throws before anything is written, so
        // it remains an ordinary error and the transaction can still be kept.
        const made = getMembership(call.manager, instance as MembershipInstance, call.manager.getUserID());
        const { id } = made.nodes!.nodesToUpsert[0]!;
        await writing(() => applyNodesAndEdges(call, made));
        // Without this, a later expunge of the same membership would be taken for a duplicate and
        // skipped.
        call.manager.forgetExpunged(id);
      } else await expungeMembership(call, instance.ref as LinkRef | undefined);
      return true;
    case SyncInstanceType.ASSOCIATION: {
      const edge = what === 'expunge' ? null : getEdge(call.manager, instance as { ref: LinkRef });
      if (!edge) return true;
      const isNew = what === 'upsert';
      // The first list is removed and the second one added, so a delete passes the same edge in
      // the other position.
      await writing(() => call.tx.replaceEdges(call.trc, isNew ? [] : [edge], isNew ? [edge] : []));
      return true;
    }
    case SyncInstanceType.AGENT:
    case SyncInstanceType.CONNECTION:
      if (what !== 'upsert') logger.warn(`Unhandled ${what}: ${instance.type}`);
      // Nothing was stored for these types, so `apply` must not report a version.
      return false;
    default:
      logger.warn(`${what}SyncInstance`, new Error('Unknown sync instance type'));
      return false;
  }
}

/**
 * Tells a failed write from a failed conversion by the class of the error. The original error
 * stays available as `cause`.
 */
async function writing<T>(work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    throw new HalfWrittenError(error);
  }
}

// ---------------------------------------------------------------------------------------------- entities

async function writeEntity(call: Call, what: What, instance: EntityInstance): Promise<boolean> {
  const { trc, manager, tx, dataHelpers } = call;
  // An expunge needs just the id and the type, so it doesn't run a converter.
  if (what === 'expunge') return expungeEntity(call, instance.ref);
  const userID = manager.getUserID();
  const converted = await getEntityAndEdges(trc, instance, userID, manager, tx, dataHelpers);
  // This document will never change anything, so nothing need wait for it.
  if (!converted) return true;
  if (what === 'upsert') await writing(() => applyNodesAndEdges(call, converted));
  else {
    // A delete keeps the node: the converter's record, which for a note carries the `deleted`
    // time, replaces the stored one. Edges in the result are not applied.
    const nodes = converted.nodes?.nodesToUpsert ?? [];
    if (nodes.length !== 1) {
      logger.warn('Did not receive single node for delete');
      return true;
    }
    await writing(() => tx.replaceNode(trc, VANTLE_CONTEXT, nodes[0]!));
  }
  manager.forgetExpunged(instance.ref.id);
  return true;
}

/** Runs the converter of the entity's type. Null if there is none. */
export async function getEntityAndEdges(
  trc: Trace,
  instance: EntityInstance,
  currentUserID: number,
  eventManager: VantleEventManager,
  tx: GraphTransaction,
  dataHelpers: DataHelpers,
): Promise<NodesAndEdges | null> {
  if (!instance.ref) {
    logger.info('Vantle eventSrc doc missing instance or entity');
    return null;
  }
  const converters = eventManager.di.getVantleConverters();
  const convert = converters[instance.ref.type];
  if (!convert) {
    logger.warn(`Vantle type ${instance.ref.type} not supported`);
    return null;
  }
  const context: VantleConverterContext = { currentUserID, eventManager, converters, dataHelpers, tx };
  return convert(trc, instance, context);
}

/**
 * Only a list of two or more names its own context: ['a', 'b'] gives 'a', while ['a'] and the
 * empty list from `getMembership` both give `VANTLE_CONTEXT`.
 */
const contextOf = ({ syncContexts }: NodeRecord): string =>
  syncContexts.length > 1 ? syncContexts[0]! : VANTLE_CONTEXT;
async function applyNodesAndEdges(
  { trc, tx, manager }: Call,
  { nodes, edges }: NodesAndEdges,
): Promise<void> {
  const defs = manager.di.getNodeTypeDefs();
  for (const node of nodes?.nodesToUpsert ?? [])
    await tx.replaceNode(trc, contextOf(node), mended(node, defs[node.type]));
  for (const ref of nodes?.nodesToDelete ?? []) await tx.deleteNode(trc, VANTLE_CONTEXT, ref);
  if (!edges) return;
  logger.debug('processing event > associationEntity');
  // Edges follow the nodes, so that a node made by this document is in the graph before anything
  // is linked to it.
  await tx.replaceEdges(trc, edges.edgesToDelete, edges.edgesToCreate);
}

async function remove({ trc, manager, tx }: Call, id: string, type: string): Promise<void> {
  // Remembered even if the node turns out to be missing, so that a late update of an entity can't
  // create it afterwards.
  manager.addToExpunged(id);
  if (!(await writing(() => tx.deleteNode(trc, VANTLE_CONTEXT, { id, type }))))
    logger.warn(`Node (id: ${id}, type: ${type}) could not be expunged. Possibly missing.`);
}
async function expungeEntity(call: Call, ref: EntityRef): Promise<boolean> {
  // An entity type without a node type has nothing to delete, and its id isn't remembered either.
  const type = entityTypeAsNodeType(call.manager.di, ref.type ?? 0);
  if (type) await remove(call, ref.id, type);
  else logger.warn(`Expunge on unhandled vantle entity type: ${ref.type}`);
  return true;
}

// ---------------------------------------------------------------------------------------------- memberships

async function expungeMembership(call: Call, ref: LinkRef | undefined): Promise<void> {
  if (!ref) {
    logger.warn('Missing membership ref on vantle expunge');
    return;
  }
  const id = generateMembershipID(ref);
  if (call.manager.hasBeenExpunged(id))
    logger.debug(`Duplicate event on id: ${id}, was previously expunged.`);
  else await remove(call, id, CoreEntityTypes.Membership);
}

/**
 * Takes numbers and strings alike: a user gets the same profile id whether given as "42" in a
 * reference or as 42 in `sharerId`.
 */
export const generateProfileID = (source: string, id: string | number): string => `Profile:${source}:${id}`;

/** A membership, with edges to what is shared and to the people concerned, whose profiles may not exist yet. */
export function getMembership(
  { di }: VantleEventManager,
  { ref, role, sharerId, version, created, updated }: MembershipInstance,
  currentUserID: number,
): NodesAndEdges {
  // The loose comparison catches null and undefined but lets a type of 0 pass. The first gap found
  // is named in the error.
  for (const end of ['src', 'dst'] as const)
    for (const field of ['type', 'id'] as const)
      if (ref?.[end]?.[field] == null) throw new Error(`Missing membership ${end} ref ${field}`);
  const { src, dst } = ref as LinkRef;
  // `src` is the one who gets access, `dst` is what is shared.
  const recipientType = VantleAgentToRecipientMap[src.type];
  if (!recipientType) throw new Error('Missing agent/recipient type in membership');
  const source =
    recipientType === MembershipRecipientType.IDENTITY ? PROFILE_SOURCE.Identity : PROFILE_SOURCE.User;
  // The source is tested first, because an identity whose number happens to equal the user's id is
  // somebody else.
  const recipientIsMe = source === PROFILE_SOURCE.User && Number(src.id) === currentUserID;
  const parentType = entityTypeAsNodeType(di, dst.type);
  if (!parentType) throw new Error(`Unhandled vantle type ${dst.type} for membership`);
  // `expungeMembership` derives the id from a bare reference in the same way, which is how it
  // finds this node again.
  const id = generateMembershipID(ref as LinkRef);
  // A missing role is looked up as -1, and a role that the map lacks falls back to READ.
  const node: NodeRecord = {
    localChangeTimestamp: 0,
    id,
    label: `Membership for ${parentType} to ${recipientIsMe ? 'Me' : source}`,
    syncContexts: [],
    version: version ?? 0,
    owner: 0,
    type: CoreEntityTypes.Membership,
    NodeFields: {
      created,
      updated,
      privilege: VantlePrivilegeMap[role ?? -1] ?? MembershipPrivilege.READ,
      recipientIsMe,
      recipientType,
      invitedTime: null,
      internal_sharedNotebookID: 0,
    },
    inputs: { parent: {} },
    outputs: { owner: {}, recipient: {}, sharer: {} },
  };
  const toProfile = (srcPort: string, dstID: string): EdgeEntry => ({
    srcID: id,
    srcType: CoreEntityTypes.Membership,
    srcPort,
    dstID,
    dstType: CoreEntityTypes.Profile,
    dstPort: null,
  });
  // The parent edge starts at the shared thing and ends at the membership. The edges to profiles
  // start at the membership.
  const edgesToCreate: EdgeEntry[] = [
    {
      srcID: dst.id,
      srcType: parentType,
      srcPort: 'memberships',
      dstID: id,
      dstType: CoreEntityTypes.Membership,
      dstPort: 'parent',
    },
    toProfile('recipient', generateProfileID(source, src.id)),
  ];
  // The sharer is taken for a user, whatever kind the recipient is.
  if (sharerId != null)
    edgesToCreate.push(toProfile('sharer', generateProfileID(PROFILE_SOURCE.User, sharerId)));
  return { nodes: { nodesToUpsert: [node], nodesToDelete: [] }, edges: { edgesToCreate, edgesToDelete: [] } };
}

// ---------------------------------------------------------------------------------------------- associations

export function getEdge({ di }: VantleEventManager, { ref }: { ref: LinkRef }): EdgeEntry | null {
  const { src, dst, type } = ref;
  // A missing type counts as 0, as in `associationRefToDepKey`, so the edge and the key speak of
  // the same association.
  const edge = di.getVantleAssociation(src.type, dst.type, type ?? 0);
  if (edge) return { srcID: src.id, dstID: dst.id, ...edge };
  logger.info(`Vantle Association <${src.type}|${dst.type}|${type}> not handled by Vellora`);
  return null;
}
