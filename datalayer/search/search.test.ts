/*
 * Tests searching from end to end: a real client, signed in as Ann, asks GraphQL questions of a
 * test service that runs for the whole file. The notes and the notebook made before the tests are
 * shared by them, and later tests add a shared note and a task to the same account. Expected
 * results therefore depend on which words these few texts contain. New sample texts must not bring
 * in words that another test counts on being rare.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type TestService, testService } from '../../noteservice/testClient';
import { signedInClient, until } from '../host/testClient';
import { getShareAcceptMetadataForNote } from '../plugins/noteFetch/shareMetadata';
import { QDMessageQueryParser } from './online/messages';

const EMAIL = 'ann@example.com';
let running: TestService;
let phone: Awaited<ReturnType<typeof signedInClient>>;
let ferry: string;
let trips: string;

// Ann's library is filled before her client signs in. The ids of the notebook and of the ferry
// note are kept, because the tests compare results with them.
beforeAll(async () => {
  running = await testService();
  const { id } = running.service.accounts.create({ email: EMAIL, password: 'secret1', name: 'Ann' });
  const library = running.service.library(id);
  trips = library.createNotebook({ name: 'Sea trips' }).guid!;
  const content = '<qd-note><div>The café on board opens late</div></qd-note>';
  ferry = library.createNote({ title: 'Ferry', content, notebookGuid: trips }).guid;
  // The only note with "sea" in its own text. It is created without naming a notebook.
  library.createNote({ title: 'Menu', content: '<qd-note><div>Soup at sea</div></qd-note>' });
  phone = await signedInClient(running.url, EMAIL);
});
// The client is closed first, while the service it talks to is still running.
afterAll(async () => {
  await phone.assembled.close();
  await running.end();
});

/**
 * The search string travels as a variable, so it may contain quotes. `specs` and `more` are pasted
 * into the document and must be valid GraphQL; `more` follows the `param` argument.
 */
const searchEx = (searchStr: string, specs: string, more = '') =>
  phone.ask(
    `query ($searchStr: String!) {
      SearchEx(query: { searchStr: $searchStr }, param: { resultSpec: [${specs}] } ${more}) {
        results { type totalResultCount results { id type label searchFilter ... on SearchExNote { snippet } } }
        meta { searchLogInfo { searchGuid searchStr } }
      }
    }`,
    { searchStr },
  ) as Promise<{ SearchEx: { results: { type: string; results: unknown[] }[]; meta: unknown } }>;

test('the service answers one group for each kind that is asked for', async () => {
  const { SearchEx } = await searchEx(
    'sea',
    '{ type: NOTEBOOK, textSearchField: NAME }, { type: NOTE, sort: CREATED }, { type: MESSAGE }',
  );
  // Groups come in the order of the request. Only "Menu" is counted among the notes: "Ferry" lies
  // in the notebook "Sea trips", but a notebook's name isn't text of the note. Messages have no
  // match and still get a group, with a count of 0.
  expect(SearchEx).toMatchObject({
    results: [
      { type: 'NOTEBOOK', results: [{ id: trips, label: 'Sea trips', searchFilter: `nbGuid:${trips}` }] },
      { type: 'NOTE', totalResultCount: 1, results: [{ label: 'Menu', snippet: 'Soup at sea' }] },
      { type: 'MESSAGE', totalResultCount: 0, results: [] },
    ],
    meta: { searchLogInfo: { searchGuid: expect.any(String), searchStr: 'sea' } },
  });
});

test('what is like a text is found by it', async () => {
  // The search string is empty, so the text in the context alone leads to the note, with which it
  // shares the word "café".
  const { SearchEx } = await searchEx('', '{ type: NOTE }', 'queryContext: { text: "a café for sailors" }');
  expect(SearchEx.results).toMatchObject([{ type: 'NOTE', results: [{ id: ferry, label: 'Ferry' }] }]);
});

