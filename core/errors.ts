import { hashTokenForAuthError } from './ids';
import { names } from './names';

export const AuthErrorCode = names(
  'AUTH_EXPIRED',
  'JWT_AUTH_EXPIRED',
  'INVALID_AUTH',
  'BAD_AUTH_TOKEN',
  'PERMISSION_DENIED',
  'PASSWORD_RESET_REQUIRED',
  'SESSION_REVOKED',
  'NO_USER',
  'USER_CHANGED',
  'EXISTING_ACCOUNT',
  'CLIENT_NOT_SUPPORTED',
  'LEGACY_ACCOUNT_NOT_PERMITTED',
  'BUSINESS_ACCOUNT_DEACTIVATED',
  'BUSINESS_SECURITY_LOGIN_REQUIRED',
  'SSO_AUTHENTICATION_REQUIRED',
);
export type AuthErrorCode = keyof typeof AuthErrorCode;

export const ZIRAuthErrorCode = names(
  'InteractionRequired',
  'LoginRequired',
  'AccountSelectionRequired',
  'ConsentRequired',
  'InvalidRequestUri',
  'InvalidRequestObject',
  'RequestNotSupported',
  'RequestUriNotSupported',
  'RegistrationNotSupported',
  'Unknown',
);
export type ZIRAuthErrorCode = keyof typeof ZIRAuthErrorCode;

export const SignupErrorCode = names(
  'UNKNOWN',
  'EMAIL_CONFLICT',
  'CAPTCHA',
  'ACCOUNT_FAILED',
  'DEACTIVATED',
  'USERNAME_OR_EMAIL_INVALID',
  'OPENID_EMAIL_CONFLICT',
  'OPENID_CONFLICT',
  'OPENID_ASSOCIATED',
  'INVALID_PASSWORD',
  'CREDENTIALS_INVALID',
);
export type SignupErrorCode = keyof typeof SignupErrorCode;

/**
 * "SERVICE_FAILED" means that the service was reached but failed, possibly because of the request itself; "NO_CONNECTION"
 * that it wasn't reached, or its answer got lost.
 */
export const RetryErrorReason = names('AUTH_UPDATED', 'SERVICE_FAILED', 'NO_CONNECTION');
export type RetryErrorReason = keyof typeof RetryErrorReason;

/** Each kind has a name, by which it is recognised on the other side of the message bridge. */
abstract class Kind extends Error {
  constructor(name: string, message: string) {
    super(message);
    this.name = name;
  }
}

