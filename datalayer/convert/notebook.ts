/*
 * Translates notebooks between the service's form and the nodes and edges of the local graph, in
 * both directions. What comes in is built into a node, compared with the stored one by version,
 * and then replaces it together with its shares, its stack and its place as default notebook. What
 * goes out is looked up in the graph first, because the stored node decides which connection and
 * token are used. Answers to such calls mostly run through the same incoming conversion, so the
 * graph ends up with what the service says. Deletion is the exception: it rewrites the places of
 * the notes by itself, after the service has confirmed.
 */
import { InternalError, InvalidOperationError, NotFoundError, RetryError } from '../../core/errors';
import { firstStashEntry, isStashEmpty } from '../../core/stash';
import { type Trace, traceAsync } from '../../core/trace';
import { serviceGuid } from '../../protocol/ids';
import {
  TCanMoveToContainerStatus,
  type TContact,
  TContactType,
  TMessageAttachmentType,
  type TNote,
  type TNotebook,
  type TNotebookRecipientSettings,
  TRecipientStatus,
  type TSharedNotebook,
  TUserIdentityType,
} from '../../protocol/service';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, PERSONAL_USER_REF } from '../contracts/constants';
import type {
  EdgeEntry,
  EdgePattern,
  GraphChangeOp,
  GraphTransaction,
  LocalSettings,
  NodeChange,
  NodeRecord,
  NodeRef,
  RemoteCommand,
  SyncContextMetadata,
} from '../contracts/graph';
import { getHomeOf, readerOver } from '../model/containers';
import { checkUnseen, MOST_UNSEEN_NOTES } from '../model/mutators/notebook';
import type { MembershipPrivilege } from '../model/types/membership';
import {
  type Connection,
  connect,
  connectAsUser,
  connectForNode,
  EXTERNAL_CONTEXT_REGEX,
  LINKED_CONTEXT_REGEX,
} from './contexts';
import { getEdgeConnection } from './edges';
import { acceptPartialNotebook, type SharedNotebookState } from './invitation';
import {
  convertPartialNbGuidToSharedNbGuid,
  SHARED_NOTEBOOKS,
  updateStackToServiceForPartialNb,
} from './linked';
import {
  deleteMembershipHelper,
  MembershipConverter,
  membershipPrivilegeToSharedNotebookPrivilege,
} from './membership';
import { shareWithMessage } from './message';
import { expungeUnchanged, unseenNotes } from './note';
import { followNotebookIntoSpace, type OfflineMarks, updateOfflineNbsInLocalSettings } from './offline';
import { contactsOf, ProfileConverter, profileFromUser } from './people';
import { holdIfLost, isHeldAlone, settlePlaceFirst } from './returns';
import {
  edge,
  ensureIsExternal,
  isGoneSince,
  isGuidConflict,
  missingOnService,
  nodeFromService,
  port,
  profileRef,
  readOutcome,
  storeUpdate,
  withFreeName,
} from './shared';
import { updateWorkspaceUiPreferencesToService } from './spacePreferences';
import { stackRef } from './stack';
import type { ConverterParams, NodeConverter, PortEdgeChanges } from './types';
import { removeBackingNotebookNode } from './workspace';

const notebookRef = (id: string): NodeRef => ({ id, type: CoreEntityTypes.Notebook });
/**
 * The stack that the user has chosen in their own settings wins over that of the notebook. An
 * empty string falls through like a missing one: '' in the settings and 'Work' on the notebook
 * gives 'Work', and two empty ones give null.
 */
const stackNameOf = (notebook: TNotebook): string | null =>
  notebook.recipientSettings?.stack || notebook.stack || null;

/**
 * Builds the bare node with all its ports empty; notebookNodeWithEdgesFromService fills in those
 * that the answer tells about. The download state isn't known to the service, so it starts as null
 * here and is put back from the stored node during conversion.
 */
