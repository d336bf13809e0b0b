import { textsOf } from '../../i18n';
import { showAlert } from '../../kit';
import type { ResourceUploadInfo } from './NoteEditorResourceManager';

const text = textsOf('NoteEditor');

/** Says which files aren't in the note, or wait for room on the service. */
export function tellOfRefused(
  files: readonly Pick<ResourceUploadInfo, 'filename'>[],
  reason: 'filesRefused' | 'filesRefusedFull' | 'filesWaiting' = 'filesRefused',
  tryAgain?: () => void,
): void {
  const COUNT = files.length;
  const NAMES = files.map(({ filename }) => `“${filename}”`).join(', ');
  showAlert(text('filesRefusedTitle', { COUNT }), text(reason, { COUNT, NAMES }), [
    { text: text('filesRefusedOK'), ...(tryAgain && { style: 'cancel' }) },
    ...(tryAgain ? [{ text: text('filesRefusedTryAgain'), onPress: tryAgain }] : []),
  ]);
}
