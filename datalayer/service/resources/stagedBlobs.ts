/**
 * Keeps files on the device until the things they belong to exist on the service. Each staged file has a record, which
 * survives a restart and is deleted once the file has arrived.
 */
import {
  InternalError,
  InvalidOperationError,
  MissingParameterError,
  NotFoundError,
  RetryError,
  ServiceError,
  toError,
} from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { isRecord } from '../../../core/immutable';
import { createLogger } from '../../../core/logger';
import { MILLIS_IN_ONE_MINUTE } from '../../../core/time';
import type { Trace } from '../../../core/trace';
import type { AuthData } from '../../contracts/auth';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type {
  KeyValueStorage,
  NodeRecord,
  SyncContextMetadata,
  SyncStateReader,
} from '../../contracts/graph';
import type { GraphDatabase } from '../../contracts/plugins';
import { dataOf } from '../../model/blobs';
import { decodeAuthData, getAuthFromSyncContext } from '../auth/authData';
import { wrapThriftCall } from '../calls/wrapThriftCall';
import type { HalcyonResourceManager, ResourceRef } from './resourceManager';

const logger = createLogger('vellora:stagedBlobs');
const TABLE = 'StagedBlobs';
/**
 * Counted from the allocation of the id, not from the first try to upload.
 */
const STAGING_TIMEOUT_MS = 10 * MILLIS_IN_ONE_MINUTE;
const STAGING_RETRY_MS = 500;

/**
 * A record begins with no resource reference, gets one once its file has been staged, and is
 * deleted after the upload. A null reference therefore means "allocated, but no file yet". With a
 * source set, the reference may also name a file that still has to be copied.
 */
export interface StagedBlob {
  id: string;
  type: string;
  timestamp: number;
  resourceRef: ResourceRef | null;
  /** The file that this one is a copy of. */
  source?: ResourceRef;
}
/**
 * A failure can come back as a rejection or as the error in the result. The caller treats both
 * alike and keeps the record.
 */
export interface FileConnector {
  uploadFileToService(
    trc: Trace,
    auth: AuthData,
    parentType: string,
    parentID: string,
    seed: string,
    data: Uint8Array,
    parentOwnerID: number,
  ): Promise<{ error?: Error }>;
}
/**
 * The content is given as bytes or as a path. Without a resource cache only bytes will do.
 */
interface FileSource {
  mimeType: string;
  fileData?: Uint8Array;
  filePath?: string;
  takeFileOwnership: boolean;
}

/**
 * Two parts may be null. Without a resource manager, bytes are kept in memory and attachments
 * can't be uploaded; without a connector, files of node fields can't be.
 */
interface StagedBlobDeps {
  graphStorage: SyncStateReader;
  blobStorage: KeyValueStorage;
  resourceManager: HalcyonResourceManager | null;
  miravaConnector: FileConnector | null;
  generateResourceUrl(metadata: SyncContextMetadata, kind: 'res', guid: string): string;
}

/**
 * Turns a stored value into a record. Anything that isn't an object counts as no record, while an
 * object without a type or with another id than its key throws, so that a file isn't sent for the
 * wrong thing.
 */
function validated(id: string, stored: unknown): StagedBlob | null {
  if (!isRecord(stored)) return null;
  // A shallow copy is enough, since the step below replaces the reference instead of changing it
  // inside the stored value.
  const record = { ...stored } as unknown as StagedBlob;
  if (!record.type || record.id !== id) throw new InternalError('Corrupt StagedBlob found');
  // Stored references may name their parent as noteID. Such a { noteID: 'n', hash, remoteUrl }
  // becomes { hash, remoteUrl, parentID: 'n' }, so the rest of the class deals with one form.
  if (isRecord(record.resourceRef) && 'noteID' in record.resourceRef) {
    const { noteID, ...rest } = record.resourceRef as unknown as ResourceRef & { noteID: string };
    record.resourceRef = { ...rest, parentID: noteID };
  }
  return record;
}

/**
 * The calls for one file go in this order: allocate an id, stage the file under it, then upload or
 * drop it. The id can be handed on before the file is staged, as an upload that comes too early
 * asks to be retried. A staged copy skips the allocation and writes its whole record at once.
 */
