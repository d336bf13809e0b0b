/*
 * Checks the complete text of the environment report for two kinds of build, with the clock,
 * network, timers and data layer replaced. Comparing the whole string also pins the order of the
 * lines and their line breaks.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { testHost } from '../../base/testHost';
import { setBuildType } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { setHost } from '../../kit';
import { getEnvironmentInfo } from './environmentInfo';

// The Development row expects no build line, because that type has no entry in builds, and no
// address line, because false is passed.
test.each([
  ['AppStore', true, 'Build: Release\n', 'External IP Address: 203.0.113.7\n'],
  ['Development', false, '', ''],
])('describes a %s build', async (buildType, withAddress, build, outside) => {
  const { host } = testHost();
  Object.assign(host.device, { version: '1.2.3' });
  setHost(Object.assign(host, { resolveAddress: (url: string) => url }));
  setBuildType({ buildType });
  // Only Date is faked, so promises and timers still run. Months count from 0, so 11 gives Dec 04.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 4) });
  // Kept before the spy is installed; calling setTimeout inside the mock would call the mock
  // again. With every delay cut to 0, the 5000 ms pause costs no time.
  const later = globalThis.setTimeout;
  const hurrying = vi
    .spyOn(globalThis, 'setTimeout')
    .mockImplementation(((work: () => void) => later(work, 0)) as never);
  // The 404 for ce.txt makes the Editor line disappear, while versions.txt brings its own line
  // break, which the report does not add.
  const fetching = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    if (String(url).endsWith('/versions.txt')) return new Response('7b1\n');
    return String(url).endsWith('Address') ? new Response('203.0.113.7') : new Response('', { status: 404 });
  });
  // Runs even when the expectation fails, so that the spies, the fake clock and the build type
  // don't leak into other tests.
  onTestFinished(() => {
    fetching.mockRestore();
    hurrying.mockRestore();
    vi.useRealTimers();
    setBuildType({ buildType: 'AppStore' });
  });
  const count = (count: number) => () => ({ count });
  testDataLayer({
    me: () => ({ username: 'ann', serviceLevel: 'PREMIUM' }),
    authRemoteHost: () => ({ remoteHost: 'eu.example' }),
    NotesNotInTrash: count(12),
    NotesInTrash: count(3),
    Notebooks: count(2),
  });
  const rule = `${'='.repeat(30)}\n`;
  expect(await getEnvironmentInfo(withAddress)).toBe(
    `\n${rule}${build}Client Version: 1.2.3\nVellora Version: 7b1\n` +
      'Locale: en\tSystem Locale: en  (for Editor: en)  (for Dates: en)\nDate: Fri Dec 04 2026\n' +
      'Username: ann\nTier: PREMIUM\nNote Count: 12\nNotes In Trash: 3\nNotebook Count: 2\nHost: eu.example\n' +
      outside +
      rule,
  );
});
