/*
 * Checks searching, ranking, suggestions and corrections, mostly through the calls that a device
 * makes. One service with a fixed clock is filled before the tests, with notes from Ann's own
 * library, a share and a business, and most tests read from it. They depend on their order: the
 * recent searches include one from an earlier test, and a note added late would change earlier
 * results. Tests that need other notes or measure limits start a service of their own, and the
 * last two call the search functions directly.
 */
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { joinBusiness } from '../accounts/business';
import { Desk } from '../desk';
import { type TestPerson, type TestService, testService } from '../testClient';
import { correctionOf } from './corrections';
import { findNotes } from './notes';
import { desksOf } from './places';

const DAY = 86_400_000;
/**
 * Months count from zero, so this is noon on June 10, 2026, local time. The searches by date below
 * are written for it: 40 days earlier is May 1.
 */
const now = new Date(2026, 5, 10, 12).getTime();
let running: TestService;
let ann: TestPerson;
const text = (markup: string) => `<qd-note><div>${markup}</div></qd-note>`;
const guids: Record<string, string> = {};

beforeAll(async () => {
  running = await testService({ now: () => now });
  ann = await running.signIn();
  const ben = await running.signIn('ben@example.com');
  for (const [person, name] of [
    [ann, 'Ann Weir'],
    [ben, 'Ben Holm'],
  ] as const) {
    // Both belong to one business, so Ann can get a token for its library further down.
    running.service.accounts.update(person.id, { name });
    joinBusiness(running.service.accounts, person.id, { id: 7, name: 'Harbour Works' });
  }
  const library = running.service.library(ann.id);
  const notebook = library.createNotebook({ name: 'Trips to the sea', stack: 'Away' }).guid!;
  const tag = library.createTag({ name: 'to do' }).guid!;
  // Each note serves certain searches: `ferryman` begins with `ferry` but is another word, the
  // Japanese text has no spaces, `Straße` is to be found as `strasse`, and `Old plan` alone wasn't
  // updated this month.
  const notes: [title: string, markup: string, more?: object][] = [
    ['Ferry', 'The café on board opens at 7:40, the ferry leaves later', { notebookGuid: notebook }],
    ['Menu', 'Soup, then the ferryman’s stew for 4,50 €', { tagGuids: [tag] }],
    ['Tokyo', '東京都の美術館へ行く。<table><tr><td>Straße</td></tr></table>', { tagGuids: [tag] }],
    ['Old plan', '<qd-todo checked="false"/>Ask at https://ferries.example', { updated: now - 40 * DAY }],
    ['Thrown away', 'Ferry, cancelled', { active: false }],
  ];
  for (const [title, markup, more] of notes)
    guids[title] = library.createNote({ title, content: text(markup), ...more }).guid;
  const shared = await ben.note('createNote', {
    note: { title: 'Ben’s ferry list', content: text('ropes') },
  });
  const request = { noteGuid: shared.guid, recipientContacts: [{ type: 4, id: ann.email }], privilege: 0 };
  await ben.note('createOrUpdateSharedNotes', { request });
  // This one isn't shared. If it turned up among Ann's results, the searches for `ferry` would
  // fail.
  await ben.note('createNote', { note: { title: 'Ferry diary', content: text('private') } });
  const { authenticationToken } = await ann.user('authenticateToBusiness');
  await running.withToken(authenticationToken!).note('createNote', {
    note: { title: 'Quay', content: text('ferry terminal') },
  });
});
afterAll(() => running.end());

/**
 * The limit is above the number of notes, so no result is cut off. Fields in `more` replace those
 * before them.
 */
const search = (words: string, more = {}) =>
  ann.note('findNotesMetadata', {
    filter: { words, rawWords: words, order: 3, ...more },
    offset: 0,
    maxNotes: 20,
  });
const titles = async (words: string, more = {}) => (await search(words, more)).notes!.map((one) => one.title);

