/*
 * Checks how the sync manager queues, runs, delays, stores and stops activities, with a real
 * engine for each account and one test service for the whole run. Most tests take a signed-in
 * account with an emptied queue from `idle`, put `Probe` activities in it and let the `works` map
 * decide what these do. They then either call `getNextActivity` and `runActivity` by hand, which
 * gives one exact step, or call `resumeSyncing` and wait with `until` for the manager's own loop.
 * The `works` map and the registered activity types outlive a test, so each test sets the work it
 * needs before anything runs.
 */
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { AuthError, RetryError, SchemaMigrationError, StorageError } from '../../core/errors';
import { LogLevel, setLogLevel } from '../../core/logger';
import { sleep } from '../../core/promises';
import { steadyNow } from '../../core/time';
import type { Trace } from '../../core/trace';
import type { SqlDatabase } from '../../host/types';
import { type TestService, testService } from '../../noteservice/testClient';
import { QDRSErrorCode, QDRSSystemException } from '../../protocol/service';
import { PERSONAL_USER_REF } from '../contracts/constants';
import { until } from '../host/testClient';
import {
  again,
  CancelActivityError,
  hydrateActivity,
  registerSyncActivityType,
  SyncActivity,
} from './activity';
import { IncrementalSyncActivity } from './incremental';
import { CadenzoSyncActivity } from './periodic';
import { STORAGE_FULL, SYNC_FLAGS } from './state';
import { testEngine } from './testEngine';
import { DownsyncMode, type SyncActivityPriority, type SyncActivityType, type SyncEngineDI } from './types';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
setLogLevel(LogLevel.OFF);
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
type Fixture = Awaited<ReturnType<typeof testEngine>>;
/**
 * Accounts opened by the current test. `splice(0)` empties the list while the engines are closed,
 * so none is closed twice.
 */
const open: Fixture[] = [];
afterEach(async () => {
  for (const { engine, trc } of open.splice(0)) await engine.destructor(trc());
});
let people = 0;
/**
 * Makes a new user at the shared service, which is why the counter gives each one a different
 * address. Passing the `database` of an earlier fixture imitates a restart on the same disk.
 */
async function account(di: Partial<SyncEngineDI> = {}, database?: SqlDatabase) {
  const { accounts } = running.service;
  const user = accounts.create({ email: `p${++people}@example.com`, password: 'secret1' });
  const signIn = accounts.result(user, accounts.newToken(user.id, 'test'));
  const fixture = await testEngine(running.url, { signIn, di, ...(database && { database }) });
  open.push(fixture);
  return fixture;
}

/** Activities that do what the test says, in place of the real ones of that type. */
type Work = (activity: SyncActivity, trc: Trace) => Promise<void>;
/**
 * Looked up at the moment of the run, not when the probe is made, so a test can give the same
 * queued activity another outcome for each try.
 */
const works = new Map<SyncActivityType, Work>();
class Probe extends SyncActivity {
  protected runSyncImpl(trc: Trace): Promise<void> {
    return works.get(this.params.activityType)!(this, trc);
  }
}
/**
 * Builds an activity of a real type whose work comes from `works`. It also registers the type,
 * because the manager may rebuild an activity from its stored form; the rebuilt one is then a
 * `Probe` too, with the same priority and the stored options.
 */
function probe(
  { engine, manager }: Fixture,
  activityType: SyncActivityType,
  priority: SyncActivityPriority,
  given: { subpriority?: number; delay?: number; options?: object } = {},
): SyncActivity {
  const { subpriority = 0, delay = 0, options } = given;
  const params = { activityType, priority, subpriority, runAfter: steadyNow() + delay };
  registerSyncActivityType(activityType, (di, context, stored, after = 0) => {
    const next = { ...params, subpriority: stored.subpriority, runAfter: steadyNow() + after };
    return new Probe(di, context, next, stored.options);
  });
  // No progress is recorded unless the test names a table in `options`, which is spread last for
  // that reason.
  return new Probe(engine.di, manager.activityContext, params, { syncProgressTableName: null, ...options });
}
const A = 'AccountSessionSyncActivity';
const B = 'OfflineSearchIndexActivity';
const types = ({ manager }: Fixture) => manager.queue.map(({ params }) => params.activityType);
/** Signed in, with nothing to do. */
async function idle(di?: Partial<SyncEngineDI>) {
  // Starting plans the first download; clearing the queue afterwards leaves a signed-in account
  // whose syncing is paused until a test resumes it.
  const fixture = await account(di);
  await fixture.start(false);
  await fixture.manager.clearActivityQueue(fixture.trc());
  return fixture;
}

