/** Tags, saved searches, and the small records that the service keeps for the user interface. */
import { NotFoundError, ServiceError } from '../../core/errors';
import { firstStashEntry } from '../../core/stash';
import { type Trace, traceAsync } from '../../core/trace';
import type { TSavedSearch, TTag } from '../../protocol/service';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { GraphChangeOp, NodeChange, NodeRecord } from '../contracts/graph';
import { connect, connectAsUser, connectForNode } from './contexts';
import { getEdgeConnection } from './edges';
import { renamed } from './notebook';
import { edge, isGoneSince, isGuidConflict, nodeFromService, port, storeUpdate } from './shared';
import type { ConverterParams, NodeConverter, PortEdgeChanges } from './types';

// ---------------------------------------------------------------------------------------------- tags

const tagRef = (id: string) => ({ id, type: CoreEntityTypes.Tag });

/**
 * Replaces the node together with its edges, so `tag` must be complete: without a `parentGuid` the
 * tag ends up at the top level. An empty text counts as none, which sendTag relies on when it
 * moves a tag there.
 */
async function tagFromService(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  tag: TTag,
): Promise<boolean> {
  const ref = tagRef(tag.guid ?? '');
  const node = nodeFromService(
    ref,
    { version: tag.updateSequenceNum, label: tag.name },
    { parent: tag.parentGuid ? port(edge(tagRef(tag.parentGuid), 'children', ref, 'parent')) : {} },
    { children: {}, shortcut: {} },
  );
  return !(await graphTransaction.replaceNodeAndEdges(trc, syncContext, node));
}
async function createTag(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  node: NodeRecord,
  seed: string,
): Promise<boolean> {
  // The request carries `seed`, so that a repeated creation can be recognized: a guid conflict
  // then means that the tag exists already and is no failure.
  const { noteStore, token } = await connect(trc, params, syncContext);
  let made: TTag;
  try {
    made = await noteStore.createTag(trc, token, { seed, name: node.label });
  } catch (error) {
    // An earlier try has arrived. The service's own record comes with the next sync.
    if (!isGuidConflict(error, 'Tag')) throw error;
    // Built from the local node with number 0, as the service gave no record back.
    made = { guid: node.id, name: node.label, updateSequenceNum: 0 };
  }
  // Asked after the request, because the tag may have left the graph while it ran. Storing the
  // answer would then bring the node back.
  if (!(await isGoneSince(trc, params, syncContext, node, made.updateSequenceNum)))
    await tagFromService(trc, params, syncContext, made);
  return true;
}
/**
 * For changes that need the current node as a basis. A missing node is an error here, since
 * neither the old name nor the old parent could be compared.
 */
async function storedTag(trc: Trace, params: ConverterParams, id: string): Promise<NodeRecord> {
  const node = await params.graphTransaction.getNode(trc, null, tagRef(id));
  if (!node) throw new NotFoundError(id, `Missing tag ${id} from local graph storage`);
  return node;
}
/**
 * Sends only the changed fields: the service keeps the others, which may have changed since the last synchronization.
 */
async function sendTag(
  trc: Trace,
  params: ConverterParams,
  node: NodeRecord,
  change: Pick<TTag, 'name' | 'parentGuid'>,
): Promise<void> {
  // The connection and the context are chosen by the node itself. That is why the callers don't
  // use the context that they are given.
  const { noteStore, token, syncContext } = await connectForNode(trc, params, node);
  const updateSequenceNum = await noteStore.updateTag(trc, token, { guid: node.id, ...change });
  // The request names the change alone, but tagFromService needs the whole tag. Renaming 'a' to
  // 'b' below parent p sends just the name, then stores the name 'b' with parent p. Without
  // `known`, the edge to the parent would be lost.
  const known: TTag = { guid: node.id, name: node.label, parentGuid: parentOf(node) };
  await tagFromService(trc, params, syncContext, { ...known, ...change, updateSequenceNum });
}
/**
 * A tag has at most one parent that counts, the first entry of the port. Null means the top level.
 */
const parentOf = (node: NodeRecord): string | null => firstStashEntry(node.inputs.parent)?.srcID ?? null;

