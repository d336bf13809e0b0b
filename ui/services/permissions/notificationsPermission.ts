import type { ContextType } from 'react';
import { createLogger } from '../../../core/logger';
import { host, type ModalPresenterContext } from '../../kit';
import { NotificationsPermissionModal } from './NotificationsPermissionModal';
import { getAttempts, shouldShowModal } from './promptState';

const logger = createLogger('permissions');

export type PresentAsModal = ContextType<typeof ModalPresenterContext>['presentComponentAsModal'];

/**
 * Sees to it that reminders can reach the person: asks for the permission, or tells that the device keeps them back. Call
 * it soon after a press, for browsers ask at no other time. Never fails.
 */
export async function checkNotificationsPermission(presentComponentAsModal: PresentAsModal): Promise<void> {
  const { permissions, localNotifications, keyboardHelper } = host();
  try {
    if (!(await shouldShowModal())) return;
    const status = await permissions.check('notifications');
    if (status === 'unavailable' || status === 'denied') {
      await permissions.request('notifications');
      return;
    }
    if (status === 'granted' && (await localNotifications.isNotificationChannelPermissionEnabled())) return;
    keyboardHelper.hideKeyboard();
    presentComponentAsModal(NotificationsPermissionModal, { attempts: await getAttempts() });
  } catch (error) {
    logger.info('HalcyonPermission: Could not display NotificationsPermissionModal', error);
  }
}
