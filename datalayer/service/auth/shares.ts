/** Gets tokens for what others share with the signed-in user. */
import { AuthError, ServiceError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import type { TSharedNotebook } from '../../../protocol/service';
import { type AuthData, AuthState } from '../../contracts/auth';
import type { ThriftComm } from '../../contracts/stores';
import { encodeAuthData, fixupAuthServiceUrls } from './authData';
import { buildAuthResult } from './buildAuth';
import { sharedNoteToken } from './serviceToken';

const logger = createLogger('vellora:auth');

/** Whether the note or notebook can no longer be reached through its share. */
export const isShareGone = (error: unknown): boolean =>
  (error instanceof ServiceError && error.errorType === 'QDRSNotFoundException') ||
  (error instanceof AuthError &&
    error.errorCode === 'PERMISSION_DENIED' &&
    error.parameter !== 'authenticationToken');

/** Null if the share is gone. */
async function unlessGone<T>(name: string, call: Promise<T>): Promise<T | null> {
  try {
    return await call;
  } catch (error) {
    if (isShareGone(error)) return null;
    logger.error(`${name} failed`, toError(error));
    throw error;
  }
}

interface SharedNoteAuth {
  guid: string;
  authStr: string;
}
export async function authenticateToNote(
  trc: Trace,
  comm: ThriftComm,
  auth: AuthData | null,
  noteGuid: string,
  noteStoreUrl: string,
  shard: string,
): Promise<SharedNoteAuth | null> {
  if (!auth) return null;
  const noteStore = comm.getNoteStore(noteStoreUrl);
  const answer = await unlessGone(
    'authenticateToNote',
    noteStore.authenticateToNote(trc, auth.token, noteGuid),
  );
  if (answer === null) return null;
  if (!answer?.authenticationToken) throw new Error('authenticateToNote failed');
  const { userID, serviceLevel, thriftHost, urlHost, userSlot } = auth;
  const authStr = encodeAuthData({
    token: sharedNoteToken(answer.authenticationToken, noteGuid),
    userID,
    businessID: null,
    userSlot,
    serviceLevel,
    thriftHost,
    urlHost,
    shard,
    urls: fixupAuthServiceUrls({ noteStoreUrl }, thriftHost, urlHost),
  });
  return { guid: noteGuid, authStr };
}

type SharedNotebookAuth = TSharedNotebook & { authStr: string };
export async function authenticateToSharedNotebook(
  trc: Trace,
  comm: ThriftComm,
  auth: AuthData | null,
  shareKeyOrGlobalId: string,
  noteStoreUrl: string,
): Promise<SharedNotebookAuth | null> {
  if (!auth) return null;
  const noteStore = comm.getNoteStore(noteStoreUrl);
  const answer = await unlessGone(
    'authenticateToSharedNotebook',
    noteStore.authenticateToSharedNotebook(trc, shareKeyOrGlobalId, auth.token),
  );
  if (answer === null) return null;
  const token = answer?.authenticationToken;
  if (!token) throw new Error('authenticateToSharedNotebook failed');
  const shared = await unlessGone('getSharedNotebookByAuth', noteStore.getSharedNotebookByAuth(trc, token));
  if (!shared) return null;
  const { thriftHost, urlHost, userSlot } = auth;
  const built = await buildAuthResult(trc, answer, { thriftHost, urlHost, userSlot });
  if (built.state !== AuthState.Authorized) return null;
  const username = answer.user ? answer.user.username : shared.username;
  return { ...shared, username, authStr: encodeAuthData(built.data) };
}