export function notebookObjectFromService(
  syncContext: string,
  notebook: TNotebook,
  marks: OfflineMarks | Readonly<Record<string, true>> | null | undefined,
): NodeRecord {
  const ref = notebookRef(notebook.guid ?? '');
  const settings = notebook.recipientSettings;
  // The service may refuse a move because the user lacks rights in the container. Such a notebook
  // counts as being in a workspace even if the answer has no workspaceGuid, so inWorkspace can be
  // true while there is no parent edge.
  const mayMove = notebook.restrictions?.canMoveToContainerRestrictions?.canMoveToContainer;
  const isPartialNotebook = notebook.isPartialNotebook ?? false;
  return nodeFromService(
    ref,
    {
      version: notebook.updateSequenceNum,
      label: notebook.name,
      NodeFields: {
        created: notebook.serviceCreated ?? 0,
        updated: notebook.serviceUpdated ?? 0,
        isPublished: notebook.published ?? false,
        inWorkspace:
          Boolean(notebook.workspaceGuid) ||
          mayMove === TCanMoveToContainerStatus.INSUFFICIENT_CONTAINER_PRIVILEGE,
        isExternal: EXTERNAL_CONTEXT_REGEX.test(syncContext),
        internal_shareCountProfiles: {},
        markedForOffline: marks?.[ref.id] === true,
        contentDownloaded: null,
        reminderNotifyEmail: settings?.reminderNotifyEmail ?? false,
        reminderNotifyInApp: settings?.reminderNotifyInApp ?? false,
        isPartialNotebook,
        internal_linkedNotebookParams: isPartialNotebook
          ? { noteStoreUrl: notebook.noteStoreUrl, shardId: notebook.shardId }
          : null,
      },
    },
    { parent: {}, stack: {}, userForDefaultNotebook: {}, userForUserNotebook: {} },
    { children: {}, childrenInTrash: {}, memberships: {}, creator: {}, shortcut: {} },
  );
}

/**
 * Adds the edges that can be read from the answer itself: workspace, stack and creator. It isn't
 * free of side effects, since a contact in the answer is also converted as a profile.
 */
async function notebookNodeWithEdgesFromService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  notebook: TNotebook,
): Promise<NodeRecord> {
  const node = notebookObjectFromService(syncContext, notebook, params.nbsMarkedOffline);
  if (notebook.workspaceGuid) {
    const workspace = { id: notebook.workspaceGuid, type: CoreEntityTypes.Workspace };
    node.inputs.parent = port(edge(workspace, 'children', node, 'parent'));
  }
  const stack = stackNameOf(notebook);
  // This is only the edge. The stack node it starts from is written by upsertStackFromNotebook at
  // the end of the conversion.
  if (stack) node.inputs.stack = port(edge(stackRef(stack), 'notebooks', node, 'stack'));
  // The contact in the answer is preferred. Without one, the user of the sync context is taken as
  // the creator, and if the metadata is missing too, the notebook gets no creator edge.
  let creator = notebook.contact?.id;
  if (creator)
    await ProfileConverter.convertFromService(trc, params, syncContext, profileFromUser(notebook.contact!));
  else creator = (await params.graphTransaction.getSyncContextMetadata(trc, null, syncContext))?.userID;
  if (creator) node.outputs.creator = port(edge(node, 'creator', profileRef(creator), null));
  return node;
}

/**
 * Stacks are stored in the personal context, whatever context the notebook comes from. Two
 * notebooks with the same stack name therefore lead to the same node.
 */
async function upsertStackFromNotebook(trc: Trace, tx: GraphTransaction, notebook: TNotebook): Promise<void> {
  const name = stackNameOf(notebook);
  if (!name) return;
  const ref = stackRef(name);
  // A stack has nothing but its name, so there is nothing to update.
  const stored = await tx.getNode(trc, null, ref);
  // Being stored in some other context isn't enough; the node is written unless the personal
  // context has it.
  if (stored?.syncContexts.includes(PERSONAL_USER_CONTEXT)) return;
  const node = nodeFromService(
    ref,
    { version: notebook.updateSequenceNum ?? 0, label: name },
    {},
    { notebooks: {}, shortcut: {} },
  );
  await tx.replaceNodeAndEdges(trc, PERSONAL_USER_CONTEXT, node);
}

/**
 * Follows the membership edges of the node it is given, not those in the graph, so it also works
 * for a node that has been replaced already. Memberships that are no longer stored are left out.
 */
async function getNotebookMemberships(
  trc: Trace,
  tx: GraphTransaction,
  notebook: NodeRecord,
): Promise<{ id: string; sharedNotebookID: number | null }[]> {
  const ids = Object.values(notebook.outputs.memberships ?? {}).map(({ dstID }) => dstID);
  const nodes = ids.length ? await tx.batchGetNodes(trc, null, CoreEntityTypes.Membership, ids) : [];
  return nodes.flatMap((node) =>
    node ? [{ id: node.id, sharedNotebookID: node.NodeFields.internal_sharedNotebookID }] : [],
  );
}

/**
 * Gives null for a missing notebook, for one without a parent and for one whose parent isn't a
 * workspace, so that the places before and after a change can be compared simply.
 */
const spaceOf = (notebook: NodeRecord | null): string | null => {
  const parent = firstStashEntry(notebook?.inputs.parent);
  return parent?.srcType === CoreEntityTypes.Workspace ? parent.srcID : null;
};
/**
 * In such contexts, the stack, the default notebook and the reminder settings belong to each
 * recipient and not to the notebook.
 */
const isShared = (metadata: SyncContextMetadata): boolean =>
  metadata.isVaultUser || Boolean(metadata.sharedNotebookGlobalID);

