/*
 * Tests the search engine through its public calls, with its files in memory. Each test gets its
 * own context from `engine`. Its `find` joins the guids of the results into one string, so an
 * expectation checks both the matches and their order.
 */
import { expect, test } from 'vitest';
import { memoryFiles } from '../fake/files';
import { inProcessSearch } from '../fake/search';
import { CLuceneFlags, type IndexDocument } from '../types';

const { STORE_YES, STORE_NO, INDEX_TOKENIZED, INDEX_UNTOKENIZED } = CLuceneFlags;
const kept = STORE_YES + INDEX_UNTOKENIZED;
const text = STORE_NO + INDEX_TOKENIZED;
const document = (guid: string, content: string, updated: number): IndexDocument => [
  ['guid', kept, guid],
  ['type', kept, '0'],
  ['version', kept, '3'],
  ['content', text, content],
  ['updated', STORE_NO + INDEX_UNTOKENIZED, `t${updated}`],
];

async function engine() {
  const files = memoryFiles();
  const native = inProcessSearch(files);
  const context = await native.createSearchEngineContext('index');
  const add = (guid: string, content: string, updated = 1) =>
    native.addDocument(context, guid, document(guid, content, updated));
  const find = async (queryString: string, more = {}, id = context) => {
    // Sort type 3 has no entry in the engine's `sortFields`, so these searches name no sort field
    // unless a test passes another type.
    const request = { queryString, sortType: 3, reverseOrder: false, from: 0, size: -1, ...more };
    const { documents } = JSON.parse(await native.search(id, JSON.stringify(request)));
    return documents.map(({ guid }: { guid: string }) => guid).join(' ');
  };
  return { files, native, context, add, find };
}

test('words, beginnings and phrases are found, in order', async () => {
  const { add, find, native, context } = await engine();
  await add('a', 'A black cat\0 and 東京都', 1);
  await add('b', 'The black car, the cat', 3);
  await add('c', 'A caterpillar', 2);
  expect(await find('content:cat')).toBe('b a');
  // Type 2 sorts by `updated`, which is 1 for a, 2 for c and 3 for b. The star lets "caterpillar"
  // match as well.
  expect(await find('content:cat*', { sortType: 2 })).toBe('a c b');
  expect(await find('content:"black ca*"')).toBe('b a');
  // Both texts contain these words, but in neither does "black" follow "cat".
  expect(await find('content:"cat black*"')).toBe('');
  expect(await find('content:"京 都"')).toBe('a');
  expect(await find('*:*', { sortType: 2 })).toBe('a c b');
  // Falling order is b, c, a; skipping one and taking one leaves c.
  expect(await find('*:*', { sortType: 2, reverseOrder: true, from: 1, size: 1 })).toBe('c');
  expect(await find('updated:[t2 TO t3]', { sortType: 2 })).toBe('c b');
  await add('a', 'Replaced');
  await native.deleteDocument(context, 'b');
  // The second a has replaced the first, so it is listed once.
  expect(await find('*:*')).toBe('c a');
  await expect(find('content:(')).rejects.toThrow();
});

test('a saved index writes only what is new, and a damaged one is refused', async () => {
  const { files, native, context, add, find } = await engine();
  for (let i = 0; i < 300; i++) await add(`n${i}`, `first ${'words '.repeat(50)}${i}`);
  const first = await native.exportIndex(context);
  const sizes = new Map([...files.all].map(([path, bytes]) => [path, bytes.length]));
  await add('late', 'second');
  const saved = await native.exportIndex(context);
  const fresh = [...files.all].filter(([path]) => !sizes.has(path));
  // Only files written by the second export are counted. The 300 earlier documents have to stay in
  // files that are already there.
  expect(fresh.reduce((sum, [, bytes]) => sum + bytes.length, 0)).toBeLessThan(2000);

  const other = await native.createSearchEngineContext('index');
  // The files of the one before are still there: its text may be the one that was kept.
  await native.importIndex(other, first);
  // The first export's text doesn't know the late document, though the folder now has its file,
  // too.
  expect(await find('content:second', {}, other)).toBe('');
  await native.importIndex(other, saved);
  expect(await find('content:second', {}, other)).toBe('late');
  expect(await find('content:299', {}, other)).toBe('n299');

  // Flipping a bit in each byte keeps the length, so only the checksum can show the damage.
  const [path, bytes] = [...files.all].at(-1)!;
  files.all.set(
    path,
    bytes.map((byte) => byte ^ 1),
  );
  await expect(native.importIndex(other, saved)).rejects.toThrow('damaged');
  // A refused import leaves the index empty, without the contents from before.
  expect(await find('*:*', {}, other)).toBe('');
  // Both contexts use the same folder, so an import of empty text in one removes the files of
  // both.
  await native.importIndex(context, '');
  expect(await find('*:*')).toBe('');
  expect(files.all.size).toBe(0);
});
