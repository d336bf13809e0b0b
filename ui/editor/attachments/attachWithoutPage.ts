import type { NoteEditorManager } from '../session/NoteEditorManager';
import {
  NoteEditorResourceManager,
  type ResourceUploadInfo,
  type UploadResult,
} from './NoteEditorResourceManager';

/** Gives the files places at the end of a note that no page shows. */
export async function attachWithoutPage(
  manager: NoteEditorManager,
  noteID: string,
  title: string,
  files: readonly ResourceUploadInfo[],
): Promise<UploadResult> {
  const resources = new NoteEditorResourceManager({ noteID, listenToCache: false, reportsLimitErrors: true });
  const taken = await resources.uploadResources(files, title);
  await manager.showFiles(noteID, taken.resources);
  return taken;
}
