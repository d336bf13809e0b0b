/** Tells who is editing a note. Only the service keeps these locks. */
import { AuthError, MissingParameterError, NotFoundError, NoUserError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { TNoteLockStatus } from '../../../protocol/service';
import { CoreEntityTypes } from '../../contracts/constants';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import type { AsyncNoteStore } from '../../contracts/stores';
import { ProfileConverter, profileFromContact } from '../../convert/people';
import { convertProfileGuidFromService } from '../../convert/profileIds';
import { retrieveAuthorizedToken, validateDB } from '../../engine/surface/requestContext';
import { operation, schemaToGraphQLType } from '../../engine/surface/types';
import { PROFILE_SOURCE } from '../../model/types/people';
import { decodeAuthData } from '../../service/auth/authData';
import { converterParamsOf } from '../thrift';

const logger = createLogger('vellora:noteLock');
const { Note } = CoreEntityTypes;
const schema = {
  lockHolderId: 'ID?',
  lockRenewBy: 'timestamp?',
  viewerIds: 'ID[]',
  viewIdleExpiration: 'timestamp?',
  currentTime: 'timestamp?',
  isNoteStale: 'boolean',
} as const;
const Notelock = schemaToGraphQLType(schema, 'Notelock', false);
const NotelockOrNull = schemaToGraphQLType(schema, 'NotelockOrNull');

type Call = (store: AsyncNoteStore, token: string) => Promise<TNoteLockStatus>;

async function convertStatus(
  context: ResolverContext,
  noteID: string,
  syncContext: string,
  status: TNoteLockStatus,
) {
  const db = validateDB(context);
  const { trc, offlineContentStrategy } = context;
  const { unknownUsers } = status;
  // Store the profiles of everybody in the answer, so that the caller can look them up.
  if (unknownUsers)
    await db.transactSyncedStorage(trc, 'convertNoteLockUsers', async (tx) => {
      const params = await converterParamsOf(context, tx, offlineContentStrategy);
      for (const [key, contact] of Object.entries(unknownUsers)) {
        const id = Number(key);
        // Use the id from the answer, not the contact's.
        const user = { ...profileFromContact(contact), source: PROFILE_SOURCE.User, id, userId: id };
        await ProfileConverter.convertFromService(trc, params, syncContext, user);
      }
    });
  const note = await db.getNode(context, { id: noteID, type: Note });
  const profile = (id: number) => convertProfileGuidFromService('USR', id);
  return {
    isNoteStale: note?.version !== status.noteUpdateSequenceNumber,
    lockHolderId: status.lockHolderUserId ? profile(status.lockHolderUserId) : null,
    viewerIds: (status.viewingUserIds ?? []).map(profile),
    lockRenewBy: status.lockRenewBy || null,
    viewIdleExpiration: status.viewIdleExpiration || null,
    currentTime: status.currentTime || null,
  };
}

async function ask(context: ResolverContext, noteID: string | undefined, call: Call) {
  if (!noteID) throw new MissingParameterError('Missing note ID');
  const db = validateDB(context);
  if (!(await retrieveAuthorizedToken(context))) throw new NoUserError('Not logged in');
  const { node, syncContext } = await db.getNodeWithContext(context, { id: noteID, type: Note });
  if (!node || !syncContext) throw new NotFoundError(noteID, 'Note not found');
  const metadata = await db.getSyncContextMetadata(context, syncContext);
  if (!metadata?.authToken) throw new NotFoundError(noteID, 'Bad syncContext for note');
  const { urls, token } = decodeAuthData(metadata.authToken);
  const status = await call(context.thriftComm.getNoteStore(urls.noteStoreUrl), token);
  return convertStatus(context, noteID, syncContext, status);
}

export function getNoteLockPlugin(): {
  mutators: Record<string, ResolverEntry>;
  queries: Record<string, ResolverEntry>;
} {
  const entry = (
    type: ResolverEntry['type'],
    work: (noteID: string | undefined, context: ResolverContext) => Promise<unknown>,
  ): ResolverEntry => operation(type, { noteID: 'ID' }, (args, context) => work(args.noteID, context));
  return {
    mutators: {
      notelockAcquire: entry(NotelockOrNull, async (id, context) => {
        try {
          return await ask(context, id, (store, token) => store.acquireNoteLock(context.trc, token, id!));
        } catch (error) {
          const isHeld =
            error instanceof AuthError &&
            error.errorCode === 'PERMISSION_DENIED' &&
            error.parameter === 'lock';
          if (isHeld) return null;
          throw error;
        }
      }),
      notelockRelease: entry(Notelock, (id, context) =>
        ask(context, id, async (store, token) => {
          // Send the last edits while the lock is still held.
          await context.db
            ?.flushRemoteMutations()
            .catch((error) => logger.info('Giving up a lock before everything is sent', error));
          return store.releaseNoteLock(context.trc, token, id!);
        }),
      ),
    },
    queries: {
      notelockStatus: entry(Notelock, (id, context) =>
        ask(context, id, (store, token) => store.getNoteLockStatus(context.trc, token, id!)),
      ),
    },
  };
}
