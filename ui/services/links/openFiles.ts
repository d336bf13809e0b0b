import { createLogger } from '../../../core/logger';
import type { PickedDocument } from '../../../host/types';
import type { AppNavigation } from '../../app/shell/AppNavigation';
import { type NewNoteNavigation, NoteCreationAttachmentType } from '../../app/shell/NewNoteNavigation';
import { tellOfRefused } from '../../editor/attachments/refusedFiles';
import { I18NTable, translate } from '../../i18n';
import { host, showAlert, showToast } from '../../kit';
import { importedFile } from './importedFile';

const logger = createLogger('links');

/** A shorter import is over before anyone could read that it runs. */
const LONG_IMPORT_MS = 1000;

function tellFailure({ name }: PickedDocument, error: unknown): void {
  logger.error('Could not open a file:', name, error);
  showAlert(translate(I18NTable.NoteEditor, 'filesRefusedTitle', { COUNT: 1 }), name);
}

/** Makes the notes of an exported file; none if that fails, so that the other files are still opened. */
async function importNotes(file: PickedDocument): Promise<string[]> {
  const { files, resourceCache } = host();
  const { name } = file;
  const lost: { filename: string }[] = [];
  const telling = setTimeout(() => {
    const importing = translate(I18NTable.NoteList, 'shareExtensionPendingClipsBannerTitle', {
      NOTE_TITLE: name,
    });
    // Wherever the person is; the lists of notes go on telling it.
    showToast({ data: importing, position: 'bottom', isLasting: true });
    importedFile.set(name);
  }, LONG_IMPORT_MS);
  try {
    const path = await resourceCache.moveFileToDirectory(file.uri);
    try {
      const { importOpened } = await import('../qdex/importOpened');
      const made = await importOpened(path, (filename) => void lost.push({ filename }));
      if (!made.length) throw new Error('It holds no notes');
      if (lost.length) tellOfRefused(lost);
      return made;
    } finally {
      await files.unlink(path).catch(() => {});
    }
  } catch (error) {
    tellFailure(file, error);
    return [];
  } finally {
    clearTimeout(telling);
    if (importedFile.get() === name) importedFile.set(null);
  }
}

interface Actions
  extends Pick<AppNavigation, 'showNoteEditor'>,
    Pick<NewNoteNavigation, 'showNewNoteEditor'> {
  /** Whether the person is writing a note. */
  isWriting(): boolean;
}
/** Shows the notes of exported files; all other files go into a new note. */
export async function openFiles(
  opened: readonly PickedDocument[],
  { showNoteEditor, showNewNoteEditor, isWriting }: Actions,
): Promise<void> {
  const isExport = ({ name }: PickedDocument) => name.endsWith('.qdex');
  const made: string[] = [];
  const begun = Date.now();
  for (const file of opened.filter(isExport)) made.push(...(await importNotes(file)));
  const attachment = opened.filter((file) => !isExport(file));
  const [first] = attachment;
  if (!first) {
    // Whoever was told that it takes a while, and writes meanwhile, isn't torn away from that.
    const isBusy = Date.now() - begun > LONG_IMPORT_MS && isWriting();
    if (made[0] && !isBusy) await showNoteEditor(made[0]);
    return;
  }
  try {
    await showNewNoteEditor({
      label: first.name,
      initialAttachment: { attachment, attachmentType: NoteCreationAttachmentType.Attachment },
    });
  } catch (error) {
    tellFailure(first, error);
  }
}
