import { causeOf, ServiceError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { type ResourceCacheEvent, ResourceCacheEventNotification } from '../../../host/types';
import type { CommonEditorResource } from '../../../pages/editor/protocol';
import { mimeClassification, ResourceClassification } from '../../../qdml';
import { host } from '../../base/host';
import { connector } from '../../data/client';
import { HANDWRITING_KEY, SCAN_KEY } from '../../data/documents';
import { LimitErrorTypes, recordLimitErrorEvents } from '../../data/events';
import { prettyLiarBytes, sanitizedFilePath } from '../../data/files';
import { textsOf } from '../../i18n';
import { noteWaitingFilesQuery } from '../documents';
import { limitOf } from '../session/limitOf';
import { copyPicked } from './copies';
import {
  type AttachmentRecord,
  noteEditorAllAttachmentsQuery,
  noteEditorSingleAttachmentQuery,
} from './documents';
import { extensionOfMime, OTHER_MIME, validateMime } from './mimeTypes';
import { decodeRecognition } from './recognition';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

/** The note can't be left while it takes files in, so none of them may take for ever. */
const UPLOAD_LIMIT_MS = 120_000;

/** One file to be taken into the note. */
export interface ResourceUploadInfo {
  /** Of a file, or the address of one that was picked. */
  path: string;
  mime: string;
  filename: string;
  /** By it the page finds the place that it keeps for the file. */
  reference?: string;
  isInk?: boolean;
  isScan?: boolean;
  width?: number;
  height?: number;
  hash?: string;
  /** The file isn't deleted once it is taken in: the next start needs it if the app ends before the note shows it. */
  isRemembered?: boolean;
}
const INK_DATA = { [HANDWRITING_KEY]: JSON.stringify({ version: 1 }) };
const SCAN_DATA = { [SCAN_KEY]: JSON.stringify({ version: 1 }) };
/** What stays with the file, so that every device knows what it is. */
export const kindData = ({ isInk, isScan }: ResourceUploadInfo) =>
  (isInk || isScan) && { applicationData: isInk ? INK_DATA : SCAN_DATA };
interface UploadResult {
  /** One for each file, in their order; one that wasn't taken in is in the state "error". */
  resources: CommonEditorResource[];
  resourceIDs: string[];
  refused: ResourceUploadInfo[];
  /** The note or the account has no room for one of them. */
  hasReachedLimit: boolean;
}
/** What has become of a download; the page finds the attachment by its hash. */
export type DownloadUpdate = { hash: string } & Pick<CommonEditorResource, 'state' | 'progress'>;

interface Download {
  hash: string;
  waiters: { resolve(): void; reject(error: Error): void }[];
}
interface Options {
  /** Of a new note it may still be on its way. */
  noteID: string | Promise<string>;
  /** Without it nothing can be downloaded. End it with `removeEmitterListener`. */
  listenToCache: boolean;
  reportsLimitErrors?: boolean;
}

function clipName(mime: string): string {
  const kind = mimeClassification(mime);
  if (kind === ResourceClassification.Image) return text('noteEditorImageClip');
  return text(kind === ResourceClassification.Audio ? 'noteEditorAudioClip' : 'noteEditorFileClip');
}

/** What is known of an attachment without asking for its file. */
export function describe({ mime, filename, width, height, applicationDataKeys, data }: AttachmentRecord) {
  return {
    ...(data.url && { url: data.url }),
    mime,
    hash: data.hash,
    isInk: applicationDataKeys.includes(HANDWRITING_KEY),
    filename: filename || clipName(mime),
    width,
    height,
    filesize: data.size,
  };
}

/**
 * What was taken in since the app began, by its id. Once the service has a file, its attachment is away until the next
 * synchronization, and for good when the note had the same file before.
 */
const takenIn = new Map<string, CommonEditorResource>();
/** Those of them that the text shows. */
export const takenInto = (text: string): CommonEditorResource[] =>
  [...takenIn.values()].filter(({ hash }) => hash && text.includes(hash));

/** For a note that got them without an editor. */
export async function registerTaken(noteID: string, ids: readonly string[]): Promise<void> {
  const manager = new NoteEditorResourceManager({ noteID, listenToCache: false });
  for (const id of ids) {
    const found = await manager.ceResource(id, true);
    if (found) takenIn.set(id, found);
  }
}

/** After a new start, those that still wait for room are only known to the data layer. */
export async function findWaiting(noteID: string): Promise<void> {
  for (const { id, size: filesize, ...file } of (await noteWaitingFilesQuery.execute({ id: noteID })) ?? [])
    if (!takenIn.has(id)) takenIn.set(id, { ...file, filesize });
}

/** The attachments of one note: what is known of them, their files, and new ones. */
export class NoteEditorResourceManager {
  readonly noteID: Promise<string>;
  /** Hears how each download goes that was asked for here. */
  downloadProgressUpdateHandler: ((update: DownloadUpdate) => void) | undefined;
  private readonly reportsLimitErrors: boolean;
  private readonly downloads = new Map<string, Download>();
  private stopListening: (() => void) | undefined;

  constructor({ noteID, listenToCache, reportsLimitErrors = false }: Options) {
    this.noteID = Promise.resolve(noteID);
    this.reportsLimitErrors = reportsLimitErrors;
    if (listenToCache)
      this.stopListening = host().events.on(ResourceCacheEventNotification, (event: ResourceCacheEvent) =>
        this.handleResourceCacheEvent(event),
      );
  }
  /** Rejects all downloads that are still waited for. */
  removeEmitterListener(): void {
    this.stopListening?.();
    this.stopListening = undefined;
    const waiters = [...this.downloads.values()].flatMap((download) => download.waiters);
    this.downloads.clear();
    for (const { reject } of waiters) reject(new Error('Download error'));
  }

  // What is known of them

  async commonEditorResource(
    attachment: AttachmentRecord,
    withDimensions = false,
    withRecognition = false,
  ): Promise<CommonEditorResource> {
    const { resourceCache, os } = host();
    const { width, height, ...resource } = describe(attachment);
    const { url, filename } = resource;
    const { content } = attachment.recognition ?? {};
    const recognition = withRecognition && content ? decodeRecognition(content) : undefined;
    const isLoaded = url !== undefined && (await resourceCache.isItemCachedForURL(url));
    const isLoading = !isLoaded && url !== undefined && (await resourceCache.isDownloadingURL(url));
    return {
      ...resource,
      // Some devices name a picked file by its address.
      ...(os === 'android' &&
        url &&
        filename.startsWith('content://') && { filename: await resourceCache.getNameFromUri(url) }),
      ...(withDimensions && { width, height }),
      ...(recognition && { recognition }),
      state: isLoaded ? 'loaded' : isLoading ? 'loading' : 'unloaded',
    };
  }
  async ceResources(
    attachments: readonly AttachmentRecord[],
    withRecognition: boolean,
  ): Promise<CommonEditorResource[]> {
    const resources: CommonEditorResource[] = [];
    for (const attachment of attachments)
      resources.push(await this.commonEditorResource(attachment, false, withRecognition));
    return resources;
  }
  async ceResource(id: string, withDimensions = false): Promise<CommonEditorResource | null> {
    const attachment = await noteEditorSingleAttachmentQuery.execute({ id }).catch(() => null);
    const known = takenIn.get(id);
    if (attachment) {
      // The size of a new picture comes from the service, later.
      const { width = 0, height = 0 } = attachment.width ? attachment : (known ?? {});
      return this.commonEditorResource({ ...attachment, width, height }, withDimensions);
    }
    if (known) return known;
    logger.error('Could not retrieve attachment: ', id);
    return null;
  }
  async ceResourceForURL(url: string): Promise<CommonEditorResource | null> {
    const id = await this.resourceIdForURL(url);
    return id ? this.ceResource(id) : null;
  }
  async resourceIdForURL(url: string): Promise<string | null> {
    const noteID = await this.noteID;
    const attachments = await noteEditorAllAttachmentsQuery.execute({ id: noteID }).catch(() => null);
    if (!attachments) logger.error('Could not retrieve attachments for note');
    const listed = attachments?.find(({ data }) => data.url === url);
    return listed?.id ?? [...takenIn].find(([, known]) => known.url === url)?.[0] ?? null;
  }

  // Their files

  async isResourceDownloaded({ url }: CommonEditorResource): Promise<boolean> {
    return url !== undefined && host().resourceCache.isItemCachedForURL(url);
  }
  async downloadResource({ url, hash }: CommonEditorResource): Promise<void> {
    const mustHear = () => {
      if (!this.stopListening) throw new Error('Manager not setup for downloadResource');
    };
    mustHear();
    if (!url) throw new Error('Invalid download url');
    const { resourceCache } = host();
    if (await resourceCache.isItemCachedForURL(url)) return;
    mustHear();
    if (!hash) throw new Error('No URL or no hash to download resource');
    const download = this.downloads.get(url) ?? { hash, waiters: [] };
    // Before anything else is asked: the download may end at any moment.
    const ended = new Promise<void>((resolve, reject) => void download.waiters.push({ resolve, reject }));
    if (!this.downloads.has(url)) {
      this.downloads.set(url, download);
      void resourceCache.isDownloadingURL(url).then((isOnItsWay) => {
        if (!isOnItsWay) resourceCache.downloadAndCacheURL(url);
      });
    }
    await ended;
  }
  async downloadAllResources(resources: readonly CommonEditorResource[]): Promise<void> {
    await Promise.all(resources.map((resource) => this.downloadResource(resource)));
  }
  private handleResourceCacheEvent({ type, url, downloaded, total }: ResourceCacheEvent): void {
    const download = this.downloads.get(url);
    if (!download) return;
    const update: DownloadUpdate = { hash: download.hash };
    if (type === 'downloading') {
      update.state = 'loading';
      if (downloaded !== undefined && total) update.progress = downloaded / total;
    } else if (type === 'finished-downloading' || type === 'download-error') {
      const isThere = type === 'finished-downloading';
      this.downloads.delete(url);
      update.state = isThere ? 'loaded' : 'error';
      for (const { resolve, reject } of download.waiters)
        if (isThere) resolve();
        else reject(new Error('Download error'));
    }
    this.downloadProgressUpdateHandler?.(update);
  }
  backingFileForResource({ url = '' }: CommonEditorResource): Promise<string> {
    return host().resourceCache.resolvedPathForURL(url);
  }
  saveResourceToLocalStorage({ url = '', mime = OTHER_MIME, filename }: CommonEditorResource) {
    const name = filename || `Attachment.${extensionOfMime(mime)}`;
    return host().resourceCache.saveResourceToLocalStorage(url, name, mime);
  }

  // New ones

  /** One after the other. What can't be taken in keeps none of the others away. */
  async uploadResources(files: readonly ResourceUploadInfo[], noteTitle: string): Promise<UploadResult> {
    const noteID = await this.noteID;
    const place = `[${noteID}]:`;
    const result: UploadResult = { resources: [], resourceIDs: [], refused: [], hasReachedLimit: false };
    for (const file of files) {
      const { mime, filename, reference, isInk } = file;
      if (!filename) logger.warn('Detected illegal filename:', place, noteTitle, '->', filename);
      if (!validateMime(mime)) logger.warn('Detected illegal mime:', place, noteTitle, '->', mime);
      const failed: CommonEditorResource = { state: 'error', mime, filename, reference, isInk };
      try {
        const id = await withinLimit(this.upload(noteID, file));
        const found = await this.ceResource(id, true);
        if (!found) throw new Error('The attachment is gone');
        const { width = found.width, height = found.height } = file;
        const made = { ...found, width, height };
        takenIn.set(id, made);
        const { hash, filesize, filename: name } = made;
        const size = filesize ? prettyLiarBytes(filesize) : 'unknown size:';
        logger.info('Added attachment:', `{${id}}`, `(${hash}):`, made.mime, size, name, place, noteTitle);
        result.resources.push({ ...made, reference, isInk });
        result.resourceIDs.push(id);
      } catch (error) {
        const failure = toError(error);
        logger.error('Could not upload resource:', mime, filename, place, noteTitle, '->', failure);
        const cause = causeOf(failure);
        if (!result.hasReachedLimit && cause instanceof ServiceError && cause.errorType === 'LIMIT_REACHED')
          result.hasReachedLimit = this.handleResourceLimitErrors(cause.errorKey);
        result.resources.push(failed);
        result.refused.push(file);
      }
    }
    return result;
  }
  private async upload(noteID: string, info: ResourceUploadInfo): Promise<string> {
    const { path, mime, filename, isInk, isRemembered } = info;
    const { os, files, resourceCache } = host();
    let file = os === 'ios' ? sanitizedFilePath(path) : path.replace('file://', '');
    if (file.startsWith('content://')) file = await copyPicked(file);
    // Of another note: fetched if it isn't here yet.
    if (file.startsWith('qd-cache://')) {
      await resourceCache.getBlob(file);
      file = await resourceCache.resolvedPathForURL(file);
    }
    const answer = await connector.uploadFile({
      path: file,
      mime,
      filename,
      parentID: noteID,
      parentType: 'Note',
      ...kindData(info),
    });
    const { uploadedNodeID, uploadedURL: url, uploadedHash: hash, uploadedSize: filesize } = answer;
    // If the service still had the same file, this attachment may be gone before the page asks for it.
    if (url) takenIn.set(uploadedNodeID, { url, hash, mime, filename, filesize, isInk, state: 'loaded' });
    // The data layer has a copy of its own.
    if (!isRemembered && file.startsWith(`${files.cacheDir}/`)) await files.unlink(file).catch(() => {});
    return uploadedNodeID;
  }
  /** True when the limit was recorded. */
  handleResourceLimitErrors(errorKey: string): boolean {
    return this.reportsLimitErrors && recordLimit(errorKey);
  }
}

/** True when the limit is one that is known. */
export function recordLimit(errorKey: string): boolean {
  const limit = limitOf(errorKey);
  if (limit === 'resourceSizeMax' || limit === 'noteSizeMax')
    recordLimitErrorEvents(LimitErrorTypes.noteSize);
  else if (limit === 'userUploadedLimit') recordLimitErrorEvents(LimitErrorTypes.quota);
  else {
    if (limit) logger.warn('Unknown limit type error:', limit);
    return false;
  }
  return true;
}

export async function withinLimit<T>(work: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('The file takes too long')), UPLOAD_LIMIT_MS);
  });
  try {
    return await Promise.race([work, limit]);
  } finally {
    clearTimeout(timer);
  }
}
