/*
 * Runs `localNotifications` with a clock that the tests move and a `Notification` that only
 * records what it is given. Each call of `localNotifications` plays a window or a new start of the
 * app, and all of them share the entries stored under one key. Storage and locks still take real
 * time, so the tests alternate between moving the clock and waiting for the lock.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { keyValue } from './keyValue';
import { localNotifications } from './notifications';

const HOUR = 3_600_000;
/**
 * What was shown, oldest first. The code under test sets `onclick`, which a test calls to tap.
 */
const shown: { message: string; options: NotificationOptions; onclick?: () => void }[] = [];
class FakeNotification {
  static permission = 'granted';
  message: string;
  options: NotificationOptions;
  constructor(message: string, options: NotificationOptions) {
    this.message = message;
    this.options = options;
    shown.push(this);
  }
}
const messages = () => shown.map(({ message }) => message);
/** Until all windows have done what they were asked for. */
const settled = () => navigator.locks.request('settings LocalNotifications', () => {});
/**
 * The first wait lets changes reach the entries and set their timer before the clock moves. The
 * second lets what the timers started come to its end.
 */
const wait = async (time: number) => {
  await settled();
  await vi.advanceTimersByTimeAsync(time);
  await settled();
};

beforeEach(async () => {
  await keyValue.removeItem('LocalNotifications');
  // Emptied in place, since `FakeNotification` pushes to this same array.
  shown.length = 0;
  vi.stubGlobal('Notification', FakeNotification);
  // Without a registration, `showOnDevice` uses `new Notification`, and so the class above.
  vi.spyOn(navigator.serviceWorker, 'getRegistration').mockResolvedValue(undefined);
  // Months count from 0, so this is noon on 5 May, twelve hours before the next day.
  vi.useFakeTimers({ now: new Date(2026, 4, 5, 12) });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('a notification is shown once when it is due, though each start schedules it anew', async () => {
  const first = localNotifications();
  const due = Date.now() + HOUR;
  const schedule = (device: typeof first) => device.displayNotification('a', 'note', 'Water', 0, due);
  schedule(first);
  first.displayNotification('b', 'note', 'Gone', 0, due);
  first.removeNotificationById('b');
  await wait(HOUR - 1);
  expect(messages()).toEqual([]);
  await wait(1);
  expect(messages()).toEqual(['Water']);

  const second = localNotifications();
  // The entry has been shown, so it is kept with an empty message. When it is scheduled again for
  // the same time, it is therefore known as shown.
  second.removeNotificationById('a');
  schedule(second);
  await wait(HOUR);
  expect(messages()).toEqual(['Water']);
  // Now, and again now.
  for (const message of ['New', 'Newer']) second.displayNotification('c', 'thread', message, 1, 0);
  await wait(0);
  // With a `sendAt` of 0 the present time is stored, which never equals the 0 of the next call. So
  // 'Newer' isn't taken for something already shown.
  expect(messages()).toEqual(['Water', 'New', 'Newer']);
  expect(shown.at(-1)!.options).toMatchObject({ tag: 'c', renotify: true });
});

test('of two windows one shows what is due, or tells it where the app runs if the device may not', async () => {
  const [waiting, running] = [localNotifications(), localNotifications()];
  const due = Date.now() + HOUR;
  running.displayNotification('a', 'note', 'Water', 0, due);
  waiting.displayNotification('b', 'note', 'Rest', 0, due + HOUR);
  await wait(HOUR);
  // Both windows wake, but the first to change the entries marks 'a' as shown, and the other reads
  // that.
  expect(messages()).toEqual(['Water']);

  FakeNotification.permission = 'denied';
  onTestFinished(() => void (FakeNotification.permission = 'granted'));
  const told: string[] = [];
  // 'Rest' falls due while nobody listens, so `show` returns false and the entry stays unshown for
  // a later try.
  await wait(HOUR);
  running.on('NotificationUnshownEvent', ({ message }) => told.push(message));
  running.applicationDidLoad();
  waiting.applicationDidLoad();
  await settled();
  expect(told).toEqual(['Rest']);
});

test('what fell due while the app was closed is shown soon after its start, unless it is a day old or taken back by then', async () => {
  const before = localNotifications();
  before.displayNotification('a', '', 'Soon', 0, Date.now() + 30 * HOUR);
  before.displayNotification('b', '', 'Old', 0, Date.now() + HOUR);
  before.displayNotification('c', '', 'Done', 0, Date.now() + 30 * HOUR);
  await settled();
  // Closes the app, as far as its timers go. At 31 hours 'a' is one hour late and 'b' 30, which is
  // more than a day.
  vi.clearAllTimers();
  vi.setSystemTime(Date.now() + 31 * HOUR);
  const after = localNotifications();
  after.applicationDidLoad();
  // After a start, overdue entries wait 3000 ms for news. At 2000 'c' can still be taken back, and
  // at 3000 'a' is shown.
  await wait(2000);
  after.removeNotificationById('c');
  await wait(1000);
  expect(messages()).toEqual(['Soon']);
});

test('what falls due is shown at once, though the timers of a hidden page come a minute late', async () => {
  localNotifications().displayNotification('a', 'note', 'Water', 0, Date.now() + HOUR);
  await wait(HOUR - 1);
  // The timer now goes off a minute late. That is less than the two minutes of `AWAY_MS`, so it
  // doesn't count as a time away and nothing waits for news.
  vi.setSystemTime(Date.now() + 60_000);
  await wait(1);
  expect(messages()).toEqual(['Water']);
});

test('what is scheduled or taken back while the settings can’t be read stays so, and is shown once', async () => {
  const due = Date.now() + HOUR;
  localNotifications().displayNotification('a', 'note', 'Taken back', 0, due);
  await settled();
  vi.clearAllTimers();
  vi.spyOn(keyValue, 'getItem').mockRejectedValueOnce(new Error('The database is busy'));
  const device = localNotifications();
  device.removeNotificationById('a');
  device.displayNotification('b', 'note', 'Now', 0, 0);
  device.displayNotification('c', 'note', 'Water', 0, due);
  await wait(HOUR);
  // The failed read leaves the edits in `unkept`, and the next good read repeats them over the
  // stored entries, where 'a' still stands. 'Now' isn't shown again, because the repeated edit
  // sets the same entry object, already marked as shown.
  expect(messages()).toEqual(['Now', 'Water']);
});

test('what a clock that was days ahead has passed over is shown at its time', async () => {
  const now = Date.now();
  const device = localNotifications();
  device.displayNotification('a', 'note', 'Take the pills', 0, now + HOUR);
  device.displayNotification('b', 'note', 'Taken back', 0, now + HOUR);
  // The clock jumps 90 and 91 hours ahead and then back, with a check at each stop. In the end 'a'
  // lies an hour ahead again and has to wait for its time.
  for (const time of [now + 90 * HOUR, now + 91 * HOUR, now]) {
    vi.setSystemTime(time);
    document.dispatchEvent(new Event('visibilitychange'));
    device.removeNotificationById('b');
    await settled();
  }
  await wait(HOUR);
  // Those of other tests still listen.
  expect(messages().filter((message) => message.startsWith('Tak'))).toEqual(['Take the pills']);
});

test('a flight to the west brings another day, though its date is the same', async () => {
  const devtools = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  const setZone = (timezoneId: string) => devtools.send('Emulation.setTimezoneOverride', { timezoneId });
  onTestFinished(() => setZone(''));
  await setZone('Etc/GMT-2');
  vi.setSystemTime(Date.UTC(2026, 4, 5, 12));
  const heard = vi.fn();
  localNotifications().on('DateChangedEvent', heard);
  // The signs in these names are reversed: noon UTC was 14:00 at UTC+2 and is now 04:00 at UTC-8,
  // both on 5 May. But the day began at 22:00 UTC before and begins at 08:00 UTC now, and that is
  // what is compared.
  await setZone('Etc/GMT+8');
  document.dispatchEvent(new Event('visibilitychange'));
  expect(heard).toHaveBeenCalledOnce();
});

test('a tap waits for somebody who listens, and a new day is told', async () => {
  const device = localNotifications();
  const heard: unknown[] = [];
  device.on('NotificationTapEvent', (tap) => heard.push(tap));
  device.on('DateChangedEvent', () => heard.push('day'));
  device.displayNotification('a', 'note 7', 'Water', 2, 0);
  await wait(0);
  shown[0]!.onclick!();
  // Before `applicationDidLoad`, a tap is only put in the queue.
  expect(heard).toEqual([]);
  device.applicationDidLoad();
  await settled();
  expect(heard).toEqual([{ localNotificationType: 2, payload: 'note 7' }]);
  await wait(12 * HOUR);
  expect(heard.at(-1)).toBe('day');
});

test('a new day is told although something is shown before its first check', async () => {
  const device = localNotifications();
  const heard = vi.fn();
  device.on('DateChangedEvent', heard);
  await settled();
  // Moves the clock to midnight without running the timer that was set for it. Showing 'a' then
  // replaces that timer, so `showDue` itself has to tell the new day.
  vi.setSystemTime(new Date(2026, 4, 6));
  device.displayNotification('a', 'note', 'Water', 0, 0);
  await settled();
  expect(heard).toHaveBeenCalledOnce();
});
