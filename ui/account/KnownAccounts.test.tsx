/*
 * Shows the sign-in screen over a fake data layer with two accounts and no current user, then cuts
 * the network and presses one of them. The spy for `SetCurrentUser` tells which account was
 * opened.
 */
import { expect, test, vi } from 'vitest';
import { testDataLayer } from '../data/testDataLayer';
import { show } from '../kit/testScreen';
import { SignIn } from './SignIn';

test('while no account is in use, those that are still signed in open with a press, also without a network', async () => {
  const SetCurrentUser = vi.fn(() => ({ success: true }));
  // The first account has nothing but a username, so its button is called `ann`; the second is
  // named by its full name and its address.
  const accounts = [
    { userID: '1', username: 'ann', email: '', fullName: '', photoUrl: '', businessName: '' },
    {
      userID: '2',
      username: 'bob',
      email: 'bob@example.com',
      fullName: 'Bob',
      photoUrl: '',
      businessName: '',
    },
  ];
  testDataLayer({ currentUserID: () => null, userInfoList: () => accounts, SetCurrentUser });
  const screen = await show(<SignIn onError={() => {}} debug={false} addingNewAccount={false} />);
  await expect.element(screen.getByRole('button', { name: 'ann' })).toBeVisible();
  screen.device.setReachable(false);
  // A message would lie over them soon.
  await new Promise((done) => setTimeout(done, 500));
  expect(screen.getByRole('alertdialog').query()).toBeNull();
  await screen.getByRole('button', { name: 'Bob bob@example.com' }).click();
  // Polled, because the press starts asynchronous work that may reach the spy later.
  await expect.poll(() => SetCurrentUser.mock.calls).toEqual([[expect.objectContaining({ userID: '2' })]]);
});
