/*
 * Drives the mutation engine over an in-memory database with fake executors, which apply what they
 * accept to the confirmed half of the same store, so that the confirmed and the combined view can
 * be compared. A test gets its world from setUp, issues changes by name through runMutator, steers
 * the executors with queued failures, a switch or a gate, and then waits for the queue to drain. A
 * killed app is played by exporting the database bytes and opening a second world on them. Engines
 * collect in one shared list and are stopped after each test, since some tests end with changes
 * still queued.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { AuthError, NotFoundError, PermissionError, RetryError, StorageError } from '../../../core/errors';
import { createTraceContext } from '../../../core/trace';
import { openMemory } from '../../../host/worker/sqlite';
import { PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type {
  BatchResults,
  GraphChangeOp,
  MutationRule,
  MutatorDefinition,
  PendingMutation,
  RemoteMutationExecutor,
} from '../../contracts/graph';
import { coreTypes } from '../../model/types';
import { dependencyKey } from '../graph/dependencies';
import { GraphStore, type StoreHooks } from '../graph/store';
import { LocalGraph } from './local';
import { MutationEngine, type MutationEngineOptions } from './mutationEngine';
import { PrecedingChange } from './outcomes';

const trc = () => createTraceContext('test');
const TAG = (id: string) => ({ id, type: 'Tag' });

const tagCreate: MutatorDefinition = {
  type: 'Thrift',
  requiredParams: { name: 'string' },
  optionalParams: {},
  resultTypes: { result: 'string?' },
  async execute(t, ctx, { name }: { name: string }) {
    // The label depends on the state this run sees, and the mutator runs twice: at once over the
    // pending changes, and later on the way to the service over confirmed data. With a tag "Work"
    // in view, a second "Work" becomes "Work_1".
    const taken = await ctx.queryGraph(t, 'Tag', 'TagsInSyncContext', {
      syncContext: PERSONAL_USER_CONTEXT,
      label: name,
    });
    // The pair stays together in the op, while its second half alone names the node and is the
    // answer. That half is random here, so the later run can only reach the same node if it gets
    // the id of the first run again.
    const id = await ctx.generateID(t, ctx.userID, 'Tag');
    const node = ctx.createEntity(TAG(id[1]), { label: taken.length ? `${name}_1` : name });
    return { results: { result: id[1] }, ops: [{ changeType: 'Node:CREATE', node, id }] };
  },
};
const tagSetName: MutatorDefinition = {
  type: 'Thrift',
  requiredParams: { tag: 'ID', name: 'string' },
  optionalParams: {},
  resultTypes: null,
  async execute(t, ctx, { tag, name }: { tag: string; name: string }) {
    // Makes the outcome depend on the state of the run: a rename is refused if the tag isn't
    // there, whereas tagDelete emits its op without looking.
    if (!(await ctx.fetchEntity(t, TAG(tag)))) throw new PermissionError('No such tag');
    const nodeRef = TAG(tag);
    return {
      results: {},
      ops: [{ changeType: 'Node:UPDATE', nodeRef, node: ctx.assignFields('Tag', { label: name }) }],
    };
  },
};
const tagDelete: MutatorDefinition = {
  type: 'Thrift',
  requiredParams: { tag: 'ID' },
  optionalParams: {},
  resultTypes: null,
  execute: async (_t, _ctx, { tag }: { tag: string }) => ({
    results: {},
    ops: [{ changeType: 'Node:DELETE', nodeRef: TAG(tag) }],
  }),
};
/**
 * Same work under another type. The type is the key under which setUp registers executors, and
 * Local has no entry there, so this change must be carried out on the device.
 */
const tagHide: MutatorDefinition = { ...tagSetName, type: 'Local' };
const tagPaint: MutatorDefinition = { ...tagSetName, type: 'CommandService' };
/**
 * Without an execute there is no local effect to show, so the caller's answer hangs on the
 * executor. With standsAlone, repeating an unanswered call keeps its mutation ID even if calls
 * with other parameters came between.
 */
const tagMail: MutatorDefinition = {
  ...tagDelete,
  type: 'CommandService',
  execute: null,
  standsAlone: true,
};
/**
 * Differs from tagMail in standsAlone alone, so that a test can show the contrast: an unanswered
 * call repeated after another invitation counts as a new one.
 */
const tagInvite: MutatorDefinition = { ...tagMail, standsAlone: undefined };

