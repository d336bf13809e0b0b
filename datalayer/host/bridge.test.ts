/*
 * Drives the bridge with serialized messages, as a window would, and compares the envelopes it
 * posts back. A stub engine stands in behind the bridge, while the trace controller is the real
 * one, writing to the fake host's files. Output lands in the shared arrays `posted` and
 * `activity`, which are emptied before each test. A window has to send HELLO before its other
 * requests are served, so nearly all tests begin with one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { PermissionError } from '../../core/errors';
import { LogLevel, setLogLevel } from '../../core/logger';
import { fakeWorkerHost } from '../../host/fake/worker';
import type { Answer, Envelope, IPCMessageID } from '../../protocol/bridge';
import { type Engine, MessageBridge, TraceController } from './bridge';

setLogLevel(LogLevel.OFF);
const host = fakeWorkerHost({});
let posted: Envelope[] = [];
let activity: string[] = [];
/**
 * The stub's `getData` stores its latest `onUpdate` here, so a test can play the engine and
 * deliver a live answer whenever it likes. A request without a watcher leaves it as it was.
 */
let push: (answer: Answer) => void;
const answer: Answer = { data: { a: 1 }, isStale: false };
const engine = {
  getData: vi.fn(async (_query: string, _vars: unknown, options?: { onUpdate(answer: Answer): void }) => {
    if (options) push = options.onUpdate;
    return answer;
  }),
  unSubscribe: vi.fn(async (guid: string) => {
    if (guid === 'bad') throw new Error('no such watcher');
  }),
  pauseSubscriptions: vi.fn(async () => {}),
  clearGraph: vi.fn(async () => {
    throw new PermissionError('not now');
  }),
};
let bridge: MessageBridge;
// Each test gets a fresh bridge that knows no windows, but the engine stub and the host are
// shared. Clearing the mocks drops their recorded calls and keeps their implementations.
beforeEach(() => {
  posted = [];
  activity = [];
  vi.clearAllMocks();
  bridge = new MessageBridge(
    () => engine as unknown as Engine,
    (text) => posted.push(JSON.parse(text) as Envelope),
    new TraceController(host.files),
    (text) => activity.push(text),
  );
});
/**
 * Emptying `posted` first means the returned array holds just what this one message caused,
 * including messages posted before the reply itself. Without `data` the key is left out of the
 * message entirely.
 */
const send = async (action: IPCMessageID, data?: object, sender = 'w1') => {
  posted = [];
  await bridge.receive(JSON.stringify({ sender, message: { action, id: 5, ...(data && { data }) } }));
  return posted;
};
const reply = (action: IPCMessageID, rest: object = {}) => [
  { sender: 'w1', message: { action, id: 5, ...rest } },
];

test('a window is greeted with its own words, and is nobody before and after', async () => {
  const stranger = { error: { name: 'NotFoundError', message: 'Renderer not found', id: 'w1' } };
  await expect(send('GET_DATA', { query: '{a}' })).resolves.toEqual(reply('GET_DATA', stranger));
  // HELLO is echoed as the very text that arrived, so its data comes back under `data`, not under
  // `result`.
  await expect(send('HELLO', { anything: 1 })).resolves.toEqual(reply('HELLO', { data: { anything: 1 } }));
  await expect(send('GET_DATA', { query: '{a}' })).resolves.toEqual(reply('GET_DATA', { result: answer }));
  await expect(send('GOODBYE')).resolves.toEqual([]);
  await expect(send('GET_DATA', { query: '{a}' })).resolves.toEqual(reply('GET_DATA', stranger));
});

test('live answers go to the window that asked, and end with it or with its next greeting', async () => {
  await send('HELLO');
  await send('HELLO', undefined, 'w2');
  await send('GET_DATA', { query: '{a}', watcherGuid: 'g1', priority: 'HIGH' });
  // This is the later of the two live requests, so `push` now belongs to the watcher `bad`, whose
  // unsubscription the stub rejects.
  await send('GET_DATA', { query: '{a}', watcherGuid: 'bad' });
  posted = [];
  push(answer);
  const data = { watcherGuid: 'bad', newData: answer };
  expect(posted).toEqual([{ sender: 'w1', message: { action: 'WATCHER_UPDATE', data } }]);
  await send('HELLO');
  // The second HELLO of `w1` ends both earlier watchers. The rejection for `bad` neither fails the
  // greeting nor keeps `g1` from being ended.
  expect(engine.unSubscribe.mock.calls).toEqual([['g1'], ['bad']]);
  await send('GET_DATA', { query: '{a}', watcherGuid: 'g2' });
  await send('GOODBYE');
  expect(engine.unSubscribe.mock.lastCall).toEqual(['g2']);
  posted = [];
  bridge.broadcastVelloraEvent('BOOTSTRAP_SYNC_FINISHED', { n: 1 });
  expect(posted.map(({ sender }) => sender)).toEqual(['w2']);
});

// Each row gives an action, its data and what the reply has besides action and id. An empty object
// means a bare acknowledgement: a result of `undefined` adds no `result` key.
test.each([
  ['PAUSE_SUBSCRIPTIONS', { isPaused: true }, {}],
  ['RESUBSCRIBE', undefined, {}],
  ['CLEAR_GRAPH', { clearAuth: true }, { error: { name: 'PermissionError', message: 'not now' } }],
  ['UNSUBSCRIBE', {}, { error: { name: 'Error', message: 'No watcherGuid to unsubscribe to' } }],
  ['SET_SUB_ACTIVE', {}, { error: { name: 'Error', message: 'No watcherGuid to set active' } }],
  ['DANCE', {}, { error: { name: 'Error', message: 'unexpected switch case in MessageBridge.act: DANCE' } }],
])('%s', async (action, data, expected) => {
  await send('HELLO');
  await expect(send(action as IPCMessageID, data)).resolves.toEqual(reply(action as IPCMessageID, expected));
});

test('one trace file takes the events of the worker and of every window', async () => {
  await send('HELLO');
  const started = await send('REQUEST_START_TRACING', { filename: 'trace.json' });
  // The window is told to start recording before its own request is answered, hence two messages
  // in this order.
  expect(started.map(({ message }) => message.action)).toEqual(['START_TRACING', 'REQUEST_START_TRACING']);
  const writes = vi.spyOn(host.files, 'append');
  const record = (name: string) => send('RECORD_TRACE_EVENTS', { events: [{ name }] });
  await expect(Promise.all(['tap', 'open', 'draw'].map(record))).resolves.toEqual([[], [], []]);
  const stopped = await send('REQUEST_STOP_TRACING');
  // The reply is taken from the end because the window is first told to stop.
  expect(stopped.at(-1)!.message.result).toEqual({ filename: 'trace.json' });
  const text = await host.files.readText(`${host.files.documentsDir}/trace.json`);
  expect(text).toBe('{"name":"tap"}\n{"name":"open"}\n{"name":"draw"}\n');
  // Three events in fewer than three appends shows that they are gathered before they are written.
  expect(writes.mock.calls.length).toBeLessThan(3);
});

test('the log of activity names messages and never what is in them', async () => {
  await send('HELLO');
  await send('GET_DATA', { query: '{secret}', vars: { password: 'secret' } });
  // The greeting has no `to` line, since its echo is posted directly and not through the bridge's
  // `send`.
  expect(activity).toEqual(['from w1: HELLO 5', 'from w1: GET_DATA 5', 'to w1: GET_DATA 5']);
});