/**
 * Tags use the service's guid as their node id, so both conversions leave it unchanged. Names and
 * parents are sent by different methods, but both go through sendTag.
 */
export const TagConverter = {
  nodeType: CoreEntityTypes.Tag,
  convertGuidFromService: (guid: string) => guid,
  convertGuidToService: (id: string) => id,
  convertFromService: traceAsync(CoreEntityTypes.Tag, tagFromService),
  createOnService: traceAsync(CoreEntityTypes.Tag, createTag),
  async updateToService(
    trc: Trace,
    params: ConverterParams,
    _syncContext: string,
    id: string,
    { label }: NodeChange,
  ): Promise<boolean> {
    const node = await storedTag(trc, params, id);
    // A change without a label, or with the same one, sends nothing and still counts as done.
    if (label !== undefined && label !== node.label) await sendTag(trc, params, node, { name: label });
    return true;
  },
  async deleteFromService(
    trc: Trace,
    params: ConverterParams,
    syncContext: string,
    ids: readonly string[],
  ): Promise<boolean> {
    const { noteStore, token } = await connect(trc, params, syncContext);
    // One request after the other, and the first failure ends the loop. The nodes aren't deleted
    // here, unlike those of saved searches below.
    for (const id of ids) await noteStore.expungeTag(trc, token, id);
    return false;
  },
  async applyEdgeChangesToService(
    trc: Trace,
    params: ConverterParams,
    _syncContext: string,
    id: string,
    changes: Record<string, PortEdgeChanges>,
  ): Promise<boolean> {
    // The parent port is the one kind of edge that the service is told about here. Other changes
    // are answered with false.
    const parent = changes['inputs:parent'];
    if (!parent) return false;
    const node = await storedTag(trc, params, id);
    // If several parents were set in a row, the last one counts.
    const newest = parent.creates.at(-1);
    // A new edge decides first. Otherwise the parent goes if its own edge was deleted, or if null
    // stands among the deletions. With parent p, deleting the edge to p gives null and moves the
    // tag up, while deleting an edge to q leaves p and sends nothing.
    const wanted = newest
      ? (getEdgeConnection(newest, id)?.id ?? null)
      : parent.deletes.some((gone) => gone === null || gone === parentOf(node))
        ? null
        : parentOf(node);
    // An empty text moves the tag to the top level.
    if (wanted !== parentOf(node)) await sendTag(trc, params, node, { parentGuid: wanted ?? '' });
    return true;
  },
  // Answers a name conflict with a copy of the operation under another name, and other errors with
  // null. The operation that was passed in isn't changed.
  async handleErrorToService(
    _trc: Trace,
    error: Error,
    _params: ConverterParams,
    op: GraphChangeOp,
  ): Promise<GraphChangeOp | null> {
    const isNameTaken =
      error instanceof ServiceError && error.errorType === 'DATA_CONFLICT' && error.errorKey === 'Tag.name';
    if (!isNameTaken) return null;
    if (op.changeType === 'Node:CREATE')
      return { ...op, node: { ...op.node, label: renamed(op.node.label) } };
    // An update without a label can't be helped by a new name, so it gets null like the other
    // errors.
    return op.changeType === 'Node:UPDATE' && op.node.label
      ? { ...op, node: { ...op.node, label: renamed(op.node.label) } }
      : null;
  },
} satisfies NodeConverter;

// ---------------------------------------------------------------------------------------------- saved searches

const searchRef = (id: string) => ({ id, type: CoreEntityTypes.SavedSearch });
/**
 * Replaces the whole node, so callers must pass name and query even if one of them hasn't changed.
 * A missing query is stored as an empty text.
 */
async function searchFromService(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  search: TSavedSearch,
): Promise<boolean> {
  const node = nodeFromService(
    searchRef(search.guid ?? ''),
    { version: search.updateSequenceNum, label: search.name, NodeFields: { query: search.query ?? '' } },
    {},
    { shortcut: {} },
  );
  return !(await graphTransaction.replaceNodeAndEdges(trc, syncContext, node));
}
const { SavedSearch } = CoreEntityTypes;
/**
 * Saved searches belong to the user and not to a shared or business context. The methods that send
 * them connect as the user and write to the personal context, whatever context they are given.
 */
