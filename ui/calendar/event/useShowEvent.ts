import { useContext } from 'react';
import { useAnyNavigation } from '../../kit';
import { CalendarContext, CalendarView } from '../../services/calendar/CalendarProvider';
import { useCalendarStore } from '../store/useCalendar';

/** Shows the people of an event that a note mentions, or with a `view` its day. Returns false if the event isn't known. */
export type ShowEvent = (eventID: string, view?: string) => boolean;

export function useShowEvent(): ShowEvent {
  const store = useCalendarStore();
  const { setSelectedView } = useContext(CalendarContext);
  const navigation = useAnyNavigation();
  return (eventID, view) => {
    const event = store.eventWith(eventID);
    if (!event) return false;
    if (view === undefined) {
      navigation.navigate('CalendarAttendeesBottomSheet', { event });
      return true;
    }
    setSelectedView(view.toUpperCase() === CalendarView.List ? CalendarView.List : CalendarView.Timeline);
    navigation.navigate('CalendarStack', { scrollTo: event.startTimestamp });
    return true;
  };
}
