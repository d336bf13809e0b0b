import { I18NTable, translate } from '../i18n';

export const text = (key: string, params?: Record<string, string>) => translate(I18NTable.Login, key, params);
