import { expect, test } from 'vitest';
import { testDataLayer } from '../data/testDataLayer';
import { show } from '../kit/testScreen';
import { LoginTwoFactor } from './LoginTwoFactor';

test('a code can be typed in the digits of the phone’s own keyboard', async () => {
  const sent: unknown[] = [];
  testDataLayer({
    clientAuthState: () => ({ authState: 'Authorized' }),
    clientLoginWithTwoFactor: ({ oneTimeCode }) => {
      sent.push(oneTimeCode);
      return { state: 'Authorized' };
    },
  });
  const none = () => {};
  const form = { serviceHost: 'https://a.example', secondFactorTempToken: 't', isAddingNewAccount: false };
  const { getByRole } = await show(
    <LoginTwoFactor {...form} onClose={none} onCancel={none} onLoginSuccessful={none} />,
  );
  for (const code of ['٤٧١ ١٤٧', '４７１１４７']) {
    await getByRole('textbox').fill(code);
    await getByRole('button', { name: 'Continue' }).click();
    await expect.poll(() => sent.splice(0)).toEqual(['471147']);
  }
});
