/** Gives synchronization what it works with: the account's graph, its credentials and the calls to the service. */

import {
  type AuthError,
  InvalidOperationError,
  RetryError,
  RetryErrorReason,
  toError,
} from '../../core/errors';
import { hashTokenForAuthError, keyStringForUserID, NullUserID } from '../../core/ids';
import { createLogger } from '../../core/logger';
import { Turns } from '../../core/promises';
import { setDimension } from '../../core/telemetry';
import { type Trace, traceEventEndWhenSettled, traceEventStart } from '../../core/trace';
import type { TUser } from '../../protocol/service';
import { type AuthData, AuthState, type AuthTokenAndState } from '../contracts/auth';
import {
  CoreEntityTypes,
  PERSONAL_USER_CONTEXT,
  PERSONAL_USER_REF,
  VAULT_USER_CONTEXT,
} from '../contracts/constants';
import type {
  EphemeralState,
  GraphTransaction,
  LocalSettings,
  NodeRecord,
  SyncContextMetadata,
} from '../contracts/graph';
import { OfflineContentStrategy } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import {
  forgetInvitation,
  SHARED_NOTES,
  type SharedNotebookState,
  type SharedNoteState,
} from '../convert/invitation';
import { initAccountLimitsNode } from '../convert/limits';
import {
  expungeLinkedNotebooksOnService,
  linkedNotebookSyncContext,
  SHARED_NOTEBOOKS,
} from '../convert/linked';
import { seedAllPendingOfflineNotes } from '../convert/offline';
import { makeConverterParams } from '../convert/params';
import { holdGuestsNotes } from '../convert/returns';
import {
  deleteLinkedNotebookContext,
  deleteSharedNoteContext,
  sharedNoteSyncContext,
} from '../convert/shareContexts';
import { convertUserFromService } from '../convert/user';
import type { GraphStore } from '../engine/graph/store';
import { decodeAuthData, hasZIRData } from '../service/auth/authData';
import { refreshJWTFromMonolith, registerSession } from '../service/auth/login';
import {
  RefreshUserTokenError,
  RevalidateShareError,
  revalidateSyncContextAuth,
  TokenRefreshSource,
} from '../service/auth/revalidate';
import { authenticateToNote, authenticateToSharedNotebook } from '../service/auth/shares';
import { localeOfLanguage } from '../service/auth/storeLogin';
import { SyncManager } from './manager';
import type { ClientIdentity, ResourceFetcher, SyncEngineAccess, SyncEngineDI } from './types';
import { initUserSyncContext } from './userContext';

/**
 * Holds one account's credentials and lends them, with the graph, the settings and the service
 * calls, to the activities that synchronize. initAuth decodes a token into the shared auth fields,
 * runs an optional update of the user's data and then lets the sync manager plan its work. When
 * the service refuses a token, revalidateAuth finds the context it belongs to, and the refresh
 * methods either obtain a new one or clear away a share that is gone. The share refreshes write
 * through transact, which joins a transaction the caller already has and refuses work once the
 * engine is destroyed.
 */
const logger = createLogger('vellora:sync');
/**
 * Settings key, kept per user. A truthy value makes readOfflineChoice pick the selective strategy
 * at the next start.
 */
const KEEPS_ONLY_MARKED = 'KeepsOnlyMarkedNotebooks';
/**
 * User 42 becomes "QD42". Used here for the telemetry dimensions only.
 */
const globalUserID = (userID: number): string => `QD${userID}`;

interface SyncEngineDeps {
  di: SyncEngineDI;
  store: GraphStore;
  thriftComm: ThriftComm;
  localSettings: LocalSettings;
  resourceManager: ResourceFetcher | null;
  offlineContentStrategy: OfflineContentStrategy;
  clientCredentials: ClientIdentity | null;
}

