import { expect, test } from 'vitest';
import { LogLevel, setLogLevel } from '../../../core/logger';
import { runSeed } from './index';

test('any course of changes, refusals, kills and restarts ends in what the service confirms', async () => {
  setLogLevel(LogLevel.OFF);
  for (let seed = 1; seed <= 200; seed++) await expect(runSeed(seed)).resolves.toBeUndefined();
}, 240_000);
