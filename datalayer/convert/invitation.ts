/** What others have shared with the user, who hasn't accepted it yet. */
import {
  InvalidOperationError,
  MissingParameterError,
  NoAccessError,
  NotFoundError,
} from '../../core/errors';
import { type Trace, traceAsync } from '../../core/trace';
import type { TLinkedNotebook } from '../../protocol/service';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { GraphTransaction, NodeRecord, RemoteCommand } from '../contracts/graph';
import { authenticateToNote, authenticateToSharedNotebook } from '../service/auth/shares';
import { connectAsUser } from './contexts';
import { ErrorWithCleanup } from './errorWithCleanup';
import {
  convertPartialNbGuidToSharedNbGuid,
  linkedNotebookSyncContext,
  removePartialNotebook,
  SHARED_NOTEBOOKS,
} from './linked';
import {
  createSharedNotebookSyncContextMetadata,
  createSharedNoteSyncContextMetadata,
  sharedNoteSyncContext,
} from './shareContexts';
import type { ConverterParams, NodeConverter } from './types';

/**
 * An invitation's node id is this prefix followed by a guid. forgetInvitation builds the same id
 * to delete the node, so the two must change together.
 */
const PREFIX = 'Invitation:';
/**
 * Accepted notes are stored below this path, one entry for each note guid.
 */
export const SHARED_NOTES = ['sharing', 'sharedNotes'] as const;

/**
 * The fields may be missing or null, so each use below either checks them or puts a default in
 * their place.
 */
interface Attachment {
  guid?: string | null;
  shardId?: string | null;
  title?: string | null;
  noteStoreUrl?: string | null;
  userId?: number | null;
}
/**
 * What is needed to join a notebook, from an invitation or from a partial notebook.
 * `invitationNodeID` is set in the first case alone and decides what is cleaned up when access is
 * refused.
 */
export interface ShareRequest {
  shardId: string;
  shareKey: string;
  shareName: string;
  noteStoreUrl: string;
  invitationNodeID?: string;
}
/**
 * Stored below SHARED_NOTEBOOKS under the global id of the share. Its presence also tells
 * processLinkedNotebooksForPartialNotebooks that the notebook is joined and must not be listed by
 * name again.
 */
export interface SharedNotebookState {
  guid: string;
  notebookGuid: string | null;
  noteStoreUrl: string;
  sharedNotebookId: number | null;
  linkedNotebook: TLinkedNotebook;
  shardId: string;
  sharerId: number | null;
  ownerId: number | null;
}
export interface SharedNoteState {
  noteGuid: string;
  noteStoreUrl: string;
  shardId: string;
  ownerId: number | null;
}

/** Takes an offer from the lists: it ends with its share. `guid` is that of the share, or of what is shared. */
export const forgetInvitation = (trc: Trace, tx: GraphTransaction, guid: string | null): Promise<unknown> =>
  tx.deleteNode(trc, PERSONAL_USER_CONTEXT, { id: `${PREFIX}${guid}`, type: CoreEntityTypes.Invitation });

/**
 * Stops with an error before any request is sent if the user's own sign-in is missing, since
 * shares are accepted as the user and not in the context of another account.
 */
const asUser = (params: ConverterParams) => {
  if (!params.personalAuth) throw new Error('missing auth');
  return connectAsUser(params);
};

/**
 * Authenticates to the share first, then gets the linked notebook, stores the state and the
 * metadata of the new sync context, and last removes the entry that was listed by name. Nothing
 * about the share is stored before the authentication has succeeded.
 */
