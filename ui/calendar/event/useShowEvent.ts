import { useContext } from 'react';
import { useAnyNavigation } from '../../kit';
import { CalendarContext, CalendarView } from '../../services/calendar/CalendarProvider';
import { useCalendarStore } from '../store/useCalendar';

/**
 * Shows who comes to an event that a note speaks of or, with a `view`, its day. Answers false for an unknown event.
 */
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
