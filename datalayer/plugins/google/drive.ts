/** Asks Google Drive about files that notes link to. */
import { GraphQLList, GraphQLNonNull, GraphQLObjectType } from 'graphql';
import { InternalError, MissingParameterError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import { MILLIS_IN_ONE_MINUTE } from '../../../core/time';
import type { Trace } from '../../../core/trace';
import { strictEncodeURI } from '../../../core/urls';
import { deployment } from '../../../protocol/deployment';
import type { HttpClient } from '../../../protocol/zir';
import type { ResolverEntry } from '../../contracts/plugins';
import { validateDB } from '../../engine/surface/requestContext';
import { operation, schemaToGraphQLType } from '../../engine/surface/types';
import { fetchGoogleCredential } from './credentials';

/**
 * Looks up the metadata of Drive files by id and answers with one flat list of entries. The query
 * gets an access token through fetchGoogleCredential and hands the ids to getFiles, which takes
 * what it can from the cache and sends the rest as multipart batches. Each part of an answer
 * becomes an entry whose `reason` tells success from failure, so one bad file doesn't spoil its
 * neighbours. A batch request that fails is logged and adds no entries, whereas a failure to get
 * the credential fails the query.
 */
const logger = createLogger('vellora:GoogleServices:GoogleDrive');
const FILES_PER_REQUEST = 100;
const FIELDS =
  'fields=id,name,description,modifiedTime,mimeType,webContentLink,webViewLink,size,thumbnailLink,fullFileExtension,exportLinks';

export const GoogleDriveStatusCode = {
  Success: 200,
  BadRequest: 400,
  InvalidCredentials: 401,
  LimitExceeded: 403,
  FileNotFound: 404,
  TooManyRequests: 429,
  BackendError: 500,
  ParseError: 503,
} as const;

/**
 * The result for one file. `fileId` is the id as the caller gave it, and `data` is there only on
 * success.
 */
export interface GoogleDriveResponse {
  reason: string;
  message: string;
  fileId: string;
  data?: Record<string, unknown>;
}
interface DriveError {
  code: number;
  errors?: { reason: string; message: string }[];
}
/**
 * Maps the code inside a part to fixed texts. Only for 403 do the reason and message of the first
 * listed error win, because that code covers several causes. A code without a case of its own,
 * such as 500, counts as a backend error.
 */
function errorEntry({ code, errors }: DriveError): Pick<GoogleDriveResponse, 'reason' | 'message'> {
  const { BadRequest, InvalidCredentials, LimitExceeded, FileNotFound, TooManyRequests } =
    GoogleDriveStatusCode;
  const [first] = errors ?? [];
  switch (code) {
    case BadRequest:
      return { reason: 'invalidSharingRequest', message: 'Not permitted to share that file' };
    case InvalidCredentials:
      return { reason: 'authError', message: 'Invalid credentials' };
    case LimitExceeded:
      return { reason: first?.reason ?? 'limitExceeded', message: first?.message ?? 'Limit exceeded' };
    case FileNotFound:
      return { reason: 'notFound', message: 'Drive file not found' };
    case TooManyRequests:
      return { reason: 'rateLimitExceeded', message: 'Rate limit exceeded' };
    default:
      return { reason: 'backendError', message: 'Backend error' };
  }
}
/**
 * Renames Drive's fields to those of the GoogleDriveFile type below. The two lists of names must
 * agree, or a value won't show up in the query.
 */
function fileOf(id: string, file: Record<string, unknown>): Record<string, unknown> {
  const fields = {
    id,
    label: file.name,
    description: file.description,
    modifiedTime: file.modifiedTime,
    mimeType: file.mimeType,
    binaryUri: file.webContentLink,
    viewerUri: file.webViewLink,
    fileSize: file.size && Number(file.size),
    thumbnailLink: file.thumbnailLink,
    fullFileExtension: file.fullFileExtension,
  };
  // Drops empty values, so a missing field is absent instead of undefined. A size of "2048"
  // becomes 2048, while "0" becomes 0 and is left out too.
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value));
}

