import { expect, test } from 'vitest';
import { browserStartHost } from '.';

test('a device killed in its first minute keeps its id, and its crash is taken once', async () => {
  const start = async () => {
    // The browser hadn't written it down yet.
    localStorage.clear();
    const host = browserStartHost();
    await host.startProperties();
    return host;
  };
  const first = await start();
  expect(first.device.uniqueId).not.toBe('');
  first.crash.keep(new Error('A row without a note'));
  const second = await start();
  expect(second.device.uniqueId).toBe(first.device.uniqueId);
  expect(await second.crash.take()).toMatchObject({ message: 'A row without a note' });
  expect(await (await start()).crash.take()).toBe(null);
});
