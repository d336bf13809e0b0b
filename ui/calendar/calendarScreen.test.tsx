/*
 * Draws the calendar's screen, widget, event sheet and settings in a browser and checks what
 * people then see or can tap. The tests fill just the contexts that the drawn component needs,
 * with a store from `storeWith` and a fixed day from `calendarOn` where the calendar itself is
 * drawn. Events reach the screen from two sides: what the preferences already hold, and what the
 * spied `calendarEventsQuery` answers, refuses or leaves pending. Spies are set before `show`,
 * since drawing may start a read.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { NotFoundError } from '../../core/errors';
import { Navigator, NavigatorContext } from '../app/navigation/controller';
import { CalendarConnectionContext } from '../app/shell/later';
import {
  createNoteMutation,
  noteInTrashQuery,
  UserPreferenceKeys,
  UserPreferences,
  UserPreferencesContext,
} from '../data';
import { show, wait } from '../kit/testScreen';
import { Framed } from '../notes/testFramed';
import { CalendarContext, CalendarView } from '../services/calendar/CalendarProvider';
import { CalendarScreen } from './CalendarScreen';
import { CalendarBottomSheet } from './event/CalendarBottomSheet';
import { CalendarNotificationSettingsScreen } from './settings/CalendarNotificationSettingsScreen';
import { CalendarSettingsScreen } from './settings/CalendarSettingsScreen';
import { CalendarNotificationScreenType } from './settings/calendarConfig';
import { CalendarStore, dayKeyOf } from './store/CalendarStore';
import { type CalendarEvent, calendarEventsQuery } from './store/events';
import { testEvent } from './store/testEvent';
import { CalendarStoreContext } from './store/useCalendar';
import { CalendarWidget } from './widget/CalendarWidget';

/**
 * A calendar context that stands still: its setters do nothing, so the drawn day remains `date`
 * whatever the component asks for.
 */
const calendarOn = (date: Date) => ({
  date,
  // The unused parameter gives spies on this method a typed first argument, which the test of the
  // morning reads from `lastCall`.
  setDate(_date: Date) {},
  selectedView: CalendarView.Timeline,
  setSelectedView() {},
  calendarEventsCanvasWidth: 300,
  calendarContainerWidth: 358,
});
/**
 * Puts the events into fresh preferences, under the key of their day, before the store is made
 * from them. Without events the day is still kept, as an empty list, which differs from a day that
 * was never read.
 */
function storeWith(date: Date, events: readonly CalendarEvent[] = []): CalendarStore {
  const preferences = new UserPreferences();
  const days = { [dayKeyOf(date)]: events };
  preferences.setValue({ calendars: [], days }, UserPreferenceKeys.CalendarKept);
  return new CalendarStore(preferences);
}

test('a day that was drawn below another screen begins with its first event once it is seen', async () => {
  // With the network failing, what is drawn can come only from the kept day.
  vi.spyOn(calendarEventsQuery, 'execute').mockRejectedValue(new Error('No network'));
  const date = new Date(2026, 11, 23);
  const calendar = calendarOn(date);
  const store = storeWith(date, [testEvent('Tea', '15:00', '16:00'), testEvent('Choir', '19:00', '20:00')]);
  // The same tree for both drawings, with `display` as the one difference, so that the second is
  // an update and not a new screen.
  const day = (display: 'none' | 'flex'): ReactNode => (
    <CalendarStoreContext value={store}>
      <CalendarContext value={calendar}>
        <View style={{ display, height: 700 }}>
          <Framed Content={CalendarScreen} />
        </View>
      </CalendarContext>
    </CalendarStoreContext>
  );
  // Under `display: none` nothing has a size, so a scroll position set at this point can't hold.
  const { redraw, getByText } = await show(day('none'));
  await redraw(day('flex'));
  // Tea at 15:00 is the first event, so 2 PM has to be in view and 1 AM, near the top of the day,
  // scrolled out of it.
  await expect.element(getByText('2 PM', { exact: true })).toBeInViewport();
  await expect.element(getByText('1 AM', { exact: true })).not.toBeInViewport();
});

