/*
 * Turns what users do to notebooks into graph changes. Handlers with `execute` read the nodes they
 * need through `ctx` and return a list of ops without applying them, while those with `onService`
 * use `command` to describe a named command for the service. The same `execute` serves both the
 * optimistic run on the device and the run for the service; under `ctx.isOptimistic` it adds ops
 * that the other run leaves out. What `init` puts into `stored` comes back as a parameter of
 * `execute`, which is how a delete that runs late still knows what the user had seen.
 */
import { causeOf, InvalidOperationError, MissingParameterError } from '../../../core/errors';
import { firstStashEntry } from '../../../core/stash';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes, PERSONAL_USER_REF } from '../../contracts/constants';
import {
  type GraphChangeOp,
  type MutatorContext,
  MutatorRemoteExecutorType,
  type NodeRecord,
  type NodeRef,
} from '../../contracts/graph';
import { getHomeOf, isReadByOthers } from '../containers';
import { genNoteMoveToTrashOps } from '../noteTrash';
import { commandPolicyOfNotebook } from '../policies';
import { MembershipPrivilege, MembershipRecipientType } from '../types/membership';
import {
  checkCount,
  GenericMutatorResultsSchema,
  getAccountProfileRef,
  into,
  link,
  modify,
  mutator,
  need,
  needAllowed,
  plain,
  ref,
  remove,
  update,
} from './common';
import { removeShortcutsTo } from './lists';
import { contentHash, hashesOf, isLaterRun, relabelMemberships } from './note';

/**
 * Fetches a notebook and checks it against the policy in one step. Callers name the permission,
 * such as `canExpunge`, and the message for a refusal; the message for a missing notebook may be
 * left out.
 */
const allowedNotebook = needAllowed('Notebook', commandPolicyOfNotebook);

/** Users get the right to manage what they create. The service creates the same membership. */
export async function ownMembershipOps(
  trc: Trace,
  ctx: MutatorContext,
  parent: NodeRef,
  owner: NodeRef | number,
): Promise<GraphChangeOp[]> {
  // The second part of the generated id names the node. The whole id goes into the create op, so
  // both have to come from the same call.
  const id = await ctx.generateID(trc, owner, 'Membership');
  const node = ctx.createEntity(ref('Membership', id[1]), {
    privilege: MembershipPrivilege.MANAGE,
    recipientType: MembershipRecipientType.USER,
    recipientIsMe: true,
    hasAccepted: true,
  });
  // The order matters: the link refers to the membership, so the op that creates it comes first.
  return [
    { changeType: 'Node:CREATE', node, id, remoteFields: {} },
    modify([link(parent, 'memberships', node, 'parent')]),
  ];
}

/**
 * A notebook is made either inside a workspace or directly for the user. That choice decides the
 * owner of its id, its `inWorkspace` flag and which extra links are made.
 */
const notebookCreate = mutator({
  needs: { label: 'string' },
  takes: { container: 'ID' },
  words: ['label'],
  answers: GenericMutatorResultsSchema,
  async execute(trc, ctx, { label, container }) {
    // A container that can't be found gives null here, and the notebook is then created as if none
    // had been passed.
    const workspace = container ? await ctx.fetchEntity(trc, ref('Workspace', container)) : null;
    // Awaited before an id is generated or an op is built, so an error from it leaves nothing half
    // done.
    await checkCount(trc, ctx, 'Notebook');
    // The first of these that exists owns the new id: the workspace, then the vault user, then the
    // plain user. The membership below gets the same owner.
    const owner = workspace ?? ctx.vaultUserID ?? ctx.userID;
    const id = await ctx.generateID(trc, owner, 'Notebook');
    const profile = await getAccountProfileRef(trc, ctx);
    // Needs all three: a local run, a vault user and no workspace. Then the notebook starts with a
    // share count of 1 for the user's own profile, and `ownMembershipOps` adds the matching
    // membership.
    const isOwnInBusiness = ctx.isOptimistic && ctx.vaultUserID !== null && !workspace;
    const node = ctx.createEntity(ref('Notebook', id[1]), {
      label,
      created: ctx.timestamp,
      updated: ctx.timestamp,
      inWorkspace: workspace !== null,
      internal_shareCountProfiles: isOwnInBusiness && profile ? { [profile.id]: 1 } : {},
    });
    const ops: GraphChangeOp[] = [
      { changeType: 'Node:CREATE', node, id, remoteFields: { workspaceID: workspace?.id ?? null } },
    ];
    // The service run carries no creator link. Locally it is left out too if the account has no
    // profile yet, rather than failing the creation.
    if (ctx.isOptimistic && profile) ops.push(modify([link(node, 'creator', profile, null)]));
    if (workspace) ops.push(modify([link(workspace, 'children', node, 'parent')]));
    if (isOwnInBusiness) ops.push(...(await ownMembershipOps(trc, ctx, node, owner)));
    return { results: { result: node.id }, ops };
  },
});

