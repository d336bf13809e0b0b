/*
 * Runs the board features end to end, with client devices talking to one test service that is
 * started once for all tests. Devices come from withBoard, and twoDevices gives two of the same
 * person, so a test can take them offline, change both and compare them once they are online
 * again. Changes travel in the background, which is why a test has to wait with until or poll
 * before it checks what has arrived. A device's own changes can be read back at once, even
 * offline.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { cachePath } from '../../host/browser/resourceCache';
import { demoAccount } from '../../noteservice/demo';
import { seedBoard } from '../../noteservice/features/boards/demo';
import { type TestService, testService } from '../../noteservice/testClient';
import { homeWidgetID } from '../../protocol/boards';
import { person, until } from '../host/testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

interface Entry {
  widgetType: string;
  isEnabled: boolean;
  mobile_sortWeight: string;
  contentProvider: { id: string } | null;
}
/**
 * Calendar is switched on and tasks isn't, so a bootstrapped board shows nine widgets: the eight
 * usual ones and Calendar.
 */
async function withBoard({ device }: Pick<ReturnType<typeof person>, 'device'>) {
  const boardPluginFeatures = { schema: { calendar: true }, optimisticConflictDetectionEnabled: true };
  const client = await device({ params: { featureFlags: { boardPluginFeatures } } });
  return {
    ...client,
    // Says only that this device has no mutations pending; the other device may not have received
    // them yet. It needs a current account.
    isSettled: () => client.assembled.accounts.current!.store.loadPending().length === 0,
    bootstrap: () => client.run('boardBootstrap(features: { calendar: 1 })'),
    // Gives an empty list as long as no home board has reached the device, which the swap test
    // uses as its signal to wait.
    async widgets() {
      const homeBoards = await client.read<{
        list: { platformWidgets: { list: Entry[] } }[];
      }>(`HomeBoards { list { platformWidgets(platform: mobile) {
        list { widgetType isEnabled mobile_sortWeight contentProvider { id } }
      } } }`);
      return homeBoards.list.flatMap(({ platformWidgets }) => platformWidgets.list);
    },
  };
}
/**
 * The note is created in the library before the devices exist. Widget IDs are derived from the
 * person's ID, so tests can name a widget without querying for it.
 */
async function twoDevices() {
  const ann = person(running);
  const { guid: note } = ann.library.createNote({ seed: 'n', title: 'Trip', content: '<qd-note></qd-note>' });
  const [here, there] = [await withBoard(ann), await withBoard(ann)];
  return { note, idOf: (type: string) => homeWidgetID(ann.id, type), here, there };
}

test('two devices that make and arrange the board at once end with the same', async () => {
  const { note, idOf, here, there } = await twoDevices();
  for (const one of [here, there]) one.host.setOnline(false);
  // Both are offline, so equal results show that the board's ID is worked out on the device and
  // not handed out by the service.
  expect(await here.bootstrap()).toBe(await there.bootstrap());
  const [place, { mobile_sortWeight: behind }] = (await here.widgets()).map((one) => one) as [Entry, Entry];
  // Appending a digit gives text that sorts right after the original: '10' would become '105',
  // which is behind '10' and before '11'. The check that follows makes sure that there was room.
  const between = `${place.mobile_sortWeight}5`;
  expect(between < behind).toBe(true);
  const move = (on: typeof here, type: string) =>
    on.run(`widgetCustomize(widget: "${idOf(type)}", mobileSortWeight: "${between}")`);
  // Both devices move a widget to the same place, where there must be room for both.
  await move(here, 'Tags');
  await move(there, 'Shortcuts');
  // Each device also changes something that the other leaves alone, and both changes have to
  // survive the merge.
  await here.run(`notePin(note: "${note}")`);
  await there.run(`widgetCustomize(widget: "${idOf('Clipped')}", isEnabled: false)`);
  for (const one of [here, there]) one.host.setOnline(true);
  await until('all is confirmed', () => here.isSettled() && there.isSettled());
  const both = async () => [await here.widgets(), await there.widgets()] as const;
  // Being settled isn't enough, because each device still has to receive what the other one sent.
  await until('both show the same', async () => {
    const [a, b] = await both();
    return JSON.stringify(a) === JSON.stringify(b);
  });
  const [widgets] = await both();
  expect(widgets).toHaveLength(9);
  // Both moves asked for the same weight, so nine different weights mean that one of the two was
  // shifted.
  expect(new Set(widgets.map((one) => one.mobile_sortWeight)).size).toBe(9);
  // Either of the moved widgets may come first, hence the sorting before the comparison.
  expect(
    widgets
      .slice(1, 3)
      .map(({ widgetType }) => widgetType)
      .sort(),
  ).toEqual(['Shortcuts', 'Tags']);
  const of = (type: string) => widgets.find(({ widgetType }) => widgetType === type)!;
  expect([of('Pinned').contentProvider?.id, of('Clipped').isEnabled]).toEqual([note, false]);

  // The delete runs on one device, and the pin has to vanish on the other without a call there.
  await there.run(`noteDelete(note: "${note}")`);
  await until('the pin has gone', async () =>
    (await here.widgets()).every(({ contentProvider }) => !contentProvider),
  );
});

