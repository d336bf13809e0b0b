/** What other people have shared with the user: accepted shares and open invitations. */
import { GraphQLInputObjectType, GraphQLList, GraphQLNonNull, GraphQLObjectType } from 'graphql';
import { firstStashEntry } from '../../../core/stash';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord, SortKey } from '../../contracts/graph';
import type { EntryOrFactory, ResolverContext } from '../../contracts/plugins';
import { shareKeyOf } from '../../convert/membership';
import { convertGuidToService } from '../../convert/registry';
import { sharedNoteSyncContext } from '../../convert/shareContexts';
import { LazyNode } from '../../engine/surface/lazyNode';
import { validateDB } from '../../engine/surface/requestContext';
import { IndexOrder, type RequestContext } from '../../engine/surface/schema';
import { always, enumType } from '../../engine/surface/types';
import { readRows } from '../lists';
import { reportSlowQuery } from '../slowQueries';

/**
 * Reads memberships and invitations in one common order, then filters each list. The pass over the
 * memberships also collects what they cover, and the pass over the invitations reads those sets to
 * drop what has been taken up already, so the two can't be swapped. What remains is wrapped in
 * lazy nodes that share the context's watcher. The plugin at the end builds the result type and
 * binds the resolver to it.
 */
const { Invitation, Membership, Notebook, Workspace } = CoreEntityTypes;

/**
 * The index gives the ids in sorted order, then one batch loads the nodes. Ids for which no node
 * comes back are dropped.
 */
async function readAll(context: ResolverContext, type: string, sort: SortKey): Promise<NodeRecord[]> {
  const ids = readRows(context, type, { filters: [], sorts: [sort] }).found.map(({ id }) => id);
  const nodes = await validateDB(context).batchGetNodes(context, type, ids);
  return nodes.filter((node) => node !== null);
}

async function sharedWithMe(
  _parent: unknown,
  { sort }: { sort?: Partial<SortKey> | null },
  context: ResolverContext,
) {
  const start = Date.now();
  const { combined } = (context as RequestContext).store!;
  // Without a sort, the latest created come first. A sort without an order is ascending: { field:
  // 'label' } gives label ASC, and an empty object gives created ASC.
  const order: SortKey = { field: sort?.field ?? 'created', order: sort?.order ?? (sort ? 'ASC' : 'DESC') };
  const [allMemberships, allInvitations] = await Promise.all([
    readAll(context, Membership, order),
    readAll(context, Invitation, order),
  ]);

  const accepted = new Set<string>();
  const noteContexts = new Set<string>();
  const memberships = allMemberships.filter(({ id, NodeFields, inputs, outputs, syncContexts }) => {
    const parent = firstStashEntry(inputs.parent);
    const recipient = firstStashEntry(outputs.recipient);
    const sharer = firstStashEntry(outputs.sharer);
    if (!parent || parent.srcType === Workspace || !recipient || !sharer || !NodeFields.recipientIsMe)
      return false;
    // Converted to the service's form, since the invitations are looked up in that form below.
    accepted.add(convertGuidToService(parent.srcID, parent.srcType));
    if (parent.srcType === Notebook) accepted.add(shareKeyOf(id));
    for (const syncContext of syncContexts) noteContexts.add(syncContext);
    // A share whose recipient is also its sharer isn't listed, but by now it has filled both sets,
    // so it still hides its invitation.
    return recipient.dstID !== sharer.dstID;
  });
  const invitations = allInvitations.filter(({ id, NodeFields }) => {
    const guid = convertGuidToService(id, Invitation);
    // A note that is readable through its notebook may still have an invitation of its own.
    const isOpen = NodeFields.invitationType !== 'NOTE' || noteContexts.has(sharedNoteSyncContext(guid));
    // An invitation is dropped only if both hold. If a note's guid is accepted but no membership
    // carries the note's own sync context, isOpen is false and the invitation stays.
    return !accepted.has(guid) || !isOpen;
  });
  reportSlowQuery('SharedWithMe', start);
  const lazy = (node: NodeRecord) => new LazyNode(combined, context.watcher, node);
  return { memberships: memberships.map(lazy), invitations: invitations.map(lazy) };
}

const Sort = new GraphQLInputObjectType({
  name: 'SharedWithMeSort',
  fields: {
    field: { type: enumType('SharedWithMeField', ['created', 'label']) },
    order: { type: IndexOrder },
  },
});
export const sharedWithMePlugin: EntryOrFactory = ({ NodeGraphQLTypes }) => {
  const listOf = (type: string) => ({
    type: new GraphQLList(new GraphQLNonNull(NodeGraphQLTypes[type]!)),
    ...always,
  });
  return {
    type: new GraphQLObjectType({
      name: 'SharedWithMeResult',
      // A function, so that the node types are looked up when GraphQL needs the fields, not while
      // the plugin is set up.
      fields: () => ({ memberships: listOf(Membership), invitations: listOf(Invitation) }),
    }),
    ...always,
    args: { sort: { type: Sort } },
    resolve: sharedWithMe as never,
  };
};
