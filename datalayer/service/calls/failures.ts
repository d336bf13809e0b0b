/** The ways in which a request fails below the calls. */

/** No answer came. */
export class NetworkException extends Error {
  readonly url: string;
  constructor(message: string, url: string) {
    super(message);
    this.name = 'NetworkException';
    this.url = url;
  }
}
/** An answer came that is none to the call. */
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
  /** A network or an HTTP exception, or whatever else went wrong. */
  override readonly cause: unknown;
  constructor(message: string, cause: unknown) {
    super(message);
    this.name = 'TransportException';
    this.cause = cause;
  }
}
