import { defineFeature } from '../app/shell/defineFeature';
import type { CalendarNotificationScreenType } from './settings/calendarConfig';

declare module '../base/navigation' {
  interface Routes {
    CalendarSettingsStack: Record<never, never>;
    CalendarNotificationSettings: { type: CalendarNotificationScreenType };
    CalendarAccountSettings: {
      account: { email: string; provider: string };
      onDisconnect(email: string): void;
    };
  }
}

export default defineFeature({
  routes: {
    CalendarSettingsStack: {
      level: 'main',
      path: 'calendarSettingsScreen',
      getScreen: () =>
        import('./settings/CalendarSettingsScreen').then((file) => file.CalendarSettingsScreen),
    },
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
