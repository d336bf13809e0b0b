/*
 * Lays out the main screens above a toolbar and derives what surrounds them from the navigation
 * tree: whether the toolbar and the creation button show, which extra components the front screen
 * adds, and when toasts leave. The creation flag and the additions also pass through local state,
 * so that their change can be animated. The search button works in the other direction: it reads
 * the current route, may look up a label for it, and then opens or replaces the search screen.
 */
import { type ReactNode, useContext, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { logger } from '../../core/logger';
import { lateComponent } from '../base/lateComponent';
import { focusedPath, type Level, type Route } from '../base/tree';
import {
  CreationButtonComponent,
  MainToolbar,
  MainToolbarItem,
  MainToolbarItemKind,
  mainToolbarContentHeight,
} from '../create';
import { type NoteListQuery, notebookLabelQuery, spaceLabelQuery } from '../data';
import { I18NTable, translate } from '../i18n';
import {
  animateNextLayout,
  isAndroid,
  leaveToasts,
  ToastPresenter,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  testIDs,
  useKeyboardVisible,
  useSafeAreaInsets,
  useTheme,
  useTraitCollection,
} from '../kit';
import type { SearchFilter } from '../notes/search/grammar/index';
import { type Navigator, useNavigationState, useNavigator } from './navigation/controller';
import { type AddOn, AddOnComponentType } from './shell/addOns';
import { getNavigationData, paramsOf } from './shell/appTree';
import { SplitViewBarContext } from './split/SplitViewBar';

/**
 * Compared with the name of the current route. A new list screen has to be entered here, or the
 * creation button stays hidden on it.
 */
const routesSupportingNoteCreation = new Set([
  'Home',
  'NoteList',
  'CollectionList',
  'Shortcuts',
  'NotebookList',
  'SpaceList',
  'SpaceDirectory',
  'SharedWithMeList',
  'SearchScreen',
  'Space',
  'TagList',
  'TasksKingdom',
  'ReminderList',
  'WorkChatList',
]);

/** Only wide windows need this. On phones, the editor itself has these panels. */
const FormattingPanelModal = lateComponent('FormattingPanelModal', () =>
  import('../editor/screen/NoteEditorRoute').then((file) => file.FormattingPanelModal),
);

/**
 * One shared array for all empty results. A fresh one for each call would differ by identity, and
 * the effect that depends on addOns would run again without a real change.
 */
const none: readonly AddOn[] = [];
/** The additions of the screen in front. Beside a list, those of the note or chat there. */
function addOnsOf(route: Route | undefined): readonly AddOn[] {
  // The route's own list wins even when it is empty, since an empty array is truthy.
  const own = route?.params?.addonComponents as AddOn[] | undefined;
  if (own) return own;
  // Only a split screen is searched further, and only the first route nested in it. If that one
  // has a noteID but no additions, the result is the shared empty list, as it is for a nested
  // route with neither id.
  const inner = route?.params?.isSplitMounted ? route.state?.routes[0]?.params : undefined;
  return inner?.noteID || inner?.threadID ? ((inner.addonComponents as AddOn[] | undefined) ?? none) : none;
}

/** The screen that the user sees. A sheet of actions belongs to the screen below it. */
const screenOf = ({ routes }: Level) =>
  focusedPath({ routes: routes.filter(({ name }) => name !== 'ActionSheet') }).at(-1)?.key;

/** Searching begins with what is on screen as a suggestion to look in. */
async function openToolbarSearch(navigator: Navigator): Promise<void> {
  // A space is identified by its own id, other screens by the container that their query names for
  // new notes. A Space with id s1 gives spaceGuid:"s1", and a list with container n1 gives
  // nbGuid:"n1". Without a container there is no lookup and no suggestion.
  const { currentRoute } = getNavigationData(navigator.state);
  const { id, query } = paramsOf(currentRoute) as { id?: string; query?: NoteListQuery };
  const isSpace = currentRoute?.name === 'Space';
  const container = isSpace ? id : query?.containerIdForNewNotes;
  let suggestedFilter: SearchFilter | null = null;
  if (container)
    try {
      // The label is only a convenience: if it is missing or the query fails, suggestedFilter
      // stays null and the search opens all the same.
      const label = await (isSpace ? spaceLabelQuery : notebookLabelQuery).execute({ id: container });
      if (label)
        suggestedFilter = {
          label,
          icon: isSpace ? 'space' : 'notebook',
          query: `${isSpace ? 'spaceGuid' : 'nbGuid'}:"${container}"`,
        };
    } catch (error) {
      logger.error('Error setting filter suggestion from context:', error);
    }
  const params = { searchRequest: '', performSearch: false, savedSearch: null, suggestedFilter };
  // Read again because the user may have moved on while the label was loading. If a search screen
  // is in front by now, it is replaced, so a second one does not pile up over it.
  const route = getNavigationData(navigator.state).currentRoute;
  if (route?.name === 'SearchScreen') navigator.replace(route, 'SearchScreen', params);
  else navigator.root.push('SearchScreen', params);
}

/** The main screens over the toolbar, with the button for new notes and what the screen in front adds. */
export function MainStackNavigatorWithToolbar({ children }: { children: ReactNode }) {
  const navigator = useNavigator();
  const { bgPrimaryColor } = useTheme();
  const { bottom: bottomInset } = useSafeAreaInsets();
  const isKeyboardOpen = useKeyboardVisible();
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = useTraitCollection();
  const { isDetailFullWidth, shouldShowToastInModal } = useContext(SplitViewBarContext);
  const canCreate = useNavigationState((tree) =>
    routesSupportingNoteCreation.has(getNavigationData(tree).currentRoute?.name ?? ''),
  );
  // On these screens, the field for the next message replaces the toolbar.
  const hasToolbar = useNavigationState(
    (tree) => getNavigationData(tree).currentRoute?.name !== 'WorkChatThreadView',
  );
  const addOns = useNavigationState((tree) => addOnsOf(getNavigationData(tree).currentRoute));
  // The key tells apart two screens of the same name, so going from one list to another also
  // dismisses toasts. The effect below runs at the first mount as well.
  const screen = useNavigationState(screenOf);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each other screen counts
  useEffect(leaveToasts, [screen]);
  // What is drawn follows the tree one effect later. This gap lets the animation be requested
  // before the layout changes.
  const [shown, setShown] = useState({ canCreate, addOns });
  useEffect(() => {
    // Has to come before setShown, because it applies to the layout change that this update
    // causes.
    if (!isAndroid()) animateNextLayout(125);
    setShown({ canCreate, addOns });
  }, [canCreate, addOns]);

  // Draws the additions of one type. The layout props come after the addition's own, so they win
  // if names collide. Indexes are counted after filtering, within one type.
  const draw = (type: AddOn['type']) =>
    shown.addOns
      .filter((addOn) => addOn.type === type)
      .map(({ component: Component, props }, i) => (
        <Component
          // biome-ignore lint/suspicious/noArrayIndexKey: a screen keeps the order of its additions
          key={i}
          {...props}
          toolbarHeight={mainToolbarContentHeight}
          bottomInset={bottomInset}
          isKeyboardOpen={isKeyboardOpen}
        />
      ));
  // The creation button needs both the live flag and the shown one: it disappears as soon as the
  // screen changes, but appears only with the animated update. Additions at the bottom stay while
  // the keyboard hides the toolbar, and they learn of it through isKeyboardOpen. The formatting
  // panel needs a window that is compact in neither direction.
  return (
    <View style={[styles.fill, { backgroundColor: bgPrimaryColor }]}>
      <View role="main" style={styles.fill}>
        <ToastPresenter enabled={!shouldShowToastInModal} isOverModal={false}>
          {children}
        </ToastPresenter>
      </View>
      <View style={{ width: '100%' }}>{draw(AddOnComponentType.Bottom)}</View>
      {hasToolbar && !isKeyboardOpen && (
        <MainToolbar
          LeftItemComponent={
            <TooltipAnchor
              tooltipLocation={TooltipLocation.MainToolbarItemLeft}
              position={TooltipPosition.TopLeft}
              offsets={{ horizontal: -7, vertical: 0 }}
            >
              <MainToolbarItem
                kind={MainToolbarItemKind.NavMenu}
                accessibilityLabel={translate(I18NTable.MainNavigation, 'sidebarButtonAccessibilityLabel')}
                testID={testIDs.toolbarSidebarButtonId}
                onPress={() => navigator.drawer.set(true)}
              />
            </TooltipAnchor>
          }
          RightItemComponent={
            <MainToolbarItem
              kind={MainToolbarItemKind.Search}
              accessibilityLabel={translate(I18NTable.MainNavigation, 'searchButtonAccessibilityLabel')}
              testID={testIDs.toolbarSearchButtonId}
              onPress={() => void navigator.open(() => openToolbarSearch(navigator))}
            />
          }
        />
      )}
      {canCreate && shown.canCreate && !isDetailFullWidth && !isKeyboardOpen && <CreationButtonComponent />}
      {draw(AddOnComponentType.Popup)}
      {isHorizontalSizeCompact || isVerticalSizeCompact ? null : <FormattingPanelModal />}
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1, overflow: 'hidden' } });
