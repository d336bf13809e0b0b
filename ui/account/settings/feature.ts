import { defineFeature } from '../../app/shell/defineFeature';

interface AccountParams {
  /** From where it was opened, for the events of the account switcher. */
  eventLabel?: string;
}
declare module '../../base/navigation' {
  interface Routes {
    Settings: Record<never, never>;
    AccountSettings: AccountParams;
    AccountSettingsStack: AccountParams;
    AddAccountStack: { onCancel?: () => void };
  }
}

const getAccountScreen = () => import('./AccountScreen').then((file) => file.AccountScreen);

export default defineFeature({
  routes: {
    Settings: {
      level: 'card',
      getScreen: () => import('./SettingsScreen').then((file) => file.SettingsScreen),
    },
    AccountSettings: { level: 'settings', getScreen: getAccountScreen },
    AccountSettingsStack: { level: 'card', getScreen: getAccountScreen },
    AddAccountStack: {
      level: 'card',
      getScreen: () => import('./AddAccountScreen').then((file) => file.AddAccountScreen),
    },
  },
});
