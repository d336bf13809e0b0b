/*
 * Checks when a pending mutation is held back, which ids follow from a node's content, and what
 * the two mutation executors record for a batch. Both executor suites work alike: a local `run`
 * builds an executor on fake dependencies, passes it a batch and an empty results object, and
 * hands back what was recorded. The fakes log the calls that reach them, so a test can tell a
 * mutation that failed from one that was not tried. `pending`, `flags`, `postponed` and `entries`
 * are shared by both suites.
 */
import { describe, expect, test, vi } from 'vitest';
import { AuthError, InternalError, RetryError, ServiceError, serializeError } from '../../../core/errors';
import { LogLevel, setLogLevel } from '../../../core/logger';
import { createTraceContext } from '../../../core/trace';
import type { HttpRequest } from '../../../host/types';
import type { CommandRequestBatch } from '../../../protocol/commands';
import type { BatchResults, PendingMutation, RemoteGraphInterface } from '../../contracts/graph';
import { encodeAuthData } from '../auth/authData';
import { shouldBufferMutation } from './buffering';
import { MiravaConnectorAndExecutor } from './commandService';
import { generateCustomID } from './ids';
import { ThriftRemoteMutationExecutor } from './thrift';

// The failures below are provoked on purpose, and the executors log them.
setLogLevel(LogLevel.OFF);
const trc = createTraceContext('test');
/**
 * The name doubles as the mutation id. Results are keyed by that id, so two mutations of one batch
 * need different names, or the second would overwrite the first. Without `bufferUntil` in `more`,
 * a mutation is ready to run.
 */
const pending = (name: string, more: Partial<PendingMutation> = {}): PendingMutation => ({
  mutationID: name,
  name,
  params: { secret: 'text' },
  timestamp: 1,
  thriftTimestamp: 1,
  ids: {},
  userID: 7,
  vaultUserID: null,
  state: 'waiting',
  waitingFor: {},
  ...more,
});
/**
 * Reckoned once, when the module loads. The tests that use it rely on running within the minute
 * after that.
 */
const later = { bufferUntil: Date.now() + 60_000 };
const flags = { stopConsumer: () => false, isFlush: false };
/**
 * Matches by name, message and delay, because the executors create these errors themselves and
 * there is no instance to compare with.
 */
const postponed = (message: string, timeout = 0) =>
  expect.objectContaining({ name: 'RetryError', message, timeout });
/**
 * Reduces a batch to one value per mutation id: its error, or 'done' if there is none. Comparing
 * the whole object with `toEqual` also catches an id that is missing or recorded needlessly.
 */
const entries = ({ mutationResults }: BatchResults) =>
  Object.fromEntries(Object.entries(mutationResults).map(([id, { error }]) => [id, error ?? 'done']));

test('a mutation waits to be joined, but not for ever', () => {
  expect(shouldBufferMutation(pending('a', later), false)).toBe(true);
  // A flush overrides a wait that hasn't ended.
  expect(shouldBufferMutation(pending('a', later), true)).toBe(false);
  // One millisecond after the epoch, so this wait is long over.
  expect(shouldBufferMutation(pending('a', { bufferUntil: 1 }), false)).toBe(false);
  const joined = { ...later, rollupFlushInterval: 100_000 };
  // The limit itself no longer waits: at 99,999 of 100,000 the mutation is still held, at 100,000
  // it goes.
  expect(shouldBufferMutation(pending('a', { ...joined, rollupInterval: 99_999 }), false)).toBe(true);
  expect(shouldBufferMutation(pending('a', { ...joined, rollupInterval: 100_000 }), false)).toBe(false);
  // The clock has been set back since.
  const ahead = { ...joined, bufferUntil: later.bufferUntil + 86_400_000 };
  // This wait would end more than a day from now, far beyond the flush interval of 100 seconds. It
  // must not be honoured, or the change would be stuck until the clock caught up.
  expect(shouldBufferMutation(pending('a', ahead), false)).toBe(false);
});

test('some ids follow from what a node stands for', () => {
  expect(generateCustomID('Stack', { label: 'Work' })).toBe('Stack:Work');
  expect(generateCustomID('Shortcut', {}, { id: 'n', type: 'Note' })).toBe('Shortcut:n');
  expect(generateCustomID('Stack', {})).toBeNull();
  // A shortcut's id comes from its target, so without a source there is nothing to derive it from.
  expect(generateCustomID('Shortcut', {})).toBeNull();
  // A label alone isn't enough; the type has to be one whose ids are derived.
  expect(generateCustomID('Tag', { label: 'Work' })).toBeNull();
});

