/**
 * The files of a change. They are uploaded before anything is written, since that may take minutes. If the note was copied
 * meanwhile, the copy gets them later.
 */
import { type ServiceError, toError } from '../../core/errors';
import { logger } from '../../core/logger';
import type { Trace } from '../../core/trace';
import { FileRefusal } from '../../host/types';
import { serviceGuid } from '../../protocol/ids';
import { faultIn, NoteStore, type TNote } from '../../protocol/service';
import type { AuthData } from '../contracts/auth';
import type { GraphChangeOp, GraphStorage, GraphTransaction, IdTuple, NodeRef } from '../contracts/graph';
import type { ThriftComm } from '../contracts/stores';
import { isFull } from '../engine/mutations/outcomes';
import type { AttachmentCreateData } from '../model/newAttachment';
import { copiesWithoutFile, noteAt } from './conflict';
import { connectForNode, generateResourceUrl, getAuthForSyncContext } from './contexts';
import { ErrorWithCleanup } from './errorWithCleanup';
import type { Fates } from './fates';
import { endWithMissing, storedNote } from './note';
import { convertHashFromService, isGone } from './shared';
import type { AuthCache, ConverterParams } from './types';

interface FilePlace {
  parentID: string;
  hash: string;
  remoteUrl: string;
}
/** A file of one note that is to be copied to another one. */
interface FileCopy {
  auth: AuthData;
  seed: string;
  source: FilePlace;
  target: FilePlace;
  fields: { filename: string; mimeType: string; hash: string; size: number; sourceURL?: string | null };
}
export interface StagedBlobUploads {
  uploadStagedBlob(
    trc: Trace,
    stagedBlobID: string,
    given: {
      auth: AuthData;
      syncContext: string;
      serviceGuidSeed: string;
      remoteFields: Record<string, unknown>;
    },
  ): Promise<unknown>;
  uploadStagedFile(
    trc: Trace,
    stagedBlobID: string,
    given: { auth: AuthData; seed: string; remoteFields: Record<string, unknown> },
  ): Promise<unknown>;
  copyFile(trc: Trace, copy: FileCopy): Promise<void>;
  stageCopy(trc: Trace, id: string, source: FileCopy['source'], target: FileCopy['target']): Promise<void>;
  dropStagedBlob(trc: Trace, stagedBlobID: string): Promise<void>;
}
export interface NoteFilesConfig {
  graphStorage: GraphStorage;
  thriftComm: ThriftComm;
  stagedBlobManager: StagedBlobUploads;
  /** Keeps a staged file, as a new attachment, until the account has room for it. */
  keepFile(trc: Trace, file: { stagedBlobID: string } & Record<string, unknown>): Promise<void>;
  contextOf(trc: Trace, store: GraphStorage | GraphTransaction, owner: NodeRef | number): Promise<string>;
}

export class NoteFiles {
  private readonly config: NoteFilesConfig;

  constructor(config: NoteFilesConfig) {
    this.config = config;
  }

  /** Uploads files before the transaction, which must not wait for them. */
  async upload(
    trc: Trace,
    authCache: AuthCache,
    personalAuth: AuthData,
    change: GraphChangeOp,
    fates: Fates,
    /** Called before a file is sent to a note that the service has in the trash. */
    onTrashed: (note: TNote) => Promise<void>,
  ): Promise<void> {
    const { graphStorage, stagedBlobManager } = this.config;
    if (change.changeType === 'Blob:UPLOAD') {
      const { stagedBlobID, id, remoteFields } = change;
      const syncContext = await this.config.contextOf(trc, graphStorage, id[3]);
      const auth = await getAuthForSyncContext(trc, graphStorage, authCache, syncContext);
      const given = { auth, syncContext, serviceGuidSeed: id[0], remoteFields };
      try {
        if (await this.hasFile(trc, auth, id[1], remoteFields, onTrashed)) {
          fates.of(id[1]).isNeedless = true;
          await stagedBlobManager.dropStagedBlob(trc, stagedBlobID);
        } else if (remoteFields.source) {
          if (!(await this.copyKnownFile(trc, auth, syncContext, id, remoteFields)))
            fates.of(id[1]).isNeedless = true;
        } else {
          const applicationData = await this.applicationData(trc, authCache, remoteFields);
          await stagedBlobManager.uploadStagedBlob(trc, stagedBlobID, {
            ...given,
            remoteFields: { ...remoteFields, applicationData },
          });
        }
      } catch (error) {
        if (!isGone(error) || (error as ServiceError).errorKey !== 'Note.guid') throw error;
        const note = await graphStorage.getNode(trc, null, { id: String(remoteFields.noteID), type: 'Note' });
        if (!note) throw error;
        const noteStore = this.config.thriftComm.getNoteStore(auth.urls.noteStoreUrl);
        const connection = { noteStore, token: auth.token, syncContext };
        throw await graphStorage.transactAside(trc, 'upload:noteIsMissing', (tx) =>
          endWithMissing(trc, tx, connection, note).catch((failure) =>
            failure instanceof ErrorWithCleanup ? failure.actualErr : Promise.reject(failure),
          ),
        );
      }
    } else if (change.changeType === 'File:UPLOAD') {
      const { stagedBlobID, remoteFields, remoteLocation } = change;
      const [seed] = remoteLocation as [string];
      await stagedBlobManager.uploadStagedFile(trc, stagedBlobID, { auth: personalAuth, seed, remoteFields });
    }
  }