export class ThriftStagedBlobManager {
  private readonly deps: StagedBlobDeps;
  /** Only for hosts without a resource cache. Lost when the worker ends. */
  private readonly inMemory = new Map<string, Uint8Array>();

  constructor(deps: StagedBlobDeps) {
    this.deps = deps;
  }

  private async read(trc: Trace, id: string): Promise<StagedBlob | null> {
    return validated(id, await this.deps.blobStorage.getValue(trc, null, TABLE, id));
  }
  /**
   * For staging, a missing record is an error. The uploads use the plain read instead, because to
   * them a missing record means that the work is done.
   */
  private async mustRead(trc: Trace, id: string): Promise<StagedBlob> {
    const record = await this.read(trc, id);
    if (!record) throw new InternalError('StagedBlobID must be allocated before staging the blob data');
    return record;
  }
  private write(trc: Trace, name: string, record: StagedBlob): Promise<void> {
    return this.deps.blobStorage.transact(trc, name, (tx) => tx.setValue(trc, TABLE, record.id, record));
  }
  private metadata(trc: Trace, context: string): Promise<SyncContextMetadata | null> {
    return this.deps.graphStorage.getSyncContextMetadata(trc, null, context);
  }

  /**
   * The id of an attachment of the note with the same content, which saves the upload. An attachment that the text
   * doesn't show any more doesn't count: the service may have removed it.
   */
  async checkForExistingAttachment(
    trc: Trace,
    graph: Pick<GraphDatabase, 'getNodeWithoutGraphQLContext'>,
    note: NodeRecord,
    hash: string,
    size: number,
  ): Promise<string | null> {
    // Active attachments come first, so they win if an inactive one has the same content.
    const ids = ['attachments', 'inactiveAttachments'].flatMap((port) =>
      Object.values(note.outputs[port] ?? {}).map((edge) => edge.dstID),
    );
    // A node that can't be loaded becomes null and simply doesn't match. One failed lookup thus
    // costs at most a needless upload, not the whole check.
    const nodes = await Promise.all(
      ids.map((id) =>
        graph.getNodeWithoutGraphQLContext(trc, { id, type: CoreEntityTypes.Attachment }).catch(() => null),
      ),
    );
    // Version 0 counts even without the active flag; any other version needs the flag to be true.
    // Hash and size must both agree: the same hash with size 1 instead of 9 is no match.
    const same = nodes.find((node) => {
      const data = dataOf(node);
      const isSure = node?.version === 0 || node?.NodeFields.isActive === true;
      return isSure && data.hash === hash && data.size === size;
    });
    return same?.id ?? null;
  }

  /**
   * Writes the record before returning the id, so an upload that already knows the id waits for
   * the file instead of taking it for sent. The timestamp starts the ten minutes allowed for
   * staging.
   */
  async allocStagedBlobID(trc: Trace, type: string): Promise<string> {
    const id = uuid();
    await this.write(trc, 'allocStagedBlobID', { id, type, timestamp: Date.now(), resourceRef: null });
    return id;
  }

  /**
   * Puts the file where the upload will look for it. True means that it is in the resource cache
   * and can be shown by its address, false that it is only in memory.
   */
  private async stage(trc: Trace, id: string, ref: ResourceRef, file: FileSource): Promise<boolean> {
    const { resourceManager } = this.deps;
    const { mimeType, fileData, filePath, takeFileOwnership } = file;
    if (resourceManager) {
      // Bytes and path are passed on only if given, so the resource manager gets no keys with
      // undefined values.
      await resourceManager.stageResourceForUpload(trc, {
        ...ref,
        mimeType,
        takeFileOwnership,
        ...(fileData && { fileData }),
        ...(filePath && { filePath }),
      });
      return true;
    }
    if (!fileData)
      throw new MissingParameterError(
        'This platform only supports uploading file data, not upload by file name',
      );
    // The key is the blob id, so two staged files with the same content don't share an entry, and
    // deleting one leaves the other.
    this.inMemory.set(id, fileData);
    return false;
  }