export class SyncEngine implements SyncEngineAccess {
  readonly di: SyncEngineDI;
  readonly graphStorage: GraphStore;
  readonly thriftComm: ThriftComm;
  readonly localSettings: LocalSettings;
  readonly resourceManager: ResourceFetcher | null;
  /**
   * Not readonly, unlike its neighbours: the keep methods and readOfflineChoice switch it while
   * the engine lives.
   */
  offlineContentStrategy: OfflineContentStrategy;
  readonly clientCredentials: ClientIdentity | null;
  readonly syncManager: SyncManager;
  /**
   * The encoded form of auth, kept so that takeAuth can tell a repeated token from a new one.
   * After a failed initAuth it is null although auth and the ids below are still set, so test
   * auth, not this, for being signed in.
   */
  authStr: string | null = null;
  auth: AuthData | null = null;
  userId = NullUserID;
  vaultUserId = NullUserID;
  businessId: number | null = null;
  /**
   * Undefined until an update or the stored user node has supplied it; accountLocale fills it on
   * demand.
   */
  locale: string | undefined;
  readonly currentShares = new Set<string>();
  readonly rests = new Map<string, number>();
  isDestroyed = false;

  constructor(deps: SyncEngineDeps) {
    this.di = deps.di;
    this.graphStorage = deps.store;
    this.thriftComm = deps.thriftComm;
    this.localSettings = deps.localSettings;
    this.resourceManager = deps.resourceManager;
    this.offlineContentStrategy = deps.offlineContentStrategy;
    this.clientCredentials = deps.clientCredentials;
    // Created last because it receives this engine: by now the fields above are assigned, and
    // initializers such as transact and turns have run.
    this.syncManager = new SyncManager(deps.di, deps.thriftComm, this);
  }

  /**
   * Everything is kept on the device until the person takes a notebook off it; from then on, also after a restart, only
   * what is marked.
   */
  async keepOnlyMarked(trc: Trace, userID: number): Promise<void> {
    // Already selective, so the setting need not be written again.
    if (this.offlineContentStrategy === OfflineContentStrategy.SELECTIVE) return;
    this.offlineContentStrategy = OfflineContentStrategy.SELECTIVE;
    await this.localSettings.setVelloraValue(trc, userID, KEEPS_ONLY_MARKED, 'true');
  }
  /** Returns whether that is new. */
  async keepEverything(trc: Trace, userID: number): Promise<boolean> {
    // Only a selective engine can be switched. One that was built with NONE stays as it is and
    // also gets false.
    if (this.offlineContentStrategy !== OfflineContentStrategy.SELECTIVE) return false;
    // Switched before the seeding is awaited, so a user converted meanwhile already gets the new
    // strategy, and a second call returns false above.
    this.offlineContentStrategy = OfflineContentStrategy.EVERYTHING;
    try {
      await seedAllPendingOfflineNotes(trc, this.graphStorage);
    } catch (error) {
      // Otherwise another try would take it for done.
      this.offlineContentStrategy = OfflineContentStrategy.SELECTIVE;
      throw error;
    }
    // Last of all: if the app ends before, the next start is asked for the same again.
    await this.localSettings.setVelloraValue(trc, userID, KEEPS_ONLY_MARKED, '');
    return true;
  }
  /**
   * Can only switch to SELECTIVE. Without a stored choice the strategy given to the constructor
   * stands.
   */
  async readOfflineChoice(trc: Trace, userID: number): Promise<void> {
    if (await this.localSettings.getVelloraValue(trc, userID, KEEPS_ONLY_MARKED))
      this.offlineContentStrategy = OfflineContentStrategy.SELECTIVE;
  }

  /**
   * The callback is optional in the settings, but reporting without one throws, so that an error
   * is not lost silently.
   */
  addError(trc: Trace, ...about: unknown[]): void {
    if (!this.di.addError) throw new Error('no addError function');
    this.di.addError(trc, ...about);
  }

  // -------------------------------------------------------------------------------------------- storage

