/*
 * Tests the path from a device's preferred languages to texts, plural forms, dates and the locale
 * codes for editor, date library and help centre. A fake device stands in for the platform and is
 * passed to startTexts. The chosen language and the loaded catalogues are shared by the module, so
 * tests that depend on a language start with their own device.
 */
import { expect, test } from 'vitest';
import {
  getHelpLocale,
  getLocale,
  getLocaleForCommonEditor,
  getLocaleForMoment,
  getSystemLocale,
  I18NTable,
  translate,
  translateAndFormatString,
  translateUnchecked,
} from '.';
import { startTexts } from './start';
import { loadTranslations, translations } from './translations';

/** A device that prefers `tags`; `change` is its owner choosing others. */
function device(...tags: string[]) {
  // A Set calls listeners in the order in which they were added, which the test of a language
  // change relies on.
  const listeners = new Set<(tags: string[]) => void>();
  return {
    shown: '',
    list: () => tags,
    show(language: string) {
      this.shown = language;
    },
    onChange: (listener: (tags: string[]) => void) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    change: (...next: string[]) => {
      for (const listener of listeners) listener(next);
    },
  };
}

test('a key without a text shows itself', () => {
  expect(translate(I18NTable.Pinlock, 'pinlockIncorrect', { N: 1 })).toBe(
    'Passcode incorrect. 1 attempt left.',
  );
  expect(translateUnchecked(I18NTable.Alert, 'Error')).toBe('Error');
  // Every object inherits a `constructor`, so this would not return the key if the lookup accepted
  // inherited properties.
  expect(translateUnchecked(I18NTable.Alert, 'constructor')).toBe('constructor');
  // An unknown namespace throws, unlike an unknown key.
  expect(() => translateUnchecked('Nowhere' as I18NTable, 'error')).toThrow('Nowhere');
});

const alerts = import.meta.glob<{ error: string }>('./catalogues/*/Alert.json', {
  eager: true,
  import: 'default',
});

test('tests can ask for long texts', async () => {
  await startTexts(device('en-x-long'));
  expect(translate(I18NTable.Alert, 'error')).toBe('[Error xxxx]');
});

test.each([
  // device, texts, editor page, date library, help centre
  [[], 'en', 'en', 'en', 'en'],
  [['en-US', 'de'], 'en', 'en-US', 'en', 'en'],
  [['en-XA'], 'en', 'en-XA', 'en-xa', 'en'],
  [['ar'], 'ar', 'ar', 'ar', 'ar'],
  [['en-GB'], 'en', 'en-GB', 'en-gb', 'en'],
  [['fr-CA'], 'fr', 'fr-CA', 'fr-ca', 'fr'],
  [['pt-BR'], 'pt-BR', 'pt_BR', 'pt-br', 'pt-br'],
  [['pt-AO'], 'pt-PT', 'pt-AO', 'pt-ao', 'pt'],
  [['pt'], 'pt-PT', 'pt', 'pt', 'pt'],
  [['es-419'], 'es-419', 'es-419', 'es-419', 'es'],
  [['es-MX'], 'es', 'es-MX', 'es-mx', 'es'],
  [['zh-Hant-HK'], 'zh-Hant', 'zh_TW', 'zh-tw', 'zh-tw'],
  [['zh-TW'], 'zh-Hant', 'zh-TW', 'zh-tw', 'zh-tw'],
  [['zh-HK'], 'zh-Hans', 'zh-HK', 'zh-hk', 'zh-cn'],
  [['zh-Hans-CN'], 'zh-Hans', 'zh_CN', 'zh-cn', 'zh-cn'],
  [['nb-NO'], 'no', 'no-NO', 'nb-no', 'no'],
  [['nb'], 'no', 'no', 'nb', 'no'],
  [['gsw-CH'], 'gsw', 'gsw-CH', 'gsw-ch', 'de'],
])('a device that prefers %j', async (tags, texts, editor, dates, help) => {
  await startTexts(device(...tags));
  expect([getLocale(), getLocaleForCommonEditor(), getLocaleForMoment(), getHelpLocale()]).toEqual([
    texts,
    editor,
    dates,
    help,
  ]);
  expect(getSystemLocale()).toBe(tags[0] ?? 'en');
  // A locale that has no Alert.json is expected to show the English text.
  const { error } = alerts[`./catalogues/${texts}/Alert.json`] ?? { error: 'Error' };
  expect(translate(I18NTable.Alert, 'error')).toBe(error);
});

test.each([
  ['ar-EG', 2027],
  ['ar-SA-u-ca-islamic-umalqura', 2027],
  ['fa-IR', 2027],
  ['ja-JP-u-ca-japanese', 2027],
  ['th-TH', 2570],
])('dates on a device that speaks %s have the digits and days of the calendars', async (tag, year) => {
  await startTexts(device(tag));
  const format = new Intl.DateTimeFormat(getSystemLocale(), { dateStyle: 'long' });
  // Some languages write the month as a number too, so the check below only asks that day and year
  // are among the numbers. The Thai year is 2027 + 543 = 2570.
  const numbers = format.format(new Date(2027, 0, 8)).match(/\d+/g);
  expect(numbers?.map(Number)).toEqual(expect.arrayContaining([8, year]));
});

test('texts follow the device to a language that has some', async () => {
  await loadTranslations('de', {
    './catalogues/de/index.ts': async () => ({ './Alert.json': '{ "error": "Fehler" }' }),
  });
  const phone = device('ru');
  await startTexts(phone);
  const seen: string[] = [];
  // Added after startTexts, so it runs after any listener registered there and must already see
  // the new language.
  phone.onChange(() => seen.push(getLocaleForMoment(), translate(I18NTable.Alert, 'error')));
  // Russian has three plural forms, and 5 takes the last. The forms follow the device even where
  // the text isn't from a catalogue.
  expect(translateAndFormatString('{N_PLURAL:a|b|c}', { N: 5 })).toBe('c');
  phone.change('de-AT');
  expect(seen).toEqual(['de-at', 'Fehler']);
  // The device may be told its language later than the texts change, hence the polling.
  await expect.poll(() => phone.shown).toBe('de');
  // Takes the stub out of the shared translations, so that later tests don't find it.
  delete translations.de;
});

test('texts that cannot be fetched leave English in place', async () => {
  // The failed fetch must not reject here either, or the await would end the test.
  await loadTranslations('hu', { './catalogues/hu/index.ts': () => Promise.reject(new Error('offline')) });
  await startTexts(device('hu'));
  expect(translate(I18NTable.Alert, 'error')).toBe('Error');
});
