import { createLogger } from '../../../core/logger';
import type { CommonEditorResource } from '../../../pages/editor/protocol';
import { textsOf } from '../../i18n';
import { host, showAlert, showToast } from '../../kit';
import type { Editor } from '../screen/Editor';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

const nameOf = ({ filename, mime = '' }: CommonEditorResource) =>
  filename || `${text('noteEditorFileClip')}.${mime.split('/')[1] ?? 'bin'}`;

/** Does something with an attachment's file, which is downloaded first if it isn't here. */
async function withFile(
  resource: CommonEditorResource,
  action: (url: string, mime: string) => Promise<void>,
): Promise<void> {
  const { url, mime = 'application/octet-stream' } = resource;
  if (!url) return;
  try {
    await host().resourceCache.getBlob(url);
  } catch (error) {
    logger.warn('Could not download an attachment', error as Error);
    showAlert(text('downloadError'), text('downloadErrorMessage'), [{ text: text('downloadErrorOK') }]);
    return;
  }
  try {
    await action(url, mime);
  } catch (error) {
    logger.error('An attachment could not be handed over', error as Error);
    showAlert(text('noteEditorAttachmentSaveFailureAlertTitle'), text('noteEditorAttachmentSaveFailure'), [
      { text: text('downloadErrorOK') },
    ]);
  }
}

export const saveAttachment = (resource: CommonEditorResource): Promise<void> =>
  withFile(resource, async (url, mime) => {
    const isSaved = await host().resourceCache.saveResourceToLocalStorage(url, nameOf(resource), mime);
    if (!isSaved) throw new Error('The file was not saved');
    const isImage = mime.startsWith('image/');
    const message = isImage ? 'noteEditorImageSavedAndroid' : 'noteEditorAttachmentSavedAndroid';
    showToast({ data: text(message), position: 'bottom' });
  });

export const shareAttachment = (resource: CommonEditorResource): Promise<void> =>
  withFile(resource, async (url, mime) => {
    const path = await host().resourceCache.resolvedPathForURL(url);
    await host().shareSheet.open({ url: `file://${path}`, filename: nameOf(resource), mime });
  });

const openFile = (resource: CommonEditorResource): Promise<void> =>
  withFile(resource, async (url, mime) => {
    const path = await host().resourceCache.resolvedPathForURL(url);
    await host().editorHelper.actionViewIntent(path, mime);
  });

const playAudio = ({ audio }: Editor, resource: CommonEditorResource): Promise<void> =>
  withFile(resource, async (url) => {
    audio.playbackBar?.startPlaying(await host().resourceCache.resolvedPathForURL(url));
  });

/** Sound is played above the note, which stays readable; other files open outside the app. */
export const presentFile = (editor: Editor, resource: CommonEditorResource): Promise<void> =>
  resource.mime?.startsWith('audio/') ? playAudio(editor, resource) : openFile(resource);
