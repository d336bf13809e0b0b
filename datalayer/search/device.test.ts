/*
 * Checks that a device finds its own notes, notebooks and messages by itself: after changes,
 * without a network, with a slow service and right after a restart. One service and one phone are
 * shared, and the tests run in order on what the earlier ones left behind. Searches go through
 * SearchEx, mostly in 'Strict' mode. Since the index follows changes with a delay, expectations
 * are polled until they hold. The test with the held index uses an account and a device of its
 * own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { fakeWorkerHost } from '../../host/fake/worker';
import { type TestService, testService } from '../../noteservice/testClient';
import { type Device, signedInClient, until } from '../host/testClient';

const EMAIL = 'ann@example.com';
let running: TestService;
let phone: Device;
/**
 * From a short title to the note's id. The tests add to it, and titles() uses it to turn hits back
 * into names.
 */
const guids: Record<string, string> = {};

beforeAll(async () => {
  running = await testService();
  const { id } = running.service.accounts.create({ email: EMAIL, password: 'secret1', name: 'Ann' });
  const library = running.service.library(id);
  const trips = library.createNotebook({ name: 'Sea trips', stack: 'Away' }).guid!;
  const tag = library.createTag({ name: 'to do' }).guid!;
  const notes: [title: string, text: string, more: object][] = [
    ['Ferry', 'The café on board opens late', { notebookGuid: trips }],
    ['Menu', 'Soup at sea', { tagGuids: [tag] }],
    ['Old', 'Cancelled soup', { active: false }],
  ];
  // The inactive note is recorded as well, so it would show up by name if a search for "soup"
  // found it.
  for (const [title, text, more] of notes)
    guids[title] = library.createNote({
      title,
      content: `<qd-note><div>${text}</div></qd-note>`,
      ...more,
    }).guid;
  phone = await signedInClient(running.url, EMAIL);
  // The message that the last test looks for.
  await phone.run('threadCreate(message: "Where is the ladle?", emails: ["cook@example.com"])');
});
afterAll(async () => {
  await phone.assembled.close();
  await running.end();
});

interface Group {
  type: string;
  totalResultCount: number;
  results: { id: string; label: string | null }[];
}
/**
 * The result has one group per spec, in the order of the specs, which the tests rely on when they
 * take a group by its position.
 */
const search = async (text: string, specs = '{ type: NOTE }', mode = 'Strict') => {
  const { SearchEx } = (await phone.ask(
    `query ($text: String!) {
      SearchEx(query: { searchStr: $text }, param: { resultSpec: [${specs}] }, localSearchMode: ${mode}) {
        results { type totalResultCount results { id label } }
      }
    }`,
    { text },
  )) as { SearchEx: { results: Group[] } };
  return SearchEx.results;
};
/**
 * Sorted and joined, so the order of the hits doesn't matter and no hits give ''. An id that isn't
 * in guids stays as it is, which makes an unexpected note visible.
 */
const titles = async (text: string) => {
  const [group] = await search(text);
  return group!.results
    .map(({ id }) => Object.keys(guids).find((title) => guids[title] === id) ?? id)
    .sort()
    .join();
};
/**
 * Polls, because a change takes a moment to reach the index.
 */
const finds = (text: string, expected: string) =>
  until(`"${text}" finds "${expected}"`, async () => (await titles(text)) === expected);

