import { useEffect } from 'react';
import { UserPreferenceKeys, type UserPreferences, useUserPreferences } from '../../data';
import { host } from '../../kit';
import { useCalendarConfig } from '../settings/calendarConfig';
import { type EventNotifications, type EventToRemindOf, planEventNotifications } from './eventReminders';

const { PendingEventNotifications: pendingKey } = UserPreferenceKeys;
const scheduledIn = (userPrefs: UserPreferences) =>
  (userPrefs.valueFor(pendingKey) ?? {}) as EventNotifications;

/** Only changes notifications that aren't scheduled correctly yet. */
function schedule(wanted: EventNotifications, userPrefs: UserPreferences): void {
  const { localNotifications } = host();
  const scheduled = scheduledIn(userPrefs);
  for (const [id, notification] of Object.entries(wanted)) {
    if (JSON.stringify(scheduled[id]) === JSON.stringify(notification)) continue;
    const { payload, message, type, sendAt } = notification;
    localNotifications.displayNotification(id, payload, message, type, sendAt);
  }
  for (const id of Object.keys(scheduled)) if (!wanted[id]) localNotifications.removeNotificationById(id);
  userPrefs.setValue(wanted, pendingKey);
}

/**
 * Schedules reminders of today's and tomorrow's events as the user has chosen. Until the events are known, the existing ones
 * stay.
 */
export function useEventNotifications(events: readonly EventToRemindOf[] | undefined): void {
  const userPrefs = useUserPreferences();
  const [settings] = useCalendarConfig();
  useEffect(() => {
    // People think of a device with a mouse as a desktop.
    const { hasMouse } = host().device;
    if (!events) return;
    const scheduled = scheduledIn(userPrefs);
    schedule(planEventNotifications(events, settings, Date.now(), hasMouse, scheduled), userPrefs);
  }, [events, settings, userPrefs]);
  // The next user of this device isn't told of these events.
  useEffect(() => () => schedule({}, userPrefs), [userPrefs]);
}
