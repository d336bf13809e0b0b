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

test('a text that is back in front takes the focus only once the lock over it has gone, if it is still in front', async () => {
  const { redraw } = await show(<Text isInFront={false} />);
  for (const isStillInFront of [false, true]) {
    const lock = document.createElement('dialog');
    document.body.append(lock);
    lock.showModal();
    await redraw(<Text isInFront />);
    if (!isStillInFront) await redraw(<Text isInFront={false} />);
    const closed = new Promise((resolve) => lock.addEventListener('close', resolve));
    expect(take).not.toHaveBeenCalled();
    lock.close();
    lock.remove();
    await closed;
  }
  expect(take).toHaveBeenCalledOnce();
});
