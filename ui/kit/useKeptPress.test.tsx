/*
 * Checks in a real browser when a press made before the form is ready is carried out later, and
 * when it is dropped. Each case draws the form unready, acts on it, then draws it ready and counts
 * the calls of `act`. The button and the field share one `save`, so both ways of sending go
 * through the same kept press.
 */
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { InFrontContext } from '../base/back';
import { DoneButton, HalcyonTextInput, showAlert, useKeptPress } from '.';
import { show, wait } from './testScreen';

interface Props {
  isReady: boolean;
  isInFront?: boolean;
  act(): void;
}
function Form({ isReady, act }: Props) {
  const [save, isSaveDue] = useKeptPress(isReady, act);
  return (
    <View>
      <DoneButton disabled={isSaveDue} onPress={save} />
      <HalcyonTextInput accessibilityLabel="Name" onSubmitEditing={save} />
    </View>
  );
}
/**
 * Cases that say nothing about `isInFront` count as in front; only an explicit false covers the
 * form.
 */
const form = (props: Props) => (
  <InFrontContext value={props.isInFront ?? true}>
    <Form {...props} />
  </InFrontContext>
);
const done = page.getByRole('button', { name: 'Done' });
const name = page.getByLabelText('Name');
/** Beside the word, where a tap goes through a button that is off. */
const atEdge = { position: { x: 3, y: 3 }, force: true };

test.each<[outcome: 'done' | 'dropped', what: string, press: () => unknown, isInFront?: boolean]>([
  ['done', 'by finger', () => done.click()],
  ['done', 'twice', () => done.click().then(() => done.click({ force: true }))],
  [
    'done',
    'again and again',
    async () => {
      for (const pause of [0, 0, 600]) await wait(pause).then(() => done.click(atEdge));
    },
  ],
  ['done', 'by key', () => done.element().focus() ?? userEvent.keyboard('{Enter}')],
  ['done', 'with Enter in a field', () => name.fill('a').then(() => userEvent.keyboard('{Enter}'))],
  [
    'dropped',
    'before a press on its neighbour',
    async () => {
      // Both clicks have the same x on the page, 9 pixels from the button's left edge. One is 3
      // pixels above its bottom, the other 3 below the field's top, so with a gap under 16 they
      // are less than 22 apart. The second must still count as a press on something else, not as a
      // repeated tap.
      const { left, bottom, height } = done.element().getBoundingClientRect();
      const field = name.element().getBoundingClientRect();
      expect(field.top - bottom).toBeLessThan(16);
      await done.click({ position: { x: 9, y: height - 3 } });
      await name.click({ position: { x: left + 9 - field.left, y: 3 } });
    },
  ],
  ['dropped', 'before the person has written on', () => done.click().then(() => name.fill('b'))],
  ['dropped', 'on what something has covered since', () => done.click(), false],
  ['dropped', 'before something has gone wrong', () => done.click().then(() => showAlert('Failed'))],
])('a press that came too early is %s: %s', async (outcome, _, press, isInFront) => {
  const act = vi.fn();
  const { redraw } = await show(form({ isReady: false, act }));
  await press();
  expect(act).not.toHaveBeenCalled();
  await redraw(form({ isReady: true, isInFront, act }));
  // Drawn in front once more, since a press dropped while the form was covered must not come back
  // when it is uncovered. For the other cases this shows that a kept press runs once and not at
  // every redraw.
  await redraw(form({ isReady: true, act }));
  expect(act).toHaveBeenCalledTimes(outcome === 'done' ? 1 : 0);
});