  /**
   * Fetches the notes whose files have just been uploaded. Otherwise the files would appear only after the next poll.
   */
  async notesWithFiles(
    trc: Trace,
    authCache: AuthCache,
    changes: readonly GraphChangeOp[],
  ): Promise<{ syncContext: string; note: TNote }[]> {
    const { graphStorage, thriftComm } = this.config;
    const owners = new Map<string, IdTuple[3]>();
    for (const change of changes)
      if (change.changeType === 'Blob:UPLOAD' && change.remoteFields.noteID)
        owners.set(String(change.remoteFields.noteID), change.id[3]);
    const notes: { syncContext: string; note: TNote }[] = [];
    for (const [id, owner] of owners) {
      const syncContext = await this.config.contextOf(trc, graphStorage, owner);
      const auth = await getAuthForSyncContext(trc, graphStorage, authCache, syncContext);
      const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
      notes.push({ syncContext, note: await noteStore.getNoteWithResultSpec(trc, auth.token, id, {}) });
    }
    return notes;
  }

  /** The application data of the file, or of the one that it is a copy of. */
  private async applicationData(
    trc: Trace,
    authCache: AuthCache,
    { applicationData, dataFrom }: Record<string, unknown>,
  ): Promise<unknown> {
    if (!dataFrom) {
      // The service would refuse the file together with what another program has written about it.
      const type = { struct: NoteStore.setResourceApplicationDataEntry.args };
      const entries = Object.entries((applicationData ?? {}) as Record<string, string>);
      return Object.fromEntries(entries.filter(([key, value]) => !faultIn(type, { key, value })));
    }
    const { id, syncContext, keys } = dataFrom as NonNullable<AttachmentCreateData['dataFrom']>;
    const { graphStorage, thriftComm } = this.config;
    const auth = await getAuthForSyncContext(trc, graphStorage, authCache, syncContext);
    const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
    const values: Record<string, string> = {};
    try {
      for (const key of keys)
        values[key] = await noteStore.getResourceApplicationDataEntry(trc, auth.token, id, key);
    } catch (error) {
      if (!isGone(error)) throw error;
      logger.warn('The file of which this is a copy is gone, and its data, too', toError(error));
    }
    return values;
  }