/** A service that keeps what it is sent, and can be told to misbehave. */
class Service implements RemoteMutationExecutor {
  /**
   * Engine and store are assigned by setUp after construction, because the engine needs its
   * executors first and this executor needs the engine to run mutations.
   */
  engine!: MutationEngine;
  store!: GraphStore;
  /**
   * One entry is used up per mutation while online, and undefined lets a mutation through:
   * [undefined, error] accepts the first and fails the second. Offline attempts leave the list
   * untouched.
   */
  failures: (Error | undefined)[] = [];
  sent: string[] = [];
  isOnline = true;
  /**
   * Reported through isAvailable, before anything is handed over. With isOnline false, by
   * contrast, mutations are still taken and then answered with a RetryError.
   */
  isThere = true;
  /**
   * Awaited before each mutation, so a promise that stays open freezes a batch in flight until the
   * test resolves it.
   */
  gate: Promise<void> = Promise.resolve();

  isAvailable() {
    return this.isThere;
  }
  async runMutations(
    t: ReturnType<typeof trc>,
    _auth: string,
    a: unknown,
    b: unknown,
    mutations: readonly PendingMutation[],
    _flags: unknown,
    results: BatchResults,
  ) {
    for (const mutation of mutations) {
      await this.gate;
      const failure = this.isOnline ? this.failures.shift() : new RetryError('offline', 20);
      if (failure) {
        results.mutationResults[mutation.mutationID] = { timestamp: 0, error: failure };
        // A retryable failure ends the batch and leaves the later mutations without an answer, so
        // none of them overtakes the one that must be tried again. Another error concerns its own
        // mutation only, and the loop goes on.
        if (failure instanceof RetryError) break;
        continue;
      }
      // The accepting service writes to the store under test: LocalGraph applies the planned ops
      // to the confirmed layer and settles the mutation in the same transaction.
      const graph = new LocalGraph(this.store, {
        space: this.store.space,
        model: this.store.model,
        rules: [],
        contextOf: () => PERSONAL_USER_CONTEXT,
      });
      // Runs the mutator anew against that graph instead of replaying the ops of the first run,
      // which is why the outcome can differ from what was shown at first.
      results.mutationResults[mutation.mutationID] = await this.engine.runMutation(
        t,
        graph,
        false,
        a,
        b,
        mutation,
      );
      // Reached only after the run has resolved, so attempts answered from failures are left out.
      // One RetryError followed by a success gives a single entry.
      this.sent.push(mutation.name);
    }
    return 0;
  }
}

const engines: MutationEngine[] = [];
afterEach(async () => {
  // Taking the engines out of the list while stopping them keeps a later test from stopping them a
  // second time.
  for (const engine of engines.splice(0)) await engine.stop();
});
/**
 * Builds one independent world. The bytes in copy carry over the disk of an earlier one, and the
 * entries of more come last in the options, so they replace the defaults. The engine isn't started
 * here: a test that reopens a copy can set up its executors before calling start.
 */
async function setUp(
  copy?: Uint8Array,
  rules: MutationRule[] = [],
  hooks: StoreHooks = {},
  more: Partial<MutationEngineOptions> = {},
) {
  const store = new GraphStore(await openMemory(copy), coreTypes, hooks);
  const service = new Service();
  const commands = new Service();
  // Seeds count from 1 in each world, but ids are random, so a world opened on a copy doesn't hand
  // out an id which that copy already holds.
  let last = 0;
  const engine = new MutationEngine({
    store,
    mutatorDefs: { tagCreate, tagSetName, tagDelete, tagHide, tagPaint, tagMail, tagInvite },
    mutationRules: rules,
    ids: { generateID: () => [`seed${++last}`, `tag-${Math.random()}`], generateCustomID: () => null },
    bestContext: async (_t, node) => node.syncContexts[0] ?? null,
    executors: { Thrift: service, CommandService: commands },
    users: () => ({ userID: 7, vaultUserID: null }),
    auth: async () => 'auth',
    ...more,
  });
  for (const one of [service, commands]) Object.assign(one, { engine, store });
  engines.push(engine);
  // Sorted, so that expectations don't rest on the order in which the reader returns nodes.
  // Without an argument it reads the combined view, pending changes included.
  const labels = async (reader = store.combined) =>
    (await reader.getGraphNodesByType(trc(), null, 'Tag')).map((n) => n.label).sort();
  // Looks up to 200 times, 5 ms apart, so it gives up after about a second and then returns
  // without an error. The expectations after it have to notice a queue that is still full.
  const settled = async () => {
    for (let i = 0; i < 200 && engine.pending.length; i++) await new Promise((done) => setTimeout(done, 5));
  };
  return { store, engine, service, commands, labels, settled };
}

