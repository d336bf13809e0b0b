/**
 * What becomes of a change that couldn't be sent. Only a refusal that the service itself has put into words, or a rule of the
 * model that stands for one, ends it; whatever else went wrong (a login page of a hotel, a proxy, an answer cut in half, the
 * own disk) says nothing about the change.
 */
import { AuthError, causeOf, RetryError, ServiceError } from '../../../core/errors';
import { QDRSErrorCode } from '../../../protocol/service';

export type Outcome =
  /** The service's word, for good. */
  | 'refused'
  /** The way to the service is closed, which is nothing that this change could help. */
  | 'unreached'
  /** It was tried and failed: after some tries it is set aside, so that it holds up nothing else. */
  | 'failed';

/** Kinds of a `ServiceError` that are refusals in the service's own words. */
const REFUSALS = new Set([
  // Of a share or a business, whose token has been found to be good.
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
/** The service's own trouble, or that of the sign-in. */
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
]);

export function outcomeOf(failure: Error): Outcome {
  const error = causeOf(failure);
  if (error instanceof RetryError) return error.reason === 'SERVICE_FAILED' ? 'failed' : 'unreached';
  if (error instanceof AuthError) return error.errorCode === 'PERMISSION_DENIED' ? 'refused' : 'unreached';
  if (error instanceof ServiceError) {
    const { errorType, errorCode } = error;
    const [kind = ''] = errorType.split(' ');
    // What names no reason, or some trouble, is no answer to what was asked.
    const isReasoned = errorCode !== undefined && !TROUBLE.has(errorCode);
    // Commands are refused by the name of the code.
    const isRefusal = kind === 'QDRSUserException' || Object.hasOwn(QDRSErrorCode, kind);
    return REFUSALS.has(kind) || (isRefusal && isReasoned) ? 'refused' : 'failed';
  }
  return RULES.has(error.name) ? 'refused' : 'failed';
}

/** The account or the note has no room for it, which may change. */
export function isFull(failure: Error): boolean {
  const error = causeOf(failure);
  return error instanceof ServiceError && ['LIMIT_REACHED', 'QUOTA_REACHED'].includes(error.errorType);
}
const isMissing = (error: Error): boolean =>
  error.name === 'NotFoundError' ||
  (error instanceof ServiceError && error.errorType === 'QDRSNotFoundException');
const WORDS = [
  'label',
  'name',
  'title',
  'noteContent',
  'scratchPadContent',
  'content',
  'text',
  'message',
  'description',
  'query',
  'fileName',
  'filename',
];
/** What was to be done with something that has been deleted since; unless the person has put something into words. */
export const isMoot = (failure: Error, params: Record<string, unknown>): boolean =>
  isMissing(causeOf(failure)) && !WORDS.some((name) => typeof params[name] === 'string' && params[name]);

const FIRST_PAUSE_MS = 500;
const LONGEST_PAUSE_MS = 10 * 60_000;
/** How long to wait after the `tries`th try in a row that failed. */
export const pauseAfter = (tries: number): number =>
  Math.min(LONGEST_PAUSE_MS, FIRST_PAUSE_MS * 2 ** Math.max(0, tries - 1));
/** So many tries hold up what waits behind; those after them are made beside it. */
export const TRIES_IN_ORDER = 5;
