/*
 * Checks the date helpers in a fixed time zone, with the present passed in where it matters.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { firstTimeOn, shownDueDate } from './dueDates';

afterEach(() => vi.unstubAllEnvs());

const [TOKYO, NEW_YORK] = ['Asia/Tokyo', 'America/New_York'];

test('whoever travels finds the day that was chosen, and no time that has passed', () => {
  vi.stubEnv('TZ', NEW_YORK);
  // This is midnight UTC, so New York's clock still shows 19:00 on the 23rd.
  const task = {
    dueDate: Date.parse('2026-12-24T09:00+09:00'),
    dueDateUIOption: 'date_only',
    timeZone: TOKYO,
  };
  expect(shownDueDate(task).toString()).toContain('Thu Dec 24 2026 09:00');
  expect(shownDueDate({ ...task, dueDateUIOption: 'date_time' }).toString()).toContain(
    'Wed Dec 23 2026 19:00',
  );
  // The next full hour would already be on the 25th.
  const late = new Date(2026, 11, 24, 23, 20);
  expect(firstTimeOn(late, late).toString()).toContain('Dec 24 2026 23:59');
  expect(firstTimeOn(new Date(2026, 11, 25), new Date(2026, 11, 24, 14, 20)).toString()).toContain(
    'Dec 25 2026 09:00',
  );
});
