/*
 * Defines the areas of the settings and the rows that lead to them. SettingsArea gives each area
 * its route, and the satisfies clause makes the compiler reject a string that is no known route.
 * areaRows joins each area with a title key and an icon, and its order is the order of the list.
 */
import { LifeBuoy } from 'lucide-react-native';
import type { RouteName } from '../../base/navigation';
import type { TextKey } from '../../i18n';
import {
  CalendarIcon,
  ChatIcon,
  type IconComponent,
  icon,
  LockIcon,
  MoonIcon,
  NotebookIcon,
  NoteIcon,
  OptionsIcon,
  PersonIcon,
  PhoneIcon,
  PlusIcon,
  SettingsIcon,
  SyncIcon,
} from '../../kit';

/** The areas of the settings, by the names of their routes. */
export const SettingsArea = {
  AccountSettings: 'AccountSettings',
  ThemeSettings: 'ThemeSettingsScreen',
  CreateButtonSettings: 'CreationButtonSettings',
  DebugSettings: 'DebugSettings',
  NotesSettings: 'NotesSettings',
  NotebookSettings: 'NotebookSettings',
  CalendarSettings: 'CalendarSettings',
  PasscodeSettings: 'PasscodeSettings',
  SupportSettings: 'SupportSettings',
  SyncSettings: 'SyncSettings',
  WorkChatSettings: 'WorkChatSettings',
  /** A page of the service. */
  MoreSettings: 'WebBrowserScreen',
} as const satisfies Record<string, RouteName>;
/**
 * A union of the values, not of the keys: 'WebBrowserScreen' belongs to it, 'MoreSettings' does
 * not. It may share its name with the object because types and values have separate namespaces.
 */
export type SettingsArea = (typeof SettingsArea)[keyof typeof SettingsArea];

/**
 * The rows below use this constant too, so another icon here also changes the account row.
 */
export const Account = PersonIcon;
export const WorkChat = ChatIcon;
export const Phone = PhoneIcon;
/**
 * The icon only; the route of the same name is SettingsArea.MoreSettings.
 */
export const MoreSettings = SettingsIcon;

interface AreaRow {
  area: SettingsArea;
  /**
   * A key and not the finished text, so translating is left to the code that shows the row. It is
   * null for the debug area, and that code has to cope with a missing title.
   */
  title: TextKey<'Settings'> | null;
  icon: IconComponent;
}
/** From what is the person's own to what is technical. */
export const areaRows: readonly AreaRow[] = [
  { area: SettingsArea.AccountSettings, title: 'account', icon: Account },
  { area: SettingsArea.CreateButtonSettings, title: 'createButton', icon: PlusIcon },
  { area: SettingsArea.NotesSettings, title: 'notesSettingsTitle', icon: NoteIcon },
  { area: SettingsArea.NotebookSettings, title: 'notebookSettingsTitle', icon: NotebookIcon },
  { area: SettingsArea.CalendarSettings, title: 'calendarSettingsTitle', icon: CalendarIcon },
  { area: SettingsArea.ThemeSettings, title: 'darkModeSetting', icon: MoonIcon },
  { area: SettingsArea.PasscodeSettings, title: 'passcodeSettingsTitle', icon: LockIcon },
  { area: SettingsArea.SyncSettings, title: 'syncSettingsTitle', icon: SyncIcon },
  { area: SettingsArea.WorkChatSettings, title: 'workChatSettings', icon: WorkChat },
  { area: SettingsArea.MoreSettings, title: 'moreSettingsTitle', icon: MoreSettings },
  { area: SettingsArea.SupportSettings, title: 'supportSettingsTitle', icon: icon(LifeBuoy) },
  { area: SettingsArea.DebugSettings, title: null, icon: OptionsIcon },
];
