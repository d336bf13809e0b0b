/*
 * Checks that the conflict banner follows the list of versions while the note stays open.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { testDataLayer } from '../../../data/testDataLayer';
import { show } from '../../../kit/testScreen';
import { NoteConflictBanner } from './banners';

test('another version is told of while the note is open, until somebody closes the banner', async () => {
  const versions: string[] = [];
  const { push, asked } = testDataLayer({
    Note: () => ({ conflictBackups: { list: versions.map((id) => ({ id, inTrash: false })) } }),
    noteUnlinkConflictBackup: () => ({ success: true }),
  });
  await show(<NoteConflictBanner noteID="n" />);
  const way = page.getByRole('button', { name: 'View other version' });
  expect(way.query()).toBeNull();
  versions.push('a', 'b');
  await push();
  await expect.element(way).toBeVisible();
  await page.getByRole('button', { name: 'Close message' }).click();
  // Closing unlinks 'a' alone, which this imitates. 'b' remains in the list but was closed along
  // with it, so the banner must stay away.
  versions.shift();
  await push();
  await expect.poll(() => asked).toContain('noteUnlinkConflictBackup');
  expect(way.query()).toBeNull();
  // This version wasn't there at the time of closing, so it is told of again.
  versions.push('c');
  await push();
  await expect.element(way).toBeVisible();
});
