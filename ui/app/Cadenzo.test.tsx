/*
 * Renders CadenzoBuildInvalidator with real alerts, a test host and a data layer whose first
 * sign-out fails and whose second succeeds. The clicks follow the whole circle: update alert,
 * failure alert, update alert again, then none.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { testHost } from '../base/testHost';
import { CadenzoContext, CadenzoPropState } from '../data';
import { testDataLayer } from '../data/testDataLayer';
import { AlertContainer, setHost, ThemeProvider } from '../kit';
import { wait } from '../kit/testScreen';
import { CadenzoBuildInvalidator } from './Cadenzo';

test('a build that is no longer supported signs out, and asks again only when that failed', async () => {
  const { host } = testHost();
  // Joined with a dot these give 1.2.3, the entry in unsupported_versions below.
  Object.assign(host.device, { version: '1.2', buildNumber: '3' });
  setHost(host);
  // Each sign-out takes the next answer off the list, so there are answers for exactly two.
  const answers = [
    () => {
      throw new Error('not now');
    },
    () => ({ success: true }),
  ];
  const layer = testDataLayer({ clientLogout: () => answers.shift()!() });
  const cadenzo = {
    cadenzoPropState: CadenzoPropState.ValidFetched,
    cadenzoProps: { unsupported_versions: ['1.2.3'] },
    loading: false,
    translateCadenzoPartial: () => () => '',
  };
  const screen = await render(
    <ThemeProvider themeName="Light">
      <CadenzoContext.Provider value={cadenzo}>
        <CadenzoBuildInvalidator>{null}</CadenzoBuildInvalidator>
      </CadenzoContext.Provider>
      <AlertContainer />
    </ThemeProvider>,
  );
  const ok = screen.getByRole('button', { name: 'OK' });
  await expect.element(screen.getByText('Update Available')).toBeVisible();
  await ok.click(); // signs out, which fails
  await expect.poll(() => layer.asked).toEqual(['clientLogout']);
  // The alerts share the button name OK, so the locator can't tell them apart. The pause gives the
  // next one time to appear.
  await wait(300);
  await ok.click(); // takes note of the failure
  await wait(300);
  await ok.click(); // signs out
  await expect.poll(() => layer.asked).toEqual(['clientLogout', 'clientLogout']);
  await wait(300);
  await expect.element(ok).not.toBeInTheDocument();
});
