import { useEffect } from 'react';
import { createLogger } from '../../../core/logger';
import { NotificationType } from '../../../host/types';
import type { DueReminder } from '../../app/shell/later';
import { UserPreferenceKeys, useUserPreferences } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { scheduleOf } from './schedule';

const logger = createLogger('ui');
const { PendingReminderNotifications: pendingKey } = UserPreferenceKeys;

interface ScheduledReminder {
  noteId: string;
  noteTitle: string;
  sendAt: number;
}

const { scheduledIn, schedule } = scheduleOf<ScheduledReminder>(pendingKey, (id, { noteTitle, sendAt }) => [
  id,
  id,
  translate(I18NTable.Reminders, 'reminderNotificationTitle', { NOTE_TITLE: noteTitle }),
  NotificationType.Note,
  sendAt,
]);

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
      logger.info('Removing notifications:', Object.keys(scheduledIn(userPrefs)).length);
      schedule({}, userPrefs);
    },
    [userPrefs],
  );
}
