/** Spaces. On the service, notes directly in a space are in a hidden notebook, which has no node here. */
import { absurd, InvalidOperationError } from '../../core/errors';
import { type Trace, traceAsync } from '../../core/trace';
import {
  type TWorkspace,
  TWorkspacePrivilegeLevel,
  type TWorkspaceResponse,
  TWorkspaceType,
} from '../../protocol/service';
import { CoreEntityTypes } from '../contracts/constants';
import type {
  EdgeEntry,
  EdgePattern,
  GraphTransaction,
  LocalSettings,
  NodeChange,
  NodeRecord,
  NodeRef,
  RemoteCommand,
} from '../contracts/graph';
import { PinnedContentTypeEnum, WorkspaceAccessStatusEnum, WorkspaceType } from '../model/types/containers';
import { MembershipPrivilege } from '../model/types/membership';
import { connect } from './contexts';
import {
  deleteMembershipHelper,
  MembershipConverter,
  membershipPrivilegeToWorkspacePrivilege,
} from './membership';
import { BACKING_TO_SPACE, SPACE_TO_BACKING } from './params';
import { convertProfileGuidToService } from './profileIds';
import {
  edge,
  isGone,
  isGuidConflict,
  nodeFromService,
  port,
  profileRef,
  readOutcome,
  storeUpdate,
} from './shared';
import {
  cachePinnedContentsDataFromThrift,
  pinnedContentsForService,
  updateWorkspaceUiPreferencesToService,
} from './spacePreferences';
import type { ConverterParams, NodeConverter } from './types';

const workspaceRef = (id: string): NodeRef => ({ id, type: CoreEntityTypes.Workspace });
/**
 * Read in both directions. A type without a row here makes the conversion throw, whichever way it
 * goes.
 */
const TYPES = [
  [TWorkspaceType.INVITE_ONLY, WorkspaceType.INVITE_ONLY],
  [TWorkspaceType.DISCOVERABLE, WorkspaceType.DISCOVERABLE],
  [TWorkspaceType.OPEN, WorkspaceType.OPEN],
] as const;
/**
 * Also read in both directions, but a level or role without a row becomes null and doesn't throw.
 */
const ROLES = [
  [TWorkspacePrivilegeLevel.READ, MembershipPrivilege.READ],
  [TWorkspacePrivilegeLevel.EDIT, MembershipPrivilege.EDIT],
  [TWorkspacePrivilegeLevel.EDIT_AND_MANAGE, MembershipPrivilege.MANAGE],
] as const;

/**
 * A missing type counts as INVITE_ONLY. Any other value without a row throws, and with it the
 * conversion of the whole space fails.
 */
export function workspaceTypeFromService(type: number | null | undefined): WorkspaceType {
  const found = TYPES.find(([service]) => service === (type ?? TWorkspaceType.INVITE_ONLY));
  if (!found) throw absurd(type as never, 'Unknown service workspace type');
  return found[1];
}
/**
 * Has no default: undefined throws here as well, so callers must pass a type that is really set.
 */
function workspaceTypeToService(type: unknown): number {
  const found = TYPES.find(([, own]) => own === type);
  if (!found) throw absurd(type as never, 'Unknown internal workspace type');
  return found[0];
}
/**
 * Null stands for a space without a default role.
 */
const defaultRoleFromService = (level: number | null | undefined): MembershipPrivilege | null =>
  ROLES.find(([service]) => service === level)?.[1] ?? null;
const defaultRoleToService = (role: unknown): number | null =>
  ROLES.find(([, own]) => own === role)?.[0] ?? null;

/**
 * The order of the checks matters. Membership wins over everything, and an open space stays OPEN
 * even if a request was made. The time of a request counts only after that: a discoverable space
 * gives PENDING with a timestamp and DISCOVERABLE without one or with 0.
 */
