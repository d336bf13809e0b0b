import { createLogger } from '../../core/logger';
import english from './catalogues/en';
import type { I18NTable } from './namespaces';
import { pseudoCatalogue } from './pseudoLocale';

/** The texts of one namespace in one locale, by key, in the order of the English ones. Never changed. */
export type StringCatalogue = Readonly<Record<string, string>>;

/** Gives a locale's catalogue of a namespace, and nothing for anything that is no namespace. */
type NamespaceSelector = (namespace: I18NTable) => StringCatalogue | undefined;

/** What the index of a locale's folder exports: the text of each file, by path. */
type CatalogueFiles = Readonly<Record<string, string>>;

const log = createLogger('i18n');

/** Makes each catalogue when it is first asked for, and keeps it. */
function selector(make: NamespaceSelector): NamespaceSelector {
  const kept = new Map<I18NTable, StringCatalogue>();
  return (namespace) => {
    let catalogue = kept.get(namespace);
    if (!catalogue && (catalogue = make(namespace))) kept.set(namespace, catalogue);
    return catalogue;
  };
}

const fromFiles = (files: CatalogueFiles): NamespaceSelector =>
  selector((namespace) => {
    const file = files[`./${namespace}.json`];
    return file === undefined ? undefined : JSON.parse(file);
  });

const en = fromFiles(english);

/** The catalogues by display locale. The keys are compared exactly: "pt-BR", not "pt-br". */
export const translations: Record<string, NamespaceSelector> = {
  en,
  'en-xa': selector((namespace) => {
    const catalogue = en(namespace);
    return catalogue && pseudoCatalogue(catalogue);
  }),
};

/** One file for each translated locale, fetched when it is first shown. */
const translated = import.meta.glob<CatalogueFiles>(
  ['./catalogues/*/index.ts', '!./catalogues/en/index.ts'],
  { import: 'default' },
);

/** Fetches a locale's texts unless they are here. English stands in until then, and for locales without texts. */
export async function loadTranslations(locale: string, sources = translated): Promise<void> {
  const load = sources[`./catalogues/${locale}/index.ts`];
  if (!load || translations[locale]) return;
  try {
    translations[locale] = fromFiles(await load());
  } catch (error) {
    log.error(`Couldn't load the texts of "${locale}"; English is shown instead`, error);
  }
}