test('an event leads to its note from the moment that the note is on the device', async () => {
  const date = new Date(2026, 11, 23, 15);
  // The event as the service sends it, from 15:00 to 16:00 (3,600,000 ms later), without a word
  // about notes. The link comes solely from `attachNoteToEvent` below.
  const sent = { id: 'choir', summary: 'Choir', start: date.getTime(), end: date.getTime() + 3_600_000 };
  vi.spyOn(calendarEventsQuery, 'execute').mockResolvedValue([sent] as never);
  // A note that isn't found stands for one that has yet to reach this device.
  const inTrash = vi.spyOn(noteInTrashQuery, 'execute').mockRejectedValue(new NotFoundError('songs', 'Note'));
  const store = storeWith(date);
  store.attachNoteToEvent(testEvent('choir', '15:00', '16:00'), 'songs', false);
  const { getByRole } = await show(
    <CalendarStoreContext value={store}>
      <CalendarContext value={calendarOn(date)}>
        <Framed Content={CalendarScreen} />
      </CalendarContext>
    </CalendarStoreContext>,
  );
  await expect.element(getByRole('button', { name: 'Create note: Choir' })).toBeInTheDocument();
  // From now on the note is found and isn't in the trash. The day must be read again for the tile
  // to change from creating to opening.
  inTrash.mockResolvedValue(false);
  await store.readDay(date, true);
  await expect.element(getByRole('button', { name: 'Open note: Choir' })).toBeInTheDocument();
});

test('an account without calendars can be disconnected', async () => {
  const { getByRole } = await show(
    <CalendarConnectionContext value={{ async connect() {}, async disconnect() {} }}>
      <CalendarStoreContext value={storeWith(new Date())}>
        <CalendarSettingsScreen />
      </CalendarStoreContext>
    </CalendarConnectionContext>,
  );
  await expect.element(getByRole('button', { name: 'Google' })).toBeEnabled();
});

test('a double tap makes one note for an event', async () => {
  vi.spyOn(calendarEventsQuery, 'execute').mockRejectedValue(new Error('No network'));
  // This promise never settles, so the second tap comes while the first note is still being made.
  const create = vi.spyOn(createNoteMutation, 'execute').mockReturnValue(new Promise(() => {}));
  const date = new Date(2026, 11, 23);
  const { getByRole } = await show(
    <CalendarStoreContext value={storeWith(date, [testEvent('Tea', '15:00', '16:00')])}>
      <CalendarContext value={calendarOn(date)}>
        <Framed Content={CalendarScreen} />
      </CalendarContext>
    </CalendarStoreContext>,
  );
  await getByRole('button', { name: 'Create note: Tea' }).dblClick();
  await expect.poll(() => create.mock.calls.length).toBe(1);
});

test('a day with 25 hours shows what happens in the last', async () => {
  // The type is narrowed by hand to the one method that is used here.
  const browser = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  const setZone = (timezoneId: string) => browser.send('Emulation.setTimezoneOverride', { timezoneId });
  await setZone('Europe/Berlin');
  // The zone belongs to the browser page, not to this test, so it is set back even if an
  // expectation fails.
  onTestFinished(() => setZone(''));
  vi.spyOn(calendarEventsQuery, 'execute').mockRejectedValue(new Error('No network'));
  // Clocks in Berlin go back on 25 October 2026. The zone has to be set before this date is made,
  // since its midnight depends on it.
  const date = new Date(2026, 9, 25);
  // On this day 23:00 is already 24 hours after midnight, so a grid of 24 hours would end just
  // where the event begins. Hour 24 rolls over to midnight of the 26th.
  const [startTimestamp, endTimestamp] = [23, 24].map((hour) => new Date(2026, 9, 25, hour).getTime());
  const late = testEvent('Night train', '23:00', '23:59', { startTimestamp, endTimestamp });
  const { getByRole } = await show(
    <CalendarStoreContext value={storeWith(date, [late])}>
      <CalendarContext value={calendarOn(date)}>
        <Framed Content={CalendarScreen} />
      </CalendarContext>
    </CalendarStoreContext>,
  );
  await expect.element(getByRole('button', { name: 'Create note: Night train' })).toBeInTheDocument();
});

/**
 * Takes the whole context rather than a date, so that a test can spy on its `setDate` before
 * drawing.
 */
