import { type ReactNode, useContext, useEffect, useMemo } from 'react';
import { useNavigationState, useNavigator } from '../app/navigation/controller';
import { CalendarConnectionContext } from '../app/shell/later';
import { isFirstScreenShown } from '../base/firstScreen';
import { lateComponent } from '../base/lateComponent';
import { focusedPath } from '../base/tree';
import { dateIsToday, onLastCall, useAppDidBecomeActive, useIsCalendarOn, useUserPreferences } from '../data';
import { CalendarContext } from '../services/calendar/CalendarProvider';
import { CalendarStore } from './store/CalendarStore';
import { CalendarStoreContext } from './store/useCalendar';

/** Loaded after the first screen. */
const CalendarReminders = lateComponent('CalendarReminders', () =>
  import('./reminders/CalendarReminders').then((file) => file.CalendarReminders),
);

/** Above all screens: those over the app, as the sheet of an event, read the same calendars. */
export const CalendarStoreProvider = ({ children }: { children: ReactNode }) =>
  useIsCalendarOn() ? <Provider>{children}</Provider> : children;

function Provider({ children }: { children: ReactNode }) {
  const preferences = useUserPreferences();
  const navigator = useNavigator();
  const store = useMemo(() => new CalendarStore(preferences), [preferences]);
  useEffect(() => onLastCall(async () => store.forgetKept()), [store]);
  // A note may have been thrown away, or brought back, on the screen from which people come.
  const isInSight = useNavigationState((tree) =>
    focusedPath(tree).some(({ name }) => name === 'Home' || name === 'CalendarStack'),
  );
  useEffect(() => {
    if (isInSight) void store.lookForNotes();
  }, [isInSight, store]);
  const { date, setDate } = useContext(CalendarContext);
  // Home is about today. On the calendar's own screen, people come back to the day that they had left.
  useAppDidBecomeActive(() => {
    const isOnHome = focusedPath(navigator.state).some(({ name }) => name === 'Home');
    if (isOnHome && !dateIsToday(date.getTime())) setDate(new Date());
  });
  const connection = useMemo(
    () => ({
      async connect() {
        const { connectToGoogleCalendar } = await import('./connect');
        if (await connectToGoogleCalendar(store))
          navigator.root.navigate('CalendarSetupStack', { newAccount: true });
      },
      async disconnect() {
        const { disconnectCalendar } = await import('./connect');
        await disconnectCalendar(store);
      },
    }),
    [store, navigator],
  );
  return (
    <CalendarStoreContext.Provider value={store}>
      <CalendarConnectionContext.Provider value={connection}>
        {children}
        {isFirstScreenShown.use() && <CalendarReminders />}
      </CalendarConnectionContext.Provider>
    </CalendarStoreContext.Provider>
  );
}
