/**
 * The clients of the service's stores. All operations take the trace context, the token and the arguments of the call.
 */
import type { Trace } from '../../core/trace';
import type { TSessionRequest } from '../../protocol/service';
import type {
  CommunicationEngineCalls,
  ExperimentsServiceCalls,
  MessageStoreCalls,
  NoteStoreCalls,
  UserStoreCalls,
  UtilityStoreCalls,
} from './calls.generated';

export interface AsyncUserStore extends Omit<UserStoreCalls, 'checkVersion'> {
  /** Whether the service still supports this version of the client. */
  checkVersion(trc: Trace, clientName: string): Promise<boolean>;
}
export interface AsyncNoteStore extends Omit<NoteStoreCalls, 'getResourceApplicationData'> {
  getResourceApplicationData(trc: Trace, token: string, guid: string): Promise<Record<string, string>>;
}
export interface AsyncMessageStore
  extends Omit<
    MessageStoreCalls,
    | 'sendMessageToThread'
    | 'updateReadStatus'
    | 'updateDeleteStatus'
    | 'updateBlockStatus'
    | 'validateRecipients'
  > {
  messageSendToThread: MessageStoreCalls['sendMessageToThread'];
  updateThreadReadStatus: MessageStoreCalls['updateReadStatus'];
  updateThreadDeleteStatus: MessageStoreCalls['updateDeleteStatus'];
  updateProfileBlockStatus: MessageStoreCalls['updateBlockStatus'];
  validateThreadRecipients: MessageStoreCalls['validateRecipients'];
}
export interface AsyncUtilityStore extends Omit<UtilityStoreCalls, 'registerSession' | 'hasActiveSessions'> {
  registerSession(trc: Trace, token: string, request: TSessionRequest): Promise<undefined>;
  hasActiveSessions(trc: Trace, token: string, request: TSessionRequest): Promise<boolean>;
}
export type AsyncCadenzoService = ExperimentsServiceCalls;
export type AsyncCommunicationEngine = CommunicationEngineCalls;

/** Creates a new client for each request; clients hold nothing but an address. */
export interface ThriftComm {
  /**
   * The same for one change. The service carries out its calls only once under `name`, however often they are repeated.
   */
  forChange(name: string): ThriftComm;
  /** The same for a change with several calls, of which some may call the same method. */
  forCommand(name: string): ThriftComm;
  getMessageStore(url: string): AsyncMessageStore;
  getNoteStore(url: string): AsyncNoteStore;
  getUserStore(url: string): AsyncUserStore;
  getUtilityStore(url: string): AsyncUtilityStore;
  getCommunicationEngine(url: string): AsyncCommunicationEngine;
  getCadenzoService(url: string): AsyncCadenzoService;
}