test('a change is visible and on disk before the answer, and waits for the network', async () => {
  const { store, engine, service, labels, settled } = await setUp();
  service.isOnline = false;
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  expect(await labels()).toEqual(['Work']);
  expect(await labels(store.confirmed)).toEqual([]);
  const killed = store.disk.db.export();

  const again = await setUp(killed);
  // Has to precede start, or the reloaded change could reach the service before the test has
  // looked at it.
  again.service.isOnline = false;
  await again.engine.start();
  const tag = await again.store.combined.getNode(trc(), null, TAG(results.result as string));
  // An unconfirmed change marks its node with its own timestamp, and the mark goes back to 0 once
  // the change is confirmed. The reopened world shows the same mark, so the change was rebuilt
  // from disk with its timestamp.
  expect(tag).toMatchObject({ label: 'Work', localChangeTimestamp: again.engine.pending[0]!.timestamp });
  again.service.isOnline = true;
  again.engine.resume();
  await again.settled();
  expect(await again.labels(again.store.confirmed)).toEqual(['Work']);
  expect(await again.store.combined.getNode(trc(), null, TAG(tag!.id))).toMatchObject({
    localChangeTimestamp: 0,
  });
  expect(again.store.loadPending()).toEqual([]);
  service.isOnline = true;
  await settled();
});

test('who follows the graph hears of changes after their answers, at once and noted on the disk', async () => {
  let begin = () => {};
  const calm = new Promise<void>((done) => (begin = done));
  // The leisure hook returns a promise that stays open until begin is called, which holds back
  // both the notice to handlers and the note on disk. That makes the moment before them
  // observable.
  const { store, engine, service } = await setUp(undefined, [], { leisure: () => calm });
  service.isOnline = false;
  const noted = () =>
    store.disk.rows('select nodes from changed').map(([text]) => JSON.parse(text as string));
  const heard: unknown[] = [];
  store.addChangeHandler({
    // Records the size of the note at the moment of the call, which proves the order: the note is
    // on disk before the handler hears. [[2, 2]] means one call that covers both tags.
    handleChangeEvents: async (changes) => void heard.push([changes.length, noted()[0].length]),
  });
  for (const name of ['Work', 'Play']) await engine.runMutator(trc(), 'tagCreate', { name });
  expect([heard, noted()]).toEqual([[], []]);
  begin();
  await new Promise((done) => setTimeout(done, 0));
  expect(heard).toEqual([[2, 2]]);
});

test('a change that is on disk stands, though the disk fails right after it', async () => {
  const { store, engine, service, labels } = await setUp();
  service.isOnline = false;
  const heard: unknown[] = [];
  store.addChangeHandler({ handleChangeEvents: async (changes) => void heard.push(...changes) });
  const { disk } = store;
  const run = disk.run.bind(disk);
  // Only the write to the journal fails. The change itself is already stored by then, so
  // runMutator must resolve rather than report a failure.
  disk.run = (sql, ...params) => {
    if (sql.startsWith('insert into changed')) throw new StorageError('failing', 'disk I/O error');
    run(sql, ...params);
  };
  await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  disk.run = run;
  await engine.runMutator(trc(), 'tagCreate', { name: 'Play' });
  expect(await labels()).toEqual(['Play', 'Work']);
  // The next journal entry also names the node of the one that failed.
  const [[noted]] = disk.rows('select nodes from changed') as [[string]];
  expect(JSON.parse(noted)).toHaveLength(2);
  expect(heard).toHaveLength(2);
});

test('who follows the graph hears what a refusal has brought back, though the app was killed before', async () => {
  const offline = await setUp();
  offline.service.isOnline = false;
  const { results } = await offline.engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await offline.engine.runMutator(trc(), 'tagDelete', { tag: results.result });
  await offline.engine.runMutator(trc(), 'tagCreate', { name: 'Play' });

  // Leisure never comes in this world, so its handler hears nothing before the next export, and
  // what it was owed can survive only on disk.
  const killed = await setUp(offline.store.disk.db.export(), [], { leisure: () => new Promise(() => {}) });
  killed.store.addChangeHandler({ handleChangeEvents: async () => {} });
  // Counted in queue order: the creation of "Work" passes, its deletion is refused, and the
  // creation of "Play" finds the list empty and passes. The refusal brings "Work" back into view.
  killed.service.failures = [undefined, new PermissionError('no')];
  await killed.engine.start();
  await killed.settled();
  expect(await killed.labels()).toEqual(['Play', 'Work']);

  const { store } = await setUp(killed.store.disk.db.export());
  const heard: unknown[] = [];
  store.addChangeHandler({
    handleChangeEvents: async (changes) => void heard.push(...changes.map(({ path }) => path[1])),
  });
  // The third world has seen no change of its own, so what it tells its handler comes from the
  // disk it was given.
  store.tellLeftovers();
  await store.journal.tellAll();
  expect(heard).toContain(results.result);
});

