/*
 * Checks when Enter in the password field creates an account and when it is ignored, while the
 * button still works. Each test freezes the clock, shows the form with some text already in it,
 * waits for a frame, then sends keys and counts the calls of `create`. Time moves only where a
 * test adds to `now`, so the pauses are exact on a slow machine, too.
 */
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { show } from '../kit/testScreen';
import { LoginCreateAccount } from './LoginPassword';

/**
 * Holds the password as a real parent would, so typed text comes back as a prop. `typedAhead` is
 * what was there before the form.
 */
function Form({ typedAhead, create }: { typedAhead: string; create(): void }) {
  const [password, setPassword] = useState(typedAhead);
  const form = { email: 'ann@example.com', password, setPassword, goBack() {} };
  return <LoginCreateAccount {...form} isActivityIndicatorVisible={false} onPressCreateAccount={create} />;
}

/** By the clock of the browser's events: on a busy machine the test itself may pause between two keys. */
let now = 0;
/**
 * Events and frames read the same `now`, so their times can be compared. The real
 * `requestAnimationFrame` is taken before the spy replaces it; otherwise the mock would call
 * itself.
 */
function stopTheClock() {
  now = 1000;
  vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(() => now);
  const frame = requestAnimationFrame;
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation((draw) => frame(() => draw(now)));
}
afterEach(() => void vi.restoreAllMocks());

/**
 * Without a key, the event carries empty names and code 0, unlike a real key press. It must bubble
 * to reach React's listeners at the root.
 */
const press = (field: Element, key = '') => {
  const code = { key, code: key, keyCode: key ? 13 : 0, bubbles: true, cancelable: true };
  field.dispatchEvent(new KeyboardEvent('keydown', code));
};

test('a password manager may send the password as soon as the form is there', async () => {
  const create = vi.fn();
  stopTheClock();
  const { getByPlaceholder } = await show(<Form typedAhead="" create={create} />);
  await new Promise(requestAnimationFrame);
  const password = getByPlaceholder('Password');
  // Some also send a key, so that the page notices the text.
  press(password.element());
  await password.fill('secret1');
  press(password.element(), 'Enter');
  await userEvent.keyboard('{Enter}');
  expect(create).toHaveBeenCalledTimes(2);
});

test('an Enter that was typed before the form makes no account, however late a busy device hands it on', async () => {
  const create = vi.fn();
  stopTheClock();
  const { getByPlaceholder } = await show(<Form typedAhead="secret1" create={create} />);
  await new Promise(requestAnimationFrame);
  // Time alone must not be enough: nothing was typed into this form, and the password comes wholly
  // from `typedAhead`.
  now += 2000;
  press(getByPlaceholder('Password').element(), 'Enter');
  expect(create).not.toHaveBeenCalled();
});

test.each([
  ['was written in one go with an unknown address', 'secr', 0, 0, false],
  ['was begun before the form, and was looked at', 'secr', 0, 800, true],
  ['was thought of for this account', '', 600, 0, true],
])('Enter makes an account only for who has seen its form: the password %s', async (...all) => {
  // In the first row, typing and Enter both happen at 1000, so nothing is made. In the second,
  // Enter comes at 1800; in the third, typing and Enter come at 1600.
  const [, typedAhead, reading, look, isMade] = all;
  const create = vi.fn();
  stopTheClock();
  const { getByPlaceholder, getByRole } = await show(<Form typedAhead={typedAhead} create={create} />);
  await expect.element(getByPlaceholder('Password')).toHaveFocus();
  // The form is there once it was drawn.
  await new Promise(requestAnimationFrame);
  now += reading;
  await userEvent.keyboard('{End}secret1');
  now += look;
  await userEvent.keyboard('{Enter}');
  expect(create).toHaveBeenCalledTimes(Number(isMade));
  // The button is pressed by who sees it.
  await getByRole('button', { name: 'Create account' }).click();
  expect(create).toHaveBeenCalledTimes(Number(isMade) + 1);
});