/**
 * Takes over one notebook from the service. Returns true only if none was stored before; an older
 * answer, an update and the backing notebook of a workspace all give false. With skipShare, the
 * answer isn't asked about shares, and the stored memberships and share counts stay as they are.
 */
export async function convertNotebookFromServiceImpl(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  notebook: TNotebook,
  { skipShare = false }: { skipShare?: boolean } = {},
): Promise<boolean> {
  const tx = params.graphTransaction;
  const id = notebook.guid ?? '';
  // The notebook behind a workspace isn't shown as one of its own, so its node is removed instead
  // of stored. Both conditions are needed: the answer must name a workspace, and the notebook must
  // be listed in backingNbToWs.
  if (notebook.workspaceGuid && params.backingNbToWs[id]) {
    await removeBackingNotebookNode(trc, params, syncContext, id, notebook.workspaceGuid);
    return false;
  }
  const node = await notebookNodeWithEdgesFromService(trc, params, syncContext, notebook);
  await ensureIsExternal(trc, params, syncContext, node);
  const metadata = await tx.getSyncContextMetadata(trc, null, syncContext);
  if (!metadata) throw new NotFoundError(syncContext, `Missing syncContextMetadata ${syncContext}`);
  // With version 12 stored, an answer with 11 ends here, before shares or edges are touched.
  // Another answer with 12 is taken over again.
  const known = await tx.getNode(trc, null, node);
  // An older answer would also restore an old default notebook and old shares.
  if (known && known.version > node.version) return false;

  // In a shared context, the recipient's own status decides, and a notebook that refuses new notes
  // can't be the default one; a missing restriction doesn't count as a refusal. Elsewhere, the
  // flag of the notebook counts, but only in the personal context.
  const isDefault = isShared(metadata)
    ? notebook.recipientSettings?.recipientStatus === TRecipientStatus.IN_MY_LIST_AND_DEFAULT_NOTEBOOK &&
      notebook.restrictions?.noCreateNotes !== true
    : syncContext === PERSONAL_USER_CONTEXT && notebook.defaultNotebook === true;
  // These are only collected here and applied after the node has been replaced, so that the new
  // edges lead to a node that is stored.
  const remove: EdgePattern[] = [];
  const create: EdgeEntry[] = [];
  const bind = (isBound: boolean, srcPort: string, dstPort: string) => {
    if (!isBound) return;
    // The pattern names no destination, so it matches whatever notebook is at this port of the
    // user. That keeps it to one default notebook: if A was the default and B comes in as such,
    // the edge to A goes and the one to B is made.
    remove.push({ srcID: PERSONAL_USER_REF.id, srcType: PERSONAL_USER_REF.type, srcPort });
    create.push(edge(PERSONAL_USER_REF, srcPort, node, dstPort));
  };
  // What colleagues can read is the default one only as long as the service says so.
  if (!isDefault && isShared(metadata))
    remove.push(edge(PERSONAL_USER_REF, 'defaultNotebook', node, 'userForDefaultNotebook'));
  bind(isDefault, 'defaultNotebook', 'userForDefaultNotebook');
  bind(notebook.userNotebook === true, 'userNotebook', 'userForUserNotebook');

  // The node is handed along and stored only afterwards, so anything that converting a share
  // changes in it is stored with it.
  if (!skipShare)
    for (const share of notebook.sharedNotebooks ?? [])
      await MembershipConverter.convertFromService(trc, params, syncContext, share, node);
  if (known) {
    // Keep what the answer doesn't contain. Only this device knows what is kept on it.
    node.NodeFields.markedForOffline = known.NodeFields.markedForOffline;
    node.NodeFields.contentDownloaded = known.NodeFields.contentDownloaded ?? null;
    // The new node starts with empty counts, which only the shares could fill. Without this copy,
    // an answer without shares would wipe them.
    if (skipShare)
      node.NodeFields.internal_shareCountProfiles = known.NodeFields.internal_shareCountProfiles ?? {};
  }
  // The replaced node is kept, because its old parent and its old memberships can't be read from
  // the graph any more after this.
  const previous = await tx.replaceNodeAndEdges(trc, syncContext, node);
  if (remove.length) await tx.replaceEdges(trc, remove, create);
  await followNotebookIntoSpace(trc, params, id, spaceOf(previous), spaceOf(node));
  if (previous && !skipShare) {
    // Memberships that the answer doesn't list are deleted. If 7 and 8 were stored and the answer
    // lists only 8, the one with 7 goes. An answer without any list empties them all, which is why
    // callers with such an answer have to pass skipShare.
    const listed = new Set(notebook.sharedNotebookIds ?? []);
    for (const { id: membership, sharedNotebookID } of await getNotebookMemberships(trc, tx, previous))
      if (!listed.has(sharedNotebookID ?? 0))
        await deleteMembershipHelper(trc, params, syncContext, membership);
  }
  await upsertStackFromNotebook(trc, tx, notebook);
  return !previous;
}

