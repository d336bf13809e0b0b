/** The data layer for the bridge: documents, subscriptions and uploads of the current account. */
import { InvalidOperationError, MissingParameterError, NotFoundError } from '../../core/errors';
import { uuid } from '../../core/ids';
import { Priority } from '../../core/priority';
import { createTraceContext } from '../../core/trace';
import type { WorkerHost } from '../../host/types';
import type { Answer } from '../../protocol/bridge';
import type { GraphDatabase, ResolverContext } from '../contracts/plugins';
import type { Dependencies } from '../engine/graph/dependencies';
import { LiveQueries, LiveQuery, type Requests } from '../engine/surface/requests';
import type { RequestContext } from '../engine/surface/schema';
import type { Engine, UploadFileParams } from './bridge';
import type { Contributions } from './contributions';

/**
 * What the engine is given from outside. `database` is a function because the account can change,
 * so it is asked anew for each use, and gives null while nobody is signed in.
 */
interface EngineDeps {
  host: WorkerHost;
  dependencies: Dependencies;
  requests(makeContext: ConstructorParameters<typeof Requests>[1]): Requests;
  /** The parts of a resolver's context that don't depend on the request. */
  resolverContext: Omit<ResolverContext, 'trc' | 'watcher' | 'db' | 'querySelectionFields'>;
  database(): (GraphDatabase & { storage: RequestContext['store'] }) | null;
  clearAuth(): Promise<void>;
  uploadDef: Contributions['uploadDef'];
  /** Called for each query that runs for the UI, so that background work pauses. */
  onQuery(): void;
}

/**
 * An upload that arrives in parts. It is kept from `startUpload` until it is finished or
 * cancelled.
 */
interface Upload {
  params: UploadFileParams;
  path: string;
  chunks: number;
}

/**
 * Answers the bridge in two ways. Queries go through `requests`, and stay in `live` if the UI
 * wants updates. Files go into a temporary file part by part and then take the same way as a file
 * that is already on the disk.
 */
export class DataEngine implements Engine {
  private readonly deps: EngineDeps;
  private readonly requests: Requests;
  /** Waits a turn, so that changes are answered before lists are read again. */
  private readonly live = new LiveQueries((run) => setTimeout(run, 0));
  private readonly uploads = new Map<string, Upload>();

  constructor(deps: EngineDeps) {
    this.deps = deps;
    this.requests = deps.requests(({ watcher, selection, markStale, addMissing }) => {
      // Looked up once for each request, so that `db` and `store` belong to the same account even
      // if the account changes while the request runs.
      const db = deps.database();
      return {
        ...deps.resolverContext,
        trc: createTraceContext('request'),
        watcher,
        db,
        store: db?.storage ?? null,
        querySelectionFields: selection,
        markStale,
        addMissing,
        unpaged: new Map(),
      };
    });
  }

  async getData(
    query: string,
    vars: Record<string, unknown> | undefined,
    options?: Parameters<Engine['getData']>[2],
  ): Promise<Answer> {
    this.deps.onQuery();
    // Without options there is one answer, with no watcher and no later updates.
    if (!options) return this.requests.run(query, vars, null);
    const live = new LiveQuery(
      options.watcherGuid,
      options.priority === Priority.LOW ? Priority.LOW : Priority.HIGH,
      this.live,
      () => this.deps.dependencies,
      (watcher) => this.requests.run(query, vars, watcher),
      options.onUpdate,
    );
    // Registered before the first answer is awaited, so that the subscription can already be
    // paused or ended while its first run is going on.
    this.live.add(live);
    return live.first();
  }
  async setSubscriptionActive(watcherGuid: string, active: boolean): Promise<void> {
    this.live.setActive(watcherGuid, active);
  }
  async pauseSubscriptions(isPaused: boolean): Promise<void> {
    this.live.pause(isPaused);
  }
  async unSubscribe(watcherGuid: string): Promise<void> {
    this.live.end(watcherGuid);
  }
  /** Call it when the current account has changed, so that every answer may be different. */
  refreshAll(): void {
    this.live.invalidateAll();
  }
  async clearGraph(clearAuth: boolean): Promise<void> {
    // Without a database there is nothing to clear, but the sign-in is still removed if that was
    // asked for. If clearing fails, the sign-in stays, because the error ends the method first.
    await this.deps.database()?.clear(createTraceContext('clearGraph'), false);
    if (clearAuth) await this.deps.clearAuth();
  }

