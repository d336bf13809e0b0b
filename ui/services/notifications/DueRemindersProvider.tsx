import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { DateChangedEventName } from '../../../host/types';
import { type DueReminder, DueRemindersContext } from '../../app/shell/later';
import {
  dueRemindersQuery,
  getDayStartDate,
  getNextDayStartDate,
  Priority,
  useDelay,
  useSubscription,
} from '../../data';
import { nameOf } from '../../data/noteNames';
import { host } from '../../kit';

/** The first notes are read before anything that can wait. */
export const PATIENCE_MS = 5000;

/** The first and the last millisecond of today. */
function currentDay() {
  const now = new Date();
  return { startTime: getDayStartDate(now).getTime(), endTime: getNextDayStartDate(now).getTime() - 1 };
}
export function useCurrentDay() {
  const [day, setDay] = useState(currentDay);
  useEffect(() => host().localNotifications.on(DateChangedEventName, () => setDay(currentDay())), []);
  return day;
}

/** Follows the open reminders that are due today. */
export function DueRemindersProvider({ children }: { children: ReactNode }) {
  const { data: due } = useSubscription(dueRemindersQuery, useCurrentDay(), {
    priority: Priority.LOW,
    skip: !useDelay(PATIENCE_MS),
  });
  const value = useMemo(() => {
    const reminders: Record<string, DueReminder> = {};
    const notebookReminderCounts: Record<string, number> = {};
    for (const { id, parent, Attributes, ...note } of due?.list ?? []) {
      reminders[id] = { title: nameOf(note).title, noteId: id, dueTime: Attributes.Reminder.reminderTime! };
      if (parent) notebookReminderCounts[parent.id] = (notebookReminderCounts[parent.id] ?? 0) + 1;
    }
    return { reminders, notebookReminderCounts, isKnown: due !== undefined };
  }, [due]);
  return <DueRemindersContext.Provider value={value}>{children}</DueRemindersContext.Provider>;
}