export function workspaceAccessStatus(
  response: TWorkspaceResponse,
  type: WorkspaceType,
): WorkspaceAccessStatusEnum {
  if (response.member) return WorkspaceAccessStatusEnum.MEMBER;
  if (type === WorkspaceType.OPEN) return WorkspaceAccessStatusEnum.OPEN;
  return response.accessInfo?.accessRequestedTimestamp
    ? WorkspaceAccessStatusEnum.PENDING
    : WorkspaceAccessStatusEnum.DISCOVERABLE;
}

/**
 * Works on the answer alone and doesn't touch the graph. The share counts and the manager are left
 * empty for `convertFromService` to fill in. Parts missing from the answer become 0 or false, so
 * the request must have asked for them if the real values matter.
 */
export function workspaceFromService(response: TWorkspaceResponse): NodeRecord {
  const workspace = response.workspace ?? {};
  const workspaceType = workspaceTypeFromService(workspace.workspaceType);
  return nodeFromService(
    workspaceRef(workspace.guid ?? ''),
    {
      version: workspace.updateSequenceNum,
      label: workspace.name,
      NodeFields: {
        accessStatus: workspaceAccessStatus(response, workspaceType),
        notesCount: response.aggregations?.notesCount ?? 0,
        notebooksCount: response.aggregations?.notebooksCount ?? 0,
        description: workspace.descriptionText ?? '',
        workspaceType,
        created: workspace.serviceCreated ?? 0,
        updated: workspace.serviceUpdated ?? 0,
        viewed: response.accessInfo?.viewed === true,
        isSample: workspace.sample ?? false,
        defaultRole: defaultRoleFromService(workspace.defaultPrivilegeLevel),
        internal_shareCountProfiles: {},
      },
    },
    {},
    { children: {}, childrenInTrash: {}, memberships: {}, shortcut: {}, manager: {} },
  );
}

/**
 * Keeps the pair in both directions, so that either id leads to the other. `onDelete` removes both
 * entries again; the two must stay in step.
 */
async function recordBackingNotebook(
  trc: Trace,
  params: ConverterParams,
  workspaceID: string,
  notebookID: string,
): Promise<void> {
  const tx = params.graphTransaction;
  // Replaces the map on the shared `params` by an extended copy, so that conversions that get the
  // same object later already know the hidden notebook.
  params.backingNbToWs = { ...params.backingNbToWs, [notebookID]: workspaceID };
  await tx.replaceSyncState(trc, [...SPACE_TO_BACKING, workspaceID], notebookID);
  await tx.replaceSyncState(trc, [...BACKING_TO_SPACE, notebookID], workspaceID);
}

/** Moves the notes of the hidden notebook to the space itself. */
export async function removeBackingNotebookNode(
  trc: Trace,
  { graphTransaction: tx }: ConverterParams,
  syncContext: string,
  notebookID: string,
  workspaceID: string,
): Promise<void> {
  const notebook = await tx.getNode(trc, null, { id: notebookID, type: CoreEntityTypes.Notebook });
  // Nothing is left to move once the node has been removed, so repeated calls do no harm.
  if (!notebook) return;
  const workspace = workspaceRef(workspaceID);
  const remove: EdgePattern[] = [];
  const create: EdgeEntry[] = [];
  // Notes in the trash hang on a port of their own and must move as well, to the port of the same
  // name on the space.
  for (const from of ['children', 'childrenInTrash']) {
    for (const old of Object.values(notebook.outputs[from] ?? {})) {
      remove.push(old);
      // Only the source changes. An edge from the notebook's `children` to a note's `parent`
      // becomes one from the space's `children` to the same `parent`, and the rest of the edge is
      // kept.
      create.push({ ...old, srcID: workspace.id, srcType: workspace.type });
    }
    // Also takes away the edge by which the space lists the notebook itself, under either port.
    remove.push(edge(workspace, from, notebook, 'parent'));
  }
  // The notes get their new parent before the notebook is deleted, so they aren't left without one
  // in between.
  await tx.replaceEdges(trc, remove, create);
  await tx.deleteNode(trc, syncContext, notebook);
}