  get ephemeralState(): EphemeralState {
    return this.graphStorage.ephemeralState;
  }
  /**
   * An arrow property keeps its `this` when it is handed on as a plain function.
   */
  transactEphemeral: EphemeralState['transactEphemeral'] = (trc, name, body) =>
    this.ephemeralState.transactEphemeral(trc, name, body);
  getEphemeralFlag(trc: Trace, table: string, key: string): Promise<boolean> {
    return this.ephemeralState.getEphemeralFlag(trc, table, key);
  }
  /** Sorts lists as the account's language does. */
  async configureIndexes(trc: Trace, setProgress: (fraction: number) => void): Promise<number> {
    const locale = await this.accountLocale(trc);
    // Set before the indexes are configured, so that they are built for this locale. Without a
    // stored user the store keeps the locale it has.
    if (locale) this.graphStorage.setLocale(locale);
    return this.graphStorage.configureIndexes(trc, setProgress);
  }
  async needsReindexing(trc: Trace): Promise<boolean> {
    const locale = await this.accountLocale(trc);
    // An unknown locale never asks for reindexing. With a known "de", a stored "en" gives true,
    // and so does a store that has no locale yet.
    return Boolean(locale) && locale !== (await this.graphStorage.getStoredLocale());
  }
  /** After a restart it is read from the user's node. */
  private async accountLocale(trc: Trace): Promise<string | undefined> {
    if (this.locale) return this.locale;
    const user = await this.graphStorage.getNode(trc, null, PERSONAL_USER_REF);
    // Without a user node nothing is cached, so the next call looks again.
    if (user) this.locale = this.localeOf(user);
    return this.locale;
  }
  /**
   * The language chosen in the account wins; the locale of the system only stands in when there is
   * none.
   */
  private localeOf(user: NodeRecord): string {
    const { preferredLanguage } = user.NodeFields.Attributes as { preferredLanguage: string | null };
    return preferredLanguage ? localeOfLanguage(preferredLanguage) : this.di.getSystemLocale();
  }
  /** For a graph that the service has prepared, which this store can't import. */
  async importRemoteGraphDatabase(_trc: Trace, _file: unknown): Promise<void> {
    throw new InvalidOperationError('This store reads no prebuilt database');
  }
  /**
   * With `tx` the body runs inside that transaction and shares its fate; `timeLimit` then has no
   * effect, and `name` serves only the trace. Without `tx` the store opens a transaction of its
   * own.
   */
  transact: SyncEngineAccess['transact'] = (trc, name, body, tx, timeLimit) => {
    // A rejected promise rather than a throw, since this function is not async and its callers
    // expect failures through the promise.
    if (this.isDestroyed) return Promise.reject(new Error('SyncEngine destructed'));
    traceEventStart(trc, name);
    const work = tx ? body(tx) : this.graphStorage.transact(trc, name, body, timeLimit);
    return traceEventEndWhenSettled(trc, name, work);
  };

  // -------------------------------------------------------------------------------------------- authentication

  setAuth(authStr: string | null): void {
    this.authStr = authStr;
    this.auth = authStr ? decodeAuthData(authStr) : null;
    const { auth } = this;
    // Signing out leaves the three ids at their last values; only a new token overwrites them.
    if (auth) {
      this.userId = auth.userID;
      this.vaultUserId = auth.vaultAuth?.userID ?? NullUserID;
      this.businessId = auth.businessID;
    }
    // For user 7 with vault user 9, the authenticated id is "QD7" and the global one "QD9".
    // Without a vault both are "QD7", and signed out both are cleared.
    setDimension('userTier', auth?.serviceLevel ?? 0);
    setDimension('authenticatedGlobalUserId', auth ? globalUserID(auth.userID) : '');
    setDimension('globalUserId', auth ? globalUserID(auth.vaultAuth?.userID ?? auth.userID) : '');
  }

