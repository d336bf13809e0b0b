import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { CommonEditorResource } from '../../../pages/editor/protocol';
import { mimeClassification, ResourceClassification } from '../../../qdml';
import { filetypeExtension } from '../../data';
import { host } from '../../kit';
import type { Editor } from '../screen/Editor';
import { performAfterDownload, placeOf, shareAttachment } from './fileActions';
import { OTHER_MIME } from './mimeTypes';
import type { NoteEditorResourceManager } from './NoteEditorResourceManager';

const logger = createLogger('editor');

/** The attachment with that address was tapped in the note. */
export async function openAttachment(editor: Editor, url: string): Promise<void> {
  const resource = await editor.files.manager?.ceResourceForURL(url);
  const { manager } = editor.files;
  if (!resource || !manager) return;
  // It has a screen of its own to wait in.
  if (mimeClassification(resource.mime) === ResourceClassification.PDF)
    await presentPDF(editor, resource, manager);
  else await performAfterDownload(editor, resource, () => presentResource(editor, resource));
}

/** The file is on the device. */
export async function presentResource(editor: Editor, resource: CommonEditorResource): Promise<void> {
  const { manager } = editor.files;
  if (!resource.mime || !manager) return;
  const kind = mimeClassification(resource.mime);
  // With the others of the note, unless it shows this one as a file.
  if (kind === ResourceClassification.Image && (await showInGallery(editor, resource))) return;
  if (kind === ResourceClassification.Audio) await playAudio(editor, resource, manager);
  else if (kind === ResourceClassification.PDF) await presentPDF(editor, resource, manager);
  else await presentGenericResource(editor, resource, manager);
}

const showInGallery = async ({ page }: Editor, { hash }: CommonEditorResource): Promise<boolean> =>
  page !== undefined && (await page.ask('showImageGallery', undefined, { hash }).catch(() => false));

/** Above the note, which stays readable. */
async function playAudio(
  editor: Editor,
  resource: CommonEditorResource,
  manager: NoteEditorResourceManager,
): Promise<void> {
  try {
    editor.audio.playbackBar?.startPlaying(await manager.backingFileForResource(resource));
  } catch (error) {
    logger.error('Error playing audio resource:', ...placeOf(editor), toError(error));
  }
}

async function presentPDF(
  editor: Editor,
  resource: CommonEditorResource,
  manager: NoteEditorResourceManager,
): Promise<void> {
  try {
    const path = await manager.backingFileForResource(resource);
    const end = manager.downloadResource(resource);
    // The viewer tells of it, which takes a moment to open.
    end.catch(() => {});
    editor.navigation.navigate('PDFViewerStack', {
      path,
      ...(resource.url && { arrival: { url: resource.url, end } }),
      filename: resource.filename ?? '',
      share: () => void shareAttachment(resource, manager),
    });
  } catch (error) {
    logger.error('Could not get path to PDF file:', ...placeOf(editor), '->', toError(error));
  }
}

/** Whatever the file is called, it stays in the folder of previews. */
const safeName = (name: string): string => name.replace(/[/\\\p{Cc}]/gu, '_').replace(/^\.+$/, '_');

/** Others see the file by its name, so they get a copy that bears it. */
async function presentGenericResource(
  editor: Editor,
  resource: CommonEditorResource,
  manager: NoteEditorResourceManager,
): Promise<void> {
  const { editorHelper, files } = host();
  const { filename, hash, mime } = resource;
  const name = filename || `${hash || 'Attachment'}${filetypeExtension(mime)}`;
  const copy = `${editorHelper.temporaryDirectory}/preview/${editor.files.previewDirectory}/${safeName(name)}`;
  try {
    await files.copy(await manager.backingFileForResource(resource), copy);
  } catch (error) {
    logger.error('Could not get path to generic resource file:', ...placeOf(editor), '->', toError(error));
    return;
  }
  try {
    await editorHelper.actionViewIntent(copy, mime ?? OTHER_MIME);
  } catch {
    logger.error('System was not able to open the resource:', ...placeOf(editor));
  }
}
