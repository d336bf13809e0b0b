import type { ReactNode } from 'react';
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { UserPreferenceKeys, UserPreferences } from '../data';
import { show } from '../kit/testScreen';
import { Framed } from '../notes/testFramed';
import { CalendarContext, CalendarView } from '../services/calendar/CalendarProvider';
import { CalendarScreen } from './CalendarScreen';
import { CalendarStore, dayKeyOf } from './store/CalendarStore';
import { calendarEventsQuery } from './store/events';
import { CalendarStoreContext } from './store/useCalendar';

test('a day that was drawn below another screen begins at its hour once it is seen', async () => {
  vi.spyOn(calendarEventsQuery, 'execute').mockResolvedValue([]);
  const date = new Date(2026, 11, 23, 15);
  const preferences = new UserPreferences();
  preferences.setValue({ calendars: [], days: { [dayKeyOf(date)]: [] } }, UserPreferenceKeys.CalendarKept);
  const calendar = {
    date,
    setDate() {},
    selectedView: CalendarView.Timeline,
    setSelectedView() {},
    calendarEventsCanvasWidth: 300,
    calendarContainerWidth: 358,
    eventsLoading: false,
    setEventsLoading() {},
  };
  const store = new CalendarStore(preferences);
  const day = (display: 'none' | 'flex'): ReactNode => (
    <CalendarStoreContext value={store}>
      <CalendarContext value={calendar}>
        <View style={{ display, height: 700 }}>
          <Framed Content={CalendarScreen} />
        </View>
      </CalendarContext>
    </CalendarStoreContext>
  );
  const { redraw, getByText } = await show(day('none'));
  await redraw(day('flex'));
  await expect.element(getByText('2 PM', { exact: true })).toBeInViewport();
  await expect.element(getByText('1 AM', { exact: true })).not.toBeInViewport();
});
