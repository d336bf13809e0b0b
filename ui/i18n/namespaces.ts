/** The groups of texts: one for each screen, feature or shared purpose. */
export const I18NTable = {
  CreationButton: 'CreationButton',
  XCallbackURL: 'XCallbackURL',
  EmailACopy: 'EmailACopy',
  Notification: 'Notification',
  Selectors: 'Selectors',
  FilterNotes: 'FilterNotes',
  UserActivity: 'UserActivity',
  AppRater: 'AppRater',
  NotesSettings: 'NotesSettings',
  Home: 'Home',
  SpaceDirectory: 'SpaceDirectory',
  Tasks: 'Tasks',
  BusinessCardScreen: 'BusinessCardScreen',
  PersonalizationOnboarding: 'PersonalizationOnboarding',
  Biometrics: 'Biometrics',
  Pintle: 'Pintle',
  FindAndReplace: 'FindAndReplace',
  HalcyonPermission: 'HalcyonPermission',
  ExistingUserOnboardingExperience: 'ExistingUserOnboardingExperience',
  FirstNoteCreation: 'FirstNoteCreation',
  NoteCreationOnboardingExperience: 'NoteCreationOnboardingExperience',
  Camera: 'Camera',
  UpfrontPermissions: 'UpfrontPermissions',
  ShareExtension: 'ShareExtension',
  Pinlock: 'Pinlock',
  LoadingScreen: 'LoadingScreen',
  SketchInterstitial: 'SketchInterstitial',
  CameraInterstitial: 'CameraInterstitial',
  ReminderInterstitial: 'ReminderInterstitial',
  AudioInterstitial: 'AudioInterstitial',
  AttachmentInterstitial: 'AttachmentInterstitial',
  InviteSomeone: 'InviteSomeone',
  SharedWithMe: 'SharedWithMe',
  WorkChat: 'WorkChat',
  SendFeedback: 'SendFeedback',
  SecondClientUpsellModal: 'SecondClientUpsellModal',
  JexMigration: 'JexMigration',
  Utils: 'Utils',
  Stacks: 'Stacks',
  Microtemplates: 'Microtemplates',
  HalcyonUIComponents: 'HalcyonUIComponents',
  StackCreation: 'StackCreation',
  Reminders: 'Reminders',
  SaveSearch: 'SaveSearch',
  Shortcuts: 'Shortcuts',
  NotebookSettings: 'NotebookSettings',
  ReminderList: 'ReminderList',
  ShareScreen: 'ShareScreen',
  Search: 'Search',
  Spaces: 'Spaces',
  SpaceCreation: 'SpaceCreation',
  Onboarding: 'Onboarding',
  TagCreation: 'TagCreation',
  Settings: 'Settings',
  Tags: 'Tags',
  NotebookCreation: 'NotebookCreation',
  SpaceList: 'SpaceList',
  Errors: 'Errors',
  MainNavigation: 'MainNavigation',
  Alert: 'Alert',
  Login: 'Login',
  TemplateScreen: 'TemplateScreen',
  InkScreen: 'InkScreen',
  NoteEditor: 'NoteEditor',
  Actions: 'Actions',
  Collections: 'Collections',
  NoteList: 'NoteList',
  Sidebar: 'Sidebar',
  ShareSheet: 'ShareSheet',
  Notebooks: 'Notebooks',
  ContactEditorScreen: 'ContactEditorScreen',
  CalendarWidget: 'CalendarWidget',
} as const;
/**
 * The union of the values above, under the same name as the object: `I18NTable.Tags` is a value,
 * while `I18NTable` in a signature is this type. `as const` keeps the values as literals; without
 * it the union would widen to `string`, and TextKey could no longer index Catalogues with it. As
 * the members are plain string literals, a bare 'Tags' is accepted too, as in `textsOf('Tags')`.
 */
export type I18NTable = (typeof I18NTable)[keyof typeof I18NTable];