test('an account can be closed though its disk takes nothing more', async () => {
  const { store, engine, settled } = await setUp();
  store.addChangeHandler({ handleChangeEvents: async () => {} });
  await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await settled();
  // Makes SQLite reject writes while reads still work, so close can't count on writing anything on
  // its way out. The read that throws afterwards shows that the database really was closed.
  store.disk.db.exec('pragma query_only=1');
  store.close();
  expect(() => store.disk.rows('select id from changed')).toThrow();
});

test('what fails for the network of before goes out as soon as it is back', async () => {
  const { engine, service, settled } = await setUp();
  let fail = () => {};
  // Keeps the attempt in flight while resume is called, and only then lets it fail. The failure
  // thus belongs to the network before the resume, and its wait of 30_000 must not apply, as
  // settled would give up long before.
  service.gate = new Promise((done) => (fail = done));
  service.failures = [new RetryError('offline', 30_000)];
  await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await new Promise((done) => setTimeout(done, 20));
  engine.resume();
  fail();
  await settled();
  expect(service.sent).toEqual(['tagCreate']);
});

test('changes that wait for each other in a circle hold up no others', async () => {
  const { engine, service } = await setUp();
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  const tag = String(results.result);
  const run = service.runMutations.bind(service);
  let tries = 0;
  service.runMutations = async (t, auth, a, b, mutations, flags, answers) => {
    const at = mutations.findIndex(({ name }) => name === 'tagSetName');
    // Whatever stands before the first rename is passed on to the real fake, and the whole batch
    // if there is none. A rename at the head gets the circular answer below.
    if (at !== 0) return run(t, auth, a, b, at < 0 ? mutations : mutations.slice(0, at), flags, answers);
    tries++;
    const { params, mutationID } = mutations[0]!;
    // Closes the circle: "Play" is told that "Rest" must go first, and "Rest" that "Play" must.
    // The engine has to stop following this after a limited number of tries and send the creation
    // behind it.
    const other = { tag, name: params.name === 'Play' ? 'Rest' : 'Play' };
    const error = new PrecedingChange('tagSetName', other, {});
    answers.mutationResults[mutationID] = { timestamp: 0, error };
    return 0;
  };
  await engine.runMutator(trc(), 'tagSetName', { tag, name: 'Play' });
  await engine.runMutator(trc(), 'tagCreate', { name: 'Home' });
  await expect.poll(() => service.sent).toEqual(['tagCreate', 'tagCreate']);
  expect(tries).toBeLessThan(30);
});

test('a change that comes due while the queue is looked through is sent', async () => {
  const { engine, service, settled } = await setUp();
  service.failures = [new RetryError('offline', 30)];
  let time = 0;
  // Each reading moves the clock on by 20, so two readings within one pass over the queue
  // disagree. A change with a wait of 30 can be not yet due at one reading and due soon after, and
  // must not fall between the two.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (time += 20));
  await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await settled();
  clock.mockRestore();
  expect(service.sent).toEqual(['tagCreate']);
});

test('the remote run sees the confirmed state alone', async () => {
  const { engine, settled, labels, store } = await setUp();
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  // The second "Work" is named "Work_1" in both runs, because the first tag precedes it in either
  // state. If the remote run saw this deletion already, it would find the label free and the two
  // views would part.
  await engine.runMutator(trc(), 'tagDelete', { tag: results.result });
  await settled();
  expect(await labels(store.confirmed)).toEqual(await labels());
  expect(await labels()).toEqual(['Work_1']);
});

test('a refusal brings the old state back and is remembered', async () => {
  const { engine, service, labels, settled } = await setUp();
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await settled();
  service.failures = [new PermissionError('no')];
  await engine.runMutator(trc(), 'tagSetName', { tag: results.result, name: 'Play' });
  // The new name shows as soon as runMutator resolves, and goes again only when the refusal
  // arrives. A refused change also leaves the pending queue, so settled returns.
  expect(await labels()).toEqual(['Play']);
  await settled();
  expect(await labels()).toEqual(['Work']);
  expect(engine.refused).toMatchObject([{ mutationName: 'tagSetName' }]);
});