// ---------------------------------------------------------------------------------------------- towards the service

async function storedNotebook(trc: Trace, params: ConverterParams, id: string) {
  // Callers should go on with the syncContext from this result rather than with the one they were
  // given, as the connection is chosen from where the node is stored. A missing node or missing
  // metadata throws before anything is sent.
  const tx = params.graphTransaction;
  const node = await tx.getNode(trc, null, notebookRef(id));
  if (!node) throw new NotFoundError(id, `Missing notebook ${id} from local graph storage`);
  const connection = await connectForNode(trc, params, node);
  const metadata = await tx.getSyncContextMetadata(trc, null, connection.syncContext);
  if (!metadata)
    throw new NotFoundError(connection.syncContext, `Missing syncContextMetadata ${connection.syncContext}`);
  return { node, metadata, ...connection };
}
/**
 * Changes a notebook. The service keeps fields that aren't named, except the stack, so that is read first: it may be
 * newer than the one known here.
 */
export async function updateNotebook(
  trc: Trace,
  { noteStore, token }: Pick<Connection, 'noteStore' | 'token'>,
  change: TNotebook & { guid: string },
): Promise<TNotebook> {
  // The test is for the key and not for its value: a stack of null means that the notebook is to
  // leave its stack, and is sent as it is. A change such as only published: false has no such key
  // and costs an extra read.
  const { stack } = 'stack' in change ? change : await noteStore.getNotebook(trc, token, change.guid);
  return noteStore.updateNotebookWithResultSpec(
    trc,
    token,
    { ...change, stack },
    {
      includeSharedNotebooks: true,
      includeNotebookRestrictions: true,
      includeNotebookRecipientSettings: true,
    },
  );
}
/** Everybody has settings of their own for a shared notebook, which are written with the user's own token. */
export const settingsToken = (
  params: ConverterParams,
  metadata: SyncContextMetadata,
  token: string,
): string => (isShared(metadata) && params.personalAuth ? params.personalAuth.token : token);

async function createOnService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  node: NodeRecord,
  seed: string,
  remoteFields: Record<string, unknown>,
): Promise<boolean> {
  const { auth, noteStore, token } = await connect(trc, params, syncContext);
  // The same seed and user give the same guid each time. So a repeated creation can find the
  // notebook of the first try, and the answer can be checked against it.
  const guid = serviceGuid(seed, auth.userID, Notebook);
  const workspaceGuid = remoteFields.workspaceID as string | null | undefined;
  let made: TNotebook;
  try {
    made = await noteStore.createNotebook(trc, token, {
      seed,
      name: node.label,
      ...(workspaceGuid && { workspaceGuid }),
    });
  } catch (error) {
    // An earlier try has created it, and only its answer got lost.
    if (!isGuidConflict(error, 'Notebook')) throw error;
    made = await noteStore.getNotebook(trc, token, guid);
  }
  // Checked before anything local is changed, so a notebook with an unexpected guid never gets
  // into the graph.
  if (made.guid !== guid)
    throw new InternalError(`Service generated a different guid than Vellora: ${guid} vs ${made.guid}`);
  // It was meant for a business that the user has left since, and has another id in their own account. Its notes follow.
  if (guid !== node.id) await params.graphTransaction.redirectPending(trc, node.id, guid);
  // The notebook may have been deleted again by the time this answer is handled. Then it isn't
  // stored, but the creation still counts as done.
  if (!(await isGoneSince(trc, params, syncContext, notebookRef(guid), made.updateSequenceNum)))
    await NotebookConverter.convertFromService(trc, params, syncContext, made);
  return true;
}

const NOTES_PER_PAGE = 250;

/**
 * The notes that the service has in the notebook, and that aren't there on this device: the first download may still have to
 * bring them, or another device has just moved them there. Returns one more than may be moved at most.
 */
async function unknownNotes(
  trc: Trace,
  { noteStore, token }: Pick<Connection, 'noteStore' | 'token'>,
  notebookGuid: string,
  known: ReadonlySet<string>,
): Promise<{ notes: TNote[]; updateCount: number }> {
  const notes: TNote[] = [];
  const spec = { includeTitle: true, includeUpdateSequenceNum: true };
  // With 600 notes, the pages start at 0, 250 and 500, and the last one is known by 500 + 250
  // reaching the total. A notebook that fits on one page is read in a single call and can't run
  // into the retry.
  for (let offset = 0, updateCount: number | undefined; ; offset += NOTES_PER_PAGE) {
    const page = await noteStore.findNotesMetadata(
      trc,
      token,
      { notebookGuid },
      offset,
      NOTES_PER_PAGE,
      spec,
    );
    notes.push(...(page.notes ?? []).filter(({ guid }) => !known.has(guid ?? '')));
    // Keeps the count of the first page. The deletion uses it as its limit, so it must not be
    // newer than the oldest page that was read.
    updateCount ??= page.updateCount ?? 0;
    const isLast = offset + NOTES_PER_PAGE >= (page.totalNotes ?? 0);
    if (isLast || notes.length > MOST_UNSEEN_NOTES) return { notes, updateCount };
    // A note that goes moves the others from page to page.
    if (page.updateCount !== updateCount)
      throw new RetryError('Notes were changed while those of a notebook were counted', 0);
  }
}

