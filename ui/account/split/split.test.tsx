import { useContext, useEffect } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { LightTheme } from '../../kit';
import { show } from '../../kit/testScreen';
import { JexContext, JexProvider } from './JexContext';

function Separated({ isSSO }: { isSSO: boolean }) {
  const { triggerJexCongradulationsModal } = useContext(JexContext);
  useEffect(
    () => triggerJexCongradulationsModal(isSSO, { personalEmail: 'ann@home', businessEmail: 'ann@work' }),
    [isSSO, triggerJexCongradulationsModal],
  );
  return null;
}

test.each([true, false])('after the accounts were separated; the company signs in: %s', async (isSSO) => {
  const screen = await show(
    <JexProvider>
      <Separated isSSO={isSSO} />
    </JexProvider>,
    { theme: 'Dark' },
  );
  await screen.getByRole('button', { name: 'Continue' }).click();
  if (isSSO) {
    const heading = page.getByText('We’re logging you in to your personal account.');
    await expect.element(heading).toHaveStyle({ color: new LightTheme().modal.titleColor });
    const tab = (name: string) => page.getByRole('tab', { name });
    await expect.element(tab('Mobile')).toHaveAttribute('aria-selected', 'true');
    await tab('Desktop').click();
    await expect.element(tab('Mobile')).toHaveAttribute('aria-selected', 'false');
    expect(page.getByRole('img').elements()).toHaveLength(1);
    await page.getByRole('button', { name: 'Continue to Quilldex' }).click();
  }
  await expect.poll(() => page.getByRole('button').elements()).toHaveLength(0);
});
