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
/** Check at least this often, since nothing reports that the clock was set. */
const LONGEST_TIMER_MS = 5 * MILLIS_IN_ONE_MINUTE;
/** After a time away, what has fallen due waits this long for news: its task may have been ticked off elsewhere. */
const NEWS_MS = 3000;
/** The timers of a hidden page may come a minute late each, though it wasn't away. */
const AWAY_MS = 2 * MILLIS_IN_ONE_MINUTE;

/**
 * Browsers show notifications only while the app runs. Those that were due since are shown at the next start, unless they
 * are more than a day old.
 */
export function localNotifications(): LocalNotifications {
  let entries = new Map<string, Entry>();
  const events = new Emitter();
  const isAvailable = 'Notification' in globalThis;
  let hasLoaded = false;
  const taps: string[] = [];
  /** The time at which today began. It changes with the time zone. */
  const startOfDay = () => new Date().setHours(0, 0, 0, 0);
  let today = startOfDay();
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** When the timer is to go off. */
  let wakesAt = 0;
  /** When the app came back after a time in which no timer ran. */
  let backAt = 0;

  const edits: (() => void)[] = [];
  /** Changes that aren't on disk yet. They are repeated as soon as the entries can be read. */
  let unkept: (() => void)[] = [];
  /** Changes the entries, which all windows share. Changes that come while one waits for the disk are made together. */
  const change = (edit: () => void): void => {
    if (edits.push(edit) > 1) return;
    const makeAll = () => {
      const made = edits.splice(0);
      for (const make of made) make();
      // `showDue` isn't repeated: it would show notifications that later changes have removed.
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
    // Without `renotify`, the device would replace a notification with the same tag silently.
    const options = { tag: id, renotify: true, data: id, icon: '/icon.svg' };
    // Phones only allow this through the service worker.
    const registration = await worker();
    if (registration) return registration.showNotification(message, options);
    const shown = new Notification(message, options);
    shown.onclick = () => {
      focus();
      onTap(id);
    };
  };
  /** Returns whether the person is told. If the device may not show notifications, a window with the app does. */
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

  /** Shows what is due, and sets the timer for the next. */
  const showDue = () => {
    const now = Date.now();
    let next = new Date().setHours(24, 0, 0, 0);
    const isBack = now >= backAt && now < backAt + NEWS_MS;
    for (const [id, entry] of entries) {
      const age = now - entry.sendAt;
      if (age < 0) {
        next = Math.min(next, entry.sendAt);
        // It was shown too early, because the clock was wrong.
        if (entry.isShown && !entry.message) entries.delete(id);
        entry.isShown = false;
      } else if (!entry.isShown && isBack && entry.sendAt < backAt) next = Math.min(next, backAt + NEWS_MS);
      else if (!entry.isShown) entry.isShown = age >= MILLIS_IN_ONE_DAY || show(id, entry);
      else if (age > MILLIS_IN_THIRTY_DAYS) entries.delete(id);
    }
    wait(next - now);
    // The timer that would have reported a new day may just have been replaced.
    tellDay();
  };
  const wait = (time: number) => {
    clearTimeout(timer);
    wakesAt = Date.now() + Math.min(time, LONGEST_TIMER_MS);
    timer = setTimeout(check, Math.min(time, LONGEST_TIMER_MS));
  };
  const tellDay = () => {
    if (startOfDay() === today) return;
    today = startOfDay();
    events.emit(DateChangedEventName);
  };
  const check = () => {
    if (Date.now() > wakesAt + AWAY_MS) backAt = Date.now();
    wait(LONGEST_TIMER_MS);
    change(showDue);
    tellDay();
  };

  // Timers don't run while the device sleeps.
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
      // Remember that it was shown: after a start, all notifications are removed and scheduled again.
      if (entry?.isShown) entries.set(id, { ...entry, payload: '', message: '' });
      else entries.delete(id);
    });
    hide(id).catch((error) => logger.error('A notification can’t be taken back', error));
  };
  return {
    isAvailable,
    on: (event, listener) => events.on(event, listener),
    displayNotification(id, payload, message, type, sendAt) {
      // All attempts to save it share this object, so that it is shown only once.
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
