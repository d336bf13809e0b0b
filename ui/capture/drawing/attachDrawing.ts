import { uuid } from '../../../core/ids';
import type { WrittenPicture } from '../../../host/types';
import type { CommonEditorResource } from '../../../pages/editor/protocol';
import { remember } from '../../editor/attachments/chosenFiles';
import {
  NoteEditorResourceManager,
  type ResourceUploadInfo,
} from '../../editor/attachments/NoteEditorResourceManager';
import { tellOfRefused } from '../../editor/attachments/refusedFiles';
import { noteHeadQuery } from '../../editor/documents';
import { host } from '../../kit';

interface AttachedDrawing {
  id: string;
  /** The id of its addition on the disk. Empty for a drawing that replaces another. */
  addition: string;
  resource: CommonEditorResource;
  /** Call it once the note's text shows the drawing, or when it is clear that it won't. */
  finish(): Promise<void>;
}
/**
 * Stores a drawing as an attachment of the note, whose text doesn't show it yet. If there is no room, it tells the user and
 * returns null. `unsaved` is for new drawings: once that is forgotten, the drawing comes into the note by itself if the app
 * ends before `finish`.
 */
export async function attachDrawing(
  noteID: string,
  { bytes, ...shape }: WrittenPicture,
  about: Pick<ResourceUploadInfo, 'filename' | 'reference' | 'isInk' | 'isScan'>,
  unsaved?: { owner: number | undefined; forget(): Promise<void> },
): Promise<AttachedDrawing | null> {
  const { files } = host();
  const path = `${files.cacheDir}/pictures/${uuid()}`;
  await files.write(path, bytes);
  const file = { ...about, ...shape, path };
  const remembered = unsaved && remember(unsaved.owner, noteID, [file]);
  const forget = async () => {
    if (remembered) await remembered.forget();
    // It has gone already if it was taken in.
    else files.unlink(path).catch(() => {});
  };
  try {
    const requests = remembered ? await remembered.kept : [file];
    await unsaved?.forget();
    const manager = new NoteEditorResourceManager({ noteID, listenToCache: false, reportsLimitErrors: true });
    const { label } = await noteHeadQuery.execute({ id: noteID });
    const { resourceIDs, resources, hasReachedLimit } = await manager.uploadResources(requests, label);
    const [id] = resourceIDs;
    if (id) return { id, addition: remembered?.id ?? '', resource: resources[0]!, finish: forget };
    if (!hasReachedLimit) throw new Error('The note didn’t take the drawing');
    // The note has a place of its own for this, but lies behind the drawing.
    tellOfRefused([file], 'filesRefusedFull');
  } catch (error) {
    await forget();
    throw error;
  }
  await forget();
  return null;
}
