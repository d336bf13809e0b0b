/**
 * The types of synchronization: its settings, what the data layer provides for it, and what activities pass to their
 * steps.
 */
import { names } from '../../core/names';
import type { TestEventTracker, Trace } from '../../core/trace';
import type { VelloraEvent } from '../../protocol/bridge';
import type { TUser } from '../../protocol/service';
import type { AuthData, AuthTokenAndState } from '../contracts/auth';
import type { EphemeralState, GraphTransaction, LocalSettings, Watcher } from '../contracts/graph';
import type { BackgroundWork, OfflineContentStrategy } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import type { GraphStore } from '../engine/graph/store';
import type { SyncActivity } from './activity';

export const SyncProgressType = names(
  'NONE',
  'INITIAL_DOWNSYNC',
  'INCREMENTAL_SYNC',
  'IMMEDIATE_NOTE_SYNC',
  'REINDEXING',
  'DB_MIGRATION',
);
export type SyncProgressType = keyof typeof SyncProgressType;
export const AdaptiveDownsyncType = names(
  'FULL_DOWNSYNC_SMALL_ACCOUNT',
  'LIMITED_DOWNSYNC',
  'FULL_DOWNSYNC_LARGE_ACCOUNT',
);
export type AdaptiveDownsyncType = keyof typeof AdaptiveDownsyncType;
export const DownsyncMode = names(
  'LEGACY',
  'LEGACY_FOR_PREBUILT',
  'HYBRID',
  'NO_METADATA_WITH_BACKGROUND_SYNC',
  'NO_METADATA_NO_BACKGROUND_SYNC',
  'ADAPTIVE',
);
export type DownsyncMode = keyof typeof DownsyncMode;

/** Higher runs first. */
export const SyncActivityPriority = { INITIAL_DOWNSYNC: 10, IMMEDIATE: 5, BACKGROUND: 0 } as const;
export type SyncActivityPriority = (typeof SyncActivityPriority)[keyof typeof SyncActivityPriority];
export const SyncActivityType = names(
  'FetchPrebuiltDatabaseActivity',
  'UserUpdateActivity',
  'BootstrapActivity',
  'VaultBootstrapActivity',
  'BetaFeatureSyncActivity',
  'CadenzoSyncActivity',
  'PromotionsSyncActivity',
  'MessagesSyncActivity',
  'NotesFetchActivity',
  'BackgroundNoteSyncActivity',
  'TrashedNoteMetadataFetchActivity',
  'NoteMetadataFetchActivity',
  'SnippetsFetchActivity',
  'ReindexActivity',
  'InitialDownsyncCompleteActivity',
  'CatchupSyncActivity',
  'OfflineSearchIndexActivity',
  'ContentFetchSyncActivity',
  'IncrementalSyncActivity',
  'SchemaMigrationActivity',
  'SchemaMigrationCompleteActivity',
  'NotesCountFetchActivity',
  'AccountSessionSyncActivity',
  'VantleInitActivity',
  'VantleInitialDownsyncActivity',
  'VantleNewsActivity',
  'LeftFilesActivity',
);
/** Plugins bring some of their own. */
export type SyncActivityType = keyof typeof SyncActivityType | `Plugin:${string}`;

interface DownsyncConfig {
  downsyncMode: DownsyncMode;
  initialNotesToFetch?: number;
  notesPerFetch?: number;
  limitedDownsyncNotesCeiling?: number;
}
export interface ImmediateSyncArgs {
  notesPerFetch?: number | null;
  maxNotes?: number | null;
  maxTime?: number | null;
}
export interface ContentFetchArgs {
  maxTime?: number | null;
  maxResources?: number | null;
}

