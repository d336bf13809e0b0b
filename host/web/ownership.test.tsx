/*
 * Tests how pages pass the store on, playing several pages within one. Separate lock requests and
 * broadcast channels in one page meet just as those of several pages do. The lock and channel
 * names are written out here, so they must change together with those that `takeOwnership` uses.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { nextOwnership, type Ownership, takeOwnership } from './ownership';

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));
/** As a page that is gone holds it: it doesn't answer any more. */
const heldUntil = (end: Promise<unknown>) =>
  new Promise<void>((held) => {
    void navigator.locks.request('quilldex-store', () => {
      held();
      return end;
    });
  });
const never = new Promise<void>(() => {});
/** Another page takes the store over. */
const handOver = async (from: Ownership) => {
  // Must come first: without a close function, the owner wouldn't release the lock when asked, and
  // the next line would wait forever.
  from.onRequest(async () => {});
  return (await takeOwnership(true))!;
};

test.each([
  ['sleeps is loaded anew by the service worker', false, 1],
  ['answers, however slowly, is left alone', true, 0],
])('a page that %s when another one wants its store', async (_, isAwake, timesLoaded) => {
  // Only intervals are faked, so polling below still runs in real time while the test triggers the
  // questions itself.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const postMessage = vi.fn();
  const registration = { active: { postMessage } } as unknown as ServiceWorkerRegistration;
  vi.spyOn(navigator.serviceWorker, 'ready', 'get').mockResolvedValue(registration);
  let leave = () => {};
  await heldUntil(
    new Promise<void>((done) => {
      leave = done;
    }),
  );
  const worker = new BroadcastChannel('quilldex-pages');
  let questions = 0;
  worker.onmessage = () => {
    // An answer after every fourth question resets the count before it reaches five.
    if (++questions % 4 === 0 && isAwake) worker.postMessage('awake');
  };
  const taken = takeOwnership(true);
  for (let second = 1; second <= 12; second++) {
    await expect.poll(() => questions, { interval: 5 }).toBe(second);
    vi.advanceTimersByTime(1000);
  }
  expect(postMessage).toHaveBeenCalledTimes(timesLoaded);
  leave();
  (await taken)!.onRequest(async () => {});
  worker.close();
  // The lock is still held; this makes its owner release it for the next test.
  new BroadcastChannel('quilldex-pages').postMessage('use here');
});

test('a page gets the store that one before it is still closing, or as soon as it has gone', async () => {
  // 400 ms is within `LEAVING_MS`, so the first request still succeeds.
  await heldUntil(wait(400));
  const first = (await takeOwnership())!;
  expect(first).not.toBeNull();
  expect(await takeOwnership()).toBeNull();

  // A page that only waits doesn't take it from one that lives.
  let last: Ownership | undefined;
  const waiting = nextOwnership(never).then((mine) => {
    last = mine;
  });
  const second = await handOver(first);
  // Enough for about five looks, where three without an owner would do.
  await wait(2500);
  expect(last).toBeUndefined();
  second.onRequest(async () => {});
  new BroadcastChannel('quilldex-pages').postMessage('use here');
  await waiting;
  // Asked for by its user, it comes at once.
  let isClosed = false;
  last!.onRequest(async () => {
    await wait(100);
    isClosed = true;
  });
  await nextOwnership(Promise.resolve());
  expect(isClosed).toBe(true);
});
