/*
 * Shows task reminders through the host's notification scheduler. The base class decides what is
 * scheduled or removed and when; the subclass only turns each record into the scheduler's
 * arguments. The plugin creates a manager each time it is given storage access and stops the
 * former one first, so that only one manager at a time drives the device.
 */
import { createLogger } from '../../../core/logger';
import { type NotificationScheduler, NotificationType } from '../../../host/types';
import type { PluginFactory } from '../../contracts/plugins';
import { type NotificationRecord, notificationManagerSNUtilityDI, type ScheduledRecord } from './data';
import { NotificationManager, type NotificationManagerDeps } from './manager';

const logger = createLogger('vellora:notifications');

export const getDeviceNotificationConverter = () => ({
  convert: ({ id, body, clickNotificationActionTarget }: NotificationRecord) => ({
    id,
    payload: clickNotificationActionTarget,
    message: body,
    type: NotificationType.TaskReminder,
  }),
});

export class DeviceNotificationManager extends NotificationManager {
  private readonly device: NotificationScheduler;
  private readonly converter = getDeviceNotificationConverter();

  constructor(device: NotificationScheduler, deps: NotificationManagerDeps) {
    super(deps);
    this.device = device;
  }
  protected async schedule({ notification, sendAt }: ScheduledRecord): Promise<void> {
    const { id, payload, message, type } = this.converter.convert(notification);
    logger.debug('schedule', { id, message, payload, sendAt });
    // The time may already have passed, since the base class also hands over reminders that were
    // missed while the app was closed.
    this.device.displayNotification(id, payload, message, type, sendAt);
  }
  protected unschedule(id: string): void {
    logger.debug('unschedule', id);
    this.device.removeNotificationById(id);
  }
}

/** Handles the reminders of the current account, on devices that can show notifications. */
export const deviceNotificationsPlugin: PluginFactory = ({ host }) => {
  let manager: DeviceNotificationManager | undefined;
  return {
    name: 'QDDeviceNotifications',
    // The former manager must stop before the new one starts, because stopping removes its pending
    // notifications from the device and would otherwise take away what the new one had scheduled
    // under the same IDs.
    async defineStorageAccess(access) {
      manager?.stop();
      manager = new DeviceNotificationManager(host.notifications, {
        access,
        utility: notificationManagerSNUtilityDI,
        now: () => host.now(),
      });
      // Without this, nothing would be scheduled until the first change in storage.
      manager.refreshSoon();
    },
    async destructor() {
      manager?.stop();
    },
  };
};
