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

/** This is above all screens, since those over the app, such as an event's sheet, need the same data. */
export const CalendarStoreProvider = ({ children }: { children: ReactNode }) =>
  useIsCalendarOn() ? <Provider>{children}</Provider> : children;

function Provider({ children }: { children: ReactNode }) {
  const preferences = useUserPreferences();
  const navigator = useNavigator();
  const store = useMemo(() => new CalendarStore(preferences), [preferences]);
  useEffect(() => onLastCall(async () => store.forgetKept()), [store]);
  // On other screens, notes may have been moved to the trash or restored.
  const isInSight = useNavigationState((tree) =>
    focusedPath(tree).some(({ name }) => name === 'Home' || name === 'CalendarStack'),
  );
  useEffect(() => {
    if (isInSight) void store.lookForNotes();
  }, [isInSight, store]);
  const { date, setDate } = useContext(CalendarContext);
  // Home always returns to today. The calendar's own screen stays on the day that the user has left.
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