test('a refusal that the disk can’t keep at first doesn’t send the change again, over a later one', async () => {
  const { store, engine, service, labels, settled } = await setUp();
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await settled();
  service.isOnline = false;
  for (const name of ['Play', 'Rest'])
    await engine.runMutator(trc(), 'tagSetName', { tag: results.result, name });
  const { disk } = store;
  const run = disk.run.bind(disk);
  // Blocks the table in which the refusal is to be kept, so the engine knows the answer but can't
  // yet store it.
  disk.run = (sql, ...params) => {
    if (sql.includes('insert into pending')) throw new StorageError('failing', 'disk I/O error');
    run(sql, ...params);
  };
  service.failures = [new PermissionError('no')];
  service.isOnline = true;
  engine.resume();
  await expect.poll(() => service.sent).toEqual(['tagCreate', 'tagSetName']);
  // The rename to "Play" is refused and the one to "Rest" accepted, so the one left is the refusal
  // waiting for the disk. Sending it again after resume would succeed and put "Play" over "Rest".
  await expect.poll(() => engine.pending).toHaveLength(1);
  disk.run = run;
  engine.resume();
  await settled();
  expect(service.sent).toEqual(['tagCreate', 'tagSetName']);
  expect(await labels()).toEqual(['Rest']);
  expect(engine.refused).toHaveLength(1);
});

test('what belongs to a refused creation stays with it, though the disk can’t keep the refusal at first', async () => {
  const { store, engine, service, settled } = await setUp();
  service.isOnline = false;
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await engine.runMutator(trc(), 'tagDelete', { tag: results.result });
  const { disk } = store;
  const run = disk.run.bind(disk);
  let isFull = true;
  disk.run = (sql, ...params) => {
    if (isFull && sql.includes('insert into pending')) throw new StorageError('full', 'disk is full');
    run(sql, ...params);
  };
  service.failures = [new PermissionError('no'), new NotFoundError('Tag', 'no such tag')];
  service.isOnline = true;
  engine.resume();
  // An empty list shows that both answers have been handed out. The pause after it gives the
  // engine time to try, and fail, to store them before the disk recovers.
  await expect.poll(() => service.failures).toEqual([]);
  await new Promise((done) => setTimeout(done, 50));
  isFull = false;
  engine.resume();
  await settled();
  // The stored rows outlive the queue here: the refused creation is kept, and so is the deletion
  // that was made for its tag, in their order.
  expect(store.loadPending().map(({ name }) => name)).toEqual(['tagCreate', 'tagDelete']);
});

test('a letter that people send again, since no answer came, is the same one for the service', async () => {
  const { engine, commands } = await setUp();
  const sent: string[] = [];
  const lost = new RetryError('No answer', Number.POSITIVE_INFINITY);
  const errors = [lost, lost, lost];
  // Notes the mutation ID of each attempt, successful or not, since that ID is what lets a service
  // recognise a repetition.
  commands.runMutations = async (_trc, _auth, _a, _b, mutations, _flags, { mutationResults }) => {
    for (const { mutationID } of mutations) {
      const error = errors.shift();
      mutationResults[mutationID] = { timestamp: 0, results: {}, ...(error && { error }) };
      sent.push(mutationID);
    }
    return 0;
  };
  const command = (name: string) => (tag: string) => engine.runMutator(trc(), name, { tag });
  const [mail, invite] = [command('tagMail'), command('tagInvite')];
  for (const lose of [() => mail('a'), () => mail('b'), () => invite('x')])
    await expect(lose()).rejects.toThrow('No answer');
  // Emptying the list makes the later indexes count from 0 for each round.
  const [a, b, x] = sent.splice(0);
  for (const tag of ['new', 'a']) await mail(tag);
  await invite('x');
  // "new" gets an ID of its own, while "a" and "x" repeat theirs, although another letter was sent
  // between the two attempts at "a".
  expect(sent.splice(0)).toEqual([expect.any(String), a, x]);
  // Another invitation may have changed what this one means, which it can't do to a letter.
  errors.push(lost);
  await expect(invite('x')).rejects.toThrow('No answer');
  const [again] = sent.splice(0);
  for (const tag of ['y', 'x']) await invite(tag);
  for (const tag of ['b', 'a']) await mail(tag);
  // This round sends y, x, b, a. The invitation x gets a new ID because y came between, the letter
  // b keeps its ID from the lost attempt, and a gets a new one because its repetition has been
  // answered since.
  expect(sent[1]).not.toBe(again);
  expect(sent[2]).toBe(b);
  expect(sent[3]).not.toBe(a);
});