describe('against the stores', () => {
  // `outcomes` is matched to the calls that reach the engine, not to the mutations: a postponed
  // mutation uses none up. A missing or undefined outcome means success, so an empty list lets the
  // whole batch pass.
  const run = async (
    outcomes: (Error | undefined)[],
    mutations = ['a', 'b', 'c'].map((name) => pending(name)),
    own = flags,
    handled: Error = new RetryError('renewed', 0),
  ) => {
    const ran: string[] = [];
    const executor = new ThriftRemoteMutationExecutor({
      graph: {} as RemoteGraphInterface,
      mutationEngine: () => ({
        async runMutation(_trc, _graph, _isOptimistic, _first, _second, { name, timestamp }) {
          // `push` returns the new length, so the first call gets 1 and reads `outcomes[0]`.
          const error = outcomes[ran.push(name) - 1];
          if (error) throw error;
          return { timestamp, results: { result: name } };
        },
      }),
      // Stands in for the renewal of credentials. A `RetryError` says that it worked; another
      // error is what gets reported instead.
      handleAuthError: async () => handled,
    });
    const results: BatchResults = { mutationResults: {} };
    const last = await executor.runMutations(trc, '', null, null, mutations, own, results);
    return { ran, results, last };
  };
  const limit = new ServiceError('LIMIT_REACHED', 'x');

  test('nothing overtakes a change that must be tried again', async () => {
    const retry = new RetryError('http.503', 30_000);
    const { ran, results, last } = await run([undefined, retry]);
    expect(ran).toEqual(['a', 'b']);
    // The failed change keeps its own error with the delay of 30 seconds, while the one behind it,
    // which was never tried, gets a delay of 0.
    expect(entries(results)).toEqual({
      a: 'done',
      b: retry,
      c: postponed('abort after previous RetryError'),
    });
    expect(results.retryError).toBeInstanceOf(RetryError);
    // The executor's own timestamp counts here, not the 1 that the fake engine returns.
    expect(last).toBe(results.mutationResults.a?.timestamp);
  });
  test('a refused change stops no other', async () => {
    const { results } = await run([undefined, limit]);
    expect(entries(results)).toEqual({ a: 'done', b: limit, c: 'done' });
    // A refusal is final, so the batch as a whole has nothing to try again.
    expect(results.retryError).toBeUndefined();
  });
  test('a refused token is renewed first', async () => {
    const expired = new AuthError('AUTH_EXPIRED', 'tok');
    const renewed = await run([expired]);
    // The renewal worked, so the first mutation has to be sent again and the other two must wait
    // behind it.
    expect(renewed.ran).toEqual(['a']);
    // Here the handler answers with a refusal. It replaces the auth error in the results, and the
    // batch goes on.
    const standing = await run([expired], undefined, flags, limit);
    expect(entries(standing.results)).toEqual({ a: limit, b: 'done', c: 'done' });
  });
  test('what is buffered holds back what follows, unless all must go', async () => {
    const mutations = [pending('a', later), pending('b')];
    const held = await run([], mutations);
    // The buffered mutation is turned away before the engine is called, and the one behind it
    // isn't tried either.
    expect(held.ran).toEqual([]);
    expect(entries(held.results).a).toEqual(postponed('buffered mutation', 100));
    expect((await run([], mutations, { ...flags, isFlush: true })).ran).toEqual(['a', 'b']);
  });
  test('nothing runs once the consumer stops', async () => {
    const stopped = await run([], undefined, { ...flags, stopConsumer: () => true });
    const message = 'stopping execution because stopConsumer is true';
    expect(stopped).toMatchObject({ ran: [], last: 0 });
    expect(entries(stopped.results)).toEqual({
      a: postponed(message),
      b: postponed(message),
      c: postponed(message),
    });
  });
});

