import type { CalendarEvent } from './events';

/** Nothing is said of it but its name. */
export const sampleEvent: CalendarEvent = {
  id: 'e',
  summary: 'Interviews',
  description: '',
  location: '',
  isAllDay: false,
  startTimestamp: 0,
  endTimestamp: 1,
  created: 0,
  recurrentEventId: '',
  iCalendarUid: '',
  participationStatus: 'Confirmed',
  attendees: [],
  organizer: null,
  webAddress: '',
  linkedNotes: [],
};