export interface SyncMessage {
  type: 'Connection' | 'Error' | 'Complete';
  message: string;
  error?: Error;
}
/** The stream of changes, as far as synchronization uses it. */
export interface SyncEventManager {
  isEnabled(): boolean;
  isAvailable(): boolean;
  onSyncStateChange(trc: Trace, isDisabled: boolean): Promise<void>;
  updateToken(trc: Trace, jwt: string, token: string): Promise<void>;
  /** Call it when the network may be back: a stream that waits for its next try is opened at once. */
  clearBackoff(trc: Trace): Promise<void>;
  /** Call it after the graph was emptied: everything has to come again. */
  onDBClear(trc: Trace): Promise<void>;
  /** Writes into the graph what has arrived. */
  flush(trc: Trace, params: SyncParams): Promise<void>;
  onSyncMessage(message: SyncMessage): void;
  /** The consumer also gets the messages that have waited for it. */
  setMessageConsumer(consumer: (message: SyncMessage) => void): void;
  clearMessageConsumer(): void;
  destructor(trc: Trace): Promise<void>;
}
export interface VantleGraphAccess {
  transact<T>(trc: Trace, name: string, body: (tx: GraphTransaction) => Promise<T>): Promise<T>;
  getNode(trc: Trace, ref: { id: string; type: string }): Promise<unknown>;
  getEdge(
    trc: Trace,
    edge: { src: { id: string; type: string }; dst: { id: string; type: string } },
  ): Promise<unknown>;
  getSyncState<T>(trc: Trace, watcher: Watcher | null, path: readonly string[]): Promise<T | null>;
  getEphemeralFlag(trc: Trace, table: string, key: string): Promise<boolean>;
  getUserID(): number;
}

/** What the data layer provides for synchronization. */
export interface SyncEngineDI {
  backgroundWork?: Readonly<Record<string, BackgroundWork>>;
  /** Different for each build of the app. */
  build?: string;
  emitEvent(event: VelloraEvent, data?: unknown): void;
  addError?(trc: Trace, ...about: unknown[]): void;
  setUserInfo(
    trc: Trace,
    info: {
      userID: string;
      email: string;
      username: string;
      fullName: string;
      photoUrl: string;
      businessName: string;
    },
  ): Promise<void>;
  getSystemLocale(): string;
  /** Called with the name of the service's present run when synchronization sees that it is another one. */
  onServiceRun(run: string): void;
  /** Runs the mutator of that name. */
  sendAgain(trc: Trace, id: string): Promise<unknown>;
  /** Sends hanging calls and changes that pause after a failure again, since somebody is there and waiting. */
  askAgain?(): void;
  /** Renews the credentials. Returns a retry error if that worked, else the error to report. */
  handleAuthError(trc: Trace, error: Error): Promise<Error>;
  getTestEventTracker?(): TestEventTracker | undefined;
  refreshAuthToken?(trc: Trace, auth: AuthData): Promise<AuthTokenAndState>;
  downsyncConfig: DownsyncConfig;
  loadingScreenConfig?: {
    showDuringIncrementalSyncAfterStartup?: boolean;
    showDuringIncrementalSyncAfterPrebuilt?: boolean;
  };
  backgroundNoteMetadataSyncConfig?: { pollingIntervalMilliseconds?: number; notesPerFetch?: number };
  backgroundNoteContentSyncConfig?: {
    maxTimePerPollMilliseconds?: number;
    pollingIntervalMilliseconds?: number;
    maxAttachmentFetchParallelization?: number;
    idlePollingIntervalMilliseconds?: number;
  };
  offlineSearchIndexingConfig?: {
    pollingIntervalMilliseconds?: number;
    idlePollingIntervalMilliseconds?: number;
  };
  /** Background work begins this long after a start, to leave the device to the first screen. */
  backgroundWorkAfterMilliseconds?: number;
  getBetaFeatureIDs(): readonly number[];
  getPromotionIDs(): readonly string[];
  getCadenzoClientType(): number;
  getCadenzoPlatform(): string;
  fetchPrebuiltDatabase?(
    trc: Trace,
    cookie: string,
    address: string,
    onProgress: (received: number, total?: number) => void,
  ): Promise<unknown>;
  cleanupTempFile?(trc: Trace, file: unknown): Promise<void>;
  initSyncEventManager?(
    trc: Trace,
    host: string,
    token: string,
    jwt: string,
    clientID: string,
    graph: VantleGraphAccess,
    usedPrebuilt: boolean,
    toggle: (trc: Trace, isDisabled: boolean) => Promise<void>,
  ): Promise<SyncEventManager>;
}

