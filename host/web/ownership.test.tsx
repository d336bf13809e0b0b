import { expect, test } from 'vitest';
import { nextOwnership, type Ownership, takeOwnership } from './ownership';

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));
/** As a page that is gone holds it: it doesn't answer any more. */
const heldFor = (ms: number) =>
  new Promise<void>((held) => {
    void navigator.locks.request('quilldex-store', () => {
      held();
      return wait(ms);
    });
  });
const never = new Promise<void>(() => {});
/** Another page takes the store over. */
const handOver = async (from: Ownership) => {
  from.onRequest(async () => {});
  return (await takeOwnership(true))!;
};

test('a page gets the store that one before it is still closing, or as soon as it has gone', async () => {
  await heldFor(400);
  const first = (await takeOwnership())!;
  expect(first).not.toBeNull();
  expect(await takeOwnership()).toBeNull();

  // A page that only waits doesn't take it from one that lives.
  let last: Ownership | undefined;
  const waiting = nextOwnership(never).then((mine) => {
    last = mine;
  });
  const second = await handOver(first);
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
