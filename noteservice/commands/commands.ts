/** The command service. It carries out each command once, and stores the files that belong to commands. */
import type { IncomingMessage } from 'node:http';
import { setImmediate } from 'node:timers/promises';
import { NotFoundError, ServiceError, serializeError } from '../../core/errors';
import { safeParse } from '../../core/json';
import { LAST_TIME, MILLIS_IN_ONE_DAY } from '../../core/time';
import {
  type AnsweredCommands,
  COMMANDS_PATH,
  type CommandAnswer,
  type CommandAnswerBatch,
  type CommandRequest,
  type CommandRequestBatch,
  FILES_PATH,
  LOST_COMMANDS_PATH,
} from '../../protocol/commands';
import { serviceGuid } from '../../protocol/ids';
import {
  QDRS_NOTE_CONTENT_LEN_MAX,
  QDRSErrorCode,
  QDRSNotFoundException,
  QDRSUserException,
} from '../../protocol/service';
import type { UserRecord } from '../accounts/accounts';
import { badData, HttpFailure, refuse } from '../failures';
import { commandOf } from '../features';
import { mostBytes } from '../frontDoor';
import type { Service } from '../service';
import { tokenOf } from '../signIn/tokens';
import { once } from './once';

export interface CommandCall {
  service: Service;
  user: UserRecord;
  params: Record<string, unknown>;
  ids: CommandRequest['ids'];
  /** The time of the user's change, by the device's clock. */
  timestamp: number;
  request: CommandRequest;
  /** What the command has to wait for. */
  awaits?: CommandAnswer['awaits'];
}
export type Command = (call: CommandCall) => Omit<CommandAnswer, 'mutationID'>;

export const commands: Record<string, Command> = {
  /** Fails as the parameters say. */
  testError({ params: { httpErrorCode, grpcErrorCode } }) {
    if (httpErrorCode) throw new HttpFailure(Number(httpErrorCode));
    return { error: serializeError(new ServiceError('TEST', '', 'As asked', Number(grpcErrorCode))) };
  },
};

/** Clocks of devices may be ahead. */
const MOST_AHEAD_MS = MILLIS_IN_ONE_DAY;
export const isOdd = (value: unknown): boolean => {
  if (typeof value === 'number') return !(Math.abs(value) <= LAST_TIME);
  if (typeof value === 'string') return value.length > QDRS_NOTE_CONTENT_LEN_MAX;
  return typeof value === 'object' && value !== null && Object.values(value).some(isOdd);
};
/**
 * The refusal to put into a command's answer, since another HTTP status would hold up the commands with it. Null for a
 * real failure.
 */
function refusalOf(error: unknown): ServiceError | null {
  if (error instanceof QDRSNotFoundException)
    return new ServiceError('QDRSNotFoundException', error.identifier ?? '', error.key);
  // A newer device may know more than this service.
  if (error instanceof NotFoundError) return new ServiceError('QDRSNotFoundException', '', error.message);
  if (!(error instanceof QDRSUserException)) return null;
  const { errorCode, parameter = '' } = error;
  const [name = ''] = Object.entries(QDRSErrorCode).find(([, code]) => code === errorCode) ?? [];
  return new ServiceError(name, parameter, undefined, errorCode);
}

/** Devices send one after another. */
const MOST_AT_ONCE = 100;

const commandsOf = ({ id }: UserRecord): string => `commands:${id}`;
/** `isNew`: it has waited for its thing, and no device can have brought that back with it. */
export function runCommand(
  service: Service,
  user: UserRecord,
  request: CommandRequest,
  isNew = false,
): CommandAnswer {
  const { mutationID, name, params, ids } = request;
  const time: unknown = request.timestamp;
  const latest = service.now() + MOST_AHEAD_MS;
  const timestamp = typeof time === 'number' && time > 0 && time < latest ? time : service.now();
  const command = Object.hasOwn(commands, name) ? commands[name] : commandOf(name);
  try {
    if (!command) throw refuse(QDRSErrorCode.UNSUPPORTED_OPERATION, name);
    const odd = Object.keys(params ?? {}).find((key) => isOdd(params[key]));
    if (odd !== undefined) throw badData(`${name}.${odd}`);
    const answer = once(service, commandsOf(user), mutationID, () => {
      const call: CommandCall = { service, user, params, ids, timestamp, request };
      const cause = { timestamp, isLost: request.isLost === true, isNew };
      const result = service.entities.answering(cause, () => command(call));
      return { ...result, ...(call.awaits && { awaits: call.awaits }), mutationID };
    });
    return service.entities.asOfNow(answer);
  } catch (error) {
    const refusal = refusalOf(error);
    if (!refusal) throw error;
    return { mutationID, error: serializeError(refusal) };
  }
}
interface FileRecord {
  hash: string;
  parentType: string;
  parentID: string;
}
type CommandReply = { status: number; body: object } | { file: Uint8Array };

