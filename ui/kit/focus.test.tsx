/*
 * Checks when `useGoesOn` calls `take` for a text that is in front again, behind a modal dialog or
 * the app's lock. Both tests share the mock `take`, so the second clears it first.
 */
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

test('a text that is back in front takes the focus only once the lock over it has gone, if it is still in front', async () => {
  const { redraw } = await show(<Text isInFront={false} />);
  // In the first pass the text leaves the front before the dialog closes, so its wait must be
  // dropped. The second pass makes the only call.
  for (const isStillInFront of [false, true]) {
    const dialog = document.createElement('dialog');
    document.body.append(dialog);
    dialog.showModal();
    await redraw(<Text isInFront />);
    if (!isStillInFront) await redraw(<Text isInFront={false} />);
    const closed = new Promise((resolve) => dialog.addEventListener('close', resolve));
    expect(take).not.toHaveBeenCalled();
    dialog.close();
    dialog.remove();
    await closed;
  }
  await vi.waitFor(() => expect(take).toHaveBeenCalledOnce());
});

test('a text that was in front when the app was locked has the focus again afterwards', async () => {
  take.mockClear();
  const { redraw } = await show(<Text isInFront />);
  // Being in front at the start isn't a return, so only unlocking calls `take`.
  for (const isLocked of [true, false]) {
    expect(take).not.toHaveBeenCalled();
    lock.set(isLocked);
    await redraw(<Text isInFront />);
  }
  await vi.waitFor(() => expect(take).toHaveBeenCalledOnce());
});
