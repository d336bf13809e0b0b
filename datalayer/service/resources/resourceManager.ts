/** Stages, copies, reads, fetches and deletes attachment files for the data layer. */
import { MissingParameterError, RetryError } from '../../../core/errors';
import { keyStringForUserID, uuid } from '../../../core/ids';
import { type Trace, traceAsync } from '../../../core/trace';
import { FileRefusal, type Http, NetworkFailure, type WorkerHost } from '../../../host/types';
import { QDRSNotFoundException, QDRSSystemException, QDRSUserException } from '../../../protocol/service';
import { HTTPException, NetworkException, TransportException } from '../calls/failures';
import { RETRY_STATUS_CODES } from '../executors/commandService';
import { getSecureStorageKey, urlToNativeCache } from './cacheUrl';
import type { NativeUploadRequest } from './upload';

/** Identifies a file: the node that owns it, the hash of its bytes, and its address on the service. */
export interface ResourceRef {
  parentID: string;
  hash: string;
  remoteUrl: string;
}
interface StagingRef extends ResourceRef {
  mimeType?: string;
  fileData?: Uint8Array;
  filePath?: string;
  takeFileOwnership?: boolean;
}

const FETCH_RETRY_MS = 30_000;
const NO_DATA = 'Halcyon currently only supports uploading resources from a file, not in-memory data';
const NO_PATH = 'Cannot stage resource for upload without source data or file path';
function pathOf(filePath: string | null | undefined, fileData: unknown): string {
  if (fileData) throw new Error(NO_DATA);
  if (!filePath) throw new MissingParameterError(NO_PATH);
  return filePath;
}

interface ResourceManagerOptions {
  host: Pick<WorkerHost, 'resourceCache' | 'files'> & { http: Http };
  /** The user with whose authorisation files are fetched. Null while no user is signed in. */
  currentUserID(trc: Trace): Promise<number | null>;
}

export class HalcyonResourceManager {
  private readonly options: ResourceManagerOptions;
  constructor(options: ResourceManagerOptions) {
    this.options = options;
  }
  private get cache() {
    return this.options.host.resourceCache;
  }

  /** The same address that the screens ask for, so a staged file is visible at once. */
  async getResourceUrl(trc: Trace, { parentID, hash, remoteUrl }: ResourceRef): Promise<string> {
    const userID = await this.options.currentUserID(trc);
    return urlToNativeCache(parentID, hash, remoteUrl, userID === null ? null : keyStringForUserID(userID));
  }
  /** The whole address of a file that is known by its path on the service. Null if it is whole already. */
  constructFileRemoteURL(host: string, remoteUrl: string): string | null {
    return remoteUrl.startsWith('/') ? host + remoteUrl : null;
  }