async function convertFromService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  response: TWorkspaceResponse,
): Promise<boolean> {
  const tx = params.graphTransaction;
  const node = workspaceFromService(response);
  // Read before anything is replaced. It tells which memberships have disappeared, supplies the
  // share counts if the answer has no memberships, and decides the return value.
  const stored = await tx.getNode(trc, null, node);
  // A list of memberships is taken as complete. If A and B are stored and the answer has B and C,
  // then B and C are converted and A is deleted. An answer without the list says nothing about
  // members, so the stored memberships aren't touched and the share counts are carried over.
  if (response.memberships) {
    const listed = new Set<string>();
    for (const membership of response.memberships) {
      listed.add(MembershipConverter.convertGuidFromService(`ws:${membership.common?.guid}`));
      // The converter gets the node that is still to be stored, so what it may add there is saved
      // with the space. The loop therefore has to run before `replaceNodeAndEdges`.
      await MembershipConverter.convertFromService(trc, params, syncContext, membership, node);
    }
    for (const { dstID } of Object.values(stored?.outputs.memberships ?? {}))
      if (!listed.has(dstID)) await deleteMembershipHelper(trc, params, syncContext, dstID);
  } else node.NodeFields.internal_shareCountProfiles = stored?.NodeFields.internal_shareCountProfiles ?? {};
  const { backingNotebookGuid, contactId } = response.workspace ?? {};
  if (backingNotebookGuid) {
    // Clears away a node that the hidden notebook may have received, for example when it arrived
    // before its space was known.
    await removeBackingNotebookNode(trc, params, syncContext, backingNotebookGuid, node.id);
    await recordBackingNotebook(trc, params, node.id, backingNotebookGuid);
  }
  if (contactId) node.outputs.manager = port(edge(node, 'manager', profileRef(contactId), null));
  await tx.replaceNodeAndEdges(trc, syncContext, node);
  return !stored;
}

/**
 * Asks for every part that `convertFromService` reads. Without the access info, a space would be
 * stored as not viewed; without the aggregations, its counts would be stored as 0.
 */
const SPEC = { includeMemberships: true, includeAccessInfo: true, includeAggregations: true };
async function createOnService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  node: NodeRecord,
  seed: string,
): Promise<boolean> {
  const { noteStore, token } = await connect(trc, params, syncContext);
  const { description, workspaceType, defaultRole } = node.NodeFields;
  try {
    const answer = await noteStore.createWorkspace(
      trc,
      token,
      {
        seed,
        name: node.label,
        descriptionText: description as string,
        workspaceType: workspaceTypeToService(workspaceType),
        defaultPrivilegeLevel: defaultRoleToService(defaultRole),
      },
      { includeMemberships: true },
    );
    const { guid, backingNotebookGuid } = answer.workspace ?? {};
    if (guid) {
      if (backingNotebookGuid) await recordBackingNotebook(trc, params, guid, backingNotebookGuid);
      await convertFromService(trc, params, syncContext, answer);
    }
  } catch (error) {
    // The space exists already, for instance after a try whose answer got lost. It is read under
    // the node's own id and stored as if it had just been created. Other errors go on to the
    // caller.
    if (!isGuidConflict(error, 'Workspace')) throw error;
    const present = await noteStore.getWorkspace(trc, token, node.id, SPEC);
    await convertFromService(trc, params, syncContext, present);
  }
  return true;
}

/**
 * One change can lead to three separate calls: the event for a first view, the preferences of the
 * user interface, and the update of the space itself. Each is made only if the change contains
 * something for it.
 */