test('a change lies over what the service brings meanwhile', async () => {
  const { store, engine, service, labels } = await setUp();
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  const id = results.result as string;
  // Confirms the creation first, so that the rename is the only change lying over the confirmed
  // state when the service's update comes in.
  await engine.flushRemoteMutations();
  service.isOnline = false;
  await engine.runMutator(trc(), 'tagSetName', { tag: id, name: 'Mine' });
  await store.transact(trc(), 'sync', (tx) =>
    tx.updateNode(trc(), PERSONAL_USER_CONTEXT, TAG(id), { label: 'Theirs', version: 9 }),
  );
  await new Promise((done) => setTimeout(done, 5));
  const node = await store.combined.getNode(trc(), null, TAG(id));
  // Layering goes field by field: the label comes from the pending rename and the version from the
  // update beneath it, which the rename doesn't touch.
  expect(node).toMatchObject({ label: 'Mine', version: 9 });
  expect(await labels(store.confirmed)).toEqual(['Theirs']);
});

test('what the service brings at any moment of a change is seen beside it', async () => {
  const { store, engine, service } = await setUp();
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  const tag = results.result as string;
  for (let version = 1; version <= 40; version++) {
    service.isOnline = true;
    await engine.flushRemoteMutations();
    service.isOnline = false;
    const change = engine.runMutator(trc(), 'tagSetName', { tag, name: `Mine ${version}` });
    // Gives way to the microtask queue as many times as the round's number, so the update lands a
    // little later within the running change each time, from 1 turn to 40.
    for (let turns = version; turns > 0; turns--) await null;
    await store.transact(trc(), 'sync', (tx) =>
      tx.updateNode(trc(), PERSONAL_USER_CONTEXT, TAG(tag), { version }),
    );
    await change;
    await new Promise((done) => setTimeout(done, 0));
    const node = await store.combined.getNode(trc(), null, TAG(tag));
    expect(node).toMatchObject({ label: `Mine ${version}`, version });
  }
});

test('pending changes never show a mixture of two states, though news arrive whenever they are worked out', async () => {
  let version = 0;
  // Refers to a tag declared further down, which works because nothing calls this until that tag
  // has been created: the rule listens to updates, not to creations.
  const bring = () =>
    store.transact(trc(), 'sync', (tx) =>
      tx.updateNode(trc(), PERSONAL_USER_CONTEXT, TAG(tag), { version: ++version }),
    );
  const newsMeanwhile: MutationRule = {
    on: 'Node:UPDATE',
    where: { type: 'Tag' },
    when: 'Always',
    async getExtraOps(_t, ctx) {
      // Starts an update in the middle of a replay and then yields 50 turns without waiting for
      // it, so that it can land while the pending changes are being worked out. The limit of 10
      // lets the chain come to an end.
      if (ctx.isOptimisticRerun && version < 10) {
        void bring();
        for (let turns = 50; turns > 0; turns--) await null;
      }
      return [];
    },
  };
  const { store, engine, service } = await setUp(undefined, [newsMeanwhile]);
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  const tag = results.result as string;
  await engine.flushRemoteMutations();
  service.isOnline = false;
  await engine.runMutator(trc(), 'tagSetName', { tag, name: 'Mine' });

  const shown: unknown[] = [];
  const versionIn = (reader = store.combined) => reader.read(null, TAG(tag))?.version;
  // Compares the two views at the very moment a reader is told to look again. The pending rename
  // leaves the version alone, so a differing pair would mean that a half-updated state was on
  // show.
  const reader = { invalidate: () => shown.push([versionIn(), versionIn(store.confirmed)]) };
  store.dependencies.add(dependencyKey.node(store.space.slots.get('Tag', tag)), reader);
  await bring();
  await expect.poll(() => versionIn()).toBe(10);
  for (const [seen, confirmed] of shown as [number, number][]) expect(seen).toBe(confirmed);
});

test('a long queue rests between replays, though news arrive during each', async () => {
  let replays = 0;
  let tag = '';
  const bring = () =>
    store.transact(trc(), 'sync', (tx) =>
      tx.updateNode(trc(), PERSONAL_USER_CONTEXT, TAG(tag), { version: replays + 1 }),
    );
  const slowly: MutationRule = {
    on: 'Node:DELETE',
    where: { type: 'Tag' },
    when: 'Always',
    async getExtraOps(_t, ctx) {
      // Leaves out the first run of the deletion. As the queue holds a single deletion, at its
      // end, the count goes up once per replay.
      if (!ctx.isOptimisticRerun) return [];
      replays++;
      void bring();
      await new Promise((done) => setTimeout(done, 10));
      return [];
    },
  };
  const { store, engine, service } = await setUp(undefined, [slowly]);
  tag = (await engine.runMutator(trc(), 'tagCreate', { name: 'Work' })).results.result as string;
  await engine.flushRemoteMutations();
  service.isOnline = false;
  for (let i = 0; i < 60; i++) await engine.runMutator(trc(), 'tagSetName', { tag, name: `Name ${i}` });
  await engine.runMutator(trc(), 'tagDelete', { tag });
  await bring();
  await expect.poll(() => replays).toBe(1);
  // Each takes 10 ms at least, and is followed by a rest of ten times that.
  await new Promise((done) => setTimeout(done, 200));
  // With 10 ms of work and 100 ms of rest, replays start at about 0, 110 and 220 ms, so no more
  // than three fit, though each one brings news that calls for another.
  expect(replays).toBeLessThanOrEqual(3);
});

