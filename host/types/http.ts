export interface HttpRequest {
  method: string;
  url: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  /** The browser's cookies go along. */
  withCredentials?: boolean;
  /** For how long nothing may come, in milliseconds; how long a large file takes doesn't matter. */
  timeout?: number;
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
