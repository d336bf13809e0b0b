import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { InFrontContext } from '../base/back';
import { DoneButton, HalcyonTextInput, showAlert, useKeptPress } from '.';
import { show } from './testScreen';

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
const form = (props: Props) => (
  <InFrontContext value={props.isInFront ?? true}>
    <Form {...props} />
  </InFrontContext>
);
const done = page.getByRole('button', { name: 'Done' });
const name = page.getByLabelText('Name');

test.each<[count: number, what: string, meanwhile: () => unknown, isInFront?: boolean]>([
  [1, 'that was pressed', () => done.click()],
  [1, 'that was pressed twice', () => done.click().then(() => done.click({ force: true }))],
  [1, 'that was pressed by key', () => done.element().focus() ?? userEvent.keyboard('{Enter}')],
  [1, 'that was asked for with Enter', () => name.fill('a').then(() => userEvent.keyboard('{Enter}'))],
  [0, 'after which the person has written on', () => done.click().then(() => name.fill('b'))],
  [0, 'that something has covered since', () => done.click(), false],
  [0, 'after which something has gone wrong', () => done.click().then(() => showAlert('Failed'))],
])('%i time is done, once it can be, what %s', async (count, _, meanwhile, isInFront) => {
  const act = vi.fn();
  const { redraw } = await show(form({ isReady: false, act }));
  await meanwhile();
  expect(act).not.toHaveBeenCalled();
  await redraw(form({ isReady: true, isInFront, act }));
  expect(act).toHaveBeenCalledTimes(count);
  await redraw(form({ isReady: true, act }));
  expect(act).toHaveBeenCalledTimes(count);
});