/**
 * Memberships of a notebook are relabelled together with it, but just in the local run. The
 * service run sends the single update of the notebook.
 */
const notebookRename = mutator({
  isRename: true,
  needs: { notebook: 'ID', label: 'string' },
  async execute(trc, ctx, { notebook: id, label }) {
    const missing = 'Missing notebook on rename';
    const notebook = await allowedNotebook(
      trc,
      ctx,
      id,
      'canEditLabel',
      'cannot edit notebook label',
      missing,
    );
    const result = plain(update(ctx, notebook, { updated: ctx.timestamp, label }));
    if (ctx.isOptimistic) result.ops.push(...(await relabelMemberships(trc, ctx, notebook, label)));
    return result;
  },
});

/**
 * Gives the ids of the notes linked at one port of the notebook: `children` for those in use,
 * `childrenInTrash` for those in the trash. It reads the graph as it is, without ops that a
 * handler has collected but not yet returned.
 */
const notesAt = async (
  trc: Trace,
  ctx: MutatorContext,
  notebook: NodeRef,
  port: string,
): Promise<string[]> => {
  const path = [{ edge: ['outputs', port] as ['outputs', string], type: CoreEntityTypes.Note }];
  return (await ctx.traverseGraph(trc, notebook, path)).map((hit) => hit.id);
};

/** Why a notebook isn't deleted that has many notes which its owner hadn't seen when they deleted it. */
const HAS_UNSEEN_NOTES = 'The notebook has notes that its owner hasn’t seen';
/** More notes than these can't be meant to move: the notebook isn't what its owner believes it to be. */
export const MOST_UNSEEN_NOTES = 10;
/** Throws if notes that the owner of a deleted notebook hadn't seen can't move to `home` instead. */
export function checkUnseen(count: number, home: NodeRecord | null): void {
  // A count of 0 passes whatever `home` is. Otherwise there must be a home that others don't read,
  // and at most ten notes: 10 pass, 11 throw.
  if (count && (!home || isReadByOthers(home) || count > MOST_UNSEEN_NOTES))
    throw new InvalidOperationError(HAS_UNSEEN_NOTES);
}

/**
 * Deletes a notebook with its notes, but spares notes that were changed or added after the user
 * decided. `init` records the content hashes at that time, and a later run compares them with the
 * present ones.
 */
const notebookDelete = mutator({
  needs: { notebook: 'ID' },
  derives: { seen: 'map<string>?' },
  // The refusal is recognised by its message, so `checkUnseen` must go on throwing exactly this
  // constant. Other errors report nothing extra.
  whenRefused: ({ notebook }, error) =>
    causeOf(error).message === HAS_UNSEEN_NOTES ? { fullNotebook: notebook } : {},
  async init(trc, ctx, { notebook }, stored) {
    stored.seen = await hashesOf(trc, ctx, await notesAt(trc, ctx, ref('Notebook', notebook), 'children'));
  },
  async execute(trc, ctx, { notebook: id, seen }) {
    const missing = 'missing notebook in delete';
    const notebook = await allowedNotebook(trc, ctx, id, 'canExpunge', 'cannot delete notebook', missing);
    const result = plain();
    // Notes in the trash need a place to which they can be restored.
    const home = await getHomeOf(trc, ctx, notebook, id);
    // Both links use the same port, so a note keeps its state: one in the trash stays there and
    // just changes its notebook. Callers must have checked that `home` exists.
    const move = (note: NodeRef, port: string) =>
      result.ops.push(modify([link(home!, port, note, 'parent')], [link(notebook, port, note, 'parent')]));

    const shortcuts: GraphChangeOp[] = [];
    let unseen = 0;
    // Each note goes one of three ways: news moves to `home`, other notes are put in the trash
    // locally, and on the service run just their shortcuts are removed.
    for (const child of await notesAt(trc, ctx, notebook, 'children')) {
      const note = ref('Note', child);
      // Without `seen`, or on a first run, nothing counts as news. Suppose `seen` is { a: 'h1' }.
      // If a now has 'h2', it is news. A note b with hash 'h3' is news as well, since its missing
      // entry becomes null and 'h3' differs from that. If a still has 'h1', it goes with the
      // notebook.
      const isNews =
        seen && isLaterRun(ctx) && contentHash(await ctx.fetchEntity(trc, note)) !== (seen[child] || null);
      // Counts while looping, so the whole deletion is refused at the first unseen note if there
      // is no suitable home, or else at the eleventh. Ops collected so far are dropped with the
      // error. The local run skips this check.
      if (isNews && !ctx.isOptimistic) checkUnseen(++unseen, home);
      // The note was changed or moved here since the user looked, so it isn't deleted with the others.
      if (isNews && home) move(note, 'children');
      else if (ctx.isOptimistic) await genNoteMoveToTrashOps(trc, ctx, note, result.ops, home);
      // The service moves the notes to the trash by itself, but keeps shortcuts that lead to them.
      else shortcuts.push(...(await removeShortcutsTo(trc, ctx, note)));
    }
    // The notes trashed in the loop above aren't among these, as their ops haven't been applied
    // yet. They were given `home` when they were moved.
    if (ctx.isOptimistic && home)
      for (const trashed of await notesAt(trc, ctx, notebook, 'childrenInTrash'))
        move(ref('Note', trashed), 'childrenInTrash');
    // The notebook may turn out to have notes that the user hasn't seen. Then it stays, and so do the shortcuts.
    result.ops.push(remove(notebook), ...shortcuts);
    return result;
  },
});