/** Deletes a notebook. The service moves its notes to the trash; here they keep their texts meanwhile. */
async function deleteFromService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  ids: readonly string[],
): Promise<boolean> {
  // For each notebook, notes unknown to the user are moved out first, then the notebook is deleted
  // on the service, and only then are the local notes put in their new places. If a step fails,
  // the local notes of that notebook are still where they were.
  const tx = params.graphTransaction;
  const connection = await connect(trc, params, syncContext);
  const { noteStore, token } = connection;
  for (const id of ids) {
    const node = await tx.getNode(trc, null, notebookRef(id));
    // If the notebook isn't stored, this is empty, and each note that the service has in it counts
    // as unseen.
    const notes = Object.values(node?.outputs.children ?? {}).map(({ dstID }) => dstID);
    const home = await getHomeOf(trc, readerOver(tx), { syncContexts: [syncContext] }, id);

    /** Notes that synchronization still has to bring, maybe from where others have put them. */
    const ahead = new Set<string>();
    // Besides choosing, this records each note it is asked about, also those it turns down. A note
    // that has meanwhile gone to another notebook isn't rescued from this one, but its newer state
    // is still to come.
    const isMeant = (note: TNote) => {
      ahead.add(note.guid!);
      return note.notebookGuid === id && !note.deleted;
    };
    const changed = await unseenNotes(trc, params, syncContext, isMeant);
    const unknown = await unknownNotes(trc, connection, id, new Set(notes));
    // A note can be found both ways, so they are merged by guid: A and B from the changes and B
    // and C from the pages make three, not four.
    const unseen = new Map([...changed.notes, ...unknown.notes].map((note) => [note.guid!, note]));
    // This has to come before the moves, which rely on there being a home.
    checkUnseen(unseen.size, home);
    // Notes that the user hasn't seen can't have been meant. Move them out before the deletion, whose answer may get
    // lost.
    for (const [guid, { title }] of unseen)
      await noteStore.updateNote(trc, token, { guid, title: title!, notebookGuid: home!.id });
    // Without a first download, nothing is known of changes before this moment.
    const updateCount = changed.updateCount || unknown.updateCount;
    /** The least one that its notes can have in the trash. */
    let version: number | undefined;
    const expunge = async () => {
      // With an updateCount of 40, an answer of 43 shows that this call did the deletion, so its
      // notes have at least version 41. An answer of 40 or less leaves the version unknown.
      const count = await noteStore.expungeNotebook(trc, token, id, updateCount);
      // Otherwise it's the answer to an earlier try, and others may have changed the notes since.
      if (count > updateCount) version = updateCount + 1;
    };
    await expungeUnchanged(params, notes, expunge).catch((error) => {
      // An earlier try has deleted it, or another device. Its notes are in the trash all the same.
      if (missingOnService(error)?.key !== id) throw error;
    });
    // The deletion on the service is done at this point. Without a stored node there are no edges
    // to change, and a notebook that is its own home offers no other place for the notes.
    if (!node || home?.id === id) continue;
    const { runs } = await noteStore.getSyncState(trc, token);
    // Notes that were in the trash before also need a new parent, but they get no new deletion
    // time, and their tags stay as they are.
    for (const from of ['children', 'childrenInTrash'])
      for (const { dstID, dstType } of Object.values(node.outputs[from] ?? {})) {
        const note = { id: dstID, type: dstType };
        // These were moved to the home on the service above, so they have to stay ordinary notes
        // here too.
        const isKept = from === 'children' && unseen.has(dstID);
        // After the last notebook of one's own, the service makes a new one. Synchronization brings it.
        const place = home ? [edge(home, isKept ? 'children' : 'childrenInTrash', note, 'parent')] : [];
        // The pattern matches whatever parent the note has, so it ends up with one at most.
        // Without a home, it has none until synchronization brings one.
        await tx.replaceEdges(trc, [{ dstID, dstType, dstPort: 'parent' }], place);
        const isNew = from === 'children' && !isKept;
        // The service may have an older text than this device, or one of others that isn't taken over until this one is
        // settled.
        await holdIfLost(trc, tx, syncContext, note, runs);
        // A note with a state still to come gets no version here. The number would claim that this
        // device already has what the service has.
        const isBehind = ahead.has(dstID) || (await isHeldAlone(trc, tx, dstID));
        const NodeFields = isNew ? { deleted: Date.now() } : {};
        await tx.updateNode(trc, syncContext, note, {
          version: isBehind ? undefined : version,
          NodeFields,
        });
        if (!isNew) continue;
        // The edges are made again with the tag's end at another port, so that a tag can tell its
        // notes in the trash from the others.
        const tags = Object.values((await tx.getNode(trc, null, note))?.outputs.tags ?? {});
        const inTrash = tags.map((tag) => ({ ...tag, dstPort: 'refsInTrash' }));
        await tx.replaceEdges(trc, tags, inTrash);
      }
  }
  return false;
}

