/** The calendars of the demo accounts, relative to today. */
import { MILLIS_IN_ONE_DAY as DAY, MILLIS_IN_ONE_MINUTE as MINUTE } from '../../../core/time';
import { deployment } from '../../../protocol/deployment';
import type { UserRecord } from '../../accounts/accounts';
import type { DemoTime } from '../../demo/account';
import { hanne } from '../../demo/harbourLibrary';
import { robin } from '../../demo/robin';
import { sam } from '../../demo/sam';
import { future } from '../../demo/writing';
import type { Service } from '../../service';
import type { CalendarRecord, EventRecord } from '.';

/**
 * The short form in which the demo events are written. eventsOf expands each into one or more
 * EventRecords, and most optional fields that are absent here are absent there as well.
 */
interface Plan {
  /**
   * Must be the id of a calendar in the same Plans. answerCalendar picks events by this id, so
   * with another one the event would never be listed.
   */
  calendar: string;
  what: string;
  /** When it begins; for a repeated event, the first time. For whole days, the time of day is ignored. */
  at: DemoTime;
  /** In minutes. */
  length?: number;
  /**
   * Takes precedence over `length`. The end is the day after the last one: 3 days from day 0 give
   * an end date on day 3.
   */
  wholeDays?: number;
  /**
   * `times` includes the first one. Every 7 days, 12 times, from day 0 means days 0, 7 and so on
   * up to 77.
   */
  repeated?: { everyDays: number; times: number };
  where?: string;
  /**
   * Passed on as the description without any change, so it may hold line breaks or HTML tags.
   */
  about?: string;
  /**
   * The first guest becomes the organizer, so the order matters and a list that is given must not
   * be empty. Every name needs an entry in `addresses`.
   */
  guests?: readonly (readonly [name: string, answer: Answer])[];
  /**
   * The last part of the meeting's address: `interviews` leads to
   * `meet.calendar.example/interviews`.
   */
  call?: string;
}
/**
 * These words go out unchanged as the `responseStatus` of an attendee.
 */
type Answer = 'accepted' | 'declined' | 'tentative' | 'needsAction';
interface Plans {
  /**
   * The time zone is left out because plansOf sets the same one for all.
   */
  calendars: readonly Omit<CalendarRecord, 'timeZone'>[];
  /**
   * The position in this list makes the id. An event inserted in the middle therefore renumbers
   * all those behind it.
   */
  events: readonly Plan[];
}

/**
 * The keys are the names used in `guests`. A misspelt name passes the type check and leads to an
 * attendee without an address.
 */
const addresses: Readonly<Record<string, string>> = {
  Robin: robin.email,
  Sam: sam.email,
  Hanne: hanne.email,
  Priya: 'priya@harbour-library.example',
  Tomasz: 'tomasz@harbour-library.example',
  Maren: 'maren@quilldex.example',
  'Mr Petrov': 'petrov@harbour-library.example',
  'Reading circle': 'reading-circle@harbour-library.example',
};
/**
 * Calendars and events refer to each other through these ids, so both sides use the constants.
 */
const LIBRARY = 'library@calendar.example';
const FAMILY = 'family@calendar.example';
const SCHOOL = 'school@calendar.example';
const ORCHESTRA = 'orchestra@calendar.example';
const POOL = 'pool@calendar.example';

/**
 * The times are chosen close together in places. The interviews last from 09:30 to 11:00 while the
 * electrician comes at 10:15, and on day 1 the story hour and the dentist both begin at 15:00. The
 * night train leaves at 22:10 and takes 510 minutes, so it ends at 06:40 on the following day.
 */