// Each entry is type, priority and delay in milliseconds. In the first case both are due and 5
// beats 0. In the second, the one with priority 10 isn't due, yet it holds back the due one, so
// the answer is a wait of about 3000. In the third, priority 5 has no such power and the due one
// runs.
test.each([
  [
    'what is due by priority',
    [
      [B, 0, 0],
      [A, 5, 0],
    ],
    A,
  ],
  [
    'not what a first download holds back',
    [
      [A, 10, 3000],
      [B, 0, 0],
    ],
    3000,
  ],
  [
    'past an urgent one that must wait',
    [
      [A, 5, 3000],
      [B, 0, 0],
    ],
    B,
  ],
] as const)('the queue runs %s', async (_name, queued, expected) => {
  const fixture = await idle();
  for (const [type, priority, delay] of queued)
    await fixture.manager.addActivity(fixture.trc(), probe(fixture, type, priority, { delay }));
  const next = await fixture.manager.getNextActivity(fixture.trc());
  // A number is the time to wait. It has shrunk a little since the probe was made, hence the
  // tolerance of 200 ms.
  if (typeof next === 'number') expect(Math.abs(next - Number(expected))).toBeLessThan(200);
  else expect(next.params.activityType).toBe(expected);
});

test('with nothing to do the next look at the service is planned, and background work waits for a query', async () => {
  const fixture = await idle();
  const { manager, trc } = fixture;
  // An empty queue is not left empty: asking for the next activity plans a poll 10 seconds ahead
  // and returns that wait.
  await expect(manager.getNextActivity(trc())).resolves.toBe(10_000);
  expect(types(fixture)).toEqual(['IncrementalSyncActivity']);
  await manager.addActivity(trc(), probe(fixture, A, 0));
  // Holds back the due probe with priority 0, so a wait is returned in its place. The probe with
  // priority 5 added next is handed out in spite of the query.
  manager.suppressSyncForQuery();
  await expect(manager.getNextActivity(trc())).resolves.toBeGreaterThan(200);
  await manager.addActivity(trc(), probe(fixture, B, 5));
  await expect(manager.getNextActivity(trc())).resolves.toMatchObject({ params: { activityType: B } });
});

test('failures come back more and more slowly, a wish to go on when it says so', async () => {
  // What the auth handler returns replaces the auth error, so an expired token leads to a retry
  // with no delay.
  const renewed = new RetryError('renewed', 0);
  const fixture = await idle({ handleAuthError: async () => renewed });
  const { manager, trc } = fixture;
  const delayAfter = async (failure: Error) => {
    works.set(A, async () => Promise.reject(failure));
    await manager.runActivity(trc(), manager.findActivity(trc(), A)!);
    // Rounded, so that a busy machine doesn't matter.
    return 500 * Math.ceil(Math.max(0, manager.findActivity(trc(), A)!.params.runAfter - steadyNow()) / 500);
  };
  await manager.addActivity(trc(), probe(fixture, A, 0));
  const delays: number[] = [];
  for (let i = 0; i < 14; i++) delays.push(await delayAfter(new Error('no')));
  // Five quick tries come first, then the wait doubles from 500 up to 32,000. The next doubling
  // would be 64,000 and is cut to 60,000, where it stays.
  expect(delays).toEqual([
    500, 500, 500, 500, 500, 1000, 2000, 4000, 8000, 16_000, 32_000, 60_000, 60_000, 60_000,
  ]);
  await expect(delayAfter(again(7000))).resolves.toBe(7000);
  // Back to 500 after fourteen failures, because the wish to go on in between has reset the count.
  await expect(delayAfter(new Error('no'))).resolves.toBe(500);
  await expect(delayAfter(new AuthError('AUTH_EXPIRED', 'token'))).resolves.toBe(0);
  manager.retryNow();
  expect(manager.findActivity(trc(), A)!.params.runAfter).toBeLessThanOrEqual(steadyNow());
});

