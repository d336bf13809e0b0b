/*
 * Starts the browser host several times in one page to see what outlives a restart, and checks
 * which addresses it opens in another window. `localStorage` is emptied before each start, so the
 * id and the crash have to come back from somewhere else. For addresses, `window.open` is
 * replaced, so no real window appears.
 */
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
  // Without this, two empty ids would pass the comparison below.
  expect(first.device.uniqueId).not.toBe('');
  first.crash.keep(new Error('A row without a note'));
  const second = await start();
  expect(second.device.uniqueId).toBe(first.device.uniqueId);
  expect(await second.crash.take()).toMatchObject({ message: 'A row without a note' });
  // The second start has already taken the crash, so a third finds none.
  expect(await (await start()).crash.take()).toBe(null);
});

test('another program gets its address, and leaves no empty page behind', async () => {
  // Still at `about:blank`, as a window stays when its address goes to another program.
  const page = { location: { href: 'about:blank' }, close: vi.fn() } as unknown as Window;
  const open = vi.spyOn(window, 'open').mockReturnValue(page);
  // While the browser's question is open, the document has no focus. The window may be closed only
  // after the focus has returned.
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  // Has to come before `openURL`, so that the timers it sets are the fake ones.
  vi.useFakeTimers();
  onTestFinished(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });
  const { openURL } = browserStartHost();
  await openURL('zotero://select/items/1');
  expect(open.mock.calls).toEqual([['zotero://select/items/1', '_blank']]);
  // The browser asks whether it may.
  vi.advanceTimersByTime(60_000);
  expect(page.close).not.toHaveBeenCalled();
  hasFocus.mockReturnValue(true);
  vi.advanceTimersByTime(60_000);
  expect(page.close).toHaveBeenCalledOnce();
});

// Refused are scripts, also with a tab inside the scheme, which URL parsers drop, then the app's
// own scheme and the app's own origin.
test.each([
  'javascript:alert(1)',
  'java\tscript:alert(1)',
  'quilldex://create-note/audio',
  `${location.origin}/`,
])('the address %j isn’t opened', async (address) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  onTestFinished(() => open.mockRestore());
  await expect(browserStartHost().openURL(address)).rejects.toThrow('not opened');
  // A rejection alone would not show this, since the window could have opened before it.
  expect(open).not.toHaveBeenCalled();
});
