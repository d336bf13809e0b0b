/*
 * Follows board commands from one device through the test service and back over the event stream.
 * A command shows in the combined layer at once, and stays pending until the stream brings its
 * document into the confirmed layer. The tests compare both layers and the pending list, on a
 * second device or after a restart.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { createTraceContext } from '../../core/trace';
import { commands } from '../../noteservice/commands/commands';
import { type TestService, testService } from '../../noteservice/testClient';
import { boardCommands, testBoards } from './testBoards';
import { person, until } from './testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
  const { boardCreate } = boardCommands;
  // A secret board belongs to another user, so its document never comes.
  Object.assign(commands, boardCommands, {
    // This entry comes after boardCommands in Object.assign and so wins over the boardCreate
    // there.
    boardCreate: (call: Parameters<typeof boardCreate>[0]) =>
      boardCreate(call.params.label === 'Secret' ? { ...call, user: { id: 1 } } : call),
  });
});
// The service is shared, so a switch left over from one test would disturb the next.
afterEach(() => running.service.switches.clear());
afterAll(() => running.end());

const withBoards = async ({ device }: ReturnType<typeof person>) => {
  const client = await device({ plugins: [testBoards] });
  // Looked up at each call, so that reads after a restart use the store that is current then.
  const store = () => client.assembled.accounts.current!.store;
  return {
    ...client,
    async labels(layer: 'confirmed' | 'combined' = 'combined') {
      const nodes = await store()[layer].getGraphNodesByType(createTraceContext('test'), null, 'Board');
      return nodes.map(({ label }) => label).sort();
    },
    create: (label: string) => client.run('boardCreate', { label }),
    pending: () => store().loadPending(),
    reconnect() {
      client.host.setOnline(false);
      client.host.setOnline(true);
    },
  };
};

test('what a command changes here is there within a second, and confirmed by the stream', async () => {
  const ann = person(running);
  const [here, there] = [await withBoards(ann), await withBoards(ann)];
  await here.create('Home');
  expect(await here.labels()).toEqual(['Home']);
  await until('it is there', async () => (await there.labels()).length, 1000);
  await until('it is confirmed', () => here.pending().length === 0, 1000);
  expect(await here.labels('confirmed')).toEqual(['Home']);
});

test('a change waits for its document, over a restart too, but not for one that never comes', async () => {
  const ben = person(running);
  const phone = await withBoards(ben);
  running.service.switches.next('event', { status: 1 }, ben.id);
  await phone.create('Home');
  await phone.create('Secret');
  // The service has answered both commands, but without their documents they stay out of the
  // confirmed layer.
  await until('both are answered', () => phone.pending().every(({ state }) => state === 'awaitingStream'));
  expect(await phone.labels('confirmed')).toEqual([]);
  expect(await phone.labels()).toEqual(['Home', 'Secret']);

  await phone.restart();
  // The restart ends both waits differently: the document of "Home" arrives, while "Secret" is
  // given up and disappears from the combined layer.
  await until('nothing waits any more', () => phone.pending().length === 0);
  expect(await phone.labels()).toEqual(['Home']);
  expect(await phone.labels('confirmed')).toEqual(['Home']);
});