  /** Calls run one after the other, since each stops the loop, plans its work anew and starts it again. */
  initAuth(
    trc: Trace,
    authStr: string | null,
    isResumed = true,
    update?: (tx: GraphTransaction) => Promise<string | undefined>,
  ): Promise<void> {
    return this.turns.take(() => this.takeAuth(trc, authStr, isResumed, update));
  }
  /**
   * Taking turns also means that takeAuth compares its token with the outcome of the call before
   * it, not with a half-finished one.
   */
  private readonly turns = new Turns();
  private async takeAuth(
    trc: Trace,
    authStr: string | null,
    isResumed: boolean,
    update?: (tx: GraphTransaction) => Promise<string | undefined>,
  ): Promise<void> {
    // Null is excluded, so a sign-out takes the full path below, and so does any token after a
    // failure has reset authStr.
    if (authStr === this.authStr && authStr !== null) {
      // The same token with no wish to resume: the running state is left alone.
      if (!isResumed) return;
      logger.info('Auth not change. Resume sync.');
      await this.syncManager.resumeAfterAuth(trc);
      return;
    }
    // Comes before the update, because updateUser reads userId and vaultUserId from this engine.
    this.setAuth(authStr);
    try {
      if (authStr && update) {
        logger.info('SyncEngine: Updating user information for sync');
        // The update returns the locale. If it returns undefined, accountLocale reads the user
        // node the next time it is asked.
        this.locale = await this.transact(trc, 'initAuth filling user data', update);
      }
      // The flag is turned round here: the manager is told whether to stay paused. After a
      // sign-out it gets null as auth.
      await this.syncManager.initAuth(trc, this.auth, !isResumed);
    } catch (error) {
      // Otherwise another try would take it for done.
      this.authStr = null;
      throw error;
    }
  }

  /**
   * Writes one user, personal or vault, within the caller's transaction. It relies on setAuth
   * having run for this account, since the converter gets its user ids from this engine.
   */
  async updateUser(
    trc: Trace,
    tx: GraphTransaction,
    user: TUser,
    isVault: boolean,
    auth: AuthData,
  ): Promise<void> {
    const context = isVault ? VAULT_USER_CONTEXT : PERSONAL_USER_CONTEXT;
    await initUserSyncContext(trc, tx, context, auth);
    const params = await makeConverterParams({
      trc,
      graphTransaction: tx,
      personalUserId: this.userId,
      vaultUserId: this.vaultUserId,
      localSettings: this.localSettings,
      offlineContentStrategy: this.offlineContentStrategy,
    });
    const node = await convertUserFromService(trc, params, context, user, isVault);
    // Only the personal user decides the language and is reported to the app; an update of the
    // vault user changes neither.
    if (!isVault) {
      this.locale = this.localeOf(node);
      const stored = await this.graphStorage.getStoredLocale();
      // Queued in the same transaction as the new user data. A user who moves from "en" to "fr"
      // gets the lists sorted anew, and so does a store without a stored locale.
      if (this.locale && this.locale !== stored) await this.syncManager.addReindexingActivity(trc, tx);
      await this.di.setUserInfo(trc, {
        userID: keyStringForUserID(user.id ?? NullUserID),
        email: user.email ?? '',
        username: user.username ?? '',
        fullName: user.name ?? '',
        photoUrl: user.photoUrl ?? '',
        businessName: user.businessUserInfo?.businessName ?? '',
      });
    }
    // A vault user gets a limits node, and so does a personal user without business information. A
    // personal user who belongs to a business gets none here.
    if (isVault || !user.businessUserInfo)
      await initAccountLimitsNode(
        trc,
        { ...params, thriftComm: this.thriftComm },
        context,
        auth,
        user.accountLimits,
      );
  }

  // -------------------------------------------------------------------------------------------- refused tokens

  /** Finds the context whose token was refused, and renews what can be renewed. */
  async revalidateAuth(
    trc: Trace,
    error: AuthError,
    tx?: GraphTransaction | null,
  ): Promise<AuthTokenAndState | null> {
    const all = await this.graphStorage.getAllSyncContextMetadata(trc, null);
    for (const [context, metadata] of all) {
      // A context without a token can't be the one that was refused.
      if (!metadata.authToken) continue;
      // The error carries only a hash, so each stored token is decoded and hashed the same way
      // until one agrees.
      if (hashTokenForAuthError(decodeAuthData(metadata.authToken).token) === error.tokenHash)
        return this.revalidateSyncContextAuth(trc, context, metadata, all, error, tx);
    }
    // No stored token matches the refused one, so there is nothing to renew.
    return null;
  }