  /** Whether the note has the same file already, from another device or an earlier try. */
  private async hasFile(
    trc: Trace,
    auth: AuthData,
    attachmentID: string,
    { noteID, hash }: Record<string, unknown>,
    onTrashed: (note: TNote) => Promise<void>,
  ): Promise<boolean> {
    if (!noteID) return false;
    const noteStore = this.config.thriftComm.getNoteStore(auth.urls.noteStoreUrl);
    const note = await noteStore.getNoteWithResultSpec(trc, auth.token, String(noteID), {});
    if (note.deleted) await onTrashed(note);
    return (note.resources ?? []).some(
      ({ guid, data }) => guid !== attachmentID && convertHashFromService(data?.bodyHash) === hash,
    );
  }
  /** Copies the file of another note, which may be gone. Returns false if the file is gone, too, or there is no room. */
  private async copyKnownFile(
    trc: Trace,
    auth: AuthData,
    syncContext: string,
    [seed, attachmentID, ownerID]: IdTuple,
    remoteFields: Record<string, unknown>,
  ): Promise<boolean> {
    const { source, noteID, ...fields } = remoteFields as FileCopy['fields'] & {
      source: FileCopy['source'];
      noteID: string;
    };
    const metadata = await this.config.graphStorage.getSyncContextMetadata(trc, null, syncContext);
    if (!metadata) return false;
    const remoteUrl = generateResourceUrl(metadata, 'res', attachmentID);
    const target = { parentID: noteID, hash: fields.hash, remoteUrl };
    const { stagedBlobManager } = this.config;
    const copy = () => stagedBlobManager.copyFile(trc, { auth, seed, source, target, fields });
    try {
      // Try a 404 twice: it may come from a proxy, such as the login page of a hotel.
      await copy().catch((error) =>
        error instanceof FileRefusal && error.status === 404 ? copy() : Promise.reject(error),
      );
      return true;
    } catch (failure) {
      const error = toError(failure);
      if (!(error instanceof FileRefusal) && !isFull(error)) throw error;
      logger.warn('A note goes without one of its files', error);
      if (isFull(error)) {
        await stagedBlobManager.stageCopy(trc, attachmentID, source, target);
        const { mimeType: mime, sourceURL, filename, hash, size } = fields;
        await this.config.keepFile(trc, {
          ...{ filename, hash, size, mime, noteID, ...(sourceURL && { sourceURL }) },
          stagedBlobID: attachmentID,
          attachmentGenID: [seed, attachmentID, String(ownerID)],
          url: remoteUrl,
        });
      }
      return false;
    }
  }
  /** Whether the text that shows the file has arrived before it, and others may have copied or overwritten it since. */
  async isLate(
    trc: Trace,
    tx: GraphTransaction,
    { noteID, hash, isOverdue }: Record<string, unknown>,
  ): Promise<boolean> {
    if (isOverdue) return true;
    if (!noteID) return false;
    const path = 'content.content';
    const text = await tx.getNodeCachedField(trc, null, { id: String(noteID), type: 'Note' }, path);
    if ((text?.values[path] as string | undefined)?.includes(String(hash))) return true;
    return (await tx.queryGraph(trc, null, 'Note', 'NoteConflictBackups', { sourceNote: noteID })).length > 0;
  }
  /** Gives a file that has arrived late to the copies that were made of its note meanwhile. */
  async completeCopies(
    trc: Trace,
    params: ConverterParams,
    attachmentID: string,
    remoteFields: Record<string, unknown>,
  ): Promise<void> {
    const { noteID, hash } = remoteFields as { noteID: string; hash: string };
    const note = await storedNote(trc, params, noteID);
    const { syncContext } = await connectForNode(trc, params, note);
    const metadata = await this.config.graphStorage.getSyncContextMetadata(trc, null, syncContext);
    if (!metadata) return;
    const source = { parentID: noteID, hash, remoteUrl: generateResourceUrl(metadata, 'res', attachmentID) };
    for (const { noteID: copyID, place } of await copiesWithoutFile(trc, params, note, hash)) {
      const seed = `${copyID} ${hash}`;
      const id: IdTuple = [seed, serviceGuid(seed, place.ownerID, 'Resource'), place.ownerID, place.ownerID];
      const fields = { ...remoteFields, noteID: copyID, source };
      await this.copyKnownFile(trc, place.auth, place.syncContext, id, fields);
    }
  }

  /**
   * Gives a new copy the files that have come into its source since the text was read. The device that has sent them may
   * have looked for copies too early.
   */
  async takeNewFiles(
    trc: Trace,
    params: ConverterParams,
    { conflictSourceID: noteID, filesToCome }: Record<string, unknown>,
  ): Promise<void> {
    const source = await params.graphTransaction.getNode(trc, null, { id: String(noteID), type: 'Note' });
    if (!source) return;
    const present = await noteAt(trc, params, await connectForNode(trc, params, source), source.id);
    for (const { guid, data, mime, attributes } of present?.resources ?? []) {
      const hash = convertHashFromService(data?.bodyHash);
      if (!guid || !hash || !(filesToCome as string[]).includes(hash)) continue;
      const about = { filename: attributes?.fileName ?? '', sourceURL: attributes?.sourceURL };
      const file = { ...about, mimeType: mime ?? '', hash, size: data?.size ?? 0, noteID };
      await this.completeCopies(trc, params, guid, file);
    }
  }
}
