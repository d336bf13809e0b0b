/** Computed fields for screens: what the user may do, with how many people something is shared, and pictures. */
import { NotFoundError, NoUserError } from '../../../core/errors';
import { keyStringForUserID } from '../../../core/ids';
import { firstStashEntry } from '../../../core/stash';
import { isImage } from '../../../qdml';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord, NodeRef } from '../../contracts/graph';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { validateDB } from '../../engine/surface/requestContext';
import { always, schemaToGraphQLType } from '../../engine/surface/types';
import {
  commandPolicyOfNote,
  commandPolicyOfNotebook,
  commandPolicyOfSpace,
  FolderCommandPolicySchema,
  GraphQLPermissionContext,
  NoteCommandPolicySchema,
  type PermissionContext,
} from '../../model/policies';
import { MembershipRecipientType } from '../../model/types/membership';
import { resolveUrl, type UrlMaker } from './blobs';

const { Attachment, Note, Notebook, Workspace, Profile, User } = CoreEntityTypes;

export function PermissionResolver(): Record<string, ResolverEntry> {
  const NoteCommandPolicy = schemaToGraphQLType(NoteCommandPolicySchema, 'NoteCommandPolicy', false);
  // Made once and used for both notebooks and workspaces. A GraphQL schema doesn't accept two
  // different types with one name, so building it separately in each entry would fail.
  const FolderCommandPolicy = schemaToGraphQLType(FolderCommandPolicySchema, 'FolderCommandPolicy', false);
  const entry = (
    type: ResolverEntry['type'],
    policyOf: (id: string, context: PermissionContext) => Promise<unknown>,
  ): ResolverEntry => ({
    type,
    args: {},
    // Each resolution gets its own permission context, so nothing kept in one is carried over to
    // another node or request.
    resolve: ({ id }: { id: string }, _args: never, context) =>
      policyOf(id, new GraphQLPermissionContext(context)),
  });
  return {
    'Note.CommandPolicy': entry(NoteCommandPolicy, commandPolicyOfNote),
    'Notebook.CommandPolicy': entry(FolderCommandPolicy, commandPolicyOfNotebook),
    'Workspace.CommandPolicy': entry(FolderCommandPolicy, commandPolicyOfSpace),
  };
}

/**
 * The IDs are the keys of the stored object, and its values aren't used. A missing node or field
 * gives an empty list.
 */
const profileIDs = (node: NodeRecord | null): string[] =>
  Object.keys((node?.NodeFields.internal_shareCountProfiles as object | null | undefined) ?? {});

/** Counts people, not profiles, since one person may have several. */
async function shareCount(context: ResolverContext, ref: NodeRef): Promise<number> {
  const db = validateDB(context);
  const node = await db.getNode(context, ref);
  // Unknown doesn't mean nobody, and says nothing about the containers either.
  if (!node?.NodeFields.internal_shareCountProfiles) return 0;
  // A set, because the same profile may be listed on the note and again on its containers.
  const found = new Set<string>();
  let container: NodeRecord | null = node;
  // Climbs from the node through its first parent edge, adding the profiles of each level. It ends
  // at a node without a parent, or at a parent that isn't stored.
  while (container) {
    for (const id of profileIDs(container)) found.add(id);
    const above = firstStashEntry(container.inputs.parent);
    container = above ? await db.getNode(context, { id: above.srcID, type: above.srcType }) : null;
  }
  const ids = [...found];
  const profiles = await db.batchGetNodes(context, Profile, ids);
  // Profiles are matched to IDs by position, so ids must keep its order. Each counts under its
  // rootID, or under its own ID if it has none or isn't stored. If p1 has no rootID while p2 and
  // p3 share the rootID r, the three profiles make two people.
  return new Set(ids.map((id, i) => profiles[i]?.NodeFields.rootID ?? id)).size;
}
export const ShareCountResolver = (): Record<string, ResolverEntry> =>
  Object.fromEntries(
    [Note, Notebook, Workspace].map((type) => [
      `${type}.shareCount`,
      {
        type: schemaToGraphQLType('number'),
        ...always,
        args: {},
        // The type comes from the enclosing map, as the parent is used only for its ID.
        resolve: ({ id }: { id: string }, _args: never, context) => shareCount(context, { id, type }),
      } satisfies ResolverEntry,
    ]),
  );