test('the same work twice is done once; different work takes the place of what runs', async () => {
  const fixture = await idle();
  const { manager, trc } = fixture;
  let runs = 0;
  works.set(A, async (activity) => {
    runs++;
    // Waiting on `yieldCheck` is what makes the endless work stoppable; a loop that never awaited
    // it would block the manager.
    while (activity.options.isLong) await activity.yieldCheck;
  });
  const long = probe(fixture, A, 5, { options: { isLong: true } });
  await manager.addActivity(trc(), long);
  await manager.resumeSyncing(trc());
  await until('it runs', () => long.isRunning());
  // Same type and same options, so the running activity stays and the new object is dropped. The
  // next one lacks `isLong`, which makes it different work, and the running one is cancelled for
  // it.
  await manager.addActivity(trc(), probe(fixture, A, 5, { options: { isLong: true } }));
  expect(manager.findActivity(trc(), A)).toBe(long);
  await manager.addActivity(trc(), probe(fixture, A, 5));
  expect(long.outcome?.failure).toBeInstanceOf(CancelActivityError);
  await until('the new one has run', () => !manager.findActivity(trc(), A));
  // One run of the long activity and one of its replacement; the duplicate never ran.
  expect(runs).toBe(2);
});

test('a pause stops the work and keeps it; nothing of it is stored that belongs to this run alone', async () => {
  const fixture = await idle();
  const { manager, trc, state } = fixture;
  let isFree = false;
  works.set(A, async (activity) => {
    while (!isFree) await activity.yieldCheck;
  });
  await manager.addActivity(trc(), probe(fixture, A, 0));
  // Due only in a minute, so it is still waiting in the queue when the pause comes. It must be
  // missing from the stored list below, since `dontPersist` keeps it to this run.
  const own = probe(fixture, B, 0, { delay: 60_000 });
  own.params.dontPersist = true;
  await manager.addActivity(trc(), own);
  await manager.resumeSyncing(trc());
  await until('it runs', () => manager.currentActivity?.isRunning());
  await manager.pauseSyncing(trc());
  expect(types(fixture)).toContain(A);
  expect((await state<{ type: string }[]>('SyncManager', 'activityQueue'))?.map(({ type }) => type)).toEqual([
    A,
  ]);
  // Set before resuming, so that the activity kept through the pause ends when it runs again.
  isFree = true;
  await manager.resumeSyncing(trc());
  await until('it is done', () => !manager.findActivity(trc(), A));
});

test('work that only looks again writes nothing to the disk, and a restart finds what was queued last', async () => {
  const fixture = await idle();
  const { manager, trc, db } = fixture;
  for (const type of [A, B] as const) await manager.addActivity(trc(), probe(fixture, type, 0));
  const look = async (work: Work) => {
    works.set(A, work);
    await manager.runActivity(trc(), manager.findActivity(trc(), A)!);
  };
  // Watches the database from here on, after the two activities were queued, so their own writes
  // don't count.
  const writes = vi.spyOn(db, 'transaction');
  // Nothing but the time of the next run has changed. The queue in memory is reordered, with the
  // delayed activity now last, but no transaction is opened.
  await look(async () => Promise.reject(again(1000)));
  expect(types(fixture)).toEqual([B, A]);
  expect(writes).not.toHaveBeenCalled();
  // Changed options have to survive a restart, so this time the queue is stored.
  await look(async ({ options }) => {
    options.part = 2;
    throw again(1000);
  });
  // A second engine on the same database stands for the restart. It loads the queue without
  // starting, and finds `part` as the last run left it.
  const next = await account({}, db);
  await next.manager.loadActivityQueue(next.trc());
  expect(next.manager.queue.map(({ params, options }) => [params.activityType, options.part]).sort()).toEqual(
    [
      [A, 2],
      [B, undefined],
    ],
  );
});

