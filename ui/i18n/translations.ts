import english from './catalogues/en';
import type { I18NTable } from './namespaces';
import { pseudoCatalogue } from './pseudoLocale';

/** The texts of one namespace in one locale, by key, in the order of the English ones. Never changed. */
export type StringCatalogue = Readonly<Record<string, string>>;

/** Gives a locale's catalogue of a namespace, and nothing for anything that is no namespace. */
export type NamespaceSelector = (namespace: I18NTable) => StringCatalogue | undefined;

/** Each catalogue is made when first asked for, and kept. */
function selector(make: NamespaceSelector): NamespaceSelector {
  const kept = new Map<I18NTable, StringCatalogue>();
  return (namespace) => {
    let catalogue = kept.get(namespace);
    if (!catalogue && (catalogue = make(namespace))) kept.set(namespace, catalogue);
    return catalogue;
  };
}

const fromFiles = (files: Readonly<Record<string, string>>): NamespaceSelector =>
  selector((namespace) => {
    const file = files[`./${namespace}.json`];
    return file === undefined ? undefined : JSON.parse(file);
  });

const en = fromFiles(english);

/** The catalogues by locale. The keys are compared exactly: "pt-BR", not "pt-br". */
export const translations: Record<string, NamespaceSelector> = {
  en,
  'en-xa': selector((namespace) => {
    const catalogue = en(namespace);
    return catalogue && pseudoCatalogue(catalogue);
  }),
};
