import { useContext } from 'react';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { NotificationType } from '../../../host/types';
import { Navigator, NavigatorContext } from '../../app/navigation/controller';
import { AppNavigationContext } from '../../app/shell/AppNavigation';
import { DueRemindersContext, NotificationsContext } from '../../app/shell/later';
import { UserPreferenceKeys, UserPreferences, UserPreferencesContext } from '../../data/preferences';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { DueRemindersProvider } from './DueRemindersProvider';
import { NotificationProvider } from './NotificationProvider';

const noon = new Date().setHours(12, 0, 0, 0);
const note = (id: string, notebook: string, reminderTime = noon) => ({
  id,
  label: id.toUpperCase(),
  parent: { id: notebook },
  Attributes: { Reminder: { reminderTime } },
});

function Counts() {
  const { notebookReminderCounts } = useContext(DueRemindersContext);
  const { dueRemindersCount } = useContext(NotificationsContext);
  return <Text testID="counts">{JSON.stringify([dueRemindersCount, notebookReminderCounts])}</Text>;
}

async function open(first: ReturnType<typeof note>[]) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  let list = first;
  const { push } = testDataLayer({ NoteList: () => ({ count: list.length, list }) });
  const userPrefs = new UserPreferences();
  const stale = { noteId: 'old', noteTitle: 'Old', sendAt: 1 };
  userPrefs.setValue({ old: stale }, UserPreferenceKeys.PendingReminderNotifications);
  const opened: string[] = [];
  const actions = { showNoteEditor: async (id: string) => void opened.push(id) };
  const navigator = new Navigator({ Home: null, CalendarStack: null }, null);
  const screen = await show(
    <NavigatorContext value={navigator}>
      <AppNavigationContext value={actions as never}>
        <UserPreferencesContext.Provider value={{ userPrefs }}>
          <DueRemindersProvider>
            <NotificationProvider>
              <Counts />
            </NotificationProvider>
          </DueRemindersProvider>
        </UserPreferencesContext.Provider>
      </AppNavigationContext>
    </NavigatorContext>,
  );
  const { notifications } = screen.device.attention;
  notifications.set('old', { payload: 'old', message: '', type: 0, sendAt: 1 });
  vi.advanceTimersByTime(5000);
  vi.useRealTimers();
  const counts = () => screen.getByTestId('counts').element().textContent;
  const answer = (next: typeof first) => {
    list = next;
    return push();
  };
  return { ...screen, notifications, counts, answer, opened, navigator };
}

test('each reminder of today is counted and announced, until it is done or its owner leaves', async () => {
  const { notifications, counts, answer, unmount } = await open([
    note('a', 'x'),
    note('b', 'x'),
    note('c', 'y'),
  ]);
  await expect.poll(counts).toBe('[3,{"x":2,"y":1}]');
  expect([...notifications.keys()]).toEqual(['a', 'b', 'c']);
  expect(notifications.get('a')).toMatchObject({ message: 'Reminder due for A', payload: 'a', sendAt: noon });
  await answer([note('a', 'x', noon + 60_000)]);
  await expect.poll(counts).toBe('[1,{"x":1}]');
  expect([...notifications].map(([id, { sendAt }]) => [id, sendAt])).toEqual([['a', noon + 60_000]]);
  await unmount();
  expect(notifications.size).toBe(0);
});

test('a tap opens the note, also from what the app says itself because the device may not', async () => {
  const { device, opened, navigator, getByRole } = await open([]);
  const tap = (localNotificationType: number, payload: string) =>
    device.attention.emit('NotificationTapEvent', { localNotificationType, payload });
  tap(NotificationType.Note, 'a');
  tap(NotificationType.TaskReminder, 'b');
  tap(NotificationType.TaskReminder, '');
  expect(opened).toEqual(['a', 'b']);
  tap(NotificationType.Event, '5');
  expect(navigator.state.routes.at(-1)).toMatchObject({ name: 'CalendarStack', params: { scrollTo: 5 } });
  const unshown = { localNotificationType: NotificationType.TaskReminder, payload: 'c', message: 'Pack' };
  device.attention.emit('NotificationUnshownEvent', unshown);
  await expect.element(getByRole('dialog')).toHaveTextContent('Pack');
  await getByRole('button', { name: 'Open note' }).click();
  expect(opened).toEqual(['a', 'b', 'c']);
});
