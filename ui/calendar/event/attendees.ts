import type { CalendarEvent, CalendarEventAttendee } from '../store/events';

const answers = ['Yes', 'No', 'Maybe', 'Needsaction'];
const nameOf = ({ contact }: CalendarEventAttendee) => contact.displayName || contact.email;
/** Who invited comes first, then yes, no, maybe and no answer, each by name. */
export function inOrderOfAnswers({ attendees, organizer }: CalendarEvent): CalendarEventAttendee[] {
  const rank = ({ contact, responseStatus }: CalendarEventAttendee) =>
    contact.email === organizer?.email ? -1 : answers.indexOf(responseStatus);
  return [...attendees].sort((a, b) => rank(a) - rank(b) || (nameOf(a) < nameOf(b) ? -1 : 1));
}
