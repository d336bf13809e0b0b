import type { Trace } from '../../../core/trace';
import type { FileInfo } from '../../contracts/plugins';
import type { HalcyonResourceManager } from './resourceManager';
import type { ThriftStagedBlobManager } from './stagedBlobs';

/** The base of all uploaders for files that the user chooses. */
export abstract class StagingUploader {
  protected readonly resourceManager: HalcyonResourceManager;
  protected readonly stagedBlobs: () => ThriftStagedBlobManager;
  constructor(resourceManager: HalcyonResourceManager, stagedBlobs: () => ThriftStagedBlobManager) {
    this.resourceManager = resourceManager;
    this.stagedBlobs = stagedBlobs;
  }

  getHashAndSize(trc: Trace, { path, data }: FileInfo): Promise<{ hash: string; size: number }> {
    return this.resourceManager.getFileInfo(trc, path, data);
  }
}
