/*
 * Compares the dates that formatByNeighbour puts together with those of the system's own
 * formatter, which must know both languages here. The full style is checked by a pattern instead.
 * The last test goes through writeDate, for languages whose months change or turn into numbers
 * beside a day.
 */
import { expect, test } from 'vitest';
import { formatByNeighbour } from './dateFormat';
import { writeDate } from './dueDates';

test.each(['be', 'kab'] as const)('%s has its own names where the system has no dates for it', (language) => {
  const forms: Intl.DateTimeFormatOptions[] = [
    { month: 'long' },
    { month: 'short' },
    { weekday: 'long' },
    { weekday: 'narrow' },
    { day: 'numeric', month: 'short' },
    { day: 'numeric', month: 'long' },
  ];
  for (const form of forms) {
    const options = { ...form, timeZone: 'UTC' };
    const [own, known] = [formatByNeighbour(language, options), new Intl.DateTimeFormat(language, options)];
    // Steps of 9 days reach every month and, as 9 and 7 share no factor, every weekday.
    for (let day = 1; day < 366; day += 9) {
      const date = new Date(Date.UTC(2027, 0, day));
      expect(own.format(date)).toBe(known.format(date));
    }
  }
  const whole = formatByNeighbour(language, { dateStyle: 'full', timeStyle: 'short', timeZone: 'UTC' });
  // What joins date and time is left open, as it comes from the neighbour's format.
  expect(whole.format(new Date('2027-12-05T15:04Z'))).toMatch(
    /^(нядзеля, 5 снежня 2027|Acer 5 Duǧembeṛ 2027).*15:04$/,
  );
});

const words = { date: '{DAY_OF_MONTH} {MONTH_NAME}', dateWithYear: '{DAY_OF_MONTH} {MONTH_NAME} {YEAR}' };
test.each([
  ['pl', '5 maj'],
  ['ru', '5 мая'],
  ['cs', '5 května'],
  ['fi', '5 toukokuuta'],
  ['pt-PT', '5 maio'],
  ['ja', '5 5月'],
  ['th', '5 พ.ค.'],
])('a due date in %s has the month as it is read beside a day', (locale, text) => {
  const [may, now] = [Date.UTC(2027, 4, 5), Date.UTC(2027, 1)];
  // The Buddhist calendar is 543 years ahead: 2027 + 543 = 2570.
  const year = locale === 'th' ? '2570' : '2027';
  expect(writeDate(may, now, words as never, locale)).toBe(text);
  expect(writeDate(may, Date.UTC(2026, 1), words as never, locale)).toBe(`${text} ${year}`);
});
