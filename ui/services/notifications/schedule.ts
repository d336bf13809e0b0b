import { isEqual } from '../../../core/immutable';
import type { LocalNotifications } from '../../../host/types';
import type { UserPreferences } from '../../data';
import { host } from '../../kit';

/** One kind of notification. The setting `key` keeps what the device has of it, by the ids of the notifications. */
export function scheduleOf<Entry>(
  key: string,
  notificationOf: (id: string, entry: Entry) => Parameters<LocalNotifications['displayNotification']>,
) {
  const scheduledIn = (userPrefs: UserPreferences) =>
    (userPrefs.valueFor(key) ?? {}) as Readonly<Record<string, Entry>>;
  /** Leaves a notification alone that is scheduled as it should be, and removes those that aren't wanted any more. */
  const schedule = (wanted: Readonly<Record<string, Entry>>, userPrefs: UserPreferences): void => {
    const { localNotifications } = host();
    const scheduled = scheduledIn(userPrefs);
    for (const [id, entry] of Object.entries(wanted))
      if (!isEqual(entry, scheduled[id]))
        localNotifications.displayNotification(...notificationOf(id, entry));
    for (const [id, entry] of Object.entries(scheduled))
      if (!wanted[id]) localNotifications.removeNotification(...notificationOf(id, entry));
    userPrefs.setValue(wanted, key);
  };
  return { scheduledIn, schedule };
}