/**
 * Expects a trimmed part with its id header on the second line. From "Content-ID: response-a%20b"
 * it takes "a%20b" and decodes it to "a b", which undoes the encoding done in fetchChunk. Null
 * means that the body has neither an error nor an id, and the caller skips such a part.
 */
function entryOf(part: string): GoogleDriveResponse | null {
  const header = part.split('\r\n')[1]!;
  const fileId = decodeURIComponent(header.split(': ')[1]!.split('response-')[1]!);
  // The JSON starts at the first brace. What comes before it are the headers of the part and of
  // the inner HTTP response.
  const body = safeParse<{ id?: string; error?: DriveError }>(part.slice(part.indexOf('{')));
  if (!body) return { reason: 'jsonParseError', message: 'Could not parse metadata', fileId };
  if (body.error) return { ...errorEntry(body.error), fileId };
  if (!body.id) return null;
  return { reason: 'success', message: 'Success', fileId, data: fileOf(fileId, body) };
}
/** Null if it can't be parsed. The second line of each part names the file that it is about. */
export function safeParseMultipartMixed(answer: string | null | undefined): GoogleDriveResponse[] | null {
  if (!answer || answer === 'null' || answer === 'undefined') return null;
  try {
    // Some clients return the answer as a quoted string.
    const isQuoted = answer.startsWith('"') && answer.endsWith('"');
    // A quoted answer has its line breaks and quotes escaped. They must be restored first, since
    // the steps below split at real line breaks.
    const text = isQuoted
      ? answer.slice(1, -1).replaceAll('\\r\\n', '\r\n').replaceAll('\\n', '\n').replaceAll('\\"', '"')
      : answer;
    // The delimiter is read from the first line of the answer, because the server picks its own
    // and doesn't reuse the boundary of the request. Splitting "--b A --b C --b--" at "--b" leaves
    // an empty piece, A, C and "--"; the filter below removes the first and the last.
    const delimiter = text.trim().split('\r\n')[0]!.trim();
    if (!delimiter.startsWith('--')) throw new Error('No parts');
    return text
      .split(delimiter)
      .map((part) => part.trim())
      .filter((part) => part.length > 1 && !part.startsWith('--'))
      .flatMap((part) => entryOf(part) ?? []);
  } catch (error) {
    // A part without the expected id header throws in entryOf and lands here, so the whole answer
    // is given up, not just that part.
    logger.warn('safeParseMultipartMixed: Failed to parse the multipart/mixed response', error);
    return null;
  }
}

/** A cache with a time limit and a maximum size. */
export class TtlCacheManagerWrapper<T> {
  private readonly entries = new Map<string, { data: T; timestamp: number }>();
  private readonly timeToLive: number;
  private readonly cap: number;
  /**
   * By default an entry lasts five minutes and the cache holds 1000 of them.
   */
  constructor({ timeToLive = 5 * MILLIS_IN_ONE_MINUTE, cap = 1000 } = {}) {
    this.timeToLive = timeToLive;
    this.cap = cap;
  }
  put(key: string, data: T): void {
    // A Map keeps a key's old position when its value is replaced. Deleting it first moves the key
    // to the end, so the first key is the one written longest ago.
    this.entries.delete(key);
    this.entries.set(key, { data, timestamp: Date.now() });
    const [oldest] = this.entries.keys();
    // One removal is enough, since a put adds at most one entry. With a cap of 1000, the 1001st
    // key pushes out the first.
    if (this.entries.size > this.cap) this.entries.delete(oldest!);
  }
  get(key: string): T | null {
    const entry = this.entries.get(key);
    if (!entry) return null;
    // Reading doesn't extend the time, so an entry in constant use still expires. Expired entries
    // are removed when they are read, or when the cap pushes them out.
    if (Date.now() - entry.timestamp <= this.timeToLive) return entry.data;
    this.entries.delete(key);
    return null;
  }
}
type DriveCache = TtlCacheManagerWrapper<GoogleDriveResponse>;

