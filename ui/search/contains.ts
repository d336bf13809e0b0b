import { I18NTable, translate } from '../i18n';

/** What a note can be asked to hold: the word that a search text has for it, and the key of its title. */
const titleKeys: Readonly<Record<string, string>> = {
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

/** Empty for a word that means nothing. */
export const containsTitle = (word: string): string =>
  Object.hasOwn(titleKeys, word) ? translate(I18NTable.Search, titleKeys[word]!) : '';
