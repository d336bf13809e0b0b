/** Everything that covers the main screens. Screens open these by name, from anywhere. */
import { ActionSheet } from '../kit';
import { Drawer } from './Drawer';
import { MainStackNavigatorWithToolbar } from './MainStack';
import { createModalStackNavigator } from './ModalStack';
import { mainStackNavigatorRoutes } from './mainRoutes';
import type { NavigatorConfig, RouteConfig, RouteTable, Screen, Transition } from './navigation/routes';
import { SideNavigation } from './SideNavigation';
import { notHereYet, withMissing } from './shell/NotHereYet';

const Sheet: Screen = Object.assign(
  ({ navigation }: Parameters<typeof ActionSheet>[0]) => <ActionSheet navigation={navigation} />,
  { navigationOptions: { header: null } },
);

/** Screens that are still to come, each in a modal stack of its own. */
const stacks = (...names: string[]): RouteTable =>
  Object.fromEntries(
    names.map((name) => [name, createModalStackNavigator({ [`${name}Screen`]: notHereYet })]),
  );
const screens = (...names: string[]): RouteTable =>
  Object.fromEntries(names.map((name) => [name, notHereYet]));

const drawer: RouteConfig = {
  navigator: {
    kind: 'single',
    View: ({ children }) => <Drawer Content={SideNavigation}>{children}</Drawer>,
    routes: {
      MainStackNavigatorWithToolbar: {
        navigator: { routes: mainStackNavigatorRoutes, View: MainStackNavigatorWithToolbar },
      },
    },
  },
};

export const rootStackNavigatorRoutes: RouteTable = {
  DrawerNavigator: drawer,
  ActionSheet: { getScreen: () => Sheet },
  ...withMissing({
    ...stacks(
      'AccountSettingsStack',
      'AddAccountStack',
      'AnnotateStack',
      'AudioInterstitialStack',
      'CameraInterstitialStack',
      'ReminderInterstitialStack',
      'SketchInterstitialStack',
      'BusinessCardScreenStack',
      'CalendarSetupStack',
      'CameraCropImageStack',
      'ContactEditorScreenStack',
      'EmailANoteCopyStack',
      'ExistingUserOnboardingStack',
      'HomeCustomizeStack',
      'HomeIntroductionStack',
      'ImageGalleryStack',
      'InkStack',
      'InviteSomeoneStack',
      'LinkEditorStack',
      'MicrotemplatePreviewStack',
      'MoveNoteStack',
      'NotebookEditingStack',
      'NotebookSettingsStack',
      'NoteInfoStack',
      'PDFViewerStack',
      'PreviewHomeStack',
      'ReminderStack',
      'SelectNoteStack',
      'ShareStack',
      'SnarferStack',
      'SpaceEditingStack',
      'StackCreationStack',
      'TagEditingStack',
      'TagSelectionStack',
      'TemplateStack',
      'UserActivityFaqStack',
      'WebBrowserStack',
      'WorkChatCreateStack',
    ),
    ...screens(
      'CadenzoLoadingExample',
      'CalendarAttendeesBottomSheet',
      'CalendarBottomSheet',
      'Camera',
      'ComponentCatalogue',
      'CreationButtonSettings',
      'DefaultNotebookPicker',
      'FilterNotes',
      'FilterSelectContains',
      'FilterSelectLocatedIn',
      'FilterSelectSource',
      'FilterSelectTags',
      'FindAndReplace',
      'GamificationOnboarding',
      'HomeCustomizeScreen',
      'InkColorSheet',
      'JexMigrationCongrats',
      'JexMigrationSwitchAccountsModal',
      'NoteInfoLocationScreen',
      'NotebookCreation',
      'OfflineNotebooksScreen',
      'PersonalizedOnboarding',
      'SaveSearchCreation',
      'SecondClientUpsellModal',
      'SelectCustomDateRange',
      'SelectDateRange',
      'SelectLocation',
      'SelectUser',
      'Settings',
      'TaskEditor',
      'TaskFleBeta',
      'WebBrowserScreen',
    ),
  }),
};

const transitions: Record<string, Transition> = {
  ActionSheet: 'transparent',
  InkColorSheet: 'transparent',
  HomeIntroductionStack: 'none',
  ShareStack: 'none',
  TagSelectionStack: 'none',
  TaskEditor: 'none',
  TaskFleBeta: 'none',
  UserActivityFaqStack: 'none',
};
export const rootStackNavigatorConfig: Pick<NavigatorConfig, 'transitionOf'> = {
  // A card on a wide window brings its own motion, and the main screens stay in view around it.
  transitionOf: (name, isCompact) =>
    !isCompact && rootStackNavigatorRoutes[name]?.navigator && name !== 'DrawerNavigator'
      ? 'transparent'
      : (transitions[name] ?? 'modal'),
};
