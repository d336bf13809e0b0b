import { expect, test } from 'vitest';
import { LogLevel, setLogLevel } from '../../../core/logger';
import { runSeed } from './index';

test('any course of changes, refusals, kills and restarts ends in what the service confirms', async () => {
  setLogLevel(LogLevel.OFF);
  // The first once let an old title flash up while changes were confirmed in quick succession. With the second a tag went on
  // counting a note that had gone to the trash. With the third a restored note left its list for a moment, and with the
  // fourth a notebook that was about to go could be deleted in that moment.
  for (const seed of [20272, 50317, 70039, 442, ...Array.from({ length: 200 }, (_, i) => i + 1)])
    await expect(runSeed(seed)).resolves.toBeUndefined();
}, 240_000);
