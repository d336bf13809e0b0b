import { timeRangeOf } from '../../../../protocol/search';
import { formatDueDateForEditor } from '../../../data';
import { textsOf } from '../../../i18n';
import type { SearchFilter } from './index';

const text = textsOf('Selectors');

/** The values are the keys of their texts. */
export const DateRangeSuggestions = {
  noDate: 'dateRangeSuggNoDate',
  today: 'dateRangeSuggToday',
  yesterday: 'dateRangeSuggYesterday',
  last7Days: 'dateRangeSuggLast7Days',
  last14Days: 'dateRangeSuggLast14Days',
  next14Days: 'dateRangeSuggNext14Days',
  last30Days: 'dateRangeSuggLast30Days',
  last90Days: 'dateRangeSuggLast90Days',
  custom: 'dateRangeSuggCustom',
} as const;
export type DateRangeSuggestions = (typeof DateRangeSuggestions)[keyof typeof DateRangeSuggestions];

export interface DateRange {
  /** The first moment of a day. */
  fromDate?: number;
  /** The last moment of a day. */
  toDate?: number;
  selectedOption?: DateRangeSuggestions;
  label?: string;
}

export const startOfDay = (time: number): number => new Date(time).setHours(0, 0, 0, 0);
export const endOfDay = (time: number): number => new Date(time).setHours(23, 59, 59, 999);
/** By the calendar: a day isn't always as long as another. */
const daysFrom = (now: number, days: number): number => {
  const day = new Date(now);
  return day.setDate(day.getDate() + days);
};

/** The first and the last day, counted from today. */
const spans: Partial<Record<DateRangeSuggestions, readonly [first: number, last: number]>> = {
  [DateRangeSuggestions.today]: [0, 0],
  [DateRangeSuggestions.yesterday]: [-1, -1],
  [DateRangeSuggestions.last7Days]: [-6, 0],
  [DateRangeSuggestions.last14Days]: [-13, 0],
  [DateRangeSuggestions.next14Days]: [0, 13],
  [DateRangeSuggestions.last30Days]: [-29, 0],
  [DateRangeSuggestions.last90Days]: [-89, 0],
};
export function getValuesforDateRangeSuggestion(
  suggestion: DateRangeSuggestions,
  now = Date.now(),
): Pick<DateRange, 'fromDate' | 'toDate'> {
  const span = spans[suggestion];
  if (!span) return {};
  return { fromDate: startOfDay(daysFrom(now, span[0])), toDate: endOfDay(daysFrom(now, span[1])) };
}

export function formatDateRange(fromDate?: number, toDate?: number): string {
  if (fromDate === undefined || toDate === undefined) return text('dateRangeSuggNoDate');
  const FROM_DATE = formatDueDateForEditor(fromDate);
  if (startOfDay(fromDate) === startOfDay(toDate)) return FROM_DATE;
  return text('dateRange', { FROM_DATE, TO_DATE: formatDueDateForEditor(toDate) });
}

const dayToken = (time: number): string => {
  const day = new Date(time);
  return [day.getFullYear(), day.getMonth() + 1, day.getDate()]
    .map((part) => String(part).padStart(2, '0'))
    .join('');
};
/** The token of a search for a range of days; none without days. */
export function dateFilterOf(
  prefix: 'created' | 'updated',
  { fromDate, toDate, selectedOption }: DateRange,
): SearchFilter[] {
  if (fromDate === undefined || toDate === undefined) return [];
  const [first = 0, last] = (selectedOption && spans[selectedOption]) ?? [];
  // Written as a number of days ago, so that a saved search keeps meaning "the last days".
  const days = last === 0 ? `day${first || ''}` : `${dayToken(fromDate)}-${dayToken(toDate)}`;
  const query = `${prefix}:${days}`;
  return [{ label: formatDateRange(fromDate, toDate), icon: 'calendar', query }];
}
/** The range that a token means, as one of the suggestions if it fits one today. */
export function dateRangeOf(
  query: string | undefined,
  suggestions: readonly DateRangeSuggestions[] = [],
): DateRange | undefined {
  if (!query) return undefined;
  const { from, to } = timeRangeOf(query.slice(query.indexOf(':') + 1), Date.now());
  if (from === null) return undefined;
  const fromDate = startOfDay(from);
  const toDate = to === null ? endOfDay(Date.now()) : to - 1;
  const same = suggestions.find((suggestion) => {
    const bounds = getValuesforDateRangeSuggestion(suggestion);
    return bounds.fromDate === fromDate && bounds.toDate === toDate;
  });
  return {
    fromDate,
    toDate,
    selectedOption: same ?? DateRangeSuggestions.custom,
    label: formatDateRange(fromDate, toDate),
  };
}
