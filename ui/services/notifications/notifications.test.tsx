/*
 * Runs both providers over a test data layer and looks at what the test device holds for
 * announcement. The helper open mounts them with given reminders, chats and preferences, skips the
 * initial wait, and returns the device's notifications, the counts on the screen and ways to
 * change the service's answers. Reminders are set relative to noon of the real day, so they fall
 * on the intended side of midnight at whatever hour the tests run.
 */
import { useContext } from 'react';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { NotificationType } from '../../../host/types';
import { Navigator, NavigatorContext } from '../../app/navigation/controller';
import { AppNavigationContext } from '../../app/shell/AppNavigation';
import { DueRemindersContext, NotificationsContext } from '../../app/shell/later';
import { destroyWatcherCache } from '../../data/client';
import {
  MaybeBoolean,
  UserPreferenceKeys,
  UserPreferences,
  UserPreferencesContext,
} from '../../data/preferences';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { DueRemindersProvider } from './DueRemindersProvider';
import { NotificationProvider } from './NotificationProvider';

const noon = new Date().setHours(12, 0, 0, 0);
const aDay = 24 * 60 * 60 * 1000;
/**
 * The id "a" gives the snippet "A · more", from which the tests expect the title "A".
 */
const note = (id: string, notebook: string, reminderTime = noon) => ({
  id,
  // Without a title, it goes by its first line.
  label: 'Untitled',
  isUntitled: true,
  snippet: `${id.toUpperCase()} · more`,
  parent: { id: notebook },
  Attributes: { Reminder: { reminderTime } },
});

/**
 * Puts both counts into one text, so a single comparison covers them: [3,{"x":2,"y":1}] means
 * three reminders today, two of them in notebook x and one in y.
 */
function Counts() {
  const { notebookReminderCounts } = useContext(DueRemindersContext);
  const { dueRemindersCount } = useContext(NotificationsContext);
  return <Text testID="counts">{JSON.stringify([dueRemindersCount, notebookReminderCounts])}</Text>;
}

/**
 * By default nothing in the chat has been read. When both message ids are equal, everything has.
 */
const chat = (id: string, maxMessageID: string, maxReadMessageID = '', lastMessageSentAt = noon) => ({
  id,
  maxMessageID,
  maxReadMessageID,
  lastMessageSentAt,
});

async function open(
  first: ReturnType<typeof note>[],
  chats: ReturnType<typeof chat>[] = [],
  announcedUntil = 0,
) {
  // Only the timeouts are faked: the initial wait can be skipped while the date stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The answers below read these two variables at each request, so answer and chatsAre replace
  // them first and then push.
  let list = first;
  let threads = chats;
  // Results kept from an earlier opening could otherwise turn up in this one; one of the tests
  // opens twice.
  destroyWatcherCache();
  const { push } = testDataLayer({
    NoteList({ startTime, endTime }) {
      const due = list.filter(({ Attributes: { Reminder } }) => {
        // Both ends belong to the window, since the provider gives the last millisecond of today
        // as its end.
        return Reminder.reminderTime >= Number(startTime) && Reminder.reminderTime <= Number(endTime);
      });
      return { count: due.length, list: due };
    },
    ThreadList: ({ startTime }) => ({
      list: threads.filter(({ lastMessageSentAt }) => lastMessageSentAt >= Number(startTime)),
    }),
    ProfileList: () => ({ list: [{ id: 'zoe', isBlocked: true, relatedIdentities: [] }] }),
    // Message z1 is by zoe, who is blocked in the profiles above; all others are by ben.
    Message: ({ messageID }) => ({ id: messageID, creator: messageID === 'z1' ? 'zoe' : 'ben' }),
  });
  const userPrefs = new UserPreferences();
  userPrefs.setValue(MaybeBoolean.True, UserPreferenceKeys.WorkChatEnabled);
  userPrefs.setValue(announcedUntil, UserPreferenceKeys.RemindersAnnouncedUntil);
  // Left over from an earlier run, and noted both in the preferences and on the device: "old" from
  // long ago, "late" from noon yesterday.
  const scheduled = { old: 1, late: noon - aDay };
  const pending = Object.entries(scheduled).map(([noteId, sendAt]) => [
    noteId,
    { noteId, noteTitle: noteId.toUpperCase(), sendAt },
  ]);
  userPrefs.setValue(Object.fromEntries(pending), UserPreferenceKeys.PendingReminderNotifications);
  const opened: string[] = [];
  const actions = { showNoteEditor: async (id: string) => void opened.push(id) };
  const navigator = new Navigator(
    { Main: { Screens: { Home: null, WorkChatThreadView: null } }, CalendarStack: null },
    null,
  );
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
  // The device comes with the screen, so this can't happen sooner. It still precedes the timeouts,
  // so the leftovers are there when the reminders arrive.
  for (const [id, sendAt] of Object.entries(scheduled))
    notifications.set(id, { payload: id, message: '', type: 0, sendAt });
  // Lets the patience of 5000 ms run out at once; from then on the tests run in real time.
  vi.advanceTimersByTime(5000);
  vi.useRealTimers();
  const counts = () => screen.getByTestId('counts').element().textContent;
  const answer = (next: typeof first) => {
    list = next;
    return push();
  };
  const chatsAre = (...next: typeof chats) => {
    threads = next;
    return push();
  };
  return { ...screen, notifications, counts, answer, chatsAre, opened, navigator, userPrefs };
}