const widgetWith = (calendar: ReturnType<typeof calendarOn>) => (
  <CalendarStoreContext value={storeWith(calendar.date)}>
    <CalendarContext value={calendar}>
      <CalendarWidget
        title="Calendar"
        widgetData={{ id: 'w', widgetType: 'Calendar' } as never}
        widgetIndex={1}
        hideDivider
      />
    </CalendarContext>
  </CalendarStoreContext>
);

// Both rows begin with yesterday. At 18:00 the date has a time of day and must move on to today
// (0); at midnight it counts as chosen and must stay on yesterday (-1).
test.each([
  ['the new day', 18, 0],
  ['the day that they had chosen', 0, -1],
])('who comes back in the morning sees %s', async (_, hour, expected) => {
  vi.spyOn(calendarEventsQuery, 'execute').mockResolvedValue([]);
  const now = new Date();
  // On the first of a month, `getDate() - 1` is 0, which `Date` turns into the last day of the
  // month before.
  const date = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1, hour);
  const calendar = calendarOn(date);
  const setDate = vi.spyOn(calendar, 'setDate');
  await show(widgetWith(calendar));
  const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() + expected);
  // Until the first call `lastCall` is undefined and the poll goes on. Day keys are compared, so
  // the time of day doesn't matter.
  await expect.poll(() => setDate.mock.lastCall && dayKeyOf(setDate.mock.lastCall[0])).toBe(dayKeyOf(day));
});

test.each([
  ['No events today', 0],
  ['No events on this day', 3],
])('Home says “%s” of the day that it shows', async (said, daysAhead) => {
  vi.spyOn(calendarEventsQuery, 'execute').mockResolvedValue([]);
  const now = new Date();
  const date = new Date(now.getFullYear(), now.getMonth(), now.getDate() + daysAhead, 12);
  const { getByText } = await show(widgetWith(calendarOn(date)));
  // The pattern fits both sentences, so a wrong one fails by its words and not as a missing
  // element.
  await expect.element(getByText(/^No .*events/)).toHaveTextContent(said);
});

test('the date and its arrows stay while another day is read', async () => {
  // The 23rd is kept but the 24th is shown, and its read never ends, so the screen stays in the
  // state between two days.
  vi.spyOn(calendarEventsQuery, 'execute').mockReturnValue(new Promise(() => {}));
  const known = new Date(2026, 11, 23);
  const { getByRole } = await show(
    <CalendarStoreContext value={storeWith(known)}>
      <CalendarContext value={calendarOn(new Date(2026, 11, 24))}>
        <Framed Content={CalendarScreen} />
      </CalendarContext>
    </CalendarStoreContext>,
  );
  await expect.element(getByRole('button', { name: 'Next day' })).toBeVisible();
});

// Text can be too long in two ways: 480 characters without a single space to break at, or four
// short lines.
test.each([
  ['Key at the desk.', false],
  ['入口で名札を受け取ってください。'.repeat(30), true],
  ['One\nTwo\nThree\nFour', true],
])('the rest of “%s” is offered: %s', async (description, isLong) => {
  const event = testEvent('Meeting', '15:00', '16:00', { description });
  const { getByText } = await show(
    <NavigatorContext value={new Navigator({ Home: null })}>
      <CalendarBottomSheet />
    </NavigatorContext>,
    { params: { event } },
  );
  await expect.element(getByText(/Key|入口|One/)).toBeVisible();
  // Without this pause, the short text could pass merely because the button hadn't been drawn yet.
  await wait(100);
  expect(getByText('See more').query() !== null).toBe(isLong);
});

test('a reminder that moves to another device keeps its time, though it was off in between', async () => {
  const { getByRole } = await show(
    <UserPreferencesContext value={{ userPrefs: new UserPreferences() }}>
      <CalendarNotificationSettingsScreen />
    </UserPreferencesContext>,
    { params: { type: CalendarNotificationScreenType.TakeNote } },
  );
  const time = getByRole('radio', { name: '10 min before start' });
  await time.click();
  // The order matters: Desktop goes off first, so for a moment no device is chosen, and then
  // Mobile goes on.
  for (const name of ['Desktop', 'Mobile']) await getByRole('switch', { name }).click();
  await expect.element(time).toBeChecked();
});
