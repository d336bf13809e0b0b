export interface HttpRequest {
  method: string;
  url: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  /** The browser's cookies go along. */
  withCredentials?: boolean;
  /** The longest time without any data, in milliseconds. A large file may take longer in all. */
  timeout?: number;
  /** Whether the request does no harm if it arrives twice. GET requests never do. */
  isRepeatable?: boolean;
  /** Aborts the request. It isn't known then whether it has arrived. */
  signal?: AbortSignal;
  /** Called when something was sent or has arrived. */
  onSign?(): void;
  /** The progress of the answer's body. The total is 0 if it isn't known. */
  onProgress?(downloaded: number, total: number): void;
}

export interface HttpResponse {
  status: number;
  statusText: string;
  headers: Record<string, string>;
  body: Uint8Array;
  text(): string;
}

/**
 * Requests resolve with any status, and reject with a `NetworkFailure` if there is no answer. Addresses are converted by
 * `resolveAddress`.
 */
export interface Http {
  request(request: HttpRequest): Promise<HttpResponse>;
}

export interface PatientHttp extends Http {
  /** Call it when the user is waiting. Requests that may be repeated and have been waiting for long are sent again. */
  askAgain(): void;
}

/** Raised by `Http` when no answer came. */
export class NetworkFailure extends Error {
  readonly url: string;
  constructor(message: string, url: string) {
    super(message);
    this.name = 'NetworkFailure';
    this.url = url;
  }
}

export interface EventSourceClient {
  on(event: string, listener: (data: string, id: string) => void): void;
  onError(listener: (error: { status?: number; message: string }) => void): void;
  close(): void;
}
