/*
 * Registers the calendar with the app: its store provider as a layer, and its screens with their
 * level, optional path and loader. The parameter types in Routes and the entries under `routes`
 * belong together by name, so a new screen needs both. Screens are imported inside getScreen, so
 * their code loads only when that is called, while the provider and the sample event load with
 * this module.
 */
import { defineFeature } from '../app/shell/defineFeature';
import { CalendarStoreProvider } from './CalendarStoreProvider';
import type { CalendarNotificationScreenType } from './settings/calendarConfig';
import type { CalendarEvent, UserCalendar } from './store/events';
import { sampleEvent } from './store/sampleEvent';

/**
 * Declaration merging adds these to the app's shared Routes. It exists only for the type checker
 * and leaves nothing at run time.
 */
declare module '../base/navigation' {
  interface Routes {
    /** `scrollTo`, in milliseconds, also chooses the day. */
    CalendarStack: { scrollTo?: number };
    CalendarSetupStack: { newAccount?: boolean };
    /**
     * `calendar` may be undefined but not left out, so callers have to say so when they know of
     * none.
     */
    CalendarBottomSheet: { event: CalendarEvent; calendar: UserCalendar | undefined };
    CalendarAttendeesBottomSheet: { event: CalendarEvent };
    /** Within the settings; the other one is opened from the calendar. */
    CalendarSettings: Record<never, never>;
    CalendarSettingsStack: Record<never, never>;
    CalendarNotificationSettings: { type: CalendarNotificationScreenType };
    CalendarAccountSettings: {
      account: { email: string; provider: string };
      onDisconnect(email: string): void;
    };
  }
}

/**
 * Two routes share this screen at different levels. A module is evaluated once, so both get the
 * same component.
 */
const getSettings = () =>
  import('./settings/CalendarSettingsScreen').then((file) => file.CalendarSettingsScreen);

/**
 * Routes whose parameters are required carry a `sample` with a value for each. Extend it along
 * with the types above.
 */
export default defineFeature({
  layers: { CalendarStoreProvider },
  routes: {
    CalendarStack: {
      level: 'main',
      path: 'calendarScreen',
      getScreen: () => import('./CalendarScreen').then((file) => file.CalendarScreen),
    },
    CalendarSetupStack: {
      level: 'card',
      getScreen: () => import('./CalendarSetupScreen').then((file) => file.CalendarSetupScreen),
    },
    CalendarBottomSheet: {
      level: 'over',
      transition: 'transparent',
      sample: { event: sampleEvent, calendar: undefined },
      getScreen: () => import('./event/CalendarBottomSheet').then((file) => file.CalendarBottomSheet),
    },
    CalendarAttendeesBottomSheet: {
      level: 'over',
      transition: 'transparent',
      sample: { event: sampleEvent },
      getScreen: () =>
        import('./event/CalendarAttendeesBottomSheet').then((file) => file.CalendarAttendeesBottomSheet),
    },
    CalendarSettings: { level: 'settings', getScreen: getSettings },
    CalendarSettingsStack: { level: 'main', path: 'calendarSettingsScreen', getScreen: getSettings },
    // The others take functions or lie over the settings, so each has a card of its own.
    CalendarNotificationSettings: {
      level: 'card',
      sample: { type: 1 },
      getScreen: () =>
        import('./settings/CalendarNotificationSettingsScreen').then(
          (file) => file.CalendarNotificationSettingsScreen,
        ),
    },
    CalendarAccountSettings: {
      level: 'card',
      sample: { account: { email: 'ann@example.com', provider: 'GOOGLE' }, onDisconnect() {} },
      getScreen: () =>
        import('./settings/CalendarAccountSettingsScreen').then((file) => file.CalendarAccountSettingsScreen),
    },
  },
});