  /** Fetches a file. Throws a `RetryError` if it may be available later; only a final refusal is a real failure. */
  async fetchResource(trc: Trace, ref: ResourceRef, flag: boolean): Promise<void> {
    try {
      await this.cache.fetchResource(await this.getResourceUrl(trc, ref), flag);
    } catch (error) {
      const isPassing =
        error instanceof NetworkFailure ||
        (error instanceof FileRefusal && (error.status === 401 || RETRY_STATUS_CODES.includes(error.status)));
      throw isPassing ? new RetryError(error.message, FETCH_RETRY_MS) : error;
    }
  }
  async deleteResource(trc: Trace, ref: ResourceRef): Promise<void> {
    await this.cache.depersistResource(await this.getResourceUrl(trc, ref), true);
  }
  async resourceUploadDone(trc: Trace, ref: ResourceRef, keep: boolean): Promise<void> {
    if (!keep) await this.cache.depersistResource(await this.getResourceUrl(trc, ref), false);
  }
  async getFileInfo(
    _trc: Trace,
    path: string | null | undefined,
    fileData?: unknown,
  ): Promise<{ hash: string; size: number }> {
    const file = pathOf(path, fileData);
    const { size } = await this.cache.getInfo(file);
    return { hash: await this.cache.getHash(file), size };
  }
  readonly copyResource = traceAsync(
    'copyResource',
    async (trc: Trace, from: ResourceRef, to: ResourceRef): Promise<void> => {
      const source = await this.cache.resolvedPathForURL(await this.getResourceUrl(trc, from));
      const target = await this.cache.persistentPathForURL(await this.getResourceUrl(trc, to));
      await this.cache.copyResource(source, target);
    },
  );
  async stageResourceForUpload(trc: Trace, ref: StagingRef): Promise<string> {
    const path = pathOf(ref.filePath, ref.fileData);
    const url = await this.getResourceUrl(trc, ref);
    await this.cache.persistResource(url, path);
    return url;
  }
  private async persistentPath(trc: Trace, ref: ResourceRef): Promise<string> {
    return this.cache.persistentPathForURL(await this.getResourceUrl(trc, ref));
  }
  async hasResource(trc: Trace, ref: ResourceRef): Promise<boolean> {
    return this.options.host.files.exists(await this.persistentPath(trc, ref));
  }
  async getResourceContent(trc: Trace, ref: ResourceRef): Promise<Uint8Array> {
    return this.options.host.files.readBytes(await this.persistentPath(trc, ref));
  }
  async deleteCacheForUser(_trc: Trace, userID: number): Promise<void> {
    await this.cache.deleteForUser(getSecureStorageKey(keyStringForUserID(userID)));
  }

  /** Downloads a file. An error page doesn't count as one. */
  async downloadUrl(_trc: Trace, url: string): Promise<{ filePath: string; mimeType: string }> {
    const { http, files } = this.options.host;
    if (!/^https?:\/\//i.test(url)) throw new Error('Only web addresses can be downloaded');
    const response = await http.request({ method: 'GET', url });
    if (response.status < 200 || response.status > 299)
      throw new HTTPException('The file could not be downloaded', url, response.status);
    const filePath = `${files.cacheDir}/download-${uuid()}`;
    await files.write(filePath, response.body);
    return { filePath, mimeType: response.headers['content-type'] ?? '' };
  }

  /** Sends a staged file. Returns the service's answer, or throws the failure of the call. */
  async uploadResource(
    trc: Trace,
    ref: ResourceRef,
    request: Omit<NativeUploadRequest, 'path'>,
  ): Promise<unknown> {
    const path = await this.persistentPath(trc, ref);
    const { err, data } = await this.cache.uploadResource({ ...request, path });
    if (err) throw convertUploadError(err);
    return data;
  }
}

/** Turns a failure that the resource cache has reported as a record into an error. Unknown ones stay as they are. */
export function convertUploadError(record: Record<string, unknown>): unknown {
  const fields = record as {
    masterType?: string;
    causeType?: unknown;
    causeMessage?: string;
    causeURL?: string;
    causeStatusCode?: number;
    message?: string;
    errorCode?: number;
    parameter?: string;
    rateLimitDuration?: number;
    identifier?: string;
    key?: string;
  };
  const { causeType, causeMessage = '', causeURL = '', causeStatusCode = 0, message = '' } = fields;
  const { errorCode, parameter, rateLimitDuration, identifier, key } = fields;
  switch (fields.masterType) {
    case 'TransportException':
      if (causeType === 'NetworkException')
        return new TransportException(message, new NetworkException(causeMessage, causeURL));
      if (causeType === 'HTTPException')
        return new TransportException(message, new HTTPException(causeMessage, causeURL, causeStatusCode));
      return new TransportException(message, causeType);
    case 'QDRSUserException':
      return new QDRSUserException({ errorCode, parameter });
    case 'QDRSSystemException':
      return new QDRSSystemException({ errorCode, message, rateLimitDuration });
    case 'QDRSNotFoundException':
      return new QDRSNotFoundException({ identifier, key });
    default:
      return record;
  }
}
