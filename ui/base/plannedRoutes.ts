/**
 * Routes whose screens are still to come. Their names can be used already and take any parameters; `isHere` answers false
 * for them. The feature that brings the screen declares the same name in `Routes`, which counts from then on, and gets
 * the path, the fixed parameters and the transition that stand here.
 */
interface PlannedRoute {
  level: 'main' | 'over' | 'card' | 'settings';
  /**
   * In this table only `main` routes have one. It can't be worked out from the name:
   * `UserActivityStack` has 'userActivity', but `SearchScreen` has 'SearchScreen'.
   */
  path?: string;
  params?: Readonly<Record<string, unknown>>;
  transition?: 'transparent' | 'none';
  /** The route shows a list and, beside it, what is chosen; this is the name of that pair. */
  pair?: string;
}

/**
 * Many entries share this one object, so those that need more spread it into a copy of their own.
 * Without `as const` the level would widen to `string`, and the `satisfies` after the table would
 * refuse it.
 */
const card = { level: 'card' } as const;
const over = { level: 'over' } as const;
const settings = { level: 'settings' } as const;
/**
 * `P` keeps the path as a literal type: `main('home')` is `{ level: 'main'; path: 'home' }`. The
 * path is required here, so `ReminderList`, which has none, is written out in full.
 */
const main = <P extends string>(path: P) => ({ level: 'main', path }) as const;

/**
 * `satisfies` checks every entry against `PlannedRoute` but leaves the table its exact type. With
 * an annotation as `Record<string, PlannedRoute>`, `keyof` would give `string`, and a misspelt
 * name would pass as a planned route.
 */
const routes = {
  Home: main('home'),
  NotebookList: main('notebooks'),
  SearchScreen: main('SearchScreen'),
  Space: { ...main('space'), pair: 'SpaceDetail' },
  ReminderList: { level: 'main', params: { horizontalPadding: 20 } },
  SpaceList: main('spaces'),
  SpaceDirectory: main('spaceDirectory'),
  TagList: main('tags'),
  TasksKingdom: main('taksKingdom'),
  Shortcuts: main('shortcuts'),
  WorkChatList: { ...main('workchats'), pair: 'WorkChatThreadDetail' },
  WorkChatThreadView: main('workchatthread/:id'),
  TagSelection: main('tagSelection'),
  SharedWithMeList: main('sharedWithMe'),
  UserActivityStack: main('userActivity'),
  CalendarStack: main('calendarScreen'),
  CalendarSettingsStack: main('calendarSettingsScreen'),

  AccountSettingsStack: card,
  AddAccountStack: card,
  AnnotateStack: card,
  AudioInterstitialStack: card,
  CameraInterstitialStack: card,
  ReminderInterstitialStack: card,
  SketchInterstitialStack: card,
  BusinessCardScreenStack: card,
  CalendarSetupStack: card,
  CameraCropImageStack: card,
  ContactEditorScreenStack: card,
  EmailANoteCopyStack: card,
  ExistingUserOnboardingStack: card,
  HomeCustomizeStack: card,
  HomeIntroductionStack: { ...card, transition: 'none' },
  ImageGalleryStack: card,
  InkStack: card,
  InviteSomeoneStack: card,
  LinkEditorStack: card,
  MicrotemplatePreviewStack: card,
  MoveNoteStack: card,
  NotebookEditingStack: card,
  NoteInfoStack: card,
  PDFViewerStack: card,
  PreviewHomeStack: card,
  ReminderStack: card,
  SelectNoteStack: card,
  ShareStack: { ...card, transition: 'none' },
  SpaceEditingStack: card,
  StackCreationStack: card,
  TagEditingStack: card,
  TagSelectionStack: { ...card, transition: 'none' },
  TemplateStack: card,
  UserActivityFaqStack: { ...card, transition: 'none' },
  WebBrowserStack: card,
  WorkChatCreateStack: card,

  CadenzoLoadingExample: over,
  CalendarAttendeesBottomSheet: over,
  CalendarBottomSheet: over,
  Camera: over,
  ComponentCatalogue: over,
  CreationButtonSettings: over,
  DefaultNotebookPicker: over,
  FilterNotes: over,
  FilterSelectContains: over,
  FilterSelectLocatedIn: over,
  FilterSelectSource: over,
  FilterSelectTags: over,
  GamificationOnboarding: over,
  InkColorSheet: { ...over, transition: 'transparent' },
  JexMigrationCongrats: over,
  JexMigrationSwitchAccountsModal: over,
  NotebookCreation: over,
  OfflineNotebooksScreen: over,
  PersonalizedOnboarding: over,
  SaveSearchCreation: over,
  SecondClientUpsellModal: over,
  SelectCustomDateRange: over,
  SelectDateRange: over,
  SelectLocation: over,
  SelectUser: over,
  Settings: card,
  TaskEditor: { ...over, transition: 'none' },
  TaskFleBeta: { ...over, transition: 'none' },
  WebBrowserScreen: over,

  DebugSettings: settings,
  NotebookSettings: settings,
  NotesSettings: settings,
  PasscodeSettings: settings,
  QuilldexEmail: settings,
  SupportSettings: settings,
  SyncSettings: settings,
  ThemeSettingsScreen: settings,
  WorkChatSettings: settings,
} as const satisfies Record<string, PlannedRoute>;

type Planned = typeof routes;
/**
 * Takes the union one entry at a time: `Space` gives 'SpaceDetail', `WorkChatList` gives
 * 'WorkChatThreadDetail', and an entry without a pair gives `never`, which vanishes from the
 * union.
 */
type PairOf<R> = R extends { pair: infer P extends string } ? P : never;
export type PlannedRouteName = keyof Planned | PairOf<Planned[keyof Planned]>;
/**
 * For lookups with a name that is known only at run time. The keys are the routes alone:
 * 'SpaceDetail' is a planned name, too, but stands here only as the `pair` of `Space`, so looking
 * it up finds nothing.
 */
export const plannedRoutes: Readonly<Record<string, PlannedRoute>> = routes;
