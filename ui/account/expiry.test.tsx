/*
 * Checks how refused sign-ins are worded and how the alert for an ended sign-in behaves. The first
 * tests pass errors straight to `getAuthErrorAlertParams`. The later ones mount `useExpiryAlert`
 * in a small root over a test data layer whose answers are functions, so that a test can change
 * them midway. There `clientLogout` is a spy, whose calls show whether an answer to the alert
 * signed the account out and which account comes next.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { AuthError, MultiError, StorageError } from '../../core/errors';
import { testHost } from '../base/testHost';
import { AuthStateEnum } from '../data';
import { testDataLayer } from '../data/testDataLayer';
import { AlertContainer, setHost, showAlert, ThemeProvider } from '../kit';
import { show } from '../kit/testScreen';
import { getAuthErrorAlertParams } from './alerts';
import { useExpiryAlert } from './expiry';

const TOO_OFTEN = 'User.tooManyFailuresTryAgainLater';
// Each row holds a code, a parameter, and the title and message they must lead to. The code alone
// doesn't decide: `INVALID_AUTH` with `password` blames the password, while with `clientOutdated`
// it asks for an update.
test.each([
  ['PERMISSION_DENIED', TOO_OFTEN, 'Incorrect Password', /^The password you entered/],
  ['PERMISSION_DENIED', 'User.active', 'Error', 'Permission denied'],
  ['INVALID_AUTH', 'clientOutdated', 'Error', /Update Quilldex/],
  ['INVALID_AUTH', 'password', 'Incorrect Password', /^The password you entered/],
  ['AUTH_EXPIRED', 'password', 'Error', 'Password update needed.'],
  ['AUTH_EXPIRED', 'authenticationToken', 'Error', /^Login session expired/],
  ['AUTH_EXPIRED', '', 'Error', 'Error signing in'],
  ['CLIENT_NOT_SUPPORTED', '', 'Error', /Update Quilldex/],
  ['BUSINESS_ACCOUNT_DEACTIVATED', '', 'Error', /deactivated/],
  ['EXISTING_ACCOUNT', '', 'Error', 'This account is already signed in.'],
  ['NO_USER', '', 'Error', 'Error signing in'],
] as const)('a sign-in refused with %s %s', (code, parameter, title, message) => {
  const refused = new AuthError(code, 'token', parameter);
  const params = (errors: Error[]) =>
    getAuthErrorAlertParams({ error: new MultiError(errors), requestResetPassword() {} });
  // The buttons are set apart so that only their labels are compared, further down.
  // `stringMatching` turns a plain string into a pattern, so such a row also passes if the message
  // merely contains it.
  const { buttons, ...shown } = params([refused, new Error('later')]);
  expect(shown).toEqual({ title, message: expect.stringMatching(message) });
  const again = ['Try again'];
  expect(buttons.map((one) => one.text)).toEqual(
    title === 'Incorrect Password' ? ['Forgot password', ...again] : again,
  );
  // The first error decides.
  expect(params([new Error('first'), refused]).message).toBe('Error signing in');
  // A storage failure keeps its own title even inside a `MultiError`, instead of the general
  // sign-in error.
  expect(params([new StorageError('failing', 'disk I/O error')]).title).toBe('Your device is full');
});

test('after a wrong password, people find another try where they look for the main answer', async () => {
  const { getByRole } = await show(null);
  const error = new AuthError('INVALID_AUTH', 'token', 'password');
  const { title, message, buttons } = getAuthErrorAlertParams({ error, requestResetPassword() {} });
  showAlert(title, message, buttons);
  // The position matters here, not just the label: with "Forgot password" also on offer, "Try
  // again" has to come last.
  const last = getByRole('alertdialog').getByRole('button').last();
  await expect.element(last).toHaveTextContent('Try again');
  await last.click();
});

const ann = { userID: '1', username: 'ann', email: '' };
const bob = { userID: '2', username: 'bob', email: 'bob@example.com' };
/**
 * The hook only asks for an alert. `AlertContainer` has to be mounted beside it for the alert to
 * appear on the screen.
 */
