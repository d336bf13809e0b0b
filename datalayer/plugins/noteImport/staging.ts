import type { Trace } from '../../../core/trace';
import type { FileInfo, FileUploader } from '../../contracts/plugins';
import type { AttachmentCreateData } from '../../model/newAttachment';
import type { Target } from './containers';

/** Stages a file, to be sent once its new note exists. */
export async function stageAttachment(
  trc: Trace,
  uploader: FileUploader,
  file: FileInfo,
  { metadata, syncContext }: Target,
  { hash, size }: { hash: string; size: number },
): Promise<AttachmentCreateData> {
  const made = await uploader.stageFileUpload(trc, file, metadata.userID, syncContext, hash, size);
  return {
    filename: file.filename,
    mime: file.mime,
    hash,
    size,
    stagedBlobID: made.stagedBlobID,
    attachmentGenID: made.nodeGenID as readonly string[],
    ...(made.url && { url: made.url }),
  };
}
