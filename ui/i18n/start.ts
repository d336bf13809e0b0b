import type { PageHost } from '../../host/types';
import { i18n } from './I18N';
import { loadTranslations, translations } from './translations';

/**
 * Shows texts in the device's language from now on, and follows its changes. Call it once, before anything else
 * subscribes to them, and draw when it resolves: then the first texts are already in the right language.
 */
export async function startTexts(deviceLocale: PageHost['locale']): Promise<void> {
  const follow = async (tags: string[]) => {
    i18n.setPreferredLocales(tags);
    const { locale } = i18n;
    await loadTranslations(locale);
    if (locale === i18n.locale) deviceLocale.show(translations[locale] ? locale : 'en');
  };
  deviceLocale.onChange((tags) => void follow(tags));
  await follow(deviceLocale.list());
}
