/*
 * Runs the event manager against an in-memory graph store and a fake event source, and checks what
 * ends up in the graph, in the stored connection state and in the messages. A test emits events on
 * the newest fake source, which the manager takes in, and a flush then writes them through the
 * store. The connection tests run on fake timers, the others on real ones. Documents are ordered
 * by a counter that the whole file shares, so the order in which a test builds them matters as
 * much as the order in which it sends them.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { StorageError } from '../../../core/errors';
import { LogLevel, setLogLevel } from '../../../core/logger';
import { createTraceContext } from '../../../core/trace';
import { openMemory } from '../../../host/worker/sqlite';
import { VANTLE_CONTEXT } from '../../contracts/constants';
import { type NodeRecord, type NodeTypeDef, SyncSource } from '../../contracts/graph';
import { GraphStore } from '../../engine/graph/store';
import { coreTypes } from '../../model/types';
import {
  ClientVantleTypes,
  convertNodeTypeToVantleType,
  convertVantleTypeToNodeType,
} from '../../model/vantle';
import type { SyncMessage, SyncParams, VantleGraphAccess } from '../types';
import type { ConnectionInfo } from './connection';
import { serviceResultsToMutationDeps } from './keys';
import { VantleEventManager } from './manager';
import { mended } from './mend';
import { associationsOf, convertersOf, getVantleEntityFilter } from './model';
import { createInitialNode } from './records';
import type { DocumentConverter, EventManagerDI } from './types';

// Many tests provoke errors on purpose, and these would otherwise fill the log.
setLogLevel(LogLevel.OFF);
const { EntityType: E, SyncOperation: Op, SyncInstanceType: Kind, AgentType } = ClientVantleTypes;
const trc = () => createTraceContext('test');
const ME = 123;
const MINUTE = 60_000;

const type = (name: string): NodeTypeDef => ({
  name,
  syncSource: SyncSource.VANTLE,
  schema: { text: 'string?' },
});
/**
 * Stands in for a real converter. The text 'bad' makes it throw, and an instance without a version
 * gives null, which the `&&` passes on.
 */
const convert: DocumentConverter = async (_trc, instance) => {
  if (instance.text === 'bad') throw new Error('bad');
  const node = createInitialNode(instance);
  // Spread after the initial node, this adds the type that createInitialNode leaves out and
  // replaces its empty NodeFields.
  const own = { type: convertVantleTypeToNodeType(instance.ref.type)!, NodeFields: { text: instance.text } };
  return node && { nodes: { nodesToUpsert: [{ ...node, ...own }], nodesToDelete: [] } };
};
const entry = (name: string, number: number) => ({
  typeDef: type(name),
  indexConfig: { indexResolvers: {} },
  vantleConverters: { [number]: convert },
});
const types = [...coreTypes, entry('Board', E.BOARD), entry('Widget', E.WIDGET)];
const typeDefs = Object.fromEntries(types.map(({ typeDef }) => [typeDef.name, typeDef]));

interface Source {
  url: URL;
  headers: Record<string, string>;
  isClosed: boolean;
  emit(event: string, data: unknown, time?: number): void;
  fail(failure: { status?: number; message: string }): void;
}
/**
 * Builds a manager with a store and sources of its own, so tests share no graph. `filter` says
 * which types come on the stream, and `stored` is the connection state that an earlier session
 * would have left.
 */