/**
 * Adds the new parent and clears the old one. The old link is named just by its end at the
 * notebook, so the caller needn't know which workspace it was in.
 */
const notebookMoveToWorkspace = mutator({
  needs: { notebook: 'ID', workspace: 'ID' },
  async execute(trc, ctx, { notebook: id, workspace: workspaceID }) {
    const notebook = await allowedNotebook(trc, ctx, id, 'canMove', 'cannot move notebook');
    const workspace = await need(trc, ctx, ref('Workspace', workspaceID), 'missing workspace');
    // A single change: if only the first half were sent twice, it would move the notebook away from where it was
    // put since.
    return plain(
      update(ctx, notebook, { inWorkspace: true }),
      modify([link(workspace, 'children', notebook, 'parent')], [into(notebook, 'parent')]),
    );
  },
});

/**
 * Gives the id at the other end of the first parent link, or null if the notebook has no parent.
 */
export const getNotebookParentID = (notebook: NodeRecord): string | null =>
  firstStashEntry(notebook.inputs.parent)?.srcID ?? null;

const notebookRemoveFromWorkspace = mutator({
  needs: { notebook: 'ID' },
  takes: { workspace: 'ID' },
  async execute(trc, ctx, { notebook: id, workspace: given }) {
    const notebook = await need(trc, ctx, ref('Notebook', id), 'missing notebook in remove');
    // A workspace passed by the caller wins over the present parent. If there is neither, there is
    // no link to remove and the change fails.
    const workspaceID = given || getNotebookParentID(notebook);
    if (!workspaceID) throw new MissingParameterError('missing workspaceID in remove. no parent');
    const workspace = await need(trc, ctx, ref('Workspace', workspaceID), 'missing workspace');
    const result = plain(
      modify([], [link(workspace, 'children', notebook, 'parent')]),
      update(ctx, notebook, { inWorkspace: false }),
    );
    // Outside a workspace the user needs a membership of their own to manage the notebook. One is
    // added locally if the query finds none, so that a notebook which has one doesn't get a
    // second.
    if (ctx.isOptimistic && ctx.vaultUserID !== null) {
      const parent = ref('Notebook', id);
      const own = await ctx.queryGraph(trc, CoreEntityTypes.Membership, 'MembershipsForMeInParent', {
        parent,
      });
      if (!own.length) result.ops.push(...(await ownMembershipOps(trc, ctx, notebook, ctx.vaultUserID)));
    }
    return result;
  },
});

const notebookSetAsDefault = mutator({
  needs: { notebook: 'ID' },
  async execute(trc, ctx, { notebook: id }) {
    const missing = 'missing notebook in set as default';
    const denied = 'cannot make notebook default';
    const { id: srcID, type: srcType } = PERSONAL_USER_REF;
    // Fetched just on a later run. On the first run `user` is null, the comparison below fails and
    // the change goes ahead.
    const user = isLaterRun(ctx) ? await ctx.fetchEntity(trc, PERSONAL_USER_REF) : null;
    // Another device or an earlier try may have been faster.
    if (firstStashEntry(user?.outputs.defaultNotebook)?.dstID === id) return plain();
    const notebook = await allowedNotebook(trc, ctx, id, 'canMakeDefault', denied, missing);
    // The removed link has no destination, so it stands for whichever notebook was the default
    // before. That keeps a single default without looking up the old one.
    return plain(
      modify(
        [link(PERSONAL_USER_REF, 'defaultNotebook', notebook, 'userForDefaultNotebook')],
        [{ srcID, srcType, srcPort: 'defaultNotebook' }],
      ),
    );
  },
});

