import { textsOf } from '../../i18n';
import { host, showAlert } from '../../kit';

const text = textsOf('ShareExtension');

/** Whether the app was opened by something shared, which is stored now. If there was no room, the user is told. */
export async function isOpenedByShared(): Promise<boolean> {
  const { sharedIn } = host();
  const opened = sharedIn.takeOpened();
  if (!opened) return false;
  const isKept = (await sharedIn.read(opened)) !== null;
  if (!isKept) showAlert(text('mainDialogSaveError'), text('sharedWithoutRoom'));
  return isKept;
}
