import { useEffect } from 'react';
import { createLogger } from '../../../core/logger';
import { NotificationType } from '../../../host/types';
import type { DueReminder } from '../../app/shell/later';
import { UserPreferenceKeys, type UserPreferences, useUserPreferences } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { host } from '../../kit';

const logger = createLogger('ui');
const { PendingReminderNotifications: pendingKey } = UserPreferenceKeys;

interface ScheduledReminder {
  noteId: string;
  noteTitle: string;
  sendAt: number;
}
type ScheduledReminders = Readonly<Record<string, ScheduledReminder>>;

const notificationOf = ({ noteId, noteTitle, sendAt }: ScheduledReminder) =>
  [
    noteId,
    noteId,
    translate(I18NTable.Reminders, 'reminderNotificationTitle', { NOTE_TITLE: noteTitle }),
    NotificationType.Note,
    sendAt,
  ] as const;

const scheduledIn = (userPrefs: UserPreferences) =>
  (userPrefs.valueFor(pendingKey) ?? {}) as ScheduledReminders;

/** Leaves a notification alone that is scheduled as it should be. */
function schedule(wanted: ScheduledReminders, userPrefs: UserPreferences): void {
  const { localNotifications } = host();
  const scheduled = scheduledIn(userPrefs);
  for (const reminder of Object.values(wanted)) {
    const before = scheduled[reminder.noteId];
    if (before?.sendAt !== reminder.sendAt || before.noteTitle !== reminder.noteTitle)
      localNotifications.displayNotification(...notificationOf(reminder));
  }
  for (const reminder of Object.values(scheduled))
    if (!wanted[reminder.noteId]) localNotifications.removeNotification(...notificationOf(reminder));
  userPrefs.setValue(wanted, pendingKey);
}

/**
 * Schedules a notification for each of today's reminders. Those of the last run stay until today's are known: the app
 * may be closed again before that. What has rung yesterday stays in sight.
 */
export function useReminderNotifications(
  reminders: Readonly<Record<string, DueReminder>>,
  earlier: readonly DueReminder[],
  isKnown: boolean,
): void {
  const userPrefs = useUserPreferences();
  useEffect(() => {
    if (!isKnown) return;
    const scheduled = scheduledIn(userPrefs);
    const left = earlier.filter(({ noteId, dueTime }) => scheduled[noteId]?.sendAt === dueTime);
    const wanted = [...left, ...Object.values(reminders)].map(
      ({ noteId, title, dueTime }): [string, ScheduledReminder] => [
        noteId,
        { noteId, noteTitle: title, sendAt: dueTime },
      ],
    );
    schedule(Object.fromEntries(wanted), userPrefs);
  }, [reminders, earlier, isKnown, userPrefs]);
  // The next account on this device isn't told of these notes.
  useEffect(
    () => () => {
      logger.info('Removing notifications:', Object.keys(userPrefs.valueFor(pendingKey) ?? {}).length);
      schedule({}, userPrefs);
    },
    [userPrefs],
  );
}
