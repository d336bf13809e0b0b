import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { createTraceContext } from '../../core/trace';
import type { FakeWorkerHost } from '../../host/fake/worker';
import { commands } from '../../noteservice/commands';
import { type TestService, testService } from '../../noteservice/testClient';
import { boardCommands, testBoards } from './testBoards';
import { signedInClient, testClient, until } from './testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
  const { boardCreate } = boardCommands;
  // A secret board belongs to another user, so its document never comes.
  Object.assign(commands, boardCommands, {
    boardCreate: (call: Parameters<typeof boardCreate>[0]) =>
      boardCreate(call.params.label === 'Secret' ? { ...call, user: { id: 1 } } : call),
  });
});
afterEach(() => running.service.switches.clear());
afterAll(() => running.end());

const device = async (email: string, host?: FakeWorkerHost) => {
  const client = await (host
    ? testClient(running.url, { host, plugins: [testBoards] })
    : signedInClient(running.url, email, { plugins: [testBoards] }));
  const { accounts } = client.assembled;
  const store = () => accounts.current!.store;
  return {
    ...client,
    async labels(layer: 'confirmed' | 'combined' = 'combined') {
      const nodes = await store()[layer].getGraphNodesByType(createTraceContext('test'), null, 'Board');
      return nodes.map(({ label }) => label).sort();
    },
    create: (label: string) =>
      client.ask('mutation ($label: String!) { boardCreate(label: $label) { result } }', { label }),
    pending: () => store().loadPending(),
    reconnect() {
      client.host.setOnline(false);
      client.host.setOnline(true);
    },
  };
};
const person = async (name: string) => {
  const { id } = running.service.accounts.create({ email: `${name}@example.com`, password: 'secret1' });
  return { id, device: (host?: FakeWorkerHost) => device(`${name}@example.com`, host) };
};

test('what a command changes here is there within a second, and confirmed by the stream', async () => {
  const ann = await person('ann');
  const [here, there] = [await ann.device(), await ann.device()];
  await here.create('Home');
  expect(await here.labels()).toEqual(['Home']);
  await until('it is there', async () => (await there.labels()).length, 1000);
  await until('it is confirmed', () => here.pending().length === 0, 1000);
  expect(await here.labels('confirmed')).toEqual(['Home']);
  await Promise.all([here, there].map(({ assembled }) => assembled.close()));
});

test('a change waits for its document, over a restart too, but not for one that never comes', async () => {
  const ben = await person('ben');
  const first = await ben.device();
  running.service.switches.next('event', { status: 1 }, ben.id);
  await first.create('Home');
  await first.create('Secret');
  await until('both are answered', () => first.pending().every(({ state }) => state === 'awaitingStream'));
  expect(await first.labels('confirmed')).toEqual([]);
  expect(await first.labels()).toEqual(['Home', 'Secret']);
  await first.assembled.close();

  const second = await ben.device(first.host);
  await until('nothing waits any more', () => second.pending().length === 0);
  expect(await second.labels()).toEqual(['Home']);
  expect(await second.labels('confirmed')).toEqual(['Home']);
  await second.assembled.close();
});
