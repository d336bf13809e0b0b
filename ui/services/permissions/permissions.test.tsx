/*
 * Runs the permission prompt in a rendered screen, from the press on a button to the values left
 * in the device's storage. There is a single test because `promptState` remembers in a module
 * variable that it has checked, so a second one in the same module would see no modal.
 */
import { useContext } from 'react';
import { expect, test } from 'vitest';
import { CtaButton, ModalContainer, ModalPresenterContext, ModalPresenterProvider } from '../../kit';
import { show } from '../../kit/testScreen';
import { checkNotificationsPermission } from './notificationsPermission';
import { DONT_SHOW_MODAL_ANYMORE, NOTIFICATION_KEYS } from './promptState';

function SetReminder() {
  const { presentComponentAsModal } = useContext(ModalPresenterContext);
  return <CtaButton text="Set" onPress={() => void checkNotificationsPermission(presentComponentAsModal)} />;
}

test('who has blocked notifications hears of it once, and can be rid of that at the third time', async () => {
  const { device, getByRole, getByText } = await show(
    <ModalPresenterProvider>
      <SetReminder />
      <ModalContainer />
    </ModalPresenterProvider>,
  );
  device.attention.allowed.notifications = 'blocked';
  const { keyValue } = device.host;
  // The third showing is the first with the button to refuse further ones.
  await keyValue.setItem(NOTIFICATION_KEYS, '3');
  await getByText('Set').click();
  await getByText('Don’t ask me again').click();
  await expect.element(getByRole('dialog')).not.toBeInTheDocument();
  expect(await keyValue.getItem(DONT_SHOW_MODAL_ANYMORE)).toBe('true');
  expect(await keyValue.getItem(NOTIFICATION_KEYS)).toBe('4');
  // With the stored refusal gone, only the check once for each start can hold the modal back.
  await keyValue.removeItem(DONT_SHOW_MODAL_ANYMORE);
  await getByText('Set').click();
  expect(getByRole('dialog').query()).toBeNull();
  // A blocked permission goes straight to the modal, without a request to the device.
  expect(device.attention.asked).toEqual([]);
});
