import { QDRSErrorCode, QDRSNotFoundException, QDRSUserException } from '../protocol/service';

export const refuse = (errorCode: number, parameter?: string): QDRSUserException =>
  new QDRSUserException({ errorCode, ...(parameter !== undefined && { parameter }) });
export const missing = (identifier: string, key: string): QDRSNotFoundException =>
  new QDRSNotFoundException({ identifier, key });
export const conflict = (parameter: string): QDRSUserException =>
  refuse(QDRSErrorCode.DATA_CONFLICT, parameter);
export const denied = (parameter?: string): QDRSUserException =>
  refuse(QDRSErrorCode.PERMISSION_DENIED, parameter);
export const badData = (parameter: string): QDRSUserException =>
  refuse(QDRSErrorCode.BAD_DATA_FORMAT, parameter);
export const overLimit = (parameter: string): QDRSUserException =>
  refuse(QDRSErrorCode.LIMIT_REACHED, parameter);

/** An error that the service answers with an HTTP status. */
export class HttpFailure extends Error {
  readonly status: number;
  readonly headers: Record<string, string>;
  /** `reason` is sent to the caller as plain text. */
  constructor(status: number, headers: Record<string, string> = {}, reason = '') {
    super(reason);
    this.status = status;
    this.headers = headers;
  }
}
/** Unreadable data is the sender's mistake, not a failure of the service. */
export function readable<T>(read: () => T): T {
  try {
    return read();
  } catch (error) {
    throw new HttpFailure(400, {}, error instanceof Error ? error.message : 'Unreadable');
  }
}
export const isDiskFull = (error: unknown): boolean =>
  ['ENOSPC', 'EDQUOT'].includes((error as NodeJS.ErrnoException | null)?.code ?? '');
/** Breaks the connection. What has been done stays done. */
export class DroppedConnection extends Error {}