/** Something doesn't exist. The id may be left out: `new NotFoundError('No valid container')`. */
export class NotFoundError extends Kind {
  readonly id: string;
  constructor(id: string, message?: string) {
    super('NotFoundError', message ?? id);
    this.id = message === undefined ? '' : id;
  }
}
export class PermissionError extends Kind {
  constructor(message: string) {
    super('PermissionError', message);
  }
}
/** A refusal by the service, or by a local check in its place. */
export class ServiceError extends Kind {
  readonly errorType: string;
  readonly errorKey: string;
  readonly errorCode?: number;
  constructor(errorType: string, errorKey: string, message?: string, errorCode?: number) {
    super('ServiceError', message ?? '');
    this.errorType = errorType;
    this.errorKey = errorKey;
    if (errorCode !== undefined) this.errorCode = errorCode;
  }
}
/** Contains a hash of the token, never the token itself. The message is the error code, which the UI compares. */
export class AuthError extends Kind {
  readonly errorCode: AuthErrorCode;
  readonly tokenHash: string;
  readonly parameter?: string;
  constructor(errorCode: AuthErrorCode, token: string, parameter?: string) {
    super('AuthError', errorCode);
    this.errorCode = errorCode;
    this.tokenHash = hashTokenForAuthError(token);
    if (parameter !== undefined) this.parameter = parameter;
  }
}
/** Asks for another try after `timeout` milliseconds. No other error does. */
export class RetryError extends Kind {
  readonly timeout: number;
  readonly reason?: RetryErrorReason;
  constructor(message: string, timeout: number, reason?: RetryErrorReason) {
    super('RetryError', message);
    this.timeout = timeout;
    if (reason !== undefined) this.reason = reason;
  }
}
export class InternalError extends Kind {
  constructor(message: string) {
    super('InternalError', message);
  }
}
export class MissingParameterError extends Kind {
  constructor(message: string) {
    super('MissingParameterError', message);
  }
}
export class InvalidParameterError extends Kind {
  constructor(message: string) {
    super('InvalidParameterError', message);
  }
}
export class InvalidOperationError extends Kind {
  constructor(message: string) {
    super('InvalidOperationError', message);
  }
}
export class NoUserError extends Kind {
  constructor(message: string) {
    super('NoUserError', message);
  }
}
/** An HTTP error for which another try is of no use. */
export class AccessBlockedError extends Kind {
  readonly status: number;
  constructor(status: number, message: string) {
    super('AccessBlockedError', message);
    this.status = status;
  }
}
export class GWAuthError extends Kind {
  constructor() {
    super('GWAuthError', 'The gateway refused the credentials');
  }
}
export class GraphNodeError extends Kind {
  readonly id: string;
  readonly nodeType: string;
  constructor(id: string, nodeType: string, message: string) {
    super('GraphNodeError', message);
    this.id = id;
    this.nodeType = nodeType;
  }
}
export class ConflictError extends Kind {
  readonly id: string;
  readonly nodeType: string;
  constructor(id: string, nodeType: string, reason: string) {
    super('ConflictError', reason);
    this.id = id;
    this.nodeType = nodeType;
  }
}
export class NoAccessError extends Kind {
  readonly id: string;
  constructor(id: string) {
    super('NoAccessError', 'No access');
    this.id = id;
  }
}
export class MalformedDataError extends Kind {
  constructor(message: string) {
    super('MalformedDataError', message);
  }
}
export class SignupError extends Kind {
  readonly code: SignupErrorCode;
  constructor(code: SignupErrorCode, message: string) {
    super('SignupError', message);
    this.code = code;
  }
}
export class ZIRAuthError extends Kind {
  readonly code: ZIRAuthErrorCode;
  readonly description: string;
  readonly uri?: string;
  readonly state?: string;
  constructor(code: ZIRAuthErrorCode, description: string, uri?: string, state?: string) {
    super('ZIRAuthError', description);
    this.code = code;
    this.description = description;
    if (uri !== undefined) this.uri = uri;
    if (state !== undefined) this.state = state;
  }
}
export class ValidationError extends Kind {
  readonly schemaName: string;
  readonly details: unknown;
  constructor(schemaName: string, message: string, details?: unknown) {
    super('ValidationError', message);
    this.schemaName = schemaName;
    this.details = details;
  }
}
/** The local data must be removed and downloaded again. */
export class SchemaMigrationError extends Kind {
  constructor(message: string) {
    super('SchemaMigrationError', message);
  }
}
export class CorruptDBError extends Kind {
  constructor(message: string) {
    super('CorruptDBError', message);
  }
}
/**
 * The device's disk has failed. That says nothing about the change that was to be written, which can be tried again.
 * "full" and "failing" may pass; "damaged" means that the file can't be read any more.
 */
export class StorageError extends Kind {
  readonly reason: StorageFailure;
  constructor(reason: StorageFailure, message: string) {
    super('StorageError', message);
    this.reason = reason;
  }
}
export type StorageFailure = 'full' | 'failing' | 'damaged';
/** Several failures of one operation, the most important first. */
export class MultiError extends Kind {
  readonly errorList: readonly Error[];
  constructor(errorList: readonly Error[]) {
    super('MultiError', `MultiError: ${errorList[0]?.message ?? ''}`);
    this.errorList = errorList;
  }
}
/** All failures in an error, however deeply nested. */
export const causesOf = (error: Error): readonly Error[] =>
  error instanceof MultiError ? error.errorList.flatMap(causesOf) : [error];
