/*
 * Sends clicks and keys through the listeners that importing `taps` puts on the window, and counts
 * what reaches the element. The listeners remember the last tap in module variables, so one case
 * can affect the next.
 */
import { Pressable, type View } from 'react-native';
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { wait } from '../kit/testScreen';
import { tellOfChange } from './taps';

const here = { clientX: 100, clientY: 100 };
// After the reason come the milliseconds from the first tap to the change (`null` for none), the
// second tap's place, a further pause, and whether the button takes second taps. With 310 and 0,
// the tap is past the 300 ms of a double tap, but the change is less than 100 ms old, so it is
// dropped. With 110 ms more, it counts.
test.each([
  ['counts', 'when nothing has changed', null, here, 0],
  ['doesn’t count', 'when the first has opened something there', 0, here, 0],
  ['counts', 'when it is in another place', 0, { clientX: 200, clientY: 100 }, 0],
  ['counts', 'when it comes later', 0, here, 310],
  [
    'doesn’t count',
    'when what the first has opened was long in coming, and nobody can have seen it',
    310,
    here,
    0,
  ],
  ['counts', 'when what was long in coming has been seen', 310, here, 110],
  ['counts', 'for what is made for it', 0, here, 0, true],
])('a second tap %s %s', async (answer, _, changesAfter, place, pause, isMeant = false) => {
  const button = document.createElement('button');
  if (isMeant) button.dataset.takesSecondTap = 'true';
  document.body.append(button);
  onTestFinished(() => button.remove());
  let taps = 0;
  button.onclick = () => taps++;
  // `detail` is 1 because 0 would pass for a key press, which the click listener never holds back.
  const tap = (at: typeof here) =>
    button.dispatchEvent(new MouseEvent('click', { ...at, detail: 1, bubbles: true }));
  // The test before has tapped in the same place.
  await wait(310);
  tap(here);
  if (changesAfter !== null) {
    await wait(changesAfter);
    // This must follow the first tap, since that tap clears any change told before it.
    tellOfChange();
  }
  await wait(pause);
  tap(place);
  expect(taps).toBe(answer === 'counts' ? 2 : 1);
});

test.each(['button', 'link'] as const)(
  'a key that is held down doesn’t press a %s that gets the focus from it',
  async (role) => {
    let next: View | null = null;
    let presses = 0;
    const { getByRole } = await render(
      <>
        <Pressable role="button" aria-label="First" onPress={() => next?.focus()} />
        <Pressable
          role={role}
          ref={(view) => {
            next = view;
          }}
          onPress={() => presses++}
        />
      </>,
    );
    (getByRole('button', { name: 'First' }).element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter>5/}');
    expect(presses).toBe(0);
    // The key went up in between, so its first press now belongs to the element that has the
    // focus.
    await userEvent.keyboard('{Enter>5/}');
    // The browser presses its own buttons again and again.
    expect(presses).toBe(role === 'button' ? 5 : 1);
  },
);
