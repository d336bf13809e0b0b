/*
 * Runs the phone and the tablet permission modals in a browser against a fake device. Telemetry
 * actions, the closing of the modal and the moving on of the flow are written into one shared log,
 * so the tests can check their order as well as their presence. What the device was asked for is
 * checked separately.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { applyTelemetryDestination } from '../../../core/telemetry';
import { translateCadenzoPartial } from '../../app/Cadenzo';
import { onFlowEvent } from '../../base/onboardingFlow';
import { CadenzoContext, CadenzoPropState, defaultProps } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { UpFrontPermissionsTabletModal } from './UpFrontPermissionsTabletModal';
import { UpfrontPermissionsModal } from './UpfrontPermissionsModal';

/**
 * Both modals take the same single prop, so the type of one serves for either.
 */
async function primer(Modal: typeof UpfrontPermissionsModal) {
  testDataLayer({ promotionMarkShown: () => ({ success: true }) });
  const log: string[] = [];
  // Keeps the action alone, so events that differ just in their label look the same in the log.
  const stop = applyTelemetryDestination({ recordEvent: ({ action }) => void log.push(action) });
  const screen = await show(
    <CadenzoContext.Provider
      value={{
        cadenzoPropState: CadenzoPropState.ValidFetched,
        cadenzoProps: defaultProps,
        loading: false,
        translateCadenzoPartial,
      }}
    >
      <Modal dismissModal={() => log.push('closed')} />
    </CadenzoContext.Provider>,
    { os: 'ios' },
  );
  const stopFlow = onFlowEvent(() => void log.push('next'));
  return {
    ...screen,
    log,
    // Where several buttons match the name, the last one is pressed, which matters once an alert
    // adds buttons to those of the modal.
    press: (name: string) => screen.getByRole('button', { name }).last().click(),
    // Detaches both listeners, so that what happens later no longer reaches this log.
    end() {
      stopFlow();
      stop();
    },
  };
}

test('what is left on is asked for, and a refusal keeps nobody from going on', async () => {
  const { device, getByRole, press, log, end } = await primer(UpfrontPermissionsModal);
  device.attention.answer = 'blocked';
  await getByRole('switch', { name: 'Camera' }).click();
  await press('Continue');
  // There is no 'enabled-notifications' here, because the device answered 'blocked'.
  await expect.poll(() => log).toEqual(['view', 'closed', 'continue-clicked', 'next']);
  // Closing merely writes to the log in this test, so the button is still there to be pressed
  // again. The lock in the modal must keep the log at four entries.
  await press('Continue');
  expect(log).toHaveLength(4);
  expect(device.attention.asked).toEqual(['notifications', 'photos']);
  end();
});

test('who turns everything off hears what that means, and may think again', async () => {
  const { device, getByRole, getByText, press, log, end } = await primer(UpfrontPermissionsModal);
  const names = ['Notifications', 'Photos', 'Camera'];
  for (const name of names) await getByRole('switch', { name }).click();
  await press('Continue');
  await expect.element(getByText('Continue without settings?')).toBeVisible();
  await press('Turn on settings');
  for (const name of names) await expect.element(getByRole('switch', { name })).toBeChecked();
  // Neither the alert nor the way back from it records anything, and no permission was requested.
  expect(log).toEqual(['view']);
  expect(device.attention.asked).toEqual([]);
  end();
});

test('on tablets notifications alone are asked for, also in a low window', async () => {
  await page.viewport(844, 390);
  // Registered right after the change, so the usual size comes back even if the test fails.
  onTestFinished(() => page.viewport(390, 844));
  const { device, press, log, end } = await primer(UpFrontPermissionsTabletModal);
  await press('No thanks');
  await press('Turn on');
  // The first view is the modal and the second is the alert opened by 'No thanks'. The rest comes
  // from turning notifications on inside that alert.
  await expect
    .poll(() => log)
    .toEqual(['view', 'view', 'continue-clicked', 'enabled-notifications', 'closed', 'next']);
  expect(device.attention.asked).toEqual(['notifications']);
  end();
});
