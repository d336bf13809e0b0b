import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { testHost } from '../base/testHost';
import { testDataLayer } from '../data/testDataLayer';
import { setHost, ThemeProvider } from '../kit';
import { KnownAccounts } from './KnownAccounts';

test('while no account is in use, those that are still signed in open with a press', async () => {
  setHost(testHost().host);
  const SetCurrentUser = vi.fn(() => ({ success: true }));
  testDataLayer({
    currentUserID: () => null,
    userInfoList: () => [
      { userID: '1', username: 'ann', email: '' },
      { userID: '2', username: 'bob', email: 'bob@example.com' },
    ],
    SetCurrentUser,
  });
  const screen = await render(
    <ThemeProvider themeName="Light">
      <KnownAccounts disabled={false} />
    </ThemeProvider>,
  );
  await screen.getByRole('button', { name: 'bob@example.com' }).click();
  await expect.poll(() => SetCurrentUser.mock.calls).toEqual([[expect.objectContaining({ userID: '2' })]]);
});