async function setUp(
  filter: EventManagerDI['vantleEntityFilter'] = ['Board', 'Widget'],
  stored?: Partial<ConnectionInfo>,
) {
  // The store gets this very object, so a test can replace `onDelete` after the set-up.
  const hooks = { onDelete: async () => {} };
  const store = new GraphStore(await openMemory(), types, hooks);
  // This has to be written before the manager is started below, which is when the first connection
  // is opened from it.
  if (stored)
    await store.transact(trc(), 'stored', (tx) => tx.replaceSyncState(trc(), ['VantleEventManager'], stored));
  const sources: Source[] = [];
  const marked: Record<string, number> = {};
  const streamed = getVantleEntityFilter(typeDefs, filter);
  const converters = convertersOf(types, filter);
  const di: EventManagerDI = {
    convertNodeTypeToVantleType,
    convertVantleTypeToNodeType,
    newEventSource(url, headers) {
      const listeners: Record<string, (data: string, id: string) => void> = {};
      let fail: Source['fail'] = () => {};
      const source: Source = {
        url: new URL(url),
        headers,
        isClosed: false,
        // A string goes out as it is and anything else as JSON. The time becomes the second half
        // of the event's id, which is where the manager's `lastConnection` comes from: an event at
        // 7 is stored as 7 once it is written. An event without a listener is dropped.
        emit: (event, data, time = 0) =>
          listeners[event]?.(typeof data === 'string' ? data : JSON.stringify(data), `c::${time}`),
        fail: (failure) => fail(failure),
      };
      sources.push(source);
      return {
        on: (event, listener) => void (listeners[event] = listener),
        onError: (listener) => void (fail = listener),
        // Closing only sets a flag that the tests can look at; the listeners stay in place.
        close: () => void (source.isClosed = true),
      };
    },
    vantleEntityFilter: filter,
    isVantleEnabled: true,
    getNodeTypeDefs: () => typeDefs,
    uuid: () => `new-${sources.length}`,
    featureVersion: '1',
    getVantleConverters: () => converters,
    getVantleAssociation: associationsOf(typeDefs, streamed),
    // Keeps the last version reported for each key, so a test sees both which keys were reported
    // and how the last report ended.
    markDependencySynced: async (_trc, key, version) => void (marked[key] = version),
    markAllSynced: async (_trc, openedAt) => void (marked.all = openedAt),
    onNews: () => {},
    onConnected: () => {},
    onServiceRun: () => {},
  };
  const manager = new VantleEventManager(di, { getServiceHost: async (_trc, host) => host });
  const toggle = vi.fn(async () => {});
  const graph = {
    // Looks `transact` up at each call, so that a spy put on the store later takes effect. A bound
    // method, as for getSyncState, would go on calling the original.
    transact: (...args: Parameters<typeof store.transact>) => store.transact(...args),
    getSyncState: store.getSyncState.bind(store),
    getUserID: () => ME,
  } as unknown as VantleGraphAccess;
  // The service counts as available throughout and nothing is polled, so a pause in these tests
  // comes from the manager's own waiting.
  const availability = { startPolling() {}, isServiceAvailable: () => true, destructor() {} };
  const start = () =>
    manager.init(trc(), 'https://host', 'token', 'jwt', graph, 'client', {}, false, toggle, availability);
  await start();
  const params = { yieldCheck: Promise.resolve() } as SyncParams;
  return {
    manager,
    hooks,
    store,
    sources,
    marked,
    di,
    start,
    // The consumer is removed again at once, so this gives what the manager hands over as soon as
    // a consumer is set, not what comes later.
    messages: () => {
      const all: SyncMessage[] = [];
      manager.setMessageConsumer((message) => all.push(message));
      manager.clearMessageConsumer();
      return all;
    },
    connection: () => store.getSyncState<ConnectionInfo>(trc(), null, ['VantleEventManager']),
    flush: () => manager.flush(trc(), params),
    /** Sends each document as an event of its own, at rising times. */
    async receive(...documents: object[]) {
      // The times are 1, 2, 3 and so on, in sending order, and start again at 1 with each call.
      // They belong to the connection and are apart from the documents' own `updated`.
      for (const [i, document] of documents.entries()) sources.at(-1)!.emit('event', document, i + 1);
      await manager.flush(trc(), params);
    },
    node: (name: string, id: string) => store.getNode(trc(), null, { id, type: name }),
  };
}
/**
 * Rises with each document built, in all tests together. One that is built first and sent last is
 * therefore still the older one.
 */
