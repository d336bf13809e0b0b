import { beforeAll, expect, test } from 'vitest';
import { createLogger } from '../../../core/logger';
import { memoryFiles } from '../../../host/fake/files';
import { inProcessSearch } from '../../../host/fake/search';
import type { SearchDocument } from './document';
import { QDCLuceneHelper, QDDocumentType, QDSortType, QDSuggestOptimization } from './fields';
import { QDSearchEngineNative } from './qdSearchEngine';

const native = inProcessSearch(memoryFiles());
const engine = new QDSearchEngineNative(native, createLogger('search'));
const trips = { guid: 'nb1', name: 'Trips to the sea' };
const plans = { guid: 'nb2', name: 'Café plans' };
/**
 * The keys serve as title and guid alike, so the expectations below can name notes by their
 * titles. "Gone" is inactive and must not turn up in any result.
 */
const notes: Record<string, Partial<SearchDocument>> = {
  Ferry: {
    content: 'The café on board opens at 7:40',
    notebook: trips,
    stack: 'Away',
    created: new Date(2026, 4, 1, 12).getTime(),
    tasks: [{ content: 'Buy tickets', isCompleted: true }],
  },
  Menu: {
    content: 'Soup, then the ferryman’s stew for 4,50 €',
    tags: [{ guid: 't1', name: 'to do' }],
    reminderOrder: 5,
    author: 'Zoë',
    creatorId: '7',
  },
  Tokyo: {
    content: '東京都の美術館へ行く。 Straße',
    tags: [
      { guid: 't1', name: 'to do' },
      { guid: 't2', name: 'Project "X"' },
    ],
    notebook: plans,
    resourceMimes: ['application/pdf'],
    resourceFileNames: ['timetable.pdf'],
  },
  'İstanbul 🎉': {
    content: 'การประชุม and שלום, الكتاب الجديد, 会议记录, Größe',
    source: 'web.clip',
    resourceRecoTopTexts: ['<r><t w="9">harbour</t><t w="3">harvest</t></r>'],
  },
  Gone: { content: 'ferry', isActive: false },
};
/**
 * The order of the spreads counts: a note may replace the defaults above it, but `content` comes
 * last so that the plain text is wrapped in markup.
 */
const document = (title: string): SearchDocument => ({
  guid: title,
  type: QDDocumentType.NOTE,
  version: 1,
  title,
  updated: 1,
  ...notes[title],
  content: `<qd-note><div>${notes[title]!.content}</div></qd-note>`,
});

beforeAll(async () => {
  // Has to come first, since addDocument() throws without a context.
  await engine.init('index');
  for (const title of Object.keys(notes)) await engine.addDocument(document(title));
});
/**
 * Sorted, as are the expectations, because this table checks what is found and not how it is
 * ranked.
 */
const find = async (text: string) =>
  (await engine.search(text, { type: QDDocumentType.NOTE })).results.map(({ guid }) => guid).sort();

const [ferry, menu, tokyo, istanbul] = ['Ferry', 'Menu', 'Tokyo', 'İstanbul 🎉'];
// Some rows work as pairs: "ferry" passes over the "ferryman’s" in Menu, which "ferry*" finds.
// "soup -stew" finds nothing because Menu has both words, and "记议" because the text has these
// characters in the other order.
test.each([
  ['ferry', [ferry]],
  ['ferry*', [ferry, menu]],
  ['"the café" cafe', [ferry]],
  ['"the caf*"', [ferry]],
  ['soup -stew', []],
  ['-ferry* -tokyo', [istanbul]],
  ['any: soup board', [ferry, menu]],
  ['STRASSE', [tokyo]],
  ['美術', [tokyo]],
  ['ประชุม', [istanbul]],
  ['שלום 🎉 istanbul', [istanbul]],
  ['الكِتَاب 记录 grosse', [istanbul]],
  ['记议', []],
  ['harvest', [istanbul]],
  ['timetable.pdf', [tokyo]],
  ['tickets contains:taskCompleted', [ferry]],
  ['notebook:"trips TO the sea"', [ferry]],
  ['notebook:"trips"', []],
  ['notebook:trip* stack:away', [ferry]],
  ['-notebook:*', [menu, istanbul]],
  ['nbGuid:nb2', [tokyo]],
  ['tag:"to do" -tag:"Project \\"X\\""', [menu]],
  ['tagGuid:t1', [menu, tokyo]],
  ['author:zoe', [menu]],
  ['creatorID:7', [menu]],
  ['intitle:menu', [menu]],
  ['any: contains:filePdf contains:numberPrice', [menu, tokyo]],
  ['source:web.*', [istanbul]],
  ['created:20260501-20260501', [ferry]],
  ['created:20260502', []],
  ['reminderOrder:*', [menu]],
  ['https://ferry', []],
  // Only the service knows what is in the trash.
  ['intrash:* ferry', []],
  [':) AND (', [istanbul]],
  ['', []],
])('%s', async (text, expected) => expect(await find(text)).toEqual([...expected].sort()));

