/** Whether and how this person's Google Drive can be reached. */
import { causeOf, RetryError, ServiceError, toError } from '../../../../core/errors';
import {
  CommonEditorGoogleScopesEnum,
  CommonEditorGoogleServicesConnectivityEnum as Connectivity,
  type GoogleDriveData,
  type PageNotifications,
} from '../../../../pages/editor/protocol';
import { deployment } from '../../../../protocol/deployment';
import { sessionTexts } from '../../../account/texts';
import { host } from '../../../base/host';
import { getGoogleApiCredential, getGoogleDriveData } from './documents';

const { apiUrl } = deployment.google;
/** All files, and the folder that belongs to this app. */
const scopes = [`${apiUrl}/auth/drive`, `${apiUrl}/auth/drive.appdata`];
const CONNECTION_LIMIT_MS = 30_000;

export interface GoogleCredential {
  accessToken: string;
  scopeUris: readonly (string | null)[] | null;
  oAuthVersion: number;
  /** In milliseconds since the epoch. */
  expiresAfter: number;
}
/** How pages of the service know the person. */
export interface ServiceAccess {
  authToken: string;
  serviceHost: string;
}
export const authCookie = ({ authToken }: ServiceAccess): string => `auth="${authToken}"`;

function connectivityOf(failure: unknown): Connectivity {
  const cause = causeOf(toError(failure));
  if (cause instanceof RetryError) return Connectivity.Offline;
  if (!(cause instanceof ServiceError)) return Connectivity.Indeterminable;
  const { errorType, errorKey } = cause;
  const isUnlinked = errorType === 'QDRSNotFoundException' && errorKey.includes('OAuthCredential');
  return isUnlinked || errorType === 'QDRSUserException'
    ? Connectivity.Disconnected
    : Connectivity.Indeterminable;
}

/** Fails with a connectivity as the message. */
export async function fetchGoogleCredentials(): Promise<GoogleCredential> {
  try {
    const credential = await getGoogleApiCredential.execute({ service: CommonEditorGoogleScopesEnum.Drive });
    if (!credential) throw new Error('There is no credential');
    return credential;
  } catch (error) {
    throw new Error(connectivityOf(error));
  }
}

/** Lets the person sign in to Google, and the service keep the access. Nothing when they think better of it. */
export async function requestGoogleConnection(access: ServiceAccess): Promise<Response | undefined> {
  const account = await host().googleSignIn.signIn({ scopes, texts: sessionTexts() });
  if (!account?.serverAuthCode) return undefined;
  const code = encodeURIComponent(account.serverAuthCode);
  const address = `https://${access.serviceHost}/GoogleData.action?storeRefreshToken&driveOnly=true&code=${code}`;
  await host().cookies.setFromResponse(address, authCookie(access));
  // Whether it worked shows when the credential is asked for again.
  return fetch(host().resolveAddress(address), {
    credentials: 'include',
    cache: 'no-store',
    signal: AbortSignal.timeout(CONNECTION_LIMIT_MS),
  });
}

interface DriveRequest extends Partial<ServiceAccess> {
  correlationId: string;
  makeConnection: boolean;
  resourceIds?: PageNotifications['useGoogleDriveData']['resourceIds'];
  isOnline: boolean;
  currentCredentials: GoogleCredential | undefined;
}
interface DriveResult {
  shouldMutateState: boolean;
  newCredentials?: GoogleCredential;
  platformResponse: GoogleDriveData;
}
/** Always answers. The credential only decides whether the files are asked for: the data layer has its own. */
export async function handleUseGoogleDriveData({
  authToken,
  serviceHost,
  correlationId,
  makeConnection,
  resourceIds,
  isOnline,
  currentCredentials,
}: DriveRequest): Promise<DriveResult> {
  let newCredentials: GoogleCredential | undefined;
  const answer = (connectivity: Connectivity, metadata: unknown[] = []): DriveResult => ({
    shouldMutateState: newCredentials !== undefined,
    ...(newCredentials && { newCredentials }),
    platformResponse: { correlationId, connectivity, metadata },
  });
  if (!isOnline) return answer(Connectivity.Offline);

  if (!currentCredentials || currentCredentials.expiresAfter < Date.now())
    newCredentials = await fetchGoogleCredentials().catch(() => undefined);
  if (!newCredentials && !currentCredentials && makeConnection && authToken && serviceHost)
    newCredentials = await requestGoogleConnection({ authToken, serviceHost })
      .then(fetchGoogleCredentials)
      .catch(() => undefined);
  if (!(newCredentials ?? currentCredentials)?.accessToken) return answer(Connectivity.Disconnected);

  if (!resourceIds) return answer(Connectivity.Connected);
  try {
    return answer(Connectivity.Connected, [...(await getGoogleDriveData.execute({ resourceIds }))]);
  } catch (error) {
    return answer(connectivityOf(error));
  }
}