async function fetchChunk(
  trc: Trace,
  http: HttpClient,
  accessToken: string,
  ids: readonly string[],
): Promise<GoogleDriveResponse[]> {
  // A fresh boundary for each request keeps it from occurring in the parts.
  const boundary = `batch_${uuid()}`;
  const parts = ids.map((id) => {
    // The ids come from links in notes. They must not add lines to the request.
    const safeID = strictEncodeURI(id);
    // The two empty strings at the end produce the blank line that closes the inner request, and
    // put the next boundary on a line of its own.
    return [
      'Content-Type: application/http',
      `Content-Id: ${safeID}`,
      '',
      `GET /drive/v3/files/${safeID}?${FIELDS}`,
      '',
      '',
    ].join('\r\n');
  });
  try {
    const { result } = await http.request(trc, {
      method: 'POST',
      url: deployment.google.apiUrl,
      path: '/batch/drive/v3',
      headers: {
        Authorization: `Bearer ${accessToken}`,
        'Content-Type': `multipart/mixed; boundary=${boundary}`,
      },
      body: `--${boundary}\r\n${parts.join(`--${boundary}\r\n`)}--${boundary}--`,
    });
    return safeParseMultipartMixed(result) ?? [];
  } catch (error) {
    logger.warn('Google Drive did not answer', error);
    return [];
  }
}
/**
 * Returns the cached entries first and the fetched ones after them, so the order can differ from
 * that of `ids`. Callers must match by `fileId`. Ids from a failed batch are missing from the
 * result and aren't cached, so the next call asks for them again.
 */
export async function getFiles(
  trc: Trace,
  http: HttpClient,
  accessToken: string,
  ids: readonly string[],
  cache: DriveCache,
): Promise<GoogleDriveResponse[]> {
  const hits: GoogleDriveResponse[] = [];
  const misses: string[] = [];
  for (const id of ids) {
    const known = cache.get(id);
    if (known) hits.push(known);
    else misses.push(id);
  }
  // 250 misses make batches of 100, 100 and 50, which are sent at the same time. Without misses,
  // no request is made.
  const chunks: string[][] = [];
  for (let at = 0; at < misses.length; at += FILES_PER_REQUEST)
    chunks.push(misses.slice(at, at + FILES_PER_REQUEST));
  const fetched = (
    await Promise.all(chunks.map((chunk) => fetchChunk(trc, http, accessToken, chunk)))
  ).flat();
  for (const entry of fetched) cache.put(entry.fileId, entry);
  return [...hits, ...fetched];
}

const GoogleDriveFile = schemaToGraphQLType(
  {
    id: 'string?',
    label: 'string?',
    description: 'string?',
    modifiedTime: 'string?',
    mimeType: 'string?',
    binaryUri: 'string?',
    viewerUri: 'string?',
    fileSize: 'number?',
    thumbnailLink: 'string?',
    fullFileExtension: 'string?',
  },
  'GoogleDriveFile',
);
const text = { type: schemaToGraphQLType('string') };
const GoogleDriveResponseType = new GraphQLObjectType({
  name: 'GoogleDriveResponse',
  fields: { reason: text, message: text, fileId: text, data: { type: GoogleDriveFile } },
});
const GoogleDriveResponses = new GraphQLNonNull(new GraphQLList(GoogleDriveResponseType));
export const getGoogleDriveFiles = (http: HttpClient | null, currentCache: () => DriveCache): ResolverEntry =>
  operation(GoogleDriveResponses, { resourceIds: 'string[]' }, async ({ resourceIds }, context) => {
    validateDB(context, 'Must be authenticated to retrieve Google Drive File data.');
    if (!http)
      throw new InternalError('Unable to make Google Drive API requests without an HttpTransport instance.');
    if (!resourceIds)
      throw new MissingParameterError('Cannot retrieve Google Drive File data if there are no resourceIds.');
    // The cache must be taken before the first await. If the account changes while the credential
    // or the files are on their way, the results still go into the cache of the account that
    // asked.
    const cache = currentCache();
    const { accessToken } = await fetchGoogleCredential(context, 'drive');
    return getFiles(context.trc, http, accessToken, resourceIds, cache);
  });