// Both days of a range count: `20260430-20260501` finds the note of May 1, `20260429-20260430`
// doesn't. A prefix without a value restricts nothing, so `tag:` finds all notes outside the
// trash.
test.each([
  ['ferry', ['Ferry', 'Ben’s ferry list', 'Quay']],
  ['ferry*', ['Ferry', 'Ben’s ferry list', 'Menu', 'Quay']],
  ['"the ferry"', ['Ferry']],
  ['ferry -board', ['Ben’s ferry list', 'Quay']],
  ['CAFE', ['Ferry']],
  ['美術', ['Tokyo']],
  ['strasse', ['Tokyo']],
  ['tag:"To do" -tokyo', ['Menu']],
  ['-tag:"to do" notebook:trips*', ['Ferry']],
  ['stack:away', ['Ferry']],
  ['intitle:ferry', ['Ferry', 'Ben’s ferry list']],
  ['any: contains:table contains:qdTodo', ['Tokyo', 'Old plan']],
  ['contains:numberPrice', ['Menu']],
  ['https://ferries.example', ['Old plan']],
  ['-updated:month soup*', []],
  ['-updated:month', ['Old plan']],
  ['created:day updated:20260501 soup', ['Menu']],
  ['updated:20260430-20260501', ['Old plan']],
  ['updated:20260429-20260430', []],
  ['ferry intrash:*', ['Thrown away']],
  ['tag:', ['Ferry', 'Menu', 'Tokyo', 'Old plan', 'Ben’s ferry list', 'Quay']],
])('%s', async (words, expected) => {
  // Sorted on both sides, as only the selection matters here; the next test checks the order.
  expect((await titles(words)).sort()).toEqual(expected.sort());
});

test('the best match comes first, and each other order as asked', async () => {
  // A title counts 3, a whole word 1 and each occurrence 0.1. `Ferry` has the word in title and
  // text and gets 4.2, Ben's list 4.1, and `Quay`, with the word in its text alone, 1.1.
  expect(await titles('ferry')).toEqual(['Ferry', 'Ben’s ferry list', 'Quay']);
  expect(await titles('ferry', { order: 5, ascending: true })).toEqual(['Ben’s ferry list', 'Ferry', 'Quay']);
  const { searchContextBytes } = await search('ferry');
  expect(JSON.parse(new TextDecoder().decode(searchContextBytes!))).toMatchObject({ 2: { str: 'ferry' } });
});

test('names are proposed from their first letters on, within what was chosen before', async () => {
  const suggest = async (query: string, ...filters: string[]) => {
    const asked = { query, filters: filters.map((value) => ({ type: 'text', displayValue: '', value })) };
    const request = { query: JSON.stringify(asked), customAttributes: [{ name: 'search', value: 'true' }] };
    const { suggestions } = await ann.note('findSearchSuggestionsV2', { request });
    // The last filter is the one that choosing the suggestion would add.
    return suggestions!.map(({ type, displayValue, value }) => [
      type,
      displayValue,
      JSON.parse(value!).filters.at(-1),
    ]);
  };
  const notebook = running.service.library(ann.id).note(guids.Ferry).notebookGuid;
  expect(await suggest('sea tr')).toEqual([['NOTEBOOK', 'Trips to the sea', `nbGuid:${notebook}`]]);
  expect(await suggest('to')).toContainEqual(['NOTE', 'Tokyo', 'intitle:"Tokyo"']);
  // Only `Menu` has a price, so its tag remains while `Tokyo` and the notebook drop out.
  expect(await suggest('to', 'contains:numberPrice')).toEqual([['TAG', 'to do', expect.any(String)]]);
});

test('the app’s own search gets one group for each kind that it asks for', async () => {
  // These repeat a kind already asked for and must not add groups; the search by name is a group
  // of its own.
  const again = Array(9).fill({ type: 'NOTE' });
  const byName = { type: 'NOTE', textSearchField: 1 };
  const resultSpec = [{ type: 'NOTE', maxResults: 2 }, { type: 'TAG' }, ...again, byName];
  const value = JSON.stringify({ query: { searchStr: 'ferry' }, param: { resultSpec } });
  const request = { query: 'ferry', customAttributes: [{ name: 'SearchExQuery', value }] };
  const answer = await ann.note('findSearchSuggestionsV2', { request });
  const { results, meta } = JSON.parse(answer.customAttributes![0]!.value!);
  // The total isn't cut to `maxResults`: three notes match, though two are returned. By name only
  // two match, which makes four suggestions in all.
  expect(results).toMatchObject([
    { type: 'NOTE', totalResultCount: 3, results: [] },
    { type: 'TAG', totalResultCount: 0 },
    { type: 'NOTE', totalResultCount: 2 },
  ]);
  expect(meta.searchLogInfo.searchStr).toBe('ferry');
  const items = answer.suggestions!.map((one) => JSON.parse(one.value!));
  expect(items).toHaveLength(4);
  expect(items[0]).toMatchObject({ type: 'NOTE', label: 'Ferry', snippet: expect.stringContaining('café') });
  expect(items.find(({ label }) => label.startsWith('Ben'))).toMatchObject({ isShared: true, shardId: '1' });
});