test('work that goes on later stays in the queue when the disk fails in that moment', async () => {
  const fixture = await idle();
  const { manager, trc, db } = fixture;
  const { transaction } = db;
  // Makes just the next transaction fail: the replacement puts the real function back before it
  // throws, so later writes succeed.
  const failOnce = () => {
    db.transaction = () => {
      db.transaction = transaction;
      throw new StorageError('failing', 'disk I/O error');
    };
  };
  let runs = 0;
  works.set(A, async () => {
    failOnce();
    if (runs++ === 0) throw again(0);
  });
  await manager.addActivity(trc(), probe(fixture, A, 5));
  await manager.runActivity(trc(), manager.findActivity(trc(), A)!);
  expect(types(fixture)).toEqual([A]);
  // The disk fails in this run too, but the work is finished. It leaves the queue all the same and
  // is not repeated.
  await manager.runActivity(trc(), manager.findActivity(trc(), A)!);
  expect(types(fixture)).toEqual([]);
});

test('work that fails for the network of before is tried at once when it is back', async () => {
  const fixture = await idle();
  const { manager, trc } = fixture;
  works.set(A, async () => {
    // The network returns while the work is still running, and only then does the work fail. Its
    // 30 second wait belongs to the old network, so it is dropped.
    manager.retryNow();
    throw new RetryError('offline', 30_000);
  });
  await manager.addActivity(trc(), probe(fixture, A, 5));
  await manager.runActivity(trc(), manager.findActivity(trc(), A)!);
  expect(manager.findActivity(trc(), A)!.params.runAfter).toBeLessThan(steadyNow() + 1000);
});

test('a poll that has failed keeps to its pause, though there was news and other work is due', async () => {
  const fixture = await idle();
  const { manager, trc } = fixture;
  const poll = 'IncrementalSyncActivity';
  works.set(poll, async () => {
    // News arrives during the poll that is about to fail. It must not shorten the 60 second pause,
    // or a busy service would be asked again at once.
    manager.pollSoon();
    await sleep(1100);
    throw new RetryError('busy', 60_000);
  });
  await manager.addActivity(trc(), probe(fixture, poll, 0));
  await manager.runActivity(trc(), manager.findActivity(trc(), poll)!);
  await manager.addActivity(trc(), probe(fixture, A, 5));
  expect(await manager.getNextActivity(trc())).toBe(manager.findActivity(trc(), A));
  expect(manager.findActivity(trc(), poll)!.params.runAfter).toBeGreaterThan(steadyNow() + 30_000);
  // The stream brings most of it.
  expect(types(fixture)).toContain('VantleNewsActivity');
});

test('one broken connection holds up no news, and only a network that stays away gets long pauses', async () => {
  const fixture = await idle();
  const { manager, trc } = fixture;
  const poll = 'IncrementalSyncActivity';
  works.set(poll, async () => {
    // Asks for 30 seconds, but for a missing connection the manager builds up to that: the first
    // pause is under a second, and by the eighth failure in a row it is above 20.
    throw new RetryError('broken', 30_000, 'NO_CONNECTION');
  });
  await manager.addActivity(trc(), probe(fixture, poll, 0));
  const pauses: number[] = [];
  for (let tries = 0; tries < 8; tries++) {
    await manager.runActivity(trc(), manager.findActivity(trc(), poll)!);
    pauses.push(manager.findActivity(trc(), poll)!.params.runAfter - steadyNow());
  }
  expect(pauses[0]).toBeLessThan(1000);
  expect(pauses.at(-1)).toBeGreaterThan(20_000);

  // What fails for another reason once there is a network again is tried as soon as ever.
  works.set(poll, async () => {
    throw new Error('odd answer');
  });
  // A failure of another kind doesn't inherit the long pauses of the eight before it.
  await manager.runActivity(trc(), manager.findActivity(trc(), poll)!);
  expect(manager.findActivity(trc(), poll)!.params.runAfter - steadyNow()).toBeLessThan(1000);
});

