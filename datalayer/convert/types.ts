/** The types that all converters between the service's objects and the graph share. */
import type { Trace } from '../../core/trace';
import type { AuthData } from '../contracts/auth';
import type { CoreEntityType } from '../contracts/constants';
import type {
  EdgeEntry,
  EdgePattern,
  GraphChangeOp,
  GraphTransaction,
  LocalSettings,
  NodeChange,
  NodeRecord,
  NodeRef,
  RemoteCommand,
} from '../contracts/graph';
import type { OfflineContentStrategy } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import type { Fates } from './fates';

/** The credentials that one execution has used, by sync context. */
export type AuthCache = Map<string, AuthData>;

export interface ConverterParams {
  /** The change may have arrived with an earlier try, and newer values may have followed it. */
  isRepeated?: boolean;
  /**
   * Whether somebody else has changed one of these notes since the change was worked out. Synchronization may bring
   * something at any time, also while a converter waits for an answer: ask right before what can't be undone.
   */
  isOutdated?(notes: readonly NodeRef[]): Promise<boolean>;
  /** Of the new nodes. A converter says what the rest of the change must know. */
  fates?: Fates;
  graphTransaction: GraphTransaction;
  authCache: AuthCache;
  personalUserId: number;
  /** `NullUserID` without a business. */
  vaultUserId: number;
  personalProfile: NodeRecord | null;
  /** By the id of its hidden notebook, the id of each space. */
  backingNbToWs: Readonly<Record<string, string>>;
  /** Only if the user picks the notebooks that are kept offline. */
  nbsMarkedOffline?: Readonly<Record<string, true>>;
  /** By the ids of spaces, what `isKeptOffline` has found out. */
  keptSpaces?: Map<string, boolean>;
  localSettings: LocalSettings;
  offlineContentStrategy: OfflineContentStrategy;
  personalAuth?: AuthData;
  /** Present wherever a converter may call the service. */
  thriftComm?: ThriftComm;
}

export interface PortEdgeChanges {
  creates: EdgeEntry[];
  /** The ids of the nodes at the other end. Null stands for all edges at this port. */
  deletes: (string | null)[];
}
export interface NodeEdgeChanges {
  type: string;
  /** By "inputs:" or "outputs:" and the port's name. */
  changes: Record<string, PortEdgeChanges>;
  edgesToCreate: EdgeEntry[];
  edgesToDelete: EdgePattern[];
}

/**
 * Converters keep no state. An operation that calls the service returns whether the outcome is stored already; with
 * false, the caller makes the local change itself. The service carries out creations and updates once, even if an
 * answer gets lost. Its answers, which it may repeat later, are stored only if nothing newer is known.
 */
export interface NodeConverter {
  readonly nodeType: CoreEntityType;
  /**
   * Set if others may create a deleted node again under the same id. Then each deletion is carried out only once, even
   * if its answer gets lost, and with `isRepeated` the converter asks for what has come back.
   */
  readonly mayComeBack?: true;
  convertGuidFromService(guid: string): string;
  convertGuidToService(id: string): string;
  /** Returns true if the graph didn't have the node. */
  convertFromService(
    trc: Trace,
    params: ConverterParams,
    syncContext: string,
    object: never,
    ...more: never[]
  ): Promise<boolean>;
  onDelete?(trc: Trace, tx: GraphTransaction, localSettings: LocalSettings, id: string): Promise<void>;
  createOnService(
    trc: Trace,
    params: ConverterParams,
    syncContext: string,
    node: NodeRecord,
    seed: string,
    remoteFields: Record<string, unknown>,
    blobs: Record<string, Record<string, unknown>>,
  ): Promise<boolean>;
  customToService?(
    trc: Trace,
    params: ConverterParams,
    command: RemoteCommand,
    syncContext: string,
  ): Promise<unknown>;
  deleteFromService(
    trc: Trace,
    params: ConverterParams,
    syncContext: string,
    ids: readonly string[],
  ): Promise<boolean>;
  updateToService(
    trc: Trace,
    params: ConverterParams,
    syncContext: string,
    id: string,
    change: NodeChange,
  ): Promise<boolean>;
  /** Returns another operation to try instead, or null if the error stands. */
  handleErrorToService?(
    trc: Trace,
    error: Error,
    params: ConverterParams,
    op: GraphChangeOp,
  ): Promise<GraphChangeOp | null>;
  applyEdgeChangesToService(
    trc: Trace,
    params: ConverterParams,
    syncContext: string,
    id: string,
    changes: Record<string, PortEdgeChanges>,
  ): Promise<boolean>;
}
