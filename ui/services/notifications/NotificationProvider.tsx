/*
 * Connects the app's reminders and chats with the device's notifications, in both directions.
 * Outwards, the reminders read from DueRemindersContext go to the hooks that deal with due and
 * missed ones, and their number is shared together with that of the unread threads. Inwards, the
 * device reports taps and notifications it did not show, which lead to a note, a thread, the
 * calendar or an alert.
 */
import { type ReactNode, useContext, useEffect, useMemo } from 'react';
import { createLogger } from '../../../core/logger';
import {
  NotificationTapEventName,
  NotificationType,
  NotificationUnshownEventName,
} from '../../../host/types';
import { useNavigator } from '../../app/navigation/controller';
import { useShowNoteEditor, useShowThread } from '../../app/shell/accessors';
import { DueRemindersContext, NotificationsContext } from '../../app/shell/later';
import { recordClientEvent } from '../../data';
import { textsOf } from '../../i18n';
import { host, showAlert, useLatest } from '../../kit';
import { useReturnedMessages } from '../../sharing/chat/drafts';
import { useChatNotifications } from './useChatNotifications';
import { useMissedReminders } from './useMissedReminders';
import { useReminderNotifications } from './useReminderNotifications';

const logger = createLogger('ui');
const text = textsOf('Reminders');

/**
 * The compiler demands a name for each NotificationType here. A number from the device that has
 * none gives undefined, by which the tap handler knows a type it can't open.
 */
const namesInEvents: Readonly<Record<number, string>> = {
  [NotificationType.Note]: 'NoteReminder',
  [NotificationType.Thread]: 'WorkchatThread',
  [NotificationType.TaskReminder]: 'TaskReminder',
  [NotificationType.Event]: 'CalendarEvent',
} satisfies Record<NotificationType, string>;

/** Opens what a tapped notification was about, and shows task reminders in the app if the device may not. */
function useNotificationTaps(): void {
  const navigator = useNavigator();
  // The effect below sets its listeners once, so they reach the current functions through this.
  const latest = useLatest({ showNoteEditor: useShowNoteEditor(), showThread: useShowThread() });
  useEffect(() => {
    const { localNotifications } = host();
    const stop = localNotifications.on(
      NotificationTapEventName,
      ({ localNotificationType: type, payload }) => {
        const notificationType = namesInEvents[type];
        if (!notificationType) {
          logger.error('unsupported handler for notification type: ', type, payload);
          return;
        }
        // Recorded before anything opens, so a tap without a note id counts as well.
        recordClientEvent({
          category: 'notification',
          action: 'click',
          label: 'body',
          notificationType,
          target: payload,
        });
        // What the payload means depends on the type: a thread's id, a time written as text for an
        // event, otherwise a note's id. An event with "5" scrolls the calendar to the number 5.
        if (type === NotificationType.Thread) latest.current.showThread(payload);
        // Of an event without a note: when it begins.
        else if (type === NotificationType.Event)
          navigator.root.navigate('CalendarStack', { scrollTo: Number(payload) });
        else if (payload) void latest.current.showNoteEditor(payload);
        else logger.warn('No noteId found for task reminder notification');
      },
    );
    const stopUnshown = localNotifications.on(
      NotificationUnshownEventName,
      ({ localNotificationType: type, payload, message }) => {
        // Notes that are due stand in their list anyway.
        if (type !== NotificationType.TaskReminder) return;
        showAlert(text('reminderName'), message, [
          { text: text('closeReminder') },
          { text: text('openReminder'), onPress: () => void latest.current.showNoteEditor(payload) },
        ]);
      },
    );
    // Called after both listeners are set, so that whatever the device reports in answer finds
    // them.
    localNotifications.applicationDidLoad();
    return () => {
      stop();
      stopUnshown();
    };
  }, [latest, navigator]);
}

/** Schedules the device's notifications for today's reminders, and counts them for badges. */
export function NotificationProvider({ children }: { children: ReactNode }) {
  const { reminders, earlier, isKnown } = useContext(DueRemindersContext);
  // Before the first answer both collections are empty, and isKnown keeps that from being read as
  // "nothing is due".
  useReminderNotifications(reminders, earlier, isKnown);
  useMissedReminders(isKnown);
  useNotificationTaps();
  useReturnedMessages();
  const unReadThreadCount = useChatNotifications();
  // Yesterday's reminders are in the other collection and don't count here.
  const dueRemindersCount = Object.keys(reminders).length;
  useEffect(() => {
    // Three reminders of today and two unread threads make a badge of 5.
    if (host().os === 'ios') host().localNotifications.setBadge(dueRemindersCount + unReadThreadCount);
  }, [dueRemindersCount, unReadThreadCount]);
  const value = useMemo(
    () => ({ dueRemindersCount, unReadThreadCount }),
    [dueRemindersCount, unReadThreadCount],
  );
  return <NotificationsContext.Provider value={value}>{children}</NotificationsContext.Provider>;
}
