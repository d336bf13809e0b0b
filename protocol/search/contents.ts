/** What a note can be asked to hold, by the words of `contains:` tokens, and how that shows in it. */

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
const markup: Readonly<Record<string, RegExp>> = {
  qdCrypt: /<qd-crypt/i,
  qdTodo: /<qd-todo/i,
  qdCodeblock: /--qd-codeblock:\s*true/i,
  table: /<table/i,
  list: /<[uo]l[\s>]/i,
  url: /https?:\/\//i,
  urlGoogleDrive: /https:\/\/(?:docs|drive)\.google\.com\//i,
  task: /--qd-task-group/i,
};
const text: Readonly<Record<string, RegExp>> = {
  numberInteger: /(?<![\d.,])\d+(?![.,]?\d)/,
  numberReal: /\d[.,]\d/,
  numberPercent: /\d\s?%/,
  numberPrice: /[$€£¥]\s?\d|\d\s?(?:[$€£¥]|EUR|USD|GBP)/,
  phoneNumber: /(?<!\d)(?:\+|0)\d(?:[ ()/-]?\d){6,}/,
  email: /[\w.+-]+@[\w-]+\.\w/,
  date: /\b\d{4}-\d{2}-\d{2}\b|\b\d{1,2}[./]\d{1,2}[./](?:\d{4}|\d{2})\b/,
  time: /\b(?:[01]?\d|2[0-3]):[0-5]\d\b/,
  flightNumber: /\b[A-Z]{2} ?\d{3,4}\b/,
};

/** Whether the word is for files, which are known of a note before its text is. */
export const isFileContent = (word: string): boolean => Object.hasOwn(files, word);

/** The words for what the note holds. Names of people and places can't be told from others, so they are never among them. */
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
  look(text, note.plainText);
  for (const mime of note.mimes) look(files, mime);
  if (note.source?.startsWith('web.clip')) found.add('webclip');
  return found;
}
