/** The screens of the main stack. Links, navigation actions and kept states count on their names. */
import { featuresEnabled } from '../data';
import type { GetScreen, RouteConfig, RouteTable } from './navigation/routes';
import { NoteEditorRoute, NoteListRoute } from './screens';
import { notHereYet, withMissing } from './shell/NotHereYet';

const NoteEditor: GetScreen = () => NoteEditorRoute;
const NoteListScreen: GetScreen = () => NoteListRoute;

type Pane = Record<string, { getScreen?: GetScreen; path?: string }>;
/**
 * A list and what is chosen in it as one route. The panes' tables name their screens alike, so that one set of parameters
 * drives both; a name that only one of them has shows that pane alone.
 */
export function createSplitNavigationScreen(master: Pane, detail: Pane, path?: string): RouteConfig {
  const names = [...new Set([...Object.keys(master), ...Object.keys(detail)])];
  const routes = Object.fromEntries(
    names.map((name) => {
      const list = master[name]?.getScreen;
      const chosen = detail[name]?.getScreen;
      const own = (master[name] ?? detail[name])?.path;
      return [
        name,
        {
          ...(list && chosen ? { panes: { master: list, detail: chosen } } : { getScreen: list ?? chosen }),
          ...(own && { path: own }),
        },
      ];
    }),
  );
  return { ...(path && { path }), navigator: { kind: 'single', routes } };
}

const later = notHereYet.getScreen!;
const at = (path: string): RouteConfig => ({ ...notHereYet, path });

export const mainStackNavigatorBaseRoutes: RouteTable = {
  NoteList: createSplitNavigationScreen(
    { NoteEditorDetail: { getScreen: NoteListScreen, path: 'note/:id' } },
    { NoteEditorDetail: { getScreen: NoteEditor } },
    'notes',
  ),
  ...withMissing({
    NoteEditor: { getScreen: NoteEditor, path: 'note/:id' },
    NotebookList: at('notebooks'),
    SearchScreen: at('SearchScreen'),
    Space: createSplitNavigationScreen(
      { SpaceDetail: { getScreen: later, path: 'space/:id' } },
      { SpaceDetail: { getScreen: NoteEditor } },
      'space',
    ),
    ReminderList: { ...notHereYet, params: { horizontalPadding: 20 } },
    SpaceList: at('spaces'),
    SpaceDirectory: at('spaceDirectory'),
    TagList: at('tags'),
    TasksKingdom: at('taksKingdom'),
    Shortcuts: at('shortcuts'),
    WorkChatList: createSplitNavigationScreen(
      { WorkChatThreadDetail: { getScreen: later, path: 'workchatthread/:id' } },
      { WorkChatThreadDetail: { getScreen: later } },
      'workchats',
    ),
    WorkChatThreadView: at('workchatthread/:id'),
    TagSelection: at('tagSelection'),
    SharedWithMeList: at('sharedWithMe'),
    UserActivityStack: at('userActivity'),
    CalendarStack: at('calendarScreen'),
    CalendarSettingsStack: at('calendarSettingsScreen'),
  }),
};

const home: RouteTable = withMissing({ Home: at('home') });
export const mainStackNavigatorRoutesWithRootHome: RouteTable = { ...home, ...mainStackNavigatorBaseRoutes };
export const mainStackNavigatorRoutesWithHome: RouteTable = { ...mainStackNavigatorBaseRoutes, ...home };
/** The first route is where the app starts. */
export const mainStackNavigatorRoutes: RouteTable = featuresEnabled.home
  ? mainStackNavigatorRoutesWithRootHome
  : mainStackNavigatorRoutesWithHome;
