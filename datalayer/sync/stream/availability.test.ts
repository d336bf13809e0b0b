/*
 * Runs the availability check against a canned HTTP answer and verifies which answers count as an
 * outage and that a renewed request notices a recovery.
 */
import { expect, test } from 'vitest';
import { createTraceContext } from '../../../core/trace';
import { ServiceAvailability } from './availability';

const trc = createTraceContext('test');
function watcher(answer: { status: number; result: string }) {
  const saved: boolean[] = [];
  const one = new ServiceAvailability({
    httpProvider: { request: async () => ({ statusText: '', ...answer }) } as never,
    host: 'https://host',
    url: null,
    onChange: async () => {},
    getLastAvailability: async () => null,
    saveLastAvailability: async (_trc, isUp) => void saved.push(isUp),
  });
  const look = async () => {
    one.startPolling(trc);
    // `startPolling` returns no promise, so a short pause lets the check finish. The next timed
    // one is a minute away and can't interfere.
    await new Promise((done) => setTimeout(done, 5));
    return one.isServiceAvailable();
  };
  return { one, look, saved };
}

// The last three answers settle nothing, so their true is the assumption that the watcher starts
// with.
test.each([
  ['its own word', 200, '{"available":false}', false],
  ['a failure', 503, '', false],
  ['the page of a network that asks to sign in', 200, '<html>Welcome</html>', true],
  ['the same with its own status', 511, '<html>Welcome</html>', true],
  ['an answer that is cut short', 200, '{"avail', true],
])('the stream is given up for the service’s own troubles only: %s', async (_name, status, result, isUp) => {
  const { one, look } = watcher({ status, result });
  expect(await look()).toBe(isUp);
  one.destructor();
});

test('whoever asks again hears at once that the service is back', async () => {
  const answer = { status: 503, result: '' };
  const { one, look, saved } = watcher(answer);
  await look();
  // The fake request copies `answer` at each call, so changing the object changes the next
  // response.
  Object.assign(answer, { status: 200, result: '{"available":true}' });
  expect(await look()).toBe(true);
  expect(saved).toEqual([false, true]);
  one.destructor();
});
