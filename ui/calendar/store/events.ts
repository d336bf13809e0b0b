/** What the calendar's screens know of calendars and events, and how they read them from what the data layer answers. */
import { qdmlToPlainText } from '../../../qdml';
import { type Answered, getNextDayStartDate, gql, oneMinuteInMs } from '../../data';
import { textsOf } from '../../i18n';

export const CalendarEventParticipationStatus = {
  Confirmed: 'Confirmed',
  Tentative: 'Tentative',
  Cancelled: 'Cancelled',
} as const;
export type CalendarEventParticipationStatus =
  (typeof CalendarEventParticipationStatus)[keyof typeof CalendarEventParticipationStatus];
const CalendarEventAttendeeResponseStatus = {
  Yes: 'Yes',
  No: 'No',
  Maybe: 'Maybe',
  Needsaction: 'Needsaction',
} as const;
type CalendarEventAttendeeResponseStatus =
  (typeof CalendarEventAttendeeResponseStatus)[keyof typeof CalendarEventAttendeeResponseStatus];

export interface UserCalendar {
  userCalendarExternalId: string;
  displayName: string;
  displayColor: string;
  isPrimary: boolean;
  isOwned: boolean;
}
export interface CalendarEventAttendee {
  contact: { displayName: string; email: string };
  optional: boolean;
  responseStatus: CalendarEventAttendeeResponseStatus;
}
export interface CalendarEvent {
  /** No other event of any calendar has it. */
  id: string;
  summary: string;
  description: string;
  location: string;
  isAllDay: boolean;
  /** In milliseconds. Events for whole days begin at midnight here, and end a minute before midnight. */
  startTimestamp: number;
  endTimestamp: number;
  created: number;
  /** The same for all events of a series, empty for one that stands alone. */
  recurrentEventId: string;
  /** The calendar that holds it. */
  iCalendarUid: string;
  /** What this person has answered. */
  participationStatus: CalendarEventParticipationStatus;
  attendees: readonly CalendarEventAttendee[];
  organizer: { email: string; displayName: string } | null;
  /** Its page in the calendar that it comes from. */
  webAddress: string;
  linkedNotes: readonly { noteGuid: string }[];
}

export const calendarAccountsQuery = gql(`query CalendarAccounts {
  calendarAccounts { calendars { userCalendarExternalId data { displayName displayColor isPrimary isOwned } } }
}`);
export const calendarEventsQuery = gql(`query CalendarEvents($from: Float, $to: Float, $calendar: String) {
  calendarEvents(from: $from, to: $to, calendar: $calendar) {
    id userCalendarExternalId created summary description location start end isAllDay recurrentEventId
    attendees links organizer { email displayName }
  }
}`);
type AnsweredAccounts = Answered<typeof calendarAccountsQuery>;
export type AnsweredEvent = NonNullable<NonNullable<Answered<typeof calendarEventsQuery>>[number]>;

export const toUserCalendars = (accounts: AnsweredAccounts): UserCalendar[] =>
  (accounts ?? []).flatMap((account) =>
    (account?.calendars ?? []).flatMap((calendar) =>
      calendar?.userCalendarExternalId
        ? {
            userCalendarExternalId: calendar.userCalendarExternalId,
            displayName: calendar.data?.displayName ?? '',
            displayColor: calendar.data?.displayColor ?? '',
            isPrimary: calendar.data?.isPrimary === true,
            isOwned: calendar.data?.isOwned === true,
          }
        : [],
    ),
  );

const { Confirmed, Tentative, Cancelled } = CalendarEventParticipationStatus;
const responses: { readonly [Answer in string]?: CalendarEventAttendeeResponseStatus } = {
  ACCEPTED: 'Yes',
  DECLINED: 'No',
  TENTATIVE: 'Maybe',
};
const participations = { Yes: Confirmed, Needsaction: Confirmed, Maybe: Tentative, No: Cancelled };

interface SentAttendee {
  contact: { email?: string | null; displayName?: string | null };
  responseStatus: string;
  isOptional: boolean;
}
interface SentLink {
  type: string;
  uri: string;
}
/** The local midnight of a day that was sent as a midnight in UTC. */
function dayOf(time: number): Date {
  const day = new Date(time);
  return new Date(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate());
}

/** The text of a description, which may be written as HTML but still have line breaks that count. */
const wordsOf = (description: string): string =>
  /<\/?[a-z][^<>]*>|&#?\w+;/i.test(description)
    ? qdmlToPlainText(description.replaceAll('\n', '<br/>'))
    : description;

/** `ownAddress` is the user's address in their calendars, by which their own answer is found. */
export function toCalendarEvent(sent: AnsweredEvent, ownAddress: string | undefined): CalendarEvent {
  const attendees = (JSON.parse(sent.attendees || '[]') as SentAttendee[]).map(
    ({ contact, responseStatus, isOptional }): CalendarEventAttendee => ({
      contact: { displayName: contact.displayName ?? '', email: contact.email ?? '' },
      optional: isOptional,
      responseStatus: responses[responseStatus] ?? 'Needsaction',
    }),
  );
  const links = JSON.parse(sent.links || '[]') as SentLink[];
  const own = attendees.find(({ contact }) => contact.email.toLowerCase() === ownAddress?.toLowerCase());
  const [start, end] = [Number(sent.start), Number(sent.end)];
  return {
    id: sent.id ?? '',
    summary: sent.summary?.trim() || textsOf('CalendarWidget')('eventWithoutTitle'),
    description: wordsOf(sent.description ?? ''),
    location: sent.location ?? '',
    isAllDay: sent.isAllDay === true,
    startTimestamp: sent.isAllDay ? dayOf(start).getTime() : start,
    endTimestamp: sent.isAllDay ? dayOf(end).getTime() - oneMinuteInMs : end,
    created: Number(sent.created),
    recurrentEventId: sent.recurrentEventId ?? '',
    iCalendarUid: sent.userCalendarExternalId ?? '',
    participationStatus: own ? participations[own.responseStatus] : Confirmed,
    attendees,
    organizer: sent.organizer?.email
      ? { email: sent.organizer.email, displayName: sent.organizer.displayName ?? '' }
      : null,
    webAddress: links.find(({ type }) => type === 'WEB')?.uri ?? '',
    linkedNotes: [],
  };
}

/** Events for whole days are sent in UTC, so their times also reach into the next or previous day. */
export const isOnDay = (
  { startTimestamp, endTimestamp }: Pick<CalendarEvent, 'startTimestamp' | 'endTimestamp'>,
  dayStart: Date,
): boolean =>
  startTimestamp < getNextDayStartDate(dayStart).getTime() &&
  // An event at midnight without a duration belongs to this day, too.
  (endTimestamp > dayStart.getTime() || startTimestamp === dayStart.getTime());

export const calendarOf = (
  event: CalendarEvent,
  calendars: readonly UserCalendar[],
): UserCalendar | undefined =>
  calendars.find(({ userCalendarExternalId }) => userCalendarExternalId === event.iCalendarUid);
