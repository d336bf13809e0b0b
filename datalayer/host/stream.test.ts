import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { createTraceContext } from '../../core/trace';
import type { FakeWorkerHost } from '../../host/fake/worker';
import { commands } from '../../noteservice/commands';
import { type TestService, testService } from '../../noteservice/testClient';
import { ClientVantleTypes } from '../../protocol/vantle';
import { type MutatorDefinition, type NodeTypeDef, SyncSource } from '../contracts/graph';
import type { Plugin } from '../contracts/plugins';
import { createInitialNode } from '../sync/stream/records';
import type { DocumentConverter } from '../sync/stream/types';
import { signedInClient, testClient, until } from './testClient';

const { BOARD } = ClientVantleTypes.EntityType;
const typeDef: NodeTypeDef = {
  name: 'Board',
  syncSource: SyncSource.VANTLE,
  schema: { created: 'timestamp' },
};
const convert: DocumentConverter = async (_trc, instance) => {
  const node = createInitialNode(instance);
  if (!node) return null;
  const NodeFields = { created: instance.created };
  return { nodes: { nodesToUpsert: [{ ...node, type: 'Board', NodeFields }], nodesToDelete: [] } };
};
const boardCreate: MutatorDefinition = {
  type: 'CommandService',
  requiredParams: { label: 'string' },
  optionalParams: {},
  resultTypes: { result: 'ID' },
  async execute(trc, ctx, { label }: { label: string }) {
    const id = await ctx.generateID(trc, ctx.userID, 'Board');
    const node = ctx.createEntity(
      { id: id[1], type: 'Board' },
      { label, created: ctx.timestamp },
      ctx.userID,
    );
    return { results: { result: id[1] }, ops: [{ changeType: 'Node:CREATE', node, id }] };
  },
};
const boards: Plugin = {
  name: 'boards',
  entityTypes: () => ({
    Board: { typeDef, indexConfig: { indexResolvers: {} }, vantleConverters: { [BOARD]: convert } },
  }),
  mutatorDefs: () => ({ boardCreate }),
};

let running: TestService;
beforeAll(async () => {
  running = await testService();
  commands.boardCreate = ({ service, user, params, ids, timestamp }) => {
    const [, id] = Object.values(ids)[0] as [string, string];
    const owner = params.label === 'Secret' ? NOBODY : user.id;
    service.entities.put(
      { ref: { id, type: BOARD }, label: params.label, ownerId: owner, created: timestamp },
      { user: owner },
    );
    return { result: { result: id } };
  };
});
afterEach(() => running.service.switches.clear());
afterAll(() => running.end());

const NOBODY = 1;
const device = async (email: string, host?: FakeWorkerHost) => {
  const client = await (host
    ? testClient(running.url, { host, plugins: [boards] })
    : signedInClient(running.url, email, { plugins: [boards] }));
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
  await until('both are answered', () => first.pending().every(({ state }) => state === 'awaitingSync'));
  expect(await first.labels('confirmed')).toEqual([]);
  expect(await first.labels()).toEqual(['Home', 'Secret']);
  await first.assembled.close();

  const second = await ben.device(first.host);
  await until('nothing waits any more', () => second.pending().length === 0);
  expect(await second.labels()).toEqual(['Home']);
  expect(await second.labels('confirmed')).toEqual(['Home']);
  await second.assembled.close();
});
