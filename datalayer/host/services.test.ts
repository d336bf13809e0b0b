/*
 * Runs the data layer as signed-in clients against a service that lives in the same process, and
 * checks what surrounds the notes themselves: addresses, published notebooks, messages,
 * experiments, hints, card scans, foreign pages and telemetry. The service and one device of Ann
 * are set up once and shared, so notebooks, memberships and the online state carry over from test
 * to test, and a test that takes her device offline has to bring it back. Spies are set on the
 * service's own objects, which works because test and service share a process, and they are undone
 * after each test.
 */
import { readFileSync } from 'node:fs';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { flushEvents, recordEvent, recordMetric } from '../../core/telemetry';
import { joinBusiness } from '../../noteservice/accounts/business';
import { webPages } from '../../noteservice/features/webPages/readPage';
import { communicationEngine, experimentsService } from '../../noteservice/stores/others';
import { type TestService, testService } from '../../noteservice/testClient';
import { parseScanApiResponse } from '../plugins/businessCards';
import { type Device, signedInClient, testClient, until } from './testClient';

let running: TestService;
let ann: Device;
let id: number;
beforeAll(async () => {
  running = await testService();
  // The parentheses make this an assignment to the outer `id`; without them the opening brace
  // would start a block.
  ({ id } = running.service.accounts.create({ email: 'ann@example.com', password: 'secret1', name: 'Ann' }));
  // Ann belongs to the business from the start. Ben joins it in the test of published notebooks,
  // so the tests after that one find him a member.
  joinBusiness(running.service.accounts, id, { id: 7, name: 'Harbour Works' });
  running.service.accounts.create({ email: 'ben@example.com', password: 'secret1', name: 'Ben' });
  ann = await signedInClient(running.url, 'ann@example.com');
});
afterEach(() => {
  vi.restoreAllMocks();
});
afterAll(async () => {
  await ann.assembled.close();
  await running.end();
});

test('a note has addresses for this app, the web and its versions', async () => {
  await ann.refresh();
  // A raw ampersand or hash would cut the address short, and raw quotes would end the string in
  // the query. `JSON.stringify` escapes the label for the query, and `searchParams` has to give
  // back exactly the same characters.
  const label = 'Tea & "cake" #1';
  const note = await ann.run(`noteCreate(label: ${JSON.stringify(label)}, noteContent: "")`);
  const { guid } = running.service.library(id).defaultNotebook;
  await expect(ann.read(`quilldexNoteLink(note: "${note}")`)).resolves.toBe(
    `quilldex:///view/${id}/s1/${note}/${guid}`,
  );
  const web = new URL(await ann.read<string>(`webNoteLink(note: "${note}")`));
  expect([web.pathname, web.searchParams.get('title')]).toEqual([`/shard/s1/nl/${id}/${note}`, label]);
  await expect(ann.read(`noteHistoryUrl(note: "${note}", layout: APP)`)).resolves.toMatch(
    new RegExp(`/shard/s1/NoteVersions.action\\?layout=APP&guid=${note}$`),
  );
  await expect(ann.read('webNoteLink(note: "gone")')).rejects.toThrow('Note argument not found');

  ann.host.setOnline(false);
  // The shard is answered on the device, while the token needs the service, so offline one query
  // succeeds and the other fails.
  await expect(ann.read(`CEDataForTemplates(noteID: "${note}") { shard }`)).resolves.toEqual({ shard: 's1' });
  await expect(ann.read('CEDataForTemplates { authToken }')).rejects.toThrow('offline');
  ann.host.setOnline(true);
});