async function updateNotebookUiPreferences(
  trc: Trace,
  params: ConverterParams,
  node: NodeRecord,
  syncContext: string,
  fields: Record<string, unknown>,
): Promise<void> {
  // These preferences are kept with the workspace, under the id of the notebook. Outside of a
  // workspace there is no place for them, so this throws before connecting.
  const parent = firstStashEntry(node.inputs.parent);
  if (parent?.srcType !== CoreEntityTypes.Workspace)
    throw new NotFoundError(node.id, 'Workspace node not found for notebook');
  const { noteStore } = await connect(trc, params, syncContext);
  await updateWorkspaceUiPreferencesToService(
    trc,
    params,
    syncContext,
    noteStore,
    fields,
    parent.srcID,
    node.id,
  );
}

async function updateToService(
  trc: Trace,
  params: ConverterParams,
  _syncContext: string,
  id: string,
  change: NodeChange,
): Promise<boolean> {
  // The parts below are independent, and each runs only if the change names it. They are separate
  // calls, so a failure in a later one leaves the earlier ones done.
  const { node, metadata, noteStore, token, syncContext } = await storedNotebook(trc, params, id);
  if (change.label !== undefined) {
    await settlePlaceFirst(trc, params, node);
    // The service answers with a version only, so there is no notebook to convert, and the name
    // and version are stored directly.
    const version = await noteStore.renameNotebook(trc, token, id, change.label);
    await storeUpdate(trc, params, syncContext, node, { version, label: change.label });
  }
  if (change.CacheFields && Object.keys(change.CacheFields).length > 0)
    await updateNotebookUiPreferences(trc, params, node, syncContext, change.CacheFields);
  const { reminderNotifyEmail, reminderNotifyInApp } = (change.NodeFields ?? {}) as {
    reminderNotifyEmail?: boolean;
    reminderNotifyInApp?: boolean;
  };
  // Undefined means that a setting isn't touched, while false turns it off. Only the named ones
  // are sent.
  if (reminderNotifyEmail !== undefined || reminderNotifyInApp !== undefined) {
    const settings: TNotebookRecipientSettings = {
      ...(reminderNotifyEmail !== undefined && { reminderNotifyEmail }),
      ...(reminderNotifyInApp !== undefined && { reminderNotifyInApp }),
    };
    const as = settingsToken(params, metadata, token);
    const answer = await noteStore.setNotebookRecipientSettings(trc, as, id, settings);
    // The answer is about the recipient's settings, so the stored memberships must not be measured
    // against it.
    await convertNotebookFromServiceImpl(trc, params, syncContext, answer, { skipShare: true });
  }
  return true;
}