  /**
   * Stages a file for a field of a node. The record must exist, and host and owner must be known,
   * before any file is touched.
   */
  async stageBlobForUpload(
    trc: Trace,
    id: string,
    file: FileSource & { owner?: number; parentID: string; hash: string; remoteUrl: string },
  ): Promise<void> {
    const record = await this.mustRead(trc, id);
    const metadata = await this.metadata(trc, PERSONAL_USER_CONTEXT);
    if (!metadata) throw new Error('Personal User Context not found');
    const host = metadata.authToken ? decodeAuthData(metadata.authToken).urlHost : null;
    if (!host) throw new Error('Unknown host');
    // The owner falls back to the current user only if it is missing. An owner of 0 isn't
    // replaced, and is then refused here.
    if (!(file.owner ?? metadata.userID)) throw new Error('Unknown entity owner');
    const { parentID, hash, remoteUrl } = file;
    // The resource manager completes the address with the host. Without one, the address is stored
    // as given, for example "/v1/f/x".
    const whole = this.deps.resourceManager?.constructFileRemoteURL(host, remoteUrl) ?? remoteUrl;
    const resourceRef = { parentID, hash, remoteUrl: whole };
    // The file is stored before the record says so. If this step fails, the reference stays null,
    // and an upload keeps waiting instead of looking for a file that isn't there.
    await this.stage(trc, id, resourceRef, file);
    await this.write(trc, 'stageBlobForUpload', { ...record, resourceRef });
  }

  /** Returns the address at which the file is already visible, or null if it is only in memory. */
  async stageBlobForUploadAttachment(
    trc: Trace,
    id: string,
    file: FileSource & {
      syncContext: string;
      noteID: string;
      attachmentID: string;
      hash: string;
      source?: ResourceRef;
    },
  ): Promise<string | null> {
    const record = await this.mustRead(trc, id);
    const { syncContext, noteID, attachmentID, hash, source } = file;
    // The personal context must exist even when the note belongs to another one. If both are the
    // same, the second lookup is saved.
    const personal = await this.metadata(trc, PERSONAL_USER_CONTEXT);
    if (!personal) throw new NotFoundError(PERSONAL_USER_CONTEXT, 'Missing personal syncContext metadata');
    const metadata = syncContext === PERSONAL_USER_CONTEXT ? personal : await this.metadata(trc, syncContext);
    if (!metadata) throw new NotFoundError(syncContext, 'Missing syncContext metadata for note');
    // The address is derived from the attachment's id before the service has that attachment, so
    // it can be shown at once and identifies the cached file from now on.
    const remoteUrl = this.deps.generateResourceUrl(metadata, 'res', attachmentID);
    const resourceRef = { parentID: noteID, hash, remoteUrl };
    let isStaged: boolean;
    // A source takes precedence over bytes or a path, which are ignored in that case.
    if (source) isStaged = await this.copySource(trc, source, resourceRef);
    else isStaged = await this.stage(trc, id, resourceRef, file);
    // Written even if the copy failed. The stored source is what lets the upload make the copy
    // later, and the spread keeps the original timestamp.
    await this.write(trc, 'stageBlobForUpload', { ...record, resourceRef, ...(source && { source }) });
    return isStaged ? remoteUrl : null;
  }
  /** Returns false if the file can't be copied yet. The copy is then made just before the upload. */
  private async copySource(trc: Trace, source: ResourceRef, target: ResourceRef): Promise<boolean> {
    const { resourceManager } = this.deps;
    if (!resourceManager) return false;
    // The fetch must come first, because the copy takes the source from what the device holds. No
    // failure leaves this method: being offline is logged quietly, anything else as an error, and
    // both return false.
    try {
      await resourceManager.fetchResource(trc, source, false);
      await resourceManager.copyResource(trc, source, target);
      return true;
    } catch (error) {
      const text = 'Unable to fetch/copy source resource for noteCopy';
      if (error instanceof RetryError) logger.debug(`${text}, this is expected while offline`, error);
      else logger.error(text, toError(error));
      return false;
    }
  }

  /**
   * Removes the record and any bytes in memory, but not a cached file. The bytes go last, so a
   * failed transaction leaves record and data together.
   */
  async deleteStagedBlob(trc: Trace, id: string): Promise<void> {
    await this.deps.blobStorage.transact(trc, 'deleteStagedBlob', (tx) => tx.removeValue(trc, TABLE, id));
    this.inMemory.delete(id);
  }