export const SavedSearchConverter = {
  nodeType: SavedSearch,
  convertGuidFromService: (guid: string) => guid,
  convertGuidToService: (id: string) => id,
  convertFromService: traceAsync(SavedSearch, searchFromService),
  createOnService: traceAsync(
    SavedSearch,
    async (trc, params: ConverterParams, _syncContext: string, node: NodeRecord, seed: string) => {
      const { noteStore, token } = connectAsUser(params);
      const query = node.NodeFields.query as string;
      let made: TSavedSearch;
      try {
        made = await noteStore.createSearch(trc, token, { name: node.label, query, seed });
      } catch (error) {
        // As for tags.
        if (!isGuidConflict(error, 'SavedSearch')) throw error;
        // The query is included because the node is replaced as a whole and would otherwise lose
        // it.
        made = { guid: node.id, name: node.label, query, updateSequenceNum: 0 };
      }
      // The same question as for tags: a search that was deleted during the request must not be
      // written again.
      if (!(await isGoneSince(trc, params, PERSONAL_USER_CONTEXT, node, made.updateSequenceNum)))
        await searchFromService(trc, params, PERSONAL_USER_CONTEXT, made);
      return true;
    },
  ),
  updateToService: traceAsync(
    SavedSearch,
    async (trc, params: ConverterParams, _syncContext: string, id: string, change: NodeChange) => {
      const tx = params.graphTransaction;
      const node = await tx.getNode(trc, null, searchRef(id));
      if (!node) throw new NotFoundError(id, `Missing saved search ${id} from local graph storage`);
      // An empty query counts as no change, so it is neither compared nor sent. A condition that
      // fails below spreads a value without fields and thus adds nothing to `update`.
      const query = change.NodeFields?.query as string | undefined;
      // The service leaves fields that aren't named as they are.
      const update: TSavedSearch = {
        ...(change.label !== undefined && change.label !== node.label && { name: change.label }),
        ...(query && query !== node.NodeFields.query && { query }),
      };
      // If name and query are as stored, there is no request and no new version, and the local
      // node stays untouched.
      if (Object.keys(update).length > 0) {
        const { noteStore, token } = connectAsUser(params);
        const version = await noteStore.updateSearch(trc, token, { guid: id, ...update });
        // Runs after the service has accepted the update, because the version to store comes from
        // its answer.
        await storeUpdate(trc, params, PERSONAL_USER_CONTEXT, node, { ...change, version });
      }
      return true;
    },
  ),
  deleteFromService: traceAsync(
    SavedSearch,
    async (trc, params: ConverterParams, _syncContext: string, ids: readonly string[]) => {
      const { noteStore, token } = connectAsUser(params);
      for (const id of ids) {
        // The service goes first, so no node is deleted before its search is gone there. If a
        // request fails, the loop ends and the later ids aren't touched.
        await noteStore.expungeSearch(trc, token, id);
        await params.graphTransaction.deleteNode(trc, PERSONAL_USER_CONTEXT, searchRef(id));
      }
      return true;
    },
  ),
  applyEdgeChangesToService: async () => false,
} satisfies NodeConverter;

// ---------------------------------------------------------------------------------------------- promotions, features

interface PromotionStatus {
  promotionId?: string | null;
  optedOut?: boolean | null;
  shownCount?: number | null;
  timeLastShown?: number | null;
}
const { Promotion, BetaFeature } = CoreEntityTypes;
const PROMOTION = 'Promotion:';
const FEATURE = 'BetaFeature:';
/**
 * Takes the bare guid and adds the prefix itself. A node id must be cut first, as
 * promotionToService does.
 */
const promotionRef = (guid: string) => ({ id: PROMOTION + guid, type: Promotion });

