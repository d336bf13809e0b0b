/*
 * Checks the wording of reminders and due dates, and the order and fields of the time zone list,
 * against fixed dates. The expected texts are English. The device's own zone is left open except
 * where a test sets `TZ`, which is undone after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { formatDueDateForPill, formatTaskReminder, getDateForDefaultTime } from './dueDates';
import { getTimeZone, timeZoneList } from './timeZones';

afterEach(() => vi.unstubAllEnvs());

const DUE = Date.UTC(2026, 11, 24, 9);
const MINUTE = 60_000;
test.each([
  [0, 'At due time'],
  [5, '5 minutes before'],
  [90, '90 minutes before'],
  [60, '1 hour before'],
  [2880, '2 days before'],
])('a reminder %i minutes ahead of the due date', (minutes, text) => {
  // 90 minutes aren't a whole number of hours, so they stay minutes, while 60 become 1 hour and
  // 2880 become 2 days.
  const reminder = { reminderDate: DUE - minutes * MINUTE, reminderDateUIOption: 'relative_to_due' } as const;
  expect(formatTaskReminder(reminder, DUE)).toBe(text);
  // Without a due date the reminder's own date is written.
  expect(formatTaskReminder(reminder)).toMatch(/^12\/\d+\/2026, /);
});

test('a reminder for the week before says so though the clocks change in between', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const reminderDate = Date.parse('2027-03-23T18:00+01:00');
  // Clocks go forward on 28 March, so only 167 hours pass, yet 7 days are counted.
  const reminder = { reminderDate, reminderDateUIOption: 'relative_to_due' } as const;
  expect(formatTaskReminder(reminder, Date.parse('2027-03-30T18:00+02:00'))).toBe('7 days before');
});

test('a date of another time zone says so', () => {
  // An offset of -540 is Tokyo's own, where no zone would be appended.
  const zone = new Date(DUE).getTimezoneOffset() === -540 ? 'Asia/Kolkata' : 'Asia/Tokyo';
  expect(formatDueDateForPill(DUE, zone, 'date_only')).toMatch(/^Dec 24.* \(GMT\+(9|5:30)\)$/);
  expect(formatDueDateForPill(DUE, null, 'date_only')).not.toContain('(');
  expect(getDateForDefaultTime(new Date(2026, 1, 3, 4, 5, 6)).toString()).toContain('Feb 03 2026 23:59:00');
});

test('time zones run from west to east', () => {
  const at = (id: string) => timeZoneList().findIndex(({ ianaId }) => ianaId === id);
  expect(at('Pacific/Honolulu')).toBeLessThan(at('Africa/Lagos'));
  // Offsets count minutes west of Greenwich, so +5:30 is -330.
  expect(getTimeZone('Asia/Kolkata')).toMatchObject({
    utcOffset: -330,
    utcOffsetStr: '+5:30',
    countryName: 'India',
  });
  expect(getTimeZone('America/Argentina/Buenos_Aires')?.ianaIdStr).toBe('America, Argentina, Buenos Aires');
  expect(getTimeZone('Africa/Abidjan')).toMatchObject({ utcOffsetStr: '+0', name: 'Greenwich Mean Time' });
  expect(getTimeZone('Moon/Crater')).toBeUndefined();
});
