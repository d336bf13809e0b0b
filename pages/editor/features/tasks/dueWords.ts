/*
 * English words for due dates, in lists whose index is the number itself: entry 1 is "1 day ago",
 * entry 2 "2 days ago".
 */
import { type DueWords, MOST_DAYS_AGO, MOST_HOURS_AGO } from '../../../../core/dueDates';

/**
 * Zero has an entry too, hence one more than `most`.
 */
const ago = (most: number, unit: string) =>
  Array.from({ length: most + 1 }, (_, n) => `${n} ${unit}${n === 1 ? '' : 's'} ago`);
/** For a host that gives none. */
export const englishDueWords: DueWords = {
  today: 'Today',
  tomorrow: 'Tomorrow',
  yesterday: 'Yesterday',
  daysAgo: ago(MOST_DAYS_AGO, 'day'),
  hoursAgo: ago(MOST_HOURS_AGO, 'hour'),
  date: '{MONTH_NAME} {DAY_OF_MONTH}',
  dateWithYear: '{MONTH_NAME} {DAY_OF_MONTH}, {YEAR}',
  dateAndTime: '{DATE}, {TIME}',
};
