/*
 * Compares the search of the note service with that of a device, on the demo account's notes and a
 * few added ones. One service and one signed-in device are set up once and shared by the tests.
 * Each query runs in both modes, 'Default' standing for the service and 'Strict' for the device,
 * and the sets of note ids are compared. The first test also makes the device fetch texts that it
 * lacks, so the later ones profit from running after it. The last tests check the device against
 * fixed titles instead.
 */
import { createHash } from 'node:crypto';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { demoAccount, seedDemo } from '../../noteservice/demo';
import { type TestService, testService } from '../../noteservice/testClient';
import { Dice } from '../engine/random/dice';
import { type Device, testClient, until } from '../host/testClient';

let running: TestService;
let phone: Device;

/**
 * Gives the ids of the notes found, in their order. The text travels as a variable, so quotes and
 * backslashes in it can't break the query. Whatever is in "more" goes into the result spec, such
 * as a sort order. Hits beyond 500 wouldn't be compared.
 */
const search = async (text: string, mode: 'Default' | 'Strict', more = '') => {
  const { SearchEx } = (await phone.ask(
    `query ($text: String!) {
      SearchEx(query: { searchStr: $text }, param: { resultSpec: [{ type: NOTE, maxResults: 500 ${more} }] }, localSearchMode: ${mode}) {
        results { totalResultCount results { id } }
      }
    }`,
    { text },
  )) as { SearchEx: { results: { totalResultCount: number; results: { id: string }[] }[] } };
  return SearchEx.results[0]!.results.map(({ id }) => id);
};

/**
 * Looks up the demo account's library, which exists only after seedDemo has run.
 */
const libraryOfRobin = () => running.service.library(running.service.accounts.find(demoAccount.email)!.id);
/** Adds notes of kinds that the demo account lacks. */
function addRareThings() {
  const library = libraryOfRobin();
  const write = (title: string, markup: string) =>
    library.createNote({ title, content: `<qd-note>${markup}</qd-note>` }).guid;
  // The MIME type's own letters serve as the file's bytes, so each attachment has different data
  // and a different hash. The markup refers to the file by that MD5 hash, so both must come from
  // the same bytes.
  const attach = (title: string, mime: string) => {
    const data = Buffer.from(mime);
    running.service.files.write(data);
    const hash = createHash('md5').update(data).digest('hex');
    const noteGuid = write(title, `<qd-media hash="${hash}" type="${mime}"/>`);
    library.addResource({ noteGuid, data, mime, attributes: {} });
  };
  write('Safe', '<qd-crypt hint="the usual">QUJD</qd-crypt>');
  write('Card', '<div style="x-quilldex:contact">Ada</div>');
  write('Drive', '<a href="https://docs.google.com/document/d/1">plan</a>');
  attach('Zip', 'application/zip');
  attach('Film', 'video/mp4');
  attach('Letter', 'application/msword');
  attach('Slides', 'application/vnd.ms-powerpoint');
}
/** By kind of content, the titles of a note that has it and of one that hasn't. */
const kinds: Readonly<Record<string, readonly [found: string, missed: string]>> = {
  qdCrypt: ['Safe', 'Card'],
  qdTodo: ['Shopping', 'Tiles'],
  qdCodeblock: ['Labels for the returns shelf', 'Tiles'],
  attachment: ['Tiles', 'Shopping'],
  filePdf: ['Boiler', 'Tiles'],
  fileArchive: ['Zip', 'Boiler'],
  fileAudio: ['Slow movement, from Tuesday', 'Film'],
  fileVideo: ['Film', 'Tiles'],
  fileDocument: ['Letter', 'Slides'],
  fileSpreadsheet: ['Meter readings', 'Letter'],
  filePresentation: ['Slides', 'Letter'],
  fileOffice: ['Letter', 'Boiler'],
  fileImage: ['Tiles', 'Boiler'],
  table: ['Paint, room by room', 'Shopping'],
  list: ['Presents', 'Tiles'],
  webclip: ['Sleeping on trains: a beginner’s guide', 'Porto, four days in May'],
  url: ['Porto, four days in May', 'Tiles'],
  urlGoogleDrive: ['Drive', 'Porto, four days in May'],
  numberInteger: ['Shelf for the hall', 'Tiles'],
  numberReal: ['Boiler', 'Shopping'],
  numberPercent: ['Kitchen loan, yes or no', 'Boiler'],
  phoneNumber: ['School: who is who', 'Boiler'],
  email: ['Broken window: how to claim', 'School: who is who'],
  address: ['Broken window: how to claim', 'Boiler'],
  date: ['Birthdays', 'Boiler'],
  time: ['School: who is who', 'Boiler'],
  person: ['School: who is who', 'Boiler'],
  numberPrice: ['Broken window: how to claim', 'Boiler'],
  task: ['Thank-you letters', 'Shopping'],
  taskCompleted: ['Ninety!', 'Thank-you letters'],
  taskNotCompleted: ['Thank-you letters', 'Shopping'],
  contact: ['Card', 'School: who is who'],
};