test('what the service asks to leave alone is left alone, though the network comes back, until somebody asks for news', async () => {
  const fixture = await idle();
  const { manager, engine, trc } = fixture;
  // The duration is in seconds: 600 here shows up below as a timeout of 600,000 ms.
  const rest = { errorCode: QDRSErrorCode.RATE_LIMIT_REACHED, rateLimitDuration: 600 };
  const exception = new QDRSSystemException(rest);
  const { switches } = running.service;
  // The service is shared by the tests in this file, so the switches have to be cleared even if an
  // expectation fails.
  onTestFinished(() => switches.clear());
  const asked: string[] = [];
  let tired = ['getMessageSyncChunk', 'getProps2'];
  // Notes down each method asked and refuses those in `tired`. Reassigning that list later changes
  // which methods are refused.
  switches.chance = (method) => {
    asked.push(method);
    return tired.includes(method) ? { exception } : undefined;
  };
  const poll = (priority: SyncActivityPriority) =>
    new IncrementalSyncActivity(engine.di, manager.activityContext, priority, 0, 0);
  const count = (method: string) => asked.filter((one) => one === method).length;
  // Two separate activities, yet the refused chat method is asked once, so the rest period is
  // remembered outside the activity. `getSyncState` is asked both times.
  for (let i = 0; i < 2; i++) await poll(0).runSync(trc());
  // The notes don't wait for the chat.
  expect(['getMessageSyncChunk', 'getSyncState'].map(count)).toEqual([1, 2]);
  // An immediate sync stands for somebody asking for news, and that alone breaks the rest period:
  // the count goes from 1 to 2.
  await manager.getImmediateIncrementalSync(trc(), false, 5).runSync(trc());
  expect(count('getMessageSyncChunk')).toBe(2);

  const experiments = new CadenzoSyncActivity(engine.di, manager.activityContext, 1);
  expect(await experiments.runSync(trc())).toMatchObject({ message: 'continue', timeout: 600_000 });

  tired = ['getSyncState'];
  await manager.addActivity(trc(), poll(0));
  const planned = () => manager.findActivity(trc(), 'IncrementalSyncActivity')!;
  await manager.runActivity(trc(), planned());
  manager.retryNow();
  // Unlike the wait for an offline network, the one the service asked for survives `retryNow`: of
  // 600,000 ms more than 500,000 are left.
  expect(planned().params.runAfter).toBeGreaterThan(steadyNow() + 500_000);
});

test('nobody starts the work in the middle of a sign-in', async () => {
  const fixture = await idle();
  const { manager, trc, engine } = fixture;
  // Neither call waits for the other, so the request to resume arrives while the sign-in is under
  // way. It must still take effect in the end.
  await Promise.all([manager.initAuth(trc(), engine.auth, true), manager.resumeSyncing(trc())]);
  expect(manager.isSyncing).toBe(true);
});

test('a renewed sign-in leaves the app’s own pause, and finishes what somebody waits for', async () => {
  const fixture = await idle();
  const { manager, trc, engine } = fixture;
  await manager.setPausedByApp(trc(), true);
  const renew = () => manager.initAuth(trc(), engine.auth, false);
  await renew();
  expect(manager.isSyncing).toBe(false);
  works.set(A, (activity) => activity.yieldCheck);
  // Immediate work runs although the app has paused syncing. The renewed sign-in comes while
  // somebody waits for it, and the promise must still resolve; afterwards the pause holds as
  // before.
  const awaited = manager.addImmediateActivity(trc(), probe(fixture, A, 5));
  await renew();
  await expect(awaited).resolves.toBe(true);
  expect(manager.isSyncing).toBe(false);
  await manager.setPausedByApp(trc(), false);
  await renew();
  expect(manager.isSyncing).toBe(true);
});

test('a sign-in that the disk has broken off is done as a whole by the next try', async () => {
  const { db } = await idle();
  const fixture = await account({}, db);
  const { transaction } = db;
  // Fails until the real function is put back, unlike a single failure, so no part of the first
  // start can reach the disk.
  db.transaction = () => {
    throw new StorageError('failing', 'disk I/O error');
  };
  const { engine, trc } = fixture;
  // The flag is ephemeral state, so it can be set and read while the disk is failing.
  const isTold = () => engine.getEphemeralFlag(trc(), SYNC_FLAGS, STORAGE_FULL);
  await expect(fixture.start(false)).rejects.toThrow('disk I/O error');
  expect(await isTold()).toBe(true);
  db.transaction = transaction;
  await fixture.start(false);
  expect(await isTold()).toBe(false);
  // Both activities are planned during a start, so finding them shows that the second try didn't
  // skip steps the first had begun.
  expect(types(fixture)).toEqual(expect.arrayContaining(['VantleInitActivity', 'SchemaMigrationActivity']));
});

