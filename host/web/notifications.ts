import { createLogger } from '../../core/logger';
import { MILLIS_IN_ONE_DAY, MILLIS_IN_ONE_MINUTE, MILLIS_IN_THIRTY_DAYS } from '../../core/time';
import { Emitter } from '../events';
import {
  DateChangedEventName,
  type LocalNotifications,
  NotificationTapEventName,
  NotificationUnshownEventName,
  type ScheduledNotification,
} from '../types';
import { takeFromHash } from './addresses';
import { updateItem } from './keyValue';

const logger = createLogger('host.notifications');

interface Entry extends ScheduledNotification {
  isShown: boolean;
}
const KEY = 'LocalNotifications';
const TAPPED = '#notification=';
/** Nobody tells when the clock is set. */
const LONGEST_TIMER_MS = 5 * MILLIS_IN_ONE_MINUTE;

/**
 * A browser shows notifications only while the app runs. One that was due since is shown at the next start, unless it is
 * a day old: a month of them would be of no use.
 */
export function localNotifications(): LocalNotifications {
  let entries = new Map<string, Entry>();
  const events = new Emitter();
  const isAvailable = 'Notification' in globalThis;
  let hasLoaded = false;
  const taps: string[] = [];
  /** Its first moment: in another time zone the same date begins at another one. */
  const startOfDay = () => new Date().setHours(0, 0, 0, 0);
  let today = startOfDay();
  let timer: ReturnType<typeof setTimeout> | undefined;

  const edits: (() => void)[] = [];
  /** Edits that haven't reached the disk yet. They are made again as soon as the entries can be read from there. */
  let unkept: (() => void)[] = [];
  /** Other windows have the same entries. Edits that come while one waits for these are made together. */
  const change = (edit: () => void): void => {
    if (edits.push(edit) > 1) return;
    const makeAll = () => {
      const made = edits.splice(0);
      for (const make of made) make();
      // A check made again would show what is due by then before later edits have taken it back.
      unkept.push(...made.filter((one) => one !== showDue));
    };
    updateItem<Record<string, Entry>>(KEY, (stored) => {
      if (stored) entries = new Map(Object.entries(stored));
      for (const make of unkept) make();
      makeAll();
      return Object.fromEntries(entries);
    }).then(
      () => {
        unkept = [];
      },
      (error) => {
        logger.error('Notifications may come twice after the next start', error);
        makeAll();
      },
    );
  };
  const tellTaps = () => {
    for (const id of taps.splice(0)) {
      const entry = entries.get(id);
      if (!entry) continue;
      const { type, payload } = entry;
      events.emit(NotificationTapEventName, { localNotificationType: type, payload });
    }
  };
  const onTap = (id: string) => {
    taps.push(id);
    if (hasLoaded) change(tellTaps);
  };
  const worker = () => navigator.serviceWorker?.getRegistration();
  const showOnDevice = async (id: string, message: string) => {
    // Where one of the same tag still stands, the device would replace it without a sign.
    const options = { tag: id, renotify: true, data: id, icon: '/icon.svg' };
    // Phones take them from the service worker alone.
    const registration = await worker();
    if (registration) return registration.showNotification(message, options);
    const shown = new Notification(message, options);
    shown.onclick = () => {
      focus();
      onTap(id);
    };
  };
  /** Returns whether the person learns of it: where the device may not show it, a window in which the app runs does. */
  const show = (id: string, { type, payload, message }: ScheduledNotification): boolean => {
    if (isAvailable && Notification.permission === 'granted') {
      showOnDevice(id, message).catch((error) => logger.error('A notification can’t be shown', error));
      return true;
    }
    events.emit(NotificationUnshownEventName, { localNotificationType: type, payload, message });
    return events.isHeard(NotificationUnshownEventName);
  };
  const hide = async (id: string) => {
    for (const shown of (await (await worker())?.getNotifications({ tag: id })) ?? []) shown.close();
  };

  /** Shows what is due, and waits for the next. */
  const showDue = () => {
    const now = Date.now();
    let next = new Date().setHours(24, 0, 0, 0);
    for (const [id, entry] of entries) {
      const age = now - entry.sendAt;
      if (age < 0) {
        next = Math.min(next, entry.sendAt);
        // One that was shown before its time was due by a clock that was wrong.
        if (entry.isShown && !entry.message) entries.delete(id);
        entry.isShown = false;
      } else if (!entry.isShown) entry.isShown = age >= MILLIS_IN_ONE_DAY || show(id, entry);
      else if (age > MILLIS_IN_THIRTY_DAYS) entries.delete(id);
    }
    wait(next - now);
    // The timer that would have told it may just have been put off.
    tellDay();
  };
  const wait = (time: number) => {
    clearTimeout(timer);
    timer = setTimeout(check, Math.min(time, LONGEST_TIMER_MS));
  };
  const tellDay = () => {
    if (startOfDay() === today) return;
    today = startOfDay();
    events.emit(DateChangedEventName);
  };
  const check = () => {
    wait(LONGEST_TIMER_MS);
    change(showDue);
    tellDay();
  };

  // The device sleeps through timers.
  document.addEventListener('visibilitychange', () => document.hidden || check());
  navigator.serviceWorker?.addEventListener(
    'message',
    ({ data }: MessageEvent<{ notification?: string }>) => {
      if (data.notification) onTap(data.notification);
    },
  );
  const tapped = takeFromHash(TAPPED);
  if (tapped !== null) taps.push(tapped);
  check();

  const removeNotificationById = (id: string) => {
    change(() => {
      const entry = entries.get(id);
      // That it was shown is remembered: after a start, everything is taken back and scheduled again.
      if (entry?.isShown) entries.set(id, { ...entry, payload: '', message: '' });
      else entries.delete(id);
    });
    hide(id).catch((error) => logger.error('A notification can’t be taken back', error));
  };
  return {
    isAvailable,
    on: (event, listener) => events.on(event, listener),
    displayNotification(id, payload, message, type, sendAt) {
      // One object for all its attempts to reach the disk, so that it isn't shown after each.
      const entry = { payload, message, type, sendAt: sendAt || Date.now(), isShown: false };
      change(() => {
        const known = entries.get(id);
        if (known?.sendAt === sendAt && known.isShown) entry.isShown = true;
        entries.set(id, entry);
      });
      change(showDue);
    },
    removeNotificationById,
    removeNotification: removeNotificationById,
    setBadge(count) {
      navigator.setAppBadge?.(count).catch((error) => logger.error('The badge can’t be set', error));
    },
    applicationDidLoad() {
      hasLoaded = true;
      change(tellTaps);
      change(showDue);
    },
    isNotificationChannelPermissionEnabled: async () => true,
  };
}
