// Brings the translated texts into line with the English ones, which alone are written along with a screen:
//   npm run texts              after any change of an English text
//   npm run texts -- new de    begins a language
// A new text stands in English in every language, and a reworded one keeps its old translation, until it is
// translated and taken out of `late.json`.
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const folder = join('ui', 'i18n');
const catalogues = join(folder, 'catalogues');
const read = (file) => JSON.parse(readFileSync(file, 'utf8'));
const write = (file, value) => writeFileSync(file, `${JSON.stringify(value, null, 2)}\n`);
const orNothing = (file) => (existsSync(file) ? read(file) : {});

const lateFile = join(folder, 'late.json');
/** The English texts that the translations were made from. */
const sourceFile = join(folder, 'translatedFrom.json');
const late = orNothing(lateFile);
const source = orNothing(sourceFile);

const names = readdirSync(join(catalogues, 'en')).filter((name) => name.endsWith('.json'));
const english = Object.fromEntries(names.map((name) => [name, read(join(catalogues, 'en', name))]));

const [command, begun] = process.argv.slice(2);
if (command === 'new') {
  const rules = join(folder, 'rules', `${begun}.json`);
  if (!existsSync(rules)) throw new Error(`There are no rules for "${begun}"`);
  const place = join(catalogues, begun);
  if (existsSync(place)) throw new Error(`"${begun}" has been begun already`);
  const { exact } = read(rules);
  mkdirSync(place);
  writeFileSync(
    join(place, 'index.ts'),
    readFileSync(join(catalogues, 'en', 'index.ts'), 'utf8').replace('English texts', 'texts'),
  );
  for (const name of names) {
    const texts = Object.entries(english[name]).map(([key, text]) => [
      key,
      exact[`${name.slice(0, -5)}.${key}`] ?? text,
    ]);
    write(join(place, name), Object.fromEntries(texts));
  }
}

const locales = readdirSync(catalogues).filter((name) => name !== 'en');
const now = {};
const owed = {};
for (const name of names)
  for (const [key, text] of Object.entries(english[name])) {
    const id = `${name.slice(0, -5)}.${key}`;
    now[id] = text;
    const changed = id in source && source[id] !== text;
    owed[id] = new Set(changed ? locales.filter((locale) => locale !== begun) : late[id]);
  }
for (const locale of locales)
  for (const name of names) {
    const file = join(catalogues, locale, name);
    const old = orNothing(file);
    const texts = Object.entries(english[name]).map(([key, text]) => {
      if (!(key in old)) owed[`${name.slice(0, -5)}.${key}`].add(locale);
      return [key, old[key] ?? text];
    });
    write(file, Object.fromEntries(texts));
  }
write(sourceFile, now);
const open = Object.entries(owed).filter(([, who]) => who.size);
write(lateFile, Object.fromEntries(open.map(([id, who]) => [id, [...who].sort()])));
console.log(`${locales.length} languages, ${open.length} texts are late`);
