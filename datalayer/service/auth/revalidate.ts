/** Finds out what is wrong with a token that the service has refused, and with a stored record that needs repair. */
import { AuthError, type AuthErrorCode, ServiceError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { type ErrOrData, withError } from '../../../core/promises';
import type { Trace } from '../../../core/trace';
import { TServiceLevel, type TUser } from '../../../protocol/service';
import { type AuthData, AuthState, type AuthTokenAndState } from '../../contracts/auth';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { SyncContextMetadata } from '../../contracts/graph';
import type { ThriftComm } from '../../contracts/stores';
import { decodeAuthData, encodeAuthData, hasZIRData } from './authData';
import { authenticateVaultUser } from './buildAuth';
import { isUnrelatedToToken } from './login';
import { isShareGone } from './shares';

const logger = createLogger('vellora:auth');

export const TokenRefreshSource = {
  /** With the platform's refresh token. */
  ZIR: 'ZIR',
  /** With the service's own token. */
  Monolith: 'Monolith',
} as const;
export type TokenRefreshSource = (typeof TokenRefreshSource)[keyof typeof TokenRefreshSource];

/** The personal account's token must be renewed. */
export class RefreshUserTokenError extends Error {
  readonly tokenRefreshSource: TokenRefreshSource;
  constructor(tokenRefreshSource: TokenRefreshSource) {
    super('The token must be refreshed');
    this.name = 'RefreshUserTokenError';
    this.tokenRefreshSource = tokenRefreshSource;
  }
}
/** The share must be authenticated again, or is gone. */
export class RevalidateShareError extends Error {
  readonly type: 'Notebook' | 'Note';
  readonly shareGuid: string;
  constructor(type: 'Notebook' | 'Note', shareGuid: string) {
    super(`The ${type.toLowerCase()} must be authenticated to again`);
    this.name = 'RevalidateShareError';
    this.type = type;
    this.shareGuid = shareGuid;
  }
}

/** Undefined if the service can't be asked now. */
async function verifyAuthUser(trc: Trace, comm: ThriftComm, auth: AuthData): Promise<TUser | undefined> {
  let user: TUser;
  try {
    user = await comm.getUserStore(auth.urls.userStoreUrl).getUser(trc, auth.token);
  } catch (failure) {
    if (isUnrelatedToToken(toError(failure))) return undefined;
    throw failure;
  }
  if (!user?.id) throw new AuthError('NO_USER', auth.token);
  if (user.id !== auth.userID) throw new AuthError('USER_CHANGED', auth.token);
  return user;
}

export function authStateFromAuthErrorCode(code: AuthErrorCode): AuthState {
  switch (code) {
    case 'USER_CHANGED':
      return AuthState.UserChanged;
    case 'AUTH_EXPIRED':
      return AuthState.Expired;
    case 'SSO_AUTHENTICATION_REQUIRED':
    case 'BUSINESS_SECURITY_LOGIN_REQUIRED':
      return AuthState.NeedSSO;
    default:
      return AuthState.BadAuthToken;
  }
}

/** The token works, so the failure had another reason. */
const notTheToken = (kind: string, error: AuthError): ServiceError =>
  error.errorCode === 'PERMISSION_DENIED'
    ? new ServiceError('PERMISSION_DENIED', error.parameter ?? '', error.message)
    : new ServiceError('WRONG_AUTH', kind);

const refused = (userID: number, { errorCode }: AuthError): AuthTokenAndState => ({
  userID,
  token: null,
  state: authStateFromAuthErrorCode(errorCode),
});

async function revalidateUser(
  trc: Trace,
  comm: ThriftComm,
  auth: AuthData,
  error: AuthError,
): Promise<AuthTokenAndState | null> {
  const { err, data: user } = await withError(verifyAuthUser(trc, comm, auth));
  if (err instanceof AuthError) {
    if (hasZIRData(auth)) throw new RefreshUserTokenError(TokenRefreshSource.ZIR);
    return refused(auth.userID, err);
  }
  if (err) throw err;
  if (user && !hasZIRData(auth) && error.errorCode === 'JWT_AUTH_EXPIRED')
    throw new RefreshUserTokenError(TokenRefreshSource.Monolith);
  return null;
}

const authenticateMember = (trc: Trace, comm: ThriftComm, { token, thriftHost, urlHost }: AuthData) =>
  withError(
    authenticateVaultUser(
      trc,
      token,
      { thriftHost, urlHost, userSlot: null },
      comm.getUserStore(`${thriftHost}/qdrs/user`),
    ),
  );

async function revalidateVaultUser(
  trc: Trace,
  comm: ThriftComm,
  auth: AuthData,
  personal: AuthData,
  error: AuthError,
): Promise<AuthTokenAndState> {
  const { data: user } = await withError(verifyAuthUser(trc, comm, auth));
  if (user) throw notTheToken('VaultAuthToken', error);
  const { userID } = personal;
  const vault = await authenticateMember(trc, comm, personal);
  if (vault.err instanceof AuthError) return refused(userID, vault.err);
  if (vault.err) throw vault.err;
  const token = encodeAuthData({ ...personal, vaultAuth: vault.data.data });
  return { userID, state: AuthState.Authorized, token };
}

/** Always throws: either the share's token works, or the share must be authenticated again. */
function judgeShare(
  outcome: ErrOrData<unknown>,
  kind: string,
  share: RevalidateShareError,
  error: AuthError,
): never {
  if (!outcome.err) throw notTheToken(kind, error);
  const isExpired = outcome.err instanceof AuthError && outcome.err.errorCode === 'AUTH_EXPIRED';
  throw isExpired || isShareGone(outcome.err) ? share : outcome.err;
}

/**
 * Returns a new authentication of the user, or null if nothing is wrong. Throws what else has to be done, or the real
 * reason if it wasn't the token.
 */
export async function revalidateSyncContextAuth(
  trc: Trace,
  comm: ThriftComm,
  context: string,
  metadata: SyncContextMetadata,
  allMetadata: ReadonlyMap<string, SyncContextMetadata>,
  error: AuthError,
): Promise<AuthTokenAndState | null> {
  logger.info('revalidateSyncContextAuth', context);
  const auth = decodeAuthData(metadata.authToken ?? null);
  if (metadata.isUser || context === PERSONAL_USER_CONTEXT) return revalidateUser(trc, comm, auth, error);
  const personalToken = allMetadata.get(PERSONAL_USER_CONTEXT)?.authToken;
  if (!personalToken) return null;
  if (metadata.isVaultUser) return revalidateVaultUser(trc, comm, auth, decodeAuthData(personalToken), error);
  const { sharedNotebookGlobalID, sharedNoteID, sharedNotebookNoteStoreUrl } = metadata;
  if (!sharedNotebookGlobalID && !sharedNoteID) return null;
  const noteStore = comm.getNoteStore(sharedNotebookNoteStoreUrl ?? '');
  if (sharedNotebookGlobalID)
    return judgeShare(
      await withError(noteStore.getSharedNotebookByAuth(trc, auth.token)),
      'SharedNotebookAuthToken',
      new RevalidateShareError(CoreEntityTypes.Notebook, sharedNotebookGlobalID),
      error,
    );
  return judgeShare(
    await withError(noteStore.getNoteWithResultSpec(trc, auth.token, sharedNoteID!, {})),
    'SharedNoteAuthToken',
    new RevalidateShareError(CoreEntityTypes.Note, sharedNoteID!),
    error,
  );
}

/**
 * Repairs a stored record that lacks its business id or comes from an older client, or that is older than the user's
 * membership in a business. Null if nothing has to be done.
 */
export async function fixupAuth(
  trc: Trace,
  comm: ThriftComm,
  current: AuthTokenAndState,
): Promise<AuthTokenAndState | null> {
  const { token, state, userID } = current;
  const isRecovering = state === AuthState.ClientNotSupported;
  if (!token || (state !== AuthState.Authorized && !isRecovering)) return null;
  const auth = decodeAuthData(token);
  if (!auth.vaultAuth && !isRecovering) {
    const { data: person } = await withError(verifyAuthUser(trc, comm, auth));
    if (person?.serviceLevel !== TServiceLevel.BUSINESS) return null;
    const { data: vault } = await authenticateMember(trc, comm, auth);
    // The personal account is as good as before, and the next start tries again.
    if (!vault) return null;
    const { businessID, serviceLevel } = vault.data;
    return {
      ...current,
      token: encodeAuthData({ ...auth, businessID, serviceLevel, vaultAuth: vault.data }),
    };
  }
  const lacksBusiness = auth.vaultAuth !== undefined && auth.businessID === null;
  if (!lacksBusiness && !isRecovering) return null;
  let user: TUser;
  try {
    user = await comm.getUserStore(`${auth.thriftHost}/qdrs/user`).getUser(trc, auth.token);
  } catch (failure) {
    const error = toError(failure);
    if (isUnrelatedToToken(error)) return null;
    if (error instanceof AuthError && error.errorCode === 'CLIENT_NOT_SUPPORTED') return current;
    return { userID, token: null, state: AuthState.BadAuthToken };
  }
  const businessID = lacksBusiness ? (user.businessUserInfo?.businessId ?? null) : auth.businessID;
  return {
    userID,
    token: encodeAuthData({ ...auth, businessID }),
    state: isRecovering ? AuthState.Authorized : state,
  };
}
