/*
 * Asks for the open reminders from yesterday to the end of today and shares them through context.
 * The answer is split at the start of today: later ones are kept by note id and counted for their
 * notebook, older ones go into a list of their own. While nothing has been read yet, isKnown is
 * false, so that consumers can tell that from an empty answer.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { MILLIS_IN_ONE_DAY } from '../../../core/time';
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
  // The end is one millisecond before the next day starts, so a reminder at exactly midnight
  // belongs to the new day alone.
  return { startTime: getDayStartDate(now).getTime(), endTime: getNextDayStartDate(now).getTime() - 1 };
}
export function useCurrentDay() {
  const [day, setDay] = useState(currentDay);
  useEffect(() => host().localNotifications.on(DateChangedEventName, () => setDay(currentDay())), []);
  return day;
}
/** What came in the evening is often only seen in the morning. */
export function useLastTwoDays() {
  const { startTime, endTime } = useCurrentDay();
  return { startTime: startTime - MILLIS_IN_ONE_DAY, endTime };
}

/** Follows the open reminders that are due today, or were yesterday. */
export function DueRemindersProvider({ children }: { children: ReactNode }) {
  const { startTime: today } = useCurrentDay();
  // Skipped until the patience has run out; due stays undefined for as long.
  const { data: due } = useSubscription(dueRemindersQuery, useLastTwoDays(), {
    priority: Priority.LOW,
    skip: !useDelay(PATIENCE_MS),
  });
  const value = useMemo(() => {
    const reminders: Record<string, DueReminder> = {};
    const earlier: DueReminder[] = [];
    const notebookReminderCounts: Record<string, number> = {};
    for (const { id, parent, Attributes, ...note } of due?.list ?? []) {
      const dueTime = Attributes.Reminder.reminderTime!;
      const reminder = { title: nameOf(note).title, noteId: id, dueTime };
      // One due at 23:59 yesterday goes to the earlier ones and is left out of the notebook's
      // count; one due at 0:00 today is counted.
      if (dueTime < today) {
        earlier.push(reminder);
        continue;
      }
      reminders[id] = reminder;
      if (parent) notebookReminderCounts[parent.id] = (notebookReminderCounts[parent.id] ?? 0) + 1;
    }
    return { reminders, earlier, notebookReminderCounts, isKnown: due !== undefined };
  }, [due, today]);
  return <DueRemindersContext.Provider value={value}>{children}</DueRemindersContext.Provider>;
}
