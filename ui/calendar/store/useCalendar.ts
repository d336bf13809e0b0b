import { createContext, useContext, useEffect, useMemo } from 'react';
import { oneMinuteInMs, UserPreferences, useAppStatus } from '../../data';
import { host } from '../../kit';
import { CalendarStore, dayKeyOf } from './CalendarStore';
import type { CalendarEvent, UserCalendar } from './events';

export const CalendarStoreContext = createContext(new CalendarStore(new UserPreferences()));
export const useCalendarStore = () => useContext(CalendarStoreContext);

interface DayEvents {
  /** Absent until they are known. */
  events: readonly CalendarEvent[] | undefined;
  /** Those that are shown. */
  calendars: readonly UserCalendar[];
  /** They can't be read, and nothing is known from before. */
  hasFailed: boolean;
  readAgain(): Promise<void>;
}
/** What the chosen calendars have on a day, each event with its notes. */
export function useDayEvents(date: Date): DayEvents {
  const store = useCalendarStore();
  const state = store.use();
  const key = dayKeyOf(date);
  const { isConnected, days, calendars, hidden, links, missing } = state;
  const day = days[key];
  // Who comes back to the app sees what has changed in the meantime.
  const isActive = useAppStatus() === 'active';
  useEffect(() => {
    if (!isConnected || !isActive) return;
    const day = new Date(Number(key));
    void store.readDay(day);
    const follow = () => void store.follow(day);
    const timer = setInterval(follow, oneMinuteInMs);
    const stop = host().network.onChange((isReachable) => isReachable && follow());
    return () => {
      clearInterval(timer);
      stop();
    };
  }, [store, key, isConnected, isActive]);
  const shown = useMemo(
    () => calendars.filter(({ userCalendarExternalId }) => !hidden.includes(userCalendarExternalId)),
    [calendars, hidden],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the store reads the notes from the links
  const events = useMemo(
    () =>
      day?.events
        ?.filter(({ iCalendarUid }) => !hidden.includes(iCalendarUid))
        .map((event) => ({
          ...event,
          linkedNotes: store.noteIdsOf(event).map((noteGuid) => ({ noteGuid })),
        })),
    [day?.events, hidden, links, missing, store],
  );
  return {
    events,
    calendars: shown,
    hasFailed: day?.hasFailed === true && !events,
    async readAgain() {
      await store.refresh();
      await store.readDay(new Date(Number(key)), true);
    },
  };
}
