import { safeParse } from '../../core/json';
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
  const entries = new Map(Object.entries(safeParse<Record<string, Entry>>(localStorage.getItem(KEY)) ?? {}));
  const events = new Emitter();
  const isAvailable = 'Notification' in globalThis;
  let hasLoaded = false;
  const taps: string[] = [];
  const unshown: ScheduledNotification[] = [];
  /** Its first moment: in another time zone the same date begins at another one. */
  const startOfDay = () => new Date().setHours(0, 0, 0, 0);
  let today = startOfDay();
  let timer: ReturnType<typeof setTimeout> | undefined;

  const save = () => localStorage.setItem(KEY, JSON.stringify(Object.fromEntries(entries)));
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
    if (hasLoaded) tellTaps();
  };
  const tellUnshown = () => {
    for (const { type, payload, message } of unshown.splice(0))
      events.emit(NotificationUnshownEventName, { localNotificationType: type, payload, message });
  };
  const worker = () => navigator.serviceWorker?.getRegistration();
  const show = async (id: string, entry: ScheduledNotification) => {
    const { message } = entry;
    if (!isAvailable || Notification.permission !== 'granted') {
      unshown.push(entry);
      if (hasLoaded) tellUnshown();
      return;
    }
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
  const hide = async (id: string) => {
    for (const shown of (await (await worker())?.getNotifications({ tag: id })) ?? []) shown.close();
  };

  /** Shows what is due, and waits for the next. */
  const check = () => {
    clearTimeout(timer);
    const now = Date.now();
    let next = new Date().setHours(24, 0, 0, 0);
    for (const [id, entry] of entries) {
      const age = now - entry.sendAt;
      if (age < 0) {
        next = Math.min(next, entry.sendAt);
        // One that was shown before its time was due by a clock that was wrong.
        if (entry.isShown && !entry.message) entries.delete(id);
        entry.isShown = false;
      } else if (!entry.isShown) {
        entry.isShown = true;
        if (age < MILLIS_IN_ONE_DAY)
          show(id, entry).catch((error) => logger.error('A notification can’t be shown', error));
      } else if (age > MILLIS_IN_THIRTY_DAYS) entries.delete(id);
    }
    save();
    if (startOfDay() !== today) {
      today = startOfDay();
      events.emit(DateChangedEventName);
    }
    timer = setTimeout(check, Math.min(next - now, LONGEST_TIMER_MS));
  };

  // The device sleeps through timers.
  document.addEventListener('visibilitychange', () => document.hidden || check());
  navigator.serviceWorker?.addEventListener(
    'message',
    ({ data }: MessageEvent<{ notification?: string }>) => {
      if (data.notification) onTap(data.notification);
    },
  );
  if (location.hash.startsWith(TAPPED)) {
    taps.push(decodeURIComponent(location.hash.slice(TAPPED.length)));
    history.replaceState(history.state, '', location.pathname);
  }
  check();

  const removeNotificationById = (id: string) => {
    const entry = entries.get(id);
    // That it was shown is remembered: after a start, everything is taken back and scheduled again.
    if (entry?.isShown) entries.set(id, { ...entry, payload: '', message: '' });
    else entries.delete(id);
    save();
    hide(id).catch((error) => logger.error('A notification can’t be taken back', error));
  };
  return {
    isAvailable,
    on: (event, listener) => events.on(event, listener),
    displayNotification(id, payload, message, type, sendAt) {
      const known = entries.get(id);
      const isShown = known?.sendAt === sendAt && known.isShown;
      entries.set(id, { payload, message, type, sendAt: sendAt || Date.now(), isShown });
      check();
    },
    removeNotificationById,
    removeNotification: removeNotificationById,
    setBadge(count) {
      navigator.setAppBadge?.(count).catch((error) => logger.error('The badge can’t be set', error));
    },
    applicationDidLoad() {
      hasLoaded = true;
      tellTaps();
      tellUnshown();
    },
    isNotificationChannelPermissionEnabled: async () => true,
  };
}