  /**
   * The imported function of the same name decides what the context needs. It returns a token if
   * it has one, and otherwise throws an error that names the kind of renewal, which is carried out
   * here.
   */
  async revalidateSyncContextAuth(
    trc: Trace,
    context: string,
    metadata: SyncContextMetadata,
    all: ReadonlyMap<string, SyncContextMetadata>,
    error: AuthError,
    tx?: GraphTransaction | null,
  ): Promise<AuthTokenAndState | null> {
    try {
      return await revalidateSyncContextAuth(trc, this.thriftComm, context, metadata, all, error);
    } catch (failure) {
      if (failure instanceof RefreshUserTokenError)
        return this.refreshUserToken(trc, metadata, failure.tokenRefreshSource);
      // Anything else, such as a failed connection, is passed on unchanged.
      if (!(failure instanceof RevalidateShareError)) throw failure;
      const isNotebook = failure.type === CoreEntityTypes.Notebook;
      const isRenewed = isNotebook
        ? await this.refreshSharedNotebookAuth(trc, failure.shareGuid, context, tx)
        : await this.refreshSharedNoteAuth(trc, failure.shareGuid, tx);
      // The share is gone, or it is not known here, or nobody is signed in.
      if (!isRenewed) return null;
      const what = isNotebook ? 'SharedNotebook' : 'SharedNote';
      // Success is told by throwing: the share refresh has stored its result in the graph, so the
      // work that failed is to be tried again instead of being handed a token.
      throw new RetryError(`reauthenticated to ${what}`, 0, RetryErrorReason.AUTH_UPDATED);
    }
  }

  async isServiceNew(trc: Trace): Promise<boolean> {
    const { auth } = this;
    if (!auth) return false;
    const { runs } = await this.thriftComm.getNoteStore(auth.urls.noteStoreUrl).getSyncState(trc, auth.token);
    const path = [PERSONAL_USER_CONTEXT, 'notestore'];
    const known = await this.graphStorage.getSyncState<{ runs?: typeof runs }>(trc, null, path);
    // One unknown run is enough. If the service names runs a and b and only a is stored, the
    // answer is true; if it names none, it is false. With nothing stored, any run counts as new.
    return Object.keys(runs ?? {}).some((run) => known?.runs?.[run] === undefined);
  }
  /** A share may be gone because the service was put back to a backup, before anything else has shown that. */
  private async holdGuestsNotes(trc: Trace, auth: AuthData, outer?: GraphTransaction | null): Promise<void> {
    // Fetched before the transaction, so that without an outer one no transaction stays open
    // during the call.
    const remote = await this.thriftComm.getNoteStore(auth.urls.noteStoreUrl).getSyncState(trc, auth.token);
    // The bare name inside the body is the imported function, not this method, so this does not
    // recurse.
    await this.transact(trc, 'holdGuestsNotes', (tx) => holdGuestsNotes(trc, tx, remote), outer);
  }
  /**
   * Returns true once a new token was obtained. A refusal removes the share with its context and
   * invitations and returns false.
   */
  async refreshSharedNotebookAuth(
    trc: Trace,
    shareGuid: string,
    _context: string,
    outer?: GraphTransaction | null,
  ): Promise<boolean> {
    const path = [...SHARED_NOTEBOOKS, shareGuid];
    const share = await this.graphStorage.getSyncState<SharedNotebookState>(trc, null, path);
    const { auth, thriftComm } = this;
    // False here too, but nothing is deleted: without the share's state or a signed-in user the
    // service can't be asked.
    if (!share || !auth) return false;
    const renewed = await authenticateToSharedNotebook(trc, thriftComm, auth, shareGuid, share.noteStoreUrl);
    // Must come before the removal below, while the notes of the share are still there to be held.
    if (!renewed) await this.holdGuestsNotes(trc, auth, outer);
    const run = async (tx: GraphTransaction) => {
      const linked = share.linkedNotebook.guid;
      if (renewed) {
        await tx.updateSyncState(trc, path, { notebookGuid: renewed.notebookGuid ?? null });
        // The token belongs to the context of the linked notebook. Without a guid for that there
        // is no context to write to.
        if (linked)
          await tx.updateSyncContextMetadata(trc, linkedNotebookSyncContext(linked), {
            authToken: renewed.authStr,
          });
        return true;
      }
      // The share is definitely gone: the service has refused it, and nothing else was wrong.
      await tx.deleteSyncState(trc, path);
      if (linked) await deleteLinkedNotebookContext(trc, tx, linked);
      // An invitation names the share or the notebook itself.
      for (const guid of [share.guid, share.notebookGuid]) await forgetInvitation(trc, tx, guid);
      // `share` was read before its state was deleted, so its guid is still at hand.
      await expungeLinkedNotebooksOnService(trc, tx, thriftComm, auth, share.guid);
      return false;
    };
    return this.transact(trc, 'refreshSharedNotebookAuth', run, outer);
  }

