import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import type { PickedDocument } from '../../../host/types';
import type { AppNavigation } from '../../app/shell/AppNavigation';
import { type NewNoteNavigation, NoteCreationAttachmentType } from '../../app/shell/NewNoteNavigation';
import { getErrorMessage } from '../../data';
import { host } from '../../kit';
import { showError } from '../../sharing/network';

const logger = createLogger('links');

/** The notes in an exported file. */
async function importNotes({ uri, name }: PickedDocument): Promise<string[]> {
  const { files, editorHelper, resourceCache } = host();
  const path = `${editorHelper.temporaryDirectory}/${uuid()}.qdex`;
  try {
    await files.write(path, new Uint8Array(await (await resourceCache.getBlob(uri)).arrayBuffer()));
    const { importQdex } = await import('../qdex/importQdex');
    const made = await importQdex(path);
    if (!made.length) logger.warn('Qdex file was empty:', name);
    return made;
  } finally {
    await files.unlink(path).catch(() => {});
  }
}

/** Shows the notes of exported files; all other files go into a new note. */
export async function openFiles(
  opened: readonly PickedDocument[],
  {
    showNoteEditor,
    showNewNoteEditor,
  }: Pick<AppNavigation, 'showNoteEditor'> & Pick<NewNoteNavigation, 'showNewNoteEditor'>,
): Promise<void> {
  const isExport = ({ name }: PickedDocument) => name.endsWith('.qdex');
  try {
    const made: string[] = [];
    for (const file of opened.filter(isExport)) made.push(...(await importNotes(file)));
    const attachment = opened.filter((file) => !isExport(file));
    if (attachment[0])
      await showNewNoteEditor({
        label: attachment[0].name,
        initialAttachment: { attachment, attachmentType: NoteCreationAttachmentType.Attachment },
      });
    else if (made[0]) await showNoteEditor(made[0]);
  } catch (error) {
    logger.error('Could not open files:', opened.map(({ name }) => name).join(), error);
    showError(getErrorMessage(error));
  }
}