test('a change does not wait while a transaction or the service hangs', async () => {
  const { store, engine, service } = await setUp();
  let open = () => {};
  service.gate = new Promise((done) => {
    open = done;
  });
  await engine.runMutator(trc(), 'tagCreate', { name: 'A' });
  // The transaction stays open until the gate does, just as the executor does, so the second
  // creation must get through without waiting for either.
  const holding = store.transact(trc(), 'slow', () => service.gate);
  await new Promise((done) => setTimeout(done, 10));
  const start = performance.now();
  await engine.runMutator(trc(), 'tagCreate', { name: 'B' });
  expect(performance.now() - start).toBeLessThan(500);
  open();
  await holding;
});

test('an expired sign-in loses nothing', async () => {
  const { engine, service, settled, labels, store } = await setUp();
  service.failures = [new AuthError('AUTH_EXPIRED', 'x')];
  await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await new Promise((done) => setTimeout(done, 30));
  // The failed sign-in neither drops the change nor counts as a refusal: it stays queued until
  // resume.
  expect(engine.pending).toHaveLength(1);
  engine.resume();
  await settled();
  expect(await labels(store.confirmed)).toEqual(['Work']);
});

test('a change is tried again, though the disk fails while the sign-in is renewed', async () => {
  // The renewal itself rejects, with an error unrelated to sign-in. That must not leave the engine
  // stuck, so a later resume still sends the change.
  const handleAuthError = async () => Promise.reject(new StorageError('failing', 'disk I/O error'));
  const { engine, service, settled } = await setUp(undefined, [], {}, { handleAuthError });
  service.failures = [new AuthError('AUTH_EXPIRED', 'x')];
  await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await new Promise((done) => setTimeout(done, 30));
  engine.resume();
  await settled();
  expect(service.sent).toEqual(['tagCreate']);
});

test('a rule finds what its change has done, here and on the way to the service, and isn’t asked about its own', async () => {
  const seen: unknown[] = [];
  const rule = (on: 'Node:UPDATE' | 'Node:DELETE'): MutationRule => ({
    on,
    where: { type: 'Tag' },
    when: 'Always',
    async getExtraOps(t, ctx, op) {
      // Passes over ops that carry no nodeRef, such as the creation made by tagCreate, which has a
      // node and an id instead.
      if (!('nodeRef' in op)) return [];
      seen.push([ctx.isOptimistic, on, (await ctx.fetchEntity(t, op.nodeRef))?.label]);
      return [{ changeType: 'Node:UPDATE', nodeRef: op.nodeRef, node: { label: 'stamped' } }];
    },
  });
  const { engine, settled, labels, store } = await setUp(undefined, [
    rule('Node:UPDATE'),
    rule('Node:DELETE'),
  ]);
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await settled();
  await engine.runMutator(trc(), 'tagSetName', { tag: results.result, name: 'Play' });
  await settled();
  expect(await labels(store.confirmed)).toEqual(['stamped']);
  await engine.runMutator(trc(), 'tagDelete', { tag: results.result });
  await settled();
  expect(await labels(store.confirmed)).toEqual([]);
  for (const isOptimistic of [true, false]) {
    // For an update the rule finds the new label, so the op has been applied by then. For a
    // deletion it still finds the node, with the stamp that the earlier rename left on it.
    expect(seen).toContainEqual([isOptimistic, 'Node:UPDATE', 'Play']);
    expect(seen).toContainEqual([isOptimistic, 'Node:DELETE', 'stamped']);
  }
  // The stamp is an update of a tag as well. If the rule were asked about it, it would see
  // "stamped" here and add another stamp in turn.
  expect(seen).not.toContainEqual([expect.anything(), 'Node:UPDATE', 'stamped']);
});