// The order matters: the account has to be complete before the device signs in, so that the first
// download brings the added notes along.
beforeAll(async () => {
  running = await testService();
  // Include the demo's tasks, which only an app with tasks gets.
  vi.stubEnv('VITE_FEATURES', 'tasks');
  // Has to run between the two calls for the environment; the device below starts without the
  // stub.
  seedDemo(running.service);
  vi.unstubAllEnvs();
  addRareThings();
  phone = await testClient(running.url);
  await phone.signIn(demoAccount.email, demoAccount.password);
  // Searching the device earlier would compare a partly filled index. The hook's own limit of 120
  // seconds leaves room for this wait.
  await until('the first download is done', () => phone.events.includes('BOOTSTRAP_SYNC_FINISHED'), 60_000);
}, 120_000);
// The device goes first, while the service that it talks to is still there.
afterAll(async () => {
  await phone.assembled.close();
  await running.end();
});

/**
 * Describes each query on which the two disagree, so an empty list means agreement and a failed
 * test names the culprits. Only membership counts here, not order.
 */
async function differencesOf(queries: readonly string[]): Promise<string[]> {
  const found: string[] = [];
  for (const text of queries) {
    const [service, device] = [await search(text, 'Default'), await search(text, 'Strict')];
    // If the service finds a, b and c and the device b, c and d, the line ends with "+1 -1": d is
    // extra and a is missing.
    const extra = device.filter((one) => !service.includes(one)).length;
    const missing = service.filter((one) => !device.includes(one)).length;
    if (extra || missing) found.push(`${text}: ${service.length} by the service, +${extra} -${missing}`);
  }
  return found;
}

