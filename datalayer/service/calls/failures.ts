/** The ways in which a request can fail before there is an answer to the call. */

/** No answer came. */
export class NetworkException extends Error {
  readonly url: string;
  constructor(message: string, url: string) {
    super(message);
    this.name = 'NetworkException';
    this.url = url;
  }
}
/** An answer came, but not to the call: an error status. */
export class HTTPException extends Error {
  readonly url: string;
  readonly status: number;
  readonly headers: Readonly<Record<string, string>>;
  constructor(message: string, url: string, status: number, headers: Readonly<Record<string, string>> = {}) {
    super(message);
    this.name = 'HTTPException';
    this.url = url;
    this.status = status;
    this.headers = headers;
  }
}
export class TransportException extends Error {
  /** A `NetworkException`, an `HTTPException` or another error. */
  override readonly cause: unknown;
  constructor(message: string, cause: unknown) {
    super(message);
    this.name = 'TransportException';
    this.cause = cause;
  }
}
