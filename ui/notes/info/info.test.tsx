/*
 * Checks the size format, the details screen and the location screen in a real browser page. The
 * tests of the details go through open, which serves one made-up note, shows the screen and
 * returns the fake device. Its exchange then tells which files are cached and what was mailed. The
 * last test shows the location screen directly and records what it reports.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { memoryFiles } from '../../../host/fake/files';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { Framed } from '../testFramed';
import { decimalSize } from './decimalSize';
import { LocationScreen } from './LocationScreen';
import { NoteInfoScreen } from './NoteInfoScreen';

// 999,999 is the edge case: three digits round it to 1,000,000, then 999.999 to 1,000, so it moves
// on twice and ends as 1 MB, not 1000 kB.
test.each([
  [999, '999 B'],
  [1234, '1.23 kB'],
  [999_999, '1 MB'],
  [1_500_000, '1.5 MB'],
])('%i bytes are %s', (bytes, expected) => {
  expect(decimalSize(bytes)).toBe(expected);
});

async function open({ inTrash = false, isTextHere = true, isVoiceNote = false } = {}) {
  // Each test opens the same id with other data, so what an earlier test left in the cache has to
  // go first.
  destroyWatcherCache();
  const text = '<qd-note><div>two words</div></qd-note>';
  // The text's 1,000 bytes and two files of 117 make the 1.23 kB that the first test expects.
  const note = {
    label: isVoiceNote ? 'Untitled' : 'Plan',
    isUntitled: isVoiceNote,
    snippet: '',
    created: 1,
    updated: 1,
    inTrash,
    CommandPolicy: { canEditContent: true },
    creator: { label: 'Sam' },
    Attributes: {},
    content: { size: 1000, content: isTextHere ? text : null },
    tags: [],
    attachments: ['a', 'b'].map((url) => ({
      mime: isVoiceNote ? 'audio/mp4' : 'text/plain',
      applicationDataKeys: [],
      recognition: { content: null },
      data: { url, size: 117 },
    })),
  };
  testDataLayer({ Note: () => note });
  const { device } = await show(<Framed Content={NoteInfoScreen} />, { params: { noteID: 'n' } });
  // Put in place after the screen is shown but before a test can press the export button.
  Object.assign(device.host, { files: memoryFiles() });
  return device;
}

test('a note is exported once all its files are here', async () => {
  const { exchange } = await open();
  // No countInfo is passed, so the screen counts the text itself: 'two words' has 3 + 1 + 5 = 9
  // characters.
  await expect.element(page.getByText('1.23 kB • 2 words • 9 characters')).toBeVisible();
  // With only 'a' cached, the first press finds 'b' missing and offers the download instead of an
  // email.
  exchange.cached.add('a');
  await page.getByText('Export note').click();
  await page.getByRole('button', { name: 'Download' }).click();
  await expect.poll(() => [...exchange.cached]).toEqual(['a', 'b']);
  // The download alone sends nothing; it takes the second press below.
  expect(exchange.mailed).toEqual([]);
  await page.getByText('Export note').click();
  await expect.poll(() => exchange.mailed).toHaveLength(1);
});

test('a note whose text isn’t here yet is not exported, and the user is told', async () => {
  const { exchange } = await open({ isTextHere: false });
  // Both files are cached, so the missing text is all that can stop the export.
  for (const url of ['a', 'b']) exchange.cached.add(url);
  await page.getByText('Export note').click();
  await expect.element(page.getByText(/text isn’t on this device yet/)).toBeVisible();
  expect(exchange.mailed).toEqual([]);
  await page.getByRole('button', { name: 'OK' }).click();
});

// Attributes is empty in the made-up note, so the row falls back to the creator's label.
test('a note without an author’s name was created by whoever the service names', async () => {
  await open();
  await expect.element(page.getByText('Sam')).toBeVisible();
});

test('a note without words is called as in the lists', async () => {
  await open({ isVoiceNote: true });
  await expect.element(page.getByRole('heading', { name: 'Audio' })).toBeVisible();
});

// The policy still allows editing here, so the trash alone has to disable the button.
test('a note in the trash can’t be exported or get a place', async () => {
  await open({ inTrash: true });
  await expect.element(page.getByText('No location set')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Export note' })).toBeDisabled();
});

test('the pin of a note can be taken off it, and set again', async () => {
  const places: unknown[] = [];
  const setLocation = (place: unknown) => void places.push(place);
  const params = { latitude: 50, longitude: 10, setLocation };
  await show(<Framed Content={LocationScreen} />, { params });
  await page.getByRole('button', { name: 'Remove pin' }).click();
  await expect.element(page.getByText('Tap the map to set a location')).toBeVisible();
  await page.getByRole('group', { name: 'Map' }).click({ position: { x: 195, y: 300 } });
  await expect.element(page.getByRole('button', { name: 'Remove pin' })).toBeVisible();
  // Removing reports null. The tapped place is checked only for being numbers, as its degrees
  // depend on how the map is laid out.
  expect(places).toEqual([null, { latitude: expect.any(Number), longitude: expect.any(Number) }]);
});