test('the latest searches, kinds of content and a mistyped word are proposed', async () => {
  const ask = async (searchStr: string, ...resultSpec: object[]) => {
    const value = JSON.stringify({ query: { searchStr }, param: { resultSpec } });
    const request = { query: searchStr, customAttributes: [{ name: 'SearchExQuery', value }] };
    const { suggestions, customAttributes } = await ann.note('findSearchSuggestionsV2', { request });
    const labels = suggestions!.map(({ displayValue }) => displayValue);
    return { labels, custom: JSON.parse(customAttributes![0]!.value!).custom };
  };
  const search = async (text: string) => (await ask(text, { type: 'NOTE' })).custom?.lastRelevantSuggestion;
  const propose = async (text: string, type: string) =>
    (await ask(text, { type, textSearchField: 1 })).labels;
  // A repeated search moves to the front, `soup` replaces `Soup`, and `tag:x` leaves nothing to
  // remember because it has no plain word.
  for (const text of ['Soup* notebook:x', 'the* ferry*', 'soup*', 'tag:x', 'the* ferry*']) await search(text);
  // The last one comes from the test before.
  expect(await propose('', 'HISTORY')).toEqual(['the ferry', 'soup', 'ferry']);
  // The order of the typed words doesn't matter, and the last one may be unfinished.
  expect(await propose('ferry th', 'HISTORY')).toEqual(['the ferry']);
  expect(await propose('soup', 'HISTORY')).toEqual([]);
  expect(await propose('pri', 'CONTAINS')).toEqual(['number Price']);
  expect(await propose('', 'CONTAINS')).toEqual([]);

  // Words of four to seven letters may have one mistake, longer ones two, shorter ones none. So
  // `sopu`, with one swap, becomes `soup`, while `xy` stays as it is. `ferry` is known and needs
  // no correction.
  for (const [text, meant] of [
    ['fery*', 'ferry'],
    ['the* ferrymna*', 'the ferryman'],
    ['"the ferry" sopu*', undefined],
    ['sopu* tag:"to do"', 'soup'],
    ['sopu* -soup', undefined],
    ['xy*', undefined],
    ['ferry*', undefined],
  ])
    expect([text, await search(text!)]).toEqual([text, meant]);
});

test('notes that share rare words are related', async () => {
  // Words of up to three letters are ignored. `ferryman` and `stew` are both in `Menu` alone, and
  // the tag is the one on that note.
  const query = { plainText: 'Where does the ferryman cook his stew?' };
  const { notes, tags } = await ann.note('findRelated', { query, resultSpec: { maxNotes: 5, maxTags: 5 } });
  expect([notes!.map(({ title }) => title), tags!.map(({ name }) => name)]).toEqual([['Menu'], ['to do']]);
});

test('a note without a title is found and offered by its first line', async () => {
  const library = running.service.library(ann.id);
  // The markup closes the surrounding `div` and opens another, which makes two lines. Only the
  // first may become the name.
  const { guid } = library.createNote({
    title: 'Untitled',
    content: text('Lisbon in spring</div><div>Tram 28'),
    attributes: { noteTitleQuality: 0 },
  });
  expect((await search('intitle:"lisbon in spring"')).notes).toMatchObject([{ guid }]);
  const request = { query: JSON.stringify({ query: 'lisb' }) };
  const { suggestions } = await ann.note('findSearchSuggestionsV2', { request });
  expect(suggestions).toMatchObject([{ objectGuid: guid, displayValue: 'Lisbon in spring' }]);
});

