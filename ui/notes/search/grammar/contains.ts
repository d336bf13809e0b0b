/*
 * Ties the words that may follow `contains:` in a search to their translated titles. A query is
 * first cut down to its word, and the word is then looked up in the table of title keys. The word
 * table also supplies the type, so both tables are checked against each other when types are
 * checked.
 */
import { I18NTable, type TextKey, translate } from '../../../i18n';

/** What a note can be asked to hold, by the word that a search text has for it. */
export const SearchContainsFilter = {
  QdCrypt: 'qdCrypt',
  QdTodo: 'qdTodo',
  QdCode: 'qdCodeblock',
  Attachments: 'attachment',
  FilePdf: 'filePdf',
  FileArchive: 'fileArchive',
  FileAudio: 'fileAudio',
  FileVideo: 'fileVideo',
  FileDocument: 'fileDocument',
  FileSpreadsheet: 'fileSpreadsheet',
  FilePresentation: 'filePresentation',
  FileOffice: 'fileOffice',
  FileImage: 'fileImage',
  FileImageScrivo: 'fileImageScrivo',
  Table: 'table',
  List: 'list',
  Webclip: 'webclip',
  Url: 'url',
  UrlGoogleDrive: 'urlGoogleDrive',
  NumberInteger: 'numberInteger',
  NumberReal: 'numberReal',
  NumberPercent: 'numberPercent',
  PhoneNumber: 'phoneNumber',
  Email: 'email',
  Address: 'address',
  Date: 'date',
  Time: 'time',
  Person: 'person',
  Location: 'location',
  NumberPrice: 'numberPrice',
  FlightNumber: 'flightNumber',
  Task: 'task',
  TaskCompleted: 'taskCompleted',
  TaskNotCompleted: 'taskNotCompleted',
  Contact: 'contact',
} as const;
/**
 * A union of the values, not of the property names: 'qdCodeblock' belongs to it, 'QdCode' doesn't.
 */
export type SearchContainsFilter = (typeof SearchContainsFilter)[keyof typeof SearchContainsFilter];

/**
 * Keyed by the word, since that is what a query holds. The Record type demands an entry for each
 * word, so a new one without a title doesn't compile.
 */
const titleKeys: Readonly<Record<SearchContainsFilter, TextKey<'Search'>>> = {
  qdCrypt: 'containsEncrypted',
  qdTodo: 'containsTodoList',
  qdCodeblock: 'containsCodeblock',
  attachment: 'containsAttachment',
  filePdf: 'containsPdf',
  fileArchive: 'containsArchive',
  fileAudio: 'containsAudio',
  fileVideo: 'containsVideo',
  fileDocument: 'containsDocument',
  fileSpreadsheet: 'containsSpreadsheet',
  filePresentation: 'containsPresentation',
  fileOffice: 'containsOffice',
  fileImage: 'containsImage',
  fileImageScrivo: 'containsImagePendoc',
  table: 'containsTable',
  list: 'containsList',
  webclip: 'containsWebclip',
  url: 'containsUrl',
  urlGoogleDrive: 'containsGoogleDrive',
  numberInteger: 'containsInteger',
  numberReal: 'containsRealNumber',
  numberPercent: 'containsPercent',
  phoneNumber: 'containsPhone',
  email: 'containsEmail',
  address: 'containsAddress',
  date: 'containsDate',
  time: 'containsTime',
  person: 'containsPerson',
  location: 'containsLocation',
  numberPrice: 'containsPrice',
  flightNumber: 'containsFlightNumber',
  task: 'containsTask',
  taskCompleted: 'containsTaskCompleted',
  taskNotCompleted: 'containsTaskNotCompleted',
  contact: 'containsContact',
};

/** The word of a `contains:` token, which may stand in quotes or alone. */
export const getContainsTypeFromQuery = (query: string): string =>
  query.split('"')[1] || query.split(':')[1] || query;

/** Empty for a word that means nothing. */
export function getContainsFilterTitle(query: string | null | undefined): string {
  // Takes a whole query or a bare word: `contains:"table"` is cut at the quotes, `contains:table`
  // at the colon, and `table` has neither and is used as it is. That is why FilterSelectContains
  // can pass plain words.
  const type = getContainsTypeFromQuery(query ?? '');
  // Words may come from typed text, so only the table's own keys count. A plain lookup of
  // `constructor` would find an inherited member and pass it on as a key.
  return Object.hasOwn(titleKeys, type)
    ? translate(I18NTable.Search, titleKeys[type as SearchContainsFilter])
    : '';
}
