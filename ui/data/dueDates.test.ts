/*
 * Checks how a due date is worded and when it counts as late, on devices in several time zones.
 * Each row of the table gives the device's zone, the present, the due moment, a zone if the date
 * is a whole day, and the expected words and lateness. The test body stubs `TZ`, builds a task
 * from the row and asks `writeDueDate` and `isLate`. The present is passed in, so the results
 * don't depend on the day of the run.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { isLate, writeDueDate } from '../../core/dueDates';
import { dueWords } from './dateTexts';

// Without this the zone of one row would still hold in the next test.
afterEach(() => vi.unstubAllEnvs());

const [BERLIN, TOKYO, NEW_YORK] = ['Europe/Berlin', 'Asia/Tokyo', 'America/New_York'];
// A day is over when it is over on the device. At 11:00 on Dec 24 in New York it is 01:00 on Dec
// 25 in Tokyo, yet Tokyo's Dec 24 isn't late; at midnight in Tokyo New York's Dec 24 is late,
// though it is 10:00 there. Days are counted by the calendar, not by hours: from Dec 17, 23:00 to
// Dec 23, 01:00 only five days and two hours pass, but the text says six days.
test.each<[string, string, string, string, string | undefined, string, boolean]>([
  [
    'at a time',
    BERLIN,
    '2026-12-23T10:00+01:00',
    '2026-12-23T18:00+01:00',
    undefined,
    'Today, 6:00 PM',
    false,
  ],
  [
    'at that time for a traveller',
    NEW_YORK,
    '2026-12-23T04:00-05:00',
    '2026-12-23T18:00+01:00',
    undefined,
    'Today, 12:00 PM',
    false,
  ],
  ['on a day', BERLIN, '2026-12-23T23:59+01:00', '2026-12-23T09:00+01:00', BERLIN, 'Today', false],
  [
    'on a day of another place, where it isn’t over',
    NEW_YORK,
    '2026-12-24T09:00-05:00',
    '2026-12-24T09:00+09:00',
    TOKYO,
    'Dec 24',
    false,
  ],
  [
    'on a day of another place, where it is over, but not here',
    NEW_YORK,
    '2026-12-24T11:00-05:00',
    '2026-12-24T09:00+09:00',
    TOKYO,
    'Dec 24',
    false,
  ],
  [
    'on a day of another place, where it isn’t over, but here it is',
    TOKYO,
    '2026-12-25T00:00+09:00',
    '2026-12-24T09:00-05:00',
    NEW_YORK,
    'Dec 24',
    true,
  ],
  [
    'on a day of a place with the same clock',
    BERLIN,
    '2026-12-24T11:00+01:00',
    '2026-12-24T09:00+01:00',
    'Europe/Vienna',
    'Today',
    false,
  ],
  [
    'in this minute',
    BERLIN,
    '2026-12-23T10:00:10+01:00',
    '2026-12-23T10:00:50+01:00',
    undefined,
    'Less than 1 hour ago',
    true,
  ],
  [
    'some hours ago',
    BERLIN,
    '2026-12-23T10:00+01:00',
    '2026-12-23T07:30+01:00',
    undefined,
    '2 hours ago',
    true,
  ],
  [
    'in the past night',
    BERLIN,
    '2026-12-23T01:00+01:00',
    '2026-12-22T23:00+01:00',
    undefined,
    'Yesterday, 11:00 PM',
    true,
  ],
  ['six days ago', BERLIN, '2026-12-23T01:00+01:00', '2026-12-17T23:00+01:00', undefined, '6 days ago', true],
  [
    'a week ago',
    BERLIN,
    '2026-12-23T01:00+01:00',
    '2026-12-16T23:00+01:00',
    undefined,
    'Dec 16, 11:00 PM',
    true,
  ],
  [
    'on a day in a place unheard of',
    BERLIN,
    '2026-12-23T10:00+01:00',
    '2026-12-24T09:00+01:00',
    'Moon/Crater',
    'Tomorrow',
    false,
  ],
  [
    'tomorrow, said just before midnight',
    BERLIN,
    '2026-12-23T23:59+01:00',
    '2026-12-24T09:00+01:00',
    BERLIN,
    'Tomorrow',
    false,
  ],
  [
    'tomorrow, read just after it',
    BERLIN,
    '2026-12-24T00:01+01:00',
    '2026-12-24T09:00+01:00',
    BERLIN,
    'Today',
    false,
  ],
  [
    'two days before, one of 23 hours',
    BERLIN,
    '2026-03-30T00:30+02:00',
    '2026-03-28T09:00+01:00',
    BERLIN,
    '2 days ago',
    true,
  ],
  [
    'in two days, one of 25 hours',
    BERLIN,
    '2026-10-24T12:00+02:00',
    '2026-10-26T00:30+01:00',
    undefined,
    'Monday, 12:30 AM',
    false,
  ],
  [
    'minutes ago',
    BERLIN,
    '2026-12-23T10:05+01:00',
    '2026-12-23T10:00+01:00',
    undefined,
    'Less than 1 hour ago',
    true,
  ],
  ['next year', BERLIN, '2026-12-23T10:00+01:00', '2027-01-02T09:00+01:00', BERLIN, 'Jan 2, 2027', false],
])('due %s', (_what, device, now, due, timeZone, text, late) => {
  vi.stubEnv('TZ', device);
  // Each string carries its offset, so the moment is the same whatever `TZ` says: 18:00+01:00 is
  // 17:00 UTC, which New York shows as 12:00 PM.
  const dueDate = Date.parse(due);
  const words = dueWords();
  // A row without a zone becomes a 'date_time' task chosen in Berlin. The traveller's row relies
  // on that: its hour must follow the device, not the task's `timeZone`.
  const task = {
    dueDate,
    dueDateUIOption: timeZone ? 'date_only' : 'date_time',
    timeZone: timeZone ?? BERLIN,
  };
  const then = Date.parse(now);
  // `Intl` may put a special space before AM and PM; every kind of white space becomes a plain one
  // before comparing.
  expect(writeDueDate(task, words, { locale: 'en', now: then }).replace(/\s/g, ' ')).toBe(text);
  // Seconds don't count: at 10:00:10 a task due at 10:00:50 is already late.
  expect(isLate(task, then)).toBe(late);
});

test('the editor’s bar tells a date as clocks show it where it was chosen', () => {
  vi.stubEnv('TZ', BERLIN);
  const due = {
    dueDate: Date.parse('2026-12-24T09:00+09:00'),
    dueDateUIOption: 'date_time',
    timeZone: TOKYO,
  };
  const now = Date.parse('2026-12-23T12:00+01:00');
  const write = (isOwnZone: boolean) =>
    writeDueDate(due, dueWords(), { locale: 'en', now, isOwnZone }).replace(/\s/g, ' ');
  // The moment is midnight UTC, so 1:00 AM in Berlin and 9:00 AM in Tokyo. With `isOwnZone` the
  // date is written out, although in Tokyo, too, it is still the day before.
  expect([write(false), write(true)]).toEqual(['Tomorrow, 1:00 AM', 'Dec 24, 9:00 AM']);
});