async function updateToService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  id: string,
  change: NodeChange,
): Promise<boolean> {
  const { label, NodeFields = {}, CacheFields } = change;
  const { noteStore, utilityStore, token } = await connect(trc, params, syncContext);
  // The id is there from the start, so an update with just one key has nothing to send. The check
  // further down relies on that.
  const update: TWorkspace = { guid: id };
  if (label !== undefined) update.name = label;
  // The presence of the key counts, not its value, so an emptied description or a default role set
  // to null is sent too.
  if ('description' in NodeFields) update.descriptionText = NodeFields.description as string;
  if ('workspaceType' in NodeFields) update.workspaceType = workspaceTypeToService(NodeFields.workspaceType);
  if ('defaultRole' in NodeFields)
    update.defaultPrivilegeLevel = defaultRoleToService(NodeFields.defaultRole);
  if (NodeFields.viewed === true) {
    // The event is sent only for the first view. If the stored node is viewed already, or is gone,
    // there is no call.
    const stored = await params.graphTransaction.getNode(trc, null, workspaceRef(id));
    if (stored && !stored.NodeFields.viewed) await utilityStore.sendWorkspaceViewedEvent(trc, token, id);
  }
  if (CacheFields && Object.keys(CacheFields).length > 0)
    await updateWorkspaceUiPreferencesToService(trc, params, syncContext, noteStore, CacheFields, id);
  // Read only now, because synchronization may have changed or removed the node during the calls
  // above.
  const node = await params.graphTransaction.getNode(trc, null, workspaceRef(id));
  // False lets the caller apply the change locally, as after a change that only concerned the view
  // or the preferences.
  if (!node || Object.keys(update).length === 1) return false;
  const version = await noteStore.updateWorkspace(trc, token, update);
  // Stores the change together with the version that the service has given it.
  await storeUpdate(trc, params, syncContext, node, { ...change, version });
  return true;
}

/**
 * On the service, a space is left by giving up the membership. Here it is removed, unless the user has joined it again
 * since.
 */
async function deleteFromService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  [id]: readonly string[],
): Promise<boolean> {
  // At the first try there is nothing to ask: false makes the caller remove the space locally.
  // Only a repeated deletion can meet a space that was joined again in the meantime.
  if (!params.isRepeated) return false;
  const { noteStore, token } = await connect(trc, params, syncContext);
  // A space that is gone counts as left. Every other error is passed on, since it doesn't tell
  // whether the user is a member.
  const present = await noteStore
    .getWorkspace(trc, token, id!, SPEC)
    .catch((error) => (isGone(error) ? null : Promise.reject(error)));
  if (!present?.member) return false;
  // The user is a member again, so the space is stored afresh, and true keeps the caller from
  // removing it.
  await convertFromService(trc, params, syncContext, present);
  return true;
}

async function onDelete(
  trc: Trace,
  tx: GraphTransaction,
  _localSettings: LocalSettings,
  id: string,
): Promise<void> {
  // Has to be read before the first entry is deleted, because it is the key of the entry for the
  // other direction.
  const notebookID = await tx.getSyncState<string>(trc, null, [...SPACE_TO_BACKING, id]);
  if (!notebookID) return;
  await tx.deleteSyncState(trc, [...SPACE_TO_BACKING, id]);
  await tx.deleteSyncState(trc, [...BACKING_TO_SPACE, notebookID]);
}

/**
 * Commands end in one of two ways. Those for pins return through `readPins`, which refreshes the
 * pins only; the others leave the switch and read the whole space again.
 */
