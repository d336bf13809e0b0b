/*
 * Covers two starts that go wrong: the worker rejects, or the splash stays up for too long. The
 * first test renders the whole `App` on a stubbed host and expects the error's own text in place
 * of the splash. The second renders only the splash and moves a fake clock forward.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { StartProperties } from '../../host/types';
import { testHost } from '../base/testHost';
import { setHost } from '../kit';
import { App } from './App';
import { SplashScreen } from './shell/Splash';

test('a start that failed says so instead of the splash, and is not tried again by a later root', async () => {
  const { host } = testHost();
  let starts = 0;
  let isSplashUp = true;
  Object.assign(host, {
    worker: {
      start: async () => {
        starts++;
        throw new Error('No room for the notes');
      },
    },
    splash: {
      hide() {
        isSplashUp = false;
      },
    },
  });
  setHost(host);
  const properties = { testEnvironment: true, buildType: 'AppStore' } as StartProperties;
  const first = await render(<App {...properties} />);
  await expect.element(first.getByRole('alert')).toHaveTextContent('Oops! Something went wrong.');
  await expect.element(first.getByText('No room for the notes')).toBeVisible();
  expect(isSplashUp).toBe(false);
  await first.unmount();
  // A new root in the same page must show the failure that is already known, so `starts` stays at
  // 1.
  const second = await render(<App {...properties} />);
  await expect.element(second.getByText('No room for the notes')).toBeVisible();
  expect(starts).toBe(1);
});

test('a start that hangs says so after half a minute and offers another try', async () => {
  const { host } = testHost();
  const asked = vi.fn();
  Object.assign(host, { splash: { hide() {} }, restart: asked });
  setHost(host);
  // Only these two are faked; `Date` and the other clocks go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    const { container, getByText } = await render(<SplashScreen />);
    // After 29 s there must be nothing to read yet; the 2 s below make it 31 and pass the half
    // minute.
    vi.advanceTimersByTime(29_000);
    expect(container.textContent).toBe('');
    vi.advanceTimersByTime(2000);
    vi.useRealTimers();
    await getByText('Try again').click();
    expect(asked).toHaveBeenCalledOnce();
  } finally {
    // Runs even if a line above throws, so that no later test inherits the fake timers.
    vi.useRealTimers();
  }
});
