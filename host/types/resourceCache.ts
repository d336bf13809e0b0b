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

/** Raised by `ResourceCache` when the service refuses a file. */
export class FileRefusal extends Error {
  readonly status: number;
  constructor(status: number) {
    super(`The file can't be fetched (${status})`);
    this.name = 'FileRefusal';
    this.status = status;
  }
}

/** Tells the page that a PDF has come, for which its program may be wanted without a network. */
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

/** An address of the cache, the path of a file, or what was picked ("content://"). */
type AnyFile = string;
/** The cache as the page sees it. */
export interface CachedResources {
  /** Answers an address that an image can show; release it when it is no longer shown. */
  getCachedResourceForUrl(url: AnyFile): Promise<{ uri: string; release(): void }>;
  getBlob(url: AnyFile): Promise<Blob>;
  isItemCachedForURL(url: string): Promise<boolean>;
  isDownloadingURL(url: string): Promise<boolean>;
  /** Starts a download; events tell how it goes and ends. */
  downloadAndCacheURL(url: string): void;
  /** Where the file is, or will be when it has been downloaded. */
  resolvedPathForURL(url: string): Promise<string>;
  /** The name that people know the file by. */
  getNameFromUri(uri: AnyFile): Promise<string>;
  /** Takes in a picked file, and answers its path. */
  moveFileToDirectory(uri: string): Promise<string>;
  /** Saves the file among the person's own ones; true when it is there. */
  saveResourceToLocalStorage(url: AnyFile, name: string, mime: string): Promise<boolean>;
}