test('a notebook of the business is published, found by its words and joined', async () => {
  const ben = running.service.accounts.find('ben@example.com')!;
  joinBusiness(running.service.accounts, ben.id, { id: 7, name: 'Harbour Works' });
  const notebook = await ann.run('notebookCreate(label: "Ships")');
  // False means that nothing is left to send. The notebook must have reached the service before it
  // can be renamed there.
  expect(await ann.assembled.accounts.current!.work.flush(5000)).toBe(false);
  // Another device has renamed it meanwhile.
  const { library } = running.service.deskAt(running.service.accounts.newToken(id, 'd'), 'business')!;
  library.updateNotebook({ guid: notebook, name: 'Boats (old)' });
  await ann.run(
    `notebookPublish(notebook: "${notebook}", description: "All boats", privilegeLevel: READ_NOTEBOOK) { success }`,
  );
  const other = await signedInClient(running.url, 'ben@example.com');
  const search = (text: string) =>
    other.read(
      `PublishedNotebookList(filters: [{ field: label, search: "${text}" }]) { id label description accessStatus notesCount }`,
    );
  const found = { id: notebook, label: 'Boats (old)', description: 'All boats', notesCount: 0 };
  // '^boats' finds 'Boats (old)', so the words are taken as a pattern that ignores case. The
  // status is OPEN because Ben may join but hasn't yet.
  await expect(search('^boats')).resolves.toEqual([{ ...found, accessStatus: 'OPEN' }]);
  // This isn't a valid pattern, so it is searched for literally.
  await expect(search('(old')).resolves.toHaveLength(1);
  // 'Ships' is the name that Ann's device gave. Finding nothing shows that publishing didn't write
  // it back over the newer name.
  await expect(search('ships')).resolves.toEqual([]);
  await other.run(`notebookJoin(notebook: "${notebook}") { success }`);
  await expect(search('')).resolves.toEqual([{ ...found, accessStatus: 'MEMBER' }]);
  await other.assembled.close();
});

test('the messages that are known go along, and those that come are handed on', async () => {
  const content = { templateUri: 'banner', contentVariablesJson: '{}' };
  const sync = vi.spyOn(communicationEngine, 'syncMessages');
  // A GraphQL `Int` ends at 2,147,483,647, so a cooldown of 3,000,000,000 comes through only if
  // its field has a wider type.
  sync.mockReturnValue({
    messages: [{ key: 'a', content }],
    config: { cooldownPeriodMillis: 3_000_000_000 },
  } as never);
  await expect(
    ann.run(`SyncMessages(knownMessages: ["b"], clientType: ANDROID) {
    messages { key messageContent { templateUri } } config { cooldownPeriodMillis }
  }`),
  ).resolves.toEqual({
    messages: [{ key: 'a', messageContent: { templateUri: 'banner' } }],
    config: { cooldownPeriodMillis: 3_000_000_000 },
  });
  expect(sync.mock.calls[0]![0]).toMatchObject({ request: { knownMessages: [{ key: 'b' }], clientType: 3 } });
});

test('experiments are asked for once in twelve hours, for each kind of client', async () => {
  const asked = vi.spyOn(experimentsService, 'getProps2');
  const ask = (type: string) => ann.read<{ props: string }>(`getCadenzoProps(clientType: ${type}) { props }`);
  const { props } = await ask('HALCYON');
  expect(JSON.parse(props)).toMatchObject({
    props: { halcyon_props: { onboarding_experience_flags: { existing_user: false } } },
  });
  // The spy replaces nothing and merely counts. The same kind of client is answered without the
  // service, so the count stays at 1, and another kind raises it to 2.
  await ask('HALCYON');
  expect(asked).toHaveBeenCalledTimes(1);
  await ask('KIB');
  expect(asked).toHaveBeenCalledTimes(2);
});

test('a hint that was shown here counts as shown on the next device, and one that wasn’t is known, too', async () => {
  const params = { syncConfig: { promotionIDs: ['seen', 'unseen'] } } as never;
  const device = () => signedInClient(running.url, 'ben@example.com', { params });
  const counts = async ({ ask }: Device) => {
    // Asking for a hint that the device doesn't know yet fails. That counts as null here, so
    // polling goes on until both hints are there.
    const of = (id: string) => ask(`{ Promotion(id: "Promotion:${id}") { shownCount } }`).catch(() => null);
    return Promise.all([of('seen'), of('unseen')]);
  };
  const known = (seen: number) => [{ Promotion: { shownCount: seen } }, { Promotion: { shownCount: 0 } }];
  const here = await device();
  await expect.poll(() => counts(here), { timeout: 10_000 }).toEqual(known(0));
  await here.run('promotionMarkShown(promotion: "Promotion:seen")');
  // The next device can learn of the mark only through the service, so it has to be sent before
  // this device closes.
  await until('it is sent', () => here.assembled.accounts.current!.store.loadPending().length === 0);
  await here.assembled.close();
  const there = await device();
  await expect.poll(() => counts(there), { timeout: 10_000 }).toEqual(known(1));
  await there.assembled.close();
});

