/*
 * Carries tags between the service and the local graph. Tags that arrive by synchronization, tags
 * just created and tags just changed are all stored by the same function, so they get the same
 * shape. A change starts from the stored node: it is compared with the new name or parent, and the
 * service is called when they differ. The node is then stored again with the update number from
 * the reply.
 */
import { NotFoundError } from '../../core/errors';
import { firstStashEntry } from '../../core/stash';
import { type Trace, traceAsync } from '../../core/trace';
import type { TTag } from '../../protocol/service';
import { CoreEntityTypes } from '../contracts/constants';
import type { NodeRecord } from '../contracts/graph';
import { connect, connectForNode } from './contexts';
import { getEdgeConnection } from './edges';
import { settlePlaceFirst } from './returns';
import { createdBefore, edge, isGoneSince, nodeFromService, port, withFreeName } from './shared';
import type { ConverterParams, NodeConverter } from './types';

const tagRef = (id: string) => ({ id, type: CoreEntityTypes.Tag });

async function tagFromService(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  tag: TTag,
): Promise<boolean> {
  const ref = tagRef(tag.guid ?? '');
  // The parent edge runs from the parent's children port to this tag's parent port. A tag at the
  // top level gets an empty parent port.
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
  { isForNote }: { isForNote?: boolean },
): Promise<boolean> {
  const { noteStore, token } = await connect(trc, params, syncContext);
  // An error goes to createdBefore, which may answer with a tag or null instead. With null nothing
  // is stored here, yet the creation still counts as done.
  const made: TTag | null = await noteStore
    .createTag(trc, token, { seed, name: node.label, isForNote })
    .catch((error) => createdBefore(trc, params, syncContext, node, error));
  if (made && !(await isGoneSince(trc, params, syncContext, node, made.updateSequenceNum)))
    await tagFromService(trc, params, syncContext, made);
  return true;
}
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
  await settlePlaceFirst(trc, params, node);
  const { noteStore, token, syncContext } = await connectForNode(trc, params, node);
  const updateSequenceNum = await noteStore.updateTag(trc, token, { guid: node.id, ...change });
  // Storing replaces the whole node, so the unchanged fields must be filled in from the node as
  // read before the call. Renaming A to B under parent P stores B with P; without this, the rename
  // would drop the parent.
  const known: TTag = { guid: node.id, name: node.label, parentGuid: parentOf(node) };
  await tagFromService(trc, params, syncContext, { ...known, ...change, updateSequenceNum });
}
const parentOf = (node: NodeRecord): string | null => firstStashEntry(node.inputs.parent)?.srcID ?? null;

export const TagConverter = {
  nodeType: CoreEntityTypes.Tag,
  convertGuidFromService: (guid: string) => guid,
  convertGuidToService: (id: string) => id,
  convertFromService: traceAsync(CoreEntityTypes.Tag, tagFromService),
  createOnService: traceAsync(CoreEntityTypes.Tag, createTag),
  async updateToService(trc, params, _syncContext, id, { label }) {
    const node = await storedTag(trc, params, id);
    // An undefined label means that the name isn't part of the update. An equal one costs no call.
    if (label !== undefined && label !== node.label) await sendTag(trc, params, node, { name: label });
    return true;
  },
  async deleteFromService(trc, params, syncContext, ids) {
    const { noteStore, token } = await connect(trc, params, syncContext);
    // One call after another: if one fails, the remaining tags aren't tried, and the earlier ones
    // stay expunged.
    for (const id of ids) await noteStore.expungeTag(trc, token, id);
    return false;
  },
  async applyEdgeChangesToService(trc, params, _syncContext, id, changes) {
    const parent = changes['inputs:parent'];
    if (!parent) return false;
    const node = await storedTag(trc, params, id);
    const newest = parent.creates.at(-1);
    // The newest created edge wins. Without one, the tag loses its parent if the deleted edges
    // name the current parent or hold null. With parent A stored, creating B and then C gives C,
    // deleting A gives null, and deleting B leaves A, so nothing is sent.
    const wanted = newest
      ? (getEdgeConnection(newest, id)?.id ?? null)
      : parent.deletes.some((gone) => gone === null || gone === parentOf(node))
        ? null
        : parentOf(node);
    // An empty text moves the tag to the top level.
    if (wanted !== parentOf(node)) await sendTag(trc, params, node, { parentGuid: wanted ?? '' });
    return true;
  },
  async handleErrorToService(_trc, error, _params, op) {
    return withFreeName(error, 'Tag', op);
  },
} satisfies NodeConverter;
