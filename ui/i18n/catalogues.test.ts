import { expect, test } from 'vitest';
import { type Message, parseMessage } from './MessageFormatter';
import { I18NTable } from './namespaces';
import type { StringCatalogue } from './translations';

const files = import.meta.glob<StringCatalogue>('./catalogues/*/*.json', { eager: true, import: 'default' });
const locales = [...new Set(Object.keys(files).map((path) => path.split('/')[2]!))];
const namespaces = Object.values(I18NTable);
const catalogue = (locale: string, namespace: string) =>
  files[`./catalogues/${locale}/${namespace}.json`] ?? {};

/** Texts that are rightly spelled like their keys. */
const likeTheirKeys = ['Alert.Loading', 'ContactEditorScreen.saving'];

/** What a translation has to keep: parameters, the number of options by value, markup, blanks at the edges. */
function shape(text: string): string {
  const found = new Set<string>();
  const visit = (message: Message) => {
    for (const part of message) {
      if (typeof part === 'string') continue;
      const parameter = part.name.replace(/_PLURAL$/, '');
      const byValue = part.options && parameter === part.name;
      found.add(byValue ? `${parameter}:${part.options!.length}` : parameter);
      part.options?.forEach(visit);
    }
  };
  visit(parseMessage(text));
  const markup = text.match(/<\/?\w+>/g) ?? [];
  return [...found]
    .sort()
    .concat(markup, text.match(/^\s*|\s*$/g)!)
    .join(' ');
}

test.each(locales)('every namespace has its texts in "%s"', (locale) => {
  const paths = Object.keys(files).filter((path) => path.startsWith(`./catalogues/${locale}/`));
  expect(paths.sort()).toEqual(namespaces.map((name) => `./catalogues/${locale}/${name}.json`).sort());
});

test.each(locales)('texts in "%s" have the keys, parameters and markup of the English ones', (locale) => {
  for (const name of namespaces) {
    const english = catalogue('en', name);
    const texts = catalogue(locale, name);
    expect(Object.keys(texts), name).toEqual(Object.keys(english));
    for (const [key, text] of Object.entries(texts)) {
      expect(shape(text), `${name}.${key}`).toBe(shape(english[key]!));
    }
  }
});

test('no text is missing or a mere copy of its key', () => {
  const suspicious = namespaces.flatMap((name) =>
    Object.entries(catalogue('en', name))
      .filter(([key, text]) => !text.trim() || text === key)
      .map(([key]) => `${name}.${key}`),
  );
  expect(suspicious.sort()).toEqual(likeTheirKeys);
});
