/*
 * Runs the form in a browser and checks what it answers, and when. The answers are read after
 * unmounting, since that is when the form gives them; before that, submitting only shows as a
 * “pop” in the log.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { BarFrame } from '../../../app/navigation/BarFrame';
import { show } from '../../../kit/testScreen';
import { FormScreen } from './FormScreen';
import type { FormElement } from './form';

/**
 * Collects results and cancellations in one list, so that a second or a wrong answer would show up
 * in the comparison.
 */
async function open(formElements: readonly FormElement[]) {
  const answers: unknown[] = [];
  const params = {
    info: { titleText: 'Locked', submitText: 'Open', formElements },
    didSubmitForm: (result: unknown) => void answers.push(result),
    didCancelForm: () => void answers.push('cancelled'),
  };
  const screen = await show(
    <BarFrame>
      <FormScreen />
    </BarFrame>,
    { params },
  );
  return { ...screen, answers };
}
/**
 * A locator looks for its element anew at each use, so one serves both tests.
 */
const submit = page.getByRole('button', { name: 'Open' });

test('a form waits for its password, and answers with all that it was told', async () => {
  const { answers, log, unmount } = await open([
    { type: 'infoText', content: 'This text is locked.' },
    { type: 'textInput', id: 'name', label: 'Name', initialValue: 'Ann' },
    { type: 'passwordInput', id: 'password', label: 'Password' },
    { type: 'checkbox', id: 'keep', label: 'Keep it open' },
    { type: 'hiddenInput' },
  ]);
  // The text at the top asks nothing, so the first field after it has the focus.
  await expect.element(page.getByRole('textbox', { name: 'Name' })).toHaveFocus();
  await expect.element(submit).toBeDisabled();
  await page.getByLabelText('Password').fill('s3cret');
  await page.getByRole('switch', { name: 'Keep it open' }).click();
  await submit.click();
  expect(log).toEqual(['pop']);
  await unmount();
  // The untouched name is answered with its initial value, and the hidden element has no entry.
  expect(answers).toEqual([{ name: { value: 'Ann' }, password: { value: 's3cret' }, keep: { value: true } }]);
});

test('a form that is left in any other way says so, once', async () => {
  // Without a password there is nothing to wait for, and the button is enabled at once.
  const { answers, unmount } = await open([{ type: 'infoText', content: 'Nothing to fill in.' }]);
  await expect.element(submit).toBeEnabled();
  await unmount();
  expect(answers).toEqual(['cancelled']);
});