const robinsPlans: Plans = {
  calendars: [
    { id: robin.email, summary: robin.name, colorId: '16', primary: true },
    { id: LIBRARY, summary: 'Harbour Library', colorId: '8' },
    { id: FAMILY, summary: 'Family', colorId: '6' },
    { id: SCHOOL, summary: 'School', colorId: '22', accessRole: 'reader' },
    { id: ORCHESTRA, summary: 'Orchestra', colorId: '24', accessRole: 'reader' },
  ],
  events: [
    { calendar: SCHOOL, what: 'Book week', at: [0, '00:00'], wholeDays: 3 },
    {
      calendar: FAMILY,
      what: 'Feed Mrs Okafor’s cat',
      at: [0, '07:45'],
      length: 15,
      repeated: { everyDays: 1, times: 14 },
    },
    {
      calendar: LIBRARY,
      what: 'Trainee interviews',
      at: [0, '09:30'],
      length: 90,
      where: 'Reading room',
      about: `Three people, half an hour each. Tea is in the kitchen, cups are wherever the last meeting left them.

First we show the house, then they show us a book. Any book. What we want to know is whether we would like to hear more about it.

Please don’t ask about computers. Everybody learns the gate in a week, and nobody has ever learned to like people in one.

After each talk we write down one sentence, each of us alone, before anybody says anything.

Number 7 is the one with the poem.`,
      guests: [
        ['Hanne', 'accepted'],
        ['Robin', 'accepted'],
        ['Priya', 'accepted'],
        ['Tomasz', 'needsAction'],
      ],
      call: 'interviews',
    },
    {
      calendar: robin.email,
      what: 'Electrician: the fuses',
      at: [0, '10:15'],
      length: 60,
      about: 'Three sockets on <b>different</b> fuses, or we sit in the dark again.<br>Key at the desk.',
      guests: [
        ['Tomasz', 'accepted'],
        ['Robin', 'tentative'],
      ],
    },
    {
      calendar: LIBRARY,
      what: 'Lantern evening: last questions',
      at: [0, '12:00'],
      length: 30,
      guests: [
        ['Hanne', 'accepted'],
        ['Priya', 'accepted'],
        ['Robin', 'accepted'],
        ['Tomasz', 'declined'],
        ['Sam', 'tentative'],
        ['Maren', 'tentative'],
        ['Mr Petrov', 'needsAction'],
        ['Reading circle', 'needsAction'],
      ],
    },
    {
      calendar: LIBRARY,
      what: 'Council: opening hours',
      at: [0, '13:00'],
      length: 60,
      where: 'Town hall, room 4',
      guests: [
        ['Hanne', 'accepted'],
        ['Robin', 'declined'],
      ],
    },
    { calendar: robin.email, what: 'Collect the bike', at: [0, '14:30'], length: 15 },
    { calendar: FAMILY, what: 'Theo: swimming', at: [0, '16:00'], length: 60, where: 'Harbour pool' },
    {
      calendar: ORCHESTRA,
      what: 'Rehearsal',
      at: [0, '19:00'],
      length: 120,
      where: 'Old customs house',
      repeated: { everyDays: 7, times: 12 },
    },
    {
      calendar: SCHOOL,
      what: 'Parents’ breakfast, year four',
      at: [1, '07:30'],
      length: 60,
      where: 'School canteen',
    },
    { calendar: LIBRARY, what: 'Story hour', at: [1, '15:00'], length: 60 },
    { calendar: FAMILY, what: 'Theo: dentist', at: [1, '15:00'], length: 45, where: 'Lindenstrasse 12' },
    { calendar: robin.email, what: 'Somebody brings batteries', at: [1, '15:30'], length: 15 },
    { calendar: robin.email, what: 'Dinner with Ines', at: [2, '19:00'], length: 120 },
    { calendar: SCHOOL, what: 'No school: teachers’ day', at: [3, '00:00'], wholeDays: 1 },
    { calendar: FAMILY, what: 'Someone comes for the boiler', at: [4, '09:00'], length: 180 },
    { calendar: robin.email, what: 'Night train to the coast', at: [5, '22:10'], length: 510 },
    { calendar: FAMILY, what: 'Grandpa is here', at: [8, '00:00'], wholeDays: 2 },
  ],
};
/**
 * The ids start at `event0` here as well. They don't clash with the other account's, because
 * events are stored in a table for each user. Without guests, the organizer is the user.
 */
