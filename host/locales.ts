/** One of the languages that the device's owner prefers, as the platform reports it. */
export interface DeviceLocale {
  languageCode: string;
  countryCode?: string;
  scriptCode?: string;
  languageTag: string;
}

type Listener = () => void;

let chosen: readonly DeviceLocale[] | undefined;
const listeners = new Set<Listener>();
const notify = () => {
  for (const listener of listeners) listener();
};

/** Splits a language tag such as "zh-Hant-TW"; nothing when it is none. */
export function deviceLocale(languageTag: string): DeviceLocale | undefined {
  try {
    const { language, region, script } = new Intl.Locale(languageTag);
    return { languageCode: language, countryCode: region, scriptCode: script, languageTag };
  } catch {
    return undefined;
  }
}

/** The device's preferred locales, most preferred first. */
export function preferredLocales(): readonly DeviceLocale[] {
  if (chosen) return chosen;
  const tags = globalThis.navigator?.languages ?? [];
  return tags.flatMap((tag) => deviceLocale(tag) ?? []);
}

/** Puts these tags in the place of the device's own until called without any, and announces the change. */
export function overridePreferredLocales(tags?: readonly string[]): void {
  chosen = tags?.flatMap((tag) => deviceLocale(tag) ?? []);
  notify();
}

/** Calls `listener` on each later change of the preferred locales, in the order of subscription. */
export function onPreferredLocalesChange(listener: Listener): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

globalThis.addEventListener?.('languagechange', notify);
