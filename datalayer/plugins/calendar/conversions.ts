/** Converts Google's calendars and events to the GraphQL types for all providers. */
import type { GoogleCalendar, GoogleEvent, GoogleServices } from './googleCalendar';

/**
 * Turns Google's records into plain objects, without waiting for anything or keeping state.
 * transformUserCalendar and transformCalendarEvent put the results together from the small helpers
 * around them. Ids start with ACCOUNT_ID and are joined with semicolons, and the backend splits
 * them again to find an event. Times, busy state and status throw on values they don't know, while
 * attendees and missing descriptions fall back to defaults.
 */
export const CalendarProvider = { GOOGLE: 'GOOGLE' } as const;
export const CalendarEventStatus = {
  CONFIRMED: 'CONFIRMED',
  TENTATIVE: 'TENTATIVE',
  CANCELED: 'CANCELED',
} as const;
export const CalendarEventUriType = { CONFERENCE: 'CONFERENCE', WEB: 'WEB' } as const;
/**
 * The keys have to equal Google's answers in capitals, since buildAttendees looks them up that
 * way. That is why NEEDSACTION has no underscore.
 */
export const CalendarEventAttendeeStatus = {
  ACCEPTED: 'ACCEPTED',
  DECLINED: 'DECLINED',
  TENTATIVE: 'TENTATIVE',
  NEEDSACTION: 'NEEDSACTION',
} as const;

/** The same for all users: records need some name for the account, and nobody reads the real one. */
const calendarUserId = 'calendar@quilldex.example';
const provider = CalendarProvider.GOOGLE;
/**
 * The order and the single semicolon matter: the backend splits this into provider and user, and
 * expects the calendar as the third part of an event's id.
 */
export const ACCOUNT_ID = `${provider};${calendarUserId}`;
const account = { provider, calendarUserId };

type Colors = Pick<GoogleServices, 'getColorById'>;

/**
 * The calendar's own colour goes first, then the one looked up by colorId. Without either, the
 * result is null.
 */
export function getCalendarColor(
  { backgroundColor, colorId }: Pick<GoogleCalendar, 'backgroundColor' | 'colorId'>,
  colors: Colors,
): string | null {
  return backgroundColor || (colorId ? colors.getColorById(colorId, 'calendar') : null);
}
/**
 * The name the user gave the calendar goes before the original one. A calendar without accessRole
 * counts as owned, whereas one with reader doesn't.
 */
export const transformUserCalendar = (calendar: GoogleCalendar, colors: Colors) => ({
  id: ACCOUNT_ID,
  ...account,
  userCalendarExternalId: calendar.id,
  isActive: true,
  data: {
    displayName: calendar.summaryOverride || calendar.summary,
    description: calendar.description ?? null,
    displayColor: getCalendarColor(calendar, colors),
    timezone: calendar.timeZone ?? null,
    isPrimary: calendar.primary === true,
    isOwned: (calendar.accessRole ?? 'owner') === 'owner',
  },
});
export type UserCalendar = ReturnType<typeof transformUserCalendar>;

/**
 * Returns milliseconds since the epoch, so a date one day after it gives 86400000. A missing text
 * throws just like an unreadable one.
 */
export function ExternalDateStringToTimestamp(text: string | undefined): number {
  // A plain date is read as midnight UTC.
  const time = Date.parse(text ?? '');
  if (Number.isNaN(time)) throw new Error('ExternalDateStringToTimestamp: Could not parse date string');
  return time;
}
/**
 * An event without transparency blocks time, just as an opaque one does. Unknown values throw
 * instead of being guessed.
 */
export function isBusy({ transparency }: Pick<GoogleEvent, 'transparency'>): boolean {
  if (transparency === 'transparent') return false;
  if (transparency === undefined || transparency === 'opaque') return true;
  throw new Error('isBusy: Unexpected value received');
}
/**
 * Google writes cancelled with two l, the result has one. A missing status and an unknown one both
 * throw, with different messages.
 */
export function getEventStatus({ status }: Pick<GoogleEvent, 'status'>): keyof typeof CalendarEventStatus {
  switch (status) {
    case 'confirmed':
      return 'CONFIRMED';
    case 'tentative':
      return 'TENTATIVE';
    case 'cancelled':
      return 'CANCELED';
  }
  throw new Error(
    status
      ? 'getEventStatus: Invalid status property from google'
      : 'getEventStatus: No incoming event status from google',
  );
}
export const isEventRecurrent = ({ recurringEventId }: Pick<GoogleEvent, 'recurringEventId'>): boolean =>
  Boolean(recurringEventId);
