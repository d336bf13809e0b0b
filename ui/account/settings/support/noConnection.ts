import { showNoConnection } from '../../../kit';
import { text } from '../texts';

export const alertNoConnection = (): void => showNoConnection(text('needInternet'));
