import { isDiskError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { PickedDocument } from '../../../host/types';
import type { AppNavigation } from '../../app/shell/AppNavigation';
import { type NewNoteNavigation, NoteCreationAttachmentType } from '../../app/shell/NewNoteNavigation';
import { endAddition, keepAddition, newAdditionID, reasonOf, type unfinishedAdditions } from '../../data';
import { tellOfRefused } from '../../editor/attachments/refusedFiles';
import { I18NTable, translate } from '../../i18n';
import { host, showAlert, showToast, whenNobodyWrites } from '../../kit';
import type { ImportChoice } from '../qdex/importQdex';
import { IMPORT_MAKER, importedFile } from './importedFile';

const logger = createLogger('links');

/** A shorter import is over before anyone could read that it runs. */
const LONG_IMPORT_MS = 1000;

function tellFailure(name: string, error: unknown): void {
  logger.error('Could not open a file:', name, error);
  const message = isDiskError(error) ? `${name}\n${reasonOf(error)}` : name;
  showAlert(translate(I18NTable.NoteEditor, 'filesRefusedTitle', { COUNT: 1 }), message);
}

/** The imports that have begun since the app was started. */
const begun = new Set<string>();
interface Copy {
  id: string;
  path: string;
}
async function copyOf({ uri, name: filename }: PickedDocument, owner: number | undefined): Promise<Copy> {
  const copy = { id: newAdditionID(), path: await host().resourceCache.moveFileToDirectory(uri) };
  begun.add(copy.id);
  const files = [{ path: copy.path, mime: '', filename }];
  await keepAddition(copy.id, { note: '', maker: IMPORT_MAKER, files }, owner);
  return copy;
}

/**
 * Makes the notes of an exported file. If that fails it returns none, so that the other files are still opened. The user is
 * told what is missing when `canTell` resolves.
 */
async function importNotes(
  name: string,
  begin: () => Promise<Copy>,
  canTell = async () => {},
  choice?: ImportChoice,
): Promise<string[]> {
  const lost: { filename: string }[] = [];
  const telling = setTimeout(() => {
    const importing = translate(I18NTable.NoteList, 'shareExtensionPendingClipsBannerTitle', {
      NOTE_TITLE: name,
    });
    // The toast appears on any screen. After it, the lists of notes show that the import goes on.
    showToast({ data: importing, position: 'bottom', isLasting: true });
    importedFile.set(name);
  }, LONG_IMPORT_MS);
  try {
    const { id, path } = await begin();
    try {
      const { importOpened } = await import('../qdex/importOpened');
      const made = await importOpened(path, (filename) => void lost.push({ filename }), choice);
      if (!made.length) throw new Error('It holds no notes');
      if (lost.length) void canTell().then(() => tellOfRefused(lost));
      return made;
    } finally {
      await endAddition(id).catch((error) => logger.error('The import will begin again', error));
      await host()
        .files.unlink(path)
        .catch(() => {});
    }
  } catch (error) {
    void canTell().then(() => tellFailure(name, error));
    return [];
  } finally {
    clearTimeout(telling);
    if (importedFile.get() === name) importedFile.set(null);
  }
}

/** Finishes imports that were cut off when the app ended. */
export async function finishImports(left: Awaited<ReturnType<typeof unfinishedAdditions>>): Promise<void> {
  for (const { id, addition } of left) {
    if (begun.has(id)) continue;
    begun.add(id);
    const { path, filename } = addition.files![0]!;
    const choice = addition.work as ImportChoice | undefined;
    await importNotes(filename, async () => ({ id, path }), whenNobodyWrites, choice);
  }
}

export const isExport = (name: string): boolean => name.endsWith('.qdex');
/** Resolves once the shared file is safely stored. Its notes follow later. `path` is a copy that is only for the import. */
export async function importShared(
  { id, path, name }: Copy & { name: string },
  choice: ImportChoice,
  owner: number | undefined,
): Promise<void> {
  begun.add(id);
  const files = [{ path, mime: '', filename: name }];
  const isDone = await keepAddition(id, { note: '', maker: IMPORT_MAKER, files, work: choice }, owner);
  if (!isDone) void importNotes(name, async () => ({ id, path }), whenNobodyWrites, choice);
}

interface Actions
  extends Pick<AppNavigation, 'showNoteEditor'>,
    Pick<NewNoteNavigation, 'showNewNoteEditor'> {
  owner: number | undefined;
  isWriting(): boolean;
}
/** Shows the notes of exported files; all other files go into a new note. */
export async function openFiles(
  opened: readonly PickedDocument[],
  { owner, showNoteEditor, showNewNoteEditor, isWriting }: Actions,
): Promise<void> {
  const made: string[] = [];
  const begun = Date.now();
  for (const file of opened.filter(({ name }) => isExport(name)))
    made.push(...(await importNotes(file.name, () => copyOf(file, owner))));
  const attachment = opened.filter(({ name }) => !isExport(name));
  const [first] = attachment;
  if (!first) {
    // If the import took long and the user has begun to write meanwhile, don't interrupt them.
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
    tellFailure(first.name, error);
  }
}
