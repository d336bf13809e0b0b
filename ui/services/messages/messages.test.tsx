/*
 * Runs the provider over a layer that records its calls, and checks what was asked of it and in
 * which order. The helper open sets up an account with a token, mounts the provider, and returns
 * ways to deliver an event, dismiss a message or change the account. Inside puts the context into
 * the variable messages, through which a test plays the part of the lock.
 */
import { type ContextType, useContext } from 'react';
import { Text } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { Emitter } from '../../../host/events';
import type { RemoteNotificationEvents } from '../../../host/types';
import { PasscodeSettingState } from '../../account/lock/PasscodeContext';
import { AuthStateEnum } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { host } from '../../kit';
import { show } from '../../kit/testScreen';
import { RemoteNotificationsContext, RemoteNotificationsProvider } from './RemoteNotificationsProvider';

afterEach(() => vi.useRealTimers());

let messages: ContextType<typeof RemoteNotificationsContext>;
function Inside() {
  messages = useContext(RemoteNotificationsContext);
  return <Text>Inside</Text>;
}

/** Browsers have no such layer, and nor has the tests' device. */
function Phone({ layer }: { layer: object }) {
  // Has to come before the provider renders, as that is when it looks for the layer.
  Object.assign(host(), { remoteNotifications: layer });
  return (
    <RemoteNotificationsProvider>
      <Inside />
    </RemoteNotificationsProvider>
  );
}

/** The app over a layer of messages that tells what was asked of it. */
async function open() {
  let email = 'ann@example.com';
  let token = 'first';
  const { push } = testDataLayer({
    clientAuthState: () => ({ authState: AuthStateEnum.Authorized }),
    me: () => ({ id: '1', email }),
    // It runs out after a second, but a refresh is considered only every five minutes, so none
    // gets into the recorded calls.
    KsvcAuthzToken: () => ({ token, expiresAt: Date.now() + 1000 }),
  });
  const events = new Emitter();
  const calls: string[] = [];
  // Each message shown replaces this with its own callback, so dismiss closes the latest one.
  let close = (_error: Error | null, _url?: string) => {};
  const remoteNotifications = {
    setupIterablePushForEmail: (address: string, given: string) => void calls.push(`${address} ${given}`),
    disablePushForPreviousUser: () => void calls.push('off'),
    showNextAvailableInAppMessage(callback: typeof close) {
      calls.push('message');
      close = callback;
    },
    notifyIsReadyForDeepLinking: () => void calls.push('ready'),
    on: <E extends keyof RemoteNotificationEvents>(
      name: E,
      listener: (payload: RemoteNotificationEvents[E]) => void,
    ) => events.on(name, listener as (payload: unknown) => void),
  };
  await show(<Phone layer={remoteNotifications} />);
  return {
    calls,
    arrive: () => events.emit('DidSyncNewInAppMessagesEvent'),
    dismiss: () => close(null),
    signIn: (address: string, given: string) => {
      // The answers above read these variables when asked, so they have to change before push.
      [email, token] = [address, given];
      return push();
    },
  };
}

test('the device is registered for whoever is signed in, and for nobody before', async () => {
  const { calls, signIn } = await open();
  await expect.poll(() => calls).toEqual(['off', 'ann@example.com first']);
  await signIn('ben@example.com', 'second');
  // The list keeps growing, so each step looks past the calls before it: two for ann, then two for
  // ben.
  await expect.poll(() => calls.slice(2)).toEqual(['off', 'ben@example.com second']);
  await signIn('', '');
  await expect.poll(() => calls.slice(4)).toEqual(['off']);
});

test('messages come at calm moments only', async () => {
  const { calls, arrive, dismiss } = await open();
  const shown = () => calls.filter((call) => call === 'message').length;
  // 300 ms outlasts the debounces of 100 ms, so a message that was on its way would have come by
  // then.
  const quiet = () => new Promise((done) => setTimeout(done, 300));
  arrive();
  await quiet();
  // Until the lock reports otherwise, its screen counts as showing.
  expect(shown()).toBe(0);
  messages.setIsPasscodeScreenShowing(false);
  await expect.poll(shown).toBe(1);
  dismiss();
  arrive();
  await quiet();
  // The dismissal has just begun the pause of 60 seconds.
  expect(shown()).toBe(1);
  // Only the date jumps, to 61 seconds later and so past that pause; the timeouts go on in real
  // time. What holds the next message back is then the PinCode alone.
  vi.setSystemTime(Date.now() + 61_000);
  messages.setPasscodeSettingState(PasscodeSettingState.PinCode);
  await quiet();
  arrive();
  await quiet();
  expect(shown()).toBe(1);
  messages.setPasscodeSettingState(PasscodeSettingState.Disabled);
  await quiet();
  arrive();
  await expect.poll(shown).toBe(2);
});