test('what is on the device is found there, follows each change, and is found without a network', async () => {
  // Ferry lies in the notebook "Sea trips" but isn't expected here: a plain word doesn't match the
  // name of a note's notebook.
  await finds('sea*', 'Menu');
  // The note says "café", so accents make no difference.
  await finds('cafe', 'Ferry');
  await finds('soup', 'Menu');
  await finds('notebook:"sea trips"', 'Ferry');
  await finds('stack:away', 'Ferry');
  await finds('tag:"to do"', 'Menu');

  // A service that doesn't answer counts as unreachable.
  running.service.switches.next('findSearchSuggestionsV2', { delay: 30_000 });
  // The service holds its answer back for 30 seconds, so these hits have to come from the device.
  expect(
    await search('sea', '{ type: NOTE }, { type: NOTEBOOK, textSearchField: NAME }', 'Default'),
  ).toMatchObject([{ totalResultCount: 1 }, { results: [{ label: 'Sea trips' }] }]);

  // From here on, the changes stay on the phone, and what is found was indexed there.
  phone.host.setOnline(false);
  const { run } = phone;
  guids.Ropes = await run(
    'noteCreate(label: "Rope list", noteContent: "<qd-note><div>ten fathoms</div></qd-note>")',
  );
  await finds('fathoms', 'Ropes');
  await run(`noteSetContent(note: "${guids.Ropes}", noteContent: "<qd-note><div>two miles</div></qd-note>")`);
  await finds('miles', 'Ropes');
  // Needs no polling: the line above has waited until the new text was indexed, and the old text
  // has to go with the same change.
  expect(await titles('fathoms')).toBe('');
  const [notebook] = (await search('sea', '{ type: NOTEBOOK, textSearchField: NAME }'))[0]!.results;
  await run(`notebookRename(notebook: "${notebook!.id}", label: "Lake tours")`);
  // The note itself wasn't touched. Renaming a notebook has to reach the notes in it.
  await finds('notebook:"Lake tours"', 'Ferry');
  expect(await titles('notebook:"sea trips"')).toBe('');
  await run(`noteDelete(note: "${guids.Ropes}")`);
  await finds('miles', '');

  // The device answers a search that is meant for the service.
  const groups = await search(
    'lake',
    '{ type: NOTE }, { type: NOTEBOOK, textSearchField: NAME }, { type: TAG, textSearchField: NAME }',
    'Default',
  );
  expect(groups).toMatchObject([
    { type: 'NOTE', totalResultCount: 0 },
    { type: 'NOTEBOOK', results: [{ label: 'Lake tours' }] },
    { type: 'TAG', results: [] },
  ]);
  // Only Menu counts, as the cancelled soup is in an inactive note.
  expect(await phone.ask('{ Search(searchStr: "soup") { results { noteID } resultCount } }')).toEqual({
    Search: { results: [{ noteID: guids.Menu }], resultCount: 1 },
  });
  // The device doesn't know what is in the trash, and "nothing" would be wrong.
  await expect(search('soup intrash:*', '{ type: NOTE }', 'Default')).rejects.toThrow();
  await expect(phone.ask('{ Search(searchStr: "intrash:*") { resultCount } }')).rejects.toThrow();
  // Suggestions, in contrast, come back empty without a network instead of failing.
  expect(await phone.ask('{ Suggest(searchStr: "so") { results { type } } }')).toEqual({
    Suggest: { results: [] },
  });
  phone.host.setOnline(true);

  // The service answers, but doesn't know the new note yet.
  running.service.switches.next('createNote', { delay: 30_000 });
  // The service takes 30 seconds over this note and the wait below ends after 5, so a hit can only
  // be the device's doing, although the phone is online.
  await run('noteCreate(label: "Buoy", noteContent: "<qd-note><div>orange</div></qd-note>")');
  await until(
    'the new note is found',
    async () => {
      const [group] = await search('buoy', '{ type: NOTE }', 'Default');
      return group!.totalResultCount === 1;
    },
    5000,
  );
});

test('an open search hears of a note that arrives while the index of the device is behind', async () => {
  const host = fakeWorkerHost({ serviceUrl: running.url });
  const { createSearchEngineContext } = host.search!;
  // A placeholder until the promise below is made. Its function runs at once, so the real one is
  // in place before anything calls goOn.
  let goOn = () => {};
  const isHeld = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  // The index can't open before goOn is called, so the device has to cope without it until then.
  host.search!.createSearchEngineContext = (folder) => isHeld.then(() => createSearchEngineContext(folder));
  const { id } = running.service.accounts.create({ email: 'ben@example.com', password: 'secret1' });
  const tablet = await signedInClient(running.url, 'ben@example.com', { host });
  const shown: unknown[] = [];
  const query =
    '{ SearchEx(query: { searchStr: "tide" }, param: { resultSpec: [{ type: NOTE }] }) { results { totalResultCount } } }';
  const found = (count: number) => ({ SearchEx: { results: [{ totalResultCount: count }] } });
  const onUpdate = ({ data }: { data?: unknown }) => void shown.push(data);
  // Returns the first result, while later ones arrive through onUpdate. The note is created only
  // afterwards, so the count starts at 0.
  const { data } = await tablet.assembled.engine.getData(query, {}, { watcherGuid: 'results', onUpdate });
  expect(data).toEqual(found(0));
  running.service.library(id).createNote({ title: 'Tide table', content: '<qd-note></qd-note>' });
  await until('the open search shows the note', () => shown.length > 0, 10_000);
  // Exactly one update: telling the open search the same result twice would fail here.
  expect(shown).toEqual([found(1)]);
  // Released only after the checks, which shows that the update didn't need the index.
  goOn();
  await tablet.assembled.close();
});

test('a search right after a start without a network finds all that is on the device', async () => {
  const messages = async () => (await search('ladle', '{ type: MESSAGE }', 'Default'))[0]!.totalResultCount;
  // Has to be there before the network goes, since nothing can be downloaded after that.
  await until('the message is found', async () => (await messages()) === 1);
  phone.host.setOnline(false);
  await phone.run('noteCreate(label: "Galley", noteContent: "<qd-note><div>leek soup</div></qd-note>")');
  await phone.restart();
  // Both searches start together right after the restart, so neither can profit from the other
  // having waited for the index.
  const [[notes], message] = await Promise.all([search('soup', '{ type: NOTE }', 'Default'), messages()]);
  // Menu, and Galley, which was written offline just before the restart.
  expect(notes).toMatchObject({ totalResultCount: 2 });
  expect(message).toBe(1);
});
