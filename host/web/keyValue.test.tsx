import { expect, test } from 'vitest';
import { keyValueStore } from './keyValue';

test('what the browser hadn’t written down when it was killed is there again, and nothing older comes back', async () => {
  const first = keyValueStore();
  await first.setItem('theme', 'light');
  await first.setItem('order', 'by date');
  const onDisk = { ...localStorage };
  await first.setItem('theme', 'dark');
  await first.setItem('size', 'large');
  await first.removeItem('order');

  localStorage.clear();
  for (const [key, value] of Object.entries(onDisk)) localStorage.setItem(key, value);
  const second = keyValueStore();
  const values = () => Promise.all(['theme', 'size', 'order'].map(second.getItem));
  expect(await values()).toEqual(['dark', 'large', null]);

  // By whoever else writes there.
  localStorage.setItem('theme', 'sepia');
  localStorage.removeItem('size');
  expect(await keyValueStore().getItem('theme')).toBe('sepia');
  expect(await keyValueStore().getItem('size')).toBe(null);
});
