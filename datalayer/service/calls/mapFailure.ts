/** Turns all failures of calls into the data layer's own errors. */
import type { ExponentialBackoffManager } from '../../../core/backoff';
import {
  AccessBlockedError,
  AuthError,
  type AuthErrorCode,
  RetryError,
  ServiceError,
  serializeError,
} from '../../../core/errors';
import { safeStringify } from '../../../core/json';
import { MILLIS_IN_ONE_SECOND } from '../../../core/time';
import {
  QDRSErrorCode,
  QDRSInvalidContactsException,
  QDRSNotFoundException,
  QDRSSystemException,
  QDRSUserException,
} from '../../../protocol/service';
import { HTTPException, NetworkException, TransportException } from './failures';

interface FailedCall {
  /** As the caller passed it. An `AuthError` contains its hash, to tell whose credentials have failed. */
  token: string;
  rpcName: string;
  render(): string;
  gate: ExponentialBackoffManager;
}

const TOLD_TO_REST = 'RATE_LIMIT_REACHED';
/** Whether the service has asked to be left alone until `timeout` is over. A better network is no reason to ask earlier. */
export const asksForRest = (error: unknown): error is RetryError =>
  error instanceof RetryError && error.message === TOLD_TO_REST;

const TRANSPORT_RETRY_MS = 30_000;
const SHARD_RETRY_MS = 15_000;
const PASSING = new Set([500, 502, 503, 504, 507]);
const BLOCK_HEADER = 'X-QD-SHAPE';

export const isAccessBlocked = (headers: Readonly<Record<string, string>>): boolean =>
  Object.entries(headers).find(([name]) => name.toUpperCase() === BLOCK_HEADER)?.[1] === 'true';

export function textOf(failure: unknown, otherwise = ''): string {
  if (typeof failure === 'string') return failure;
  const message = (failure as { message?: unknown } | null | undefined)?.message;
  return (typeof message === 'string' && message) || safeStringify(failure) || otherwise;
}

function mapTransport({ cause, message }: TransportException, { token, gate }: FailedCall): Error {
  if (cause instanceof NetworkException)
    return new RetryError(`NetworkException: ${cause.message}`, TRANSPORT_RETRY_MS, 'NO_CONNECTION');
  if (!(cause instanceof HTTPException))
    return new ServiceError(
      'TransportException',
      textOf(cause),
      JSON.stringify({ message, cause: cause instanceof Error ? serializeError(cause) : cause }),
    );
  const { status } = cause;
  if (PASSING.has(status)) return new RetryError(`http.${status}`, TRANSPORT_RETRY_MS, 'SERVICE_FAILED');
  if (status === 426) return new AuthError('CLIENT_NOT_SUPPORTED', token, '426');
  if (status === 429 && !isAccessBlocked(cause.headers)) {
    gate.bumpDelayTime();
    return new RetryError('http.429', gate.getDelayDuration());
  }
  return new AccessBlockedError(status, cause.message);
}

const nameOfCode = new Map<number, string>(Object.entries(QDRSErrorCode).map(([name, code]) => [code, name]));

