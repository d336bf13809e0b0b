/** Joins the share through which a note is shared, so that it can be read. */
import { NoUserError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { AuthData } from '../../contracts/auth';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { NodeRecord, NodeRef } from '../../contracts/graph';
import type { ResolverContext } from '../../contracts/plugins';
import { getBestSyncContextForNode } from '../../convert/contexts';
import { acceptSharedNote, acceptSharedNotebook, InvitationConverter } from '../../convert/invitation';
import { linkedNotebookSyncContext } from '../../convert/linked';
import { sharedNoteSyncContext } from '../../convert/shareContexts';
import type { ConverterParams } from '../../convert/types';
import { validateDB } from '../../engine/surface/requestContext';
import { decodeAuthData } from '../../service/auth/authData';
import { isValidSharedNoteMembershipProvider } from '../../sync/shared';
import { updateSyncContextPrivilegeImpl } from '../../sync/state';
import { converterParamsOf } from '../thrift';
import type { ShareAcceptMetadata } from './shareMetadata';

const logger = createLogger('vellora:noteFetch');
const { Invitation, Membership, Note, Notebook } = CoreEntityTypes;

/**
 * A way to read the note: the context to store it under and the auth data for the service.
 */
interface Share {
  syncContext: string;
  auth: AuthData;
}
interface NotebookShare extends Share {
  /** Set if it has just been joined, and must be fetched with the note. */
  joined?: string;
}
/**
 * Either may be null on its own, since a note can be shared by itself, through its notebook, or
 * both.
 */
interface AcceptedShares {
  note: Share | null;
  notebook: NotebookShare | null;
}

/**
 * Reads the metadata through the transaction in params, the same one in which the share is
 * accepted.
 */
async function shareOf(
  params: ConverterParams,
  context: ResolverContext,
  syncContext: string,
): Promise<Share> {
  const metadata = await params.graphTransaction.getSyncContextMetadata(context.trc, null, syncContext);
  return { syncContext, auth: decodeAuthData(metadata?.authToken ?? '') };
}

/**
 * Gives null both without an invitation and after a failed acceptance. Neither is an error, since
 * the notebook's share may still give access.
 */
async function acceptNote(
  context: ResolverContext,
  params: ConverterParams,
  noteID: string,
): Promise<Share | null> {
  const { trc } = context;
  const id = InvitationConverter.convertGuidFromService(noteID);
  const invitation = await params.graphTransaction.getNode(trc, null, { id, type: Invitation });
  if (!invitation) {
    logger.debug(`No invitation exists for ${noteID}.`);
    return null;
  }
  try {
    const accepted = await acceptSharedNote(trc, params, invitation);
    logger.info(`Demand fetch: Accepted share for note ${noteID}`);
    // The await matters: without it, a failure in shareOf would escape this catch and reject the
    // transaction's body instead of giving null.
    return await shareOf(params, context, sharedNoteSyncContext(accepted.noteID));
  } catch (error) {
    logger.warn('Demand fetch: Failed to accept share for invitation ', id, error);
    return null;
  }
}

/**
 * Gives the existing share if the notebook is already here, and otherwise joins it. Null means no
 * access this way, and acceptShares still returns the note's own share if there is one.
 */
async function acceptNotebook(
  context: ResolverContext,
  params: ConverterParams,
  noteID: string,
  { shardId, shareName, nbGuid }: ShareAcceptMetadata,
  personalAuth: AuthData,
): Promise<NotebookShare | null> {
  const { trc } = context;
  const tx = params.graphTransaction;
  // The backing notebook of a space isn't joined as a shared notebook, so such a note can be read
  // here just through its own share.
  const space = params.backingNbToWs[nbGuid];
  if (space) {
    logger.debug(`Demand fetch: note belongs to ws backing notebook. ${space}`);
    return null;
  }
  const notebook = await tx.getNode(trc, null, { id: nbGuid, type: Notebook });
  if (notebook) {
    const syncContext = (await getBestSyncContextForNode(trc, notebook, null, tx)) ?? '';
    // This share has no joined, so the notebook is neither fetched again nor are its privileges
    // worked out anew.
    if (await tx.getSyncContextMetadata(trc, null, syncContext)) return shareOf(params, context, syncContext);
    logger.error(`Demand fetch: notebook ${nbGuid} of note ${noteID} has no metadata for ${syncContext}`);
    return null;
  }
  try {
    // The store is that of the shard on which the notebook lives, not the user's own: host H and
    // shardId 's12' give H/shard/s12/notestore.
    const noteStoreUrl = `${personalAuth.thriftHost}/shard/${shardId}/notestore`;
    const request = { shardId, shareName, shareKey: nbGuid, noteStoreUrl };
    // Links to what others share are one's own, also in a business.
    const { shareState } = await acceptSharedNotebook(trc, params, PERSONAL_USER_CONTEXT, request);
    // The context is named after the linked notebook that the service has just made, not after
    // nbGuid, which is the shared notebook itself.
    const syncContext = linkedNotebookSyncContext(shareState.linkedNotebook.guid ?? '');
    logger.info(`Demand fetch: Accepted shared notebook ${nbGuid} for note ${noteID}`);
    return {
      ...(await shareOf(params, context, syncContext)),
      joined: nbGuid,
    };
  } catch (error) {
    logger.warn('Demand fetch: Failed to accept notebook share for note ', noteID, error);
    return null;
  }
}

/**
 * Tries both ways in one storage transaction and returns what worked. Throws NoUserError, before
 * anything is accepted, if there is no token.
 */
export async function acceptShares(
  context: ResolverContext,
  noteID: string,
  metadata: ShareAcceptMetadata,
): Promise<AcceptedShares> {
  const db = validateDB(context);
  const { trc, thriftComm, offlineContentStrategy } = context;
  const record = await db.getAuthTokenAndState(trc, null);
  if (!record?.token) throw new NoUserError('Not logged in');
  const personalAuth = decodeAuthData(record.token);
  return db.transactSyncedStorage(trc, 'demandFetchNoteAcceptShares', async (tx) => {
    const own = await converterParamsOf(context, tx, offlineContentStrategy);
    // The user's personal auth data replaces whatever converterParamsOf gave, because a share is
    // accepted as the person, also for a business member.
    const params: ConverterParams = { ...own, personalAuth, thriftComm };
    // The two run one after the other, as each await finishes before the next property is
    // evaluated. The failures caught inside them leave the other's result intact.
    return {
      note: await acceptNote(context, params, noteID),
      notebook: await acceptNotebook(context, params, noteID, metadata, personalAuth),
    };
  });
}

/** Works out what the user may do there from their memberships, which have come with the note. */
export async function updatePrivileges(
  context: ResolverContext,
  noteID: string,
  { note, notebook }: AcceptedShares,
): Promise<void> {
  const db = validateDB(context);
  // Both updates read memberships in the same way and differ in the parent, the context and which
  // memberships count.
  const update = (parent: NodeRef, syncContext: string, isCounted: (membership: NodeRecord) => boolean) =>
    updateSyncContextPrivilegeImpl(
      context.trc,
      parent,
      syncContext,
      async () => {
        // The query gives entries of which the ids are used, and the nodes are read in a second
        // step, left out if there are none.
        const found = await db.queryGraph(context, Membership, 'MembershipsForMeInParent', { parent });
        const ids = found.map(({ id }) => id);
        return ids.length ? db.batchGetNodes(context, Membership, ids) : [];
      },
      (trc, name, body) => db.transactSyncedStorage(trc, name, body),
      isCounted,
    );
  // For the note, a test made for its id picks the memberships that count. For the notebook below,
  // all that the query finds count.
  if (note)
    await update({ id: noteID, type: Note }, note.syncContext, isValidSharedNoteMembershipProvider(noteID));
  // A notebook that was here before keeps its privileges as they are.
  if (notebook?.joined)
    await update({ id: notebook.joined, type: Notebook }, notebook.syncContext, () => true);
}
