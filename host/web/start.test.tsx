import { expect, onTestFinished, test, vi } from 'vitest';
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

test('a web page opens beside the app, another program without an empty page, and nothing that runs here', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  onTestFinished(() => open.mockRestore());
  const { openURL } = browserStartHost();
  for (const address of ['https://ferries.example/', 'zotero://select/items/1']) await openURL(address);
  for (const address of [
    'javascript:alert(1)',
    'java\tscript:alert(1)',
    'quilldex://create-note/audio',
    location.href,
  ])
    await expect(openURL(address)).rejects.toThrow('not opened');
  expect(open.mock.calls.map(([address, target]) => [address, target])).toEqual([
    ['https://ferries.example/', '_blank'],
    ['zotero://select/items/1', '_self'],
  ]);
});