interface Refusal {
  errorCode: number | undefined;
  parameter?: string;
  message?: string;
  rateLimitDuration?: number;
}
/** Null for a code that has no error of its own. */
function mapCode({ errorCode, parameter, message, rateLimitDuration }: Refusal, token: string): Error | null {
  const auth = (code: AuthErrorCode, named = parameter) => new AuthError(code, token, named);
  const service = () =>
    new ServiceError(nameOfCode.get(errorCode!) ?? '', parameter ?? '', message, errorCode);
  const isToken = parameter === 'authenticationToken';
  switch (errorCode) {
    case QDRSErrorCode.BAD_DATA_FORMAT:
      return isToken ? new AuthError('BAD_AUTH_TOKEN', token) : service();
    case QDRSErrorCode.PERMISSION_DENIED:
      return auth(parameter === 'businessUserStatus' ? 'BUSINESS_ACCOUNT_DEACTIVATED' : 'PERMISSION_DENIED');
    case QDRSErrorCode.DATA_REQUIRED:
      return isToken && !token ? auth('INVALID_AUTH') : service();
    case QDRSErrorCode.INVALID_AUTH:
      return auth('INVALID_AUTH');
    case QDRSErrorCode.AUTH_EXPIRED:
      return auth(parameter === 'password' ? 'PASSWORD_RESET_REQUIRED' : 'AUTH_EXPIRED');
    case QDRSErrorCode.BUSINESS_SECURITY_LOGIN_REQUIRED:
      return auth('BUSINESS_SECURITY_LOGIN_REQUIRED');
    case QDRSErrorCode.ACCOUNT_CLEAR:
      return auth('BUSINESS_ACCOUNT_DEACTIVATED');
    case QDRSErrorCode.SSO_AUTHENTICATION_REQUIRED:
      return auth('SSO_AUTHENTICATION_REQUIRED');
    case QDRSErrorCode.SHARD_UNAVAILABLE:
      return new RetryError('SHARD_UNAVAILABLE', SHARD_RETRY_MS, 'SERVICE_FAILED');
    case QDRSErrorCode.RATE_LIMIT_REACHED:
      return new RetryError(TOLD_TO_REST, MILLIS_IN_ONE_SECOND * Math.max(1, rateLimitDuration ?? 1));
    case QDRSErrorCode.LIMIT_REACHED:
    case QDRSErrorCode.QUOTA_REACHED:
    case QDRSErrorCode.DATA_CONFLICT:
    case QDRSErrorCode.DEVICE_LIMIT_REACHED:
      return service();
    default:
      return null;
  }
}

const isServiceException = (failure: unknown): boolean =>
  failure instanceof QDRSUserException ||
  failure instanceof QDRSSystemException ||
  failure instanceof QDRSNotFoundException ||
  failure instanceof QDRSInvalidContactsException;

export function mapFailure(failure: unknown, call: FailedCall): Error {
  if (failure instanceof RetryError) return failure;
  if (failure instanceof TransportException) return mapTransport(failure, call);
  if (failure instanceof Error && !isServiceException(failure)) {
    if (!failure.message.startsWith('Unable to receive')) return failure;
    const reason = JSON.stringify(serializeError(failure));
    return new ServiceError(
      'ThriftParseError',
      call.rpcName,
      `Failed to parse Thrift response for call to ${call.render()}: ${reason}`,
    );
  }
  if (failure instanceof QDRSUserException) {
    const { errorCode, parameter } = failure;
    return (
      mapCode({ errorCode, ...(parameter !== undefined && { parameter }) }, call.token) ??
      new ServiceError(
        'QDRSUserException',
        parameter ?? '',
        `errorCode=${errorCode} parameter=${parameter}`,
        errorCode,
      )
    );
  }
  if (failure instanceof QDRSSystemException) {
    const { errorCode, message, rateLimitDuration } = failure;
    return (
      mapCode(
        { errorCode, message, ...(rateLimitDuration !== undefined && { rateLimitDuration }) },
        call.token,
      ) ??
      new ServiceError(
        'QDRSSystemException',
        '',
        `errorCode=${errorCode} message=${message} rateLimitDuration=${rateLimitDuration}`,
        errorCode,
      )
    );
  }
  if (failure instanceof QDRSNotFoundException) {
    const { identifier, key } = failure;
    return new ServiceError('QDRSNotFoundException', identifier ?? '', `identifier=${identifier} key=${key}`);
  }
  const code = (failure as { errorCode?: unknown } | null | undefined)?.errorCode;
  return new ServiceError(
    textOf(failure, 'Unknown Thrift error'),
    '',
    undefined,
    typeof code === 'number' ? code : undefined,
  );
}
