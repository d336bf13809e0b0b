/** The clients of the service's stores: operations take the trace context, the token, and the call's arguments. */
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
  /** Whether the service still talks to this version of the client. */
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

/** A new client for each request; they keep nothing but their address. */
export interface ThriftComm {
  /** The same, for calls that the service carries out once under that name, however often they are repeated. */
  forChange(name: string): ThriftComm;
  getMessageStore(url: string): AsyncMessageStore;
  getNoteStore(url: string): AsyncNoteStore;
  getUserStore(url: string): AsyncUserStore;
  getUtilityStore(url: string): AsyncUtilityStore;
  getCommunicationEngine(url: string): AsyncCommunicationEngine;
  getCadenzoService(url: string): AsyncCadenzoService;
}