test('device and service find the same', async () => {
  const library = libraryOfRobin();
  // Names and ids are taken from the library itself, so these queries are about things that exist.
  const notebooks = [...library.table<{ name?: string; stack?: string; guid: string }>('notebook').values()];
  const tags = [...library.table<{ name?: string; guid: string }>('tag').values()];
  const queries = [
    ...['a', 'the', 'garden*', '"in the"', 'the -garden', 'any: garden boat', 'https', '2*', 'café', '🎉'],
    ...notebooks.slice(0, 5).flatMap(({ name, guid }) => [`notebook:"${name}"`, `nbGuid:${guid} the`]),
    ...notebooks.flatMap(({ stack }) => (stack ? [`stack:"${stack}"`] : [])).slice(0, 2),
    ...tags.slice(0, 5).flatMap(({ name, guid }) => [`tag:"${name}"`, `-tagGuid:${guid}`]),
    ...Object.keys(kinds).map((kind) => `contains:${kind}`),
    ...['created:month-1', 'updated:week', '-updated:day-20', 'created:20200101-20260101'],
    ...['source:web.*', 'reminderOrder:*', 'reminderTime:*', 'intitle:the', 'author:*', 'resource:image/*'],
  ];
  // One round of the poll: opens the notes that the service finds for "the" and the device
  // doesn't, which makes it fetch their texts, and then compares the whole list again.
  const differences = async () => {
    // Texts of shared notes are downloaded when somebody reads them.
    const here = await search('the', 'Strict');
    for (const id of await search('the', 'Default'))
      if (!here.includes(id)) await phone.ask(`{ Note(id: "${id}") { content { content } } }`);
    return differencesOf(queries);
  };
  // Synchronization waits while somebody asks for data, so it gets a second between two looks.
  await expect.poll(differences, { interval: 1000, timeout: 150_000 }).toEqual([]);
  // Notes with equal sort values may come in any order.
  const inOrder = async (field: string, order: string, mode: 'Default' | 'Strict') => {
    // Returns the sorted field's values instead of the ids, so that two notes with the same title
    // may change places without failing the test. Promise.all keeps the order of the hits.
    const ids = await search('the', mode, order);
    return Promise.all(ids.map((id) => phone.ask(`{ Note(id: "${id}") { ${field} } }`)));
  };
  // Each field must be the one that its order sorts by, or the comparison would say nothing about
  // sorting.
  for (const [field, order] of [
    ['label', 'sort: TITLE, ascending: true'],
    ['updated', 'sort: UPDATED'],
    ['created', 'sort: CREATED, ascending: true'],
  ] as const)
    expect(await inOrder(field, order, 'Strict')).toEqual(await inOrder(field, order, 'Default'));
}, 200_000);

/**
 * Operators, halves of operators and stray characters. The string is split at spaces, so no sign
 * can contain one.
 */
const signs = '" \\" ( ) * ? ~ ^2 - -- : AND OR NOT [a { \\ “ any: tag: ’ … *:* active:0 # / ,'.split(' ');
test('whatever is typed, both find the same', async () => {
  // The fixed seed makes the same searches on each run, so a failure can be repeated.
  const dice = new Dice(1);
  // Words from real titles, so that many searches have something to find.
  const words = [...libraryOfRobin().table<{ title: string }>('note').values()].flatMap(({ title }) =>
    title.split(' '),
  );
  const any = (of: readonly string[]) => dice.pick(of)!;
  // For 'Boiler' the forms include 'Bo*', '-Boiler' and '-tag:boiler'. The whole list is built
  // before one is picked, so each call draws for the forms that it drops, too. Adding a form
  // therefore changes the searches that follow.
  const token = () => {
    const word = any(words);
    return any([
      word,
      `${word.slice(0, 2)}*`,
      `-${word}`,
      `"${word} ${any(words)}*"`,
      `intitle:${word}`,
      `notebook:${word.slice(0, 2)}*`,
      `-tag:${word.toLowerCase()}`,
      any(signs) + word + any(signs),
      any(signs),
    ]);
  };
  // Drops tokens from the front: a draw of 0 keeps three, and a draw of 2 keeps one.
  const searches = Array.from({ length: 400 }, () =>
    [token(), token(), token()].slice(dice.below(3)).join(' '),
  );
  expect(await differencesOf(searches)).toEqual([]);
});

test.each(Object.entries(kinds))('notes that contain %s', async (kind, [found, missed]) => {
  // Asks the device alone and checks known titles. Comparing it with the service wouldn't notice a
  // mistake that both make.
  const ids = await search(`contains:${kind}`, 'Strict');
  const titles = await Promise.all(
    ids.map(async (id) => (await phone.read<{ label: string }>(`Note(id: "${id}") { label }`)).label),
  );
  // Compares whole titles, as the list holds strings: 'Boiler' isn't satisfied by a longer title
  // that contains it.
  expect(titles).toContain(found);
  expect(titles).not.toContain(missed);
});