// These run with the default optimization. In the last row each note that passes the filter has
// the tag "to do", so suggesting it would narrow nothing, and only the title is left.
test.each([
  ['tri', ['notebook Trips to the sea']],
  ['sea tri', ['notebook Trips to the sea']],
  // Notes in the trash aren't suggested.
  ['gon', []],
  ['CAFÉ', ['notebook Café plans']],
  ['"project x', ['tag Project "X"']],
  ['to', ['notebook Trips to the sea', 'tag to do', 'title Tokyo']],
  ['東', []],
  ['tag:"to do" to', ['title Tokyo']],
])('"%s" suggests %s', async (text, expected) => {
  const found = await engine.suggest(text, QDDocumentType.NOTE);
  expect(found.map(({ type, value }) => `${type} ${value}`)).toEqual(expected);
});

test('without words the latest notes tell what there is', async () => {
  // NONE skips the counting, so the tag "to do" stays although the filter already implies it.
  const found = await engine.suggest('tag:"to do"', QDDocumentType.NOTE, QDSuggestOptimization.NONE);
  expect(found.map(({ type, value }) => `${type} ${value}`)).toEqual([
    'author Zoë',
    'notebook Café plans',
    'tag to do',
    'tag Project "X"',
    'title Menu',
    'title Tokyo',
  ]);
});

test('an answer with one odd document is refused whole', () => {
  const good = { guid: 'a', type: 0, version: 1, score: 1 };
  const answer = (...documents: object[]) => ({ documents, startIndex: 0, totalResultCount: 2 });
  expect(QDCLuceneHelper.createSearchResults(answer(good)).results).toHaveLength(1);
  // An optional field may be absent, but null counts as a wrong type, and the good document is
  // refused along with the odd one.
  expect(QDCLuceneHelper.createSearchResults(answer(good, { ...good, notebook: null })).results).toEqual([]);
  // The lists have equal lengths, so it is the number among the tag names that fails the check.
  expect(QDCLuceneHelper.createSuggestResults(answer({ ...good, tag: [1], tagGuid: ['a'] }), '')).toEqual([]);
});

test('pages follow the order that was asked for', async () => {
  // The search fits three notes and a page holds two, so starting at 2 leaves one.
  const page = async (startIndex: number, ascending: boolean) =>
    engine.search('any: ferry menu tokyo', {
      startIndex,
      maxResults: 2,
      sortType: QDSortType.TITLE,
      ascending,
    });
  const titles = async (...args: Parameters<typeof page>) =>
    (await page(...args)).results.map((one) => one.guid);
  expect(await titles(0, true)).toEqual(['Ferry', 'Menu']);
  expect(await titles(2, true)).toEqual(['Tokyo']);
  expect(await titles(0, false)).toEqual(['Tokyo', 'Menu']);
  // The total covers all three notes, although this page holds just one.
  expect((await page(2, true)).totalResultCount).toBe(3);
});

test('messages are found while somebody types, and notes apart from them', async () => {
  const message = { guid: '12', type: QDDocumentType.MESSAGE, version: 1, content: 'Ferry at noon?' };
  await engine.addDocument(message);
  const found = async (text: string, type: QDDocumentType) =>
    (await engine.search(text, { type })).results.map(({ guid }) => guid);
  // For messages the words are opened first, so "fer" and "no" fit as beginnings of "Ferry" and
  // "noon".
  expect(await found('fer at no', QDDocumentType.MESSAGE)).toEqual(['12']);
  // The message contains "Ferry" too, so it is the type clause that keeps it out.
  expect(await found('ferry', QDDocumentType.NOTE)).toEqual(['Ferry']);
});