/** The disk is full, or fails. */
export const isDiskError = (error: unknown): boolean =>
  causesOf(toError(error)).some(
    (cause) => cause instanceof StorageError || cause.name === 'QuotaExceededError',
  );
/**
 * A file of the app hasn't come. Each browser says that in words of its own, and of a failure in a worker only the words are
 * known.
 */
export const isLoadFailure = (error: unknown): boolean =>
  /failed to fetch|attempting to fetch|load failed|error loading|not be loaded|importing a module/i.test(
    String(error),
  );
/** The account has no room for one more. */
export const isLimitReached = (error: unknown): boolean =>
  causesOf(toError(error)).some(
    (cause) => cause instanceof ServiceError && cause.errorType === 'LIMIT_REACHED',
  );
const isNamed =
  (kind: string) =>
  (error: unknown): boolean =>
    causesOf(toError(error)).some(({ name }) => name === kind);
/** What the change is for is gone. Another device may have deleted it. */
export const isNotFoundError = isNamed('NotFoundError');
/** The user may no longer write there. */
export const isPermissionError = isNamed('PermissionError');
/** The most important failure in an error. */
export const causeOf = <E>(error: E): E | Error =>
  error instanceof MultiError ? (error.errorList[0] ?? error) : error;

const kinds: Record<string, { prototype: Error }> = {
  NotFoundError,
  PermissionError,
  ServiceError,
  AuthError,
  RetryError,
  InternalError,
  MissingParameterError,
  InvalidParameterError,
  InvalidOperationError,
  NoUserError,
  AccessBlockedError,
  GWAuthError,
  GraphNodeError,
  ConflictError,
  NoAccessError,
  MalformedDataError,
  SignupError,
  ZIRAuthError,
  ValidationError,
  SchemaMigrationError,
  CorruptDBError,
  StorageError,
  MultiError,
};

export interface SerializedError {
  name: string;
  message: string;
  errorList?: SerializedError[];
  [field: string]: unknown;
}

export const toError = (failure: unknown): Error =>
  failure instanceof Error
    ? failure
    : new Error(typeof failure === 'string' ? failure : JSON.stringify(failure));

/** An error as plain data: its name, its message and its own fields. */
export function serializeError(failure: unknown): SerializedError {
  const given = toError(failure);
  // The browser's own name for it, which the other side wouldn't know.
  const error = given.name === 'QuotaExceededError' ? new StorageError('full', given.message) : given;
  if (!Object.hasOwn(kinds, error.name)) return { name: 'Error', message: error.message };
  const fields: SerializedError = { name: error.name, message: error.message };
  for (const [key, value] of Object.entries(error)) {
    if (key === 'errorList') fields.errorList = (value as Error[]).map(serializeError);
    else if (key !== 'name' && value !== undefined) fields[key] = value;
  }
  return fields;
}

/** Restores an error from plain data on the other side of the message bridge. */
export function deserializeError(data: SerializedError): Error {
  const kind = Object.hasOwn(kinds, data.name) ? kinds[data.name] : undefined;
  if (!kind) return new Error(data.message);
  const error = new Error(data.message);
  Object.setPrototypeOf(error, kind.prototype);
  for (const [key, value] of Object.entries(data))
    if (key !== 'message' && key !== 'stack')
      Object.defineProperty(error, key, {
        value: key === 'errorList' ? (value as SerializedError[]).map(deserializeError) : value,
        enumerable: true,
        configurable: true,
        writable: true,
      });
  return error;
}

/** The error to throw for a value that no branch of a switch handles. */
export const absurd = (value: never, message: string): Error => new Error(`${message}: ${String(value)}`);