async function applyEdgeChangesToService(
  trc: Trace,
  params: ConverterParams,
  _syncContext: string,
  id: string,
  changes: Record<string, PortEdgeChanges>,
): Promise<boolean> {
  const connection = await storedNotebook(trc, params, id);
  const { node, metadata, noteStore, utilityStore, token, syncContext } = connection;
  await settlePlaceFirst(trc, params, node);
  // Parent and stack changes are gathered first and sent together where possible. As the guid is
  // always in here, more than one key means that there is something to send.
  const update: TNotebook & { guid: string } = { guid: id };
  let settings: TNotebookRecipientSettings | null = null;
  let result: { notebook: TNotebook; skipShare: boolean } | null = null;

  const present = firstStashEntry(node.inputs.parent);
  const was = present && { id: present.srcID, type: present.srcType };
  let parent = was;
  // With W1 stored, deletes of [null] and no creates give no parent, and the notebook leaves the
  // workspace. Deletes of [W1] and creates of [W2] give W2. If W1 is deleted and made again,
  // nothing has changed and nothing is sent.
  const parentChanges = changes['inputs:parent'];
  // Null stands for all edges at the port.
  if (parentChanges?.deletes.some((gone) => gone === null || gone === was?.id)) parent = null;
  // Only the last edge made counts. If it can't be resolved, the outcome of the deletes stands.
  const newest = parentChanges?.creates.at(-1);
  if (newest) parent = getEdgeConnection(newest, id) ?? parent;
  if (parent?.id !== was?.id || parent?.type !== was?.type) {
    if (!parent && was?.type === CoreEntityTypes.Workspace) {
      // Leaving a workspace has a call of its own, and the notebook is read afterwards to get its
      // new state. Entering one is just a field of the update below.
      await utilityStore.moveNotebookToAccount(trc, token, id);
      result = { notebook: await noteStore.getNotebook(trc, token, id), skipShare: false };
    } else if (parent?.type === CoreEntityTypes.Workspace) update.workspaceGuid = parent.id;
  }

  let partial: TNotebook | null = null;
  // There are three ways to store a stack. For a partial notebook it is written at once; for a
  // shared one it goes into the recipient's settings, and for the others into the update. An empty
  // name takes the notebook out of its stack.
  const setStack = async (name: string) => {
    if (node.NodeFields.isPartialNotebook)
      partial = await updateStackToServiceForPartialNb(trc, params, node, name);
    else if (isShared(metadata)) settings = { stack: name };
    else update.stack = name || null;
  };
  let wanted: NodeRef | null = null;
  const stackChanges = changes['inputs:stack'];
  const stack = firstStashEntry(node.inputs.stack);
  // If an edge is also made, the notebook moves straight from one stack to the other, so it isn't
  // taken out in between.
  if (stackChanges?.deletes.length && stack && !stackChanges.creates.length) await setStack('');
  for (const made of stackChanges?.creates ?? []) {
    const other = getEdgeConnection(made, id);
    if (other?.type !== CoreEntityTypes.Stack) continue;
    const target = await params.graphTransaction.getNode(trc, null, other);
    if (!target) throw new NotFoundError(other.id, 'stack node not found');
    await setStack(target.label);
    wanted = other;
  }
  if (partial) {
    if (settings || Object.keys(update).length > 1)
      throw new InvalidOperationError(
        `Changes not permitted on partial notebooks ${JSON.stringify(node)} ${JSON.stringify(changes)}`,
      );
    result = { notebook: partial, skipShare: true };
  }
  // When several calls are made, the later answer replaces the earlier one, so the notebook is
  // converted once, from the newest state.
  if (settings) {
    const as = settingsToken(params, metadata, token);
    const notebook = await noteStore.setNotebookRecipientSettings(trc, as, id, settings);
    result = { notebook, skipShare: true };
  }
  if (Object.keys(update).length > 1) {
    result = { notebook: await updateNotebook(trc, connection, update), skipShare: false };
  }
  if (result) {
    const { notebook, skipShare } = result;
    await convertNotebookFromServiceImpl(trc, params, syncContext, notebook, { skipShare });
  }
  // Read after the conversion, which has just updated the edges of the stack. Before it, a stack
  // that this notebook is about to join could look empty.
  const filled = params.isRepeated && wanted && (await params.graphTransaction.getNode(trc, null, wanted));
  // An earlier try has put the notebook there, and it has been taken out since.
  if (filled && isStashEmpty(filled.outputs.notebooks))
    await params.graphTransaction.deleteNode(trc, PERSONAL_USER_CONTEXT, filled);
  return true;
}

async function handleErrorToService(
  _trc: Trace,
  error: Error,
  _params: ConverterParams,
  op: GraphChangeOp,
): Promise<GraphChangeOp | null> {
  return withFreeName(error, 'Notebook', op);
}

async function onDelete(
  trc: Trace,
  tx: GraphTransaction,
  localSettings: LocalSettings,
  id: string,
): Promise<void> {
  // The list of offline notebooks is kept per user in the local settings and not in the graph, so
  // deleting the node wouldn't clear the entry there.
  const metadata = await tx.getSyncContextMetadata(trc, null, PERSONAL_USER_CONTEXT);
  if (metadata) await updateOfflineNbsInLocalSettings(trc, localSettings, metadata.userID, null, id, false);
}

// ---------------------------------------------------------------------------------------------- sharing

