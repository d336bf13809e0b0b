/*
 * Renders the two-factor form on a stubbed data layer. It checks that a cookie is set for the help
 * page, and that codes typed in other digits are sent in ASCII ones.
 */
import { expect, test } from 'vitest';
import { testDataLayer } from '../data/testDataLayer';
import { show } from '../kit/testScreen';
import { LoginTwoFactor } from './LoginTwoFactor';

/**
 * `auth` is percent-encoded here as `S%3D1`; the cookie must hold it decoded, as `S=1`.
 */
const HELP = 'https://a.example/setAuthToken?auth=S%3D1&targetUrl=%2FTwoStepHelp.action';

test('a code can be typed in the digits of the phone’s own keyboard, and help is at hand', async () => {
  const sent: unknown[] = [];
  testDataLayer({
    clientAuthState: () => ({ authState: 'Authorized' }),
    targetUrlCreate: () => HELP,
    clientLoginWithTwoFactor: ({ oneTimeCode }) => {
      sent.push(oneTimeCode);
      return { state: 'Authorized' };
    },
  });
  const none = () => {};
  const form = { serviceHost: 'https://a.example', secondFactorTempToken: 't', isAddingNewAccount: false };
  const { getByRole, device } = await show(
    <LoginTwoFactor {...form} onClose={none} onCancel={none} onLoginSuccessful={none} />,
  );
  // The help page knows the person by it.
  await expect.poll(() => [...device.cookies]).toEqual([[HELP, 'tf_auth="S=1"']]);
  // Arabic-Indic digits with a space, then fullwidth ones. Both must be sent as 471147, so the
  // space has to go too.
  for (const code of ['٤٧١ ١٤٧', '４７１１４７']) {
    await getByRole('textbox').fill(code);
    await getByRole('button', { name: 'Continue' }).click();
    // `splice(0)` empties `sent` while reading it, so the second round can't pass with the code of
    // the first.
    await expect.poll(() => sent.splice(0)).toEqual(['471147']);
  }
});