  // ------------------------------------------------------------------------------------------ uploads

  async startUpload(params: UploadFileParams): Promise<{ context: string }> {
    const context = uuid();
    const path = `${this.deps.host.files.cacheDir}/upload-${context}`;
    // Creates the file empty, so that there is one to append to, and one to read and delete even
    // if no part ever comes.
    await this.deps.host.files.write(path, new Uint8Array());
    this.uploads.set(context, { params, path, chunks: 0 });
    return { context };
  }
  /**
   * Gives the upload of a context. It throws for one that was never started, and for one that is
   * already finished or cancelled.
   */
  private upload(context: string): Upload {
    const upload = this.uploads.get(context);
    if (!upload) throw new NotFoundError(context, 'Unknown upload');
    return upload;
  }
  /** `chunk` is a part of the file as Base64. */
  async uploadChunk(chunk: string, context: string): Promise<void> {
    const upload = this.upload(context);
    // `atob` gives a string with one character for each byte, so the character codes are the
    // bytes: `AQI=` becomes 1 and 2. Each part is decoded by itself and has to be complete Base64.
    const bytes = Uint8Array.from(atob(chunk), (c) => c.charCodeAt(0));
    // Parts are appended as they come and carry no position, so the caller has to send them in the
    // order of the file, one after the other.
    await this.deps.host.files.appendBytes(upload.path, bytes);
    upload.chunks++;
  }
  async finishUpload(context: string): Promise<{ uploadedNodeID: string }> {
    const { params, path } = this.upload(context);
    try {
      // The temporary path replaces the one in the parameters. The await matters: without it, the
      // file would be deleted while the upload is still reading it.
      return await this.uploadFile({ ...params, path });
    } finally {
      // Runs after a failure too, so a failed upload can't be finished a second time and has to
      // start again with a new context.
      await this.cancelUpload(context);
    }
  }
  async cancelUpload(context: string): Promise<void> {
    const { path } = this.upload(context);
    // Forgotten before the file is deleted, so that no further part is accepted, even if the
    // deletion fails.
    this.uploads.delete(context);
    await this.deps.host.files.unlink(path);
  }

  async uploadFile(params: UploadFileParams): Promise<{ uploadedNodeID: string }> {
    const db = this.deps.database();
    if (!db) throw new InvalidOperationError('Nobody is signed in');
    const { path, mime, filename, parentID, parentType, blobRef } = params;
    if (!path || !parentID || !parentType)
      throw new MissingParameterError('An upload needs a file and a parent');
    const trc = createTraceContext('uploadFile');
    const parent = { id: parentID, type: parentType };
    const node = await db.getNodeWithoutGraphQLContext(trc, parent);
    if (!node) throw new NotFoundError(parentID, `Missing ${parentType} to upload to`);
    // Repeats the fields that were checked above, so that their types no longer allow them to be
    // missing.
    const file = { ...params, path, mime, filename, parentID, parentType };
    const uploader = db.getFileUploader(parentType);
    const { hash, size } = await uploader.getHashAndSize(trc, file);
    // An uploader that does the whole upload itself ends the method here. Nothing is staged, the
    // mutator doesn't run, and the answer is the uploader's own.
    if (uploader.doFileUpload) return uploader.doFileUpload(trc, db, file, hash, size);
    const syncContext = await db.getBestSyncContextForNode(trc, node);
    if (!syncContext) throw new InvalidOperationError('The parent belongs to no account');
    const blobDef = blobRef && this.deps.uploadDef(parentType, blobRef);
    // The file is staged before the mutation, because the mutation refers to it by `stagedBlobID`.
    const staged = await uploader.stageFileUpload(trc, file, node.owner, syncContext, hash, size);
    await db.runMutator(trc, 'uploadFileInternal', {
      parentID,
      parentType,
      blobRef,
      ...(blobDef && { blobDef }),
      stagedBlobID: staged.stagedBlobID,
      fileGenID: staged.nodeGenID,
      mime,
      fileLocation: filename,
      hash,
      size,
    });
    // On this path the answer is the id of the parent, since the file becomes a part of that node.
    return { uploadedNodeID: parentID };
  }
}