async function customToService(
  trc: Trace,
  params: ConverterParams,
  { command, params: given }: RemoteCommand,
  syncContext: string,
): Promise<unknown> {
  const workspaceGuid = given.workspace as string;
  const { noteStore, utilityStore, token } = await connect(trc, params, syncContext);
  /** Reads the pins at once, for the user who has changed them. */
  const readPins = async (): Promise<null> => {
    const tx = params.graphTransaction;
    const metadata = await tx.getSyncContextMetadata(trc, null, syncContext);
    // The change of the pins has already been sent, so missing metadata only skips the refresh and
    // doesn't fail the command.
    if (metadata)
      await readOutcome(
        cachePinnedContentsDataFromThrift(trc, workspaceRef(workspaceGuid), metadata, tx, (own, guid) =>
          utilityStore.listPinnedContent(trc, own, guid),
        ),
      );
    return null;
  };
  switch (command) {
    case 'WorkspaceJoin':
      await noteStore.joinWorkspace(trc, token, workspaceGuid);
      break;
    case 'WorkspaceRequestAccess':
      await utilityStore.requestAccessToWorkspace(trc, token, workspaceGuid);
      break;
    case 'WorkspaceInvite': {
      const { users, privilege } = given as { users: string[]; privilege: string };
      const level = membershipPrivilegeToWorkspacePrivilege(privilege);
      // All invitations go out in one request and with the same privilege. The users are given as
      // ids of profiles and must be turned into the service's numbers.
      await noteStore.manageWorkspaceSharing(trc, token, {
        workspaceGuid,
        invitationsToCreate: users.map((user) => ({
          common: { recipientType: 1, recipientId: Number(convertProfileGuidToService(user)) },
          privilege: level,
        })),
      });
      break;
    }
    case 'WorkspaceUpdatePinnedContents': {
      // Joins notes and notebooks into one list, notes first. A name that the command leaves out
      // counts as an empty list.
      const entries = async (notes: string, notebooks: string) => {
        const tx = params.graphTransaction;
        const of = (name: string, type: PinnedContentTypeEnum) =>
          pinnedContentsForService(trc, tx, workspaceGuid, (given[name] as string[] | undefined) ?? [], type);
        return [
          ...(await of(notes, PinnedContentTypeEnum.NOTE)),
          ...(await of(notebooks, PinnedContentTypeEnum.NOTEBOOK)),
        ];
      };
      // Both lists are worked out before the call, so if a lookup throws, nothing has been sent.
      const added = await entries('noteIDsToAdd', 'nbIDsToAdd');
      const removed = await entries('noteIDsToRemove', 'nbIDsToRemove');
      await utilityStore.updateContentOfPinnedWidget(trc, token, workspaceGuid, added, removed);
      return readPins();
    }
    case 'WorkspaceChangePinnedContentPosition': {
      const { contentNodeID, index } = given as { contentNodeID: string; index: number };
      const request = { guid: contentNodeID, sortIndex: index };
      await utilityStore.changePinnedContentPosition(trc, token, workspaceGuid, request);
      return readPins();
    }
    default:
      throw new InvalidOperationError(`Unknown customToService command for Workspace ${command}`);
  }
  // After joining, this brings the space with its members into the graph; after inviting, it
  // brings what the invitations have changed.
  const present = await readOutcome(noteStore.getWorkspace(trc, token, workspaceGuid, SPEC));
  // Users who have only asked to join have nothing of the space here. The directory tells that the request is open.
  if (present?.member) await convertFromService(trc, params, syncContext, present);
  return null;
}

const { Workspace } = CoreEntityTypes;
export const WorkspaceConverter = {
  nodeType: Workspace,
  mayComeBack: true,
  convertGuidFromService: (guid: string) => guid,
  // Ids are the same on both sides, which is why the methods above pass them to the service
  // unchanged.
  convertGuidToService: (id: string) => id,
  convertFromService: traceAsync(Workspace, convertFromService),
  createOnService: traceAsync(Workspace, createOnService),
  customToService: traceAsync(Workspace, customToService),
  deleteFromService: traceAsync(Workspace, deleteFromService),
  onDelete: traceAsync(Workspace, onDelete),
  updateToService: traceAsync(Workspace, updateToService),
  // Edge changes at a space aren't sent from here; false leaves them to the caller as local
  // changes.
  applyEdgeChangesToService: async () => false,
} satisfies NodeConverter;