test('notes are found by their words, names while somebody types, and what was picked is told', async () => {
  // The note says "café" and is found by "cafe": accents don't matter.
  expect(
    await phone.ask(`{ Search(searchStr: "cafe") { results { noteID containerID } resultCount } }`),
  ).toEqual({ Search: { results: [{ noteID: ferry, containerID: trips }], resultCount: 1 } });
  // "tri" begins the second word of "Sea trips", so a name is suggested from the start of a later
  // word too.
  expect(
    await phone.ask(`{ Suggest(searchStr: "tri") { results { displayValue type searchFilter } } }`),
  ).toEqual({
    Suggest: { results: [{ displayValue: 'Sea trips', type: 'NOTEBOOK', searchFilter: `nbGuid:${trips}` }] },
  });
  await expect(phone.ask('{ Search { resultCount } }')).rejects.toThrow('Missing searchStr');
  expect(
    await phone.ask(`mutation {
      SendLogRequest(eventType: "pick", searchLogInfo: { searchGuid: "1", searchStr: "café" }, noteRank: 2,
        selectedObjectID: "${ferry}", selectedObjectType: NOTE, autoSelected: false) { success }
    }`),
  ).toEqual({ SendLogRequest: { success: true } });
});

// Ben shares a note with Ann's address, and her client then finds it by a word in its text. The
// metadata is looked up after the search, since finding the note is what stores it.
test('what it takes to join a shared note is remembered when a search finds it', async () => {
  const ben = await running.signIn('ben@example.com');
  const content = '<qd-note><div>Ropes and anchors</div></qd-note>';
  const { guid } = await ben.note('createNote', { note: { title: 'Chandlery', content } });
  const request = { noteGuid: guid, recipientContacts: [{ type: 4, id: EMAIL }], privilege: 0 };
  await ben.note('createOrUpdateSharedNotes', { request });
  const { SearchEx } = await searchEx('anchors', '{ type: NOTE }');
  expect(SearchEx.results).toMatchObject([{ results: [{ id: guid, label: 'Chandlery' }] }]);
  expect(getShareAcceptMetadataForNote(guid!)).toMatchObject({ shardId: 's1', shareName: 'Chandlery' });
});

test('words alone are asked of messages', async () => {
  const parser = new QDMessageQueryParser();
  // The term tag:x is dropped, while phrases, exclusions and the web address stay, although the
  // address has a colon as well.
  expect(parser.parse('tag:x lunch "at one" -"in town" http://a')).toBe('lunch "at one" -"in town" http://a');
  // Null, not an empty string, when no words remain.
  expect(parser.parse('notebook:"a b"')).toBeNull();
});

test('tasks are found in their note, by what they say and whether they are done', async () => {
  const task = await phone.run(
    `taskCreate(container: "${ferry}", label: "Buy a lifejacket", status: "completed", taskGroupNoteLevelID: "g")`,
  );
  // Finds the task by its label, by being completed, and by the absence of open tasks together
  // with the note's title. Each search is repeated until it succeeds.
  for (const text of ['lifejacket', 'contains:taskCompleted', '-contains:taskNotCompleted ferry'])
    await until(`"${text}" finds the note`, async () => {
      const [group] = (await searchEx(text, '{ type: NOTE }')).SearchEx.results;
      return (group!.results[0] as { id: string } | undefined)?.id === ferry;
    });
  // Strict mode is used to ask the device's own index, and only the count is read.
  const onDevice = async () => {
    const { SearchEx }: { SearchEx: { results: { totalResultCount: number }[] } } = await phone.ask(`{
      SearchEx(query: { searchStr: "lifejacket" }, param: { resultSpec: [{ type: NOTE }] }, localSearchMode: Strict) {
        results { totalResultCount }
      }
    }`);
    return SearchEx.results[0]!.totalResultCount;
  };
  // Waiting for a count of 1 before deleting gives the last check its meaning: otherwise a 0 could
  // come from an index that never had the task.
  await until('the device finds it', async () => (await onDevice()) === 1);
  await phone.run(`taskDelete(task: "${task}")`);
  await until('a deleted task finds nothing', async () => (await onDevice()) === 0);
});