/**
 * Start and end must be of the same kind. Two dateTime values mean a timed event, even if dates
 * are there as well; a start with only a date and an end with only a dateTime throws.
 */
export function isEventAllDay({ start, end }: Pick<GoogleEvent, 'start' | 'end'>): boolean {
  if (start?.dateTime && end?.dateTime) return false;
  if (start?.date && end?.date) return true;
  throw new Error(
    'isEventAllDay: Received invalid event times. Missing properties or mixed all day dates with datetimes',
  );
}
export function buildAttendees(attendees: GoogleEvent['attendees'] | unknown) {
  if (!Array.isArray(attendees)) return [];
  return (attendees as NonNullable<GoogleEvent['attendees']>).map((attendee) => {
    // For example, needsAction becomes NEEDSACTION and is kept. A missing or unknown answer ends
    // as NEEDSACTION, too.
    const status = attendee.responseStatus?.toUpperCase() ?? '';
    return {
      contact: { email: attendee.email, displayName: attendee.displayName ?? null, avatar: null },
      responseStatus: Object.hasOwn(CalendarEventAttendeeStatus, status) ? status : 'NEEDSACTION',
      isOptional: attendee.optional === true,
    };
  });
}
/**
 * Video calls come first, then the event's web page. Other ways to join are left out, and without
 * any links the list is empty.
 */
export function getLinks({ conferenceData, htmlLink }: Pick<GoogleEvent, 'conferenceData' | 'htmlLink'>) {
  const calls = (conferenceData?.entryPoints ?? []).filter(
    ({ entryPointType }) => entryPointType === 'video',
  );
  return [
    ...calls.map(({ label, uri }) => ({ type: CalendarEventUriType.CONFERENCE, description: label, uri })),
    ...(htmlLink ? [{ type: CalendarEventUriType.WEB, description: '', uri: htmlLink }] : []),
  ];
}

/**
 * Gives an object even for a missing person, with null in its fields, so readers needn't check for
 * the person itself.
 */
const personOf = (person: GoogleEvent['creator']) => ({
  email: person?.email ?? null,
  displayName: person?.displayName ?? null,
  avatar: null,
});
/**
 * One unreadable time, status or transparency makes the whole conversion throw. In getEvents this
 * fails the list of the entire calendar, not just one event.
 */
export function transformCalendarEvent(
  event: GoogleEvent,
  calendarID: string | null | undefined,
  calendarColor: string | null,
  colors: Colors,
) {
  // Has to be known before the times are read, as timeOf picks date or dateTime by it.
  const isAllDay = isEventAllDay(event);
  const timeOf = (time: GoogleEvent['start']) =>
    ExternalDateStringToTimestamp(isAllDay ? time?.date : time?.dateTime);
  // Attendees and links are stored as JSON texts, so readers have to parse them. The event's own
  // colour is looked up among the event colours, not the calendar colours, and goes before the
  // calendar's.
  return {
    id: `${ACCOUNT_ID};${calendarID};${event.id}`,
    ...account,
    userCalendarExternalId: calendarID || 'primary',
    calendarEventExternalId: event.id,
    created: ExternalDateStringToTimestamp(event.created),
    lastModified: ExternalDateStringToTimestamp(event.updated),
    isAccountConnected: true,
    summary: event.summary,
    description: event.description ?? null,
    location: event.location ?? null,
    isBusy: isBusy(event),
    status: getEventStatus(event),
    recurrentEventId: isEventRecurrent(event) ? event.recurringEventId : null,
    start: timeOf(event.start),
    end: timeOf(event.end),
    isAllDay,
    attendees: JSON.stringify(buildAttendees(event.attendees)),
    displayColor: event.colorId ? colors.getColorById(event.colorId, 'event') : calendarColor,
    iCalendarUid: event.iCalUID,
    links: JSON.stringify(getLinks(event)),
    creator: personOf(event.creator),
    organizer: personOf(event.organizer),
  };
}
export type CalendarEvent = ReturnType<typeof transformCalendarEvent>;
