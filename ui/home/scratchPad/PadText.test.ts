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
    stored,
    saves,
    shown,
    save: async (text: string, previous: string) => {
      if (store.isRefusing) return false;
      saves.push([text, previous]);
      Object.assign(stored, { content: text, hash: md5(text) });
      return true;
    },
    read: async () => ({ ...stored }),
    onChange: (text: string) => void shown.push(text),
    onFailure: vi.fn(),
  };
  const pad = new PadText(store);
  pad.receive(stored);
  return { pad, store };
}

test('each save names the text that it was written on, and one’s own save is no other’s', async () => {
  const { pad, store } = openPad();
  pad.write('Old, n');
  await vi.advanceTimersByTimeAsync(200);
  pad.write('Old, new');
  await vi.advanceTimersByTimeAsync(200);
  pad.write('Old, newer');
  await pad.save();
  expect(store.saves).toEqual([
    ['Old, new', md5('Old')],
    ['Old, newer', md5('Old, new')],
  ]);
});

test('words from elsewhere wait until one’s own are saved, which still name what they were written on', async () => {
  const { pad, store } = openPad();
  pad.write('Mine');
  pad.receive({ content: 'Theirs', hash: md5('Theirs') });
  expect(pad.text).toBe('Mine');
  await pad.save();
  expect(store.saves).toEqual([['Mine', md5('Old')]]);
  pad.receive({ content: 'Theirs again', hash: md5('Theirs again') });
  expect(store.shown).toEqual(['Old', 'Mine', 'Theirs again']);
});

test('what couldn’t be saved stays, and is tried again', async () => {
  const { pad, store } = openPad();
  store.isRefusing = true;
  pad.write('Important');
  expect(await pad.save()).toBe(false);
  pad.receive({ content: 'Theirs', hash: md5('Theirs') });
  expect(pad.text).toBe('Important');
  store.isRefusing = false;
  await vi.advanceTimersByTimeAsync(5000);
  expect(store.stored.content).toBe('Important');
});
