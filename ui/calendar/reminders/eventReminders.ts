import { MILLIS_IN_ONE_MINUTE } from '../../../core/time';
import { NotificationType } from '../../../host/types';
import type { CalendarSettings, NotificationOptions } from '../../data';
import { textsOf } from '../../i18n';

const text = textsOf('CalendarWidget');

/** What reminders need to know of an event. */
export interface EventToRemindOf {
  id: string;
  title: string;
  /** Instants, in milliseconds. */
  start: number;
  end: number;
  isAllDay: boolean;
  isDeclined: boolean;
  /** The notes that belong to it, the first of which is opened. */
  noteIds: readonly string[];
}
export interface EventNotification {
  payload: string;
  message: string;
  type: NotificationType;
  sendAt: number;
}

const timeOf = ({ start, end }: EventToRemindOf, option: NotificationOptions): number => {
  const minutes = {
    THIRTY_BEFORE: -30,
    TEN_BEFORE: -10,
    FIVE_BEFORE: -5,
    AT_START: 0,
    AT_END: 0,
    FIVE_AFTER: 5,
  };
  const isAfter = option === 'AT_END' || option === 'FIVE_AFTER';
  return (isAfter ? end : start) + minutes[option] * MILLIS_IN_ONE_MINUTE;
};

/** As long before an event as people can be reminded of it. */
const LATEST_MS = 30 * MILLIS_IN_ONE_MINUTE;

type EventNotifications = Readonly<Record<string, EventNotification>>;
/**
 * The notifications that this device should show, by the ids of their events. `scheduled` ones that were due already stay:
 * the app may have been closed, and only shows them now.
 */
export function planEventNotifications(
  events: readonly EventToRemindOf[],
  settings: CalendarSettings,
  now: number,
  isDesktop = false,
  scheduled: EventNotifications = {},
): EventNotifications {
  const planned: Record<string, EventNotification> = {};
  for (const event of events) {
    const [note] = event.noteIds;
    const option = settings[`${isDesktop ? 'desktop' : 'mobile'}${note ? 'Open' : 'Create'}NoteReminderMins`];
    if (!option || event.isAllDay || event.isDeclined) continue;
    const sendAt = timeOf(event, option);
    // Without a note the calendar opens at the event.
    const target = note
      ? { payload: note, type: NotificationType.Note }
      : { payload: String(event.start), type: NotificationType.Event };
    const message = text(note ? 'openNoteReminder' : 'takeNoteReminder', { EVENT_TITLE: event.title });
    const known = scheduled[event.id];
    if (sendAt > now) planned[event.id] = { ...target, message, sendAt };
    else if (known && known.sendAt <= now) planned[event.id] = known;
    // It was moved closer, so that its time was never reached.
    else if (known?.type === target.type && sendAt > now - LATEST_MS)
      planned[event.id] = { ...target, message, sendAt: now };
  }
  return planned;
}
