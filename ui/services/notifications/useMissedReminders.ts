import { useEffect } from 'react';
import { createLogger } from '../../../core/logger';
import { MILLIS_IN_ONE_DAY } from '../../../core/time';
import { dueRemindersQuery, UserPreferenceKeys, useUserPreferences } from '../../data';
import { nameOf } from '../../data/noteNames';
import { textsOf } from '../../i18n';
import { host, showToast } from '../../kit';
import { useCurrentDay } from './DueRemindersProvider';

const logger = createLogger('ui');
const text = textsOf('ReminderList');
const { RemindersAnnouncedUntil: announcedKey } = UserPreferenceKeys;
const MOST_NAMES = 3;

/**
 * Tells in one message which reminders fell due while the app was closed and won't be announced any more. If the app was
 * open the day before, the device still announces those that are less than a day old.
 */
export function useMissedReminders(isReady: boolean): void {
  const userPrefs = useUserPreferences();
  const { startTime: today } = useCurrentDay();
  useEffect(() => {
    if (!isReady) return;
    const remember = () => userPrefs.setValue(Date.now(), announcedKey);
    const until = userPrefs.numberFor(announcedKey);
    const wasOpenYesterday = until >= today - MILLIS_IN_ONE_DAY;
    const startTime = until + 1;
    const endTime = wasOpenYesterday ? Date.now() - MILLIS_IN_ONE_DAY : today - 1;
    remember();
    if (until > 0 && startTime <= endTime)
      dueRemindersQuery.execute({ startTime, endTime }).then(
        (missed) => {
          if (!missed?.count) return;
          const names = missed.list.slice(0, MOST_NAMES).map((note) => nameOf(note).title);
          const count = text('tabCount', { TAB_COUNT: missed.count });
          showToast({
            data: `${text('screenTitle')} ${count}: ${names.join(' · ')}${missed.count > MOST_NAMES ? ' …' : ''}`,
            position: 'bottom',
            isLasting: true,
          });
        },
        (error) => logger.warn('Missed reminders aren’t known', error),
      );
    // As long as the app is open, each is announced in time.
    return host().appState.onChange((state) => state !== 'active' && remember());
  }, [isReady, userPrefs, today]);
}