test('other apps that the person has not used count as unused', async () => {
  await expect(ann.read('CrossPromotionsInfo { usesQuilldexWeb usesScannerIos }')).resolves.toEqual({
    usesQuilldexWeb: true,
    usesScannerIos: false,
  });
});

test('a business card comes back as lists, and a refusal in the words of the scanner', async () => {
  const xml =
    '<?xml version="1.0"?><card><item fldType="phone">1 &amp; 2</item><item fldType="phone"> 3</item><item fldType="fax">4</item><item fldType="name"> </item></card>';
  // Entities are decoded and the blank before the 3 is kept, but an item of nothing but blanks is
  // dropped. A kind without items gives an empty list and isn't missing.
  expect(parseScanApiResponse(xml)).toMatchObject({ phones: ['1 & 2', ' 3'], name: [], emails: [] });
  expect(() => parseScanApiResponse('busy')).toThrow('failed to parse');
  await ann.host.files.write('cache/card.jpg', new Uint8Array([1]));
  await expect(ann.read('processCardImage(imageUri: "cache/card.jpg") { phones }')).rejects.toThrow(
    'Business cards can’t be read here',
  );
  // The path is relative to the working directory, so the tests have to be started from the folder
  // that contains `noteservice`.
  const known = readFileSync('noteservice/features/cards/sam-whitlow.png');
  await ann.host.files.write('cache/card.png', known);
  await expect(
    ann.read('processCardImage(imageUri: "cache/card.png", imageType: "png") { name phones urls }'),
  ).resolves.toEqual({ name: ['Sam Whitlow'], phones: ['555 0119'], urls: [] });
});

test('foreign pages come through the service, which says why one doesn’t', async () => {
  await expect(ann.read('WebPage(address: "http://127.0.0.1/") { text }')).rejects.toThrow(
    'Not a public address',
  );
  const page = { address: 'https://sea.example/', type: 'text/html', text: '<title>Tides</title>' };
  vi.spyOn(webPages, 'readPage').mockResolvedValue(page);
  await expect(ann.read('WebPage(address: "https://sea.example") { address type text }')).resolves.toEqual(
    page,
  );
});

test('a picture that a page contains needs no service, and a drawing in its place is refused', async () => {
  ann.host.setOnline(false);
  // The bytes are in the address itself: YSBtYXA= is Base64 for 'a map'. Both calls carry the same
  // bytes, so the type alone decides that the second is refused.
  const file = (type: string) => ann.read(`WebFile(address: "data:${type};base64,YSBtYXA=") { path mime }`);
  const { path, mime } = (await file('image/png')) as { path: string; mime: string };
  expect([mime, await ann.host.files.readText(path)]).toEqual(['image/png', 'a map']);
  await expect(file('image/svg+xml')).rejects.toThrow();
  ann.host.setOnline(true);
});

test('what the app reports goes where it is told to', async () => {
  const host = 'https://telemetry.www.quilldex.example';
  const params = { cecConfig: { host, key: 'k', secret: 's' }, metricsConfig: { host, clientToken: 't' } };
  const { assembled } = await testClient(running.url, { params });
  recordEvent({ category: 'list', action: 'tap' });
  recordMetric({ name: 'start' });
  await flushEvents();
  const received = async () => (await fetch(`${running.url}/telemetry`)).text();
  await expect.poll(received).toMatch(/^\/e .*"action":"tap"/m);
  await expect.poll(received).toMatch(/^\/v1\/input\/t \[\{"name":"start"/m);
  await assembled.close();
});
