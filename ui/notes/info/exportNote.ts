/*
 * Exports a note as a qdex file and hands it to an email. Three checks run first, in order: email
 * is available, the text can be had, and all files are cached. The first that fails shows its
 * alert and ends the export without an error. Only then is the file written and sent.
 */
import { createLogger } from '../../../core/logger';
import { getClientVersion } from '../../data';
import { textsOf } from '../../i18n';
import { host, showAlert } from '../../kit';
import { exportQdex } from '../../services/qdex/exportQdex';
import { noteTextQuery } from './documents';

const logger = createLogger('ui');
const text = textsOf('NoteEditor');

interface ExportedNote {
  id: string;
  label: string;
  content: { size: number | null };
  attachments: readonly { data: { url: string | null } }[];
}

/** False as long as the copy would lack one of the note's files; then the person can have them fetched. */
async function hasAllFiles(urls: readonly string[]): Promise<boolean> {
  const { resourceCache } = host();
  // Promise.all keeps the order of its input, so areHere[i] belongs to urls[i] in the filter
  // below.
  const areHere = await Promise.all(urls.map((url) => resourceCache.isItemCachedForURL(url)));
  const missing = urls.filter((_, i) => !areHere[i]);
  if (!missing.length) return true;
  // Only starts the downloads, skipping those that already run. The export isn't resumed
  // afterwards; the person has to press the button again.
  const download = async () => {
    for (const url of missing)
      if (!(await resourceCache.isDownloadingURL(url))) resourceCache.downloadAndCacheURL(url);
  };
  showAlert(text('noteInfoExportErrorTitle'), text('noteInfoExportErrorMessage'), [
    { text: text('noteInfoExportCancel'), style: 'cancel' },
    { text: text('noteInfoExportDownload'), onPress: () => void download() },
  ]);
  return false;
}

/** False if the text is neither on the device nor can be fetched. */
async function hasText(id: string, size: number): Promise<boolean> {
  // A size of 0 passes at once, as there is no text to fetch.
  if (!size || (await noteTextQuery.execute({ id }))) return true;
  showAlert(text('noteInfoExportErrorTitle'), text('noteInfoExportTextMissing'));
  return false;
}

/** Hands a copy of the whole note over to be sent or kept. */
export async function exportNote({ id, label, content, attachments }: ExportedNote): Promise<void> {
  const { externalIntents, editorHelper } = host();
  if (!(await externalIntents.isEmailAvailable()))
    return showAlert(text('noteInfoMissingEmailTitle'), text('noteInfoMissingEmailMessage'));
  if (!(await hasText(id, content.size ?? 0))) return;
  // An attachment without a url becomes an empty list and drops out: 'a' and null give ['a'].
  if (!(await hasAllFiles(attachments.flatMap(({ data }) => data.url ?? [])))) return;
  const path = `${editorHelper.temporaryDirectory}/Note.qdex`;
  // One try covers both steps, so a file that can't be written and an email that can't be sent
  // lead to the same alert.
  try {
    await exportQdex([id], path, { appVersion: getClientVersion(), exportTags: true });
    await externalIntents.sendFileByEmail(path, 'Export note');
  } catch (error) {
    logger.error('Unable to create qdex file:', `[${id}]:`, label, '->', error);
    showAlert(text('noteInfoEmailFailureTitle'), text('noteInfoEmailFailureMessage'));
  }
}