const samsPlans: Plans = {
  calendars: [
    { id: sam.email, summary: sam.name, colorId: '14', primary: true },
    { id: POOL, summary: 'Pool', colorId: '16' },
  ],
  events: [
    {
      calendar: POOL,
      what: 'Beginners',
      at: [0, '16:00'],
      length: 45,
      repeated: { everyDays: 7, times: 12 },
    },
    { calendar: POOL, what: 'Warm water day', at: [0, '00:00'], wholeDays: 1 },
    { calendar: sam.email, what: 'Long ladder to the library', at: [1, '14:00'], length: 30 },
    { calendar: sam.email, what: 'Map fair', at: [11, '10:00'], length: 240, where: 'Hall 2' },
  ],
};

const personNamed = (name: string) => ({ email: addresses[name]!, displayName: name });
/** The day on the calendar of this machine. */
const dateOf = (time: number) => {
  const day = new Date(time);
  // Takes the local year, month and day and treats them as UTC, so that toISOString can't shift
  // the date. At two hours ahead of UTC, local midnight on 10 May is still 9 May in UTC, but the
  // result is 10 May.
  return new Date(Date.UTC(day.getFullYear(), day.getMonth(), day.getDate())).toISOString().slice(0, 10);
};

/**
 * Turns one plan into its events: a single one, or one for each repetition. The spreads of absent
 * values add nothing, so optional fields don't appear as undefined.
 */
function eventsOf(service: Service, user: UserRecord, plan: Plan, id: string): EventRecord[] {
  const { calendar, what, at, length = 0, wholeDays, repeated, where, about, guests, call } = plan;
  // Every event counts as written a week before the account is seeded.
  const written = new Date(service.now() - 7 * DAY).toISOString();
  const organizer = guests ? personNamed(guests[0]![0]) : { email: user.email, displayName: user.name };
  // Without `repeated` this runs once, with `i` at 0, so that both cases share the code below.
  return Array.from({ length: repeated?.times ?? 1 }, (_, i) => {
    const [days, time] = at;
    // Moves the day on and leaves the time of day alone. The third rehearsal has `i` 2 and falls
    // on day 0 + 2 × 7 = 14.
    const day = days + i * (repeated?.everyDays ?? 0);
    const start = future(service, [day, time]);
    // A repeated plan numbers its events: `event1` becomes `event1_0` to `event1_13` for 14 times.
    // They keep `event1` as `recurringEventId`, and it is also in their `iCalUID` and link, which
    // the whole series shares.
    return {
      calendar,
      id: repeated ? `${id}_${i}` : id,
      ...(repeated && { recurringEventId: id }),
      status: 'confirmed',
      created: written,
      updated: written,
      summary: what,
      ...(where && { location: where }),
      ...(about && { description: about }),
      start: wholeDays ? { date: dateOf(start) } : { dateTime: new Date(start).toISOString() },
      end: wholeDays
        ? { date: dateOf(future(service, [day + wholeDays, time])) }
        : { dateTime: new Date(start + length * MINUTE).toISOString() },
      iCalUID: `${id}@calendar.example`,
      htmlLink: `${deployment.google.webUrl}/calendar/event?eid=${id}`,
      creator: organizer,
      organizer,
      ...(guests && {
        attendees: guests.map(([name, responseStatus]) => ({ ...personNamed(name), responseStatus })),
      }),
      ...(call && {
        conferenceData: {
          entryPoints: [
            {
              entryPointType: 'video',
              label: `meet.calendar.example/${call}`,
              uri: `https://meet.calendar.example/${call}`,
            },
          ],
        },
      }),
    };
  });
}

/** Null for accounts that have no calendar. */
export function plansOf(
  service: Service,
  user: UserRecord,
): { calendars: CalendarRecord[]; events: EventRecord[] } | null {
  // Any other address gives null, and seedDemo then stores nothing for that account.
  const plans = user.email === robin.email ? robinsPlans : user.email === sam.email ? samsPlans : null;
  return (
    plans && {
      calendars: plans.calendars.map((calendar) => ({ ...calendar, timeZone: 'UTC' })),
      events: plans.events.flatMap((plan, i) => eventsOf(service, user, plan, `event${i}`)),
    }
  );
}
