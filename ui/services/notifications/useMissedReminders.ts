import { useEffect } from 'react';
import { createLogger } from '../../../core/logger';
import { dueRemindersQuery, UserPreferenceKeys, useUserPreferences } from '../../data';
import { textsOf } from '../../i18n';
import { showToast } from '../../kit';
import { useCurrentDay } from './DueRemindersProvider';

const logger = createLogger('ui');
const text = textsOf('ReminderList');
const { RemindersAnnouncedUntil: announcedKey } = UserPreferenceKeys;
const MOST_NAMES = 3;

/** Says in one message what fell due on days on which the app was never opened, so that the device had nothing to announce. */
export function useMissedReminders(isReady: boolean): void {
  const userPrefs = useUserPreferences();
  const { startTime, endTime } = useCurrentDay();
  useEffect(() => {
    if (!isReady) return;
    const until = userPrefs.numberFor(announcedKey);
    const remember = () => userPrefs.setValue(endTime, announcedKey);
    if (until <= 0 || until >= startTime - 1) return remember();
    dueRemindersQuery.execute({ startTime: until + 1, endTime: startTime - 1 }).then(
      (missed) => {
        remember();
        if (!missed?.count) return;
        const names = missed.list.slice(0, MOST_NAMES).map(({ label }) => label);
        const count = text('tabCount', { TAB_COUNT: missed.count });
        showToast({
          data: `${text('screenTitle')} ${count}: ${names.join(' · ')}${missed.count > MOST_NAMES ? ' …' : ''}`,
          position: 'bottom',
        });
      },
      (error) => logger.warn('Missed reminders aren’t known', error),
    );
  }, [isReady, userPrefs, startTime, endTime]);
}
