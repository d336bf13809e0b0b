/*
 * Checks on fake timers when `debounce` acts: for a burst of three calls under each choice of
 * options, and for a call that is cancelled while it waits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { debounce } from './timing';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  ['the first call of a burst', { leading: true, trailing: false }, [[0, 'a']]],
  ['the last call, once the burst is over', {}, [[400, 'c']]],
  [
    'at once, and once more after the burst',
    { leading: true },
    [
      [0, 'a'],
      [400, 'c'],
    ],
  ],
])('acts on %s', (_, options, expected) => {
  const calls: [number, string][] = [];
  // The fake clock drives `Date` too, so the times are exact. The calls come at 0, 100 and 200 ms,
  // and each restarts the 200 ms wait, which is why the trailing call lands at 400.
  const start = Date.now();
  const call = debounce((text: string) => calls.push([Date.now() - start, text]), 200, options);
  call('a');
  vi.advanceTimersByTime(100);
  call('b');
  vi.advanceTimersByTime(100);
  call('c');
  vi.advanceTimersByTime(1000);
  expect(calls).toEqual(expected);
});

test('drops what waits when cancelled', () => {
  const callback = vi.fn();
  const call = debounce(callback, 200);
  call();
  call.cancel();
  vi.advanceTimersByTime(1000);
  expect(callback).not.toHaveBeenCalled();
});
