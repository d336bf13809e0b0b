/** Revokes what the service has issued. The device is signed out already, so callers needn't care about failures. */
import { RetryError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { sleep } from '../../../core/promises';
import type { Trace } from '../../../core/trace';
import type { HttpClient } from '../../../protocol/zir';
import type { ClientCredentials } from '../../contracts/plugins';
import type { ThriftComm } from '../../contracts/stores';
import { decodeAuthData, hasZIRData, type RefreshableAuthData } from './authData';
import { revokeZIRRefreshToken } from './login';

const logger = createLogger('vellora:auth');
const TRIES = 3;

async function revokeDeviceSession(
  trc: Trace,
  comm: ThriftComm,
  auth: RefreshableAuthData,
  { consumerKey, deviceIdentifier }: ClientCredentials,
): Promise<void> {
  const utilityStore = comm.getUtilityStore(auth.urls.utilityUrl);
  for (let tries = 1; ; tries++)
    try {
      await utilityStore.revokeSession(trc, {
        authenticationToken: auth.token,
        clientId: auth.zirAuthInfo.clientID,
        consumerKey,
        deviceIdentifier,
      });
      return;
    } catch (error) {
      if (!(error instanceof RetryError) || tries === TRIES) throw error;
      logger.info('Retrying to revoke the current session.');
      await sleep(error.timeout);
    }
}

export interface SignOutAnswer {
  success: true;
  /** The platform at which the user may still have a session. */
  zirAddress?: string;
}

export async function invalidateAuthToken(
  trc: Trace,
  authStr: string,
  comm: ThriftComm,
  http: HttpClient | null,
  credentials: ClientCredentials | null,
): Promise<SignOutAnswer> {
  const auth = decodeAuthData(authStr);
  if (!hasZIRData(auth)) {
    if (auth.token)
      await comm
        .getUserStore(auth.urls.userStoreUrl)
        .revokeLongSession(trc, auth.token)
        .catch((error) => logger.warn('remote logout failed, but continuing anyway', toError(error)));
    return { success: true };
  }

  if (credentials)
    await revokeDeviceSession(trc, comm, auth, credentials).catch((error) =>
      logger.warn('Failed revoking the session, but continuing anyway', toError(error)),
    );
  else logger.warn('Cannot try to revoke the session because there is no client credentials!');

  if (!http) {
    logger.warn('No Http Client');
    return { success: true };
  }
  const { refreshToken, authUrl, clientID } = auth.zirAuthInfo;
  try {
    await revokeZIRRefreshToken(trc, http, refreshToken, authUrl, clientID);
    return { success: true, zirAddress: authUrl };
  } catch (error) {
    logger.warn('Failed revoking the token, but continuing anyway', toError(error));
    return { success: true };
  }
}