let updated = 0;
const doc = (operation: number, kind: number, instance: object) => ({
  updated: ++updated,
  operation,
  instance: { type: kind, ...instance },
});
/**
 * The id is 'b' each time, so boards in one test are states of a single entity, told apart by the
 * version in the label.
 */
const board = (operation: number, version: number, more: object = {}) =>
  doc(operation, Kind.ENTITY, { ref: { id: 'b', type: E.BOARD }, version, label: `v${version}`, ...more });

describe('the connection', () => {
  // Just these are faked, and what isn't listed goes on in real time. Date and performance are
  // among them so that the clocks move along with the timers.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] }));
  afterEach(() => void vi.useRealTimers());
  /** Lets work in progress finish, and time pass. */
  const pass = (time = 0) => vi.advanceTimersByTimeAsync(time);

  // The request goes back 60,000 ms to overlap with what was seen: 1,000,000 becomes 940,000. For
  // 30,000 the result would be negative, so it stays at 0.
  test.each([
    [30_000, '0'],
    [1_000_000, '940000'],
  ])('asks for what came after %i, less a minute', async (lastConnection, after) => {
    // With an empty `lastFilter` no type is fetched ahead of the others: a single source opens,
    // and it asks for both.
    const { sources } = await setUp(undefined, { lastConnection, connectionID: 'old', lastFilter: [] });
    expect(sources).toHaveLength(1);
    expect(Object.fromEntries(sources[0]!.url.searchParams)).toEqual({
      lastConnection: after,
      connectionId: 'old',
      encode: 'false',
      entityFilter: `[${E.BOARD},${E.WIDGET}]`,
    });
    expect(sources[0]!.headers).toMatchObject({
      'x-mono-authn-token': 'auth=token',
      Authorization: 'Bearer jwt',
    });
  });

  test('fetches what a new type has missed first, and keeps its place for the others', async () => {
    // Board was streamed before and Widget wasn't, so only Widget has a past to catch up on.
    const stored = { lastConnection: MINUTE * 10, connectionID: 'old', lastFilter: ['Board'] };
    const { sources, flush, node, connection } = await setUp(undefined, stored);
    const asked = () =>
      sources.map(({ url: { searchParams: q } }) => [q.get('lastConnection'), q.get('entityFilter')]);
    const widget = { ref: { id: 'w', type: E.WIDGET }, version: 1 };
    // These events carry a later time than the stored 10 minutes. As they come from the catch-up
    // for Widget alone, that time must not become the place from which Board goes on.
    sources[0]!.emit('sync', [doc(Op.CREATE, Kind.ENTITY, widget)], MINUTE * 20);
    sources[0]!.emit('complete', [], MINUTE * 20);
    await pass();
    // The catch-up asks for Widget from the beginning. After its 'complete' event, the main
    // connection asks for both types from minute 9, which is the stored 10 less one.
    expect(asked()).toEqual([
      ['0', `[${E.WIDGET}]`],
      [String(MINUTE * 9), `[${E.BOARD},${E.WIDGET}]`],
    ]);
    expect(sources[0]).toMatchObject({ isClosed: true });
    await flush();
    expect(await node('Widget', 'w')).not.toBeNull();
    expect(await connection()).toMatchObject({ lastConnection: MINUTE * 10 });
    // Completing the main connection stores its time, even though 5 minutes is less than the 10
    // stored before, and only now does Widget enter `lastFilter`.
    sources[1]!.emit('complete', [], MINUTE * 5);
    await flush();
    expect(await connection()).toMatchObject({
      lastConnection: MINUTE * 5,
      lastFilter: ['Board', 'Widget'],
    });
  });

  test('is opened again more and more slowly, until it succeeds', async () => {
    // Takes chance out of the delays, so that they can be checked to the millisecond.
    vi.spyOn(Math, 'random').mockReturnValue(0);
    const { sources, messages, connection, manager } = await setUp();
    // The delays fit 5000 × (2^n − 1) for n from 0: 0, 5000, 15,000 and 35,000. The next would be
    // 75,000, but it is held at 60,000.
    for (const delay of [0, 5000, 15_000, 35_000, 60_000, 60_000]) {
      const count = sources.length;
      sources.at(-1)!.fail({ message: 'network error' });
      // Stops one millisecond before the delay ends to see that nothing has opened yet; the last
      // millisecond then opens the source. A delay of 0 has no such moment before it, hence the
      // Math.max and the skipped check.
      await pass(Math.max(0, delay - 1));
      if (delay) expect(sources).toHaveLength(count);
      await pass(1);
      expect(sources).toHaveLength(count + 1);
    }
    sources.at(-1)!.emit('connection', 'mine');
    await pass();
    expect(await connection()).toMatchObject({ connectionID: 'mine', attempts: 0, lastAttempt: 200 });
    expect(messages()).toEqual([{ type: 'Connection', message: 'Connected!' }]);

    // Since the success has set the attempts back to 0, the first failure is followed by a new
    // source at once. The second one brings a pause, which clearBackoff then ends early.
    sources.at(-1)!.fail({ message: '' });
    await pass();
    sources.at(-1)!.fail({ message: '' });
    const before = sources.length;
    await pass();
    expect(manager.isBackingOff).toBe(true);
    await manager.clearBackoff(trc());
    expect(sources).toHaveLength(before + 1);

    // The network comes back while a connection is tried without one: that still fails, and no long pause follows.
    for (let tries = 0; tries < 3; tries++) {
      // A minute is the longest delay, so each round sees a new source that can fail in turn.
      sources.at(-1)!.fail({ message: 'network error' });
      await pass(MINUTE);
    }
    await manager.clearBackoff(trc());
    const last = sources.length;
    // After clearBackoff a failure counts as the first again, so a new source opens without any
    // time passing.
    sources.at(-1)!.fail({ message: 'network error' });
    await pass();
    expect(sources).toHaveLength(last + 1);
    vi.restoreAllMocks();
  });

  // Plays ten minutes in which each open source is refused and a new token follows directly. If a
  // new token ended the pause each time, there would be about one source per second, some 600 in
  // all.
  test('isn’t opened on and on though each new token is refused, too', async () => {
    const { sources, manager } = await setUp();
    for (let seconds = 0; seconds < 600; seconds++) {
      await pass(1000);
      // While the manager waits, the newest source is closed and has nothing left to refuse.
      if (sources.at(-1)!.isClosed) continue;
      sources.at(-1)!.fail({ status: 401, message: 'no' });
      await pass();
      await manager.updateToken(trc(), `jwt ${seconds}`, 'token');
    }
    expect(sources.length).toBeLessThan(20);
  });

  // Each row gives a way to fail, the one message expected, if any, and whether a new source opens
  // by itself within a minute. A refused or expired token would fail again, so those two rows wait
  // for a new one. A lost connection is retried without a message.
  test.each<[string, (source: Source) => void, object | undefined, boolean]>([
    ['a refused token', (s) => s.fail({ status: 403, message: 'no' }), { message: 'Not Authorized' }, false],
    [
      'a token that has ended',
      (s) => s.emit('exception', { status: 401, message: 'Authentication Expired' }),
      { error: expect.objectContaining({ errorCode: 'JWT_AUTH_EXPIRED' }) },
      false,
    ],
    [
      'a broken service',
      (s) => s.fail({ status: 503, message: 'down' }),
      { error: expect.objectContaining({ errorType: 'VantleInternal', errorKey: '503', message: 'down' }) },
      true,
    ],
    ['a lost connection', (s) => s.fail({ message: 'network error' }), undefined, true],
    ['whatever else', (s) => s.emit('exception', '{}'), { message: 'Unknown Error' }, true],
  ])('%s', async (_name, fail, message, isReopened) => {
    const { sources, messages, manager } = await setUp();
    fail(sources[0]!);
    await pass(MINUTE);
    expect(messages()).toEqual(message ? [expect.objectContaining(message)] : []);
    expect(sources).toHaveLength(isReopened ? 2 : 1);
    // For the two token rows, only updateToken opens the next source, and it has to carry the new
    // token.
    if (isReopened) return;
    await manager.updateToken(trc(), 'jwt 2', 'token');
    expect(sources).toHaveLength(2);
    expect(sources[1]!.headers.Authorization).toBe('Bearer jwt 2');
  });

  test('there is one at a time, with the newest tokens, while it is switched on', async () => {
    const { sources, manager } = await setUp();
    // The tokens are the same as at the start, so the open source is kept.
    await manager.updateToken(trc(), 'jwt', 'token');
    expect(sources).toHaveLength(1);
    // The calls overlap on purpose, as none is awaited before the next begins. However many
    // sources they open, one may be left open, and it must have the last token.
    await Promise.all([
      manager.updateToken(trc(), 'jwt', 'token 2'),
      manager.createSync(trc()),
      manager.updateToken(trc(), 'jwt', 'token 3'),
    ]);
    expect(sources.filter(({ isClosed }) => !isClosed)).toMatchObject([
      { headers: { 'x-mono-authn-token': 'auth=token 3' } },
    ]);
    // True switches the stream off. Token 4 arrives meanwhile and must not open a source;
    // switching on again does.
    await manager.onSyncStateChange(trc(), true);
    await manager.updateToken(trc(), 'jwt', 'token 4');
    expect(sources.every(({ isClosed }) => isClosed)).toBe(true);
    await manager.onSyncStateChange(trc(), false);
    expect(sources.at(-1)).toMatchObject({ isClosed: false });
  });
});

