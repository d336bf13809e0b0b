import { type Message, parseMessage } from './MessageFormatter';
import { formsOf } from './plurals';

/** The rules for the texts of one language. All keys have the form "Namespace.key". */
export interface LanguageRules {
  /** The scripts in which it is written, separated by bars. */
  script: string;
  /** The only quotation marks and apostrophes that it may use. */
  marks: string;
  /** Patterns that no text of ours may contain. */
  forbidden: string[];
  /** Texts that must be exactly like this, some of them in English. */
  exact: Record<string, string>;
  /** Words that a text must contain, in upper or lower case. */
  contains: Record<string, string[]>;
  /** The number of plural forms in a text, if it differs from that of the language; 0 for none. */
  forms: Record<string, number>;
  /** Pairs of keys that must have the same text. */
  same: string[][];
  /** Texts that may be the same as in English. */
  likeEnglish: string[];
}

export type Texts = Readonly<Record<string, string>>;

function* placeholdersIn(message: Message): Generator<Exclude<Message[number], string>> {
  for (const part of message) {
    if (typeof part === 'string') continue;
    yield part;
    for (const option of part.options ?? []) yield* placeholdersIn(option);
  }
}

/** Everything that a translation must keep: parameters, the number of options, markup, lines, and blanks at both ends. */
function shape(text: string): string {
  const found = new Set<string>();
  for (const { name, options } of placeholdersIn(parseMessage(text))) {
    const parameter = name.replace(/_PLURAL$/, '');
    found.add(options && parameter === name ? `${parameter}:${options.length}` : parameter);
  }
  // The order of words may change, and with it the order of tags.
  const markup =
    text.match(
      /<\/?\w+>|\n|(?<![\p{L}\p{N}_])_(?=[\p{L}\p{N}])|(?<=[\p{L}\p{N}])_(?![\p{L}\p{N}_])|\[|\]/gu,
    ) ?? [];
  return [...found, ...markup]
    .sort()
    .concat(text.match(/^\s*|\s*$/g)!)
    .join(' ');
}

const pluralForms = (text: string): number[] =>
  [...placeholdersIn(parseMessage(text))].flatMap(({ name, options }) =>
    name.endsWith('_PLURAL') ? [options?.length ?? 0] : [],
  );

/** The words alone, without names of parameters, tags and products. */
const words = (text: string) =>
  text
    .replace(/<\/?\w+>/g, '')
    .replace(/\{\w+/g, '')
    .replace(/Quilldex|Pintle|Snarfer|Google|Face ID|Touch ID/g, '');

/** Each fault of a locale's texts as "Namespace.key: reason". */
export function catalogueFaults(
  locale: string,
  english: Texts,
  texts: Texts,
  rules: LanguageRules,
): string[] {
  const faults: string[] = [];
  const script = rules.script.split('|').map((name) => `\\p{Script=${name}}`);
  const strange = new RegExp(
    `(?![${script.join('').replaceAll('Script=', 'Script_Extensions=')}])(?!\\p{Script=Latin})\\p{L}`,
    'u',
  );
  const own = new RegExp(`[${script.join('')}]`, 'u');
  const marks = [...'"\'“”„‘’‚«»‹›「」『』《》'].filter((mark) => !rules.marks.includes(mark));
  const forbidden = rules.forbidden.map((pattern) => new RegExp(pattern, 'u'));
  for (const [key, text] of Object.entries(texts)) {
    const wrong = (reason: string) => faults.push(`${key}: ${reason}`);
    const original = english[key];
    const exact = rules.exact[key];
    if (original === undefined) {
      wrong('English has no such text');
      continue;
    }
    if (exact !== undefined) {
      if (text !== exact) wrong(`should be ${JSON.stringify(exact)}`);
      continue;
    }
    if (!text.trim() && original.trim()) wrong('is empty');
    if (text !== text.normalize('NFC')) wrong('has letters put together from pieces');
    try {
      if (shape(text) !== shape(original))
        wrong(`has "${shape(text)}" where English has "${shape(original)}"`);
      const forms = rules.forms[key];
      const wanted = forms ?? formsOf(locale);
      const given = pluralForms(text);
      const isRight = forms
        ? given.length && given.every((n) => n === forms)
        : forms !== 0
          ? given.every((n) => n === wanted || n === 1)
          : !given.length;
      if (!isRight) wrong(`has ${given} plural forms for ${wanted}`);
    } catch {
      wrong('has unbalanced braces');
    }
    for (const part of rules.contains[key] ?? [])
      if (!text.toLowerCase().includes(part.toLowerCase())) wrong(`lacks ${JSON.stringify(part)}`);
    const said = words(text);
    if (text === original) {
      if (/\p{L}{2}/u.test(said) && !rules.likeEnglish.includes(key)) wrong('is still English');
      continue;
    }
    if (rules.likeEnglish.includes(key)) wrong('is listed as equal to English and isn’t');
    if (strange.test(said)) wrong(`has letters of another script: ${strange.exec(said)![0]}`);
    if (/\p{L}{3}/u.test(said) && !own.test(said)) wrong('has no letter of its own script');
    const mark = marks.find((sign) => said.includes(sign));
    if (mark) wrong(`has the mark ${mark}`);
    for (const pattern of forbidden) if (pattern.test(said)) wrong(`contains ${pattern.exec(said)![0]}`);
  }
  for (const [a, b] of rules.same) if (texts[a!] !== texts[b!]) faults.push(`${a}: should equal ${b}`);
  return faults;
}
