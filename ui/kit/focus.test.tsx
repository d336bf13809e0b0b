import { useRef } from 'react';
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { useGoesOn } from '.';
import { show } from './testScreen';

const take = vi.fn();
function Text({ isInFront }: { isInFront: boolean }) {
  const view = useRef<View>(null);
  useGoesOn(view, isInFront, take);
  return <View ref={view} style={{ height: 10 }} />;
}

test('a text that is back in front takes the focus only once the lock over it has gone', async () => {
  const { redraw } = await show(<Text isInFront={false} />);
  const lock = document.createElement('dialog');
  document.body.append(lock);
  lock.showModal();
  await redraw(<Text isInFront />);
  expect(take).not.toHaveBeenCalled();
  lock.close();
  lock.remove();
  await expect.poll(() => take.mock.calls.length).toBe(1);
});
