import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { show, wait } from '../kit/testScreen';
import { LoginCreateAccount } from './LoginPassword';

function Form({ typedAhead, create }: { typedAhead: string; create(): void }) {
  const [password, setPassword] = useState(typedAhead);
  const form = { email: 'ann@example.com', password, setPassword, goBack() {} };
  return <LoginCreateAccount {...form} isActivityIndicatorVisible={false} onPressCreateAccount={create} />;
}

test.each([
  ['was written in one go with an unknown address', 'secr', 0, 0, false],
  ['was begun before the form, and was looked at', 'secr', 0, 800, true],
  ['was thought of for this account', '', 600, 0, true],
])('Enter makes an account only for who has seen its form: the password %s', async (...all) => {
  const [, typedAhead, reading, look, isMade] = all;
  const create = vi.fn();
  const { getByPlaceholder, getByRole } = await show(<Form typedAhead={typedAhead} create={create} />);
  await expect.element(getByPlaceholder('Password')).toHaveFocus();
  await wait(reading);
  if (look) {
    await userEvent.keyboard('{End}secret1');
    await wait(look);
    await userEvent.keyboard('{Enter}');
  } else await userEvent.keyboard('{End}secret1{Enter}');
  expect(create).toHaveBeenCalledTimes(Number(isMade));
  // The button is pressed by who sees it.
  await getByRole('button', { name: 'Create account' }).click();
  expect(create).toHaveBeenCalledTimes(Number(isMade) + 1);
});
