/**
 * What a note can be asked to hold, by the words of `contains:` tokens, and how that shows in it. A new word finds no older
 * notes offline until `version` in `datalayer/search/engine/qdSearchEngine.ts` is raised.
 */

const office = {
  fileDocument: /msword|wordprocessingml|opendocument\.text|^application\/rtf|^text\/(plain|rtf|markdown)/,
  fileSpreadsheet: /ms-excel|spreadsheetml|opendocument\.spreadsheet|^text\/csv/,
  filePresentation: /ms-powerpoint|presentationml|opendocument\.presentation/,
};
/** By the type of a file. */
const files: Readonly<Record<string, RegExp>> = {
  attachment: /./,
  filePdf: /^application\/pdf/,
  fileArchive: /zip|x-tar|x-7z|x-rar|vnd\.rar/,
  fileAudio: /^audio\//,
  fileVideo: /^video\//,
  ...office,
  fileOffice: new RegExp(
    Object.values(office)
      .map(({ source }) => source)
      .join('|'),
  ),
  fileImage: /^image\//,
  fileImageScrivo: /^application\/vnd\.quilldex\.ink/,
};
/** A person's card, as the app writes it. */
const CARD = /x-quilldex:contact\b/;
const markup: Readonly<Record<string, RegExp>> = {
  qdCrypt: /<qd-crypt/i,
  qdTodo: /<qd-todo/i,
  qdCodeblock: /--qd-codeblock:\s*true/i,
  table: /<table/i,
  list: /<[uo]l[\s>]/i,
  url: /https?:\/\//i,
  urlGoogleDrive: /https:\/\/(?:docs|drive)\.google\.com\//i,
  task: /--qd-task-group/i,
  contact: CARD,
  person: CARD,
  address: /x-quilldex:address\b/,
};
const monthsIn = (...languages: string[]): string =>
  languages
    .flatMap((language) =>
      (['long', 'short'] as const).flatMap((month) => {
        const { format } = new Intl.DateTimeFormat(language, { month, timeZone: 'UTC' });
        return Array.from({ length: 12 }, (_, i) => format(Date.UTC(2026, i)).replace('.', ''));
      }),
    )
    .join('|');
/** With a small or a capital letter at the beginning of each. */
const inEitherCase = (words: string): string =>
  words.replace(/(?<![^|])\p{Ll}/gu, (letter) => `[${letter}${letter.toUpperCase()}]`);
/** 12 Tanner Street */
const streetsAfter = 'Street|St|Road|Rd|Avenue|Ave|Lane|Drive|Square|Way|Court|Place|Terrace|Row|Quay|Hill';
/** Gerberstraße 12 */
const streetsWithin = inEitherCase('straße|strasse|str\\.|weg|platz|gasse|allee|ufer|straat|gatan|vej');
/** 12, rue des Tanneurs; Rua do Ouro 12 */
const streetsBefore = inEitherCase(
  'rue|avenue|boulevard|place|quai|rua|avenida|praça|calle|plaza|paseo|via|viale|piazza|ulica|ul\\.',
);
/** Made for the first text: the browser takes its time to name the months of nine languages. */
function makeTextSigns(): Readonly<Record<string, RegExp>> {
  // Of the languages that put the day first; English does either.
  const months = monthsIn('en', 'de', 'fr', 'es', 'it', 'pt', 'nl', 'sv', 'pl');
  return {
    numberInteger: /(?<![\d.,])\d+(?![.,]?\d)/,
    numberReal: /\d[.,]\d/,
    numberPercent: /\d\s?%/,
    numberPrice: /[$€£¥]\s?\d|\d\s?(?:[$€£¥]|EUR|USD|GBP)/,
    phoneNumber: /(?<!\d)(?:(?:\+|0)\d(?:[ ()/-]?\d){6,}|(?:\d{3}[ -])?\d{3}[ -]\d{4}(?!\d))/,
    // Begun at the edge of a word alone: a long text without blanks takes for ever otherwise.
    email: /(?<![\w.+-])[\w.+-]{1,64}@[\w-]+\.\w/,
    date: new RegExp(
      [
        String.raw`\b\d{4}-\d{2}-\d{2}\b`,
        String.raw`\b\d{1,2}[./]\d{1,2}[./](?:\d{4}|\d{2})\b`,
        String.raw`(?<!\d)\d{1,2}(?:\.|st|nd|rd|th)? (?:de |of )?(?:${months})(?!\p{L})`,
        String.raw`(?<!\p{L})(?:${monthsIn('en')})\.? \d{1,2}(?!\d)`,
      ].join('|'),
      'u',
    ),
    time: /\b(?:[01]?\d|2[0-3]):[0-5]\d\b/,
    address: new RegExp(
      [
        String.raw`(?<!\d)\d{1,4}[a-z]? (?:\p{Lu}[\p{L}\u2019']+ ){1,3}(?:${streetsAfter})(?!\p{L})`,
        String.raw`(?<![\p{L}-])\p{Lu}[\p{L}-]{0,60}? ?(?:${streetsWithin}) ?\d{1,4}(?!\d)`,
        String.raw`(?<!\p{L})(?:${streetsBefore}) (?:\p{L}+[ \u2019']){0,3}\p{Lu}\p{L}+,? \d{1,4}(?!\d)`,
        String.raw`(?<!\d)\d{1,4},? (?:${streetsBefore}) (?:\p{L}+[ \u2019']){0,3}\p{Lu}`,
      ].join('|'),
      'u',
    ),
    /** Others can't be told from words. */
    person:
      /(?<!\p{L})(?:Mr|Mrs|Ms|Miss|Dr|Prof|Herr|Frau|Mme|Monsieur|Madame|Señora?|Sra?|Dona|Signora?|Pan|Pani|Mevrouw|Meneer)\.? \p{Lu}\p{Ll}/u,
    flightNumber: /\b[A-Z]{2} ?\d{3,4}\b/,
  };
}
let textSigns: ReturnType<typeof makeTextSigns> | undefined;

/** Whether the word is for files, which are known of a note before its text is. */
export const isFileContent = (word: string): boolean => Object.hasOwn(files, word);

/** The words for what the note holds. Names of places can't be told from others, so they are never among them. */
export function contentsOf(note: {
  content: string;
  plainText: string;
  mimes: readonly string[];
  source?: string | null | undefined;
}): Set<string> {
  const found = new Set<string>();
  const look = (signs: Readonly<Record<string, RegExp>>, where: string) => {
    for (const [word, sign] of Object.entries(signs)) if (sign.test(where)) found.add(word);
  };
  look(markup, note.content);
  look((textSigns ??= makeTextSigns()), note.plainText);
  for (const mime of note.mimes) look(files, mime);
  if (note.source?.startsWith('web.clip')) found.add('webclip');
  return found;
}
