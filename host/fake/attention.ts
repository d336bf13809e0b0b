/*
 * Keeps notifications, permissions and the position in one plain object, which tests read and
 * change while the app uses the device's interfaces. What the app does through those interfaces
 * ends up in that object. In the other direction, a test calls its emit, which reaches the
 * listeners that the app has added through localNotifications. Both sides share one private
 * emitter for this.
 */
import { Emitter } from '../events';
import type {
  DevicePermission,
  Geolocation,
  LocalNotifications,
  NotificationEvents,
  PermissionStatus,
  Permissions,
  Position,
  ScheduledNotification,
} from '../types';

/** Notifications that tests can read and tap, permissions, and the device's position. */
export function fakeAttention() {
  const events = new Emitter();
  const attention = {
    emit: <E extends keyof NotificationEvents>(event: E, payload?: NotificationEvents[E]) =>
      events.emit(event, payload),
    /** By id. */
    notifications: new Map<string, ScheduledNotification>(),
    badge: 0,
    isLoaded: false,
    allowed: {} as Partial<Record<DevicePermission, PermissionStatus>>,
    /** What the person answers when asked. */
    answer: 'granted' as PermissionStatus,
    asked: [] as DevicePermission[],
    /** Null when the device can't tell. */
    position: { latitude: 52.5, longitude: 13.4, altitude: null } as Position | null,
  };
  const remove = (id: string) => void attention.notifications.delete(id);
  const localNotifications: LocalNotifications = {
    isAvailable: true,
    // A second notification with the same id replaces the first.
    displayNotification: (id, payload, message, type, sendAt) =>
      void attention.notifications.set(id, { payload, message, type, sendAt }),
    removeNotificationById: remove,
    removeNotification: remove,
    setBadge(count) {
      attention.badge = count;
    },
    applicationDidLoad() {
      attention.isLoaded = true;
    },
    isNotificationChannelPermissionEnabled: async () => true,
    on: (event, listener) => events.on(event, listener),
  };
  // A permission that no test has set counts as denied, so the first request asks the person.
  const check = async (permission: DevicePermission) => attention.allowed[permission] ?? 'denied';
  const permissions: Permissions = {
    check,
    async request(permission) {
      // Notes every request, even one for a permission that is already granted and so needs no
      // answer.
      attention.asked.push(permission);
      // Only a denied permission takes over the person's answer. With the answer "denied" it stays
      // so, and the next request asks again.
      if ((await check(permission)) === 'denied') attention.allowed[permission] = attention.answer;
      return check(permission);
    },
    openSettings: async () => {},
  };
  const geolocation: Geolocation = {
    async getCurrentPosition() {
      // Fails as a promise that rejects, not with a null position.
      if (!attention.position) throw new Error('No position');
      return attention.position;
    },
  };
  return { attention, localNotifications, permissions, geolocation };
}
