/*
 * Checks what a plugin can add to the data layer, by starting real clients against a test service.
 * One service runs for all tests here, while phoneWith gives each caller a new person with one
 * note and a device that has the given plugins. The chore plugin near the top serves two of the
 * tests: one uses its node type and changes, the other makes its names collide with those of a
 * second plugin. The remaining tests write their plugins inline and follow the effects over time,
 * on the service or in a list filled by the plugin.
 */
import { GraphQLString } from 'graphql';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { commands } from '../../noteservice/commands/commands';
import { type TestService, testService } from '../../noteservice/testClient';
import {
  EdgeConstraint,
  EdgeType,
  type GraphChangeOp,
  type NodeTypeDef,
  SyncSource,
} from '../contracts/graph';
import type { Plugin } from '../contracts/plugins';
import { link, modify, mutator, need, plain, ref, update } from '../model/mutators/common';
import { person, testClient, until } from './testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

async function phoneWith(...plugins: Plugin[]) {
  const { library, device } = person(running);
  // Created before the device is opened, so the note is already in the account when the client
  // first looks.
  const note = library.createNote({ seed: 'n', title: 'Note', content: '<qd-note></qd-note>' }).guid;
  return { ...(await device({ plugins })), library, note };
}

// ---------------------------------------------------------------------------------------------- a node type of its own

const choreTypeDef: NodeTypeDef = {
  name: 'Chore',
  syncSource: SyncSource.VANTLE,
  schema: { isDone: 'boolean', dueDate: 'timestamp?' },
  edges: {
    parent: {
      constraint: EdgeConstraint.OPTIONAL,
      type: EdgeType.ANCESTRY,
      from: { type: 'Note', constraint: EdgeConstraint.MANY, denormalize: 'chores' },
    },
  },
};
const choreCreate = mutator({
  type: 'CommandService',
  needs: { note: 'ID', label: 'string' },
  takes: { dueDate: 'timestamp?' },
  answers: { result: 'string' },
  // The default applies to an omitted dueDate but not to null, as usual in destructuring. In the
  // first test "Pack" leaves it out and gets 5, while "Rest" passes null and keeps null.
  async execute(trc, ctx, { note: noteID, label, dueDate = 5 }) {
    const note = await need(trc, ctx, ref('Note', noteID));
    // The generated value has several parts: the create operation takes it whole, and the second
    // part alone is the ID by which the node is referred to.
    const id = await ctx.generateID(trc, note, 'Chore');
    const chore = ref('Chore', id[1]);
    const create = {
      changeType: 'Node:CREATE',
      node: ctx.createEntity(chore, { label, dueDate }),
      id,
    } as const;
    // The node is created first, because the link that follows names it as the child.
    return { results: { result: chore.id }, ops: [create, modify([link(note, 'chores', chore, 'parent')])] };
  },
});
/**
 * The alias makes this change callable as choreTick too. The first test uses that name, and the
 * collision test relies on it.
 */
const choreSetDone = mutator({
  type: 'CommandService',
  needs: { chore: 'ID', isDone: 'boolean' },
  clientAlias: 'choreTick',
  buffering: { time: 1500 },
  execute: async (_trc, ctx, { chore, isDone }) => plain(update(ctx, ref('Chore', chore), { isDone })),
});
const choresPlugin: Plugin = {
  name: 'Chores',
  entityTypes: () => ({ Chore: { typeDef: choreTypeDef, indexConfig: { indexResolvers: {} } } }),
  mutatorDefs: () => ({ choreCreate, choreSetDone }),
};

test('a plugin brings a node type and its changes', async () => {
  const { ask, run, note, host } = await phoneWith(choresPlugin);
  // Offline from here, so both creations, the tick and the answer have to come from the device
  // alone.
  host.setOnline(false);
  const create = (more: string) => run(`choreCreate(note: "${note}", ${more})`);
  const first = await create('label: "Pack"');
  // An explicit null is passed on.
  await create('label: "Rest", dueDate: null');
  // Uses the ID returned by the creation, which the service has not seen yet.
  await run(`choreTick(chore: "${first}", isDone: true)`);
  // "Rest" was created without isDone and reads as false, so a missing boolean is not shown as
  // null.
  expect(await ask(`{ Note(id: "${note}") { chores { label isDone dueDate } } }`)).toEqual({
    Note: {
      chores: [
        { label: 'Pack', isDone: true, dueDate: 5 },
        { label: 'Rest', isDone: false, dueDate: null },
      ],
    },
  });
});