  /**
   * Works as refreshSharedNotebookAuth does, but the note's guid names the context directly, and
   * there is no linked notebook to expunge on the service.
   */
  async refreshSharedNoteAuth(
    trc: Trace,
    noteGuid: string,
    outer?: GraphTransaction | null,
  ): Promise<boolean> {
    const path = [...SHARED_NOTES, noteGuid];
    const share = await this.graphStorage.getSyncState<SharedNoteState>(trc, null, path);
    const { auth, thriftComm } = this;
    if (!share || !auth) return false;
    const { noteStoreUrl, shardId } = share;
    const renewed = await authenticateToNote(trc, thriftComm, auth, noteGuid, noteStoreUrl, shardId);
    // As with notebooks, the notes are held before anything of the share is deleted.
    if (!renewed) await this.holdGuestsNotes(trc, auth, outer);
    const run = async (tx: GraphTransaction) => {
      if (renewed) {
        const authToken = renewed.authStr;
        await tx.updateSyncContextMetadata(trc, sharedNoteSyncContext(noteGuid), { authToken });
        return true;
      }
      await tx.deleteSyncState(trc, path);
      await deleteSharedNoteContext(trc, tx, noteGuid);
      await forgetInvitation(trc, tx, noteGuid);
      return false;
    };
    return this.transact(trc, 'refreshSharedNoteAuth', run, outer);
  }

  async refreshUserToken(
    trc: Trace,
    metadata: SyncContextMetadata,
    source: TokenRefreshSource,
  ): Promise<AuthTokenAndState | null> {
    if (!metadata.authToken) return null;
    const auth = decodeAuthData(metadata.authToken);
    // Any other source is renewed through the service itself, and no session is registered for it
    // here.
    if (source !== TokenRefreshSource.ZIR) return refreshJWTFromMonolith(trc, auth, this.thriftComm);
    const { clientCredentials } = this;
    // Both are needed: the callback fetches the tokens, and the credentials identify this client
    // when the session is registered.
    if (!this.di.refreshAuthToken || !clientCredentials) return null;
    const refreshed = await this.di.refreshAuthToken(trc, auth);
    // Null unless the refresh was authorized and brought a token; the registration below is then
    // skipped.
    const renewed =
      refreshed.state === AuthState.Authorized && refreshed.token ? decodeAuthData(refreshed.token) : null;
    if (renewed && hasZIRData(renewed)) {
      const { clientID, refreshToken } = renewed.zirAuthInfo;
      const utilityStore = this.thriftComm.getUtilityStore(renewed.urls.utilityUrl);
      // If this fails, keep the renewed tokens all the same: the old ones are used up, and the user would have to sign
      // in again.
      await registerSession(
        trc,
        utilityStore,
        renewed.token,
        clientID,
        refreshToken,
        clientCredentials,
      ).catch((error) => logger.warn('The renewed session could not be registered', toError(error)));
    }
    // Returned even if it was not authorized, so that the caller sees the state and can act on it.
    return refreshed;
  }

  async destructor(trc: Trace): Promise<void> {
    // The manager ends first, while transact still accepts work; once the flag is set, every new
    // transaction is rejected.
    await this.syncManager.destructor(trc);
    this.isDestroyed = true;
    // Telemetry that is recorded from now on must not count for this account.
    this.setAuth(null);
  }
}