/** The English texts; the other languages have the same keys. */
interface Catalogues {
  /**
   * `typeof import` takes only the type of the JSON file and is gone after compiling, so nothing
   * is loaded here. The texts themselves come through translations.ts, which builds the path
   * `./CreationButton.json` from the group's value. Property, value and file name therefore have
   * to agree: with another path here, keys would be checked against one file and read from a
   * different one.
   */
  CreationButton: typeof import('./catalogues/en/CreationButton.json');
  XCallbackURL: typeof import('./catalogues/en/XCallbackURL.json');
  EmailACopy: typeof import('./catalogues/en/EmailACopy.json');
  Notification: typeof import('./catalogues/en/Notification.json');
  Selectors: typeof import('./catalogues/en/Selectors.json');
  FilterNotes: typeof import('./catalogues/en/FilterNotes.json');
  UserActivity: typeof import('./catalogues/en/UserActivity.json');
  AppRater: typeof import('./catalogues/en/AppRater.json');
  NotesSettings: typeof import('./catalogues/en/NotesSettings.json');
  Home: typeof import('./catalogues/en/Home.json');
  SpaceDirectory: typeof import('./catalogues/en/SpaceDirectory.json');
  Tasks: typeof import('./catalogues/en/Tasks.json');
  BusinessCardScreen: typeof import('./catalogues/en/BusinessCardScreen.json');
  PersonalizationOnboarding: typeof import('./catalogues/en/PersonalizationOnboarding.json');
  Biometrics: typeof import('./catalogues/en/Biometrics.json');
  /**
   * Not the same group as Pinlock below; each has its own file. Both are valid wherever an
   * I18NTable is expected, so the compiler notices a mix-up only if the key isn't in the group
   * that was named.
   */
  Pintle: typeof import('./catalogues/en/Pintle.json');
  FindAndReplace: typeof import('./catalogues/en/FindAndReplace.json');
  HalcyonPermission: typeof import('./catalogues/en/HalcyonPermission.json');
  /**
   * A key belongs to its group alone. The groups with Onboarding in their names share nothing
   * through this interface: a text that two of them need is either a key in both files, or both
   * callers name the same group.
   */
  ExistingUserOnboardingExperience: typeof import('./catalogues/en/ExistingUserOnboardingExperience.json');
  FirstNoteCreation: typeof import('./catalogues/en/FirstNoteCreation.json');
  NoteCreationOnboardingExperience: typeof import('./catalogues/en/NoteCreationOnboardingExperience.json');
  Camera: typeof import('./catalogues/en/Camera.json');
  UpfrontPermissions: typeof import('./catalogues/en/UpfrontPermissions.json');
  ShareExtension: typeof import('./catalogues/en/ShareExtension.json');
  Pinlock: typeof import('./catalogues/en/Pinlock.json');
  LoadingScreen: typeof import('./catalogues/en/LoadingScreen.json');
  SketchInterstitial: typeof import('./catalogues/en/SketchInterstitial.json');
  CameraInterstitial: typeof import('./catalogues/en/CameraInterstitial.json');
  ReminderInterstitial: typeof import('./catalogues/en/ReminderInterstitial.json');
  AudioInterstitial: typeof import('./catalogues/en/AudioInterstitial.json');
  AttachmentInterstitial: typeof import('./catalogues/en/AttachmentInterstitial.json');
  InviteSomeone: typeof import('./catalogues/en/InviteSomeone.json');
  SharedWithMe: typeof import('./catalogues/en/SharedWithMe.json');
  WorkChat: typeof import('./catalogues/en/WorkChat.json');
  SendFeedback: typeof import('./catalogues/en/SendFeedback.json');
  SecondClientUpsellModal: typeof import('./catalogues/en/SecondClientUpsellModal.json');
  JexMigration: typeof import('./catalogues/en/JexMigration.json');
  Utils: typeof import('./catalogues/en/Utils.json');
  Stacks: typeof import('./catalogues/en/Stacks.json');
  Microtemplates: typeof import('./catalogues/en/Microtemplates.json');
  HalcyonUIComponents: typeof import('./catalogues/en/HalcyonUIComponents.json');
  StackCreation: typeof import('./catalogues/en/StackCreation.json');
  /**
   * If a variable may hold one of two groups, say Reminders or ReminderList, TextKey allows only
   * the keys that both files have, since `keyof` of a union gives the common ones. A key that is
   * known only at run time goes through translateUnchecked, which takes any string.
   */
  Reminders: typeof import('./catalogues/en/Reminders.json');
  SaveSearch: typeof import('./catalogues/en/SaveSearch.json');
  Shortcuts: typeof import('./catalogues/en/Shortcuts.json');
  NotebookSettings: typeof import('./catalogues/en/NotebookSettings.json');
  ReminderList: typeof import('./catalogues/en/ReminderList.json');
  ShareScreen: typeof import('./catalogues/en/ShareScreen.json');
  Search: typeof import('./catalogues/en/Search.json');
  Spaces: typeof import('./catalogues/en/Spaces.json');
  SpaceCreation: typeof import('./catalogues/en/SpaceCreation.json');
  Onboarding: typeof import('./catalogues/en/Onboarding.json');
  TagCreation: typeof import('./catalogues/en/TagCreation.json');
  Settings: typeof import('./catalogues/en/Settings.json');
  /**
   * With `textsOf('Tags')`, Table is 'Tags' and TextKey becomes the keys of this file, so the
   * returned function accepts no others. Taking a key out of the English file turns the typed
   * calls that use it into compile errors, but calls of translateUnchecked still compile.
   */
  Tags: typeof import('./catalogues/en/Tags.json');
  NotebookCreation: typeof import('./catalogues/en/NotebookCreation.json');
  SpaceList: typeof import('./catalogues/en/SpaceList.json');
  Errors: typeof import('./catalogues/en/Errors.json');
  MainNavigation: typeof import('./catalogues/en/MainNavigation.json');
  /**
   * ActivityIndicatorOverlayBox takes its spoken label from this group:
   * `translate(I18NTable.Alert, 'Loading')` compiles only while Alert.json has the key 'Loading'.
   */
  Alert: typeof import('./catalogues/en/Alert.json');
  Login: typeof import('./catalogues/en/Login.json');
  TemplateScreen: typeof import('./catalogues/en/TemplateScreen.json');
  InkScreen: typeof import('./catalogues/en/InkScreen.json');
  NoteEditor: typeof import('./catalogues/en/NoteEditor.json');
  Actions: typeof import('./catalogues/en/Actions.json');
  Collections: typeof import('./catalogues/en/Collections.json');
  NoteList: typeof import('./catalogues/en/NoteList.json');
  Sidebar: typeof import('./catalogues/en/Sidebar.json');
  ShareSheet: typeof import('./catalogues/en/ShareSheet.json');
  Notebooks: typeof import('./catalogues/en/Notebooks.json');
  ContactEditorScreen: typeof import('./catalogues/en/ContactEditorScreen.json');
  /**
   * A new group needs a value in the object above, a line here and its English file. Without the
   * line, TextKey doesn't compile, because I18NTable then has a member that Catalogues can't be
   * indexed with. The reverse goes unnoticed: a line without a value compiles, but typed calls
   * can't name its group. The order of the lines has no effect.
   */
  CalendarWidget: typeof import('./catalogues/en/CalendarWidget.json');
}
/** The keys of a group's texts. */
export type TextKey<Table extends I18NTable> = keyof Catalogues[Table] & string;
