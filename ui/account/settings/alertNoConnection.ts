/*
 * Tells the person that an internet connection is needed, with one button to dismiss.
 */
import { I18NTable, translate } from '../../i18n';
import { showAlert } from '../../kit';
import { text } from './texts';

export const alertNoConnection = (): void =>
  showAlert(text('noConnection'), text('needInternet'), [
    { text: translate(I18NTable.Alert, 'alertOKButtonTitle') },
  ]);
