/** Everything that talks to the service: its stores, signing in and out, and sending changes and files. */

export * from '../contracts/auth';
export type * from '../contracts/stores';
export * from './account/queries';
export { accountsPlugin } from './auth/accountsPlugin';
export * from './auth/authData';
export { authOfContext, vaultUserIDOf } from './auth/contextAuth';
export { getScopedGoogleOAuthCredential, setOAuthCredential } from './auth/googleCredential';
export { type AuthErrorDeps, AuthErrorHandler } from './auth/handleAuthError';
export {
  acquireSessionToken,
  loginWithAuthInQueue,
  loginWithExistingAuth,
  refreshJWTFromMonolith,
  registerSession,
} from './auth/login';
export { type AuthPluginDeps, getAuthPlugin, RemoteServiceCredentialGQL } from './auth/plugin';
export { needMonolithTokenRefresh, refreshAuthToken, tokenRefresher } from './auth/refresh';
export {
  fixupAuth,
  RefreshUserTokenError,
  RevalidateShareError,
  revalidateSyncContextAuth,
  TokenRefreshSource,
} from './auth/revalidate';
export { authenticateToNote, authenticateToSharedNotebook } from './auth/shares';
export type { AccountSetUp, SetUpParams } from './auth/storeLogin';
export { PluginTokenRefreshManager } from './auth/tokenRefreshManager';
export { httpProtocol } from './calls/client';
export { updateThriftBackoffManager } from './calls/wrapThriftCall';
export { shouldBufferMutation } from './executors/buffering';
export { CommandOutbox } from './executors/commandOutbox';
export { MiravaConnectorAndExecutor } from './executors/commandService';
export { idSource } from './executors/ids';
export { ThriftRemoteMutationExecutor } from './executors/thrift';
export { httpClient } from './http';
export { getSecureStorageKey, urlToNativeCache } from './resources/cacheUrl';
export { FieldFileUploader } from './resources/fieldFileUploader';
export { NoteAttachmentUploader } from './resources/noteAttachmentUploader';
export { HalcyonResourceManager, type ResourceRef } from './resources/resourceManager';
export { ThriftStagedBlobManager } from './resources/stagedBlobs';
export { fileHeadersFor, type NativeUploadRequest, uploadToService } from './resources/upload';
export { RunningCalls } from './runningCalls';
export { makeThriftComm } from './stores/thriftComm';
