/*
 * Checks that a part of the screen whose code can't be fetched draws nothing and leaves its
 * neighbour standing, then appears once the network is there. Each row brings its own way to ask
 * again; the rest is the same for all.
 */
import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { setHost } from './host';
import { lateComponent } from './lateComponent';
import { testHost } from './testHost';

type Device = ReturnType<typeof testHost>;
test.each<[string, (draw: (isAsked: boolean) => Promise<void>, device: Device) => unknown]>([
  [
    'the next time',
    async (draw) => {
      // Takes the failed prompt off the screen, so that the next draw mounts a new one, which asks
      // for the code again.
      await draw(false);
      await draw(true);
    },
  ],
  ['with the next touch', () => document.body.dispatchEvent(new PointerEvent('pointerdown'))],
  ['when the network is back', (_, device) => device.setReachable(true)],
])('what can’t be fetched leaves the rest as it is, and is asked for again %s', async (_, ask) => {
  const device = testHost();
  setHost(device.host);
  let isReachable = false;
  const Prompt = lateComponent<{ question: string }>('Prompt', async () => {
    if (!isReachable) throw new Error('No network');
    return ({ question }) => question;
  });
  const frame = (isAsked: boolean) => (
    <>
      <Text>A note</Text>
      {isAsked && <Prompt question="Do you like it?" />}
    </>
  );
  const { container, rerender } = await render(frame(true));
  // This holds while the code is still being fetched, too, so it doesn't prove that the failure
  // has arrived.
  await expect.poll(() => container.textContent).toBe('A note');
  isReachable = true;
  const draw = async (isAsked: boolean) => void (await rerender(frame(isAsked)));
  // The first may come before the failure.
  const textAfter = async () => {
    await ask(draw, device);
    return container.textContent;
  };
  await expect.poll(textAfter).toBe('A noteDo you like it?');
});