  /**
   * The lookup comes first so that an unknown context fails with an error that names it.
   */
  async getSourceAuth(trc: Trace, { syncContext }: { syncContext: string }): Promise<AuthData> {
    if (!(await this.metadata(trc, syncContext)))
      throw new NotFoundError(syncContext, 'SyncContextMetadata not found');
    return getAuthFromSyncContext(trc, this.deps.graphStorage, syncContext);
  }

  /**
   * Gives the reference, or decides how to go on without it. A record of nine minutes ago leads to
   * a retry in 500 milliseconds, one of eleven minutes ago to a final error. Once a reference
   * exists, age no longer matters.
   */
  private staged({ resourceRef, timestamp }: StagedBlob): ResourceRef {
    if (resourceRef) return resourceRef;
    if (Date.now() - timestamp > STAGING_TIMEOUT_MS) throw new InvalidOperationError('File never got staged');
    throw new RetryError('Attachment data is not staged yet', STAGING_RETRY_MS);
  }
  /** Call it if a staged file is no longer to be sent. */
  async dropStagedBlob(trc: Trace, id: string): Promise<void> {
    // An id without a record, or one whose file was never staged, is left as it is.
    const record = await this.read(trc, id);
    if (record?.resourceRef) await this.finish(trc, id, record.resourceRef);
  }
  /**
   * Deletes the record before telling the cache. If the second step fails, the file isn't sent
   * again, because uploads take a missing record as done.
   */
  private async finish(trc: Trace, id: string, ref: ResourceRef): Promise<void> {
    await this.deleteStagedBlob(trc, id);
    await this.deps.resourceManager?.resourceUploadDone(trc, ref, false);
  }

  /** Sends a file that belongs to a field of a node. */
  async uploadStagedFile(
    trc: Trace,
    id: string,
    { auth, seed, remoteFields }: { auth: AuthData; seed: string; remoteFields: Record<string, unknown> },
  ): Promise<void> {
    const { parentType, parentID, parentOwnerID } = remoteFields as {
      parentType?: string;
      parentID?: string;
      parentOwnerID: number;
    };
    if (!parentType || !parentID) throw new InternalError('Invalid remote fields');
    const { miravaConnector, resourceManager } = this.deps;
    if (!miravaConnector) throw new InternalError('Mirava connector not set up');
    const record = await this.read(trc, id);
    // No record means that an earlier call has finished, so a repeated call succeeds without
    // sending anything.
    if (!record) return;
    const ref = this.staged(record);
    // Memory is asked first, as it holds the bytes on hosts without a cache. After a restart the
    // record is still there but the memory is empty, and with no cache to turn to the upload ends
    // in the error below.
    const data = this.inMemory.get(id) ?? (await resourceManager?.getResourceContent(trc, ref));
    if (!data) throw new InvalidOperationError('File never got staged');
    const { error } = await miravaConnector.uploadFileToService(
      trc,
      auth,
      parentType,
      parentID,
      seed,
      data,
      parentOwnerID,
    );
    // Thrown before the record is deleted, so the file can be sent by a later call.
    if (error) throw error;
    await this.finish(trc, id, ref);
  }

  /** Sends a staged file as the file of an attachment. */
  async uploadStagedBlob(
    trc: Trace,
    id: string,
    given: {
      auth: AuthData;
      syncContext: string;
      serviceGuidSeed: string;
      remoteFields: Record<string, unknown>;
    },
  ): Promise<void> {
    const record = await this.read(trc, id);
    if (!record) return;
    const ref = this.staged(record);
    const { resourceManager } = this.deps;
    if (!resourceManager) throw new InternalError('No resource manager to upload with');
    // Makes the copy that staging couldn't make. The check avoids fetching again when the target
    // is already here. An error passes to the caller and leaves the record, so being offline only
    // delays the upload.
    if (record.source && !(await resourceManager.hasResource(trc, ref))) {
      await resourceManager.fetchResource(trc, record.source, false);
      await resourceManager.copyResource(trc, record.source, ref);
    }
    const { auth, serviceGuidSeed: seed } = given;
    const fields = given.remoteFields as {
      filename: string;
      mimeType: string;
      hash: string;
      size: number;
      /** The note that gets the file, if the original one has been deleted. */
      noteID?: string;
      applicationData?: Record<string, string> | null;
      sourceURL?: string | null;
    };
    // The note named in the fields wins over the one the file was staged for. The reference itself
    // is unchanged, since the cached file is still found under the old parent.
    await this.send(trc, ref, auth, { ...fields, noteID: fields.noteID ?? ref.parentID, seed });
    // Reached also when the service had the file already, because sending treats that conflict as
    // success.
    await this.finish(trc, id, ref);
  }