function Root({ authState }: { authState: AuthStateEnum }) {
  useExpiryAlert(authState);
  return (
    <ThemeProvider themeName="Light">
      <AlertContainer />
    </ThemeProvider>
  );
}

// The last column is the part of the variables that `clientLogout` must receive, or null if it
// must not be called. Alone on the device, ann gets a plain notice and nothing is signed out. With
// bob there too, both buttons sign ann out, but only "Cancel" names a successor: the first account
// whose id isn't '1', which is bob's '2'.
test.each([
  ['alone on the device', [ann], 'OK', null],
  ['who signs in again', [ann, bob], 'Login to ann', { all: false }],
  ['who goes on as somebody else', [ann, bob], 'Cancel', { all: false, nextUserID: '2' }],
])('a person whose sign-in has ended learns of it: %s', async (_, accounts, answer, signOut) => {
  setHost(testHost().host);
  const clientLogout = vi.fn(() => ({ success: true }));
  // The data layer's functions read these variables whenever they are asked, so assigning new
  // values later changes the answers.
  let [userID, authState]: [string, AuthStateEnum] = ['1', AuthStateEnum.BadAuthToken];
  const { push } = testDataLayer({
    currentUserID: () => userID,
    clientAuthState: () => ({ authState }),
    userInfoList: () => accounts,
    clientLogout,
  });
  // Begins signed in and then loses the sign-in, so the alert has to come from the change and not
  // from the first render.
  const screen = await render(<Root authState={AuthStateEnum.Authorized} />);
  await screen.rerender(<Root authState={AuthStateEnum.BadAuthToken} />);
  await expect.element(screen.getByText('You have been signed out of this account')).toBeVisible();
  await screen.getByRole('button', { name: answer, exact: true }).click();
  await expect.element(screen.getByRole('alertdialog')).not.toBeInTheDocument();
  expect(clientLogout.mock.calls).toEqual(signOut ? [[expect.objectContaining(signOut)]] : []);
  // Whoever takes over isn't told so, though the news of that comes in pieces.
  [userID, authState] = ['2', AuthStateEnum.Authorized];
  // The root still has `BadAuthToken` as its prop while the user id becomes '2', so the effect
  // runs again. It stays silent only because it asks for the state afresh and gets `Authorized`.
  await push();
  // There is nothing to wait for when no alert is expected, so a wrongly shown one gets 100 ms to
  // appear.
  await new Promise((done) => setTimeout(done, 100));
  expect(screen.getByRole('alertdialog').elements()).toHaveLength(0);
});

// An outdated app leads to the update notice before the accounts are even read. Hence that row
// expects "OK" and no sign-out, although two accounts are on the device.
test.each([
  ['has unsent notes', AuthStateEnum.BadAuthToken, 'Cancel', /again on this device: ann/, 1],
  ['only needs a newer app', AuthStateEnum.ClientNotSupported, 'OK', null, 0],
] as const)('whose account %s learns just that', async (_, authState, answer, message, signOuts) => {
  setHost(testHost().host);
  const clientLogout = vi.fn(() => ({ success: true, hasUnsentChanges: true, unsentAccounts: ['ann'] }));
  testDataLayer({
    currentUserID: () => '1',
    clientAuthState: () => ({ authState }),
    userInfoList: () => [ann, bob],
    clientLogout,
  });
  const screen = await render(<Root authState={authState} />);
  await screen.getByRole('button', { name: answer, exact: true }).click();
  // The warning about unsent notes is a second alert that follows the sign-out and needs its own
  // "OK". The count below shows that confirming it doesn't sign out again.
  if (message) {
    await expect.element(screen.getByText(message)).toBeVisible();
    await screen.getByRole('button', { name: 'OK' }).click();
  }
  await expect.element(screen.getByRole('alertdialog')).not.toBeInTheDocument();
  expect(clientLogout).toHaveBeenCalledTimes(signOuts);
});