describe('documents', () => {
  test('a failed write loses nothing, and the connection doesn’t pass over it', async () => {
    const { sources, store, flush, node, connection, manager } = await setUp();
    sources[0]!.emit('event', board(Op.CREATE, 1), 7);
    // Just the next transaction is refused, so the second flush can succeed with the same
    // document.
    const commit = vi.spyOn(store, 'transact').mockRejectedValueOnce(new Error('full'));
    await expect(flush()).rejects.toThrow('full');
    commit.mockRestore();
    // The manager's own information must not have moved to 7 either. If it had, a reconnection
    // would ask for what came after a document that was never written.
    expect(await manager.getConnectionInformation(trc())).toMatchObject({ lastConnection: 0 });
    await flush();
    expect(await node('Board', 'b')).toMatchObject({ label: 'v1' });
    expect(await connection()).toMatchObject({ lastConnection: 7 });
  });
  test('when the data is emptied in the middle of it, all comes again', async () => {
    const { sources, store, flush, connection, manager } = await setUp();
    sources[0]!.emit('event', board(Op.CREATE, 1), 700_000);
    const transact = store.transact.bind(store);
    // Empties the data after the transaction has been committed but before the manager hears of
    // it. That is the moment when the manager could still note 700,000 as its place.
    const commit = vi.spyOn(store, 'transact').mockImplementationOnce(async (...args) => {
      const answer = await transact(...args);
      await manager.onDBClear(trc());
      return answer;
    });
    await flush();
    commit.mockRestore();
    // An unrelated change makes the manager store its information, which would bring a wrongly
    // kept 700,000 to light.
    await manager.updateConnectionInformation(trc(), { attempts: 0 });
    expect(await connection()).toMatchObject({ lastConnection: 0 });
  });
  test('what was deleted in a transaction that has failed is deleted in the next one', async () => {
    const { receive, flush, store, node } = await setUp();
    await receive(board(Op.CREATE, 1));
    const { db } = store.disk;
    const { transaction } = db;
    // Here the failure comes from the database beneath the store, so the store's own `transact`
    // runs, unlike in the test where that method is replaced.
    db.transaction = () => {
      throw new StorageError('failing', 'disk I/O error');
    };
    await expect(receive(board(Op.EXPUNGE, 2))).rejects.toThrow('disk I/O error');
    db.transaction = transaction;
    // Nothing is sent again: the deletion has to come from what was kept after the failure.
    await flush();
    expect(await node('Board', 'b')).toBeNull();
  });
  test('one that can’t be converted or written keeps no other away, and doesn’t count as seen', async () => {
    const { receive, node, marked, hooks } = await setUp();
    const widget = (id: string, text = '') =>
      doc(Op.CREATE, Kind.ENTITY, { ref: { id, type: E.WIDGET }, version: 1, text });
    // Makes the deletion of the board fail while writing, whereas the widget 'bad' fails while
    // being converted.
    hooks.onDelete = async () => {
      throw new Error('no');
    };
    await receive(board(Op.CREATE, 1), widget('bad', 'bad'), board(Op.EXPUNGE, 2), widget('good'));
    expect(await node('Widget', 'good')).not.toBeNull();
    // The board's key comes from its creation, which succeeded before the deletion failed. The bad
    // widget has no key, so nobody is told that it has arrived.
    expect(Object.keys(marked)).toEqual(['Entity;:;Board;:;b', 'Entity;:;Widget;:;good']);
  });
  // Each row lists the documents in sending order and the label that board b has at the end, or
  // null if it is gone. Where rows use `reverse`, the documents were built in the right order and
  // so have rising `updated` values; the result must follow those and not the arrival. An update
  // doesn't bring back what was expunged, but ACCESS_FANOUT does, even at the same version.
  test.each<[string, object[], string | null]>([
    ['a repeated one changes nothing', [board(Op.CREATE, 1), board(Op.UPDATE, 2)], 'v2'],
    ['what comes late has been overtaken', [board(Op.CREATE, 1), board(Op.UPDATE, 2)].reverse(), 'v2'],
    ['what is gone stays gone', [board(Op.CREATE, 1), board(Op.EXPUNGE, 2), board(Op.UPDATE, 3)], null],
    [
      'what is shared again is there again',
      [board(Op.CREATE, 1), board(Op.EXPUNGE, 1), board(Op.ACCESS_FANOUT, 1)],
      'v1',
    ],
    [
      'to share and to take back, the wrong way round',
      [board(Op.CREATE, 1), ...[board(Op.ACCESS_FANOUT, 1), board(Op.EXPUNGE, 1)].reverse()],
      null,
    ],
    ['one without a time', [{ ...board(Op.CREATE, 1), updated: undefined }], null],
  ])('%s', async (_name, documents, label) => {
    const { receive, node } = await setUp();
    // The last document is sent twice, so each row also checks that a repetition changes nothing.
    await receive(...documents, ...documents.slice(-1));
    expect((await node('Board', 'b'))?.label ?? null).toBe(label);
  });

  test('a membership comes, goes, comes back and goes', async () => {
    const { receive, node, marked } = await setUp('*');
    const ref = { src: { type: AgentType.USER, id: String(ME) }, dst: { type: E.NOTEBOOK, id: 'nb' } };
    const share = (operation: number) => doc(operation, Kind.MEMBERSHIP, { ref, version: 4, role: 3 });
    // The node's id names the notebook before the user, while the key under which it is reported,
    // further down, has the user first.
    const id = `Membership:${E.NOTEBOOK}_nb:${AgentType.USER}_${ME}`;
    await receive(board(Op.CREATE, 1), share(Op.CREATE));
    expect(await node('Membership', id)).toMatchObject({
      label: 'Membership for Notebook to Me',
      NodeFields: { privilege: 'EDIT', recipientIsMe: true, recipientType: 'USER' },
    });
    // The version stays at 4 throughout, so a change can be recognised only by its operation and
    // its newer `updated`.
    for (const operation of [Op.DELETE, Op.CREATE, Op.DELETE]) {
      await receive(share(operation));
      expect((await node('Membership', id)) === null).toBe(operation === Op.DELETE);
    }
    // The last operation was a deletion, which is reported as an infinite version: whoever waits
    // for any version of this membership is done.
    expect(marked[`Membership;:;0;:;2;:;${ME};:;Notebook;:;nb`]).toBe(Number.POSITIVE_INFINITY);
  });

  test('what an answer names is awaited until the graph has it', async () => {
    const { receive, store, di } = await setUp();
    await receive(board(Op.CREATE, 7));
    const graph = {
      getNode: (t: never, ref: never) => store.getNode(t, null, ref),
      getEdge: (t: never, edge: never) => store.getEdge(t, null, edge),
    } as never;
    // In an answer this version marks a deleted entity, which is why the expected entry below also
    // names a `deletedNode`.
    const GONE = Number.MAX_SAFE_INTEGER - 1;
    const awaited = async (id: string, version: number) => {
      const entities = [{ ref: { id, type: E.BOARD }, version }];
      const found = await serviceResultsToMutationDeps(trc(), di, graph, { entities });
      return found && Object.fromEntries(found);
    };
    const key = 'Entity;:;Board;:;b';
    // The graph has version 7, and only the very same version counts as arrived. Version 8 is
    // awaited, and so is 2, although it is lower.
    expect(await awaited('b', 7)).toEqual({});
    expect(await awaited('b', 8)).toEqual({ [key]: { version: 8 } });
    // From a service that was put back to a backup.
    expect(await awaited('b', 2)).toEqual({ [key]: { version: 2 } });
    expect(await awaited('b', GONE)).toEqual({
      [key]: { version: GONE, deletedNode: { id: 'b', type: 'Board' } },
    });
    // What the graph doesn't have needs no waiting for its deletion. An answer of null gives null,
    // not an empty list of things to await.
    expect(await awaited('other', GONE)).toEqual({});
    expect(await serviceResultsToMutationDeps(trc(), di, graph, null)).toBeNull();
  });
});

