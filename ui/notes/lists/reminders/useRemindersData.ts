/*
 * Follows the query for all reminders in the order that the user has set, and derives both lists
 * from its one answer. Completed reminders are dropped first, if they are hidden, so the upcoming
 * ones are always part of `allReminders`. Both lists are undefined while there is no data.
 */
import { useEffect, useMemo, useState } from 'react';
import { createLogger } from '../../../../core/logger';
import {
  allRemindersListQuery,
  type Live,
  NoteListPreviewEnabledElements,
  type ReminderListResult,
  UserPreferenceKeys,
  usePreference,
  useSubscriptionWithMeasurement,
} from '../../../data';
import { useRemindersListSort } from '../../listQuery';
import { useKeptData } from '../../useKeptData';

const logger = createLogger('ui');

export interface RemindersData {
  response: Live<ReminderListResult[]>;
  allReminders?: readonly ReminderListResult[];
  upcomingReminders?: readonly ReminderListResult[];
}

/** Every note with a reminder, and those whose reminder was still to come when the screen opened. */
export function useRemindersData(): RemindersData {
  const [sort] = useRemindersListSort();
  // Read once and then kept, so a reminder that falls due while the screen is open doesn't drop
  // out of the upcoming ones.
  const [openedAt] = useState(Date.now);
  const elements = usePreference(UserPreferenceKeys.NoteListPreviewEnabledElements, Number);
  // The preference is a set of bits; completed reminders are hidden when the one for reminders is
  // missing.
  const hidesCompleted = (elements & NoteListPreviewEnabledElements.Reminders) === 0;
  const { result } = useSubscriptionWithMeasurement(
    { params: (reminders) => ({ count: reminders.length }) },
    allRemindersListQuery,
    { sort: sort! },
  );
  const response = useKeptData(result);
  const { data, error, errors } = response;
  useEffect(() => {
    if (error ?? errors) logger.error('Failed with reminders list: ', errors?.[0]);
  }, [error, errors]);
  // A reminder without a time counts as 0, which is before any opening, so it is in `allReminders`
  // only.
  return useMemo(() => {
    const allReminders = hidesCompleted
      ? data?.filter(({ Attributes }) => !Attributes.Reminder.reminderDoneTime)
      : data;
    return {
      response,
      allReminders,
      upcomingReminders: allReminders?.filter(
        ({ Attributes }) => (Attributes.Reminder.reminderTime ?? 0) > openedAt,
      ),
    };
  }, [response, data, hidesCompleted, openedAt]);
}
