/** Whether and how this person's Google Drive can be reached. */
import { causeOf, RetryError, ServiceError, toError } from '../../../../core/errors';
import {
  CommonEditorGoogleScopesEnum,
  CommonEditorGoogleServicesConnectivityEnum as Connectivity,
  type GoogleDriveData,
  type PageNotifications,
} from '../../../../pages/editor/protocol';
import {
  getGoogleApiCredential,
  isUnlinked,
  requestGoogleConnection,
  type ServiceAccess,
} from '../../../services/google/connection';
import { getGoogleDriveData } from './documents';

export interface GoogleCredential {
  accessToken: string;
  scopeUris: readonly (string | null)[] | null;
  oAuthVersion: number;
  /** In milliseconds since the epoch. */
  expiresAfter: number;
}
/**
 * The order matters: a RetryError is offline whatever else is known, and anything that isn't a
 * ServiceError stays indeterminable. Of the service's errors, only a missing link or a
 * `QDRSUserException` counts as disconnected, which makes `ceUseGoogleDriveData` drop its
 * credential.
 */
function connectivityOf(failure: unknown): Connectivity {
  const cause = causeOf(toError(failure));
  if (cause instanceof RetryError) return Connectivity.Offline;
  if (!(cause instanceof ServiceError)) return Connectivity.Indeterminable;
  return isUnlinked(failure) || cause.errorType === 'QDRSUserException'
    ? Connectivity.Disconnected
    : Connectivity.Indeterminable;
}

/** If it fails, the message of the error is a connectivity. */
export async function fetchGoogleCredentials(): Promise<GoogleCredential> {
  try {
    const credential = await getGoogleApiCredential.execute({ service: CommonEditorGoogleScopesEnum.Drive });
    // Thrown inside the `try`, so an empty answer is also turned into a connectivity, in this case
    // the indeterminable one.
    if (!credential) throw new Error('There is no credential');
    return credential;
  } catch (error) {
    throw new Error(connectivityOf(error));
  }
}

interface DriveRequest extends Partial<ServiceAccess> {
  correlationId: string;
  makeConnection: boolean;
  resourceIds?: PageNotifications['useGoogleDriveData']['resourceIds'];
  isOnline: boolean;
  currentCredentials: GoogleCredential | undefined;
}
interface DriveResult {
  /**
   * True exactly when `newCredentials` is set.
   */
  shouldMutateState: boolean;
  newCredentials?: GoogleCredential;
  platformResponse: GoogleDriveData;
}
/** Always returns an answer. The credential only decides whether to ask for the files, since the data layer has its own. */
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
  // Reads `newCredentials` when it is called, so a credential fetched on the way is handed over
  // even if the file request fails afterwards.
  const answer = (connectivity: Connectivity, metadata: unknown[] = []): DriveResult => ({
    shouldMutateState: newCredentials !== undefined,
    ...(newCredentials && { newCredentials }),
    platformResponse: { correlationId, connectivity, metadata },
  });
  if (!isOnline) return answer(Connectivity.Offline);

  // A failed renewal isn't the end: the expired credential remains in `currentCredentials` and
  // still counts below.
  if (!currentCredentials || currentCredentials.expiresAfter < Date.now())
    newCredentials = await fetchGoogleCredentials().catch(() => undefined);
  // Signing in is the last resort, for when there is neither an old nor a new credential. The
  // credential is fetched again afterwards, and if either step fails, the answer is disconnected.
  if (!newCredentials && !currentCredentials && makeConnection && authToken && serviceHost)
    newCredentials = await requestGoogleConnection({ authToken, serviceHost }, 'drive')
      .then(fetchGoogleCredentials)
      .catch(() => undefined);
  if (!(newCredentials ?? currentCredentials)?.accessToken) return answer(Connectivity.Disconnected);

  // Without ids, only the connection was in question. An empty list isn't caught here and is still
  // sent.
  if (!resourceIds) return answer(Connectivity.Connected);
  try {
    // The `await` has to stay inside the `try`, or a rejected request would escape instead of
    // becoming a connectivity.
    return answer(Connectivity.Connected, [...(await getGoogleDriveData.execute({ resourceIds }))]);
  } catch (error) {
    return answer(connectivityOf(error));
  }
}
