import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { lateComponent } from './lateComponent';

test('what can’t be fetched leaves the rest as it is, and is asked for again the next time', async () => {
  let isReachable = false;
  const Prompt = lateComponent<{ question: string }>('Prompt', async () => {
    if (!isReachable) throw new Error('No network');
    return ({ question }) => question;
  });
  const draw = (isAsked: boolean) => (
    <>
      <Text>A note</Text>
      {isAsked && <Prompt question="Do you like it?" />}
    </>
  );
  const { container, rerender } = await render(draw(true));
  await expect.poll(() => container.textContent).toBe('A note');
  await rerender(draw(false));
  isReachable = true;
  await rerender(draw(true));
  await expect.poll(() => container.textContent).toBe('A noteDo you like it?');
});