test('the device counts as full until what had no room has found some, whatever else goes well', async () => {
  const fixture = await idle();
  const { manager, trc, engine } = fixture;
  const runs = async (type: typeof A | typeof B, failure?: Error) => {
    works.set(type, async () => (failure ? Promise.reject(failure) : undefined));
    // A failed activity is still queued and is run again as it is; only one that has finished
    // needs a new probe.
    if (!manager.findActivity(trc(), type)) await manager.addActivity(trc(), probe(fixture, type, 0));
    await manager.runActivity(trc(), manager.findActivity(trc(), type)!);
    return engine.getEphemeralFlag(trc(), SYNC_FLAGS, STORAGE_FULL);
  };
  // A finds no room and the flag goes up. B then fails for another reason and afterwards succeeds,
  // and neither clears it. Only when A itself succeeds does the flag go down.
  expect(await runs(A, new StorageError('full', 'SQLITE_FULL'))).toBe(true);
  expect(await runs(B, new RetryError('offline', 30_000, 'NO_CONNECTION'))).toBe(true);
  expect(await runs(B)).toBe(true);
  expect(await runs(A)).toBe(false);
});

test('immediate work says how it ended, and leaves a pause as it was', async () => {
  const fixture = await idle();
  const { manager, trc, engine } = fixture;
  works.set(A, async () => {});
  await expect(manager.addImmediateActivity(trc(), probe(fixture, A, 5))).resolves.toBe(true);
  await expect(engine.getEphemeralFlag(trc(), 'SyncManager', 'syncPaused')).resolves.toBe(true);
  works.set(A, async () => Promise.reject(new RetryError('offline', 30_000)));
  await expect(manager.addImmediateActivity(trc(), probe(fixture, A, 5))).rejects.toThrow('offline');
  // An activity that is stopped for a more urgent one still runs to its end.
  let runs = 0;
  works.set(A, async (activity) => {
    // Only the first run loops until it is stopped. The second run ends at once, which lets the
    // promise of the interrupted activity resolve.
    if (runs++ === 0) for (;;) await activity.yieldCheck;
  });
  const first = manager.addImmediateActivity(trc(), probe(fixture, A, 5));
  await until('it runs', () => manager.currentActivity?.isRunning());
  works.set(B, async () => {});
  await expect(manager.addImmediateActivity(trc(), probe(fixture, B, 5))).resolves.toBe(true);
  await expect(first).resolves.toBe(true);
  await expect(engine.getEphemeralFlag(trc(), 'SyncManager', 'syncPaused')).resolves.toBe(true);
  // With two at once, syncing is paused again after the last.
  works.set(B, (activity) => activity.yieldCheck);
  const both = [A, B].map((type) => manager.addImmediateActivity(trc(), probe(fixture, type as never, 5)));
  await expect(Promise.all(both)).resolves.toEqual([true, true]);
  await expect(engine.getEphemeralFlag(trc(), 'SyncManager', 'syncPaused')).resolves.toBe(true);
  await manager.disableSyncing(trc());
  // With syncing disabled the work isn't run, and the caller learns this from `false`, not from an
  // error or an endless wait.
  await expect(manager.addImmediateActivity(trc(), probe(fixture, A, 5))).resolves.toBe(false);
});

test('a failed migration downloads the account anew and keeps what is unsent', async () => {
  const fixture = await idle();
  const { manager, trc, store, events } = fixture;
  const unsent = { mutationID: 'm', name: 'noteCreate', params: {} };
  // Unsent changes are the one thing that can't be downloaded again. The sync state written next
  // is the opposite: a mark that has to be gone once the storage is rebuilt.
  store.pending.save(unsent as never);
  await store.transact(trc(), 'old', (tx) => tx.replaceSyncState(trc(), ['old'], true));
  works.set(A, async () => Promise.reject(new SchemaMigrationError('no')));
  await manager.addActivity(trc(), probe(fixture, A, 5));
  await manager.resumeSyncing(trc());
  await until('it is downloaded again', () => events.includes('BOOTSTRAP_SYNC_FINISHED'));
  await expect(fixture.state('old')).resolves.toBeNull();
  expect(store.loadPending()).toEqual([unsent]);
  await expect(store.getNode(trc(), null, PERSONAL_USER_REF)).resolves.not.toBeNull();
});

