/*
 * Plays what follows the separation of an account, with the real provider, flow manager and
 * navigator. `Separated` triggers the context when it mounts, the flow then navigates, and
 * `TopScreen` draws the route on top, so the test can press the buttons as a user would. With a
 * company sign-in there are two screens to go through, otherwise one, and both ways must end with
 * only Home on the stack.
 */
import { useContext, useEffect } from 'react';
import { expect, test } from 'vitest';
import { Navigator, NavigatorContext, useNavigationState } from '../../app/navigation/controller';
import { Flows } from '../../base/onboardingFlow';
import { LightTheme } from '../../kit';
import { show } from '../../kit/testScreen';
import { FlowManager } from '../../onboarding/flows/FlowManager';
import { JexContext, JexProvider } from './JexContext';
import { JexMigrationCongrats } from './JexMigrationCongrats';
import { JexMigrationSwitchAccountsModal } from './JexMigrationSwitchAccountsModal';
import { useJexCongratsFlow } from './useJexCongratsFlow';

const screens = { Home: () => null, JexMigrationCongrats, JexMigrationSwitchAccountsModal };
function TopScreen() {
  // The cast hides that a route name missing from `screens` would give undefined here, which can't
  // be rendered.
  const Screen = screens[useNavigationState(({ routes }) => routes.at(-1)!.name) as keyof typeof screens];
  return <Screen />;
}
function Separated({ isSSO }: { isSSO: boolean }) {
  const { triggerJexCongradulationsModal } = useContext(JexContext);
  // Runs once for each `isSSO` as long as the context's function keeps its identity; a new
  // function on every render would trigger the modal again and again.
  useEffect(
    () => triggerJexCongradulationsModal(isSSO, { personalEmail: 'ann@home', businessEmail: 'ann@work' }),
    [isSSO, triggerJexCongradulationsModal],
  );
  return null;
}
const flows = [[Flows.JexCongrats, useJexCongratsFlow]] as const;

test.each([true, false])('after the accounts were separated; the company signs in: %s', async (isSSO) => {
  const navigator = new Navigator(Object.fromEntries(Object.keys(screens).map((name) => [name, null])));
  const screen = await show(
    <NavigatorContext.Provider value={navigator}>
      <JexProvider>
        <TopScreen />
        <Separated isSSO={isSSO} />
        <FlowManager flows={flows} />
      </JexProvider>
    </NavigatorContext.Provider>,
    { theme: 'Dark' },
  );
  await expect.element(screen.getByText('ann@home')).toBeVisible();
  // The business address is expected only if the company doesn't sign in, the personal one in both
  // cases.
  expect(screen.getByText('ann@work').elements()).toHaveLength(isSSO ? 0 : 1);
  await screen.getByRole('button', { name: isSSO ? 'Continue' : 'Continue to Quilldex' }).click();
  if (isSSO) {
    const heading = screen.getByText('We’re logging you in to your personal account.');
    // The test runs in the dark theme, yet this heading must have the title colour of the light
    // one.
    await expect.element(heading).toHaveStyle({ color: new LightTheme().modal.titleColor });
    const tab = (name: string) => screen.getByRole('tab', { name });
    await expect.element(tab('Mobile')).toHaveAttribute('aria-selected', 'true');
    await tab('Desktop').click();
    await expect.element(tab('Mobile')).toHaveAttribute('aria-selected', 'false');
    await screen.getByRole('button', { name: 'Continue to Quilldex' }).click();
  }
  // Polled, since the flow may pop its last screen some time after the click.
  await expect.poll(() => navigator.state.routes.map(({ name }) => name)).toEqual(['Home']);
});