  /**
   * Uploads a cached file and sorts its errors into final ones, ones to retry, and the one that
   * means success. It touches no record, so it serves staged files and direct copies alike.
   */
  private async send(
    trc: Trace,
    ref: ResourceRef,
    auth: AuthData,
    fields: {
      filename: string;
      mimeType: string;
      hash: string;
      size: number;
      noteID: string;
      seed: string;
      applicationData?: Record<string, string> | null;
      sourceURL?: string | null;
    },
  ): Promise<void> {
    const request = {
      utilityUrl: auth.urls.utilityUrl,
      mime: fields.mimeType,
      size: fields.size,
      hash: fields.hash,
      fileName: fields.filename,
      applicationDataFullMap: fields.applicationData ?? {},
      noteID: fields.noteID,
      seed: fields.seed,
      ...(fields.sourceURL && { sourceURL: fields.sourceURL }),
    };
    // The upload isn't a method of a Thrift client. This object only names the argument for the
    // wrapper, and the callback takes the token from the wrapper's argument list rather than from
    // the auth data.
    const client = { argumentNames: () => ['authToken'] };
    try {
      await wrapThriftCall(
        trc,
        auth.token,
        'uploadResource',
        client,
        (_client, [authToken]) =>
          this.deps.resourceManager!.uploadResource(trc, ref, { ...request, authToken: String(authToken) }),
        auth.token,
      );
    } catch (error) {
      // The system's error for a missing file has the name of ours for a missing note, which would be made anew.
      if (toError(error).name === 'NotFoundError' && !(error instanceof NotFoundError))
        throw new InvalidOperationError('The file is no longer on the device');
      // The service answered a moment ago, so it is the file that is too much for this network.
      if (error instanceof RetryError) {
        // A broken connection gets a timeout of 0, while other retry errors keep theirs. Both
        // leave with the reason SERVICE_FAILED.
        const isBrokenOff = error.reason === 'NO_CONNECTION';
        throw new RetryError(error.message, isBrokenOff ? 0 : error.timeout, 'SERVICE_FAILED');
      }
      // Returning normally here lets the callers clean up as after a fresh upload. Any other error
      // is passed on unchanged.
      if (!isThereAlready(error)) throw error;
    }
  }

  /** Copies a file from one note to another. It is fetched only if this device doesn't have it. */
  async copyFile(
    trc: Trace,
    {
      auth,
      seed,
      source,
      target,
      fields,
    }: {
      auth: AuthData;
      seed: string;
      source: ResourceRef;
      target: ResourceRef;
      fields: { filename: string; mimeType: string; hash: string; size: number; sourceURL?: string | null };
    },
  ): Promise<void> {
    const { resourceManager } = this.deps;
    if (!resourceManager) throw new InternalError('No resource manager to upload with');
    // The order matters: fetch the source, store it under the target, then send the target. There
    // is no record of this copy, so after a failure it is up to the caller to try again.
    await resourceManager.fetchResource(trc, source, false);
    await resourceManager.copyResource(trc, source, target);
    await this.send(trc, target, auth, { ...fields, noteID: target.parentID, seed });
    await resourceManager.resourceUploadDone(trc, target, false);
  }
  /** Stages such a copy, to be sent another time. */
  stageCopy(trc: Trace, id: string, source: ResourceRef, resourceRef: ResourceRef): Promise<void> {
    // The reference is set from the start though nothing has been copied yet, so the staging time
    // limit doesn't apply. The upload notices the missing file and uses the source to make it.
    const record = { id, type: 'Attachment', timestamp: Date.now(), resourceRef, source };
    return this.write(trc, 'stageCopy', record);
  }
}

/** An earlier try has arrived, and only its answer got lost. */
const isThereAlready = (error: unknown): boolean =>
  error instanceof ServiceError && error.errorType === 'DATA_CONFLICT' && error.errorKey === 'Resource.guid';