export async function acceptSharedNotebook(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  request: ShareRequest,
): Promise<{ notebookID: string | null; shareState: SharedNotebookState }> {
  const tx = params.graphTransaction;
  const { noteStore, token, auth } = asUser(params);
  const { shareKey, noteStoreUrl, shardId, invitationNodeID } = request;
  const share = await authenticateToSharedNotebook(trc, params.thriftComm!, auth, shareKey, noteStoreUrl);
  if (!share) {
    // Without access the offer is useless, so its entry goes: the invitation, or else the partial
    // notebook. In the second case `true` also removes the linked notebook on the service, as it
    // would otherwise be listed again.
    if (invitationNodeID) await forgetInvitation(trc, tx, shareKey);
    else await removePartialNotebook(trc, params, syncContext, shareKey, true);
    throw new ErrorWithCleanup(new NoAccessError(shareKey));
  }
  // The service's global id names the share from here on. The key of the request stands in if the
  // answer has none.
  const globalID = share.globalId ?? shareKey;
  const linkedNotebook = await noteStore.getOrCreateLinkedNotebook(trc, token, {
    shareName: request.shareName,
    username: share.username ?? '',
    shardId,
    sharedNotebookGlobalId: globalID,
  });
  const path = [...SHARED_NOTEBOOKS, globalID];
  // A state that is already there is kept as it is. The sync context below is named after its
  // linked notebook, so accepting the same share twice leads to the same context.
  let shareState = await tx.getSyncState<SharedNotebookState>(trc, null, path);
  if (!shareState) {
    shareState = {
      guid: globalID,
      notebookGuid: share.notebookGuid ?? null,
      noteStoreUrl,
      sharedNotebookId: share.id ?? null,
      linkedNotebook,
      shardId,
      sharerId: share.sharerUserId ?? null,
      ownerId: share.userId ?? null,
    };
    await tx.replaceSyncState(trc, path, shareState);
  }
  // The token is kept in the secure store, together with the context that it opens.
  const context = linkedNotebookSyncContext(shareState.linkedNotebook.guid ?? '');
  // Runs even if the state was there before, so that the token from this authentication is the one
  // that is passed on. An unknown owner is given as 0.
  await createSharedNotebookSyncContextMetadata(
    trc,
    tx,
    context,
    shareState.ownerId ?? 0,
    share.authStr,
    globalID,
    noteStoreUrl,
    [context, 'notestore'],
  );
  // `false` keeps the linked notebook on the service: it was obtained a few steps above and the
  // joined notebook depends on it. The entry that stood for it locally is no longer needed.
  await removePartialNotebook(trc, params, syncContext, globalID, false);
  return { notebookID: share.notebookGuid ?? null, shareState };
}

/**
 * The counterpart of acceptSharedNotebook for a single note. There is no linked notebook here, so
 * the state and the sync context are both named after the note's guid.
 */
export async function acceptSharedNote(
  trc: Trace,
  params: ConverterParams,
  invitation: NodeRecord<'Invitation'>,
): Promise<{ noteID: string; shareState: SharedNoteState }> {
  const tx = params.graphTransaction;
  const { auth } = asUser(params);
  const { guid, noteStoreUrl, shardId, userId } = invitation.NodeFields.internal_attachment;
  const share = await authenticateToNote(
    trc,
    params.thriftComm!,
    auth,
    guid ?? '',
    noteStoreUrl ?? '',
    shardId ?? '',
  );
  if (!share) {
    await forgetInvitation(trc, tx, guid ?? null);
    throw new ErrorWithCleanup(new NoAccessError(invitation.id));
  }
  // The key is the guid in the service's answer, not the one in the invitation. State, context and
  // returned id all use it and therefore agree.
  const path = [...SHARED_NOTES, share.guid];
  let shareState = await tx.getSyncState<SharedNoteState>(trc, null, path);
  if (!shareState) {
    shareState = {
      noteGuid: share.guid,
      noteStoreUrl: noteStoreUrl ?? '',
      shardId: shardId ?? '',
      ownerId: userId ?? null,
    };
    await tx.replaceSyncState(trc, path, shareState);
  }
  const context = sharedNoteSyncContext(share.guid);
  await createSharedNoteSyncContextMetadata(
    trc,
    tx,
    share.guid,
    context,
    shareState.ownerId ?? 0,
    share.authStr,
    shareState.noteStoreUrl,
    [context, 'notestore'],
  );
  return { noteID: share.guid, shareState };
}

