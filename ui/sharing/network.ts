import { I18NTable, translate } from '../i18n';
import { host, showAlert, showNoConnection } from '../kit';

/** Says so and answers false where something needs the service and the network isn't known to be there. */
export function checkConnection(): boolean {
  if (host().network.isInternetReachable === true) return true;
  showNoConnection(translate(I18NTable.Errors, 'error_No_Network'));
  return false;
}
export const showError = (message: string): void => showAlert(translate(I18NTable.Alert, 'error'), message);