interface InviteParams {
  notebook: string;
  privilege: MembershipPrivilege;
  message?: string | null;
}
export async function shareNotebookWithRecipients(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  metadata: SyncContextMetadata | null,
  invite: InviteParams,
  title: string,
  recipients: readonly TContact[],
  isOneThreadEach: boolean,
): Promise<readonly TSharedNotebook[]> {
  // The owner's id goes into the attachment of the message, so without it nothing is shared.
  if (!metadata?.userID) throw new Error(`Unable to find owningUserID for syncContext ${syncContext}`);
  const { auth, noteStore, token } = await connect(trc, params, syncContext);
  const notebookGuid = invite.notebook;
  const { NOTEBOOK } = TMessageAttachmentType;
  return shareWithMessage<TSharedNotebook>(trc, params, {
    message: invite.message,
    attachment: { type: NOTEBOOK, title, guid: notebookGuid, shardId: auth.shard, userId: metadata.userID },
    recipients,
    isOneThreadEach,
    async share() {
      const privilege = membershipPrivilegeToSharedNotebookPrivilege(invite.privilege);
      const template = { notebookGuid, recipientContacts: [...recipients], privilege };
      return (await noteStore.createOrUpdateNotebookShares(trc, token, template)).matchingShares ?? [];
    },
    // A contact given by email is matched by its address, any other by user id. Contact ids are
    // text, so '42' has to become 42 to equal the one in the share.
    isFor: (share, { type, id }) =>
      type === TContactType.EMAIL ? share.email === id : share.recipientUserId === Number(id),
    unshare(shares) {
      const unshares = shares.map(({ recipientIdentityId }) => ({
        type: TUserIdentityType.IDENTITYID,
        longIdentifier: recipientIdentityId ?? 0,
      }));
      return noteStore.manageNotebookShares(trc, token, { notebookGuid, unshares });
    },
  });
}

async function customToService(
  trc: Trace,
  params: ConverterParams,
  { command, params: given }: RemoteCommand,
  _syncContext: string,
): Promise<unknown> {
  const id = given.notebook as string;
  // This comes before the stored notebook is looked up, because once the user has joined, the
  // partial one may no longer be stored, and the lookup would throw.
  if (command === 'NotebookAcceptShare') {
    const path = [...SHARED_NOTEBOOKS, convertPartialNbGuidToSharedNbGuid(id)];
    const joined = await params.graphTransaction.getSyncState<SharedNotebookState>(trc, null, path);
    // The regular poll has been faster.
    if (joined) return joined.notebookGuid;
  }
  const { node, metadata, noteStore, token, syncContext } = await storedNotebook(trc, params, id);
  switch (command) {
    case 'NotebookInvite': {
      const invite = given as unknown as InviteParams;
      const { contacts } = await contactsOf(trc, params, given);
      await shareNotebookWithRecipients(
        trc,
        params,
        syncContext,
        metadata,
        invite,
        node.label,
        contacts,
        false,
      );
      break;
    }
    case 'NotebookLeave': {
      const longIdentifier = params.personalUserId;
      const unshares = [{ type: TUserIdentityType.QUILLDEX_USERID, longIdentifier }];
      await noteStore.manageNotebookShares(trc, token, { notebookGuid: id, unshares });
      // Otherwise it would come back by itself if they were invited again before the next poll.
      if (LINKED_CONTEXT_REGEX.test(syncContext)) {
        // The link belongs to the user's own account, so it is removed with their own connection
        // and not with that of the notebook. Its id is what remains of the sync context without
        // the prefix.
        const own = connectAsUser(params);
        const link = syncContext.replace(LINKED_CONTEXT_REGEX, '');
        await readOutcome(own.noteStore.expungeLinkedNotebook(trc, own.token, link));
      }
      // Returns right away, without the reading at the end, since the user has just given up
      // access to the notebook.
      await params.graphTransaction.deleteNode(trc, syncContext, node);
      return null;
    }
    case 'NotebookAcceptShare':
      return acceptPartialNotebook(trc, params, syncContext, node);
    case 'NotebookUnpublish':
      // As no stack is named here, updateNotebook reads the present one first and sends it along.
      await updateNotebook(trc, { noteStore, token }, { guid: id, published: false });
      break;
    default:
      throw new InvalidOperationError(`Unknown customToService command for Notebook ${command}`);
  }
  // Invitations and unpublishing end here. The notebook is read again and converted with its
  // shares, so that the memberships in the graph follow.
  const present = await readOutcome(noteStore.getNotebook(trc, token, id));
  if (present) await convertNotebookFromServiceImpl(trc, params, syncContext, present);
  return null;
}

/**
 * This has to stand before the converter, which uses it while the module loads. The functions
 * above may use it too, as they run only later.
 */
const { Notebook } = CoreEntityTypes;
export const NotebookConverter = {
  nodeType: Notebook,
  // Notebooks have the same id here and on the service, so nothing is translated in either
  // direction.
  convertGuidFromService: (guid: string) => guid,
  convertGuidToService: (id: string) => id,
  convertFromService: traceAsync(
    Notebook,
    (trc, params: ConverterParams, syncContext: string, notebook: TNotebook) =>
      convertNotebookFromServiceImpl(trc, params, syncContext, notebook),
  ),
  onDelete: traceAsync(Notebook, onDelete),
  createOnService: traceAsync(Notebook, createOnService),
  customToService: traceAsync(Notebook, customToService),
  deleteFromService: traceAsync(Notebook, deleteFromService),
  updateToService: traceAsync(Notebook, updateToService),
  handleErrorToService,
  applyEdgeChangesToService: traceAsync(Notebook, applyEdgeChangesToService),
} satisfies NodeConverter;
