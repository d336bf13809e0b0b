/** How a language chooses a plural form: the number of forms, and the position of the one for `n`. */
interface PluralRule {
  forms: number;
  pick(n: number): number;
}

const single: PluralRule = { forms: 1, pick: () => 0 };
const oneAndRest: PluralRule = { forms: 2, pick: (n) => (n === 1 ? 0 : 1) };
const upToOneAndRest: PluralRule = { forms: 2, pick: (n) => (n <= 1 ? 0 : 1) };

const endsInTwoToFour = (n: number) => n % 10 >= 2 && n % 10 <= 4 && !(n % 100 >= 12 && n % 100 <= 14);

const eastSlavic: PluralRule = {
  forms: 3,
  pick: (n) => (n % 10 === 1 && n % 100 !== 11 ? 0 : endsInTwoToFour(n) ? 1 : 2),
};

const arabic: PluralRule = {
  forms: 6,
  pick: (n) => {
    if (n <= 2) return n;
    const lastTwo = n % 100;
    return lastTwo >= 3 && lastTwo <= 10 ? 3 : lastTwo >= 11 ? 4 : 5;
  },
};

/**
 * Rules for whole numbers, written by hand: the platform's own plural categories include some that only
 * fractions or millions take, which would shift the positions that the texts rely on.
 * A language without an entry counts like English.
 */
const rules: Readonly<Record<string, PluralRule>> = {
  ar: arabic,
  be: eastSlavic,
  cs: { forms: 3, pick: (n) => (n === 1 ? 0 : n >= 2 && n <= 4 ? 1 : 2) },
  fr: upToOneAndRest,
  id: single,
  ja: single,
  kab: upToOneAndRest,
  ko: single,
  ms: single,
  pl: { forms: 3, pick: (n) => (n === 1 ? 0 : endsInTwoToFour(n) ? 1 : 2) },
  'pt-br': upToOneAndRest,
  ru: eastSlavic,
  th: single,
  uk: eastSlavic,
  vi: single,
  zh: single,
};

/** How many plural forms a text has in a language. */
export const formsOf = (locale: string): number =>
  (rules[locale.toLowerCase()] ?? rules[locale.split('-')[0]!] ?? oneAndRest).forms;

/**
 * The position of the form for `n` among the `given` forms of a text.
 * Some translated texts give a singular and a plural where their language tells apart more forms, or none;
 * those two are chosen as in English. A single form serves every number.
 */
export function pluralForm(locale: string, n: number, given: number): number {
  const rule = rules[locale] ?? oneAndRest;
  const { pick } = given === 2 && rule.forms !== 2 ? oneAndRest : rule;
  return Math.min(pick(n), given - 1);
}