test('an activity reports within its share, and steps aside when it is stopped', async () => {
  const fixture = await idle();
  const { engine, trc, manager } = fixture;
  const table = 'InitialSyncProgress';
  const activity = probe(fixture, A, 5, { options: { syncProgressTableName: table } });
  works.set(A, async (own, t) => {
    // The two last numbers place this part within the whole: half of a share of 0.2, starting at
    // 0.5, gives 0.5 + 0.2 * 0.5 = 0.6, the value expected below.
    await own.initParams('personal', 'x', 0, 0.2, 0.5).setProgress!(t, 0.5);
    for (;;) await own.yieldCheck;
  });
  const run = activity.runSync(trc());
  const record = () => engine.ephemeralState.getValue<{ percentComplete: number }>(trc(), null, table, A);
  await until('it has reported', async () => (await record())?.percentComplete === 0.6);
  await activity.abort();
  // `runSync` hands its failure back as a result and doesn't reject, so a stopped activity looks
  // like one that wants to be tried later.
  await expect(run).resolves.toBeInstanceOf(RetryError);
  expect(() =>
    hydrateActivity(engine.di, manager.activityContext, {
      type: 'Gone' as never,
      subpriority: 0,
      options: { syncProgressTableName: null },
    }),
  ).toThrow('No hydrator found for SyncActivity type Gone');
});

const { ADAPTIVE, HYBRID, LEGACY_FOR_PREBUILT } = DownsyncMode;
// Each expected text lists activity names with their subpriorities in queue order. Most are
// numbered one after another, so a step missing in one mode moves the later ones up; `Reindex` and
// `InitialDownsyncComplete` keep 998 and 1001 in each mode and so stay last.
test.each([
  [
    ADAPTIVE,
    'SchemaMigrationComplete 1, UserUpdate 2, NotesCountFetch 3, Bootstrap 4, VantleInit 5, VantleInitialDownsync 6, BetaFeatureSync 7, CadenzoSync 8, PromotionsSync 9, MessagesSync 10, NotesFetch 11, BackgroundNoteSync 12, SnippetsFetch 13, Reindex 998, InitialDownsyncComplete 1001',
  ],
  [
    LEGACY_FOR_PREBUILT,
    'SchemaMigrationComplete 1, UserUpdate 2, Bootstrap 3, VantleInit 4, VantleInitialDownsync 5, MessagesSync 6, SnippetsFetch 7, Reindex 998, InitialDownsyncComplete 1001',
  ],
  [
    HYBRID,
    'SchemaMigrationComplete 1, UserUpdate 2, Bootstrap 3, VantleInit 4, VantleInitialDownsync 5, BetaFeatureSync 6, CadenzoSync 7, PromotionsSync 8, MessagesSync 9, BackgroundNoteSync 10, TrashedNoteMetadataFetch 11, NoteMetadataFetch 12, SnippetsFetch 13, Reindex 998, InitialDownsyncComplete 1001',
  ],
] as const)('a new account is downloaded in order: %s', async (downsyncMode, expected) => {
  const fixture = await account({ downsyncConfig: { downsyncMode } });
  await fixture.start(false);
  // Priority 10 marks the first download here; other activities that a start may queue are left
  // out of the comparison.
  const planned = fixture.manager.queue.filter(({ params }) => params.priority === 10);
  const names = planned.map(
    ({ params }) => `${params.activityType.replace(/Activity$/, '')} ${params.subpriority}`,
  );
  expect(names.join(', ')).toBe(expected);
  const bootstrap = fixture.manager.findActivity(fixture.trc(), 'BootstrapActivity');
  // Of these three modes only this one has the bootstrap bring the notes itself, and its plan
  // accordingly holds no activity that fetches notes or their metadata.
  expect(bootstrap?.options.shouldBootstrapNotes).toBe(downsyncMode === LEGACY_FOR_PREBUILT);
});
