/*
 * Checks that a range of days survives the way into a search token and back. dateFilterOf writes
 * the token, and dateRangeOf reads it against the current day, so the tests move the clock between
 * the two steps. Fixed dates and days counted back from today behave differently here.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  DateRangeSuggestions,
  dateFilterOf,
  dateRangeOf,
  getValuesforDateRangeSuggestion,
} from './dateRanges';

// A clock left fake would carry its date into the next test.
afterEach(() => void vi.useRealTimers());
const offered = [DateRangeSuggestions.today, DateRangeSuggestions.last7Days, DateRangeSuggestions.custom];

test.each([
  [DateRangeSuggestions.today, '20260330-20260330', 'Mar 30'],
  // The clocks are changed in between.
  [DateRangeSuggestions.last7Days, '20260324-20260330', 'Mar 24 - Mar 30'],
])('%s is found again in the search', (suggestion, token, label) => {
  vi.useFakeTimers({ now: new Date(2026, 2, 30, 15) });
  const [filter] = dateFilterOf('created', getValuesforDateRangeSuggestion(suggestion));
  expect(filter).toEqual({ label, icon: 'calendar', query: `created:${token}` });
  expect(dateRangeOf(filter?.query, offered)).toEqual({
    ...getValuesforDateRangeSuggestion(suggestion),
    selectedOption: suggestion,
    label,
  });
  // One day on, the last seven days are Mar 25 - Mar 31, so the dates in the token fit no
  // suggestion.
  vi.setSystemTime(new Date(2026, 2, 31, 15));
  expect(dateRangeOf(filter?.query, offered)).toMatchObject({
    selectedOption: DateRangeSuggestions.custom,
    label,
  });
});

test('a search that is kept for the last seven days means them a month later', () => {
  const selectedOption = DateRangeSuggestions.last7Days;
  // With selectedOption the token becomes `created:day-6`, which holds no date and can be made
  // under the real clock.
  const [filter] = dateFilterOf('created', {
    ...getValuesforDateRangeSuggestion(selectedOption),
    selectedOption,
  });
  vi.useFakeTimers({ now: new Date(2026, 3, 30, 15) });
  expect(dateRangeOf(filter?.query, offered)).toMatchObject({ selectedOption, label: 'Apr 24 - Apr 30' });
});

test('no days are no filter', () => {
  expect(dateFilterOf('updated', getValuesforDateRangeSuggestion(DateRangeSuggestions.noDate))).toEqual([]);
});