/**
 * Shared by the setters below, which differ just in the field they write. They don't pass
 * `updated`, so unlike a rename they leave the time of the last change alone.
 */
const updateNotebookFields = async (
  trc: Trace,
  ctx: MutatorContext,
  id: string,
  fields: Record<string, unknown>,
) => plain(update(ctx, await need(trc, ctx, ref('Notebook', id)), fields));

/**
 * The list replaces the stored order as a whole; it isn't merged with it.
 */
const notebookSetNoteDisplayOrder = mutator({
  needs: { notebook: 'ID', noteDisplayOrder: 'ID[]' },
  execute: (trc, ctx, { notebook, noteDisplayOrder }) =>
    updateNotebookFields(trc, ctx, notebook, { noteDisplayOrder }),
});
const notebookSetDisplayColor = mutator({
  needs: { notebook: 'ID', displayColor: 'int' },
  execute: (trc, ctx, { notebook, displayColor }) =>
    updateNotebookFields(trc, ctx, notebook, { displayColor }),
});
const notebookChangeEmailReminderSetting = mutator({
  needs: { notebook: 'ID', emailReminder: 'boolean' },
  execute: (trc, ctx, { notebook, emailReminder }) =>
    updateNotebookFields(trc, ctx, notebook, { reminderNotifyEmail: emailReminder }),
});
const notebookChangeInAppReminderSetting = mutator({
  needs: { notebook: 'ID', inAppReminder: 'boolean' },
  execute: (trc, ctx, { notebook, inAppReminder }) =>
    updateNotebookFields(trc, ctx, notebook, { reminderNotifyInApp: inAppReminder }),
});

/** Only for this device. The service doesn't know about it. */
const notebookSetMarkedForOffline = mutator({
  type: MutatorRemoteExecutorType.Local,
  isInternal: true,
  needs: { notebook: 'ID', markedForOffline: 'boolean' },
  execute: (trc, ctx, { notebook, markedForOffline }) =>
    updateNotebookFields(trc, ctx, notebook, { markedForOffline }),
});

/**
 * Builds the `onService` handler for one command. The notebook is looked up first, with `missing`
 * as the message for its absence, and then becomes the owner of the command. The parameters are
 * passed on unchanged.
 */
const command =
  (name: string, missing: string) =>
  async (trc: Trace, ctx: MutatorContext, params: { notebook: string }) => {
    const notebook = await need(trc, ctx, ref('Notebook', params.notebook), missing);
    // An unset flag is refused like false: an invitation can be accepted just while the notebook
    // is marked as partial.
    if (name === 'NotebookAcceptShare' && notebook.NodeFields.isPartialNotebook !== true)
      throw new InvalidOperationError('notebookAcceptInvite operation is only valid for partial notebooks');
    return { command: name, nodeType: notebook.type, params, owner: ref('Notebook', notebook.id) };
  };
const notebookInvite = mutator({
  needs: { notebook: 'ID', privilege: Object.values(MembershipPrivilege) },
  takes: { emails: 'string[]', userIDs: 'ID[]', profileIDs: 'ID[]', message: 'string' },
  words: ['message'],
  // The command gets an empty message instead of none if the caller leaves it out.
  async init(_trc, _ctx, given, stored) {
    stored.message = given.message ?? '';
  },
  onService: command('NotebookInvite', 'missing notebook in invite'),
});
const notebookLeave = mutator({
  needs: { notebook: 'ID' },
  onService: command('NotebookLeave', 'missing notebook in leave'),
});
const notebookAcceptInvite = mutator({
  needs: { notebook: 'ID' },
  onService: command('NotebookAcceptShare', 'missing notebook in graph'),
});
const notebookUnpublish = mutator({
  needs: { notebook: 'ID' },
  onService: command('NotebookUnpublish', 'missing notebook to unpublish'),
});

export const notebookMutators = {
  notebookCreate,
  notebookRename,
  notebookDelete,
  notebookMoveToWorkspace,
  notebookRemoveFromWorkspace,
  notebookInvite,
  notebookLeave,
  notebookSetAsDefault,
  notebookSetNoteDisplayOrder,
  notebookSetDisplayColor,
  notebookChangeEmailReminderSetting,
  notebookChangeInAppReminderSetting,
  notebookSetMarkedForOffline,
  notebookAcceptInvite,
  notebookUnpublish,
};
