import { uuid } from '../../../core/ids';
import type { WrittenPicture } from '../../../host/types';
import type { CommonEditorResource } from '../../../pages/editor/protocol';
import {
  NoteEditorResourceManager,
  type ResourceUploadInfo,
} from '../../editor/attachments/NoteEditorResourceManager';
import { noteHeadQuery } from '../../editor/documents';
import { tellOfFullAccount } from '../../editor/session/failures';
import { host } from '../../kit';

/**
 * Makes a drawing an attachment of the note, whose text doesn't show it yet. Null when there is no room for it, which is
 * then told.
 */
export async function attachDrawing(
  noteID: string,
  { bytes, ...shape }: WrittenPicture,
  about: Pick<ResourceUploadInfo, 'filename' | 'reference' | 'isInk'>,
): Promise<{ id: string; resource: CommonEditorResource } | null> {
  const { files } = host();
  const path = `${files.cacheDir}/pictures/${uuid()}`;
  await files.write(path, bytes);
  try {
    const manager = new NoteEditorResourceManager({ noteID, listenToCache: false, reportsLimitErrors: true });
    const { label } = await noteHeadQuery.execute({ id: noteID });
    const { resourceIDs, resources, hasReachedLimit } = await manager.uploadResources(
      [{ ...about, ...shape, path }],
      label,
    );
    const [id] = resourceIDs;
    if (id) return { id, resource: resources[0]! };
    if (!hasReachedLimit) throw new Error('The note didn’t take the drawing');
    tellOfFullAccount(noteID);
    return null;
  } finally {
    // It has gone already if it was taken in.
    files.unlink(path).catch(() => {});
  }
}
