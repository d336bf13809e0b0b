/**
 * The app's texts. They are written in English, in `catalogues/en`; `npm run texts` then puts new and changed ones into the other
 * languages. `late.json` lists what is still to be translated, and `rules` what a language must or may not contain.
 */
import { i18n } from './I18N';
import type { MessageParams } from './MessageFormatter';
import { I18NTable, type TextKey } from './namespaces';

export { I18NTable, type TextKey };

/** The text of `key` for the user's language, filled with `params`. */
export function translate<Table extends I18NTable>(
  namespace: Table,
  key: TextKey<Table>,
  params?: MessageParams,
): string {
  return translateUnchecked(namespace, key, params);
}
/** `translate` for a file whose texts are all in one group: `const text = textsOf('Tags')`. */
export const textsOf =
  <Table extends I18NTable>(namespace: Table) =>
  (key: TextKey<Table>, params?: MessageParams): string =>
    translateUnchecked(namespace, key, params);

/** For keys that come from outside the app. If there is no text, the key itself is returned. */
export function translateUnchecked(namespace: I18NTable, key: string, params: MessageParams = {}): string {
  return translateAndFormatString(i18n.translate(namespace, key), params);
}

/** Fills a text that doesn't come from the catalogues, but has the same syntax. */
export function translateAndFormatString(text: string, params: MessageParams = {}): string {
  return i18n.formatter.format(text, params);
}

/** The locale whose texts are shown, such as "de" or "pt-BR". */
export const getLocale = (): string => i18n.locale;

/** The device's own language tag, such as "de-CH": for numbers and dates. */
export const getSystemLocale = (): string => i18n.systemLocale;

/** The locale handed to the editor page. */
export function getLocaleForCommonEditor(): string {
  const tag = i18n.systemLocale;
  const lower = tag.toLowerCase();
  if (lower.startsWith('zh-hans')) return 'zh_CN';
  if (lower.startsWith('zh-hant')) return 'zh_TW';
  if (lower.startsWith('pt-br')) return 'pt_BR';
  if (lower === 'nb' || lower.startsWith('nb-')) return `no${tag.slice(2)}`;
  return tag;
}

/** The locale of dates, as the activity log names it. */
export function getLocaleForMoment(): string {
  const lower = i18n.systemLocale.toLowerCase();
  if (lower.startsWith('zh-hans')) return 'zh-cn';
  if (lower.startsWith('zh-hant')) return 'zh-tw';
  if (lower.startsWith('en-us')) return 'en';
  return lower;
}

/** The locale in the addresses of the help centre. */
export function getHelpLocale(): string {
  if (i18n.locale === 'zh-Hant') return 'zh-tw';
  if (i18n.locale === 'zh-Hans') return 'zh-cn';
  return i18n.formatterLocale;
}
