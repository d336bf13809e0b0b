/**
 * Finds the name of a first notebook by the browser's language, from the most exact tag to the
 * bare language, and falls back to English. Keys must be in lower case, since the header is
 * lowered before the lookup.
 */
const names = new Map([
  ['ar', 'دفتر ملاحظاتي'],
  ['be', 'Мой нататнік'],
  ['cs', 'Můj zápisník'],
  ['da', 'Min notesbog'],
  ['de', 'Mein Notizbuch'],
  ['es', 'Mi libreta'],
  ['fi', 'Oma muistikirja'],
  ['fr', 'Mon carnet de notes'],
  ['id', 'Buku catatan saya'],
  ['it', 'Il mio taccuino'],
  ['ja', 'マイノートブック'],
  ['kab', 'Imedlis-iw n tezmilin'],
  ['ko', '내 노트북'],
  ['ms', 'Buku nota saya'],
  ['nb', 'Min notatbok'],
  ['nl', 'Mijn notitieboek'],
  ['no', 'Min notatbok'],
  ['pl', 'Mój notatnik'],
  ['pt', 'O meu caderno'],
  ['pt-br', 'Meu caderno'],
  ['ru', 'Мой блокнот'],
  ['sv', 'Min anteckningsbok'],
  ['th', 'สมุดโน้ตของฉัน'],
  ['tr', 'Not defterim'],
  ['uk', 'Мій блокнот'],
  ['vi', 'Sổ tay của tôi'],
  ['zh', '我的笔记本'],
  ['zh-hant', '我的筆記本'],
  ['zh-tw', '我的筆記本'],
]);

/** What a new account's only notebook is called. As in the app, the first language that the browser names counts. */
export function firstNotebookName(acceptLanguage = ''): string {
  const subtags = acceptLanguage.toLowerCase().split(/[,;]/, 1)[0]!.trim().split('-');
  // `de-CH,de;q=0.9` becomes `de-ch`, which has no entry, then `de`, which has. `zh-Hant-HK` stops
  // at `zh-hant`, before the plain `zh`.
  for (; subtags.length; subtags.pop()) {
    const name = names.get(subtags.join('-'));
    if (name) return name;
  }
  return 'My notebook';
}
