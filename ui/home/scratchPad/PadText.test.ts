/*
 * Checks how PadText bases one save on another, holds back text from elsewhere and tries again,
 * using a store in memory whose answers can be delayed or refused. `openPad` returns a pad that
 * has already received its starting text, so the first change names the hash of 'Old'. The timers
 * are fake: delays pass when a test advances them.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { md5 } from '../../../core/md5';
import { PadText } from './PadText';

beforeEach(() => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
});

function openPad(content = 'Old') {
  const stored = { content, hash: md5(content) };
  const saves: [text: string, previous: string][] = [];
  const shown: string[] = [];
  const store = {
    isRefusing: false,
    /** For how long the store is busy with each text. */
    delay: 0,
    stored,
    saves,
    shown,
    save: async (text: string, previous: string) => {
      // Noted before the delay and the refusal, so `saves` lists attempts, including those that
      // fail.
      saves.push([text, previous]);
      if (store.delay) await new Promise((done) => setTimeout(done, store.delay));
      if (store.isRefusing) return false;
      Object.assign(stored, { content: text, hash: md5(text) });
      return true;
    },
    read: async () => ({ ...stored }),
    onChange: (text: string) => void shown.push(text),
    onFailure: vi.fn(),
  };
  const pad = new PadText(store);
  // This also calls `onChange`, which is why `shown` begins with 'Old'.
  pad.receive(stored);
  return { pad, store };
}

test('each change is handed over at once, and names the text that it was written on', async () => {
  const { pad, store } = openPad();
  store.delay = 1000;
  pad.write('Old, n');
  pad.write('Old, ne');
  expect(store.saves).toEqual([
    ['Old, n', md5('Old')],
    ['Old, ne', md5('Old, n')],
  ]);
  await vi.advanceTimersByTimeAsync(1000);
  // No retry is pending, so this returns the promise of the last save and sends nothing more.
  expect(await pad.save()).toBe(true);
  expect(store.saves).toHaveLength(2);
});

test('words from elsewhere wait until one’s own are saved, which still name what they were written on', async () => {
  const { pad, store } = openPad();
  store.delay = 100;
  pad.write('Mine');
  pad.receive({ content: 'Theirs', hash: md5('Theirs') });
  expect(pad.text).toBe('Mine');
  await vi.advanceTimersByTimeAsync(100);
  expect(store.saves).toEqual([['Mine', md5('Old')]]);
  pad.receive({ content: 'Theirs again', hash: md5('Theirs again') });
  expect(store.shown).toEqual(['Old', 'Mine', 'Theirs again']);
});

test('what couldn’t be saved stays, and is tried again', async () => {
  const { pad, store } = openPad();
  store.isRefusing = true;
  pad.write('Importan');
  pad.write('Important');
  // Both saves are refused, but it is the failure of the last one that sets the base back to the
  // hash of 'Old' and starts the retry timer.
  expect(await pad.save()).toBe(false);
  pad.receive({ content: 'Theirs', hash: md5('Theirs') });
  expect(pad.text).toBe('Important');
  store.isRefusing = false;
  await vi.advanceTimersByTimeAsync(5000);
  expect(store.stored.content).toBe('Important');
  expect(store.saves.at(-1)).toEqual(['Important', md5('Old')]);
});
