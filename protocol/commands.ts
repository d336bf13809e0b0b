/** What goes to and comes from the command service: POST to the account's host + `COMMANDS_PATH`, JSON both ways. */
import type { SerializedError } from '../core/errors';

export const COMMANDS_PATH = '/v1/mutations';
/** POST of `AnsweredCommands`. The answer names those that the service has lost, because it was put back to a backup. */
export const LOST_COMMANDS_PATH = `${COMMANDS_PATH}/lost`;
/** POST of a file's bytes, its parent, owner and seed in the query; the file's id is `serviceGuid(seed, owner, 'File')`. */
export const FILES_PATH = '/v1/f';

export interface CommandRequest {
  /** One that the service has seen before is not carried out again; its first answer is repeated. */
  mutationID: string;
  name: string;
  params: Record<string, unknown>;
  timestamp: number;
  /** The ids that the device has given to what the mutation makes. */
  ids: Record<string, readonly unknown[]>;
  /** The service has answered it before, and lost it since. What was changed after its time stays as it is. */
  isLost?: boolean;
}
export interface AnsweredCommands {
  mutationIDs: string[];
}
export interface CommandRequestBatch {
  clientID: string;
  mutations: CommandRequest[];
}

interface Versioned {
  ref: Record<string, unknown>;
  version?: number;
}
/** In an answer, this version or a higher one means that the instance is gone. */
export const DELETED_VERSION = Number.MAX_SAFE_INTEGER - 1;
/** What the mutation has changed, with the versions that the stream of changes will show. */
export interface ChangedInstances {
  entities?: Versioned[];
  memberships?: Versioned[];
  associations?: (Versioned & { deleted?: boolean })[];
}
/** One text for one reference: an entity's {id, type}, or the {src, dst, type} of what joins two. */
export function instanceKey(ref: Versioned['ref']): string {
  const end = (value: unknown) => {
    const { id, type } = (value ?? {}) as { id?: unknown; type?: unknown };
    return `${type}:${id}`;
  };
  return 'src' in ref ? `${ref.type} ${end(ref.src)} ${end(ref.dst)}` : end(ref);
}
export interface CommandAnswer extends ChangedInstances {
  mutationID: string;
  result?: Record<string, unknown>;
  error?: SerializedError;
  /** In spite of the error, the service has kept what the command was to make, for a note that is still to show it. */
  isKept?: boolean;
  /** The service doesn't have what the command is about. It carries out the command once a device has brought that back. */
  awaits?: { id: string; type: number };
}
export interface CommandAnswerBatch {
  results: CommandAnswer[];
}
