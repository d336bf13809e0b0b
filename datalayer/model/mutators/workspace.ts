/*
 * Changes workspaces in two ways: through graph ops worked out here, or through a command that the
 * service carries out. Creating, updating, leaving and the display settings return ops, while
 * joining, asking for access, inviting and pinning only describe a command. The type of a space
 * and its default role depend on each other, so creating and updating check them together.
 * Optimistic runs also add changes to memberships, which other runs leave out.
 */
import { PermissionError, ServiceError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes } from '../../contracts/constants';
import type { GraphChangeOp, MutatorContext } from '../../contracts/graph';
import { commandPolicyOfSpace } from '../policies';
import {
  WorkspaceAccessStatusEnum,
  WorkspaceLayoutStyleSchema,
  WorkspaceType,
  WorkspaceTypeSchema,
} from '../types/containers';
import { MembershipPrivilege } from '../types/membership';
import {
  checkCount,
  GenericMutatorResultsSchema,
  getAccountProfileRef,
  mutator,
  need,
  needAllowed,
  plain,
  ref,
  remove,
  update,
} from './common';
import { relabelMemberships } from './note';
import { ownMembershipOps } from './notebook';

/**
 * workspaceLeave calls this with the name of a policy flag and the message for a refusal, and gets
 * the workspace node back.
 */
const allowedSpace = needAllowed('Workspace', commandPolicyOfSpace);
const privileges = Object.values(MembershipPrivilege);
const conflict = () => new ServiceError('DATA_CONFLICT', 'Workspace', 'Workspace.defaultRole');

/** Only open spaces have a default role, which all their members get. */
function checkRole(type: string | null | undefined, defaultRole: string | null | undefined): void {
  // Without a type neither check applies, since the role alone can't be judged here;
  // workspaceUpdate then compares it with the stored type. An open type without a role is missing
  // data, and any other type with a role is a conflict.
  if (type && type !== WorkspaceType.OPEN && defaultRole) throw conflict();
  if (type === WorkspaceType.OPEN && !defaultRole)
    throw new ServiceError('DATA_REQUIRED', 'Workspace', 'Workspace.defaultRole');
}

const workspaceCreate = mutator({
  needs: { label: 'string', type: WorkspaceTypeSchema },
  takes: { description: 'string', defaultRole: privileges },
  words: ['label', 'description'],
  answers: GenericMutatorResultsSchema,
  async execute(trc, ctx, { label, type, description, defaultRole }) {
    // The workspace belongs to the business and not to the user, so this id is used both for
    // generating the node id and for the membership.
    const owner = ctx.vaultUserID;
    if (owner === null) throw new PermissionError('Must be in a business to create a Workspace');
    checkRole(type, defaultRole);
    await checkCount(trc, ctx, 'Workspace');
    const id = await ctx.generateID(trc, owner, 'Workspace');
    // There may be no profile, and then the share count starts empty. With one, an optimistic run
    // counts that profile once; any other run stores an empty map.
    const profile = await getAccountProfileRef(trc, ctx);
    const node = ctx.createEntity(ref('Workspace', id[1]), {
      label,
      created: ctx.timestamp,
      updated: ctx.timestamp,
      description: description ?? '',
      workspaceType: type,
      accessStatus: WorkspaceAccessStatusEnum.MEMBER,
      defaultRole: defaultRole ?? null,
      internal_shareCountProfiles: ctx.isOptimistic && profile ? { [profile.id]: 1 } : {},
    });
    const ops: GraphChangeOp[] = [{ changeType: 'Node:CREATE', node, id, remoteFields: {} }];
    // These ops come after the one that creates the workspace, since they build on its node.
    if (ctx.isOptimistic) ops.push(...(await ownMembershipOps(trc, ctx, node, owner)));
    return { results: { result: node.id }, ops };
  },
});

const workspaceUpdate = mutator({
  needs: { workspace: 'ID' },
  takes: { label: 'string', description: 'string', type: WorkspaceTypeSchema, defaultRole: privileges },
  words: ['label', 'description'],
  async execute(trc, ctx, { workspace: id, label, description, type, defaultRole }) {
    const workspace = await need(trc, ctx, ref('Workspace', id), 'Not found Workspace node in update');
    checkRole(type, defaultRole);
    // Covers what checkRole lets through: a role sent without a type. The stored type decides, so
    // the role is accepted only if the space is open already.
    if (!type && defaultRole && workspace.NodeFields.workspaceType !== WorkspaceType.OPEN) throw conflict();
    const fields: Record<string, unknown> = { updated: ctx.timestamp };
    if (label != null) fields.label = label;
    // Compares with null and not for truth, so that an empty string can clear the description,
    // while a description left out keeps the old one.
    if (description != null) fields.description = description;
    if (type) fields.workspaceType = type;
    // A space that is no longer open loses its default role. checkRole has already refused a role
    // sent along with such a type, so nothing the caller asked for is dropped.
    if (type && type !== WorkspaceType.OPEN) fields.defaultRole = null;
    else if (defaultRole) fields.defaultRole = defaultRole;
    const result = plain(update(ctx, workspace, fields));
    // Only a new label concerns the memberships, so a change of description or type leaves them
    // alone.
    if (ctx.isOptimistic && label != null)
      result.ops.push(...(await relabelMemberships(trc, ctx, workspace, label)));
    return result;
  },
});