test('a picture shows at once on the board, and on the other device when the service has it', async () => {
  const { here, there } = await twoDevices();
  const board = await here.bootstrap();
  const picture = (on: typeof here) => {
    type Shown = { headerBG: { hash: string; url: string | null }; headerBGMime: string | null };
    const shown = 'headerBG { hash url } headerBGMime headerBGFileName';
    return on.read<Shown | null>(`Board(id: "${board}") { ${shown} }`);
  };
  const bytes = new TextEncoder().encode('a beach');
  await here.host.files.write('cache/beach.png', bytes);
  const file = { path: 'cache/beach.png', filename: 'beach.png', parentID: board, parentType: 'Board' };
  const upload = (mime: string) => here.assembled.engine.uploadFile({ ...file, mime, blobRef: 'headerBG' });
  // The bytes are the same in both uploads; the stated type alone decides that this one is
  // refused.
  await expect(upload('image/gif')).rejects.toThrow('not allowed');
  // Once the board is confirmed, the picture is the only change made while offline.
  await until('the board is confirmed', here.isSettled);
  here.host.setOnline(false);
  await upload('image/png');
  // The device is offline, so these bytes come from its own cache, stored under the path that
  // belongs to the picture's URL.
  expect(here.host.files.all.get(cachePath(String((await picture(here))!.headerBG.url)))).toEqual(bytes);

  here.host.setOnline(true);
  const arrived = await until('it is there', async () => {
    // The board may not be readable on the second device yet. A failed read becomes null, and so
    // does a board without a picture, so the wait goes on.
    const shown = await picture(there).catch(() => null);
    return shown?.headerBGMime ? shown : null;
  });
  // The URL is part of the comparison, so the device that uploaded must end up with the same one
  // as the device that received.
  await until(
    'both show the same',
    async () => JSON.stringify(await picture(here)) === JSON.stringify(arrived),
  );
  const url = String(arrived.headerBG.url);
  // So far the second device knows just the URL; the content is fetched here and must equal what
  // was written on the first.
  await there.host.resourceCache.fetchResource(url, false);
  expect(there.host.files.all.get(cachePath(url))).toEqual(bytes);
});

test('the demo’s first device keeps what stands on the board, and adds what it knows itself', async () => {
  const { accounts } = running.service;
  const robin = person(running, demoAccount);
  const user = accounts.byID(robin.id)!;
  const title = 'Porto, four days in May';
  const { guid } = robin.library.createNote({ title, content: '<qd-note></qd-note>' });
  const none = new Map<string, string>();
  // Seeding comes before the phone's bootstrap, so the phone meets a board that already exists.
  // The note is found by its title, and the guid is what the pin must show later.
  seedBoard(running.service, { user, notes: new Map([[title, guid]]), notebooks: none, tags: none });
  const phone = await withBoard(robin);
  await phone.bootstrap();
  await until('all is sent', phone.isSettled);
  const widgets = async () => {
    const found = new Map((await phone.widgets()).map((one) => [one.widgetType, one]));
    return [found.get('Pinned')?.contentProvider?.id, found.has('Calendar')];
  };
  // The pin comes from the seed and Calendar from the phone's own request; neither may push out
  // the other.
  await expect.poll(widgets).toEqual([guid, true]);
  const pad = `{ Widget(id: "${homeWidgetID(user.id, 'ScratchPad')}") { content { content } } }`;
  // The seeded text of the scratch pad has to survive the bootstrap as well.
  await expect(phone.ask(pad)).resolves.toMatchObject({
    Widget: { content: { content: expect.stringContaining('second key') } },
  });
});

test('widgets that swap their places arrive so, also where one pins a note that is gone', async () => {
  const { idOf, here, there } = await twoDevices();
  await here.bootstrap();
  // The other device must have the board before the swap, because places()[0]! further down would
  // fail on an empty list.
  await until('the board is there', async () => (await there.widgets()).length > 0);
  const before = await here.widgets();
  const [first, second] = before as [Entry, Entry];
  // Gives the first widget passed in the weight of the second; rest can add more fields to the
  // same change.
  const change = ({ widgetType }: Entry, { mobile_sortWeight }: Entry, rest = '') =>
    `{ widget: "${idOf(widgetType)}", mobileSortWeight: "${mobile_sortWeight}" ${rest} }`;
  // The first change also pins a note that doesn't exist, which must not keep its new place from
  // being applied.
  const changes = [change(first, second, 'noteToPin: "gone"'), change(second, first)];
  await here.run(`boardCustomize(widgetMutations: [${changes}]) { success }`);
  const places = async () =>
    (await there.widgets()).map(({ widgetType, mobile_sortWeight }) => [widgetType, mobile_sortWeight]);
  await until('they have changed places', async () => (await places())[0]![0] === second.widgetType);
  // The weights are exchanged exactly. Had the two moves been applied one by one, the first would
  // have met a weight still in use.
  expect((await places()).slice(0, 2)).toEqual([
    [second.widgetType, first.mobile_sortWeight],
    [first.widgetType, second.mobile_sortWeight],
  ]);
});
