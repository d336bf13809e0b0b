export interface HttpRequest {
  method: string;
  url: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  /** The browser's cookies go along. */
  withCredentials?: boolean;
  /** For how long nothing may come, in milliseconds; how long a large file takes doesn't matter. */
  timeout?: number;
  /** It does no harm when it arrives twice. Those that only fetch never do. */
  isRepeatable?: boolean;
  /** Ends it: whether it has arrived is unknown then. */
  signal?: AbortSignal;
  /** Something has left or come: it goes on. */
  onSign?(): void;
  /** Of the answer's body; the total is 0 while it is unknown. */
  onProgress?(downloaded: number, total: number): void;
}

export interface HttpResponse {
  status: number;
  statusText: string;
  headers: Record<string, string>;
  body: Uint8Array;
  text(): string;
}

/** Any status is an answer; a `NetworkFailure` is raised when there is none. Addresses pass `resolveAddress` here. */
export interface Http {
  request(request: HttpRequest): Promise<HttpResponse>;
}

export interface PatientHttp extends Http {
  /** The user is waiting: what may be repeated and has been without an answer for long is sent anew. */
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
