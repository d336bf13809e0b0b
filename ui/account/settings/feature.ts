/*
 * Registers the account settings with the app: their routes and the layer SyncSettingProvider. The
 * module declaration gives the routes their parameter types, and defineFeature receives the level
 * and the loader of each. The screens are behind dynamic imports, which start when getScreen is
 * called, whereas the provider is imported together with this module.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { SyncSettingProvider } from './SyncSettingProvider';

interface AccountParams {
  /** From where it was opened, for the events of the account switcher. */
  eventLabel?: string;
}
/**
 * Merges into the Routes interface of base/navigation, so the compiler knows these names and
 * parameters wherever that interface is used. The names here and those passed to defineFeature
 * match one to one; a new screen needs an entry in both.
 */
declare module '../../base/navigation' {
  interface Routes {
    Settings: Record<never, never>;
    AccountSettings: AccountParams;
    AccountSettingsStack: AccountParams;
    AddAccountStack: Record<never, never>;
    ThemeSettingsScreen: Record<never, never>;
    NotesSettings: Record<never, never>;
    NotesSettingsAdvanced: Record<never, never>;
    NotebookSettings: Record<never, never>;
    NotebookSettingsStack: Record<never, never>;
    DefaultNotebookPicker: Record<never, never>;
    SyncSettings: Record<never, never>;
    WorkChatSettings: Record<never, never>;
  }
}

/**
 * Shared by two routes that show the same component, AccountSettings at the level 'settings' and
 * AccountSettingsStack at the level 'card'. The then takes the named export out of the loaded
 * module.
 */
const getAccountScreen = () => import('./AccountScreen').then((file) => file.AccountScreen);

/**
 * Serves NotebookSettings and NotebookSettingsStack in the same way.
 */
const getNotebookSettings = () => import('./NotebookSettings').then((file) => file.NotebookSettings);

export default defineFeature({
  layers: { SyncSettingProvider },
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
    ThemeSettingsScreen: {
      level: 'settings',
      getScreen: () => import('./ThemeSettingsScreen').then((file) => file.ThemeSettingsScreen),
    },
    NotesSettings: {
      level: 'settings',
      getScreen: () => import('./NotesSettings').then((file) => file.NotesSettings),
    },
    NotesSettingsAdvanced: {
      level: 'settings',
      getScreen: () => import('./NotesSettingsAdvanced').then((file) => file.NotesSettingsAdvanced),
    },
    NotebookSettings: { level: 'settings', getScreen: getNotebookSettings },
    NotebookSettingsStack: { level: 'card', getScreen: getNotebookSettings },
    DefaultNotebookPicker: {
      level: 'settings',
      getScreen: () => import('./DefaultNotebookPicker').then((file) => file.DefaultNotebookPicker),
    },
    SyncSettings: {
      level: 'settings',
      getScreen: () => import('./SyncSettings').then((file) => file.SyncSettings),
    },
    WorkChatSettings: {
      level: 'settings',
      getScreen: () => import('./WorkChatSettings').then((file) => file.WorkChatSettings),
    },
  },
});
