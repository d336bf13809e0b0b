import { ServiceError } from '../../core/errors';
import { QDRSErrorCode } from '../../protocol/service/errors';
import { MultiError } from '../data/client';

const causesOf = (error: Error): readonly Error[] =>
  error instanceof MultiError ? error.errorList : [error];

export const isNotFoundError = (error: Error): boolean =>
  causesOf(error).some(({ name }) => name === 'NotFoundError');

/** The account is full, or the note is larger than it may be. */
export const isQuotaError = (error: Error): boolean =>
  causesOf(error).some(
    (cause) =>
      cause instanceof ServiceError &&
      (cause.errorCode === QDRSErrorCode.QUOTA_REACHED || cause.errorCode === QDRSErrorCode.LIMIT_REACHED),
  );