test('where nothing is typed, what is due and what is a shortcut comes before the newest', async () => {
  const running = await testService({ now: () => now });
  onTestFinished(() => running.end());
  const dora = await running.signIn('dora@example.com');
  const library = running.service.library(dora.id);
  const add = (title: string, days: number, attributes = {}) =>
    library.createNote({ title, updated: now - days * DAY, attributes }).guid;
  // A reminder within seven days that isn't done scores 2, a shortcut 1. The other three score 0
  // and follow by date, so `Done`, the oldest of them, falls victim to the limit of four.
  add('Newest', 0);
  add('Long over', 5, { reminderTime: now - 90 * DAY });
  add('Done', 6, { reminderTime: now + DAY, reminderDoneTime: now });
  add('Tomorrow', 9, { reminderTime: now + DAY });
  const shortcut = add('Kept at hand', 8);
  library.updatePreferences({ 'quilldex.shortcuts': [JSON.stringify(['Note', shortcut])] });
  const resultSpec = [{ type: 'NOTE', textSearchField: 1, sort: 3, maxResults: 4 }];
  const customAttributes = [{ name: 'SearchExQuery', value: JSON.stringify({ param: { resultSpec } }) }];
  const { suggestions } = await dora.note('findSearchSuggestionsV2', { request: { customAttributes } });
  const names = suggestions!.map(({ displayValue }) => displayValue);
  expect(names).toEqual(['Tomorrow', 'Kept at hand', 'Newest', 'Long over']);
});

test('somebody with thousands of shared notes holds up neither others nor whoever can read them', async () => {
  const running = await testService();
  onTestFinished(() => running.end());
  const { accounts, people } = running.service;
  const [eve, robin, sam] = ['eve', 'robin', 'sam'].map((name) =>
    accounts.create({ email: `${name}@example.com`, password: null }),
  );
  const deskOf = (user: typeof eve) =>
    new Desk(running.service.library(user!.id), user!, user!.id, people, null);
  const { library } = deskOf(eve);
  library.commit(() => {
    for (let i = 0; i < 5000; i++) {
      const { guid } = library.createNote({ title: `Ferry ${i}` });
      deskOf(eve).shareNote(guid, people.ofUser(robin!).id, 0);
    }
  });
  for (const [user, count] of [
    [sam, 0],
    [robin, 5000],
  ] as const) {
    // Processor time in microseconds, so waiting doesn't count. Opening the desks is measured too,
    // since each shared note gets its own.
    const before = process.cpuUsage();
    const found = findNotes(running.service, desksOf(running.service, deskOf(user)), { words: 'ferry' });
    const { user: used, system } = process.cpuUsage(before);
    expect(found).toHaveLength(count);
    expect((used + system) / 1e6).toBeLessThan(1);
  }
});

test('a long text is searched, and a mistyped word compared with all notes, up to a limit', async () => {
  const running = await testService();
  onTestFinished(() => running.end());
  const { id } = await running.signIn();
  const { service } = running;
  const desk = new Desk(service.library(id), service.accounts.byID(id)!, id, service.people, null);
  const add = (words: string) => desk.createNote({ title: 'Log', content: text(words) });
  const corrected = () => ['wahle', 'ferrry', 'harbuor'].map((word) => correctionOf([desk], [word]));
  // The filler alone is as long as the text that is kept of a note, so `seagull` behind it is cut
  // off.
  const long = `${'一'.repeat(1024 * 1024)}seagull`;
  const { guid } = add(`whale ${long}`);
  const count = (words: string) => findNotes(service, [desk], { words }).length;
  expect(['whale', 'seagull'].map(count)).toEqual([1, 0]);
  // Shortened again, or this note would use up half of what a correction may read.
  desk.updateNote({ guid, content: text('whale') });
  // Each takes about 900,000 of the 2,097,152 characters that are read for corrections. Two fit;
  // the third, with `harbour`, is left out.
  for (const word of ['seal', 'ferry', 'harbour']) add(`${word} ${'a '.repeat(450_000)}`);
  // Each word has a single mistake, which its length allows. `harbuor` still gets no correction,
  // because `harbour` was never read.
  expect(corrected()).toEqual(['whale', 'ferry', null]);
});
