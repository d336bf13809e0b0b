import { expect, onTestFinished, test } from 'vitest';
import { wait } from '../kit/testScreen';
import { tellOfChange } from './taps';

const here = { clientX: 100, clientY: 100 };
test.each([
  ['counts', 'when nothing has changed', false, here, 0],
  ['doesn’t count', 'when the first has opened something there', true, here, 0],
  ['counts', 'when it is in another place', true, { clientX: 200, clientY: 100 }, 0],
  ['counts', 'when it comes later', true, here, 310],
  ['counts', 'for what is made for it', true, here, 0, true],
])('a second tap %s %s', async (answer, _, hasChanged, place, pause, isMeant = false) => {
  const button = document.createElement('button');
  if (isMeant) button.dataset.takesSecondTap = 'true';
  document.body.append(button);
  onTestFinished(() => button.remove());
  let taps = 0;
  button.onclick = () => taps++;
  const tap = (at: typeof here) =>
    button.dispatchEvent(new MouseEvent('click', { ...at, detail: 1, bubbles: true }));
  // The test before has tapped in the same place.
  await wait(310);
  tap(here);
  if (hasChanged) tellOfChange();
  await wait(pause);
  tap(place);
  expect(taps).toBe(answer === 'counts' ? 2 : 1);
});