/**
 * Older versions didn't store whether somebody has accepted. Then everybody with an account counts as having done so.
 */
export const AcceptanceResolver = (): Record<string, ResolverEntry> => ({
  'Membership.hasAccepted': {
    type: schemaToGraphQLType('boolean'),
    ...always,
    args: {},
    // Needs the whole node record as parent, not just an ID. Because of ??, a stored false stays
    // false even for a recipient with an account; only null or undefined falls back to the
    // recipient type.
    resolve({ NodeFields: { hasAccepted, recipientType } }: NodeRecord) {
      const hasAccount =
        recipientType === MembershipRecipientType.USER || recipientType === MembershipRecipientType.BUSINESS;
      return hasAccepted ?? hasAccount;
    },
  },
});

/**
 * The node to read and the owner given to makeUrl are separate, since pictures of people aren't
 * filed under the node's ID. No hash is known for these addresses, so null is passed.
 */
async function cachedUrl(
  context: ResolverContext,
  ref: NodeRef,
  owner: string,
  field: string,
  makeUrl: UrlMaker,
): Promise<string | null> {
  const { node } = await validateDB(context).getNodeWithContext(context, ref);
  if (!node) throw new NotFoundError(ref.id, 'not found');
  const url = node.NodeFields[field] as string | null;
  // Checked before the user is looked up, so a node without a picture gives null even if nobody is
  // signed in.
  if (!url) return null;
  const userID = await context.multiUserProvider.getCurrentUserID(context.trc, context.watcher);
  if (userID === null) throw new NoUserError('Missing current user');
  return makeUrl(owner, null, url, keyStringForUserID(userID));
}
/** The service's thumbnail shows a note's first picture. Until the service has that, the device's own file is used. */
async function unsentPictureUrl(
  context: ResolverContext,
  note: NodeRef,
  makeUrl: UrlMaker,
): Promise<string | null> {
  const db = validateDB(context);
  const found = await db.traverseGraph(context, note, [
    { edge: ['outputs', 'attachments'], type: Attachment },
  ]);
  if (!found.length) return null;
  const attachments = await db.batchGetNodes(
    context,
    Attachment,
    found.map(({ id }) => id),
  );
  // Takes the first image in the order of the traversal. Attachments that couldn't be read may be
  // null in the list, hence the optional access.
  const first = attachments.find((node) => isImage(node?.NodeFields.mime));
  // Version 0 is taken to mean that the service doesn't have the attachment yet. Only the first
  // picture decides: if that one has been sent, the result is null even when a later picture
  // hasn't.
  return first?.version === 0 ? resolveUrl(context, first, first.NodeFields.data, makeUrl) : null;
}
export function UrlResolver(makeUrl?: UrlMaker): Record<string, ResolverEntry> {
  // Without a maker there are no entries at all, so these fields aren't defined by this resolver.
  if (!makeUrl) return {};
  // A given owner replaces the node's ID, so all pictures of users and profiles are filed under
  // one owner.
  const entry = (type: string, field: string, owner?: string): ResolverEntry => ({
    type: schemaToGraphQLType('url?'),
    args: {},
    resolve: ({ id }: { id: string }, _args: never, context) =>
      cachedUrl(context, { id, type }, owner ?? id, field, makeUrl),
  });
  return {
    'User.photoUrl': entry(User, 'photoUrl', 'UPP'),
    'Profile.photoUrl': entry(Profile, 'photoUrl', 'UPP'),
    'Note.thumbnailUrl': {
      type: schemaToGraphQLType('url?'),
      args: {},
      // The local picture is tried first. The stored thumbnail is read only if that gives null,
      // which is also the case when the unsent picture has no address yet.
      resolve: async ({ id }: { id: string }, _args: never, context) =>
        (await unsentPictureUrl(context, { id, type: Note }, makeUrl)) ??
        cachedUrl(context, { id, type: Note }, id, 'thumbnailUrl', makeUrl),
    },
  };
}
