/*
 * Replays sequences of sign-in state and download progress through both reporting hooks and
 * compares the recorded events, then checks how call-backs run at a sign-out. Telemetry goes into
 * a list of action names instead of its usual destination. The reporting cases share one storage
 * and build on each other, so their order matters.
 */
import { useContext } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { applyTelemetryDestination } from '../../core/telemetry';
import { AppConfigContext } from '../app/shell/AppConfig';
import { testHost } from '../base/testHost';
import { AuthStateEnum } from '../data';
import { destroyWatcherCache } from '../data/client';
import { testDataLayer } from '../data/testDataLayer';
import { setHost } from '../kit';
import { useAppLaunchEventReporter, useInitialDownSyncEventReporter } from './launchReports';
import { notifyLoggedOut, useLogoutEffect } from './logoutCallbacks';

const { NoAuth, Authorized } = AuthStateEnum;
type Moment = [authState: AuthStateEnum | undefined, progress: number];

function Reporter({ at: [authState, progress] }: { at: Moment }) {
  useAppLaunchEventReporter(authState, progress);
  useInitialDownSyncEventReporter(authState, progress);
  return null;
}
/**
 * The start time is taken anew at each render, so the launch effect can run again although state
 * and progress are the same. An event must still be recorded only once.
 */
const App = ({ at }: { at: Moment }) => (
  <AppConfigContext.Provider value={{ ...useContext(AppConfigContext), appStartTime: Date.now() }}>
    <Reporter at={at} />
  </AppConfigContext.Provider>
);

/**
 * Stands outside the tests so that it outlives each case. The second case expects no event because
 * the first has already stored its mark for the user `me`; run by itself, it would report a
 * download.
 */
const stored = new Map<string, string>();
// Each row gives the moments to replay and the actions expected. In the last one the state is at
// first unknown, which doesn't count as signed out, so the run is reported as a launch and not as
// a first download.
test.each<[string, Moment[], string[]]>([
  [
    'a first download after a sign-in',
    [
      [NoAuth, 0],
      [Authorized, 0],
      [Authorized, 40],
      [Authorized, 100],
      [Authorized, 100],
    ],
    ['initial-down-sync'],
  ],
  [
    'the same person signing in again',
    [
      [NoAuth, 0],
      [Authorized, 40],
      [Authorized, 100],
    ],
    [],
  ],
  [
    'a run that begins signed in',
    [
      [undefined, 0],
      [Authorized, 40],
      [Authorized, 100],
    ],
    ['launch-app'],
  ],
])('%s reports what it should', async (_, moments, expected) => {
  const { host } = testHost();
  const keyValue = {
    getItem: async (key: string) => stored.get(key) ?? null,
    setItem: async (key: string, value: string) => void stored.set(key, value),
  };
  setHost(Object.assign(host, { keyValue }));
  destroyWatcherCache();
  const { asked } = testDataLayer({ me: () => ({ id: 'me', email: 'ann@example.com' }) });
  const events: string[] = [];
  // Whatever `applyTelemetryDestination` returns is run when the test ends, so the list receives
  // events only during its own case.
  onTestFinished(applyTelemetryDestination({ recordEvent: ({ action }) => events.push(action) }));
  const screen = await render(<App at={moments[0]!} />);
  // The download report needs the user's id, so the replay waits until the data layer has been
  // asked for it.
  await expect.poll(() => asked).toContain('me');
  for (const at of moments) {
    await screen.rerender(<App at={at} />);
    // Gives the effects and the asynchronous storage calls time to finish before the next moment.
    await new Promise((done) => setTimeout(done, 20));
  }
  expect(events).toEqual(expected);
});

function Listener({ hear, at }: { hear(at: number): void; at: number }) {
  useLogoutEffect(() => hear(at), [at]);
  return null;
}
test('a sign-out runs the latest of each call-back once, whatever happens to the others', async () => {
  const done: string[] = [];
  // Notes its call before it throws, so the list proves that it ran and that the failure didn't
  // stop the other one.
  const fail = (at: number) => {
    done.push(`broken ${at}`);
    throw new Error('This one fails');
  };
  const listeners = (at: number) => (
    <>
      <Listener hear={fail} at={at} />
      <Listener hear={() => done.push(`kept ${at}`)} at={at} />
    </>
  );
  const screen = await render(listeners(1));
  await screen.rerender(listeners(2));
  // The call-backs have to outlast their components: both are expected although nothing is mounted
  // any more. The second notification must find none left.
  await screen.unmount();
  await notifyLoggedOut();
  await notifyLoggedOut();
  expect(done).toEqual(['broken 2', 'kept 2']);
});
