import { host } from '../../kit';

export const NOTIFICATION_KEYS = 'NotificationsPermissionModal:attempts';
export const DONT_SHOW_MODAL_ANYMORE = 'NotificationsPermissionModal:doNotShow';

let wasChecked = false;
/** At most once for each start of the app, and never again for people who have asked for that. */
export async function shouldShowModal(): Promise<boolean> {
  if (wasChecked) return false;
  wasChecked = true;
  return (await host().keyValue.getItem(DONT_SHOW_MODAL_ANYMORE)) !== 'true';
}
export const doNotShowAnymore = (): Promise<void> => host().keyValue.setItem(DONT_SHOW_MODAL_ANYMORE, 'true');

/** Which showing the next one is, from 1. */
export const getAttempts = async (): Promise<number> =>
  Number((await host().keyValue.getItem(NOTIFICATION_KEYS)) ?? 1);
export const setAttempts = (count: number): Promise<void> =>
  host().keyValue.setItem(NOTIFICATION_KEYS, String(count));