/** Downloads the files of attachments. */
export interface ResourceFetcher {
  fetchResource(
    trc: Trace,
    ref: { parentID: string; hash: string; remoteUrl: string },
    withData: boolean,
  ): Promise<unknown>;
  deleteResource?(trc: Trace, ref: { parentID: string; hash: string; remoteUrl: string }): Promise<void>;
}

export interface ClientIdentity {
  consumerKey: string;
  deviceIdentifier: string;
  deviceDescription: string;
}
/** The account, as activities and their steps see it. */
export interface SyncEngineAccess {
  readonly di: SyncEngineDI;
  readonly syncManager: SyncManagerAccess;
  readonly graphStorage: GraphStore;
  readonly ephemeralState: EphemeralState;
  readonly localSettings: LocalSettings;
  readonly resourceManager: ResourceFetcher | null;
  readonly clientCredentials: ClientIdentity | null;
  readonly offlineContentStrategy: OfflineContentStrategy;
  readonly userId: number;
  readonly vaultUserId: number;
  readonly businessId: number | null;
  /** Single notes of others that have been read since the stream last told of a change. */
  readonly currentShares: Set<string>;
  /** What the service has asked to leave alone, and until when. Whoever asks for news ends that. */
  readonly rests: Map<string, number>;
  /** With `tx`, the body is a part of that transaction. */
  transact<T>(
    trc: Trace,
    name: string,
    body: (tx: GraphTransaction) => Promise<T>,
    tx?: GraphTransaction | null,
    timeLimit?: number,
  ): Promise<T>;
  transactEphemeral: EphemeralState['transactEphemeral'];
  getEphemeralFlag(trc: Trace, table: string, key: string): Promise<boolean>;
  needsReindexing(trc: Trace): Promise<boolean>;
  configureIndexes(trc: Trace, setProgress: (fraction: number) => void): Promise<number>;
  importRemoteGraphDatabase(trc: Trace, file: unknown): Promise<void>;
  updateUser(trc: Trace, tx: GraphTransaction, user: TUser, isVault: boolean, auth: AuthData): Promise<void>;
  /** Returns false if the share is gone. */
  refreshSharedNotebookAuth(trc: Trace, shareGuid: string, syncContext: string): Promise<boolean>;
}
/** The queue of activities, as they see it themselves. */
export interface SyncManagerAccess {
  getAuth(): AuthData | null;
  findActivity(trc: Trace, type: string): SyncActivity | undefined;
  /** Replaces a waiting activity of the same type. */
  addActivity(trc: Trace, activity: SyncActivity, tx?: GraphTransaction | null): Promise<void>;
  addReindexingActivity(trc: Trace, tx: GraphTransaction): Promise<void>;
  removeActivitiesByType(trc: Trace, types: readonly string[]): Promise<void>;
  /** Call it when everything has been downloaded that the service has. */
  noteComplete(trc: Trace, tx: GraphTransaction): Promise<void>;
  toggleVantle(trc: Trace, isDisabled: boolean): Promise<void>;
}
/** Shared by all activities of a manager. */
export interface SyncActivityContext {
  thriftComm: ThriftComm;
  syncEngine: SyncEngineAccess;
  syncManager: SyncManagerAccess;
  syncEventManager: SyncEventManager | null;
  usedPrebuilt: boolean;
}

/** What an activity hands to a step. */
export interface SyncParams {
  thriftComm: ThriftComm;
  syncEngine: SyncEngineAccess;
  auth: AuthData;
  personalAuth: AuthData;
  isVault: boolean;
  syncContext: string;
  syncStatePath?: readonly string[];
  personalUserID: number;
  vaultUserID: number;
  /** For how many milliseconds one transaction may write a chunk. */
  chunkTimebox: number;
  /** Await it to give other work a turn. It rejects once the activity is aborted. Read the property anew each time. */
  readonly yieldCheck: Promise<void>;
  /** For what must not wait for the next check. */
  readonly signal: AbortSignal;
  localSettings: LocalSettings;
  offlineContentStrategy: OfflineContentStrategy;
  setProgress?(trc: Trace, fraction: number): Promise<void>;
}