async function promotionFromService(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  status: PromotionStatus,
): Promise<boolean> {
  const { promotionId, optedOut, shownCount, timeLastShown } = status;
  // A status may leave out fields. They are stored as not opted out, not shown and time 0, so that
  // later comparisons have a value to work with.
  const NodeFields = {
    optedOut: optedOut ?? false,
    shownCount: shownCount ?? 0,
    timeLastShown: timeLastShown ?? 0,
  };
  const ref = promotionRef(promotionId ?? '');
  // The status brings no sequence number, so the version is a constant and says nothing about how
  // new the node is.
  const node = nodeFromService(ref, { version: 1, label: promotionId ?? '', NodeFields });
  return !(await graphTransaction.replaceNodeAndEdges(trc, syncContext, node));
}
/**
 * Turns changed fields into the two events that the service knows, opting out and having been
 * shown. Other changes send nothing, and the result is true all the same.
 */
async function promotionToService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  id: string,
  { NodeFields = {} }: NodeChange,
): Promise<boolean> {
  const { utilityStore, token } = await connect(trc, params, syncContext);
  const guid = id.slice(PROMOTION.length);
  const stored = await params.graphTransaction.getNode(trc, null, promotionRef(guid));
  // Just the step from not opted out to opted out is sent. Repeating it sends nothing, and there
  // is no request for going back.
  const optsOut = NodeFields.optedOut === true && !stored?.NodeFields.optedOut;
  // With 100 stored, a change to 200 reports one showing and a change to 100 none. A missing time
  // or 0 doesn't count as shown.
  const isShown =
    Boolean(NodeFields.timeLastShown) && stored?.NodeFields.timeLastShown !== NodeFields.timeLastShown;
  if (optsOut) await utilityStore.promotionOptedOut(trc, token, guid);
  if (isShown) await utilityStore.promotionsShown(trc, token, [guid]);
  if (optsOut || isShown) {
    // The node is written from the service's answer and not from the change, so `shownCount`
    // follows the service's own counting. If no status comes back, the node stays as it was.
    const [status] = await utilityStore.getPromotionStatus(trc, token, [guid]);
    if (status) await promotionFromService(trc, params, syncContext, status);
  }
  return true;
}
/**
 * Makes converter methods that do nothing and give a fixed answer, for operations that aren't
 * passed on to the service.
 */
const quiet = (answer: boolean) => async () => answer;
/**
 * Creating or deleting a promotion locally sends no request. An update does, through
 * promotionToService.
 */
export const PromotionConverter = {
  nodeType: Promotion,
  convertGuidFromService: (guid: string) => PROMOTION + guid,
  convertGuidToService: (id: string) => id.slice(PROMOTION.length),
  convertFromService: traceAsync(Promotion, promotionFromService),
  createOnService: traceAsync(Promotion, quiet(true)),
  updateToService: traceAsync(Promotion, promotionToService),
  deleteFromService: traceAsync(Promotion, quiet(false)),
  applyEdgeChangesToService: quiet(false),
} satisfies NodeConverter;

async function featureFromService(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  feature: { featureKey?: unknown; isAvailable?: boolean | null },
): Promise<boolean> {
  // The key becomes part of the node id: 7 gives 'BetaFeature:7'. Keys that aren't numbers all
  // become -1 and so share a single node.
  const betaFeatureKey = typeof feature.featureKey === 'number' ? feature.featureKey : -1;
  const node = nodeFromService(
    { id: `${FEATURE}${betaFeatureKey}`, type: BetaFeature },
    { version: 1, NodeFields: { betaFeatureKey, isAvailable: feature.isAvailable ?? false } },
  );
  return !(await graphTransaction.replaceNodeAndEdges(trc, syncContext, node));
}
/**
 * Features flow one way, from the service into the graph. Local changes to them are answered
 * without a request.
 */
export const BetaFeatureConverter = {
  nodeType: BetaFeature,
  convertGuidFromService: (guid: string) => FEATURE + guid,
  convertGuidToService: (id: string) => id.slice(FEATURE.length),
  convertFromService: traceAsync(BetaFeature, featureFromService),
  createOnService: traceAsync(BetaFeature, quiet(true)),
  updateToService: traceAsync(BetaFeature, quiet(true)),
  deleteFromService: traceAsync(BetaFeature, quiet(false)),
  applyEdgeChangesToService: quiet(false),
} satisfies NodeConverter;
