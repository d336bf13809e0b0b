/** Attachment files, addressed by "qd-cache://" addresses. */
export interface ResourceCache {
  persistResource(cacheUrl: string, path: string): Promise<void>;
  depersistResource(cacheUrl: string, remove: boolean): Promise<void>;
  resolvedPathForURL(cacheUrl: string): Promise<string>;
  persistentPathForURL(cacheUrl: string): Promise<string>;
  copyResource(fromPath: string, toPath: string): Promise<void>;
  /** Makes a picture as small as lists need it. */
  makeThumbnail(fromPath: string, toPath: string): Promise<void>;
  /** Downloads with the account's token, which it finds in the secure store. */
  fetchResource(cacheUrl: string, flag: boolean): Promise<void>;
  getInfo(path: string): Promise<{ size: number }>;
  getHash(path: string): Promise<string>;
  uploadResource(
    request: Record<string, unknown>,
  ): Promise<{ data?: unknown; err?: Record<string, unknown> }>;
  deleteForUser(userKey: string): Promise<void>;
}

/** Thrown by `ResourceCache` when the service refuses a file. */
export class FileRefusal extends Error {
  readonly status: number;
  constructor(status: number) {
    super(`The file can't be fetched (${status})`);
    this.name = 'FileRefusal';
    this.status = status;
  }
}

/** Tells the page that a PDF was downloaded. It then fetches the program that shows PDFs, for use without a network. */
export const PDFArrivedEvent = 'PDFArrived';
/** The name under which the page's `events` tell of each download. */
export const ResourceCacheEventNotification = 'ResourceCacheEventNotification';
export interface ResourceCacheEvent {
  type: 'downloading' | 'finished-downloading' | 'download-error';
  url: string;
  /** In bytes; the total is 0 while it is unknown. */
  downloaded?: number;
  total?: number;
}

/** An address of the cache, the path of a file, or a file that was chosen ("content://"). */
type AnyFile = string;
/** The cache as the page sees it. */
export interface CachedResources {
  /** Returns an address for an image element. Release it when it is no longer shown. */
  getCachedResourceForUrl(url: AnyFile): Promise<{ uri: string; release(): void }>;
  getBlob(url: AnyFile): Promise<Blob>;
  isItemCachedForURL(url: string): Promise<boolean>;
  isDownloadingURL(url: string): Promise<boolean>;
  /** Starts a download; events tell how it goes and ends. */
  downloadAndCacheURL(url: string): void;
  /** The path that the file has, or will have once it is downloaded. */
  resolvedPathForURL(url: string): Promise<string>;
  /** The name that people know the file by. */
  getNameFromUri(uri: AnyFile): Promise<string>;
  /** Copies a chosen file into the app, and returns its path. */
  moveFileToDirectory(uri: string): Promise<string>;
  /** Saves the file in the person's own files. Resolves with whether that worked. */
  saveResourceToLocalStorage(url: AnyFile, name: string, mime: string): Promise<boolean>;
}
