/** Finds the notebook or space for a note, and what takes its place when it is gone. */
import { md5 } from '../../core/md5';
import { firstStashEntry, isStashEmpty } from '../../core/stash';
import type { Trace } from '../../core/trace';
import { heirSeed, serviceGuid } from '../../protocol/ids';
import { mostPrivate } from '../../protocol/rights';
import {
  CoreEntityTypes,
  PERSONAL_USER_CONTEXT,
  PERSONAL_USER_REF,
  VAULT_USER_CONTEXT,
} from '../contracts/constants';
import type { GraphReader, MutatorContext, NodeRecord, NodeRef, Watcher } from '../contracts/graph';
import { ref } from './mutators/common';

export const getNoteParentID = (note: NodeRecord): string | null =>
  firstStashEntry(note.inputs.parent)?.srcID ?? null;

/** What is needed to find a container. Queries find it in the same way. */
export type ContainerReader = Pick<
  MutatorContext,
  'fetchEntity' | 'fetchEntities' | 'traverseGraph' | 'queryGraph'
>;
export const readerOver = (graph: GraphReader, watcher: Watcher | null = null): ContainerReader => ({
  fetchEntity: (trc, node) => graph.getNode(trc, watcher, node),
  fetchEntities: (trc, type, ids) => graph.batchGetNodes(trc, watcher, type, ids),
  traverseGraph: (trc, start, path) => graph.traverseGraph(trc, watcher, start, path),
  queryGraph: (trc, type, query, args) => graph.queryGraph(trc, watcher, type, query, args),
});
/** The notebook or tag that goes on for one that the service has lost: its seed and id. */
export function placeAfter({ id, type }: NodeRef, owner: number): [seed: string, id: string] {
  const seed = md5(heirSeed(id));
  return [seed, serviceGuid(seed, owner, type)];
}
export const fetchContainer = async (
  trc: Trace,
  ctx: Pick<ContainerReader, 'fetchEntity'> & { userID?: number },
  id: string,
): Promise<NodeRecord | null> =>
  (await ctx.fetchEntity(trc, ref('Notebook', id))) ??
  (await ctx.fetchEntity(trc, ref('Workspace', id))) ??
  (await ctx.fetchEntity(trc, ref('Notebook', placeAfter(ref('Notebook', id), ctx.userID ?? 0)[1])));

/** The service decides whether a note may go there. */
export const canWriteNoteToContainer = async (
  _trc: Trace,
  _ctx: ContainerReader,
  container: NodeRecord | null,
): Promise<boolean> => container !== null;

/**
 * Where a new note goes: without a wanted place, into the default notebook. What was meant for another place, or for another
 * note, goes into a notebook of one's own instead: nothing private may go to colleagues.
 */
export async function getContainerForCreate(
  trc: Trace,
  ctx: ContainerReader,
  id: string | null | undefined,
  staysPrivate = false,
): Promise<NodeRecord | null> {
  const wanted = id ? await fetchContainer(trc, ctx, id) : null;
  if (await canWriteNoteToContainer(trc, ctx, wanted)) return wanted;
  return ((id || staysPrivate) && (await getOwnNotebook(trc, ctx))) || getDefaultNotebook(trc, ctx);
}

/** The notebook to which the user has an edge of that name. */
export async function getNotebookAt(
  trc: Trace,
  ctx: ContainerReader,
  port: 'defaultNotebook' | 'userNotebook',
): Promise<NodeRecord | null> {
  const path = [{ edge: ['outputs', port] as ['outputs', string], type: CoreEntityTypes.Notebook }];
  const [hit] = await ctx.traverseGraph(trc, PERSONAL_USER_REF, path);
  return hit ? ctx.fetchEntity(trc, hit) : null;
}
/**
 * The default notebook. If the chosen one has gone, the oldest of one's own takes over, before the service has said so:
 * nothing private may go to colleagues.
 */
export const getDefaultNotebook = async (trc: Trace, ctx: ContainerReader): Promise<NodeRecord | null> =>
  (await getNotebookAt(trc, ctx, 'defaultNotebook')) ??
  (await getOwnNotebook(trc, ctx)) ??
  (await getNotebookAt(trc, ctx, 'userNotebook'));

/** In a business, nobody else reads the notebook that the user always has. */
export const isReadByOthers = ({ syncContexts, outputs }: NodeRecord): boolean =>
  syncContexts.includes(PERSONAL_USER_CONTEXT) && !isStashEmpty(outputs.memberships);

/** The notebook for what has no other place in the person's own account. */
export async function getOwnNotebook(
  trc: Trace,
  ctx: ContainerReader,
  except?: string,
): Promise<NodeRecord | null> {
  const isOwn = (node: NodeRecord<'Notebook'> | null): node is NodeRecord<'Notebook'> =>
    node !== null &&
    node.id !== except &&
    node.syncContexts.includes(PERSONAL_USER_CONTEXT) &&
    node.NodeFields.isPartialNotebook !== true;
  const { Notebook } = CoreEntityTypes;
  const ids = (await ctx.queryGraph(trc, Notebook, 'Notebooks', {})).map(({ id }) => id);
  const own = (await ctx.fetchEntities(trc, Notebook, ids)).filter(isOwn);
  const notebook = mostPrivate(own, (node) => ({
    isReadByOthers: isReadByOthers(node),
    isDefault: !isStashEmpty(node.inputs.userForDefaultNotebook),
    created: Number(node.NodeFields.created),
  }));
  return notebook ?? null;
}
/** Where something goes on in its account when its notebook is gone: notes of a business can be restored only within it. */
export const getHomeOf = (
  trc: Trace,
  ctx: ContainerReader,
  { syncContexts }: Pick<NodeRecord, 'syncContexts'>,
  except?: string,
): Promise<NodeRecord | null> =>
  syncContexts.includes(VAULT_USER_CONTEXT)
    ? getNotebookAt(trc, ctx, 'userNotebook')
    : getOwnNotebook(trc, ctx, except);
