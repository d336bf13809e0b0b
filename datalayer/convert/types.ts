/** What every converter between the service's objects and the graph has in common. Types only. */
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
  RemoteCommand,
} from '../contracts/graph';
import type { OfflineContentStrategy } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';

/** The credentials that one execution has used, by sync context. */
export type AuthCache = Map<string, AuthData>;

export interface ConverterParams {
  /** An earlier try may have arrived, and newer values may have followed it. */
  isRepeated?: boolean;
  /** New things that somebody has deleted since an earlier try had made them: the rest of the change leaves them out. */
  gone?: Set<string>;
  /** New notes that lie elsewhere, or have other tags, than was asked for: nothing puts them back. */
  diverted?: Set<string>;
  graphTransaction: GraphTransaction;
  authCache: AuthCache;
  personalUserId: number;
  /** `NullUserID` without a business. */
  vaultUserId: number;
  personalProfile: NodeRecord | null;
  /** The hidden notebook behind each space, to the space. */
  backingNbToWs: Readonly<Record<string, string>>;
  /** Only where the user picks the notebooks that are kept offline. */
  nbsMarkedOffline?: Readonly<Record<string, true>>;
  localSettings: LocalSettings;
  offlineContentStrategy: OfflineContentStrategy;
  personalAuth?: AuthData;
  /** Present wherever a converter may call the service. */
  thriftComm?: ThriftComm;
  /** For the one call that writes a text: the service carries it out once, and remembers that. */
  textComm?: ThriftComm;
  /** Copies of notes that may lack files yet, with the place of each; what was begun is completed at the next try. */
  begunCopies?: Record<string, number>;
  /** Writes them down. */
  keepBegun?(): void;
  copyFile?(trc: Trace, copy: FileCopy): Promise<void>;
  /** For a copy that the account had no room for: it is sent as soon as there is. */
  copyLater?(trc: Trace, copy: FileCopy, attachmentID: string, ownerID: number): Promise<void>;
  /** Tells the command service something once the transaction is through. */
  sendCommand?(trc: Trace, commandName: string, params: Record<string, unknown>): Promise<void>;
}

interface FilePlace {
  parentID: string;
  hash: string;
  remoteUrl: string;
}
/** A file of one note that another one is to have as well. */
export interface FileCopy {
  auth: AuthData;
  seed: string;
  source: FilePlace;
  target: FilePlace;
  fields: { filename: string; mimeType: string; hash: string; size: number; sourceURL?: string | null };
}

export interface PortEdgeChanges {
  creates: EdgeEntry[];
  /** The node at the other end; null stands for every edge at this port. */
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
 * Keeps no state. An operation towards the service answers whether the outcome is stored already: with false the caller
 * makes the local change itself. Creations and updates are made once, even if an answer gets lost, and whatever the service
 * answers to them, or repeats later, is stored only where nothing newer is known.
 */
export interface NodeConverter {
  readonly nodeType: CoreEntityType;
  /**
   * Others may make anew, under the same id, what was deleted. So each deletion is made once, even if its answer gets lost,
   * and `isRepeated` asks for what has come back.
   */
  readonly mayComeBack?: true;
  convertGuidFromService(guid: string): string;
  convertGuidToService(id: string): string;
  /** True when the graph didn't have the node. */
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
  /** A record to try instead, or null when the error stands. */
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