/** The service learns from the memberships that the user has left. */
const workspaceLeave = mutator({
  needs: { workspace: 'ID' },
  async execute(trc, ctx, { workspace: id }) {
    // A workspace that has gone already counts as left. This has to stand before allowedSpace, so
    // that a repeated run ends quietly and isn't refused.
    if (!(await ctx.fetchEntity(trc, ref('Workspace', id)))) return plain();
    const workspace = await allowedSpace(trc, ctx, id, 'canLeave', 'cannot leave space');
    const parent = ref('Workspace', id);
    // Asks for the user's own memberships in this workspace, so those of other members aren't
    // among the nodes to remove.
    const own = await ctx.queryGraph(trc, CoreEntityTypes.Membership, 'MembershipsForMeInParent', { parent });
    const shortcuts = Object.values(workspace.outputs.shortcut ?? {});
    // The memberships and shortcuts go first and the workspace last. If there are none of them,
    // only the workspace is removed.
    return plain(
      ...own.map(remove),
      ...shortcuts.map((edge) => remove({ id: edge.dstID, type: edge.dstType })),
      remove(workspace),
    );
  },
});

/**
 * Shared by the small setters below. Unlike workspaceUpdate it writes just the given fields and
 * leaves the updated time as it is.
 */
const updateWorkspaceFields = async (
  trc: Trace,
  ctx: MutatorContext,
  id: string,
  fields: Record<string, unknown>,
) => {
  const missing = 'Not found Workspace node in update process';
  return plain(update(ctx, await need(trc, ctx, ref('Workspace', id), missing), fields));
};
const workspaceSetLayoutStyle = mutator({
  needs: { workspace: 'ID', layoutStyle: WorkspaceLayoutStyleSchema },
  execute: (trc, ctx, { workspace, layoutStyle }) =>
    updateWorkspaceFields(trc, ctx, workspace, { layoutStyle }),
});
const workspaceSetNoteDisplayOrder = mutator({
  needs: { workspace: 'ID', noteDisplayOrder: 'ID[]' },
  // The list goes into the field as a whole, so the caller must send the complete order and not
  // only the notes that moved.
  execute: (trc, ctx, { workspace, noteDisplayOrder }) =>
    updateWorkspaceFields(trc, ctx, workspace, { noteDisplayOrder }),
});
const workspaceSetNotebookDisplayOrder = mutator({
  needs: { workspace: 'ID', notebookDisplayOrder: 'ID[]' },
  // Replaces the whole order too, in a field separate from that of the notes.
  execute: (trc, ctx, { workspace, notebookDisplayOrder }) =>
    updateWorkspaceFields(trc, ctx, workspace, { notebookDisplayOrder }),
});
const workspaceSetViewed = mutator({
  needs: { workspace: 'ID' },
  execute: (trc, ctx, { workspace }) => updateWorkspaceFields(trc, ctx, workspace, { viewed: true }),
});

/**
 * The outer call fixes the command's name when the mutator is defined, and the inner function runs
 * for each mutation. It changes nothing in the graph and passes the parameters on as they came,
 * with the business as owner.
 */
const workspaceServiceCommand =
  (command: string) => async (_trc: Trace, ctx: MutatorContext, params: object) => {
    if (ctx.vaultUserID === null) throw new PermissionError('Must be in a business to use Workspaces');
    return {
      command,
      nodeType: CoreEntityTypes.Workspace,
      params: params as Record<string, unknown>,
      owner: ctx.vaultUserID,
    };
  };
/**
 * Has no execute, like the other service commands below, so no graph ops are worked out for it
 * here.
 */
const workspaceJoin = mutator({
  needs: { workspace: 'ID' },
  onService: workspaceServiceCommand('WorkspaceJoin'),
});
const workspaceRequestAccess = mutator({
  needs: { workspace: 'ID' },
  onService: workspaceServiceCommand('WorkspaceRequestAccess'),
});
const workspaceInvite = mutator({
  needs: { workspace: 'ID', users: 'ID[]', privilege: privileges },
  onService: workspaceServiceCommand('WorkspaceInvite'),
});
/**
 * Only the workspace is required. Each of the four lists can be left out, so one command can add
 * and remove notes and notebooks together.
 */
const workspacePinnedContentsUpdate = mutator({
  needs: { workspace: 'ID' },
  takes: { noteIDsToAdd: 'ID[]', noteIDsToRemove: 'ID[]', nbIDsToAdd: 'ID[]', nbIDsToRemove: 'ID[]' },
  onService: workspaceServiceCommand('WorkspaceUpdatePinnedContents'),
});
const workspaceChangePinnedContentPosition = mutator({
  needs: { workspace: 'ID', contentNodeID: 'string', index: 'int' },
  onService: workspaceServiceCommand('WorkspaceChangePinnedContentPosition'),
});

export const workspaceMutators = {
  workspaceCreate,
  workspaceUpdate,
  workspaceJoin,
  workspaceLeave,
  workspaceRequestAccess,
  workspaceInvite,
  workspaceSetLayoutStyle,
  workspaceSetNoteDisplayOrder,
  workspaceSetNotebookDisplayOrder,
  workspaceSetViewed,
  workspacePinnedContentsUpdate,
  workspaceChangePinnedContentPosition,
};
