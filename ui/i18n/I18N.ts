import { type DeviceLocale, onPreferredLocalesChange, preferredLocales } from '../../host/locales';
import { MessageFormatter } from './MessageFormatter';
import type { I18NTable } from './namespaces';
import { translations } from './translations';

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

/** Holds the locale that the device's owner prefers, and follows its changes. */
export class I18N {
  /** The display locale: the key of the catalogues that are shown. */
  locale!: string;
  /** The device's own language tag. */
  systemLocale!: string;
  formatterLocale!: string;
  formatter!: MessageFormatter;

  constructor() {
    this.recompute();
    onPreferredLocalesChange(() => this.recompute());
  }

  private recompute(): void {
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

  getCurrentLocale(): string {
    const preferred = preferredLocales()[0];
    if (!preferred) return 'en';
    const { languageCode } = preferred;
    if (languageCode === 'zh') {
      return /^zh-(tw|hant)/i.test(this.getOSLocale()) ? 'zh-Hant' : 'zh-Hans';
    }
    const base = languageCode === 'nb' ? 'no' : languageCode;
    const suffix = I18N.getLanguageSuffix(preferred);
    return suffix ? `${base}-${suffix}` : base;
  }

  getOSLocale(): string {
    return preferredLocales()[0]?.languageTag || 'en';
  }

  static getLanguageSuffix({ languageCode, countryCode }: DeviceLocale): string | undefined {
    switch (languageCode.toLowerCase()) {
      case 'pt':
        return countryCode?.toLowerCase() === 'br' ? 'BR' : 'PT';
      case 'es':
        return countryCode === '419' ? '419' : undefined;
      default:
        return undefined;
    }
  }
}
