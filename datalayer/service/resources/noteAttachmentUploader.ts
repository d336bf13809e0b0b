/*
 * Turns a chosen file into an attachment of a note. `doFileUpload` looks for the note, reuses an
 * attachment that has the same content if there is one, and otherwise stages the file and then
 * runs the mutator that creates the node. `stageFileUpload` makes the ids that tie the two steps
 * together: the mutator gets the same seed and must arrive at the same attachment id, under which
 * the file is already staged.
 */
import { InternalError, NotFoundError } from '../../../core/errors';
import { safeStringify } from '../../../core/json';
import type { Trace } from '../../../core/trace';
import { CoreEntityTypes } from '../../contracts/constants';
import type { FileInfo, FileUploader, GraphDatabase } from '../../contracts/plugins';
import { generateID } from '../executors/ids';
import type { ResourceRef } from './resourceManager';
import { StagingUploader } from './stagingUploader';

interface AttachmentUpload extends FileInfo {
  /** The web address that the file was taken from. */
  url?: string;
  /** An attachment whose file is to be copied. */
  source?: ResourceRef;
  /** A map of texts, also as JSON. */
  applicationData?: Record<string, string> | string;
}
interface StagedUpload {
  /**
   * The seed comes first, and the second part is the same id as `nodeID`.
   */
  nodeGenID: [seed: string, attachmentID: string, ownerUserID: string];
  nodeID: string;
  stagedBlobID: string;
  /**
   * Left out if staging gave no address.
   */
  url?: string;
}

/** Makes a file that the user has chosen an attachment of a note. */
export class NoteAttachmentUploader extends StagingUploader implements FileUploader {
  async doFileUpload(trc: Trace, db: GraphDatabase, file: AttachmentUpload, hash: string, size: number) {
    const { parentID, filename, mime, applicationData, url: sourceURL } = file;
    const done = (uploadedNodeID: string, uploadedURL?: string) => ({
      uploadedNodeID,
      uploadedNodeType: CoreEntityTypes.Attachment,
      uploadedHash: hash,
      uploadedSize: size,
      ...(uploadedURL && { uploadedURL }),
    });
    const note = await db.getNodeWithoutGraphQLContext(trc, { id: parentID, type: CoreEntityTypes.Note });
    if (!note) throw new NotFoundError(parentID, 'Note not found');
    // A match on hash and size ends the upload here: nothing is staged, no mutation runs, and the
    // answer has no `uploadedURL`.
    const known = await this.stagedBlobs().checkForExistingAttachment(trc, db, note, hash, size);
    if (known) return done(known);

    const syncContext = await db.getBestSyncContextForNode(trc, note);
    // A note without a sync context falls through to the same error as one whose metadata is
    // missing.
    const metadata = syncContext && (await db.getSyncContextMetadataWithoutGraphQLContext(trc, syncContext));
    if (!metadata) throw new NotFoundError(parentID, 'SyncContextMetadata not found for note');
    // Staging has to come before the mutator, which needs the staged blob's id and the generated
    // id. The user of the sync context becomes the owner, and that user's id goes into the new
    // attachment id.
    const staged = await this.stageFileUpload(trc, file, metadata.userID, syncContext, hash, size);
    // A map becomes JSON, while a string is taken to be JSON already and passes unchanged. An
    // empty string is left out of the mutation below.
    const text = typeof applicationData === 'object' ? safeStringify(applicationData) : applicationData;
    const { results } = await db.runMutator(trc, 'attachmentCreateInternal', {
      noteID: parentID,
      filename,
      mime,
      hash,
      size,
      stagedBlobID: staged.stagedBlobID,
      attachmentGenID: staged.nodeGenID,
      ...(text && { applicationData: text }),
      ...(staged.url && { url: staged.url }),
      ...(sourceURL && { sourceURL }),
    });
    // The file is staged under the generated id, so a node with another id would have no file.
    if (results.result !== staged.nodeID)
      throw new InternalError(
        `Attachment ID from attachmentCreateInternal does not match the ID passed in (res: ${results.result}, gen: ${staged.nodeID})`,
      );
    const { nodeID, url: remoteUrl } = staged;
    if (!remoteUrl) return done(nodeID);
    // Asks for the address with the same note, hash and remote address, so the caller can show the
    // file from the cache.
    return done(nodeID, await this.resourceManager.getResourceUrl(trc, { parentID, hash, remoteUrl }));
  }

  /**
   * Can be called without `doFileUpload`, but then creating the node from the returned ids is up
   * to the caller. The staged file's ownership is taken over only if the file came from a web
   * address.
   */
  async stageFileUpload(
    trc: Trace,
    file: AttachmentUpload,
    ownerUserID: number,
    syncContext: string,
    hash: string,
    _size: number,
  ): Promise<StagedUpload> {
    const stagedBlobs = this.stagedBlobs();
    const stagedBlobID = await stagedBlobs.allocStagedBlobID(trc, CoreEntityTypes.Attachment);
    const [seed, attachmentID] = generateID(ownerUserID, 'Resource');
    if (!attachmentID) throw new Error('Unexpected internal Vellora error: no attachment ID generated');
    const { parentID, mime, data, path, source } = file;
    const url = await stagedBlobs.stageBlobForUploadAttachment(trc, stagedBlobID, {
      noteID: parentID,
      attachmentID,
      hash,
      mimeType: mime,
      syncContext,
      takeFileOwnership: Boolean(file.url),
      ...(data && { fileData: data }),
      ...(path && { filePath: path }),
      ...(source && { source }),
    });
    return {
      nodeGenID: [seed, attachmentID, String(ownerUserID)],
      nodeID: attachmentID,
      stagedBlobID,
      ...(url !== null && { url }),
    };
  }
}
