import { useEffect } from 'react';
import { UserPreferenceKeys, useUserPreferences } from '../../data';
import { host } from '../../kit';
import { scheduleOf } from '../../services/notifications/schedule';
import { useCalendarConfig } from '../settings/calendarConfig';
import { type EventNotification, type EventToRemindOf, planEventNotifications } from './eventReminders';

const { scheduledIn, schedule } = scheduleOf<EventNotification>(
  UserPreferenceKeys.PendingEventNotifications,
  (id, { payload, message, type, sendAt }) => [id, payload, message, type, sendAt],
);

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
