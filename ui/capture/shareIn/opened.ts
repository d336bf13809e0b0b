import { textsOf } from '../../i18n';
import { host, showAlert } from '../../kit';

const text = textsOf('ShareExtension');

/** Whether something shared has opened the app and is kept. If there was no room for it, the person hears so. */
export async function isOpenedByShared(): Promise<boolean> {
  const { sharedIn } = host();
  const opened = sharedIn.takeOpened();
  if (!opened) return false;
  const isKept = (await sharedIn.read(opened)) !== null;
  if (!isKept) showAlert(text('mainDialogSaveError'), text('sharedWithoutRoom'));
  return isKept;
}
