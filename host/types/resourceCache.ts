/** Attachment files, addressed by "qd-cache://" addresses. */
export interface ResourceCache {
  persistResource(cacheUrl: string, path: string): Promise<void>;
  depersistResource(cacheUrl: string, remove: boolean): Promise<void>;
  resolvedPathForURL(cacheUrl: string): Promise<string>;
  persistentPathForURL(cacheUrl: string): Promise<string>;
  copyResource(fromPath: string, toPath: string): Promise<void>;
  /** Downloads with the account's token, which it finds in the secure store. */
  fetchResource(cacheUrl: string, flag: boolean): Promise<void>;
  getInfo(path: string): Promise<{ size: number }>;
  getHash(path: string): Promise<string>;
  uploadResource(
    request: Record<string, unknown>,
  ): Promise<{ data?: unknown; err?: Record<string, unknown> }>;
  deleteForUser(userKey: string): Promise<void>;
}

/** Raised by `ResourceCache` when the service refuses a file. */
export class FileRefusal extends Error {
  readonly status: number;
  constructor(status: number) {
    super(`The file can't be fetched (${status})`);
    this.name = 'FileRefusal';
    this.status = status;
  }
}

/** The cache as the page sees it. */
export interface CachedResources {
  /** Answers an address that an image can show; release it when it is no longer shown. */
  getCachedResourceForUrl(url: string): Promise<{ uri: string; release(): void }>;
  getBlob(url: string): Promise<Blob>;
}
