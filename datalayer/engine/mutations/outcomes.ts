/**
 * Decides what becomes of a change that couldn't be sent. It is given up only if the service itself refuses it, or a
 * rule of our model does in its place. Any other failure says nothing about the change: the login page of a hotel, a
 * proxy, half an answer, this device's disk.
 */
import { AuthError, causeOf, PermissionError, RetryError, ServiceError } from '../../../core/errors';
import { QDRSErrorCode } from '../../../protocol/service';
import type { MutatorDefinition, PendingMutation } from '../../contracts/graph';

/** Thrown for a change that can't be sent before another one, which isn't in the queue yet. */
export class PrecedingChange extends Error {
  readonly mutationName: string;
  readonly params: Record<string, unknown>;
  /** Parameters that the waiting change gets. */
  readonly waitingParams: Record<string, unknown>;

  constructor(mutationName: string, params: Record<string, unknown>, waitingParams: Record<string, unknown>) {
    super(`${mutationName} comes first`);
    this.mutationName = mutationName;
    this.params = params;
    this.waitingParams = waitingParams;
  }
}

export type Outcome =
  /** The service refuses it for good. */
  | 'refused'
  /** The service can't be reached, which has nothing to do with this change. */
  | 'unreached'
  /** It was tried and failed. After `TRIES_IN_ORDER` tries it is set aside, so that it holds up nothing else. */
  | 'failed';

/** The types of `ServiceError` by which the service refuses a request. */
const REFUSALS = new Set([
  // Only for shares and businesses, and only once their token has been found valid.
  'PERMISSION_DENIED',
  'BAD_DATA_FORMAT',
  'DATA_REQUIRED',
  'LIMIT_REACHED',
  'QUOTA_REACHED',
  'DATA_CONFLICT',
  'DEVICE_LIMIT_REACHED',
  'QDRSNotFoundException',
  'QDRSInvalidContactsException',
]);
/** Problems of the service itself or of the sign-in, which say nothing about the request. */
const TROUBLE: ReadonlySet<number> = new Set([
  QDRSErrorCode.UNKNOWN,
  QDRSErrorCode.INTERNAL_ERROR,
  QDRSErrorCode.SHARD_UNAVAILABLE,
  QDRSErrorCode.RATE_LIMIT_REACHED,
  QDRSErrorCode.INVALID_AUTH,
  QDRSErrorCode.AUTH_EXPIRED,
]);
/** Raised by the model's own rules when a change doesn't fit the confirmed state any more. */
const RULES = new Set([
  'NotFoundError',
  'PermissionError',
  'NoAccessError',
  'InvalidOperationError',
  'InvalidParameterError',
  'MissingParameterError',
  'MalformedDataError',
  'ValidationError',
  'GraphNodeError',
]);

export function outcomeOf(failure: Error): Outcome {
  const error = causeOf(failure);
  if (error instanceof RetryError) return error.reason === 'SERVICE_FAILED' ? 'failed' : 'unreached';
  if (error instanceof AuthError) return error.errorCode === 'PERMISSION_DENIED' ? 'refused' : 'unreached';
  if (error instanceof ServiceError) {
    const { errorType, errorCode } = error;
    const [kind = ''] = errorType.split(' ');
    // An error without a code, or with one from `TROUBLE`, isn't an answer to the request.
    const isReasoned = errorCode !== undefined && !TROUBLE.has(errorCode);
    // The command service puts the name of the code into `errorType`.
    const isRefusal = kind === 'QDRSUserException' || Object.hasOwn(QDRSErrorCode, kind);
    return REFUSALS.has(kind) || (isRefusal && isReasoned) ? 'refused' : 'failed';
  }
  return RULES.has(error.name) ? 'refused' : 'failed';
}

/** Whether the account or the note has no room for the change. That may change later. */
export function isFull(failure: Error): boolean {
  const error = causeOf(failure);
  return error instanceof ServiceError && ['LIMIT_REACHED', 'QUOTA_REACHED'].includes(error.errorType);
}
export function isMissing(failure: Error): boolean {
  const error = causeOf(failure);
  return (
    error.name === 'NotFoundError' ||
    (error instanceof ServiceError && error.errorType === 'QDRSNotFoundException')
  );
}
/** Whether the service already knows a thing of this type with that id, or has deleted it for good. */
export const isGuidConflict = (error: unknown, type: string): boolean =>
  error instanceof ServiceError &&
  error.errorType === 'DATA_CONFLICT' &&
  error.errorKey === `${type}.guid` &&
  error.errorCode === QDRSErrorCode.DATA_CONFLICT;
/** Whether the service has refused a change because the user may no longer change the note. */
export const isDenied = (error: Error): boolean =>
  error instanceof PermissionError ||
  (error instanceof AuthError && error.errorCode === 'PERMISSION_DENIED') ||
  (error instanceof ServiceError && error.errorType === 'PERMISSION_DENIED');
/** Whether the service has refused a new note because its notebook is gone, or closed to the user. */
export const isPlaceClosed = (error: Error): boolean => isDenied(error) || isMissing(error);

/** Whether a change can be dropped because what it was for has been deleted, and it holds no words that would be lost. */
export const isMoot = (
  failure: Error,
  { params }: Pick<PendingMutation, 'params'>,
  def: MutatorDefinition | undefined,
): boolean => def !== undefined && isMissing(failure) && !def.words?.some((param) => params[param]);

const FIRST_PAUSE_MS = 500;
const LONGEST_PAUSE_MS = 10 * 60_000;
/** How long to wait after the `tries`th failure in a row. */
export const pauseAfter = (tries: number): number =>
  Math.min(LONGEST_PAUSE_MS, FIRST_PAUSE_MS * 2 ** Math.max(0, tries - 1));
export const isCutOff = (error: Error): boolean =>
  error instanceof RetryError && error.reason === 'NO_CONNECTION';
/**
 * How long to wait while the service can't be reached. One broken connection doesn't mean much; only after several in a row
 * is there probably no network. `missed` counts them.
 */
export const patienceWith = (error: RetryError, missed: number): number =>
  isCutOff(error) ? Math.min(error.timeout, pauseAfter(missed)) : error.timeout;
/** After this many failures a change is set aside and no longer holds up those behind it. */
export const TRIES_IN_ORDER = 5;