describe('against the command service', () => {
  const auth = encodeAuthData({
    token: 'tok',
    userID: 7,
    businessID: null,
    userSlot: null,
    serviceLevel: 1,
    thriftHost: 'https://a.example',
    urlHost: 'https://a.example',
    shard: 's1',
    urls: {},
  });
  type Reply = [status: number, answer?: object, headers?: Record<string, string>];
  // Reply n answers request n, and requests beyond the list get a plain 200. `sent` belongs to the
  // service, so it goes on growing if `run` is called again.
  function service(replies: Reply[], handled: Error | null = new RetryError('renewed', 0)) {
    const sent: HttpRequest[] = [];
    const executor = new MiravaConnectorAndExecutor({
      getHttpTransport: () => ({
        async request(request) {
          const [status, given, headers = {}] = replies[sent.push(request) - 1] ?? [200];
          // The ids are read back from the request, so that the answer fits whatever was sent.
          // `given` is spread last and can therefore add an error or entities to a result, or
          // replace its fields.
          const { mutations } = JSON.parse(String(request.body)) as CommandRequestBatch;
          const results = mutations.map(({ mutationID }) => ({
            mutationID,
            result: { done: mutationID },
            ...given,
          }));
          const text = JSON.stringify({ results });
          return { status, statusText: 'why', headers, body: new Uint8Array(), text: () => text };
        },
      }),
      handleAuthError: async () => handled,
      vantleEventManager: { isEnabled: () => true },
      // Finds something only if the answer contained entities, which shows that they are passed on
      // from the reply.
      findDependencies: async (_trc, { entities }) => (entities ? { key: 4 } : null),
    });
    const run = async (mutations = ['a', 'b'].map((name) => pending(name)), own = flags) => {
      const results: BatchResults = { mutationResults: {} };
      const last = await executor.runMutations(trc, auth, null, null, mutations, own, results);
      return { results, last };
    };
    return { run, sent };
  }

  test('each mutation is sent alone and brings what it waits for', async () => {
    const { run, sent } = service([[200, { entities: [{ ref: {}, version: 4 }] }]]);
    const { results } = await run();
    // Two mutations make two requests, although the body has room for a list.
    expect(sent).toHaveLength(2);
    expect(sent[0]).toMatchObject({
      url: 'https://a.example/v1/mutations',
      headers: { 'x-mono-authn-token': 'tok' },
    });
    expect(results.mutationResults).toMatchObject({
      a: { results: { done: 'a' }, dependencies: { key: 4 } },
      b: { results: { done: 'b' } },
    });
    // An empty batch has no last success, hence 0.
    expect(await service([]).run([])).toMatchObject({ last: 0 });
  });
  test('a refusal concerns the refused change alone', async () => {
    // The error travels as JSON, so the test compares its type and not the instance.
    const error = serializeError(new ServiceError('LIMIT_REACHED', 'Task'));
    const refused = await service([[200, { error }]]).run();
    expect(entries(refused.results)).toEqual({
      a: expect.objectContaining({ errorType: 'LIMIT_REACHED' }),
      b: 'done',
    });
  });
  test.each<[string, Reply]>([
    ['a stranger', [400]],
    ['a service in trouble', [200, { error: serializeError(new InternalError('broken')) }]],
  ])('what %s answers says nothing about a change, and nothing overtakes it', async (_name, reply) => {
    const { results } = await service([reply]).run();
    // Unlike a refusal, an `InternalError` leaves open what became of the change, so the next one
    // is held back.
    expect(entries(results)).toEqual({ a: expect.any(InternalError), b: postponed('retry') });
  });
  test.each<[string, Reply, number]>([
    ['a busy service', [503], 1000],
    ['a throttling one', [429], 1000],
    ['one that blocks the client', [429, {}, { 'x-qd-shape': 'true' }], 900_000],
    ['a renewed token', [401], 500],
  ])('%s makes everything wait', async (_name, reply, delay) => {
    const { run, sent } = service([reply]);
    const { a, b } = entries((await run()).results);
    // The second mutation was never sent; it only shares the delay of the first.
    expect(sent).toHaveLength(1);
    // The delays are compared with a tolerance: for 1000, anything above 950 and below 1050
    // passes. The renewed token waits about 500 although the handler's error has a delay of 0.
    for (const error of [a, b]) expect(Math.abs((error as RetryError).timeout - delay)).toBeLessThan(50);
  });
  test('a refused token whose check gets no answer ends no change, and puts none off for good', async () => {
    const { run } = service([[401]], new AuthError('AUTH_EXPIRED', 'tok'));
    const { a } = entries((await run()).results);
    // The handler gave the auth error back, yet the change ends up with a retry after 30 seconds
    // and not with a final failure.
    expect(a).toEqual(postponed('AUTH_EXPIRED', 30_000));
  });
  test('what is buffered holds back what follows', async () => {
    const { run, sent } = service([]);
    const { results } = await run([pending('a'), pending('b', later), pending('c')]);
    expect(sent).toHaveLength(1);
    expect(entries(results)).toEqual({
      a: 'done',
      b: postponed('buffered mutation', 100),
      c: postponed('abort after previous RetryError'),
    });
    const stopConsumer = vi.fn(() => true);
    const stopped = await run(undefined, { ...flags, stopConsumer });
    // Still the one request of the first run, as the second run stopped before sending anything.
    expect(sent).toHaveLength(1);
    expect(entries(stopped.results).a).toEqual(postponed('stopping execution because stopConsumer is true'));
  });
});
