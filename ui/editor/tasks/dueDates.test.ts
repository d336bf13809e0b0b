import { afterEach, expect, test, vi } from 'vitest';
import { dueText } from '../../../pages/editor/features/tasks/dueText';
import { firstTimeOn, shownDueDate } from './dueDates';

afterEach(() => vi.unstubAllEnvs());

const [BERLIN, TOKYO, NEW_YORK] = ['Europe/Berlin', 'Asia/Tokyo', 'America/New_York'];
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
    'on the same day for a traveller',
    NEW_YORK,
    '2026-12-23T20:00-05:00',
    '2026-12-24T09:00+09:00',
    TOKYO,
    'Tomorrow',
    false,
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
    '5 minutes ago',
    true,
  ],
  ['next year', BERLIN, '2026-12-23T10:00+01:00', '2027-01-02T09:00+01:00', BERLIN, 'Jan 2, 2027', false],
])('due %s', (_what, device, now, due, timeZone, text, isLate) => {
  vi.stubEnv('TZ', device);
  const dueDate = Date.parse(due);
  const task = {
    dueDate,
    dueDateUIOption: timeZone ? 'date_only' : 'date_time',
    timeZone: timeZone ?? BERLIN,
  };
  const shown = dueText(task, 'en', Date.parse(now));
  expect({ ...shown, text: shown.text.replace(/\s/g, ' ') }).toEqual({ text, isLate });
});

test('whoever travels finds the day that was chosen, and no time that has passed', () => {
  vi.stubEnv('TZ', NEW_YORK);
  const task = {
    dueDate: Date.parse('2026-12-24T09:00+09:00'),
    dueDateUIOption: 'date_only',
    timeZone: TOKYO,
  };
  expect(shownDueDate(task).toString()).toContain('Thu Dec 24 2026 09:00');
  expect(shownDueDate({ ...task, dueDateUIOption: 'date_time' }).toString()).toContain(
    'Wed Dec 23 2026 19:00',
  );
  const late = new Date(2026, 11, 24, 23, 20);
  expect(firstTimeOn(late, late).toString()).toContain('Dec 24 2026 23:59');
  expect(firstTimeOn(new Date(2026, 11, 25), new Date(2026, 11, 24, 14, 20)).toString()).toContain(
    'Dec 25 2026 09:00',
  );
});