test('each reminder of today is counted and announced, until it is done or its owner leaves', async () => {
  const { notifications, counts, answer, unmount } = await open([
    note('a', 'x'),
    note('b', 'x'),
    note('c', 'y'),
  ]);
  await expect.poll(counts).toBe('[3,{"x":2,"y":1}]');
  // The leftovers "old" and "late" are gone, because neither is among the open reminders.
  expect([...notifications.keys()]).toEqual(['a', 'b', 'c']);
  expect(notifications.get('a')).toMatchObject({ message: 'Reminder due for A', payload: 'a', sendAt: noon });
  // Two are done and the third is a minute later: it must replace its old notification, not add a
  // second.
  await answer([note('a', 'x', noon + 60_000)]);
  await expect.poll(counts).toBe('[1,{"x":1}]');
  expect([...notifications].map(([id, { sendAt }]) => [id, sendAt])).toEqual([['a', noon + 60_000]]);
  await unmount();
  expect(notifications.size).toBe(0);
});

// The number says how many days before today's noon the last announcement reached. The reminders
// are two days old, so 3 ends a day before them and 2.1 about two and a half hours before: in both
// cases they are still untold.
test.each([
  ['was not opened that day', 3],
  ['was closed before that hour', 2.1],
])('what fell due two days ago, when the app %s, is told once, in one message', async (_, daysAgo) => {
  const missed = [note('a', 'x', noon - 2 * aDay), note('b', 'x', noon - 2 * aDay), note('c', 'x')];
  const { getByText, userPrefs, unmount } = await open(missed, [], noon - daysAgo * aDay);
  // The third note is due today, so it is not part of the message.
  await expect.element(getByText('Reminders (2): A · B')).toBeVisible();
  // The first run has moved this mark on. Opening again from it must not tell of the same two
  // reminders.
  const until = userPrefs.numberFor(UserPreferenceKeys.RemindersAnnouncedUntil);
  await unmount();
  const again = await open(missed, [], until);
  // Waits until the reminders have been read; before that, a missing message would prove nothing.
  await expect.poll(again.counts).toMatch('[1,');
  expect(again.getByText('Reminders (2)').query()).toBeNull();
});

test('what rang yesterday stays in sight until it is done, and is no reminder of today', async () => {
  const { notifications, counts, answer } = await open([note('late', 'x', noon - aDay), note('a', 'x')]);
  await expect.poll(counts).toBe('[1,{"x":1}]');
  // "late" is still open and so keeps its place on the device, ahead of the newly added "a".
  expect([...notifications.keys()]).toEqual(['late', 'a']);
  await answer([note('a', 'x')]);
  await expect.poll(() => [...notifications.keys()]).toEqual(['a']);
});

test('a tap opens the note, also from what the app says itself because the device may not', async () => {
  const { device, opened, navigator, getByRole } = await open([]);
  const tap = (localNotificationType: number, payload: string) =>
    device.attention.emit('NotificationTapEvent', { localNotificationType, payload });
  tap(NotificationType.Note, 'a');
  tap(NotificationType.TaskReminder, 'b');
  // Without a note id there is nothing to open, so the list below stays at two.
  tap(NotificationType.TaskReminder, '');
  expect(opened).toEqual(['a', 'b']);
  tap(NotificationType.Event, '5');
  // The payload arrives as text and has to reach the route as a number.
  expect(navigator.state.routes.at(-1)).toMatchObject({ name: 'CalendarStack', params: { scrollTo: 5 } });
  const unshown = { localNotificationType: NotificationType.TaskReminder, payload: 'c', message: 'Pack' };
  device.attention.emit('NotificationUnshownEvent', unshown);
  await expect.element(getByRole('dialog')).toHaveTextContent('Pack');
  await getByRole('button', { name: 'Open note' }).click();
  expect(opened).toEqual(['a', 'b', 'c']);
});

test('a new message is announced once, unless its chat is in front or its writer is blocked', async () => {
  // Two of these are to be announced: "new", and "evening", whose message from yesterday still
  // lies in the period asked for. "read" has been read to its end, and "blocked" comes from zoe.
  const { notifications, chatsAre, navigator, unmount } = await open(
    [],
    [
      chat('new', 'b1'),
      chat('evening', 'b0', '', noon - aDay),
      chat('read', 'b2', 'b2'),
      chat('blocked', 'z1'),
    ],
  );
  // Leaves out the two reminders that open puts on the device, as only chats matter here.
  const announced = () => [...notifications.keys()].filter((id) => id !== 'old' && id !== 'late');
  await expect.poll(announced).toEqual(['new', 'evening']);
  // Emptied so that a repeat would show: "new" comes again below with the same last message, b1.
  notifications.clear();
  // With this thread in front, its message b3 stays silent and only "other" is announced.
  navigator.root.push('WorkChatThreadView', { threadID: 'shown' });
  await chatsAre(chat('new', 'b1'), chat('shown', 'b3'), chat('other', 'b4'));
  await expect.poll(announced).toEqual(['other']);
  await unmount();
  // Leaving takes back the announcements of chats too, not just those of reminders.
  expect(announced()).toEqual([]);
});