test('a command waits for what the note store takes, which never waits for a command', async () => {
  const { engine, service, commands, settled } = await setUp();
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  const tag = results.result;
  await settled();
  commands.isThere = false;
  await engine.runMutator(trc(), 'tagPaint', { tag, name: 'Red' });
  // A change that stays on this device, but follows the command's.
  await engine.runMutator(trc(), 'tagHide', { tag, name: 'Hidden' });
  await engine.runMutator(trc(), 'tagSetName', { tag, name: 'Play' });
  // The rename overtakes both earlier changes, as the command's executor isn't available. The
  // local change stays behind the command, since both set the label of one tag and their order
  // decides the result.
  await expect.poll(() => service.sent).toEqual(['tagCreate', 'tagSetName']);
  expect(engine.pending.map(({ name }) => name)).toEqual(['tagPaint', 'tagHide']);

  commands.isThere = true;
  service.isOnline = false;
  await engine.runMutator(trc(), 'tagSetName', { tag, name: 'Plays' });
  await engine.runMutator(trc(), 'tagPaint', { tag, name: 'Green' });
  // The red paint and the hidden name have gone through, but the green paint waits although its
  // executor is there, because the rename before it hasn't been taken.
  await expect.poll(() => engine.pending.map(({ name }) => name)).toEqual(['tagSetName', 'tagPaint']);
  service.isOnline = true;
  await settled();
  expect(engine.pending).toEqual([]);
});

test('what the stream has brought takes the place of the change, though the disk fails just then', async () => {
  const { store, engine, commands, labels, settled } = await setUp();
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await settled();
  commands.runMutations = async (_t, _auth, _a, _b, mutations, _flags, answers) => {
    for (const { mutationID } of mutations)
      answers.mutationResults[mutationID] = { timestamp: 0, dependencies: { tag: 1 } };
    return 0;
  };
  await engine.runMutator(trc(), 'tagPaint', { tag: results.result, name: 'Red' });
  await expect.poll(() => engine.pending.map(({ state }) => state)).toEqual(['awaitingStream']);
  const { disk } = store;
  const run = disk.run.bind(disk);
  disk.run = (sql, ...params) => {
    if (sql.startsWith('delete from custom')) throw new StorageError('failing', 'disk I/O error');
    run(sql, ...params);
  };
  // The call may reject because of the failing disk, which isn't the point here. The painted label
  // must give way to the confirmed "Work" all the same.
  await engine.markDependencySynced(trc(), 'tag', 1).catch(() => {});
  await expect.poll(() => labels()).toEqual(['Work']);
});

test('rules add their records, for changes of this device alone too', async () => {
  const rule: MutationRule = {
    on: 'Node:UPDATE',
    where: { type: 'Tag' },
    when: 'Always',
    async getExtraOps(_t, ctx, op) {
      if (op.changeType !== 'Node:UPDATE' || op.node.label !== 'x') return [];
      const extra: GraphChangeOp = { changeType: 'Node:DELETE', nodeRef: op.nodeRef };
      // Works only if the rule is given the user that setUp supplies, so the deletion also proves
      // that the context is filled in.
      return ctx.userID === 7 ? [extra] : [];
    },
  };
  const { engine, settled, labels, store } = await setUp(undefined, [rule]);
  const { results } = await engine.runMutator(trc(), 'tagCreate', { name: 'Work' });
  await settled();
  await engine.runMutator(trc(), 'tagHide', { tag: results.result, name: 'x' });
  expect(await labels()).toEqual([]);
  await settled();
  // LocalGraph applies a plan with no rules of its own, so the tag can vanish from the confirmed
  // store only if the rule's deletion is already part of the plan.
  expect(await labels(store.confirmed)).toEqual([]);
});

// The last column is a piece of the expected message. The rows cover a missing, a mistyped and an
// unknown parameter, a label of the right type that is still invalid, and an unknown mutator.
test.each([
  ['tagCreate', {}, 'needs name'],
  ['tagCreate', { name: 5 }, 'must be of type string'],
  ['tagCreate', { name: 'a', colour: 'red' }, 'no parameter colour'],
  ['tagCreate', { name: 'a,b' }, 'Invalid tag label'],
  ['tagMelt', {}, 'Unknown mutator'],
])('%s %j is refused at once', async (name, params, message) => {
  const { engine, labels } = await setUp();
  await expect(engine.runMutator(trc(), name, params)).rejects.toThrow(message);
  expect(await labels()).toEqual([]);
  // A refused call must leave nothing behind: an entry in the queue would be sent or replayed
  // later, though the caller was told that it failed.
  expect(engine.pending).toEqual([]);
});
