/** Works out which commands the current user may apply to a note, notebook or space, from the local graph alone. */
import { firstStashEntry, isStashEmpty } from '../../core/stash';
import type { Trace } from '../../core/trace';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { MutatorContext, NodeRecord, NodeRef } from '../contracts/graph';
import type { ResolverContext } from '../contracts/plugins';
import { highestPrivilege, MembershipPrivilege, MembershipRecipientType } from './types/membership';

/** How policies read the graph, in a mutation or in a query. */
export interface PermissionContext {
  getNode(ref: NodeRef): Promise<NodeRecord | null>;
  getMembershipsForMe(parent: NodeRef): Promise<(NodeRecord | null)[]>;
}

export class MutationPermissionContext implements PermissionContext {
  private readonly trc: Trace;
  private readonly ctx: MutatorContext;
  constructor(trc: Trace, ctx: MutatorContext) {
    this.trc = trc;
    this.ctx = ctx;
  }
  getNode(ref: NodeRef) {
    return this.ctx.fetchEntity(this.trc, ref);
  }
  async getMembershipsForMe(parent: NodeRef) {
    const type = CoreEntityTypes.Membership;
    const found = await this.ctx.queryGraph(this.trc, type, 'MembershipsForMeInParent', { parent });
    return found.length
      ? this.ctx.fetchEntities(
          this.trc,
          type,
          found.map(({ id }) => id),
        )
      : [];
  }
}

export class GraphQLPermissionContext implements PermissionContext {
  private readonly context: ResolverContext;
  constructor(context: ResolverContext) {
    this.context = context;
  }
  async getNode(ref: NodeRef) {
    return this.context.db?.getNode(this.context, ref) ?? null;
  }
  async getMembershipsForMe(parent: NodeRef) {
    const { db } = this.context;
    if (!db) return [];
    const type = CoreEntityTypes.Membership;
    const found = await db.queryGraph(this.context, type, 'MembershipsForMeInParent', { parent });
    const ids = found.map(({ id }) => id);
    return ids.length ? db.batchGetNodes(this.context, type, ids) : [];
  }
}

/** The current user's memberships of a node. */
export const getOwnMemberships = async (node: NodeRef, context: PermissionContext): Promise<NodeRecord[]> =>
  (await context.getMembershipsForMe({ id: node.id, type: node.type })).filter((found) => found !== null);

const flags = <const T extends readonly string[]>(...list: T) => list as readonly T[number][];
const NOTE_FLAGS = flags(
  'canDuplicate',
  'canEditContent',
  'canEditLabel',
  'canEmail',
  'canExpunge',
  'canMove',
  'canMoveToTrash',
  'canRestoreFromTrash',
  'canSeeVersionHistory',
  'canShare',
  'canSharePublicly',
  'canTag',
  'canCreateTag',
  'canUpdateMetadata',
);
const FOLDER_FLAGS = flags(
  'canCreateFolder',
  'canCreateNote',
  'canEditLabel',
  'canExpunge',
  'canLeave',
  'canMakeDefault',
  'canMove',
  'canSetDefaultPrivilege',
  'canShare',
  'canStack',
  'canStore',
  'canUpdateDescription',
  'canUpdateType',
);
export type NoteCommandPolicy = Record<(typeof NOTE_FLAGS)[number], boolean>;
export type FolderCommandPolicy = Record<(typeof FOLDER_FLAGS)[number], boolean>;
const schemaOf = <K extends string>(list: readonly K[]) =>
  Object.fromEntries(list.map((flag) => [flag, 'boolean'])) as Record<K, 'boolean'>;
export const NoteCommandPolicySchema = schemaOf(NOTE_FLAGS);
export const FolderCommandPolicySchema = schemaOf(FOLDER_FLAGS);

/** Makes a policy. Flags that aren't named are false. */
const policy = <K extends string>(list: readonly K[], given: Partial<Record<K, boolean>> = {}) =>
  Object.fromEntries(list.map((flag) => [flag, given[flag] ?? false])) as Record<K, boolean>;

const { READ, EDIT, MANAGE } = MembershipPrivilege;
const isPersonal = (node: NodeRecord) => node.syncContexts.includes(PERSONAL_USER_CONTEXT);
const isBusiness = (node: NodeRecord) => node.syncContexts.includes(VAULT_USER_CONTEXT);
const isSharedNote = (node: NodeRecord) =>
  node.syncContexts.some((name) => name.split(':')[0]!.includes('SharedNote'));

async function parentOf(node: NodeRecord | null, context: PermissionContext): Promise<NodeRecord | null> {
  const edge = firstStashEntry(node?.inputs.parent);
  return edge ? context.getNode({ id: edge.srcID, type: edge.srcType }) : null;
}

async function ownPrivilege(node: NodeRecord, context: PermissionContext): Promise<MembershipPrivilege> {
  let privilege: MembershipPrivilege = READ;
  for (const { NodeFields } of await getOwnMemberships(node, context)) {
    const { USER, BUSINESS } = MembershipRecipientType;
    if (NodeFields.recipientType !== USER && NodeFields.recipientType !== BUSINESS) continue;
    const granted = NodeFields.privilege;
    if (granted === EDIT || granted === MANAGE) privilege = highestPrivilege(privilege, granted);
    if (privilege === MANAGE) break;
  }
  return privilege;
}

