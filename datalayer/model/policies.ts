/**
 * Which commands the current user may apply to a note, notebook or space. The facts come from the local graph alone.
 */
import { firstStashEntry, isStashEmpty } from '../../core/stash';
import type { Trace } from '../../core/trace';
import {
  canExpungeFromTrash,
  FOLDER_RIGHTS,
  type FolderRights,
  Level,
  NO_FOLDER_RIGHTS,
  NO_NOTE_RIGHTS,
  NOTE_RIGHTS,
  type NoteFacts,
  type NoteRights,
  rightsToNote,
  rightsToNotebook,
  rightsToSpace,
} from '../../protocol/rights';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { MutatorContext, NodeRecord, NodeRef } from '../contracts/graph';
import type { ResolverContext } from '../contracts/plugins';
import { MembershipRecipientType } from './types/membership';

/** How policies read the graph, in a mutation or in a query. */
export interface PermissionContext {
  /**
   * Null for a node that isn't in the graph. If it is the one asked about, the policy grants
   * nothing.
   */
  getNode<T extends string>(ref: NodeRef<T>): Promise<NodeRecord<T> | null>;
  getMembershipsForMe(parent: NodeRef): Promise<(NodeRecord<'Membership'> | null)[]>;
}

type MutationReader = Pick<MutatorContext, 'fetchEntity' | 'fetchEntities' | 'queryGraph'>;
export class MutationPermissionContext implements PermissionContext {
  private readonly trc: Trace;
  private readonly ctx: MutationReader;
  constructor(trc: Trace, ctx: MutationReader) {
    this.trc = trc;
    this.ctx = ctx;
  }
  getNode<T extends string>(ref: NodeRef<T>) {
    return this.ctx.fetchEntity(this.trc, ref);
  }
  async getMembershipsForMe(parent: NodeRef) {
    const type = CoreEntityTypes.Membership;
    // The query only tells which memberships there are; their privileges are read from the nodes
    // fetched afterwards.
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
  async getNode<T extends string>(ref: NodeRef<T>) {
    // Without a database nothing is known, and the policies come out as for a missing node.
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
export const getOwnMemberships = async (
  node: NodeRef,
  context: PermissionContext,
): Promise<NodeRecord<'Membership'>[]> =>
  (await context.getMembershipsForMe({ id: node.id, type: node.type })).filter((found) => found !== null);

/**
 * Makes a schema from a list of flags, such as `{ canShare: 'boolean' }` from `['canShare']`, so
 * that the schema follows when the list of rights changes.
 */
const schemaOf = <K extends string>(rights: readonly K[]) =>
  Object.fromEntries(rights.map((right) => [right, 'boolean'])) as Record<K, 'boolean'>;
export const NoteCommandPolicySchema = schemaOf(NOTE_RIGHTS);
export const FolderCommandPolicySchema = schemaOf(FOLDER_RIGHTS);

export const isPersonal = (node: NodeRecord) => node.syncContexts.includes(PERSONAL_USER_CONTEXT);
const isBusiness = (node: NodeRecord) => node.syncContexts.includes(VAULT_USER_CONTEXT);
/**
 * Only the part before the colon is looked at: `SharedNote:1` counts, whatever number follows.
 */
const isSharedNote = (node: NodeRecord) =>
  node.syncContexts.some((name) => name.split(':')[0]!.includes('SharedNote'));

/**
 * The edge runs from parent to child, so the parent is at its source end. A null node gives null,
 * which lets callers go on from note to notebook to space without checks in between.
 */
async function parentOf(node: NodeRecord | null, context: PermissionContext): Promise<NodeRecord | null> {
  const edge = firstStashEntry(node?.inputs.parent);
  return edge ? context.getNode({ id: edge.srcID, type: edge.srcType }) : null;
}

/**
 * A privilege that `Level` doesn't know counts as READ.
 */
const grantedBy = ({ NodeFields }: NodeRecord<'Membership'>): number =>
  Level[NodeFields.privilege] ?? Level.READ;
/** What the user's own memberships grant. Those of addresses don't count. */
async function levelOf(node: NodeRecord | null, context: PermissionContext): Promise<number> {
  // A missing node gives NONE, but one that is in the graph gives at least READ, even without
  // memberships. So a user whose only membership is MANAGE for an address comes out with READ.
  if (!node) return Level.NONE;
  const { USER, BUSINESS } = MembershipRecipientType;
  const counted = (await getOwnMemberships(node, context)).filter(
    ({ NodeFields: { recipientType } }) => recipientType === USER || recipientType === BUSINESS,
  );
  return Math.max(Level.READ, ...counted.map(grantedBy));
}

/** An invitation gives nothing before it is accepted. */
async function levelsOfOthers(folder: NodeRecord, context: PermissionContext): Promise<number[]> {
  const levels: number[] = [];
  for (const { dstID } of Object.values(folder.outputs.memberships ?? {})) {
    const membership = await context.getNode({ id: dstID, type: CoreEntityTypes.Membership });
    // The user's own memberships hang on the same port and must not pass for somebody else's.
    if (!membership || membership.NodeFields.recipientIsMe) continue;
    // Only an explicit false marks an open invitation; a membership without the field counts as
    // accepted. NONE is pushed rather than left out, because `isSeenByOthers` goes by the length
    // of the list.
    levels.push(membership.NodeFields.hasAccepted === false ? Level.NONE : grantedBy(membership));
  }
  return levels;
}

/** Whether somebody else is in the notebook or its space, or invited there. */
export const isSeenByOthers = async (notebook: NodeRecord, context: PermissionContext): Promise<boolean> =>
  notebook.NodeFields.inWorkspace === true || (await levelsOfOthers(notebook, context)).length > 0;

/**
 * Gathers the facts once for both `commandPolicyOfNote` and `mayLeaveTrash`, so that the two judge
 * a note alike. Null means that the note isn't in the graph.
 */
async function factsOfNote(id: string, context: PermissionContext): Promise<NoteFacts | null> {
  const note = await context.getNode({ id, type: CoreEntityTypes.Note });
  if (!note) return null;
  const isOwn = isPersonal(note);
  const isSinglyShared = isSharedNote(note);
  // The folders of a personal note aren't looked up: `isInKnownFolder` is then false and both
  // folder levels are NONE, so its rights have to follow from `isOwn`.
  const parent = isOwn ? null : await parentOf(note, context);
  const isInNotebook = parent?.type === CoreEntityTypes.Notebook;
  // A note is either in a notebook, whose own parent is then the space, or directly in a space. In
  // the second case `notebookLevel` is NONE and the parent itself gives `spaceLevel`.
  const space = isInNotebook ? await parentOf(parent, context) : parent;
  return {
    isOwn,
    isBusiness: isBusiness(note),
    isTrashed: Boolean(note.NodeFields.deleted),
    isSinglyShared,
    isInKnownFolder: parent !== null,
    noteLevel: isSinglyShared && !isOwn ? await levelOf(note, context) : Level.NONE,
    notebookLevel: isInNotebook ? await levelOf(parent, context) : Level.NONE,
    spaceLevel: await levelOf(space, context),
  };
}
export async function commandPolicyOfNote(id: string, context: PermissionContext): Promise<NoteRights> {
  const facts = await factsOfNote(id, context);
  return facts ? rightsToNote(facts) : NO_NOTE_RIGHTS;
}
/** When the user joined what others share the note in. It is 0 for what has always been theirs. */
export async function joinedNoteAt(id: string, context: PermissionContext): Promise<number> {
  const times: number[] = [];
  let node: NodeRecord | null = await context.getNode({ id, type: CoreEntityTypes.Note });
  // Climbs from the note to its notebook and space, and stops at a personal node or at the top.
  // Unlike in `levelOf`, memberships of addresses count too. If the notebook was joined at 500 and
  // the space at 300, the result is 300.
  for (; node && !isPersonal(node); node = await parentOf(node, context))
    for (const { NodeFields } of await getOwnMemberships(node, context))
      times.push(Number(NodeFields.acceptedTime ?? NodeFields.created));
  return times.length ? Math.min(...times) : 0;
}
/** Whether the note goes when the user empties the trash. */
export async function mayLeaveTrash(id: string, context: PermissionContext): Promise<boolean> {
  const facts = await factsOfNote(id, context);
  // A note that isn't in the graph gives false and no error.
  return facts !== null && canExpungeFromTrash(facts);
}

export async function commandPolicyOfNotebook(id: string, context: PermissionContext): Promise<FolderRights> {
  const notebook = await context.getNode({ id, type: CoreEntityTypes.Notebook });
  if (!notebook) return NO_FOLDER_RIGHTS;
  const isOwn = isPersonal(notebook);
  // A personal notebook needs no lookup of a space or of members: it gets MANAGE outright, with no
  // others and NONE for the space.
  const space = isOwn ? null : await parentOf(notebook, context);
  // `isInSpace` comes from the notebook's own field, `isInKnownSpace` from the parent found in the
  // graph. They differ when the notebook is marked as being in a space that the local graph
  // doesn't have.
  return rightsToNotebook({
    isOwn,
    isBusiness: isBusiness(notebook),
    isDefault: !isStashEmpty(notebook.inputs.userForDefaultNotebook),
    isUserNotebook: !isStashEmpty(notebook.inputs.userForUserNotebook),
    isPartial: notebook.NodeFields.isPartialNotebook === true,
    isInSpace: Boolean(notebook.NodeFields.inWorkspace),
    isInKnownSpace: space !== null,
    levelsOfOthers: isOwn ? [] : await levelsOfOthers(notebook, context),
    notebookLevel: isOwn ? Level.MANAGE : await levelOf(notebook, context),
    spaceLevel: await levelOf(space, context),
  });
}

export async function commandPolicyOfSpace(id: string, context: PermissionContext): Promise<FolderRights> {
  const space = await context.getNode({ id, type: CoreEntityTypes.Workspace });
  if (!space) return NO_FOLDER_RIGHTS;
  // At least READ here, since the space was found. The levels of the others are passed along
  // because the rights of a folder can depend on who else is in it.
  const level = await levelOf(space, context);
  return rightsToSpace({ level, levelsOfOthers: await levelsOfOthers(space, context) });
}
