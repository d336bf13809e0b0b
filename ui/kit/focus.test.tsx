import { useRef } from 'react';
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { lock, useGoesOn } from '.';
import { show } from './testScreen';

const take = vi.fn();
function Text({ isInFront }: { isInFront: boolean }) {
  const view = useRef<View>(null);
  useGoesOn(view, isInFront, take);
  return <View ref={view} style={{ height: 10 }} />;
}

test('a text that is back in front takes the focus only once the lock over it has gone', async () => {
  const { redraw } = await show(<Text isInFront={false} />);
  const dialog = document.createElement('dialog');
  document.body.append(dialog);
  dialog.showModal();
  await redraw(<Text isInFront />);
  expect(take).not.toHaveBeenCalled();
  dialog.close();
  dialog.remove();
  await expect.poll(() => take.mock.calls.length).toBe(1);
});

test('a text that was in front when the app was locked has the focus again afterwards', async () => {
  take.mockClear();
  await show(<Text isInFront />);
  lock.set(true);
  await expect.poll(() => take.mock.calls.length).toBe(0);
  lock.set(false);
  await expect.poll(() => take.mock.calls.length).toBe(1);
});
