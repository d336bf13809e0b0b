/** The calendar of the first demo account, relative to today. */
import { MILLIS_IN_ONE_DAY as DAY, MILLIS_IN_ONE_HOUR as HOUR } from '../../../core/time';
import type { UserRecord } from '../../accounts';
import { demoAccount } from '../../demo';
import type { CalendarRecord, EventRecord } from '.';

const HOME = 'home@calendar.example';
const SCHOOL = 'school@calendar.example';
/** [calendar, days from today, hour and length in hours or null for the whole day, title, place] */
const week: [
  calendar: string,
  day: number,
  hour: number | null,
  length: number,
  what: string,
  where?: string,
][] = [
  [HOME, 0, 8, 0.5, 'Bread out of the oven'],
  [HOME, 0, 17, 1, 'Call the garage about the car'],
  [SCHOOL, 1, 7.5, 1, 'Parents’ breakfast, year four', 'School canteen'],
  [HOME, 1, 15, 0.75, 'Theo: dentist', 'Lindenstrasse 12'],
  [HOME, 2, 19, 2, 'Dinner with Ines'],
  [SCHOOL, 3, null, 1, 'No school: teachers’ day'],
  [HOME, 4, 9, 3, 'Someone comes for the boiler'],
  [HOME, 6, null, 2, 'Grandpa is here'],
];

export function plans(
  user: UserRecord,
  today: number,
): { calendars: CalendarRecord[]; events: EventRecord[] } {
  if (user.email !== demoAccount.email) return { calendars: [], events: [] };
  const person = { email: user.email, displayName: user.name };
  const written = new Date(today - 7 * DAY).toISOString();
  return {
    calendars: [
      { id: HOME, summary: 'Home', colorId: '16', primary: true, timeZone: 'UTC' },
      { id: SCHOOL, summary: 'School', colorId: '8', timeZone: 'UTC' },
    ],
    events: week.map(([calendar, day, hour, length, summary, location], i) => {
      const date = today + day * DAY;
      const at = (time: number) =>
        hour === null
          ? { date: new Date(time).toISOString().slice(0, 10) }
          : { dateTime: new Date(time).toISOString() };
      const start = date + (hour ?? 0) * HOUR;
      return {
        calendar,
        id: `event${i}`,
        status: 'confirmed',
        created: written,
        updated: written,
        summary,
        ...(location && { location }),
        start: at(start),
        end: at(start + length * (hour === null ? DAY : HOUR)),
        iCalUID: `event${i}@calendar.example`,
        creator: person,
        organizer: person,
      };
    }),
  };
}