async function permissionsOf(
  node: NodeRecord,
  parents: readonly (NodeRecord | null)[],
  context: PermissionContext,
) {
  let parentPermission: MembershipPrivilege = READ;
  for (const parent of parents) {
    if (parentPermission === MANAGE) break;
    if (parent) parentPermission = highestPrivilege(parentPermission, await ownPrivilege(parent, context));
  }
  const countsItself = node.type !== CoreEntityTypes.Note || isSharedNote(node);
  const nodePermission = countsItself
    ? highestPrivilege(await ownPrivilege(node, context), parentPermission)
    : parentPermission;
  return { nodePermission, parentPermission };
}

export async function commandPolicyOfNote(
  id: string,
  context: PermissionContext,
): Promise<NoteCommandPolicy> {
  const note = await context.getNode({ id, type: CoreEntityTypes.Note });
  if (!note) return policy(NOTE_FLAGS);
  const isTrashed = Boolean(note.NodeFields.deleted);
  const isLive = !isTrashed;
  if (isPersonal(note))
    return {
      ...policy(NOTE_FLAGS, Object.fromEntries(NOTE_FLAGS.map((flag) => [flag, true]))),
      canEditContent: isLive,
      canEditLabel: isLive,
      canMoveToTrash: isLive,
      canTag: isLive,
      canCreateTag: isLive,
      canRestoreFromTrash: isTrashed,
    };

  const parent = await parentOf(note, context);
  const space = parent?.type === CoreEntityTypes.Notebook ? await parentOf(parent, context) : null;
  const { nodePermission, parentPermission } = await permissionsOf(note, [parent, space], context);
  const business = isBusiness(note);
  const editParent = parentPermission !== READ;
  if (nodePermission === READ) return policy(NOTE_FLAGS, { canDuplicate: editParent });
  return policy(NOTE_FLAGS, {
    canDuplicate: editParent,
    canEditContent: isLive,
    canEditLabel: isLive,
    canEmail: business,
    canSeeVersionHistory: business,
    canMove: editParent,
    canMoveToTrash: editParent && isLive,
    canRestoreFromTrash: business && isTrashed,
    canShare: nodePermission === MANAGE,
    canSharePublicly: nodePermission === MANAGE,
    canTag: (business || parent !== null) && isLive,
    canCreateTag: business && isLive,
    canUpdateMetadata: true,
  });
}

export async function commandPolicyOfNotebook(
  id: string,
  context: PermissionContext,
): Promise<FolderCommandPolicy> {
  const notebook = await context.getNode({ id, type: CoreEntityTypes.Notebook });
  if (!notebook || notebook.NodeFields.isPartialNotebook) return policy(FOLDER_FLAGS);
  const isDefault = !isStashEmpty(notebook.inputs.userForDefaultNotebook);
  if (isPersonal(notebook))
    return policy(FOLDER_FLAGS, {
      canCreateNote: true,
      canEditLabel: true,
      canShare: true,
      canStack: true,
      canStore: true,
      canExpunge: !isDefault,
      canMakeDefault: !isDefault,
    });

  const isUserNotebook = !isStashEmpty(notebook.inputs.userForUserNotebook);
  const parent = await parentOf(notebook, context);
  const business = isBusiness(notebook);
  const inWorkspace = Boolean(notebook.NodeFields.inWorkspace);
  const { nodePermission, parentPermission } = await permissionsOf(notebook, [parent], context);
  const canLeave = !(isUserNotebook || isDefault || (business && inWorkspace && parent !== null));
  if (nodePermission === READ) return policy(FOLDER_FLAGS, { canLeave, canStack: true });
  const isAlone = Object.keys(notebook.outputs.memberships ?? {}).length <= 1;
  return policy(FOLDER_FLAGS, {
    canCreateNote: true,
    canEditLabel: business,
    // Nobody else could delete it, nor bring back its notes once its only member has left.
    canExpunge:
      business && nodePermission === MANAGE && isAlone && !inWorkspace && !isUserNotebook && !isDefault,
    canStore: business,
    canLeave,
    canMakeDefault: business && !isDefault,
    canMove:
      business &&
      !isUserNotebook &&
      ((!inWorkspace && nodePermission === MANAGE) || parentPermission === MANAGE),
    canShare: nodePermission === MANAGE && !isUserNotebook,
    canStack: true,
  });
}

export async function commandPolicyOfSpace(
  id: string,
  context: PermissionContext,
): Promise<FolderCommandPolicy> {
  const space = await context.getNode({ id, type: CoreEntityTypes.Workspace });
  if (!space) return policy(FOLDER_FLAGS);
  const { nodePermission } = await permissionsOf(space, [], context);
  const canEdit = nodePermission !== READ;
  const canManage = nodePermission === MANAGE;
  return policy(FOLDER_FLAGS, {
    canCreateFolder: canEdit,
    canCreateNote: canEdit,
    canEditLabel: canEdit,
    canStore: canEdit,
    canUpdateDescription: canEdit,
    canLeave: true,
    canSetDefaultPrivilege: canManage,
    canShare: canManage,
    canUpdateType: canManage,
  });
}
