import type { Trace } from '../../../core/trace';
import { FILES_PATH } from '../../../protocol/commands';
import type { FileInfo, FileUploader } from '../../contracts/plugins';
import { generateID } from '../executors/ids';
import { StagingUploader } from './stagingUploader';

/** Puts a file that the user has chosen into a field of a node, such as a board's background. */
export class FieldFileUploader extends StagingUploader implements FileUploader {
  /** The file gets its address on the service at once, so it is visible before it is sent. */
  async stageFileUpload(trc: Trace, file: FileInfo, ownerUserID: number, _syncContext: string, hash: string) {
    const { parentID, parentType, mime, data, path } = file;
    const stagedBlobs = this.stagedBlobs();
    const stagedBlobID = await stagedBlobs.allocStagedBlobID(trc, parentType);
    const [seed, fileID] = generateID(ownerUserID, 'File');
    await stagedBlobs.stageBlobForUpload(trc, stagedBlobID, {
      owner: ownerUserID,
      parentID,
      hash,
      remoteUrl: `${FILES_PATH}/${fileID}`,
      mimeType: mime,
      takeFileOwnership: false,
      ...(data && { fileData: data }),
      ...(path && { filePath: path }),
    });
    return { nodeGenID: [seed, fileID, String(ownerUserID)], stagedBlobID };
  }
}
