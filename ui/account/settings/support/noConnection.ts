import { I18NTable, translate } from '../../../i18n';
import { host, showAlert } from '../../../kit';
import { text } from '../texts';

export const alertNoConnection = (): void =>
  showAlert(text('noConnection'), text('needInternet'), [
    { text: translate(I18NTable.Alert, 'alertOKButtonTitle') },
  ]);
/** As long as nothing is known of the network, a page may be tried. */
export const isOffline = (): boolean => {
  const { type, isInternetReachable } = host().network;
  return type !== 'unknown' && isInternetReachable === false;
};
