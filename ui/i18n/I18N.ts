import { MessageFormatter } from './MessageFormatter';
import type { I18NTable } from './namespaces';
import { translations } from './translations';

/** One of the languages that the device's owner prefers. */
interface DeviceLocale {
  languageCode: string;
  countryCode?: string;
  languageTag: string;
}

/** Undefined if the tag is empty, or if formats for numbers and dates would reject it. */
function deviceLocale(languageTag = ''): DeviceLocale | undefined {
  try {
    const { language, region } = new Intl.Locale(languageTag);
    // Our texts contain Western digits, and the days in calendars and due dates are those of Western months: other ones wouldn't
    // fit beside them. In Thailand only the years differ.
    const { calendar, numberingSystem } = new Intl.DateTimeFormat(languageTag).resolvedOptions();
    const isFit = numberingSystem === 'latn' && (calendar === 'gregory' || calendar === 'buddhist');
    const fitting = { calendar: 'gregory', numberingSystem: 'latn' };
    const tag = isFit ? languageTag : `${new Intl.Locale(languageTag, fitting)}`;
    return { languageCode: language, countryCode: region, languageTag: tag };
  } catch {
    return undefined;
  }
}

/** The locale whose plural rules a display locale takes, where that isn't the locale itself. */
const formatterLocales: Readonly<Record<string, string>> = {
  'zh-Hans': 'zh',
  'zh-Hant': 'zh',
  'pt-PT': 'pt',
  'pt-BR': 'pt-br',
  gsw: 'de',
};

function formatterLocaleOf(displayLocale: string): string {
  const locale = formatterLocales[displayLocale] ?? displayLocale;
  return locale === 'pt-br' ? locale : locale.split('-', 1)[0]!;
}

/** Turns the device's preferred languages into the locales that texts, plurals, numbers and dates take. */
class I18N {
  /** The display locale: the key of the catalogues that are shown. */
  locale = 'en';
  /** The device's own language tag. */
  systemLocale = 'en';
  formatterLocale = 'en';
  formatter = new MessageFormatter('en');

  private preferred?: DeviceLocale;

  /** Takes the device's language tags, most preferred first. Only the first one counts. */
  setPreferredLocales(tags: readonly string[]): void {
    this.preferred = deviceLocale(tags[0]);
    this.locale = this.getCurrentLocale();
    this.systemLocale = this.getOSLocale();
    this.formatterLocale = formatterLocaleOf(this.locale);
    this.formatter = new MessageFormatter(this.formatterLocale);
  }

  /** The text as it is stored, or the key itself where the catalogue has none. */
  translate(namespace: I18NTable, key: string): string {
    const catalogue = (translations[this.locale] ?? translations.en!)(namespace);
    if (!catalogue) throw new Error(`Unknown text namespace: ${namespace}`);
    return Object.hasOwn(catalogue, key) ? catalogue[key]! : key;
  }

  private getCurrentLocale(): string {
    if (!this.preferred) return 'en';
    const { languageCode, languageTag } = this.preferred;
    // No device uses this tag. It lets tests show long texts everywhere.
    if (languageTag === 'en-x-long') return 'en-xa';
    if (languageCode === 'zh') {
      return /^zh-(tw|hant)/i.test(this.getOSLocale()) ? 'zh-Hant' : 'zh-Hans';
    }
    const base = languageCode === 'nb' ? 'no' : languageCode;
    const suffix = I18N.getLanguageSuffix(this.preferred);
    return suffix ? `${base}-${suffix}` : base;
  }

  private getOSLocale(): string {
    return this.preferred?.languageTag ?? 'en';
  }

  private static getLanguageSuffix({ languageCode, countryCode }: DeviceLocale): string | undefined {
    switch (languageCode) {
      case 'pt':
        return countryCode === 'BR' ? 'BR' : 'PT';
      case 'es':
        return countryCode === '419' ? '419' : undefined;
      default:
        return undefined;
    }
  }
}

/** The one instance, shared by the whole UI. English until the device's languages are known. */
export const i18n = new I18N();
