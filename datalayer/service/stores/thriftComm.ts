import { md5 } from '../../../core/md5';
import type { Trace } from '../../../core/trace';
import {
  CommunicationEngine,
  ExperimentsService,
  MessageStore,
  NoteStore,
  QDRS_VERSION_MAJOR,
  QDRS_VERSION_MINOR,
  type TSessionRequest,
  UserStore,
  UtilityStore,
} from '../../../protocol/service';
import type { ServiceDef } from '../../../protocol/thrift/types';
import type {
  CommunicationEngineCalls,
  ExperimentsServiceCalls,
  MessageStoreCalls,
  NoteStoreCalls,
  UserStoreCalls,
  UtilityStoreCalls,
} from '../../contracts/calls.generated';
import type {
  AsyncMessageStore,
  AsyncNoteStore,
  AsyncUserStore,
  AsyncUtilityStore,
  ThriftComm,
} from '../../contracts/stores';
import { ThriftClient, type ThriftProtocol } from '../calls/client';
import { wrapThriftCall } from '../calls/wrapThriftCall';

const callWith = (client: ThriftClient, trc: Trace, token: string, name: string, args: readonly unknown[]) =>
  wrapThriftCall(trc, token, name, client, (own, given) => own.call(name, given), ...args);

/**
 * Makes an operation for each call of the table. The token fills the argument `authenticationToken`, wherever that is.
 */
function callsOf<T>(def: ServiceDef, clientOf: (args: readonly unknown[]) => ThriftClient): T {
  const calls: Record<string, unknown> = {};
  for (const [name, method] of Object.entries(def)) {
    const at = Object.keys(method.args).indexOf('authenticationToken');
    calls[name] = (trc: Trace, ...args: unknown[]) => {
      // The token may have been renewed by the next try.
      const client = clientOf(args.filter((_, i) => i !== at));
      return callWith(client, trc, at < 0 ? '' : String(args[at] ?? ''), name, args);
    };
  }
  return calls as T;
}

/** Somebody looks at a screen that does nothing else until a command is answered. */
const COMMAND_TIMEOUT_MS = 30_000;

export function makeThriftComm(
  di: { getProtocol(url: string, change?: string, timeout?: number): ThriftProtocol },
  change?: string,
  isCommand = false,
): ThriftComm {
  const clientFor = (def: ServiceDef, url: string, name = change): ThriftClient => {
    if (!url) throw new Error('Vellora internal error: missing url');
    return new ThriftClient(def, di.getProtocol(url, name, isCommand ? COMMAND_TIMEOUT_MS : undefined));
  };
  const plain = <T>(def: ServiceDef, url: string): T => {
    const client = clientFor(def, url);
    return callsOf<T>(def, (args) =>
      isCommand ? clientFor(def, url, `${change}:${md5(JSON.stringify(args))}`) : client,
    );
  };
  return {
    forChange: (name) => makeThriftComm(di, name),
    forCommand: (name) => makeThriftComm(di, name, true),
    getMessageStore(url): AsyncMessageStore {
      const {
        sendMessageToThread,
        updateReadStatus,
        updateDeleteStatus,
        updateBlockStatus,
        validateRecipients,
        ...calls
      } = plain<MessageStoreCalls>(MessageStore, url);
      return {
        ...calls,
        messageSendToThread: sendMessageToThread,
        updateThreadReadStatus: updateReadStatus,
        updateThreadDeleteStatus: updateDeleteStatus,
        updateProfileBlockStatus: updateBlockStatus,
        validateThreadRecipients: validateRecipients,
      };
    },
    getNoteStore(url): AsyncNoteStore {
      const calls = plain<NoteStoreCalls>(NoteStore, url);
      return {
        ...calls,
        getResourceApplicationData: async (trc, token, guid) =>
          (await calls.getResourceApplicationData(trc, token, guid))?.fullMap ?? {},
      };
    },
    getUserStore(url): AsyncUserStore {
      const calls = plain<UserStoreCalls>(UserStore, url);
      return {
        ...calls,
        checkVersion: (trc, clientName) =>
          calls.checkVersion(trc, clientName, QDRS_VERSION_MAJOR, QDRS_VERSION_MINOR),
      };
    },
    getUtilityStore(url): AsyncUtilityStore {
      const client = clientFor(UtilityStore, url);
      // These calls have their token in the request.
      const session = (name: string) => (trc: Trace, token: string, request: TSessionRequest) =>
        callWith(client, trc, token, name, [request]) as Promise<never>;
      return {
        ...plain<UtilityStoreCalls>(UtilityStore, url),
        registerSession: session('registerSession'),
        hasActiveSessions: session('hasActiveSessions'),
        revokeSession: (trc, request) =>
          session('revokeSession')(trc, request.authenticationToken ?? '', request),
      };
    },
    getCommunicationEngine: (url) => plain<CommunicationEngineCalls>(CommunicationEngine, url),
    getCadenzoService: (url) => plain<ExperimentsServiceCalls>(ExperimentsService, url),
  };
}