// Each row holds a label and two plugins that share a name. In the alias row the first plugin
// claims choreTick through clientAlias and the second through its key, so aliases and proper names
// must be compared with each other.
test.each<[string, Partial<Plugin>, Partial<Plugin>]>([
  ...(['defineQueries', 'defineMutators'] as const).map(
    (member): [string, Partial<Plugin>, Partial<Plugin>] => {
      const define = { [member]: () => ({ Board: { type: GraphQLString, args: {}, resolve: () => '' } }) };
      return [member, define, define];
    },
  ),
  [
    'an alias',
    { mutatorDefs: () => ({ choreSetDone }) },
    { mutatorDefs: () => ({ choreTick: choreCreate }) },
  ],
  ['node types', choresPlugin, { entityTypes: choresPlugin.entityTypes! }],
])('two plugins that define one name end the start: %s', async (_what, one, other) => {
  // The name comes after the spread, or choresPlugin would keep its own and the message expected
  // below would not match.
  const plugins = [
    { ...one, name: 'chores' },
    { ...other, name: 'boards' },
  ];
  await expect(testClient(running.url, { plugins })).rejects.toThrow('chores and boards both define');
});

// ---------------------------------------------------------------------------------------------- commands of a change

test('the commands of a change follow it once each, whatever becomes of them, and never hold it up', async () => {
  const arrived: unknown[] = [];
  commands.noteTouched = ({ params }) => {
    arrived.push(params.step);
    return { result: {} };
  };
  const command = (commandName: string, params = {}): GraphChangeOp => ({
    changeType: 'Custom',
    commandName,
    params,
  });
  const { run, note, library, assembled } = await phoneWith({
    name: 'followers',
    // Each update of a note brings three commands, with one in the middle that the service does
    // not know. The third must get through all the same.
    mutationRules: () => [
      {
        on: 'Node:UPDATE',
        where: { type: 'Note' },
        when: 'Always',
        getExtraOps: async () => [
          command('noteTouched', { step: 1 }),
          command('unknownToTheService'),
          command('noteTouched', { step: 2 }),
        ],
      },
    ],
  });
  const { switches } = running.service;
  // These answers are used up in order by the tries of the first command: a 503, a 404, then a try
  // that is carried out but whose answer is lost. The next try repeats a command already done, yet
  // step 1 may be recorded just once.
  switches.next('noteTouched', { status: 503 });
  // A proxy may answer in place of the service.
  switches.next('noteTouched', { status: 404 });
  switches.next('noteTouched', { drop: 'after' });
  await run(`noteSetLabel(note: "${note}", label: "New")`);
  await until('the title is there', () => library.note(note)?.title === 'New');
  // The new title has reached the service while no command has, which shows that the change does
  // not wait for its followers.
  expect(arrived).toEqual([]);
  await until('the commands are there', async () => {
    // Not awaited: it only urges the work on, and the list of arrivals decides when to go on.
    assembled.accounts.current!.work.flush(1000);
    return arrived.length === 2;
  });
  expect(arrived).toEqual([1, 2]);
  // The unknown command must not stay behind as work that the account still waits for.
  expect(await assembled.accounts.current!.work.flush(5000)).toBe(false);
});

test('a plugin works in the background until it has nothing left to do', async () => {
  const runs: number[] = [];
  // push returns the new length, so the first two runs give 1 and 2 and answer 0, which asks for
  // another run. The third gives 3 and answers null, which ends the work.
  const work = async (_trc: unknown, { personalUserID }: { personalUserID: number }) =>
    runs.push(personalUserID) < 3 ? 0 : null;
  await phoneWith({ name: 'worker', syncActivities: () => ({ Tidy: work }) });
  await until('it has run', () => runs.length === 3);
  expect(new Set(runs).size).toBe(1);
  expect(runs[0]).toBeGreaterThan(0);
});