/** Null for other paths. */
export async function commandService(
  service: Service,
  req: IncomingMessage,
  url: URL,
  path: string,
  body: Uint8Array,
): Promise<CommandReply | null> {
  const isFile = path === FILES_PATH || path.startsWith(`${FILES_PATH}/`);
  if (path !== COMMANDS_PATH && path !== LOST_COMMANDS_PATH && !isFile) return null;
  const user = callerOf(service, req);
  const files = `files:${user.id}`;

  if (path === COMMANDS_PATH && req.method === 'POST') {
    const batch = safeParse<CommandRequestBatch>(new TextDecoder().decode(body));
    const isCall = (one: Partial<CommandRequest> | null) =>
      typeof one?.name === 'string' && typeof one.mutationID === 'string';
    if (!Array.isArray(batch?.mutations) || !batch.mutations.every(isCall))
      throw new HttpFailure(400, {}, 'Not a list of mutations');
    if (
      batch.mutations.length > MOST_AT_ONCE ||
      batch.mutations.some(({ name }) => body.length > mostBytes(path, name))
    )
      throw new HttpFailure(413, {}, 'Too much at once');
    const results: CommandAnswerBatch['results'] = [];
    for (const request of batch.mutations) {
      // Others have their turn in between. The answer to the last one waits for nobody.
      if (results.length) await setImmediate();
      results.push(await service.steered(request.name, user.id, () => runCommand(service, user, request)));
    }
    return { status: 200, body: { results } satisfies CommandAnswerBatch };
  }
  if (path === LOST_COMMANDS_PATH) {
    const known = service.journal.table(commandsOf(user));
    const { mutationIDs } = safeParse<Partial<AnsweredCommands>>(new TextDecoder().decode(body)) ?? {};
    if (req.method !== 'POST' || !Array.isArray(mutationIDs))
      throw new HttpFailure(400, {}, 'Not a list of ids');
    const lost = mutationIDs.filter((id) => !known.has(id));
    return { status: 200, body: { mutationIDs: lost } satisfies AnsweredCommands };
  }
  if (path === FILES_PATH && req.method === 'POST') {
    const field = (name: string) => url.searchParams.get(name) ?? '';
    const owner = Number(field('parentOwnerID'));
    if (owner !== user.id && owner !== user.business?.vaultUserID) throw new HttpFailure(403);
    if (!field('seed')) throw new HttpFailure(400, {}, 'Without a seed');
    const id = serviceGuid(field('seed'), owner, 'File');
    return service.steered('uploadFile', user.id, () =>
      service.journal.commit(() => {
        // The same file again: its answer got lost.
        if (!service.journal.table(files).has(id)) service.uploads.count(user.id, body.length);
        const record: FileRecord = {
          hash: service.files.write(body),
          parentType: field('parentType'),
          parentID: field('parentID'),
        };
        service.journal.set(files, id, record);
        return { status: 201, body: { id } };
      }),
    );
  }
  const record = service.journal.table<FileRecord>(files).get(path.slice(FILES_PATH.length + 1));
  if (!record || req.method !== 'GET') throw new HttpFailure(404);
  return { file: service.files.read(record.hash) };
}

/**
 * The user who makes the request. An expired access token is refused even with a valid service token, as a gateway
 * would do.
 */
export function callerOf(service: Service, req: IncomingMessage): UserRecord {
  const user = service.accounts.userOfAccountToken(service.accounts.tokenForCalls(tokenOf(req)));
  const hasAccessToken = /^Bearer .+/i.test(req.headers.authorization ?? '');
  if (hasAccessToken && service.platform.bearer(req)?.id !== user.id) throw new HttpFailure(401);
  return user;
}