describe('what the note store brings too, where the stream is asked for everything', () => {
  // The version is 1 each time, so a second state of an entity wins by its newer `updated` alone.
  // Without an `ownerId` the entity belongs to the current user.
  const entity = (kind: number, id: string, fields: object, ownerId = ME) =>
    doc(Op.UPDATE, Kind.ENTITY, { ref: { id, type: kind }, version: 1, label: id, ownerId, ...fields });
  // Gives the ids of the nodes whose edges come in at `port`, and an empty list if the node or the
  // port is missing.
  const ends = (node: NodeRecord | null, port: string) =>
    Object.values(node?.inputs[port] ?? {}).map(({ srcID }) => srcID);

  test('notebooks move between stacks, which are there as long as they hold any', async () => {
    const { receive, node } = await setUp('*');
    await receive(
      entity(E.NOTEBOOK, 'a', { stack: 'A', isDefault: true }),
      entity(E.NOTEBOOK, 'b', { stack: 'A' }),
    );
    // Notebook b is still in stack A, so A has to stay until b leaves it, too. A notebook that
    // comes without a stack loses its edge to the old one.
    await receive(entity(E.NOTEBOOK, 'a', { stack: 'B' }));
    expect(ends(await node('Notebook', 'a'), 'stack')).toEqual(['Stack:B']);
    expect(await node('Stack', 'Stack:A')).not.toBeNull();
    await receive(entity(E.NOTEBOOK, 'b', {}));
    expect(await node('Stack', 'Stack:A')).toBeNull();
    expect(ends(await node('Notebook', 'b'), 'stack')).toEqual([]);
  });
  test('a shared notebook keeps what its reader has set for it', async () => {
    const { receive, node } = await setUp('*');
    const shared = () => entity(E.NOTEBOOK, 'a1-b2', {}, 9);
    const fields = { stack: 'Mine', reminderNotifyEmail: true, recipientStatus: 'IN_MY_LIST' };
    // The settings' id is the notebook's id with '-7' after it. The notebook's id has a hyphen of
    // its own, so cutting at the first one would give 'a1' and miss the notebook.
    const settings = () => entity(E.RECIPIENT_SETTINGS, 'a1-b2-7', fields, 9);
    // The same graph is used for all three rounds: the settings come first, then the notebook
    // comes alone and must not lose them, then they come last.
    for (const documents of [[settings(), shared()], [shared()], [shared(), settings()]]) {
      await receive(...documents);
      const notebook = await node('Notebook', 'a1-b2');
      expect(notebook).toMatchObject({ NodeFields: { reminderNotifyEmail: true, isExternal: true } });
      expect(ends(notebook, 'stack')).toEqual(['Stack:Mine']);
    }
  });
  test('tags, spaces, notes and shortcuts', async () => {
    const { receive, node, store } = await setUp('*');
    // Only the first and the last entry name a target. The three between them are an object with
    // `updated`, a list that is too short and a text that isn't JSON.
    const shortcuts = ['["Tag","t"]', '{"updated":5}', '["Trash"]', 'x', '["Note","n"]'];
    await receive(
      entity(E.TAG, 'over', {}),
      entity(E.TAG, 't', { parentGuid: 'over' }),
      entity(E.WORKSPACE, 'w', { workspaceType: 'OPEN', defaultRole: 3 }),
      entity(E.WORKSPACE, 'x', { workspaceType: 'FOO' }),
      entity(E.NOTE, 'n', { label: '', attributes: { noteTitleQuality: 0, author: 'Ann' } }, 9),
      entity(E.NOTE, 'none', {}),
      entity(E.ATTACHMENT, 'f', {}),
      entity(E.SHORTCUT, 's', { preferences: { 'quilldex.shortcuts': shortcuts } }),
    );
    expect(ends(await node('Tag', 't'), 'parent')).toEqual(['over']);
    expect(await node('Workspace', 'w')).toMatchObject({
      NodeFields: { defaultRole: 'EDIT', viewed: false },
    });
    // The empty label has become 'Untitled' in createInitialNode, and owner 9 isn't the current
    // user, so the note is external.
    expect(await node('Note', 'n')).toMatchObject({
      label: 'Untitled',
      syncContexts: [VANTLE_CONTEXT],
      NodeFields: {
        isUntitled: true,
        isExternal: true,
        content: { hash: '', size: 0 },
        Attributes: { Editor: { author: 'Ann' } },
      },
    });
    for (const [name, id] of [
      ['Workspace', 'x'],
      ['Note', 'none'],
      ['Attachment', 'f'],
    ] as const)
      expect(await node(name, id)).toBeNull();
    const found = await store.getGraphNodesByType(trc(), null, 'Shortcut');
    const keyOf = ({ NodeFields }: NodeRecord) => String(NodeFields.sortOrder);
    // The sort keys must keep the order of the preference list, with the tag before the note and
    // the skipped entries leaving no trace.
    expect(found.sort((a, b) => (keyOf(a) < keyOf(b) ? -1 : 1)).map(({ id }) => id)).toEqual([
      'Shortcut:t',
      'Shortcut:n',
    ]);
    // The tag comes again without a parent, which has to remove the edge and not just leave it as
    // it was.
    await receive(entity(E.TAG, 't', {}));
    expect(ends(await node('Tag', 't'), 'parent')).toEqual([]);
  });
});

test('odd values of one entity are emptied before a list meets them', () => {
  const schema = { created: 'timestamp', due: 'timestamp?', flag: 'boolean', layout: { rows: 'string[]' } };
  // 'soon' is no number, and 8.7e15 lies beyond 8.64e15 ms, the last moment that a Date can hold.
  // The required `created` becomes 0 and the optional `due` null. The `false` and the null inside
  // `layout` stay as they are.
  const given = { created: 'soon', due: 8.7e15, flag: false, layout: { rows: null } };
  const node = { id: 't', type: 'Task', NodeFields: given } as unknown as NodeRecord;
  const def = { name: 'Task', syncSource: SyncSource.VANTLE, schema };
  expect(mended(node, def).NodeFields).toEqual({ ...given, created: 0, due: null });
});