/** Joins a notebook that was listed only by name. */
export async function acceptPartialNotebook(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  notebook: NodeRecord,
): Promise<string | null> {
  // These parameters come with the partial notebook when it is listed. Without an address and a
  // shard there is nothing to authenticate to, so the check comes before any request.
  const { noteStoreUrl, shardId } = (notebook.NodeFields.internal_linkedNotebookParams ?? {}) as Attachment;
  if (!noteStoreUrl || !shardId)
    throw new MissingParameterError(`Missing information to accept share ${notebook.id}`);
  // The node id 'lnb:abc' gives the share key 'abc'. No `invitationNodeID` is passed, so a refusal
  // removes the partial notebook and its link.
  const { notebookID } = await acceptSharedNotebook(trc, params, syncContext, {
    shardId,
    noteStoreUrl,
    shareKey: convertPartialNbGuidToSharedNbGuid(notebook.id),
    shareName: notebook.label,
  });
  return notebookID;
}

/**
 * Looks up the invitation by its node id and accepts it according to its type. The result is the
 * id of what was joined, which can be null for a notebook if the service names none.
 */
async function customToService(
  trc: Trace,
  params: ConverterParams,
  { command, params: given }: RemoteCommand,
  syncContext: string,
): Promise<unknown> {
  if (command !== 'AcceptInvitation')
    throw new InvalidOperationError(`Unknown customToService command for Invitation ${command}`);
  const id = given.invitation as string;
  const ref = { id, type: CoreEntityTypes.Invitation };
  const invitation = await params.graphTransaction.getNode(trc, null, ref);
  if (!invitation) throw new NotFoundError(id, 'unable to find invitation');
  switch (invitation.NodeFields.invitationType) {
    case 'NOTE':
      return (await acceptSharedNote(trc, params, invitation)).noteID;
    case 'NOTEBOOK': {
      const attachment = invitation.NodeFields.internal_attachment;
      // The empty object lets a missing attachment reach the check below and fail there with a
      // MissingParameterError, not with a TypeError here.
      const { guid, noteStoreUrl, shardId, title } = attachment ?? {};
      if (!guid || !noteStoreUrl || !shardId)
        throw new MissingParameterError(`Missing information to accept share ${JSON.stringify(attachment)}`);
      const request = { shardId, shareKey: guid, shareName: title ?? '', noteStoreUrl, invitationNodeID: id };
      return (await acceptSharedNotebook(trc, params, syncContext, request)).notebookID;
    }
    default:
      throw new InvalidOperationError('Unknown invitation type');
  }
}

/**
 * Makes a converter method that rejects. Because the inner function is async, callers get a
 * rejected promise and no exception at the call itself.
 */
const refuse = (message: string) => async (): Promise<boolean> => {
  throw new InvalidOperationError(message);
};
/**
 * Invitations are accepted through customToService. The ordinary ways to create, change or delete
 * a node are refused, and edge changes are answered with false.
 */
export const InvitationConverter = {
  nodeType: CoreEntityTypes.Invitation,
  convertGuidFromService: (guid: string) => PREFIX + guid,
  // Cuts after the first colon, so 'Invitation:a:b' gives 'a:b'. An id without a colon stays
  // whole, because indexOf then gives -1 and the slice starts at 0.
  convertGuidToService: (id: string) => id.slice(id.indexOf(':') + 1),
  convertFromService: refuse('Unable to create from service'),
  createOnService: refuse('Unable to make your own Inbound share'),
  customToService: traceAsync(CoreEntityTypes.Invitation, customToService),
  deleteFromService: refuse('Unable to delete inbound shares'),
  updateToService: refuse('Unable to update inbound shares'),
  applyEdgeChangesToService: async () => false,
} satisfies NodeConverter;
