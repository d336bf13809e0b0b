/*
 * Holds the catalogues of all locales against the list of namespaces, the English texts and the
 * rules of each language. The files are collected by globs when the module loads, so a new locale
 * folder gets its tests without a change here. English is checked for missing texts first; the
 * translations are then compared with it key by key.
 */
import { expect, test } from 'vitest';
import { catalogueFaults, type LanguageRules, type Texts } from './catalogueFaults';
import { I18NTable } from './namespaces';

const files = import.meta.glob<Texts>('./catalogues/*/*.json', { eager: true, import: 'default' });
const rules = import.meta.glob<LanguageRules>('./rules/*.json', { eager: true, import: 'default' });
/**
 * A glob without a match gives an empty object, so a missing late.json means that no text is owed.
 * The file maps a key to the locales that still lack its translation.
 */
const [[, late = {}] = []] = Object.entries(
  import.meta.glob<Record<string, string[]>>('./late.json', { eager: true, import: 'default' }),
);
const [[, translatedFrom] = []] = Object.entries(
  import.meta.glob<Texts>('./translatedFrom.json', { eager: true, import: 'default' }),
);
/**
 * "./catalogues/ar/Alert.json" splits into ".", "catalogues", "ar" and the file name, hence index
 * 2.
 */
const locales = [...new Set(Object.keys(files).map((path) => path.split('/')[2]!))];
const translated = locales.filter((locale) => locale !== 'en');
const namespaces = Object.values(I18NTable);

/** All texts of a locale by "Namespace.key". */
const textsOf = (locale: string): Texts =>
  Object.fromEntries(
    namespaces.flatMap((name) =>
      Object.entries(files[`./catalogues/${locale}/${name}.json`] ?? {}).map(([key, text]) => [
        `${name}.${key}`,
        text,
      ]),
    ),
  );
const english = textsOf('en');

/** Texts that tell people to press a button, with the text of that button. */
const buttonsNamedIn = {
  'Login.createAccountTerms': 'Login.createAccountButton',
  'Login.passwordExpiredErrorMessage': 'Login.forgotPassword',
  'NoteList.emptyNoteListSubTitle': 'MainNavigation.newNoteButtonTitle',
  'Tags.emptyTagsDescriptionSub': 'Actions.newTagActionTitle',
  'Tasks.tooltipTaskTourThirdStepBody': 'NoteEditor.formatbarInsertButtonTitle',
  'TemplateScreen.noOwnTemplates': 'NoteEditor.noteEditorSaveAsTemplate',
  'WorkChat.emptyWorkChatListDescriptionSub': 'Actions.newWorkChatActionTitle',
};

/** Texts that are rightly spelled like their keys. */
const likeTheirKeys = ['Alert.Loading', 'ContactEditorScreen.saving'];

test.each(locales)('every namespace has its texts in "%s"', (locale) => {
  const paths = Object.keys(files).filter((path) => path.startsWith(`./catalogues/${locale}/`));
  // Fails for a file without a namespace as well as for a namespace without a file.
  expect(paths.sort()).toEqual(namespaces.map((name) => `./catalogues/${locale}/${name}.json`).sort());
});

test('no text is missing or a mere copy of its key', () => {
  const suspicious = Object.entries(english).filter(
    ([key, text]) => !text.trim() || text === key.split('.')[1],
  );
  // The expected list isn't sorted here, so it must be kept in alphabetical order. An entry that
  // no longer applies fails too.
  expect(suspicious.map(([key]) => key).sort()).toEqual(likeTheirKeys);
});

test.runIf(translated.length)(
  'the translations know of each change of the English texts; else run `npm run texts`',
  () => {
    expect(translatedFrom).toEqual(english);
  },
);

test.each(translated)('"%s" is whole, and written by its own rules', (locale) => {
  const texts = textsOf(locale);
  // Compares arrays, so the keys must also come in the same order as in English.
  expect(Object.keys(texts)).toEqual(Object.keys(english));
  const owed = Object.entries(late).filter(([, who]) => who.includes(locale));
  const present = { ...texts };
  // Owed texts are removed from a copy only after the comparison of keys: they must exist in the
  // catalogue, but their content isn't judged yet.
  for (const [key] of owed) delete present[key];
  expect(catalogueFaults(locale, english, present, rules[`./rules/${locale}.json`]!)).toEqual([]);
});

test.each(translated)('"%s" names buttons by the words that they bear', (locale) => {
  const texts = textsOf(locale);
  const { exact, contains } = rules[`./rules/${locale}.json`]!;
  // Skips keys whose wording the rules already fix, and texts still equal to the English ones. For
  // the others the button's text must occur exactly, including upper and lower case.
  const wrong = Object.entries(buttonsNamedIn).filter(
    ([key, button]) =>
      !(key in exact || key in contains || texts[key] === english[key]) &&
      !texts[key]!.includes(texts[button]!),
  );
  expect(wrong.map(([key, button]) => `${texts[key]} (${texts[button]})`)).toEqual([]);
});
